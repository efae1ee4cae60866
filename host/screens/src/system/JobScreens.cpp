#include "Form.h"
#include "app/Controls.h"
#include "app/Jobs.h"
#include "app/Registry.h"
#include "base/Cpi.h"
#include "base/HostTexts.h"
#include "design/Dtm.h"
#include "design/Import.h"
#include "gui/Complaint.h"
#include "gui/ListCtrls.h"
#include "gui/Message.h"
#include "gui/Progress.h"
#include "gui/TableDialog.h"
#include "job/Filters.h"
#include "system/CoordSystemLine.h"
#include "system/Menus.h"

namespace ABL::Screens {
namespace {

class NewJobC : public FormC {
 public:
  NewJobC() : FormC(Text(TXT_NewJob)) {}

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    m_name = AddLine(page, 1, HostText(HOST_Name), LineT::IC_String);
    m_name->GetStringInputCtrl()->SetCharsCountMax(ODM::DbDatabaseInfoC::MAX_JOB_NAME);
    m_creator = AddLine(page, 2, HostText(HOST_User), LineT::IC_String, true);
    m_description = AddLine(page, 3, Text(TXT_Description), LineT::IC_String, true);
    m_device = page.AddCtrl(std::make_unique<MemoryDeviceCtrlC>());
    m_device->SetCaption(HostText(HOST_Device));
    m_system.AddTo(page, 6);
    m_inherit = AddCheck(page, 5, Text(TXT_Inherit));
    m_inherit->SetChecked(AppSystemInfoC::Instance()->IsJobUsed(AppSystemInfoC::JM_MeasJob));
  }
  bool Take() override {
    StringC name = GetText(m_name);
    name.Trim(L" ");
    if (name.IsEmpty()) {
      GUI::Complain(*m_page, HostText(HOST_ValueMissing));
      return false;
    }
    if (!AppSystemInfoC::Instance()->CanChangeJob(AppSystemInfoC::JM_MeasJob)) return TellToCloseApps(), false;
    JobModelC model(m_device->GetSelectedMemDevice());
    model.SetName(name);
    model.SetCreator(GetText(m_creator));
    model.SetDescription(GetText(m_description));
    model.SetCoordSystem(m_system.Get());
    if (!JobManagementControllerC::CreateNewJob(&model, m_inherit->IsChecked())) {
      TellJobNotMade(name, model.GetDevice());
      return false;
    }
    const auto formerSystem = CVT::GetActiveDefinition();
    if (JobComboBoxC::ActivateJob(&model.GetDBInfo(), model.GetDevice())) {
      AskForStation(*formerSystem);
    } else {
      TellToCloseApps();
    }
    return true;
  }

 private:
  LineT *m_name = nullptr, *m_creator = nullptr, *m_description = nullptr;
  MemoryDeviceCtrlC* m_device = nullptr;
  GUI::CheckBoxCtrlC* m_inherit = nullptr;
  CoordSystemLineC m_system;
};

// The jobs as a list: the chosen one becomes the measuring job.
class ChooseJobC : public GUI::ControllerC {
 public:
  ChooseJobC() {
    SetTitle(Text(TXT_ChooseJob));
    m_page = AddDialog(1, std::make_unique<GUI::TableDialogC>());
    m_confirmed.Attach(m_page->SetTable(std::make_unique<RowsC>(m_jobs))->GetSubject());
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  }
  void OnF1Pressed() override {
    const StringC before = GetMeasuringJob();
    const auto formerSystem = CVT::GetActiveDefinition();
    if (!m_jobs.GetSelectedDbInfo()) return GUI::Complain(*m_page, HostText(HOST_ChooseJobFirst));
    if (!m_jobs.Apply()) return TellToCloseApps();
    if (GetMeasuringJob() != before) AskForStation(*formerSystem);
    Close(GUI::EC_KEY_CONT);
  }

 private:
  class RowsC : public GUI::ListDynCtrlC {
   public:
    explicit RowsC(JobComboBoxC& jobs) : m_jobs(jobs) { AddCol(HostText(HOST_Name), 0); }
    bool FillRow(GUI::ListIteratorC* rows, GUI::ListRowC* row) override {
      return row->SetItemText(0, rows->GetElementStr());
    }
    GUI::ListIteratorC* GetIterator() override { return m_jobs.CreateListIterator(); }
    void InitIterator(GUI::ListIteratorC*) override {}  // on the job that is in use

   private:
    JobComboBoxC& m_jobs;
  };
  static StringC GetMeasuringJob() {
    const auto* info = AppSystemInfoC::Instance()->GetJobInfo(AppSystemInfoC::JM_MeasJob);
    return info ? StringC::FromPath(info->GetPath()) : StringC();
  }
  JobComboBoxC m_jobs{AppSystemInfoC::JM_MeasJob};
  GUI::TableDialogC* m_page = nullptr;
  OBS::ObserverC m_confirmed{[this](int event, int) {
    if (event == GUI::CE_RowConfirmed) OnF1Pressed();
  }};
};

class DeleteJobC : public FormC {
 public:
  DeleteJobC() : FormC(HostText(HOST_Delete)) {}

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    m_job = page.AddCtrl(std::make_unique<JobComboLineC>());
    m_job->SetId(1);
    m_job->SetCaption(HostText(HOST_Job));
  }
  bool Take() override {
    const auto* info = m_job->GetJobBox()->GetSelectedDbInfo();
    if (!info || GUI::ShowHostMessage(MESSAGE_AskDelete, 0, info->GetJobName()) != GUI::MessageDialogC::MBR_Yes)
      return false;
    if (JobManagementControllerC::DeleteJob(info, m_job->GetJobBox()->GetSelectedDevice())) return true;
    GUI::Complain(*m_page, Text(TXT_JobInUse));
    return false;
  }

 private:
  JobComboLineC* m_job = nullptr;
};

// Jobs whose points and lines are offered as design data, in place of the one data job.
class ControlJobsC : public GUI::ControllerC {
 public:
  ControlJobsC() : m_jobs(AppSystemInfoC::GetDefaultDevice()) {
    SetTitle(Text(TXT_ControlData));
    auto* page = AddDialog(1, std::make_unique<GUI::TableDialogC>());
    m_list = page->SetTable(std::make_unique<GUI::ListMultiColCtrlC>());
    m_list->AddCol(HostText(HOST_Name), 0);
    m_list->SetCheckable(true);
    const auto ticked = ControlDataC::Instance()->GetJobs();
    int row = 0;
    for (bool more = !m_jobs.IsEmpty(); more; more = m_jobs.Advance(), ++row) {
      auto is = [&](ODM::DbDatabaseC* job) { return job->GetInfo() == *m_jobs.GetDbInfo(); };
      m_list->AddRow(row);
      m_list->SetCellText(0, row, m_jobs.GetElementStr());
      m_list->SetRowChecked(row, std::any_of(ticked.begin(), ticked.end(), is));
    }
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  }
  void OnF1Pressed() override {
    std::vector<ODM::DbDatabaseInfoC> chosen;
    m_jobs.Reset();
    int row = 0;
    for (bool more = !m_jobs.IsEmpty(); more; more = m_jobs.Advance(), ++row) {
      if (m_list->IsRowChecked(row)) chosen.push_back(*m_jobs.GetDbInfo());
    }
    if (ControlDataC::Instance()->SetJobs(chosen, AppSystemInfoC::GetDefaultDevice())) {
      Close(GUI::EC_KEY_CONT);
    } else {
      TellToCloseApps();
    }
  }

 private:
  DatabaseListIteratorC m_jobs;
  GUI::ListMultiColCtrlC* m_list = nullptr;
};
}

namespace {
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

// A file of roads, rails or surfaces becomes a design job, which takes the role.
class ImportDesignC : public FormC {
 public:
  ImportDesignC() : FormC(Text(TXT_ImportDesign)) {}
  void OnReturned() override {
    FormC::OnReturned();
    ListFiles(*m_page);
  }

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    StringC data;
    CPI::SensorC::GetInstance()->GetPath(AppSystemInfoC::GetDefaultDevice(), CPI::ftUserAscii, data);
    m_folder = data.ToPath() / "Design";
    m_file = AddLine(page, 1, HostText(HOST_File), LineT::IC_ComboBox);
    ListFiles(page);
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
    const int subKind = mode == AppSystemInfoC::JM_DtmJob ? ODM::DbJobC::SK_None
                                                          : mode - AppSystemInfoC::JM_RoadJob + ODM::DbJobC::SK_Road;
    JobModelC model(AppSystemInfoC::GetDefaultDevice());
    if (!NameAfterFile(model, file)) return false;
    model.GetDBInfo().SetKind(subKind == ODM::DbJobC::SK_None ? terrain : subKind);
    model.SetCoordSystem(m_system.Get());
    if (!JobManagementControllerC::CreateNewJob(&model, false)) {
      TellJobNotMade(model.GetDBInfo().GetJobName(), model.GetDevice());
      return false;
    }
    RCL::DesignImporterC::ReportS report;
    bool isImported = false;
    try {
      const GUI::BusyC busy;
      const auto job = ODM::DbDatabaseC::Open(model.GetDBInfo());
      isImported = RCL::DesignImporterC().Import(file, *job, report);
      const bool isForRole = mode == AppSystemInfoC::JM_DtmJob ? report.triangles > 0 : report.lines > 0;
      if (isImported && !isForRole) report.warnings = {Text(TXT_NothingForRole).ToUtf8()};
      isImported = isImported && isForRole;
    } catch (const ODM::DbErrorC& error) {  // a full device
      report.warnings = {error.GetText().ToUtf8()};
    }
    if (isImported) {
      TellWarnings(report.warnings);
      const bool isTerrainJob = mode == AppSystemInfoC::JM_DtmJob;
      if (AskForTerrain(model.GetDBInfo(), isTerrainJob) && !isTerrainJob)
        JobComboBoxC::ActivateJob(&model.GetDBInfo(), model.GetDevice(), AppSystemInfoC::JM_DtmJob);
      return JobComboBoxC::ActivateJob(&model.GetDBInfo(), model.GetDevice(), mode);
    }
    JobManagementControllerC::DeleteJob(&model.GetDBInfo(), model.GetDevice());
    GUI::Complain(*m_page, StringC::FromUtf8(report.warnings.front()));
    return false;
  }

 private:
  void ListFiles(GUI::StandardDialogC& page) {
    std::error_code error;
    std::set<std::filesystem::path> names;
    for (const auto& entry : std::filesystem::directory_iterator(m_folder, error))
      names.insert(entry.path().filename());
    GUI::ComboBoxCtrlC& files = *m_file->GetComboBoxInputCtrl();
    const StringC chosen = files.GetSelectedStr();
    files.RemoveAllItems();
    for (const auto& name : names) files.AddItem(StringC::FromPath(name));
    files.SetSelectedStr(chosen);
    page.SetMessageText({});
    if (names.empty()) TellNoFile(page, L"*.xml, *.dxf, *.rlx", m_folder);
  }
  std::filesystem::path m_folder;
  LineT *m_file = nullptr, *m_role = nullptr;
  CoordSystemLineC m_system;
};
}

void TellWarnings(const std::vector<std::string>& warnings) {
  constexpr size_t most = 5;
  StringC text;
  for (size_t i = 0; i < std::min(most, warnings.size()); ++i) text += StringC::FromUtf8(warnings[i]) + StringC(L"\n");
  if (warnings.size() > most) text += Text(TXT_FurtherWarnings, int(warnings.size()) - int(most));
  text.TrimRight(L"\n");
  if (!text.IsEmpty()) GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, text);
}

std::unique_ptr<GUI::ControllerC> MakeJobsMenu() {
  return std::make_unique<MenuC>(
      Text(TXT_Jobs),
      std::vector<MenuC::EntryT>{{HostText(HOST_New), [] { return std::make_unique<NewJobC>(); }},
                                 {Text(TXT_ChooseJob), [] { return std::make_unique<ChooseJobC>(); }, true},
                                 {Text(TXT_OtherJobs),
                                  [] {
                                    auto roles = std::make_unique<JobSpaceControllerC>();
                                    roles->SetTitle(Text(TXT_OtherJobs));
                                    return roles;
                                  }},
                                 {HostText(HOST_Delete), [] { return std::make_unique<DeleteJobC>(); }},
                                 {Text(TXT_ControlData), [] { return std::make_unique<ControlJobsC>(); }},
                                 {Text(TXT_ImportDesign), [] { return std::make_unique<ImportDesignC>(); }}});
}
}
