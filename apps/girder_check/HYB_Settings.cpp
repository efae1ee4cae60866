#include "HYB_Settings.h"

#include "HYB_Texts.h"
#include "app/Points.h"
#include "app/SettingsPage.h"
#include "base/HostTexts.h"
#include "gui/TabbedDialog.h"

namespace HYB {
namespace {
// The codes of the design job, and the one that is set, which another job may have.
class CodesComboLine : public GUI::ComboLineCtrlC {
 public:
  explicit CodesComboLine(ODM::DbDatabaseC* job) : ComboLineCtrlC(IC_ComboBox) {
    ABL::CodesIteratorC codes;
    if (!job || !codes.SetDatabase(job) || codes.IsEmpty()) return;
    codes.Reset();
    do GetComboBoxInputCtrl()->AddItem(codes.GetElementStr());
    while (codes.Advance());
  }
  void Show(const StringC& code) {
    GUI::ComboBoxCtrlC& box = *GetComboBoxInputCtrl();
    if (!code.IsEmpty() && !box.SetSelectedStr(code)) box.SetSelectedId(box.AddItem(code));
  }
};
}

AppConfigController::AppConfigController(AppModel& model) : AppConfigControllerC(HYB_APP_ID) {
  AppConfigModel& config = model.GetConfigModel();
  if (!Open(&config, HostText(HOST_Settings))) return;
  auto page = std::make_unique<ABL::SettingsPageC>();
  auto* use = page->AddCheck(Text(P_HYB_USE_COLUMN_CODE), config.UseCenterCode);
  auto* code = page->AddOwnLine<CodesComboLine>(
      HostText(HOST_Code), std::make_unique<CodesComboLine>(model.GetDataJob()),
      [&config](CodesComboLine& line) { line.Show(config.CenterCode); },
      [&config](CodesComboLine& line) { config.CenterCode = line.GetComboBoxInputCtrl()->GetSelectedStr(); });
  page->EnableWhile(code, [use] { return use->IsChecked(); });
  GetTabbedDialog()->AddPage(std::move(page), Text(TT_HYB_CFG_DESIGN_JOB));
}
}
