#include <gtest/gtest.h>

#include <fstream>

#include "TlsServer.h"
#include "base/Log.h"
#include "base/TestHost.h"
#include "brannlib/run/Net_HttpClient.h"

namespace Net {
namespace {
std::string Answer(int status, const std::string& body, const std::string& headers = {}) {
  return "HTTP/1.1 " + std::to_string(status) + " x\r\n" + headers + "Content-Length: " + std::to_string(body.size()) +
         "\r\n\r\n" + body;
}

struct Http : testing::Test {
  BSS::TestHostC host;
  std::vector<TlsServerC::RequestT> requests;
  TlsServerC::AnswerT answer = [](const auto&) { return Answer(200, "ok"); };
  TlsServerC server{host.Root() / "server", [this](const auto& request) {
                      requests.push_back(request);
                      return answer(request);
                    }};
  HttpClient client{"agent"};
  Http() { setenv("SSL_CERT_FILE", server.certificate.c_str(), 1); }
  ~Http() override { unsetenv("SSL_CERT_FILE"); }
  void Connect(const char* user = "", const char* password = "") {
    client.connect("localhost", server.port, user, password);
  }
  std::string Read() {
    std::string text;
    client.readResponse(text);
    return text;
  }
};

struct CountingC : GUIEx::ProgressI {
  int reports = 0, abortAt = 1'000'000;
  void UpdateProgress(float) override { ++reports; }
  bool IsAborted() override { return reports >= abortAt; }
};
}

TEST_F(Http, OneExchangeAfterTheOther) {
  EXPECT_EQ(client.getStatusCode(), 503);
  Connect();
  ASSERT_EQ(client.getState(), HttpClient::State_Idle);
  client.sendRequest("/a b/\xC3\xA4?x=%20", "X-Key: 1\r\n", "hello", "POST");
  EXPECT_EQ(client.getState(), HttpClient::State_Sent);
  EXPECT_EQ(client.getStatusCode(), 200);
  EXPECT_TRUE(requests.at(0).head.starts_with("POST /a%20b/%C3%A4?x=%20 HTTP/1.1\r\n")) << requests[0].head;
  EXPECT_NE(requests[0].head.find("X-Key: 1\r\n"), std::string::npos);
  EXPECT_EQ(requests[0].body, "hello");

  client.sendRequest("/", "", "second", "POST");
  EXPECT_TRUE(QTN::AssertLogC::Take("!\"isIdle()\""));
  EXPECT_EQ(Read(), "ok");
  EXPECT_EQ(client.getState(), HttpClient::State_Idle);
  EXPECT_EQ(client.getStatusCode(), 0);

  client.sendRequest("/", "", "", "POST");
  client.sendRequest("/x\r\nEvil: 1", "", "", "GET");
  EXPECT_EQ(QTN::AssertLogC::Entries().size(), 2u);
  QTN::AssertLogC::Clear();
  EXPECT_EQ(requests.size(), 1u);

  answer = [](const auto&) { return "HTTP/1.1 200 x\r\nContent-Length: 100\r\nConnection: close\r\n\r\nhalf"; };
  client.sendRequest("/", "", "", "GET");
  std::ostringstream file;
  EXPECT_FALSE(client.readResponse(file)) << "the rest never came";
}

TEST_F(Http, UploadsInPiecesWithALineAPercent) {
  answer = [](const auto&) { return Answer(201, ""); };
  std::string content(10'000'000, '\0');
  for (std::size_t i = 0; i < content.size(); ++i) content[i] = static_cast<char>(i * 31 >> 8);
  std::istringstream file(content);
  CountingC progress;
  Connect();
  client.sendFile("/upload", "", file, "PUT", &progress);
  EXPECT_EQ(client.getStatusCode(), 201);
  EXPECT_EQ(client.getState(), HttpClient::State_Idle) << "only 200 counts as sent";
  ASSERT_EQ(requests.size(), 1u);
  EXPECT_TRUE(requests[0].body == content);
  EXPECT_GT(progress.reports, 10);
  const auto lines = LOG::Tail("BRANN_Lib", 1000);
  const auto pieces = std::count_if(lines.begin(), lines.end(),
                                    [](const std::string& line) { return line.find(" sent: (") != line.npos; });
  EXPECT_GT(pieces, 50);
  EXPECT_LE(pieces, 100);

  Connect();  // without having read the answer
  progress.abortAt = progress.reports + 2;
  client.sendFile("/upload", "", file, "PUT", &progress);
  EXPECT_EQ(client.getState(), HttpClient::State_Disconnected);
  EXPECT_EQ(client.getStatusCode(), 503);
}

TEST_F(Http, LongUploadsWithALoginAndAnAnswer) {
  const std::string content(3'000'000, 'x'), reply(200'000, 'y');
  std::istringstream file(content);
  answer = [&](const TlsServerC::RequestT& request) {
    return request.head.find("Authorization: Basic") == std::string::npos
               ? Answer(401, "", "WWW-Authenticate: Basic realm=\"x\"\r\n")
               : Answer(200, reply);
  };
  Connect("ann", "one");
  {
    CountingC progress;
    client.sendFile("/upload", "", file, "PUT", &progress);
  }
  EXPECT_EQ(client.getStatusCode(), 200);
  EXPECT_TRUE(Read() == reply) << "nothing of the upload is used any more";
  EXPECT_TRUE(requests.back().body == content);

  answer = [](const auto&) { return Answer(404, "none"); };
  client.sendRequest("/", "", "", "GET");
  EXPECT_EQ(client.getStatusCode(), 404);
  answer = [](const auto&) { return Answer(200, "here"); };
  client.sendRequest("/", "", "", "GET");  // the words that came with the error are not read
  EXPECT_EQ(Read(), "here");
}

TEST_F(Http, PasswordsGoToTheServerTheyAreMeantFor) {
  answer = [](const TlsServerC::RequestT& request) {
    return request.head.find("Authorization: Basic") == std::string::npos
               ? Answer(401, "", "WWW-Authenticate: Basic realm=\"x\"\r\n")
               : Answer(200, "in");
  };
  Connect("ann", "one");
  client.sendRequest("/", "", "", "GET");
  EXPECT_EQ(client.getStatusCode(), 200);
  Connect("bob", "two");  // with the first response unread
  client.sendRequest("/", "", "", "GET");
  EXPECT_EQ(Read(), "in");
  EXPECT_NE(requests.back().head.find("Basic Ym9iOnR3bw=="), std::string::npos) << requests.back().head;

  TlsServerC stranger(host.Root() / "stranger", answer);  // its certificate is not trusted
  client.connect("localhost", stranger.port, "bob", "two");
  EXPECT_EQ(client.getState(), HttpClient::State_Disconnected);
  EXPECT_NE(client.getLastError(), 0u);
  client.connect("localhost", stranger.port, "bob", "two", false);  // speaks TLS only
  for (const std::string& line : LOG::Tail("BRANN_Lib", 1000)) EXPECT_EQ(line.find("two"), line.npos) << line;
}

TEST(HttpUrls, AreTakenApart) {
  std::string host, path;
  unsigned port;
  bool tls;
  EXPECT_TRUE(HttpClient::SplitUrl("https://a.example:8443/x?y#z", host, port, path, tls));
  EXPECT_EQ(std::tuple(host, port, path, tls), std::tuple("a.example", 8443u, "/x?y", true));
  EXPECT_TRUE(HttpClient::SplitUrl("http://[::1]", host, port, path, tls));
  EXPECT_EQ(std::tuple(host, port, path, tls), std::tuple("[::1]", 80u, "/", false));
  for (const char* bad : {"", "ftp://a", "https://", "https://a:0", "https://a:99999", "https://a:x/",
                          "https://user@a/", "https://a\r\n/"})
    EXPECT_FALSE(HttpClient::SplitUrl(bad, host, port, path, tls)) << bad;
}
}
