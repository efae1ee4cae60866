#include <gtest/gtest.h>
#include <pty.h>
#include <termios.h>
#include <unistd.h>

#include <fcntl.h>

#include "gui/AppMgnt.h"
#include "job/Points.h"
#include "link/IO_Lines.h"
#include "remote/WPX_MessageData.h"
#include "remote/WPX_MessageQueue.h"
#include "tests/Slope.h"

namespace {
using BoxT = GUI::MessageDialogC;

// ---- Lines

std::string ReadLine(const std::string& line) {
  Message message;
  if (message.Read(line))
    return StrFormatA("%s %u %u %d", message.IsSetter() ? "set" : "ask", message.GetId(), message.GetTransactionId(),
                      message.GetFields().size());
  const std::string& answer = message.GetAscii();
  return message.IsResponse() ? answer.substr(0, answer.find('*')) : "-";
}

TEST(RemoteLines, BrokenOnesAreAnsweredAndChangeNothing) {
  const std::pair<const char*, const char*> cases[] = {{"%FWS,4,12:2*7d", "set 4 12 1"},
                                                       {"%FWS,4,12:2*7D", "set 4 12 1"},
                                                       {"%FWS,4,12:2", "set 4 12 1"},
                                                       {"%FWQ,2,5:a,,b", "ask 2 5 3"},
                                                       {"%FWQ,2,5:a*b", "%FWR,1,5:2,1"},
                                                       {"%FWS,4,12:2*7c", "%FWR,1,12:4,1"},
                                                       {"%FWQ,70000,5:", "%FWR,1,0:0,4"},
                                                       {"%FWQ,0,5:", "%FWR,1,0:0,4"},
                                                       {"%FWQ,2,70000:", "%FWR,1,0:2,5"},
                                                       {"%FWQ,65535,5:", "-"},
                                                       {"%FX2,2,5:", "-"},
                                                       {"%FW", "-"}};
  for (const auto& [line, expected] : cases) EXPECT_EQ(ReadLine(line), expected) << line;

  Message ping;
  ASSERT_TRUE(ping.Read("%FWQ,2,5:"));
  ping.PackAck(ACK_Ok);
  EXPECT_EQ(ping.GetAscii(), "%FWR,1,5:2,0*53\r\n");
}

TEST(RemoteLines, SetsComeAndGoAsTheyAre) {
  SIM::SiteC site("dam");
  const Message::FieldsT slope{"Slope", "2", "1", "1", "30", "1", "0.250", "1", "0", "3", "3600", "Round"};
  const auto monitoring = UnpackMonitoringSet(slope);
  ASSERT_TRUE(monitoring.Set);
  EXPECT_EQ(monitoring.Count, 2);
  EXPECT_EQ(PackMonitoringSet(*monitoring.Set), "Slope,0,1,1,30,1,0.250,1,0,3,3600,Round");
  monitoring.Set->Name = L"Slope, *north*";
  monitoring.Set->ShowMeasErrors = false;
  EXPECT_EQ(PackMonitoringSet(*monitoring.Set), "Slope_ _north_,0,1,1,-1,1,0.250,1,0,3,3600,Round");
  for (const size_t field : {0, 1, 6, 10}) {
    Message::FieldsT bad = slope;
    bad[field] = field == 0 ? "\xff" : "1x";
    EXPECT_FALSE(UnpackMonitoringSet(bad).Set) << field;
  }

  Message::FieldsT setup{"Setup", "3", "0", "1", "0", "7200", "1", "0.0002", "0.010", "0.010", "3", "1", "0"};
  for (const auto& [seconds, kept] : {std::pair("7200", "7200"), {"0", "0"}, {"172800", "172800"}, {"59", "60"}}) {
    setup[5] = seconds;
    const auto resection = UnpackResectionSet(setup);
    ASSERT_TRUE(resection.Set);
    EXPECT_EQ(PackResectionSet(*resection.Set), StrFormatA("Setup,0,0,1,-1,%s,1,0.0002,0.010,0.010,3,1,0", kept));
  }
  setup.pop_back();
  EXPECT_FALSE(UnpackResectionSet(setup).Set);
}

TEST(RemoteLines, APrismWithoutHeightHasNumbersAlone) {
  const std::string line = PackMeasureResult({.Name = L"P1", .Place = {1020, 2040, GMP::NaN()}});
  EXPECT_TRUE(line.starts_with("P1,00,1020.0000,2040.0000,-1.0000,0.00000000,")) << line;
}

// ---- A program at the other end of the serial line

class Peer {
 public:
  explicit Peer(GUI::ScriptC& script) : m_script(script) {
    char name[200];
    termios raw{};
    cfmakeraw(&raw);
    EXPECT_EQ(openpty(&m_own, &m_line, name, &raw, nullptr), 0);
    fcntl(m_own, F_SETFL, O_NONBLOCK);
    std::filesystem::create_directories(script.Host().Root() / "ports");
    std::filesystem::create_symlink(name, script.Host().Root() / "ports" / "RS232");
  }
  ~Peer() {
    close(m_line);
    close(m_own);
  }
  void SendBytes(const std::string& bytes) { EXPECT_EQ(write(m_own, bytes.data(), bytes.size()), int(bytes.size())); }
  // "S,10,1:Dam" with head, checksum and end.
  static std::string Pack(const std::string& text) {
    return "%FW" + text + "*" + IO::HexByte(IO::XorChecksum("FW" + text)) + "\r";
  }
  void Send(const std::string& text) { SendBytes(Pack(text)); }
  // What the app says next, "R,1,5:2,0"; "": nothing.
  std::string Read(double seconds = 3) {
    const auto hasLine = [this] {
      char data[1000];
      for (ssize_t count; (count = read(m_own, data, sizeof data)) > 0;) m_received.append(data, size_t(count));
      return m_received.find("\r\n") != std::string::npos;
    };
    m_script.WaitFor(hasLine, seconds);
    const size_t end = m_received.find("\r\n");
    if (end == std::string::npos) return {};
    const size_t start = m_received.find('%');
    if (!std::exchange(m_isOpen, true)) EXPECT_EQ(m_received.substr(0, start), "\n");  // no half line goes before it
    const std::string line = m_received.substr(start, end - start);
    m_received.erase(0, end + 2);
    EXPECT_EQ(line.substr(line.size() - 2), IO::HexByte(IO::XorChecksum(line.substr(1, line.size() - 4)), false));
    return line.substr(3, line.size() - 6);
  }
  std::string Ask(const std::string& text) {
    Send(text);
    return Read();
  }
  // All that has been said meanwhile. Of a measured prism the name, the status and the place.
  std::string ReadAll(bool acknowledges = false) {
    const std::string end = "R,1,99:2,0";
    std::string all;
    if (!acknowledges) Send("Q,2,99:");  // its answer comes behind all that
    // The next message waits until the port's thread has read the acknowledgement.
    for (std::string line = Read(); !line.empty() && line != end; line = Read(acknowledges ? 2 : 3)) {
      const std::string id = line.substr(2, line.find(':') - 2);
      if (acknowledges) Send("R,1," + id.substr(id.find(',') + 1) + ":" + id.substr(0, id.find(',')) + ",0");
      if (line.starts_with("R,12")) {
        size_t length = line.find(':');
        for (int field = 0; field < 5; ++field) length = line.find(',', length + 1);
        line.resize(length);
      }
      all += line + "\n";
    }
    return all;
  }

 private:
  GUI::ScriptC& m_script;
  int m_own = -1, m_line = -1;
  bool m_isOpen = false;
  std::string m_received;
};

struct RemoteRunC : RunC {
  void SwitchOn(bool acknowledges = false) {
    Do({"start 15030", "shf1", "tab 4", R"(type "Access code" "6279")",
        R"(tick "A device at port 4 may take control")"});
    if (acknowledges) s.Do(R"(tick "Send lost messages again")");
    s.F(1);
  }
  void Define(const char* interval) {
    EXPECT_EQ(peer.Ask(std::string("S,10,1:Slope,2,0,1,-1,1,0.000,0,0,1,") + interval + ",OrrinRoundPrism"),
              "R,1,1:10,0");
    EXPECT_EQ(peer.Ask("S,11,2:P1,1020,2040,55,OrrinRoundPrism"), "R,1,2:11,0");
    EXPECT_EQ(peer.Ask("S,11,3:P3,980,2040,57,OrrinRoundPrism"), "R,1,3:11,0");
  }
  Peer peer{s};
};

TEST(Remote, NobodyGetsInBeforeItIsSwitchedOn) {
  RemoteRunC run;
  run.Do({"start 15030"});
  run.peer.Send("Q,2,1:");
  EXPECT_EQ(run.peer.Read(0.3), "");
}

TEST(Remote, AProgramWatchesASlope) {
  RemoteRunC run;
  Peer& peer = run.peer;
  const std::string first = "R,12,7:P3,00,980.0000,2040.0000,57.0000\n",
                    second = "R,12,7:P1,00,1020.0000,2040.0000,55.0000\n", measures = "R,5,7:Slope,2,1\n",
                    pauses = "R,5,7:Slope,3,1\n";
  run.SwitchOn();
  EXPECT_EQ(peer.Ask("Q,4,8:"), "R,4,8:2");
  EXPECT_EQ(peer.Ask("S,12,9:"), "R,1,9:12,6");  // there is no set yet
  run.Define("3600");
  EXPECT_EQ(peer.Ask("S,11,4:P2,1000,2050,56,OrrinRoundPrism"), "R,1,4:11,6");
  EXPECT_EQ(peer.Ask("Q,10,5:"), "R,10,5:Slope,2,0,1,-1,1,0.000,0,0,1,3600,Orrin Round Prism");

  run.sim("speed 1");
  EXPECT_EQ(peer.Ask("S,12,7:"), "R,1,7:12,0");
  EXPECT_EQ(peer.ReadAll(), "R,4,0:3\n" + measures);
  EXPECT_EQ(peer.Ask("S,7,8:"), "R,1,8:7,0");
  run.Do({"advance 600"});
  EXPECT_EQ(peer.ReadAll(), pauses);
  EXPECT_EQ(peer.Ask("S,7,9:"), "R,1,9:7,0");
  run.Do({"advance 100"});
  EXPECT_EQ(peer.ReadAll(), measures + first + second + pauses);
  run.Do({"advance 3600"});
  EXPECT_EQ(peer.ReadAll(), measures + first + second + pauses);
  EXPECT_EQ(peer.Ask("S,12,7:"), "R,1,7:12,0");
  EXPECT_EQ(peer.Ask("S,12,6:"), "R,5,7:Slope,2,1");
  EXPECT_EQ(peer.ReadAll(), "R,1,6:12,6\n");
  EXPECT_EQ(peer.Ask("S,8,9:"), "R,1,9:8,0");
  run.Do({"advance 100"});
  EXPECT_EQ(peer.ReadAll(), second + pauses);
  EXPECT_EQ(peer.Ask("S,9,9:"), "R,1,9:9,0");
  run.Do({"advance 9000"});
  EXPECT_EQ(peer.ReadAll(), "R,5,7:Slope,1,1\n");
  peer.Send("S,4,9:2");
  EXPECT_EQ(peer.ReadAll(), "R,4,0:2\n");

  run.Define("0");  // one cycle, which ends by itself
  EXPECT_EQ(peer.Ask("S,12,7:"), "R,1,7:12,0");
  run.Do({"advance 100"});
  EXPECT_EQ(peer.ReadAll(), "R,4,0:3\n" + measures + first + second + "R,5,7:Slope,1,1\nR,4,0:2\n");
  run.Do({"back", "expect title \"Prism monitoring\"", "back"});
}

TEST(Remote, NoiseChangesNothing) {
  RemoteRunC run;
  Peer& peer = run.peer;
  run.SwitchOn();
  peer.SendBytes("\x01\xff%%FW\r\n*%FWS,10" + std::string(9000, 'x') + "\r");
  EXPECT_EQ(peer.ReadAll(), "");
  const std::string set = ":Dam,2,0,1,-1,1,0,0,0,1,0,";
  const std::pair<std::string, const char*> cases[] = {
      {"S,10,1" + set + "NoSuchPrism", "R,1,1:10,3"},
      {"S,10,1:Dam,2x,0,1,-1,1,0,0,0,1,0,OrrinRoundPrism", "R,1,1:10,2"},
      {"S,10,1:\xc3(,2,0,1,-1,1,0,0,0,1,0,OrrinRoundPrism", "R,1,1:10,2"},
      {"S,10,1:Dam,2,0,1,-1,1,1e300,0,0,1,0,OrrinRoundPrism", "R,1,1:10,2"},
      {"S,10,1:Dam,2,0,1,-1,1,0,0,99,1,0,OrrinRoundPrism", "R,1,1:10,2"},
      {"S,9x,1:", "R,1,0:0,4"},
      {"S,9,1x:", "R,1,0:9,5"},
      {"S,11,1:P1,1020,2040,55,OrrinRoundPrism", "R,1,1:11,6"},
      {"S,4,1:x", "R,1,1:4,8"},
      {"S,4,1:3", "R,1,1:4,3"},
      {"Q,5,1:", "R,5,1:,0,0"},
      {"S,6,1:0,3", "R,1,1:6,3"},
      {"S,9,1:", "R,1,1:9,4"},
      {"S,99,1:", "R,1,1:99,4"},
      {"R,1,1:99,4", "R,1,1:1,4"},
      {"R,1,1:1,4", ""},  // its own words, brought back by the line
      {"Q,10,1:", "R,1,1:10,6"}};
  for (const auto& [line, answer] : cases) {
    peer.Send(line);
    EXPECT_EQ(peer.Read(*answer ? 3 : 0.3), answer) << line;
  }
  EXPECT_EQ(peer.Ask("S,10,1" + set + "OrrinRoundPrism"), "R,1,1:10,0");
  for (const char* easting : {"y", "1e300"})
    EXPECT_EQ(peer.Ask(StrFormatA("S,11,2:P1,1020,%s,55,OrrinRoundPrism", easting)), "R,1,2:11,2");
  EXPECT_EQ(peer.Ask("S,11,3:P1,1021,2041,55,OrrinRoundPrism"), "R,1,3:11,0");
  EXPECT_EQ(peer.Ask("S,11,4:P1,1021,2041,55,OrrinRoundPrism"), "R,1,4:11,3");
  EXPECT_EQ(peer.Ask("S,11,5:P2,1000.00004,2050,56,OrrinRoundPrism"), "R,1,5:11,0");
  for (const auto& [id, east] : {std::pair(L"P1", 1020), {L"P2", 1000}})
    EXPECT_EQ(GMPEx::Point(run.job->FindTechnicalPoint(id, SDI::PositionC::CCF_Control)->GetPosition()).x, east);
}

TEST(Remote, WhatWasNotAcknowledgedComesAgain) {
  RemoteRunC run;
  Peer& peer = run.peer;
  const auto readPlaces = [&] {
    std::string places;
    std::istringstream lines(peer.ReadAll(true));
    for (std::string line; std::getline(lines, line);)
      if (line.starts_with("R,12,7:P1")) places += line.substr(13, 9) + " ";
    return places;
  };
  run.SwitchOn(true);
  run.sim("speed 1");
  run.Define("600");
  EXPECT_EQ(peer.Ask("S,12,7:"), "R,1,7:12,0");
  run.Do({"advance 60"});
  EXPECT_EQ(readPlaces(), "1020.0000 ");
  for (const char* move : {"move P1 1020.001 2040 55", "move P1 1020.002 2040 55"}) {
    run.sim(move);
    run.Do({"advance 600"});  // nobody listens
  }
  EXPECT_EQ(peer.Ask("Q,3,8:").substr(0, 4), "R,5,");
  std::string places = readPlaces();
  run.Do({"advance 10"});
  places += readPlaces();
  EXPECT_EQ(places, "1020.0010 1020.0020 ");
  EXPECT_EQ(peer.Ask("Q,3,8:"), "R,3,8:0");

  run.sim("move P1 1020.003 2040 55");
  run.Do({"advance 600"});
  const std::filesystem::path config = run.s.Host().Root() / "config", kept = run.s.Host().Root() / "kept";
  std::filesystem::copy(config, kept, std::filesystem::copy_options::recursive);
  run.Do({"back", "answer 8001 4", "back", "back"});
  std::filesystem::remove_all(config);
  std::filesystem::rename(kept, config);
  while (!peer.Read(0.3).empty()) {
  }
  run.Do({"start 15030", "advance 12", "expect message 8005", "advance 12"});
  std::string again = readPlaces();  // the line may be open later than the clock of the test says
  for (int i = 0; i < 10 && again.empty(); ++i) {
    run.Do({"advance 10"});
    again = readPlaces();
  }
  EXPECT_EQ(again, "1020.0030 ");
  run.Do({"advance 600"});
  EXPECT_EQ(readPlaces(), "1020.0030 ");
}

TEST(Remote, TheStationIsSetUpAnewBetweenCycles) {
  RemoteRunC run;
  Peer& peer = run.peer;
  run.SwitchOn();
  EXPECT_EQ(peer.Ask("S,13,1:Base,3,0,1,0,1800,1,0.0002,0.010,0.010,3,1,0"), "R,1,1:13,0");
  EXPECT_EQ(peer.Ask("S,14,2:P1,1020,2040,55,OrrinRoundPrism"), "R,1,2:14,0");
  EXPECT_EQ(peer.Ask("S,14,3:P2,1000,2050,56,OrrinRoundPrism"), "R,1,3:14,0");
  EXPECT_EQ(peer.Ask("S,14,4:P3,980,2040,57,OrrinRoundPrism"), "R,1,4:14,0");
  EXPECT_EQ(peer.Ask("Q,13,5:"), "R,13,5:Base,3,0,1,5,1800,1,0.0002,0.010,0.010,3,1,0");
  EXPECT_EQ(peer.Ask("S,15,6:"), "R,1,6:15,0");
  const std::string setup = peer.ReadAll();
  EXPECT_TRUE(setup.starts_with("R,4,0:4\nR,5,6:Base,2,2\nR,15,6:P3,00,980.0000,2040.0000,57.0000,")) << setup;
  EXPECT_NE(setup.find("\nR,16,6:1,ST1#001,0.46364761,1000.0000,2000.0000,50.0000,0,"), std::string::npos) << setup;
  EXPECT_NE(setup.find("\nR,17,6:0,P2,"), std::string::npos) << setup;
  EXPECT_TRUE(setup.ends_with("\nR,4,0:2\n")) << setup;

  run.Define("600");
  EXPECT_EQ(peer.Ask("S,12,7:"), "R,1,7:12,0");
  run.Do({"advance 1750"});
  EXPECT_EQ(peer.ReadAll().find("R,16"), std::string::npos);
  run.Do({"advance 100"});
  const std::string between = peer.ReadAll();
  EXPECT_TRUE(between.starts_with("R,4,0:4\n")) << between;
  EXPECT_NE(between.find("\nR,16,0:1,ST1#002,"), std::string::npos) << between;
  EXPECT_NE(between.find("\nR,4,0:3\nR,5,7:Slope,2,1\nR,12,7:P3,"), std::string::npos) << between;
}

TEST(Remote, ItMayCloseWhatOnlyTellsSomething) {
  RemoteRunC run;
  run.SwitchOn();
  run.peer.ReadAll();
  const auto show = [&](int buttons) {
    run.s.Invoke([=] { GUI::ShowMessage(BoxT::MT_Info, 77, L"One, *two*", buttons); });
  };
  show(BoxT::MBR_Ok);
  EXPECT_EQ(run.peer.Read(), "R,19,0:1,77,3,240102080000,8,\"One, _two_\",OK,,");
  EXPECT_EQ(run.peer.Ask("S,6,5:77,3"), "R,1,5:6,0");
  EXPECT_EQ(run.peer.Read(), "R,20,0:1,77,3,240102080000,8");
  show(BoxT::MBR_Yes + BoxT::MBR_No);
  run.peer.Read();
  EXPECT_EQ(run.peer.Ask("S,6,5:77,3"), "R,1,5:6,3");
  run.s.Answer(77, BoxT::MBR_No);
}

TEST(Remote, WhatComesWithASkipIsAnsweredWhileTheMessageAboutTheSetupWaits) {
  RemoteRunC run;
  run.SwitchOn();
  run.sim("prism P4 1020 1960 52");
  run.sim("move P2 1000.1 2050 56");
  run.sim("speed 1");
  run.Do({"file more.txt point P4", "file more.txt   position north=1960 east=1020 height=52", "fill more.txt", "back",
          R"(radio "Set up the instrument")", "f1", "f1", R"(tick "Measure in both faces")", "f1", "f1", "shf5",
          R"(check "ST1")", "f1", "f1", R"(radio "Measure the automatic setup now")", "f1"});
  for (int i = 0; i < 200 && GUI::Screen().title.Find(L"4 of 4") < 0; ++i) run.s.Advance(1);
  run.peer.ReadAll();
  EXPECT_EQ(run.peer.Ask("S,7,8:"), "R,1,8:7,0");
  run.peer.ReadAll();
  run.peer.SendBytes(run.peer.Pack("S,8,9:") + run.peer.Pack("Q,2,10:"));
  EXPECT_NE(run.peer.ReadAll().find("R,1,10:2,0"), std::string::npos) << run.s.Dump();
  EXPECT_TRUE(GUI::AppMgntC::Instance()->IsInputBlocked());
}

TEST(Remote, ItAsksTheUserForControl) {
  RemoteRunC run;
  run.SwitchOn();
  run.Do({"back", "f1"});
  for (const auto& [answer, state] : {std::pair(8, "R,1,5:4,6\n"), {4, "R,4,0:2\n"}}) {
    run.peer.ReadAll();
    run.peer.Send("S,4,5:2");
    EXPECT_EQ(run.peer.ReadAll(), "");
    run.s.Answer(8000, answer);
    EXPECT_EQ(run.peer.ReadAll(), state);
  }
  run.Do({"back", "f1", "f1", R"(radio "At an interval")", "f1", "f1", "advance 60"});
  run.peer.ReadAll();
  run.peer.Send("S,4,5:2");
  run.peer.ReadAll();
  run.Do({"advance 12"});  // nobody is there to say no
  EXPECT_EQ(run.peer.ReadAll(), "R,5,0:Dam,1,1\nR,4,0:2\n");

  run.Define("0");
  run.Do({"shf1"});  // behind the settings nothing can begin
  EXPECT_EQ(run.peer.Ask("S,12,7:"), "R,1,7:12,6");
  run.peer.Send("S,4,5:2");
  run.peer.ReadAll();
  run.s.Answer(8000, BoxT::MBR_Yes);
  EXPECT_EQ(run.peer.ReadAll(), "R,4,0:2\n");
  EXPECT_EQ(run.peer.Ask("S,12,7:"), "R,1,7:12,0");
}
}
