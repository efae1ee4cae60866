#pragma once
#include "app/Controls.h"
#include "brannlib/pickers/GUIEx_StyleSheetLines.h"
#include "gui/Controller.h"
#include "model/WPX_AppModel.h"
#include "report/WPX_Report.h"
#include "screens/Drive.h"

namespace WPX {
// Writes a report: as XML, or what a stylesheet makes of it. It can go out by mail and to the drive at once.
class ReportController : public GUI::ControllerC {
 public:
  explicit ReportController(AppModel&);  // of all sets of the job
  ReportController(AppModel&, std::shared_ptr<const ResultsModel>, const TickedS&);
  void OnControllerActivated() override;
  void OnF1Pressed() override;

 private:
  bool WriteXml(const StringC& path);
  void ShowKeys();
  void OnMailDone(int session, int mode);
  void Finish();

  AppModel& m_model;
  std::shared_ptr<const ResultsModel> m_results;  // null: all sets
  TickedS m_ticked;
  std::unique_ptr<GUIEx::StyleSheetLinesC> m_sheet;
  GUIEx::FileComboLineCtrlC* m_sheets;
  ABL::MemoryDeviceCtrlC* m_device;
  GUI::ComboLineCtrlC* m_folder;
  GUIEx::FileNewComboLineCtrlC* m_file;
  ABL::DriveUploadC m_drive{[] {}};
  ABL::SendToMailC m_mail{this};
  OBS::ObserverC m_onMail{this, &ReportController::OnMailDone};
  StringC m_written;
  bool m_isCancelled = false, m_isEmpty = false;  // of the last try
  bool m_isMailing = false;
};

constexpr const wchar_t* REPORT_Version = L"2.00";
}
