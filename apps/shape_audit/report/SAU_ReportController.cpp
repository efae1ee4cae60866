#include "report/SAU_ReportController.h"

#include "SAU_Texts.h"
#include "brannlib/files/IO_Files.h"
#include "config/SAU_ConfigController.h"
#include "model/SAU_Messages.h"
#include "report/SAU_Report.h"
#include "sections/SAU_SectionsCommand.h"

namespace SAU {
namespace {
constexpr int CTL_Config = 1, KEY_StyleSheet = 103;
enum MessageT { MSG_Failed = 8007, MSG_SheetFailed = 8013, MSG_WrongSheet = 8014, MSG_Done = 8016 };
enum LineT { LN_Description = 91 };
}

ReportController::ReportController(AppModel& model) : m_model(model) {
  SetTitle(Text(T_SAU_REPORT));
  auto page = std::make_unique<GUI::StandardDialogC>();
  m_sheet = std::make_unique<GUIEx::StyleSheetLinesC>(
      page.get(),
      GUIEx::StyleSheetLinesC::RulesS{L"3.00", "urn:ShapeAudit-3.00", L_SAU_STYLESHEET_DESCRIPTION,
                                      L_SAU_NO_VALID_STYLESHEET, KEY_StyleSheet},
      MI_Stylesheet, LN_Description);
  m_sheets = page->GetCtrlAs<GUIEx::FileComboLineCtrlC>(MI_Stylesheet);
  m_sheets->SetCaption(Text(P_SAU_XSLT_TO_USE));
  m_sheets->GetModel()->SetTitle(Text(T_SAU_REPORT_STYLESHEETS));
  m_output = std::make_unique<OutputLinesC>(*page, model, L"*.xml");
  StringC name;
  model.GetItemVal(MI_ReportFilename, name);
  m_output->GetFileLine().SetFileName(name);
  m_sheet->Bind(&m_output->GetFileLine());
  AddDialog(1, std::move(page), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this);
}

void ReportController::OnSHF1Pressed() {
  QTN_ASSERT(
      Run(CTL_Config, [this] { return std::make_unique<AppConfigController>(m_model.GetConfigModel(), PG_Report); }));
}
void ReportController::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
}

void ReportController::OnF1Pressed() {
  if (!m_sheet->IsValid())
    return Warn(MSG_WrongSheet, Text(M_SAU_NO_VALID_STYLESHEET, IO::Path::GetFileName(m_sheet->GetPath())));
  if (!m_output->Confirm()) return;
  SectionsModel* const sections = m_model.GetSectionsModel();
  if (sections && !SectionsCommand(m_model, *sections).Renew()) return;
  const StringC path = m_output->GetPath();
  const bool isBesideJob = m_output->GetFolder() == IO::F_MeasJob;  // so are its pictures
  const StringC folder = isBesideJob ? StringC(L"Images") : IO::Path::GetFileNameWithoutExtension(path) + L"_Images";
  const auto pictures = GetPictures(*m_model.GetJob().GetDatabase(), m_model.GetStartTime());
  if (!isBesideJob && m_model.GetConfigModel()->GetFlag(AppConfigModel::MI_CopyImages) &&
      !CopyPictures(pictures, IO::Path::Combine(IO::Path::GetDirectoryName(path), folder)))
    return;

  const Report report(m_model, pictures, folder);
  const auto write = [&](const StringC& file) {
    GUIEx::ProgressDialog progress;
    progress.SetCaption(HostText(HOST_Exporting));
    report.Write(file, &progress);
    return true;
  };
  StringC error;
  switch (IO::WriteReport(path, m_sheet->GetPath(), report.EstimateSize(), write, error)) {
    case IO::RP_NoSpace:
      return;
    case IO::RP_NotWritten:
      return Warn(MSG_Failed, HostText(HOST_ExportFailed, error));
    case IO::RP_BadSheet:
      return Warn(MSG_SheetFailed, Text(M_SAU_EXCEPTION_XSLT, error));
    case IO::RP_Done:
      break;
  }
  m_model.SetItemVal(MI_ReportFilename, IO::Path::GetFileName(path));
  m_sheets->StoreLastSelection();
  if (!GUI::Ask(MSG_Done, Text(M_SAU_REPORT_OK, IO::Path::GetFileName(path)))) Close(GUI::EC_KEY_CONT);
}
}
