// A file becomes a job of its own: points, lines, areas and codes the measuring job, a design one for its role. A mere
// code list goes into the measuring job.
#include <fstream>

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
#include "design/Dtm.h"
#include "design/Import.h"
#include "gui/Complaint.h"
#include "gui/Message.h"
#include "gui/Progress.h"
#include "job/Filters.h"
#include "job/JobText.h"
#include "measure/SurveyModel.h"
#include "screens/Import.h"
#include "system/CoordSystemLine.h"
#include "system/Menus.h"
#include "system/SurveyImport.h"

namespace ABL {
namespace {
using namespace Screens;

// False: there is a job of that name, and the user wants no second one.
bool NameAfterFile(JobModelC& model, const std::filesystem::path& file) {
  constexpr int longest = ODM::DbDatabaseInfoC::MAX_JOB_NAME;
  const StringC wanted = StringC::FromPath(file.stem()).Left(longest);
  DatabaseListIteratorC jobs(model.GetDevice());
  StringC name = wanted;
  for (int number = 2; jobs.Search(name, false); ++number) {
    const StringC suffix = StringC::Formatted(L" %d", number);
    name = wanted.Left(longest - suffix.GetLength()) + suffix;
  }
  model.SetName(name);
  return name == wanted || GUI::Ask(0, Text(TXT_AskOtherName, wanted, name));
}

// False: there is no new job. Unless fill has failed, the user knows why.
bool MakeJob(JobModelC& model, const std::filesystem::path& file, const std::function<bool()>& fill) {
  if (!NameAfterFile(model, file)) return false;
  if (!JobManagementControllerC::CreateNewJob(&model, false)) {
    TellJobNotMade(model.GetDBInfo().GetJobName(), model.GetDevice());
    return false;
  }
  if (fill()) return true;
  JobManagementControllerC::DeleteJob(&model.GetDBInfo(), model.GetDevice());
  return false;
}

// Waits until it is read. Nothing to tell: no box.
void TellWarnings(const std::vector<std::string>& warnings) {
  constexpr size_t most = 5;
  StringC text;
  for (size_t i = 0; i < std::min(most, warnings.size()); ++i) text += StringC::FromUtf8(warnings[i]) + StringC(L"\n");
  if (warnings.size() > most) text += Text(TXT_FurtherWarnings, int(warnings.size()) - int(most));
  text.TrimRight(L"\n");
  if (!text.IsEmpty()) GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, text);
}

// ---- a survey

class ImportC : public FileFormC {
 public:
  ImportC() : FileFormC(Text(TXT_Import)) {}

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    AddFiles(page, HostText(HOST_File), CPI::ftUserAscii, L"*.xml");
    m_system.AddTo(page, 1);
  }
  bool Take() override {
    if (!AppSystemInfoC::Instance()->CanChangeJob(AppSystemInfoC::JM_MeasJob)) {
      GUI::ShowHostMessage(MESSAGE_JobHeldByOtherApps);
      return false;
    }
    const auto path = m_files->GetFilePath().ToPath();
    const GUI::BusyC busy;
    RCL::SurveyS survey;
    if (!RCL::ReadSurvey(path, survey)) return Tell(StringC::FromUtf8(survey.warnings.back()));
    JobModelC model(AppSystemInfoC::GetDefaultDevice());
    model.SetCoordSystem(ChooseSystem(survey));
    const auto store = [&] {
      const auto job = ODM::DbDatabaseC::Open(model.GetDBInfo());
      return WriteToJob(job.p, [&] { return StoreSurvey(*job, survey), true; });
    };
    if (!MakeJob(model, path, store)) return false;
    TellWarnings(survey.warnings);
    const auto formerSystem = CVT::GetActiveDefinition();
    if (!JobComboBoxC::ActivateJob(&model.GetDBInfo(), model.GetDevice())) return Tell(HostText(HOST_ChooseJobFirst));
    AskForStation(*formerSystem);
    GUI::ShowInfo(Text(TXT_Imported, model.GetDBInfo().GetJobName()));
    return true;
  }

 private:
  bool Tell(const StringC& text) { return GUI::Complain(*m_page, text), false; }
  // The one that the file names, if the device has it
  ODM::DbTransformationSetRefC ChooseSystem(RCL::SurveyS& survey) const {
    auto system = m_system.Get();
    if (ODM::DbDatabaseC* store = AppSystemInfoC::Instance()->GetCoordSystemStore()) {
      for (const auto& stored : ODM::DbTransformationSetExtentC(*store).Select())
        if (stored->GetName() == survey.coordSystem) system = stored;
    }
    const StringC name = system.IsValid() ? system->GetName() : HostText(HOST_None);
    if (!survey.coordSystem.IsEmpty() && survey.coordSystem != name)
      survey.warnings.insert(survey.warnings.begin(), Text(TXT_OtherSystemName, survey.coordSystem, name).ToUtf8());
    return system;
  }
  CoordSystemLineC m_system;
};
const FunctionCommandFactoryC s_import(CMD_IMPORT_XML, &ImportJob);

// ---- a code list

// Written by hand with any editor.
class ImportCodesC : public FileFormC {
 public:
  ImportCodesC() : FileFormC(Text(TXT_ImportCodes)) {}

 protected:
  void Fill(GUI::StandardDialogC& page) override { AddFiles(page, HostText(HOST_File), CPI::ftCodes, L"*.txt"); }
  bool Take() override {
    ODM::DbDatabaseC* job = GetMeasJob();
    if (!job) return GUI::Complain(*m_page, NeedsJob()), false;
    std::ifstream file(m_files->GetFilePath().ToPath());
    const std::string bytes(std::istreambuf_iterator<char>(file), {});
    StringC text = StringC::FromUtf8(bytes);
    if (text.Find(wchar_t(0xFFFD)) >= 0) text = StringC(bytes.c_str());  // not UTF-8: Windows-1252
    text.TrimLeft(L"\xFEFF");
    text.Replace(L"\r", L"");
    text.Replace(L"\t", L"  ");
    try {
      std::istringstream lines(text.ToUtf8());
      ODM::FillJob(*job, lines, ODM::DJ_Codes);
      if (auto* survey = SurveyModelC::GetActive()) survey->Notify(SE_CodeAttribute);  // its page shows them by number
      return true;
    } catch (const ODM::DbErrorC& error) {
      return GUI::Complain(*m_page, error.GetText()), false;
    }
  }
};

// ---- a design

struct TerrainPageC : GUI::StandardDialogC {
  bool ConfirmClose(bool esc) override { return (esc && hasFormer) || ConfirmInput(); }
  bool hasFormer = false;  // else the first one would count, which may be the wrong one
};

// Stake-outs take their heights from one terrain. A file may hold the ground as it is and as it shall be, and that of a
// road may hold them, too. True: the user wants one of the job's.
bool AskForTerrain(const ODM::DbDatabaseInfoC& info, bool isTerrainJob) {
  const auto job = ODM::DbDatabaseC::Open(info);
  ODM::DbFeatureKindFilterC ofKind(1u << ODM::DbFeatureC::FK_TerrainModel);
  const ODM::DbFeatureFilterListC filter{&ofKind};
  std::vector<ODM::DbFeatureRefC> terrains;
  for (const auto& terrain : ODM::DbFeatureExtentC(*job).Select(&filter)) terrains.push_back(terrain);
  if (terrains.size() < (isTerrainJob ? 2 : 1)) return false;
  TerrainPageC page;
  page.hasFormer = !isTerrainJob;
  page.SetTitle(Text(TXT_ImportDesign));
  page.SetFunctionKey(GUI::FK1, HostText(HOST_Continue), &page);
  GUI::ComboBoxCtrlC& choice =
      *AddLine(page, 1, Text(TXT_TerrainOfStakeouts), LineT::IC_ComboBox)->GetComboBoxInputCtrl();
  for (size_t i = 0; i < terrains.size(); ++i) choice.AddItem(terrains[i]->GetName(), int(i));
  if (!isTerrainJob) choice.AddItem(Text(TXT_FormerTerrain), int(terrains.size()));
  choice.SetSelectedId(-1);
  const bool isConfirmed = page.DoModal() == GUI::EC_KEY_CONT || !page.hasFormer;
  const size_t chosen = size_t(choice.GetSelectedId());
  if (!isConfirmed || chosen >= terrains.size()) return false;
  RCL::SelectedLayerAccessorC(&*job).StoreSelectedLayerId(terrains[chosen].GetUniqueId());
  return true;
}

// Roads, rails or surfaces, for one role
class ImportDesignC : public FormC {
 public:
  ImportDesignC() : FormC(Text(TXT_ImportDesign)) {}
  void OnShown() override {
    std::error_code error;
    std::set<std::filesystem::path> names;
    for (const auto& entry : std::filesystem::directory_iterator(m_folder, error))
      names.insert(entry.path().filename());
    GUI::ComboBoxCtrlC& files = *m_file->GetComboBoxInputCtrl();
    const StringC chosen = files.GetSelectedStr();
    files.RemoveAllItems();
    for (const auto& name : names) files.AddItem(StringC::FromPath(name));
    files.SetSelectedStr(chosen);
    m_page->SetMessageText({});
    if (names.empty()) TellNoFile(*m_page, L"*.xml, *.dxf, *.rlx", m_folder);
  }

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    StringC data;
    CPI::SensorC::GetInstance()->GetPath(AppSystemInfoC::GetDefaultDevice(), CPI::ftUserAscii, data);
    m_folder = data.ToPath() / "Design";
    m_file = AddLine(page, 1, HostText(HOST_File), LineT::IC_ComboBox);
    m_role = AddLine(page, 2, Text(TXT_Role), LineT::IC_ComboBox);
    for (int mode = AppSystemInfoC::JM_DtmJob; mode <= AppSystemInfoC::JM_TunnelJob; ++mode) {
      m_role->GetComboBoxInputCtrl()->AddItem(Text(TextTokenT(TXT_RoleDtm + mode - AppSystemInfoC::JM_DtmJob)), mode);
    }
    m_system.AddTo(page, 3);
  }
  bool Take() override {
    constexpr int terrain = 7;
    const auto file = m_folder / m_file->GetComboBoxInputCtrl()->GetSelectedStr().ToPath();
    const auto mode = AppSystemInfoC::JobModeT(GetChoice(m_role));
    const bool isTerrainJob = mode == AppSystemInfoC::JM_DtmJob;
    JobModelC model(AppSystemInfoC::GetDefaultDevice());
    model.GetDBInfo().SetKind(isTerrainJob ? terrain : mode - AppSystemInfoC::JM_RoadJob + ODM::DbJobC::SK_Road);
    model.SetCoordSystem(m_system.Get());
    RCL::DesignImporterC::ReportS report;
    const auto import = [&] {
      try {
        const GUI::BusyC busy;
        const auto job = ODM::DbDatabaseC::Open(model.GetDBInfo());
        if (!RCL::DesignImporterC().Import(file, *job, report)) return false;
        const bool isForRole = (isTerrainJob ? report.triangles : report.lines) > 0;
        if (!isForRole) report.warnings = {Text(TXT_NothingForRole).ToUtf8()};
        return isForRole;
      } catch (const ODM::DbErrorC& error) {  // a full device
        report.warnings = {error.GetText().ToUtf8()};
        return false;
      }
    };
    if (!MakeJob(model, file, import)) {
      if (!report.warnings.empty()) GUI::Complain(*m_page, StringC::FromUtf8(report.warnings.front()));
      return false;
    }
    TellWarnings(report.warnings);
    if (AskForTerrain(model.GetDBInfo(), isTerrainJob) && !isTerrainJob)
      JobComboBoxC::ActivateJob(&model.GetDBInfo(), model.GetDevice(), AppSystemInfoC::JM_DtmJob);
    return JobComboBoxC::ActivateJob(&model.GetDBInfo(), model.GetDevice(), mode);
  }

 private:
  std::filesystem::path m_folder;
  LineT *m_file = nullptr, *m_role = nullptr;
  CoordSystemLineC m_system;
};
}

std::unique_ptr<GUI::ControllerC> Screens::MakeCodeImport() { return std::make_unique<ImportCodesC>(); }
std::unique_ptr<GUI::ControllerC> Screens::MakeDesignImport() { return std::make_unique<ImportDesignC>(); }

// A second one would find the first in its way.
bool ImportJob() {
  constexpr int page = -CMD_IMPORT_XML;  // below zero it does not count as running: it may change the job
  return GUI::AppMgntC::Instance()->SetActiveApp(page) || Show(std::make_unique<ImportC>(), page, CMD_IMPORT_XML);
}
}
