#include "brannlib/survey/points/ABLEx_PointImport.h"

#include "app/Controls.h"
#include "app/Jobs.h"
#include "base/HostTexts.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "brannlib/pickers/GUIEx_FileCombo.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "gui/Message.h"
#include "gui/StandardDialog.h"

namespace ABLEx {
namespace {
using DeviceT = ABL::AppSystemInfoC::eDevicesT;
enum LineT { LINE_Device = 1, LINE_File = 2, LINE_Job = 3, LINE_Format = 4, LINE_FirstChoice = 10 };
constexpr unsigned ARCHIVE_VERSION = 2;
constexpr size_t SHOWN_REJECTED = 5;
}

class PointImportPageC : public GUI::StandardDialogC {
 public:
  using ComboLineT = GUI::ComboLineCtrlC;
  ABL::MemoryDeviceCtrlC* device = nullptr;
  GUIEx::FileComboLineCtrlC* file = nullptr;
  ComboLineT *job = nullptr, *format = nullptr;
  std::vector<ComboLineT*> choices;
  GUI::TextCtrlC* info = nullptr;

  ComboLineT* AddChoice(int id, const StringC& caption, const std::vector<std::pair<int, StringC>>& entries) {
    auto* line = AddCtrl(std::make_unique<ComboLineT>(ComboLineT::IC_ComboBox));
    line->SetId(id);
    line->SetCaption(caption);
    for (const auto& [entry, text] : entries) line->GetComboBoxInputCtrl()->AddItem(text, entry);
    if (!entries.empty()) line->GetComboBoxInputCtrl()->SetSelectedId(entries.front().first);
    return line;
  }
  ABL::JobComboBoxC* GetJobBox() const {
    return job ? dynamic_cast<ABL::JobComboBoxC*>(job->GetComboBoxDynInputCtrl()) : nullptr;
  }
};

PointImportControllerC::PointImportControllerC(PointCatalogueI& catalogue, std::unique_ptr<PointImportI> import,
                                               int archiveKey, int jobLine)
    : m_catalogue(catalogue),
      m_import(std::move(import)),
      m_archiveKey(archiveKey),
      m_jobLine(jobLine),
      m_formats(m_import->GetFormats()),
      m_choices(m_import->GetChoices()) {}

void PointImportControllerC::OnInitController() {
  SetTitle(m_import->GetText(PointImportI::TXT_Title));
  auto page = std::make_unique<PointImportPageC>();
  page->device = page->AddCtrl(std::make_unique<ABL::MemoryDeviceCtrlC>());
  page->device->SetId(LINE_Device);
  page->device->SetCaption(m_import->GetText(PointImportI::TXT_Device));
  page->file = page->AddCtrl(std::make_unique<GUIEx::FileComboLineCtrlC>());
  page->file->SetId(LINE_File);
  page->file->SetDeviceCtrl(page->device);
  page->job = GUIEx::AddHostLine(*page, m_jobLine);
  if (QTN_ASSERT(page->job)) page->job->SetId(LINE_Job);
  std::vector<std::pair<int, StringC>> formats;
  for (const auto& format : m_formats) formats.emplace_back(format.Id, format.Name);
  page->format = page->AddChoice(LINE_Format, m_import->GetText(PointImportI::TXT_Format), formats);
  page->format->GetComboBoxInputCtrl()->SetSelectedId(m_import->GetStandardFormat());
  for (const auto& choice : m_choices) {
    page->choices.push_back(
        page->AddChoice(LINE_FirstChoice + int(page->choices.size()), choice.Caption, choice.Entries));
    page->choices.back()->GetComboBoxInputCtrl()->SetSelectedId(choice.Chosen);
  }
  page->info = page->AddCtrl(std::make_unique<GUI::TextCtrlC>());
  m_page = AddDialog(1, std::move(page));
  SetActiveDialog(1, IsActive());
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  AddUserEventHandler(std::make_unique<GUI::UserEventHandlerC>());
  if (const auto* box = m_page->GetJobBox()) m_job = box->GetSelectedStr();
  LoadSettings();
  ControllerC::OnInitController();
}

void PointImportControllerC::OnControllerClosed(int result) {
  StoreSettings();
  ControllerC::OnControllerClosed(result);
}

const PointImportI::FormatT& PointImportControllerC::GetFormat() const {
  const int id = m_page->format->GetComboBoxInputCtrl()->GetSelectedId();
  const auto format = std::find_if(m_formats.begin(), m_formats.end(), [id](const auto& f) { return f.Id == id; });
  return format == m_formats.end() ? m_formats.front() : *format;
}

// Those of the device and the format that are chosen.
void PointImportControllerC::ShowFiles() {
  const StringC former = m_page->file->GetShownText();
  const auto& format = GetFormat();
  m_page->file->SetCaption(format.FileTitle);
  GUIEx::FileComboModelC& files = *m_page->file->GetModel();
  files.SetTitle(format.FileTitle);
  files.SetDevice(m_page->device->GetSelectedMemDevice());
  files.SetFolder(unsigned(format.FolderKind));
  files.SetFilter(StringC(format.Pattern));
  m_page->file->RefreshFileList();
  m_page->info->SetText(format.Info);
  ChooseFile(former);
}

// Or the first one with points, when there is none of that name: the folder holds files of all kinds.
void PointImportControllerC::ChooseFile(const StringC& name) {
  auto* line = m_page->file->GetComboBoxDynInputCtrl();
  const StringC folder = m_page->file->GetModel()->ComposePath();
  auto* files = m_page->file->GetModel()->GetListIterator();
  if (files->IsEmpty() || line->SetSelectedStr(name, true)) return;
  files->Reset();
  do {
    const StringC file = files->GetElement().Filename;
    if (HasPoints(folder + file)) {
      line->SetSelectedStr(file, true);
      return;
    }
  } while (files->Advance());
  line->SetNoneSelected(true);
}

bool PointImportControllerC::HasPoints(const StringC& path) const {
  constexpr int looked = 20;
  const auto& format = GetFormat();
  try {
    IO::StreamReaderC file(path);
    file.Open();
    for (int number = 1; number <= format.Text.headerLines + looked; ++number) {
      const char* line = file.ReadLine();
      if (!line) return false;
      if (number > format.Text.headerLines && m_import->Fits(IO::TextRecordC(line, format.Text), format.Id))
        return true;
    }
  } catch (const IO::IOException&) {  // no text
  }
  return false;
}

void PointImportControllerC::OnUserEvent(int event, int ctrlId) {
  const bool isChosen = event == GUI::CE_SelectionChanged || event == GUI::CE_SelectionTaken;
  if (m_page && isChosen && (ctrlId == LINE_Format || ctrlId == LINE_Device)) ShowFiles();
  ControllerC::OnUserEvent(event, ctrlId);
}

// ---- settings

void PointImportControllerC::LoadSettings() {
  CPI::ConfigSetArchiveC archive(UTLEx::ThisAppC::Id(), unsigned(m_archiveKey));
  unsigned long version = 0;
  int format = 0, device = 0;
  StringC file;
  if (archive.Open() && archive.GetVersionNumber(&version) && version == ARCHIVE_VERSION && archive.Read(format)) {
    m_page->format->GetComboBoxInputCtrl()->SetSelectedId(format);
    for (auto* line : m_page->choices)
      if (int entry = 0; archive.Read(entry)) line->GetComboBoxInputCtrl()->SetSelectedId(entry);
    if (archive.Read(device)) m_page->device->SetSelectedMemDevice(DeviceT(device));
    archive.Read(file);
    m_import->ReadSettings(&archive);
  }
  ShowFiles();
  ChooseFile(file);
}

void PointImportControllerC::StoreSettings() {
  if (!m_page) return;
  CPI::ConfigSetArchiveC archive(UTLEx::ThisAppC::Id(), unsigned(m_archiveKey));
  archive.SetVersionNumber(ARCHIVE_VERSION);
  archive.Write(GetFormat().Id);
  for (auto* line : m_page->choices) archive.Write(line->GetComboBoxInputCtrl()->GetSelectedId());
  archive.Write(int(m_page->device->GetSelectedMemDevice()));
  archive.Write(m_page->file->GetShownText());
  m_import->WriteSettings(&archive);
  QTN_ASSERT(archive.Store());
}

// ---- the run

// False: the job that was chosen cannot be had. Nothing may point into the former one afterwards.
bool PointImportControllerC::TakeJob() {
  auto* box = m_page->GetJobBox();
  if (box && box->GetSelectedStr() != m_job) {
    if (!box->Apply()) return false;
    m_job = box->GetSelectedStr();
    if (!m_catalogue.Reload()) return false;
  }
  return m_catalogue.GetDatabase() != nullptr;
}

// Without a job of its own the app works in the measuring job.
DeviceT PointImportControllerC::GetJobDevice() const {
  constexpr auto measuring = ABL::AppSystemInfoC::JM_MeasJob;
  auto* jobs = ABL::AppSystemInfoC::Instance();
  const auto* box = m_page->GetJobBox();
  if (!box || m_catalogue.GetDatabase() == jobs->GetJobDatabase(measuring)) return jobs->GetJobDevice(measuring);
  return box->GetSelectedDevice();
}

void PointImportControllerC::OnF1Pressed() {
  const StringC path = m_page->file->GetModel()->GetPathToFile();
  if (path.IsEmpty()) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Info, 0, m_import->GetText(PointImportI::TXT_ChooseFile));
    return;
  }
  if (!TakeJob()) {
    GUI::ShowHostMessage(MESSAGE_DatabaseError, 0, m_import->GetText(IMPORT_NoJob));
    return;
  }
  for (size_t i = 0; i < m_choices.size(); ++i)
    m_import->SetChoice(m_choices[i].Id, m_page->choices[i]->GetComboBoxInputCtrl()->GetSelectedId());
  PointImportRunC run(*m_import, *m_catalogue.GetDatabase(), GetJobDevice());
  const ImportResultT result = run.Run(path.ToPath(), GetFormat());
  if (run.GetReadCount() > 0) {
    QTN_ASSERT(m_catalogue.Reload());
    m_catalogue.OnChanged(4, 0);
  }
  Tell(result, run);
}

void PointImportControllerC::Tell(ImportResultT result, const PointImportRunC& run) {
  if (result == IMPORT_NoFile && run.GetReadCount() > 0) {  // its beginning is in the job
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, m_import->GetText(IMPORT_NoFile));
    result = IMPORT_Done;
  }
  const auto& rejected = run.GetRejectedLines();
  StringC text = m_import->GetText(result, run.GetReadCount(), int(rejected.size()));
  if (result == IMPORT_Failed) {
    GUI::ShowHostMessage(MESSAGE_DatabaseError, 0, run.GetError().IsEmpty() ? text : run.GetError());
    return;
  }
  if (result != IMPORT_Done) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, text);
    return;
  }
  if (!rejected.empty()) {
    std::wstring lines;
    for (size_t i = 0; i < rejected.size() && i < SHOWN_REJECTED; ++i)
      lines += (i == 0 ? L" (" : L", ") + std::to_wstring(rejected[i]);
    lines += rejected.size() > SHOWN_REJECTED ? L", ...)" : L")";
    const size_t question = text.str().rfind(L'\n');
    text = StringC(std::wstring(text.str()).insert(std::min(question, text.str().size()), lines));
  }
  if (!GUI::Ask(0, text)) Close(GUI::EC_KEY_CONT);
}
}
