#include "HYB_Settings.h"

#include "HYB_Texts.h"
#include "app/Points.h"
#include "app/SettingsPage.h"
#include "base/HostTexts.h"
#include "gui/TabbedDialog.h"

namespace HYB {
namespace {
constexpr int LONGEST_CODE = 16;

// The codes of the design job, as the list of a line in which any code can be typed.
class CodesComboLine : public GUI::ComboBoxDynCtrlC {
 public:
  CodesComboLine(GUI::ComboLineCtrlC& line, ODM::DbDatabaseC* job) : m_line(line) {
    if (job) m_codes.SetDatabase(job);
  }
  void OnSelectionDone(int result) override {
    if (result == GUI::EC_KEY_CONT && !m_codes.IsEmpty())
      m_line.GetStringInputCtrl()->SetString(m_codes.GetElementStr());
  }

 protected:
  GUI::ListIteratorC* CreateListIterator() override { return &m_codes; }

 private:
  GUI::ComboLineCtrlC& m_line;
  ABL::CodesIteratorC m_codes;
};
}

AppConfigController::AppConfigController(AppConfigModel& config) : AppConfigControllerC(HYB_APP_ID) {
  if (!Open(&config, HostText(HOST_Settings))) return;
  auto page = std::make_unique<ABL::SettingsPageC>();
  auto* use = page->AddCheck(Text(P_HYB_USE_COLUMN_CODE), config.UseCenterCode);
  auto* code = page->AddText(HostText(HOST_Code), LONGEST_CODE, config.CenterCode);
  code->SetSelector(
      page->KeepCtrl(std::make_unique<CodesComboLine>(*code, m_designJob.Open(ABL::JobHelperC::JUT_DataJob))));
  page->EnableWhile(code, [use] { return use->IsChecked(); });
  GetTabbedDialog()->AddPage(std::move(page), Text(TT_HYB_CFG_DESIGN_JOB));
}
}
