#include <arpa/inet.h>
#include <pty.h>
#include <unistd.h>

#include "base/TestPort.h"
#include "link/IO_ComAdapter.h"
#include "link/tests/Peer.h"

using Net::ChannelC;
using Net::ChannelSettingsS;
using Net::PeerC;
using Net::TransportT;

namespace {
struct AdapterC : IO::ComAdapter {
  AdapterC() : ComAdapter({.ids = {1, 2, 3, 9}, .always = {9}}) {}
  // 1 is answered at once, 2 later, 3 by nobody, 9 in place of the one that waits.
  void ProcessMsg(const IO::ComMessagePtr& message) override {
    seen.push_back(std::to_string(message->GetId()) + " " + message->GetData());
    if (message->GetId() == 1) message->Reply(IO::RC_Ok, message->GetData());
    if (message->GetId() == 9 && kept) kept->Drop();
    if (message->GetId() == 2 || message->GetId() == 9) kept = message;
  }
  std::vector<std::string> seen;
  IO::ComMessagePtr kept;
};

struct LinkTest : testing::Test {
  const uint16_t port = uint16_t(PLT::FindFreePort());
  GUI::ScriptC s;
  AdapterC adapter;
  std::vector<int> events;
  OBS::ObserverC observer{[this](int event, int) { events.push_back(event); }};
  LinkTest() { observer.Attach(adapter.GetChannel().GetSubject()); }
  bool Wait(std::function<bool()> until, double seconds = 5) { return s.WaitFor(std::move(until), seconds); }
  // A busy machine takes its time to close the port that was open before.
  bool Listen() {
    return Wait([this] { return adapter.Connect({.transport = TransportT::TcpServer, .port = port}); }, 8);
  }
};
}

TEST(Lines, WholeOnesAlone) {
  const std::string longest(255, 'x');
  const std::vector<std::pair<std::vector<std::string>, std::vector<std::string>>> cases = {
      {{"xx%R8Q,1,1:\r\nyy%b\r%", "c", "\r"}, {"R8Q,1,1:", "b", "c"}},
      {{"%ab\n%c\r\n%d\te\r\n%f\r"}, {"c", "f"}},
      {{"%" + longest + "\r%b\r"}, {longest, "b"}},
      {{"%" + longest, "xxx", "xx", "x\r\n%b\r"}, {"!" + longest, "b"}},
      {{"%" + longest + "x\n%b\r"}, {"!" + longest, "b"}},
  };
  for (const auto& [pieces, expected] : cases) {
    IO::LineBufferC buffer;
    std::vector<std::string> lines;
    std::string line;
    for (const std::string& piece : pieces) {
      buffer.Append(piece);
      while (const auto result = buffer.Next(line))
        lines.push_back((result == IO::LineBufferC::LR_TooLong ? "!" : "") + line);
    }
    EXPECT_EQ(lines, expected) << pieces.front();
  }
  EXPECT_EQ(IO::ToDecimals(-0.00004, 4) + IO::ToDecimals(-2.5, 2, 7) + IO::ToDecimals(9.996, 2, 5),
            "0.0000-002.5010.00");
  EXPECT_EQ(IO::ToField(L"a,b\nc\u00e4x", 6), "a b c\u00e4");
  EXPECT_EQ(IO::HexByte(IO::XorChecksum("GPGLL,5300.97914,N,00259.98174,E,125926,A")), "28");
  EXPECT_EQ(IO::HexByte(0xAF, false), "af");
}

TEST_F(LinkTest, OneAnswerForEachRequest) {
  ASSERT_TRUE(Listen());
  PeerC peer(s, port);
  EXPECT_EQ(peer.Ask("%R8Q,1,17:a,b"), "%R8P,0,17:0,a,b");
  peer.Send("%R8Q,1");
  Wait([] { return false; }, 0.1);
  EXPECT_EQ(peer.Ask(" , 4:x"), "%R8P,0,4:0,x");

  peer.Send("%R8Q,2,5:\r\n%R8Q,1,6:\r\n%R8Q,7,7:\r\n%r8q,1,8:\r\n%R8Q,x\r\n%R8Q,1,9:" + std::string(300, 'x') +
            "\r\n%R8Q,3,10\r\n");
  EXPECT_EQ(peer.Read(), "%R8P,0,6:3107");
  EXPECT_EQ(peer.Read(), "%R8P,0,7:3081");
  EXPECT_EQ(peer.Read(), "%R8P,0,9:3080");
  EXPECT_EQ(peer.Read(), "%R8P,0,10:3107");
  EXPECT_EQ(adapter.GetWaiting(), adapter.kept);
  EXPECT_TRUE(adapter.kept->Reply());
  EXPECT_FALSE(adapter.kept->Reply());
  EXPECT_EQ(peer.Read(), "%R8P,0,5:0");
  EXPECT_EQ(peer.Ask("%R8Q,3,11:"), "%R8P,0,11:1");

  peer.Send("%R8Q,2,12:\r\n%R8Q,9,13:\r\n");
  ASSERT_TRUE(Wait([&] { return adapter.kept->GetId() == 9; }));
  s.Advance(119);
  EXPECT_TRUE(adapter.GetWaiting());
  s.Advance(2);
  EXPECT_EQ(peer.Read(), "%R8P,0,13:1");
  EXPECT_TRUE(adapter.SendEvent("1,2"));
  EXPECT_EQ(peer.Read(), "%R8E:1,2");
}

TEST_F(LinkTest, APeerThatComesBackBeginsAnew) {
  ASSERT_TRUE(Listen());
  auto first = std::make_unique<PeerC>(s, port);
  first->Send("%R8Q,2,1:\r\n%R8Q,1,2:hal");
  ASSERT_TRUE(Wait([&] { return adapter.kept != nullptr; }));
  PeerC next(s, port);  // waits, unread
  next.Send("f\r\n%R8Q,1,3:\r\n");
  EXPECT_EQ(next.Read(0.2), "");
  first.reset();
  EXPECT_EQ(next.Read(), "%R8P,0,3:0");
  EXPECT_FALSE(adapter.kept->Reply());
  EXPECT_EQ(adapter.seen.size(), 2u);

  EXPECT_TRUE(Listen());
  EXPECT_EQ(next.Ask("%R8Q,1,4:"), "%R8P,0,4:0");  // the same settings again: it stays
  ChannelC other;
  EXPECT_FALSE(other.Open({.transport = TransportT::TcpServer, .port = port}));
  other.Close();  // it would go on trying
  for (int i = 0; i < 3; ++i) EXPECT_TRUE(adapter.SendEvent("bye"));
  adapter.Disconnect();
  for (int i = 0; i < 3; ++i) EXPECT_EQ(next.Read(), "%R8E:bye");
  EXPECT_TRUE(Wait([&] { return next.IsCut(); }));

  // One says something and goes while the program is busy; the next one is heard all the same.
  ASSERT_TRUE(Listen());
  PeerC(s, port).Send("%R8Q,1,5:\r\n");
  PeerC last(s, port);
  std::this_thread::sleep_for(std::chrono::milliseconds(100));
  EXPECT_EQ(last.Ask("%R8Q,1,6:"), "%R8P,0,6:0");
  EXPECT_EQ(last.Ask("%R8Q,1,7:"), "%R8P,0,7:0");
}

TEST_F(LinkTest, AStrangerWaitsForTheUser) {
  const auto connectFromAfar = [this] {  // any address but that of this machine
    const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in from{AF_INET, 0, {inet_addr("127.0.0.9")}, {}}, to{AF_INET, htons(port), {inet_addr("127.0.0.1")}, {}};
    EXPECT_EQ(bind(socket, reinterpret_cast<sockaddr*>(&from), sizeof from), 0);
    EXPECT_EQ(connect(socket, reinterpret_cast<sockaddr*>(&to), sizeof to), 0);
    EXPECT_EQ(write(socket, "%R8Q,1,1:\r\n", 11), 11);
    return socket;
  };
  ASSERT_TRUE(Listen());
  const auto wasAsked = [&] { return !s.Messages().empty(); };
  int stranger = connectFromAfar();
  ASSERT_TRUE(Wait(wasAsked));
  EXPECT_TRUE(s.Messages().back().text.str().starts_with(L"127.0.0.9 wants"));
  EXPECT_TRUE(adapter.seen.empty());
  s.Answer(GUI::MessageDialogC::MBR_No);
  char data[32];
  EXPECT_LE(read(stranger, data, sizeof data), 0);
  close(stranger);

  ASSERT_TRUE(Listen());  // the user has confirmed the settings: he may think better of it
  stranger = connectFromAfar();
  ASSERT_TRUE(Wait([&] { return s.Messages().size() == 2; }));
  s.Answer(GUI::MessageDialogC::MBR_Yes);
  EXPECT_TRUE(Wait([&] { return adapter.seen.size() == 1; }));
  close(stranger);
  stranger = connectFromAfar();  // not asked again
  EXPECT_TRUE(Wait([&] { return adapter.seen.size() == 2; }));
  close(stranger);
}

TEST_F(LinkTest, DialsUntilSomebodyListens) {
  EXPECT_FALSE(adapter.Connect({.transport = TransportT::TcpClient, .address = L"localhost", .port = port}));
  EXPECT_FALSE(adapter.GetChannel().IsOpen());
  ASSERT_TRUE(adapter.Connect({.transport = TransportT::TcpClient, .port = port}));
  ASSERT_TRUE(Wait([&] { return !events.empty(); }));
  EXPECT_FALSE(adapter.SendText("lost"));
  PLT::SocketC listener(PLT::SocketC::TcpServer);
  ASSERT_EQ(listener.Open("127.0.0.1", port, true), 0);
  ASSERT_TRUE(Wait([&] { return adapter.IsConnected(); }, 8));
  PeerC peer(s, listener.Accept());
  EXPECT_EQ(peer.Ask("%R8Q,1,1:"), "%R8P,0,1:0");

  // It stops reading: the system's buffers and the queue fill, nobody waits, and after a while it is cut off.
  const std::string record(60000, 'x');
  const auto start = std::chrono::steady_clock::now();
  EXPECT_TRUE(Wait([&] { return adapter.SendText(record), !adapter.IsConnected(); }, 60));
  EXPECT_GT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5));
  EXPECT_EQ(events,
            (std::vector<int>{ChannelC::CE_NotReached, ChannelC::CE_Connected, ChannelC::CE_Data, ChannelC::CE_Gone}));
}

TEST_F(LinkTest, PacketsPortsAndDevices) {
  PLT::SocketC peer(PLT::SocketC::Udp), other(PLT::SocketC::Udp);
  char data[64] = {};
  ASSERT_TRUE(adapter.Connect({.transport = TransportT::Udp, .port = port}));
  ASSERT_TRUE(Wait([&] { return adapter.IsConnected(); }));
  ASSERT_EQ(peer.Open(nullptr, port, true), 0) << "a program on this machine may begin later";
  EXPECT_TRUE(adapter.SendText("a"));
  EXPECT_TRUE(peer.WaitReadable(2000));
  peer.Close();
  adapter.Disconnect();

  ASSERT_TRUE(adapter.Connect({.transport = TransportT::Udp, .address = L"127.0.0.2", .port = port}));
  ASSERT_TRUE(Wait([&] { return adapter.IsConnected(); }));
  ASSERT_EQ(other.Open("127.0.0.1", port, true), 0);
  other.Send("%R8Q,1,1:\r\n", 11);
  EXPECT_FALSE(Wait([&] { return !adapter.seen.empty(); }, 0.2));
  adapter.Disconnect();

  const std::filesystem::path ports = s.Host().Root() / "ports";
  std::filesystem::create_directories(ports);
  int master = -1, slave = -1;
  const auto plugIn = [&](const char* port) {
    char name[200];
    ASSERT_EQ(openpty(&master, &slave, name, nullptr, nullptr), 0);
    std::filesystem::create_symlink(name, ports / port);
  };
  const auto pullOut = [&](const char* port) { close(slave), close(master), std::filesystem::remove(ports / port); };
  for (const auto& [name, settings] :
       {std::pair("COM77", ChannelSettingsS{.transport = TransportT::Serial, .serialPort = L"COM77"}),
        std::pair("RS232", ChannelSettingsS{})}) {
    plugIn(name);
    ASSERT_TRUE(adapter.Connect(settings));
    for (int time = 0; time < 2; ++time) {  // the cable comes out and in again; the other end is the first to speak
      ASSERT_TRUE(Wait([&] { return adapter.IsConnected(); }));
      EXPECT_EQ(write(master, "%R8Q,1,1:\r\n", 11), 11);
      EXPECT_TRUE(Wait([&] { return !adapter.seen.empty(); }));
      EXPECT_EQ(read(master, data, sizeof data), 12);
      EXPECT_STREQ(data, "%R8P,0,1:0\r\n");
      adapter.seen.clear();
      pullOut(name);
      ASSERT_TRUE(Wait([&] { return !adapter.IsConnected(); }));
      if (time == 0) plugIn(name);
    }
  }
  EXPECT_FALSE(adapter.Connect({.transport = TransportT::Serial, .serialPort = L"COM78"}));

  using RemoteT = ABL::ApplRemoteInterfaceC;
  plugIn("COM79");
  for (const wchar_t* chosen : {L"COM78", L"COM79"}) {  // the user corrects it while the link is open
    RemoteT::SetInterfacePort(RemoteT::AI_Port2, chosen);
    EXPECT_EQ(adapter.Connect({.transport = TransportT::Interface}), chosen == StringC(L"COM79"));
  }
  pullOut("COM79");
}
