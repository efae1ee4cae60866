#include "base/Platform.h"

#include <gtest/gtest.h>
#include <pty.h>
#include <unistd.h>

#include <fstream>
#include <thread>

#include "LocalServer.h"
#include "base/SafeFile.h"
#include "base/TestHost.h"

namespace {
using PLT::HttpSessionC;
using PLT::SocketC;

HttpSessionC::SourceT Source(std::string text) {
  return [text, at = std::size_t(0)](char* to, std::size_t room) mutable {
    const std::size_t copied = text.copy(to, room, at);
    at += copied;
    return copied;
  };
}

std::string ReadAll(HttpSessionC& http) {
  std::string all;
  char part[3];
  while (const std::size_t read = http.Read(part, sizeof part)) all.append(part, read);
  return all;
}
}

TEST(Http, OneConnectionWithLoginAndBodies) {
  LocalServerC server({"HTTP/1.1 401 No\r\nWWW-Authenticate: Basic realm=\"x\"\r\nContent-Length: 2\r\n\r\nno",
                       "HTTP/1.1 201 Made\r\nX-Id:  7 \r\nContent-Length: 5\r\n\r\nhello",
                       "HTTP/1.1 404 None\r\nContent-Length: 0\r\n\r\n"});
  HttpSessionC http("Field");
  ASSERT_TRUE(http.Connect("127.0.0.1", server.port, "me", "secret", false));
  std::uint64_t last = 0;
  EXPECT_TRUE(http.Send("PUT", "/a%20b?c", "X-One: 1\r\nContent-Type: text/plain\r\n", Source("body"), 4,
                        [&](std::uint64_t sent, std::uint64_t) { return last = sent, true; }));
  EXPECT_TRUE(http.GetStatus() == 201 && http.GetHeader("x-ID") == "7" && last == 4);
  EXPECT_EQ(ReadAll(http), "hello");
  EXPECT_TRUE(http.Send("GET", "/", "", {}, 0));
  EXPECT_TRUE(http.GetStatus() == 404 && ReadAll(http).empty() && http.GetLastError() == 0);
  http.CloseRequest();
  EXPECT_EQ(http.GetStatus(), 0u);
  EXPECT_FALSE(http.Send("GET", "/\r\nX: y", "", {}, 0));
  server.Stop();
  ASSERT_EQ(server.requests.size(), 3u);
  EXPECT_EQ(server.connections, 1);
  EXPECT_TRUE(server.requests[1].starts_with("PUT /a%20b?c HTTP/1.1\r\n") &&
              server.requests[1].ends_with("\r\n\r\nbody"))
      << server.requests[1];
  EXPECT_TRUE(server.requests[1].find("Authorization: Basic") != std::string::npos &&
              server.requests[1].find("X-One: 1") != std::string::npos);
  EXPECT_TRUE(server.requests[2].find("Authorization: Basic") != std::string::npos);  // not asked for again
}

TEST(Http, SilentServersAndCancelling) {
  SocketC silent(SocketC::TcpServer);
  const unsigned port = Listen(silent);
  HttpSessionC http("Field");
  http.SetLimits(2, 1, 0);
  ASSERT_TRUE(http.Connect("127.0.0.1", port, nullptr, nullptr, false));
  EXPECT_FALSE(http.Send("GET", "/", "", {}, 0));
  EXPECT_TRUE(http.GetLastError() != 0 && http.GetStatus() == 0);
  http.SetLimits(30, 60, 0);
  ASSERT_TRUE(http.Connect("127.0.0.1", port, nullptr, nullptr, false));
  std::thread cancel([&] { std::this_thread::sleep_for(std::chrono::milliseconds(50)), http.Cancel(); });
  const auto start = std::chrono::steady_clock::now();
  EXPECT_FALSE(http.Send("GET", "/", "", {}, 0));
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(30)) << "it waited for an answer";
  cancel.join();
  silent.Close();
  EXPECT_FALSE(http.Connect("127.0.0.1", port, nullptr, nullptr, false));
}

TEST(Socket, PeersComeAndGo) {
  SocketC listener(SocketC::TcpServer), client(SocketC::TcpClient);
  const unsigned port = Listen(listener);
  EXPECT_FALSE(listener.Accept());
  ASSERT_TRUE(client.Open("127.0.0.1", port, true) == 0 && client.WaitConnected(2000) == 0);
  char data[8];
  EXPECT_TRUE(client.Receive(data, 8) == -1 && client.WouldBlock());
  ASSERT_TRUE(listener.WaitReadable(2000));
  auto peer = listener.Accept();
  EXPECT_EQ(peer->GetPeerAddress(), L"127.0.0.1");
  EXPECT_EQ(peer->Send("abc", 3), 3);
  EXPECT_TRUE(client.WaitReadable(2000) && client.Receive(data, 8) == 3);
  peer.reset();
  EXPECT_TRUE(client.WaitReadable(2000) && client.Receive(data, 8) == 0);
  client.Send("x", 1);
  while (client.Send("x", 1) == 1) std::this_thread::yield();  // until the refusal has come
  EXPECT_FALSE(client.WouldBlock());                           // and the program still runs
  listener.Close();
  EXPECT_NE(client.Open("127.0.0.1", port, false), 0);
  EXPECT_FALSE(client.IsOpen());
}

TEST(Socket, PacketsComeFromThatPeerAlone) {
  const unsigned own = PLT::FindFreePort(), its = PLT::FindFreePort();
  SocketC here(SocketC::Udp), peer(SocketC::Udp), other(SocketC::Udp);
  ASSERT_EQ(here.Open("127.0.0.1", its, true, own), 0);
  ASSERT_EQ(peer.Open("127.0.0.1", own, true, its), 0);
  ASSERT_EQ(other.Open("127.0.0.1", own, true), 0);
  EXPECT_NE(SocketC(SocketC::Udp).Open("127.0.0.1", its, true, own), 0);  // that port is taken
  other.Send("other", 5);
  peer.Send("peer", 4);
  char data[8];
  ASSERT_TRUE(here.WaitReadable(2000));
  EXPECT_EQ(here.Receive(data, 8), 4);
  EXPECT_EQ(here.Receive(data, 8), -1);
}

TEST(SerialPort, PortsThatATestMade) {
  BSS::TestHostC host;
  int master = -1, slave = -1;
  char name[200];
  ASSERT_EQ(openpty(&master, &slave, name, nullptr, nullptr), 0);
  std::filesystem::create_directories(host.Root() / "ports");
  std::filesystem::create_symlink(name, host.Root() / "ports/COM77");
  std::vector<std::pair<StringC, int>> ports;
  EXPECT_TRUE(PLT::ListSerialPorts(ports) && ports.back() == std::pair(StringC(L"COM77"), 77));
  EXPECT_EQ(PLT::DescribeSerialPort(77), StringC(name));
  PLT::SerialPortC port;
  PLT::SerialPortC::SettingsT settings;
  settings.baud = 56000;
  ASSERT_TRUE(port.Open("\\\\.\\COM77", settings));
  char data[8] = {};
  EXPECT_EQ(port.Read(data, 8, 0), 0);
  EXPECT_EQ(port.Write("a\r\n", 3), 3);
  EXPECT_TRUE(read(master, data, 8) == 3 && data[1] == '\r');
  EXPECT_EQ(write(master, "xyz", 3), 3);
  EXPECT_EQ(port.Read(data, 8, 1000), 3);
  close(slave), close(master);
  EXPECT_TRUE(port.WaitForData(10) && port.Read(data, 8, 10) <= 0);
  settings.baud = 0;
  EXPECT_FALSE(port.Open("COM77", settings) || port.Open("../../etc/passwd", {}));
}

TEST(Zip, OtherProgramsReadIt) {
  BSS::TestHostC host;
  const auto root = host.Root() / "job";
  std::filesystem::create_directories(root / "Bilder \xC3\xA4/leer");
  std::string large;
  for (int i = 0; i < 40000; ++i) large += std::to_string(i * i);
  std::ofstream(root / "Bilder \xC3\xA4/a.txt") << large;
  std::ofstream(root / "none.txt");
  std::ofstream(host.Root() / "private.txt") << "nobody's business";
  std::filesystem::create_symlink(host.Root() / "private.txt", root / "link.txt");
  std::filesystem::create_directory_symlink(host.Root(), root / "link");
  const auto text = [](const std::filesystem::path& path) { return StringC::FromPath(path); };
  ASSERT_TRUE(PLT::ZipFolder(text(root / "out.zip"), {text(root / "")}, text(root)));
  const std::string check =
      "cd '" + root.string() +
      "' && python3 -c \"import zipfile; z = zipfile.ZipFile('out.zip'); assert z.testzip() is None; "
      "assert z.namelist() == ['Bilder \xC3\xA4/', 'Bilder \xC3\xA4/a.txt', 'Bilder \xC3\xA4/leer/', 'none.txt'], "
      "z.namelist(); "
      "assert z.read('Bilder \xC3\xA4/a.txt') == open('Bilder \xC3\xA4/a.txt', 'rb').read(); assert "
      "z.infolist()[1].compress_size < 200000\"";
  EXPECT_EQ(std::system(check.c_str()), 0);
  EXPECT_FALSE(PLT::ZipFolder(text(root / "out.zip"), {text(root / "missing")}, text(root)) ||
               PLT::ZipFolder(text(root / "b.zip"), {text(host.Root())}, text(root)));
  EXPECT_TRUE(std::filesystem::exists(root / "out.zip") && !std::filesystem::exists(root / "b.zip"));
}

// Memory cards mark every file as executable.
TEST(Platform, DocumentsNeverRunAndNobodyGetsThePassword) {
  const auto folder = std::filesystem::temp_directory_path() / ("shell" + std::to_string(getpid()));
  std::filesystem::create_directories(folder);
  const auto write = [&](const char* name, const std::string& text) {
    std::ofstream(folder / name) << "#!/bin/sh\n" << text;
    std::filesystem::permissions(folder / name, std::filesystem::perms::owner_all);
  };
  const std::string path = std::getenv("PATH"), result = (folder / "result").string();
  write("photo.jpg", "touch '" + result + "'\n");
  write("xdg-open", "(echo \"$1\"; env) > '" + result + ".new' && mv '" + result + ".new' '" + result + "'\n");
  setenv("PATH", (folder.string() + ":" + path).c_str(), 1);
  setenv("VIREO_MAIL_PASSWORD", "secret", 1);
  EXPECT_GT(PLT::ShellOpen(StringC::FromPath(folder / "photo.jpg")), 32);
  for (int i = 0; i < 600 && !std::filesystem::exists(result); ++i)
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
  std::stringstream text;
  text << std::ifstream(result).rdbuf();
  EXPECT_TRUE(text.str().starts_with((folder / "photo.jpg").string() + "\n")) << text.str();
  EXPECT_EQ(text.str().find("secret"), std::string::npos);
  setenv("PATH", path.c_str(), 1);
  unsetenv("VIREO_MAIL_PASSWORD");
  std::filesystem::remove_all(folder);
}

TEST(SafeFile, WritesThroughNoLink) {
  BSS::TestHostC host;
  const auto letter = host.Root() / "letter.txt", list = host.Root() / "list.txt";
  std::ofstream(letter) << "Dear customer";
  std::filesystem::create_symlink(letter, list);
  std::filesystem::create_symlink(letter, list.string() + ".new");
  EXPECT_TRUE(BSS::WriteFileSafely(list, "new"));
  EXPECT_EQ(BSS::ReadFile(letter), "Dear customer");
  EXPECT_EQ(BSS::ReadFile(list), "new");
  EXPECT_TRUE(BSS::LiesIn(list, host.Root()) && !BSS::LiesIn(host.Root() / "../x", host.Root()));
}

TEST(Platform, MachineAndShell) {
  PLT::MemoryStatusT memory;
  EXPECT_TRUE(PLT::GetMemoryStatus(memory) && memory.totalPhys >= memory.availPhys && memory.availPhys > 0 &&
              PLT::GetWorkingSet() > 0);
  BSS::TestHostC host;
  EXPECT_TRUE(PLT::IsOnline());
  host.SetOnline(false);
  EXPECT_FALSE(PLT::IsOnline());
  const StringC folder = StringC::FromPath(host.Root());
  EXPECT_EQ(PLT::ShellOpen(folder + L"/none.pdf"), 2);
  EXPECT_EQ(PLT::ShellOpen(folder + L"/none/none.pdf"), 3);
  EXPECT_GT(PLT::ShellOpen(folder), 32);
  EXPECT_EQ(host.Opened(), std::vector{folder});
  StringC value;
  std::filesystem::create_directories(host.Root() / "config");
  std::ofstream(host.Root() / "config/registry.txt") << "[A\\B]\nx=1\n[C]\nx=2\n";
  EXPECT_TRUE(PLT::ReadRegistry("C", "x", value) && value == L"2" && !PLT::ReadRegistry("C", "y", value) &&
              !PLT::ReadRegistry("D", "x", value));
}
