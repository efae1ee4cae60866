#pragma once
#include "app/Registry.h"
#include "app/StandardApp.h"
#include "base/Std.h"

namespace CW {
// Shows the library's screens to its developers: staking and checking with either instrument, the design itself, and
// the settings. No user sees it.
//   vireo-field --app test_apps/CausewayTestApp.so
// A script gives the design: design FILE, with the words of FillDesign.
class TestApplicationC : public ABL::StandardAppC {
 public:
  TestApplicationC();
  ~TestApplicationC() override;
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;

 protected:
  void ShowLayers(int setoutType);

 private:
  void ShowMenu();
  void ShowDefinition(int setoutType);  // what is staked, where a layer doesn't say it all
  void ShowMeasuring();
  void ShowData();
  void ShowSettings();
  static bool StakeCurrentChainage();
  static bool CanExecute(int command);  // of the extras menu
  ABL::FunctionCommandFactoryC m_currentChainage, m_slope, m_point;
};
}
