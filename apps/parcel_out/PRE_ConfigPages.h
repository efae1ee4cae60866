#pragma once
#include "PRE_Config.h"
#include "brannlib/pages/GUIEx_Containers.h"
#include "screens/PointLines.h"

namespace PRE {
class ConfigPageC : public GUI::StandardDialogC {  // what the pages have in common
 protected:
  explicit ConfigPageC(PreGeoConfigModelC& config) : m_config(config) {}
  GUI::ComboLineCtrlC& AddLine(int id, int kind, unsigned caption);
  void AddText(int id, unsigned caption, int longest = 0);
  void AddNumber(int id, int kind, unsigned caption, double smallest, double largest);
  void AddChoice(int id, unsigned caption, const std::vector<StringC>& entries);
  GUI::ComboLineCtrlC& GetLine(int id) const;
  void TakeChoice(int id, StringC& value) const;  // without a choice the value stays

  PreGeoConfigModelC& m_config;
};

class GeneralConfigDlgC : public ConfigPageC {
 public:
  explicit GeneralConfigDlgC(PreGeoConfigModelC&);
  void RefreshControls() override;
  void UpdateData() override;
};

class SurveyInfoDlgC : public ConfigPageC {
 public:
  explicit SurveyInfoDlgC(PreGeoConfigModelC&);
  void RefreshControls() override;
  void UpdateData() override;
};

class JobInfoDlgC : public ConfigPageC {
 public:
  explicit JobInfoDlgC(PreGeoConfigModelC&);
  void RefreshControls() override;
  void UpdateData() override;
};

// Offers the points of the job in work that a GNSS baseline can start from.
class ReferenceDlgC : public ConfigPageC {
 public:
  explicit ReferenceDlgC(PreGeoConfigModelC&);
  void RefreshControls() override;
  void UpdateData() override;

 private:
  GUIEx::CheckBoxContainerCtrl* m_use;
  ABL::DataManagementPointCtrlC* m_point;
};
}
