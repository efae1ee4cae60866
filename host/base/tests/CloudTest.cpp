#include "base/Cloud.h"

#include <gtest/gtest.h>

#include <fstream>
#include <thread>

#include "Curl.h"
#include "LocalServer.h"
#include "base/Archive.h"
#include "base/Secret.h"
#include "base/TestHost.h"

namespace {
class CloudTest : public ::testing::Test {
 protected:
  CloudTest() { std::ofstream(file) << "point 1"; }
  static void Configure(const StringC& server, const StringC& account, const StringC& drive,
                        const StringC& password = {}) {
    CPI::SystemArchiveC archive(0, 2);
    archive.SetVersionNumber(1), archive.Write(server), archive.Write(account), archive.Write(drive);
    archive.Write(BSS::SecretC::Protect(password));
    ASSERT_TRUE(archive.Store());
  }
  // the notices of one mail
  std::vector<int> Send(const Cloud::S2MRequest& request) {
    const auto facade = Cloud::GetFacade();
    std::vector<int> statuses;
    std::vector<std::uint64_t> ids;
    std::unique_ptr<Cloud::SubscriptionC> subscription;
    const auto test = std::this_thread::get_id();
    facade->SubscribeSessionStatus(subscription,
                                   [&](std::uint64_t, Cloud::S2MSessionStatus::Value status, std::uint64_t) {
                                     EXPECT_NE(std::this_thread::get_id(), test);
                                     statuses.push_back(status);
                                   });
    EXPECT_EQ(facade->CreateSessions(ids, request).size(), 1u);
    EXPECT_FALSE(facade->CancelSession(ids[0]));
    facade->RemoveSession(ids[0]);
    return statuses;
  }
  BSS::TestHostC host;
  std::filesystem::path file = host.Root() / "M\xC3\xA4rz.csv";
  Cloud::S2MRequest request{{StringC::FromPath(file).str()}, {"a@example.org"}, "Text\n.", "Results \xE4"};
};
}

TEST_F(CloudTest, MailsWithoutAServerBecomeFiles) {
  EXPECT_EQ(Cloud::GetFacade()->GetPreSendResult(), Cloud::PreSendResult::NoAccount);
  Configure(L"", L"crew@example.org", L"");
  EXPECT_EQ(Cloud::GetFacade()->GetPreSendResult(), Cloud::PreSendResult::Ready);
  host.SetOnline(false);
  EXPECT_EQ(Cloud::GetFacade()->GetPreSendResult(), Cloud::PreSendResult::Offline);
  EXPECT_EQ(Send(request), (std::vector<int>{0, 1, 5, 19}));
  const std::string check =
      "python3 -c \"import email, email.policy, glob; m = email.message_from_binary_file(open(glob.glob('" +
      (host.Root() / "Local/Outbox/*.eml").string() +
      "')[0], 'rb'), policy=email.policy.default); a = list(m.iter_attachments())[0]; "
      "assert m['Subject'] == 'Results \xC3\xA4' and m['To'] == 'a@example.org', m['Subject']; assert a.get_filename() "
      "== 'M\xC3\xA4rz.csv' and a.get_content() == b'point 1'\"";
  EXPECT_EQ(std::system(check.c_str()), 0);
  request.recipients = {"a@example.org\r\nBcc: b@example.org"};
  EXPECT_EQ(Send(request).back(), 21);
  request.recipients = {"a@example.org"}, request.attachments = {L"/none"};
  EXPECT_EQ(Send(request).back(), 21);
}

TEST_F(CloudTest, MailsGoToTheServer) {
  LocalServerC server({"220 x\r\n", "250 x\r\n", "250 x\r\n", "250 x\r\n", "354 x\r\n", "250 x\r\n", "221 x\r\n"},
                      LocalServerC::Mail);
  Configure(StringC::Formatted(L"smtp://127.0.0.1:%u", server.port), L"crew@example.org", L"");
  EXPECT_EQ(Send(request).back(), 19);
  server.Stop();
  ASSERT_GE(server.requests.size(), 5u);
  EXPECT_EQ(server.requests[2], "RCPT TO:<a@example.org>\r\n");
  EXPECT_TRUE(server.requests[4].find("Subject: ") != std::string::npos &&
              server.requests[4].find("\r\n..\r\n") != std::string::npos);
  EXPECT_EQ(Send(request).back(), 7);  // nobody listens any more
  EXPECT_TRUE(std::filesystem::is_empty(host.Root() / "Local/Outbox"));
}

TEST_F(CloudTest, AMailServerGetsTheLoginOfTheSettings) {
  LocalServerC server({"220 x\r\n", "250 AUTH PLAIN\r\n", "334 \r\n", "235 x\r\n", "250 x\r\n", "250 x\r\n",
                       "354 x\r\n", "250 x\r\n", "221 x\r\n"},
                      LocalServerC::Mail);
  Configure(StringC::Formatted(L"smtp://127.0.0.1:%u", server.port), L"a@b.org", L"", L"secret");
  EXPECT_EQ(Send(request).back(), 19);
  server.Stop();
  ASSERT_GE(server.requests.size(), 3u);
  EXPECT_EQ(server.requests[2], "AGFAYi5vcmcAc2VjcmV0\r\n");  // both, as such a server wants them
}

TEST_F(CloudTest, DriveInAFolder) {
  Cloud::DriveC& drive = Cloud::DriveC::Instance();
  const StringC path = StringC::FromPath(file);
  EXPECT_TRUE(!drive.SignIn(L"u", L"p") && drive.Upload(path, L"", true) == 401);
  std::filesystem::create_directories(host.Root() / "my drive");
  Configure(L"", L"", L"file://" + StringC::FromPath(host.Root()) + L"/my%20drive");
  ASSERT_TRUE(drive.SignIn(L"u", L"p"));
  EXPECT_TRUE(CPI::SystemArchiveC(0, 4).Open()) << "for the next start";
  EXPECT_EQ(drive.Upload(path, L"/jobs/rod/", false), 0);
  EXPECT_EQ(drive.Upload(path, L"jobs/rod", false), 409);
  EXPECT_EQ(drive.Upload(path, L"jobs/rod", true), 0);
  EXPECT_EQ(drive.Upload(path, L"../up", true), 404);
  std::stop_source stop;
  stop.request_stop();
  EXPECT_EQ(drive.Upload(path, L"stopped", true, stop.get_token()), 503);
  EXPECT_FALSE(std::filesystem::exists(host.Root() / "my drive/stopped"));
  std::vector<StringC> names;
  EXPECT_TRUE(drive.ListFolders(L"jobs/", names) && names == std::vector<StringC>{L"rod"} &&
              !drive.ListFolders(L"none", names));
}

TEST_F(CloudTest, PasswordsGoNowhereInTheOpen) {
  for (const char* url : {"http://127.0.0.1:8080/x", "smtp://localhost", "http://[::1]/"})
    EXPECT_TRUE(BSS::IsThisMachine(url)) << url;
  for (const char* url : {"http://127.0.0.1@example.org/", "http://127.example.org/", "smtp://mail.example.org", ""})
    EXPECT_FALSE(BSS::IsThisMachine(url)) << url;
  Configure(L"", L"", L"http://192.0.2.1/dav");
  EXPECT_FALSE(Cloud::DriveC::Instance().IsEncrypted() || Cloud::DriveC::Instance().SignIn(L"u", L"p"));
}

TEST_F(CloudTest, AnAnswerWithoutEndIsNone) {
  const std::string body(20 << 20, ' ');
  LocalServerC server({"HTTP/1.1 207 x\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body});
  Configure(L"", L"", StringC::Formatted(L"http://127.0.0.1:%u/dav/", server.port));
  EXPECT_FALSE(Cloud::DriveC::Instance().SignIn(L"u", L"p"));
}

TEST_F(CloudTest, DriveOnAServer) {
  const std::string
      empty = "Content-Length: 0\r\n\r\n",
      list =
          "<d:multistatus "
          "xmlns:d='DAV:'><d:response><d:href>/dav/a%20b/</d:href><d:propstat><d:prop><d:resourcetype><d:collection/>"
          "</d:resourcetype></d:prop></d:propstat></d:response><d:response><d:href>/dav/a%20b/M%C3%A4rz</"
          "d:href><d:propstat><d:prop><d:resourcetype><d:collection/></d:resourcetype></d:prop></d:propstat>"
          "</d:response><d:response><d:href>/dav/a%20b/x.txt</d:href></d:response></d:multistatus>";
  const std::string letIn = "HTTP/1.1 207 x\r\n" + empty;
  LocalServerC server({letIn, letIn,
                       "HTTP/1.1 207 x\r\nContent-Length: " + std::to_string(list.size()) + "\r\n\r\n" + list, letIn,
                       "HTTP/1.1 404 x\r\n" + empty, "HTTP/1.1 409 x\r\n" + empty, "HTTP/1.1 201 x\r\n" + empty,
                       "HTTP/1.1 201 x\r\n" + empty, "HTTP/1.1 401 x\r\n" + empty});
  Configure(L"", L"", StringC::Formatted(L"http://127.0.0.1:%u/dav/", server.port));
  Cloud::DriveC& drive = Cloud::DriveC::Instance();
  ASSERT_TRUE(drive.SignIn(L"u", L"p"));
  std::vector<StringC> names;
  EXPECT_TRUE(drive.ListFolders(L"a b", names) && names == std::vector<StringC>{L"M\xE4rz"});
  EXPECT_EQ(drive.Upload(StringC::FromPath(file), L"new", false), 0);
  EXPECT_TRUE(drive.IsSignedIn());
  EXPECT_EQ(drive.Upload(StringC::FromPath(file), L"new", false), 401);
  EXPECT_FALSE(drive.IsSignedIn()) << "the password was changed";
  server.Stop();
  ASSERT_EQ(server.requests.size(), 9u);
  EXPECT_TRUE(server.requests[6].starts_with("MKCOL /dav/new/ ") &&
              server.requests[7].starts_with("PUT /dav/new/M%C3%A4rz.csv ") && server.requests[7].ends_with("point 1"));
}
