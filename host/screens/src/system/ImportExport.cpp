// The job out through a style sheet of the user, and points, lines, areas and codes in from an XML file.
#include "Form.h"
#include "Show.h"
#include "app/AppSystemInfo.h"
#include "app/Controls.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "app/Jobs.h"
#include "app/Registry.h"
#include "base/Cpi.h"
#include "base/HostTexts.h"
#include "base/Xsl.h"
#include "gui/Complaint.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "gui/Progress.h"
#include "job/CoordSystem.h"
#include "job/JobXml.h"
#include "screens/Import.h"
#include "system/CoordSystemLine.h"
#include "system/Menus.h"
#include "system/SurveyImport.h"

namespace ABL {
namespace {
using namespace Screens;
constexpr int XML_WRITTEN = 8001;

void TellNoFile(GUI::StandardDialogC& page, const FileComboLineCtrlC& files, int folderType) {
  if (!files.GetFilePath().IsEmpty()) return page.SetMessageText({});
  StringC folder;
  CPI::SensorC::GetInstance()->GetPath(AppSystemInfoC::GetDefaultDevice(), folderType, folder);
  Screens::TellNoFile(page, files.GetPattern(), folder.ToPath());
}

// The export by a format file, and the one by a style sheet.
class ExportC : public FormC {
 public:
  ExportC() : FormC(Text(TXT_Export)) {}
  void OnReturned() override {
    FormC::OnReturned();
    TellNoFile(*m_page, *m_style, CPI::ftStylesheets);
    ProposeName(0, 0);  // another job may be open now
  }

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    auto style = std::make_unique<FileComboLineCtrlC>();
    style->SetFolder(AppSystemInfoC::GetDefaultDevice(), CPI::ftStylesheets);
    style->SetPattern(L"*.xsl");
    style->SetCaption(Text(TXT_Format));
    m_style = page.AddCtrl(std::move(style));
    m_device = page.AddCtrl(std::make_unique<MemoryDeviceCtrlC>());
    m_device->SetCaption(HostText(HOST_ToDevice));
    m_file = AddLine(page, 3, HostText(HOST_FileName), LineT::IC_String);
    m_file->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_FileName);
    ProposeName(0, 0);
    m_styleChosen.Attach(m_style->GetSubject());
    TellNoFile(page, *m_style, CPI::ftStylesheets);
  }
  bool Take() override {
    auto* sensor = CPI::SensorC::GetInstance();
    StringC folder, temp, error;
    if (m_style->GetFilePath().IsEmpty()) return Tell(Text(TXT_Format));
    if (!sensor->GetPath(m_device->GetSelectedMemDevice(), CPI::ftUserAscii, folder))
      return Tell(HostText(HOST_FileNotWritten));
    if (!sensor->GetPath(AppSystemInfoC::GetDefaultDevice(), CPI::ftTemp, temp))
      return Tell(HostText(HOST_FileNotWritten));
    StringC name = GetText(m_file);
    name.ReplaceInvalidFileChars();
    if (name.Find(L'.') < 0) name += L"." + GetExtension(m_style->GetFilePath());
    const StringC target = folder + name;
    if (std::filesystem::exists(target.ToPath()) && !GUI::Ask(HOST_AskOverwrite, HostText(HOST_AskOverwrite, name)))
      return false;
    QVB::Qvb2XmlConfigC config;
    config.database = GetMeasJob();
    config.file = (temp + StringC(L"export.xml")).ToPath();
    GUI::BusyC busy;
    if (QVB::WriteJobXml(config) != XML_WRITTEN) return Tell(HostText(HOST_FileNotWritten));
    const auto document = XML::DomC::Load(StringC::FromPath(config.file), error);
    const auto style = XML::DomC::Load(m_style->GetFilePath(), error);
    busy.Pause();  // a box with a cancel key appears from now on
    const bool isWritten = document && style && document->Transform(*style, target, error, GUI::AskUserToGoOn());
    std::error_code ignored;
    std::filesystem::remove(config.file, ignored);
    if (!isWritten) return Tell(error);
    const auto place = target.ToPath();
    GUI::ShowInfo(StringC::FromPath(place.parent_path().filename() / place.filename()) + L"\n" +
                  HostText(HOST_ExportFinished));
    return true;
  }

 private:
  // What the style sheet names itself, else after the kind of document that it writes.
  static StringC GetExtension(const StringC& styleSheet) {
    StringC error, value;
    const auto sheet = XML::DomC::Load(styleSheet, error);
    if (!sheet) return L"txt";
    if (sheet->SelectVariable("/*/xsl:variable[@name='fileExt']", value)) {
      value.Trim(L" \t\r\n'\"");
      if (!value.IsEmpty()) return value;
    }
    if (sheet->SelectVariable("/*/xsl:output/@method", value)) return value == L"text" ? StringC(L"txt") : value;
    return sheet->SelectVariable("//*[local-name()='html']", value) ? L"html" : L"xml";
  }
  // A name that the user has typed stays.
  void ProposeName(int, int) {
    if (GetText(m_file) != m_proposed) return;
    m_proposed = GetMeasJob()->GetJob()->GetName() + L"." + GetExtension(m_style->GetFilePath());
    m_proposed.ReplaceInvalidFileChars();
    m_file->GetStringInputCtrl()->SetString(m_proposed);
  }
  bool Tell(const StringC& text) { return GUI::Complain(*m_page, text), false; }
  StringC m_proposed;
  OBS::ObserverC m_styleChosen{this, &ExportC::ProposeName};
  FileComboLineCtrlC* m_style = nullptr;
  MemoryDeviceCtrlC* m_device = nullptr;
  LineT* m_file = nullptr;
};

// The exports, to start another one.
class ExportMenuC : public GUI::ControllerC {
 public:
  ExportMenuC() {
    SetTitle(Text(TXT_Export));
    auto* menu = AddDialog(1, std::make_unique<GUI::GraphMenuDialogC>());
    const auto add = [menu](int id) { menu->AddItem({}, {}, AppLibrariesC::GetName(id), {}, nullptr, id); };
    add(CMD_EXPORT_STYLE_SHEET);
    for (const auto& app : AppLibrariesC::GetApps()) {
      if (AppLibrariesC::GetGroup(app.Id) == "Exports") add(app.Id);
    }
    m_chosen.Attach(menu->GetSubject());
  }

 private:
  void OnChosen(int, int command) {
    AppLibrariesC::Start(command);  // the list waits below
  }
  OBS::ObserverC m_chosen{this, &ExportMenuC::OnChosen};
};

// The file becomes a job of its own, and that the measuring job.
class ImportC : public FormC {
 public:
  ImportC() : FormC(Text(TXT_Import)) {}
  void OnReturned() override {
    FormC::OnReturned();
    TellNoFile(*m_page, *m_file, CPI::ftUserAscii);
  }

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    auto file = std::make_unique<FileComboLineCtrlC>();
    file->SetFolder(AppSystemInfoC::GetDefaultDevice(), CPI::ftUserAscii);
    file->SetPattern(L"*.xml");
    file->SetCaption(HostText(HOST_File));
    m_file = page.AddCtrl(std::move(file));
    m_system.AddTo(page, 1);
    TellNoFile(page, *m_file, CPI::ftUserAscii);
  }
  bool Take() override {
    if (!AppSystemInfoC::Instance()->CanChangeJob(AppSystemInfoC::JM_MeasJob)) {
      GUI::ShowHostMessage(MESSAGE_JobHeldByOtherApps);
      return false;
    }
    const StringC path = m_file->GetFilePath();
    const GUI::BusyC busy;
    RCL::SurveyS survey;
    if (!RCL::ReadSurvey(path.ToPath(), survey)) return Tell(StringC::FromUtf8(survey.warnings.back()));
    JobModelC model(AppSystemInfoC::GetDefaultDevice());
    if (!NameAfterFile(model, path.ToPath())) return false;
    auto system = m_system.Get();
    if (ODM::DbDatabaseC* store = AppSystemInfoC::Instance()->GetCoordSystemStore()) {
      for (const auto& stored : ODM::DbTransformationSetExtentC(*store).Select())
        if (stored->GetName() == survey.coordSystem) system = stored;
    }
    model.SetCoordSystem(system);
    const StringC name = system.IsValid() ? system->GetName() : HostText(HOST_None);
    if (!survey.coordSystem.IsEmpty() && survey.coordSystem != name)
      survey.warnings.insert(survey.warnings.begin(), Text(TXT_OtherSystemName, survey.coordSystem, name).ToUtf8());
    if (!JobManagementControllerC::CreateNewJob(&model, false)) {
      TellJobNotMade(model.GetDBInfo().GetJobName(), model.GetDevice());
      return false;
    }
    if (!Store(survey, model.GetDBInfo())) {
      JobManagementControllerC::DeleteJob(&model.GetDBInfo(), model.GetDevice());
      return false;
    }
    TellWarnings(survey.warnings);
    const auto formerSystem = CVT::GetActiveDefinition();
    if (!JobComboBoxC::ActivateJob(&model.GetDBInfo(), model.GetDevice())) return Tell(HostText(HOST_ChooseJobFirst));
    AskForStation(*formerSystem);
    return true;
  }

 private:
  bool Tell(const StringC& text) { return GUI::Complain(*m_page, text), false; }
  static bool Store(const RCL::SurveyS& survey, const ODM::DbDatabaseInfoC& info) {
    const auto job = ODM::DbDatabaseC::Open(info);
    return WriteToJob(job.p, [&] {
      StoreSurvey(*job, survey);
      return true;
    });
  }
  FileComboLineCtrlC* m_file = nullptr;
  CoordSystemLineC m_system;  // unless the file names one that the device has
};

const HostCommandC s_formatFile(
    CMD_EXPORT_FORMAT_FILE, [] { return Show(std::make_unique<ExportC>(), CMD_EXPORT_FORMAT_FILE); }, NeedsJob);
const HostCommandC s_styleSheet(
    CMD_EXPORT_STYLE_SHEET, [] { return Show(std::make_unique<ExportC>(), CMD_EXPORT_STYLE_SHEET); }, NeedsJob);
const HostCommandC s_menu(
    CMD_EXPORTS,
    [] {
      constexpr int list = -CMD_EXPORTS;  // below zero it does not count as running: exports may change the job
      return GUI::AppMgntC::Instance()->SetActiveApp(list) || Show(std::make_unique<ExportMenuC>(), list, CMD_EXPORTS);
    },
    NeedsJob);
const FunctionCommandFactoryC s_import(CMD_IMPORT_XML, &ImportJob);
}

// A second one would find the first in its way.
bool ImportJob() {
  constexpr int page = -CMD_IMPORT_XML;  // below zero it does not count as running: it may change the job
  return GUI::AppMgntC::Instance()->SetActiveApp(page) || Show(std::make_unique<ImportC>(), page, CMD_IMPORT_XML);
}
}
