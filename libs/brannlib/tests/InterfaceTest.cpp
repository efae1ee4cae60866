#include "SurveySite.h"
#include "brannlib/pages/GUIEx_InterfaceCfg.h"
#include "gui/StandardDialog.h"

using namespace GUIEx;
using ModelT = InterfaceCfgModel;

namespace {
class InterfaceTest : public SurveySite {
 protected:
  std::string Shown(GUI::ControllerC* page) const {  // ids of the lines that the user sees
    const auto& lines = dynamic_cast<const GUI::StandardDialogC&>(*page->GetDialog(1));
    std::string ids;
    for (int id = 1; id <= 14; ++id)
      if (!lines.GetCtrl(id)->IsHidden()) ids += std::to_string(id) + " ";
    return ids;
  }
  Ptr<ModelT> model = MakePtr<ModelT>(15000u, 7u);
};
}

TEST_F(InterfaceTest, OnlyLinesOfTheChosenInterface) {
  auto* page = Start(std::make_unique<InterfaceCfgPage>(model.Get()));
  EXPECT_EQ(Shown(page), "1 2 ");
  const auto choose = [&](int kind) {
    s.Invoke([&] { model->SetItemVal(ModelT::MI_Interface, kind); });
    return Shown(page);
  };
  EXPECT_EQ(choose(IT_ApplRemoteInterface), "1 3 ");
  EXPECT_EQ(choose(IT_Tcp), "1 4 5 6 ");
  s.Do("tick 4");  // a server listens at an address of its own
  EXPECT_EQ(Shown(page), "1 4 5 6 ");
  s.Do("type 6 \"5005\"");
  EXPECT_EQ(choose(IT_Udp), "1 7 8 ");
  s.Do("type 7 \"192.168.0.20\"");
  EXPECT_EQ(choose(IT_Serial), "1 9 10 11 12 13 14 ");
  s.Do("choose 10 \"9600\"");
  EXPECT_EQ(model->GetUdpAddress(), L"192.168.0.20");
  EXPECT_EQ(model->GetSerialSettings().baudrate, IO::RS232::eBaudrate9600);

  model->Store();
  const auto next = MakePtr<ModelT>(15000u, 7u);
  EXPECT_EQ(next->GetInterfaceType(), IT_ApplRemoteInterfaceByName);
  next->Load();
  int port = 0;
  EXPECT_TRUE(next->GetInterfaceType() == IT_Serial && next->GetItemVal(ModelT::MI_TcpPort, port) && port == 5005);
  EXPECT_EQ(next->GetTcpAddress(), L"127.0.0.1");
}

TEST_F(InterfaceTest, AnUnpluggedPortStaysChosenAlsoWhenItIsBack) {
  model->SetItemVal(ModelT::MI_SerialPort, 999);
  EXPECT_EQ(model->GetSerialPort().id, 0);
  for (const bool isBack : {false, true}) {
    auto page = std::make_unique<InterfaceCfgPage>(model.Get());
    if (isBack) s.Do("remote COM999");
    Start(std::move(page));
    int stored = -1;
    EXPECT_TRUE(model->GetItemVal(ModelT::MI_SerialPort, stored) && stored == 999);
    s.Quit();
  }
}
