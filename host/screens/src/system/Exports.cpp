#include "Form.h"
#include "Show.h"
#include "app/AppSystemInfo.h"
#include "app/Controls.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "app/Points.h"
#include "app/Registry.h"
#include "base/Cpi.h"
#include "base/HostTexts.h"
#include "base/SafeFile.h"
#include "base/Xsl.h"
#include "gui/Complaint.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "gui/Progress.h"
#include "job/JobXml.h"
#include "system/Menus.h"

namespace ABL {
namespace {
using namespace Screens;
constexpr int XML_WRITTEN = 8001;

// The export by a format file, and the one by a style sheet.
class ExportC : public FileFormC {
 public:
  ExportC() : FileFormC(Text(TXT_Export)) {}
  void OnShown() override {
    FileFormC::OnShown();
    ProposeName(0, 0);  // another job may be open now
  }

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    AddFiles(page, Text(TXT_Format), CPI::ftStylesheets, L"*.xsl");
    m_device = page.AddCtrl(std::make_unique<MemoryDeviceCtrlC>());
    m_device->SetCaption(HostText(HOST_ToDevice));
    m_file = AddLine(page, 3, HostText(HOST_FileName), LineT::IC_String);
    m_file->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_FileName);
    m_styleChosen.Attach(m_files->GetSubject());
  }
  bool Take() override {
    auto* sensor = CPI::SensorC::GetInstance();
    StringC folder, temp, error;
    if (m_files->GetFilePath().IsEmpty()) return Tell(Text(TXT_Format));
    const auto style = XML::DomC::Load(m_files->GetFilePath(), error);
    if (!style) return Tell(error);
    if (!ReadsJobs(*style)) return Tell(Text(TXT_NoSheetForJobs));
    if (!sensor->GetPath(m_device->GetSelectedMemDevice(), CPI::ftUserAscii, folder))
      return Tell(HostText(HOST_FileNotWritten));
    if (!sensor->GetPath(AppSystemInfoC::GetDefaultDevice(), CPI::ftTemp, temp))
      return Tell(HostText(HOST_FileNotWritten));
    StringC name = GetText(m_file);
    if (!BSS::HasExtension(name.ToPath())) name += L"." + GetExtension(*style);
    name.ReplaceInvalidFileChars();
    const StringC target = folder + name;
    if (std::filesystem::exists(target.ToPath()) && !GUI::Ask(HOST_AskOverwrite, HostText(HOST_AskOverwrite, name)))
      return false;
    QVB::Qvb2XmlConfigC config;
    config.database = GetMeasJob();
    config.file = (temp + StringC(L"export.xml")).ToPath();
    int leftOut = 0;
    config.isWhole = [&](const auto& feature) { return LinesAreasManagerC::HasAllCorners(feature) || !++leftOut; };
    GUI::BusyC busy;
    if (QVB::WriteJobXml(config) != XML_WRITTEN) return Tell(HostText(HOST_FileNotWritten));
    const auto document = XML::DomC::Load(StringC::FromPath(config.file), error);
    busy.Pause();  // a box with a cancel key appears from now on
    const bool isWritten = document && document->Transform(*style, target, error, GUI::AskUserToGoOn());
    std::error_code ignored;
    std::filesystem::remove(config.file, ignored);
    if (!isWritten) return Tell(error);
    const auto place = target.ToPath();
    GUI::ShowInfo(StringC::FromPath(place.parent_path().filename() / place.filename()) + L"\n" +
                  (leftOut ? Text(TXT_ExportedWithout, leftOut) : HostText(HOST_ExportFinished)));
    return true;
  }

 private:
  // Apps keep those for reports of their own beside these. They name the version of another document.
  static bool ReadsJobs(const XML::DomC& sheet) {
    const StringC version = sheet.GetText("xmlVersion");
    return version.IsEmpty() || version == L"1.8";
  }
  // What the style sheet names itself, else after the kind of document that it writes.
  static StringC GetExtension(const XML::DomC& sheet) {
    StringC value = sheet.GetText("fileExt");
    if (!value.IsEmpty()) return value;
    if (sheet.SelectVariable("/*/xsl:output/@method", value)) return value == L"text" ? StringC(L"txt") : value;
    return sheet.SelectVariable("//*[local-name()='html']", value) ? L"html" : L"xml";
  }
  // A name that the user has typed stays.
  void ProposeName(int, int) {
    if (GetText(m_file) != m_proposed) return;
    StringC error;
    const auto style = XML::DomC::Load(m_files->GetFilePath(), error);
    m_proposed = GetMeasJob()->GetJob()->GetName() + L"." + (style ? GetExtension(*style) : StringC(L"txt"));
    m_proposed.ReplaceInvalidFileChars();
    m_file->GetStringInputCtrl()->SetString(m_proposed);
  }
  bool Tell(const StringC& text) { return GUI::Complain(*m_page, text), false; }
  StringC m_proposed;
  OBS::ObserverC m_styleChosen{this, &ExportC::ProposeName};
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
}
}
