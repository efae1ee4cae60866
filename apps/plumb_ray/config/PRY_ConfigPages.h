#pragma once
#include "brannlib/pages/GUIEx_Containers.h"
#include "config/PRY_Config.h"

namespace PRY {
constexpr unsigned SHORTEST_INTERVAL = 1, LONGEST_INTERVAL = 99 * 3600;  // seconds
constexpr double SMALLEST_TOLERANCE = 0.001, LARGEST_TOLERANCE = 10;     // metres
constexpr int LONGEST_AFFIX = 4;

class GeneralPage : public GUI::StandardDialogC {
 public:
  explicit GeneralPage(AppConfigModel*);
  void RefreshControls() override;
  void UpdateData() override;

 private:
  void EnableAffixName();
  Ptr<AppConfigModel> m_config;
  OBS::ObserverC m_affixType;
};

class QualityPage : public GUI::StandardDialogC {
 public:
  explicit QualityPage(AppConfigModel*);
  void RefreshControls() override;
  void UpdateData() override;

 private:
  Ptr<AppConfigModel> m_config;
  GUIEx::CheckBoxContainerCtrl* m_check;
};

class LogPage : public GUI::StandardDialogC {
 public:
  explicit LogPage(AppConfigModel*);
  void RefreshControls() override;
  void UpdateData() override;
  GUI::InputValidationC::ResultT ValidateInput(GUI::BaseCtrlC*& wrong) override;

 private:
  Ptr<AppConfigModel> m_config;
  GUIEx::CheckBoxContainerCtrl *m_write, *m_send;
};
}
