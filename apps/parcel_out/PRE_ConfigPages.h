#pragma once
#include "PRE_Config.h"
#include "app/SettingsPage.h"
#include "brannlib/pages/GUIEx_Containers.h"
#include "screens/PointLines.h"

namespace PRE {
using PageT = std::unique_ptr<ABL::SettingsPageC>;
PageT MakeGeneralPage(ParcelConfigModelC&);
PageT MakeSurveyPage(ParcelConfigModelC&);    // the first record of the file
PageT MakeDocumentPage(ParcelConfigModelC&);  // the second one

// Offers the points of the job in work that a GNSS baseline can start from.
class ReferenceDlgC : public GUI::StandardDialogC {
 public:
  explicit ReferenceDlgC(ParcelConfigModelC&);
  void OnShow() override;
  void RefreshControls() override;
  GUI::InputValidationC::ResultT ValidateInput(GUI::BaseCtrlC*& wrong) override;
  void UpdateData() override;

 private:
  ParcelConfigModelC& m_config;
  GUIEx::CheckBoxContainerCtrl* m_use;
  ABL::DataManagementPointCtrlC* m_point;
};
}
