#include "report/WPX_ReportController.h"

#include "WPX_Texts.h"
#include "base/Archive.h"
#include "brannlib/files/IO_Files.h"
#include "gui/Message.h"

namespace WPX {
namespace {
using BoxT = GUI::MessageDialogC;
enum LineT { LN_Sheet = 1, LN_Description };
constexpr unsigned ARCHIVE_Folder = 52;
constexpr int MODE_Mail = 0, ARCHIVE_Sheet = 51, MSG_WrongSheet = 9001, MSG_SheetFailed = 9003, MSG_Done = 11001,
              MSG_Failed = 9997;

void Warn(int number, const StringC& text) { GUI::ShowMessage(BoxT::MT_Warning, number, text); }
}

ReportController::ReportController(AppModel& model) : ReportController(model, nullptr, {}) {}

ReportController::ReportController(AppModel& model, std::shared_ptr<const ResultsModel> results, const TickedS& ticked)
    : m_model(model), m_results(std::move(results)), m_ticked(ticked) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_REPORT));
  auto page = std::make_unique<GUI::StandardDialogC>();
  m_sheet = std::make_unique<GUIEx::StyleSheetLinesC>(
      page.get(),
      GUIEx::StyleSheetLinesC::RulesS{REPORT_Version, nullptr, L_WPX_STYLESHEET_DESCRIPTION, M_WPX_NO_VALID_STYLESHEET,
                                      ARCHIVE_Sheet},
      LN_Sheet, LN_Description);
  m_sheets = page->GetCtrlAs<GUIEx::FileComboLineCtrlC>(LN_Sheet);
  m_sheets->SetCaption(Text(P_WPX_STYLESHEET));
  m_sheets->GetModel()->SetTitle(Text(T_WPX_STYLESHEETS));
  m_device = page->AddCtrl(std::make_unique<ABL::MemoryDeviceCtrlC>());
  m_device->SetCaption(HostText(HOST_ToDevice));
  m_folder = page->AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_ComboBox));
  m_folder->SetCaption(HostText(HOST_Folder));
  m_folder->GetComboBoxInputCtrl()->AddItem(HostText(HOST_Data), IO::F_Data);
  m_folder->GetComboBoxInputCtrl()->AddItem(HostText(HOST_SameAsJob), IO::F_MeasJob);
  m_file = page->AddCtrl(std::make_unique<GUIEx::FileNewComboLineCtrlC>());
  m_file->SetCaption(HostText(HOST_FileName));

  unsigned device = ABL::AppSystemInfoC::GetDefaultDevice();
  int folder = IO::F_Data;
  CPI::ConfigSetArchiveC kept(WPX_APP_ID, ARCHIVE_Folder);
  if (kept.Open() && kept.Read(device)) kept.Read(folder);
  m_device->SetSelectedMemDevice(ABL::AppSystemInfoC::eDevicesT(device));
  if (!m_folder->GetComboBoxInputCtrl()->SetSelectedId(folder))
    m_folder->GetComboBoxInputCtrl()->SetSelectedId(IO::F_Data);
  m_file->SetDeviceCtrl(m_device);
  m_file->SetFolderCtrl(m_folder);
  const auto* job = ABL::AppSystemInfoC::Instance()->GetJobInfo(ABL::AppSystemInfoC::JM_MeasJob);
  const StringC name = m_results ? m_results->GetSet()->Name : job ? job->GetJobName() : StringC();
  m_file->SetFileName(IO::Path::NormalizeFileName(name) + L".xml");
  m_sheet->Bind(m_file);
  page->Group(m_device, m_file);
  m_drive.AddTo(page.get());
  m_mail.CreateSendToMailGui(page.get());
  m_onMail.Attach(m_mail.GetDoneSubject());
  AddDialog(1, std::move(page), true);
  ShowKeys();
}

void ReportController::ShowKeys() {
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this, !m_isMailing);
  RefreshFunctionKeys();
}

void ReportController::OnControllerActivated() {
  ControllerC::OnControllerActivated();
  m_sheet->Update();  // the choice of the last time is there now
}

bool ReportController::WriteXml(const StringC& path) {
  GUIEx::ProgressDialog progress;
  progress.SetCaption(HostText(HOST_Exporting));
  progress.ShowCancelKey();
  const bool isForServer = IO::Path::GetFileName(m_sheet->GetPath()) == SHEET_Vigil;
  Report::ResultsT results;
  if (!m_results) {
    results = CalculateAllSets(&progress, isForServer ? REFERENCE_Vigil : ResultsModel::RM_SetDefined);
  } else if (isForServer && m_results->GetReferencePoint() != REFERENCE_Vigil) {
    const auto forServer = m_results->CompareWith(REFERENCE_Vigil);
    if (forServer->CalculateAll(&progress) == ResultsModel::E_Ok) results = {forServer};
  } else {
    results = {m_results};
  }
  Report report(results);
  if (m_results) report.SetTicked(m_ticked);
  report.SetExportTpsObs(m_model.IsExportingReadings());
  const bool isWritten = !results.empty() && report.Write(path, &progress);
  m_isCancelled = progress.IsAborted();
  m_isEmpty = results.empty() && !m_isCancelled;
  if (m_isEmpty) throw IO::IOException(L"Report", Text(M_WPX_NO_POINTS_TO_UPLOAD));
  if (!isWritten && !m_isCancelled) throw IO::IOException(L"Report", report.GetError());
  return isWritten;
}

void ReportController::OnF1Pressed() {
  if (!m_sheet->IsValid()) return Warn(MSG_WrongSheet, Text(M_WPX_NO_VALID_STYLESHEET));
  if (m_file->ValidateInput() != GUI::ComboLineCtrlC::VR_Ok) return;
  const StringC path = m_file->GetPathToFile(), sheet = m_sheet->GetPath();
  // The XML and what comes of it stand side by side for a moment.
  const uint64_t size = m_results ? Report({m_results}).CalculateSize() : 0;
  StringC error;
  switch (IO::WriteReport(
      path, sheet, size * 5 / 2, [this](const StringC& file) { return WriteXml(file); }, error)) {
    case IO::RP_NoSpace:
      return;
    case IO::RP_NotWritten:
      return m_isCancelled ? void() : Warn(MSG_Failed, m_isEmpty ? error : Text(M_WPX_EXCEPTION_IO) + L"\n" + error);
    case IO::RP_BadSheet: {
      return Warn(MSG_SheetFailed, Text(M_WPX_EXCEPTION_XSLT, error));
    }
    case IO::RP_Done:
      break;
  }
  CPI::ConfigSetArchiveC kept(WPX_APP_ID, ARCHIVE_Folder);
  kept.SetVersionNumber(1);
  kept.Write(unsigned(m_device->GetSelectedMemDevice()));
  kept.Write(m_folder->GetComboBoxInputCtrl()->GetSelectedId());
  QTN_ASSERT(kept.Store());
  m_sheets->StoreLastSelection();
  m_written = path;
  if (m_mail.GetSendMode() != MODE_Mail) return Finish();
  m_isMailing = true;
  ShowKeys();
  GUI::ShowInfo(Text(I_WPX_SENDING_TO_MAIL));
  m_mail.Send({path}, Text(L_WPX_S2M_MAIL_SUBJECT), {});
}

// session 0: it never left, and the user was told.
void ReportController::OnMailDone(int session, int mode) {
  if (!std::exchange(m_isMailing, false)) return;
  ShowKeys();
  if (mode != MODE_Mail && session != 0)
    Warn(MSG_Failed, Text(L_WPX_LOG_S2M_FILE_SEND_ERR) + L": " + IO::Path::GetFileName(m_written));
  Finish();
}

void ReportController::Finish() {
  if (m_drive.IsWanted()) m_drive.Upload({m_written});
  if (!GUI::Ask(MSG_Done, Text(M_WPX_REPORT_OK))) Close(GUI::EC_KEY_CONT);
}
}
