#include <gtest/gtest.h>

#include "app/Controls.h"
#include "gui/Script.h"

using namespace ABL;

TEST(RemoteInterface, KeepsWhatArrivesAndBelongsToOneUser) {
  GUI::ScriptC script;
  script.Do("remote RS232");
  ApplRemoteInterfaceC port(512), second(512);
  int notices = 0;
  OBS::ObserverC observer([&](int, int) { ++notices; });
  observer.Attach(port.GetDataSubject());
  ASSERT_TRUE(port.Attach("RS232"));
  EXPECT_FALSE(second.Attach("RS232"));
  EXPECT_FALSE(second.Attach("nowhere"));
  script.Do("remote RS232 send \"" + std::string(300, 'x') + '"');
  EXPECT_GT(notices, 0);
  std::array<char, 256> data;
  uint16_t length = 0, total = 0;
  while (port.Receive(data.data(), length)) total = uint16_t(total + length);
  EXPECT_EQ(total, 300);
  port.Detach();
  EXPECT_TRUE(second.Attach("RS232"));
}

TEST(RemoteInterface, SendsOnWhenTheCableIsBack) {
  GUI::ScriptC script;
  script.Do("remote RS232");
  ApplRemoteInterfaceC port(512);
  ASSERT_TRUE(port.Attach("RS232"));
  for (const bool isBack : {true, false}) {
    script.Do("remote RS232 out");
    ASSERT_TRUE(script.WaitFor([&] { return port.IsPulledOut(); }, 5));
    if (isBack) script.Do("remote RS232");
    EXPECT_EQ(port.Send("7.23", 4), isBack);
  }
}

TEST(RemoteInterface, ACableAtPort4IsFoundByTheNameOfTheLine) {
  GUI::ScriptC script;
  script.Do("remote COM99");
  ApplRemoteInterfaceC port(512);
  EXPECT_FALSE(port.Attach("RS232"));
  ASSERT_TRUE(ApplRemoteInterfaceC::SetInterfacePort(ApplRemoteInterfaceC::AI_ParlanceMode, L"COM99"));
  EXPECT_TRUE(port.Attach("RS232"));
}
