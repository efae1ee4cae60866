#include "Form.h"
#include "app/Controls.h"
#include "app/Jobs.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "gui/Complaint.h"
#include "gui/ListCtrls.h"
#include "gui/Message.h"
#include "gui/TableDialog.h"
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
    if (!m_jobs.Apply()) {  // a job that cannot be opened has said why
      if (!AppSystemInfoC::Instance()->CanChangeJob(AppSystemInfoC::JM_MeasJob)) TellToCloseApps();
      return;
    }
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
    const JobComboBoxC& jobs = *m_job->GetJobBox();
    const auto* info = jobs.GetSelectedDbInfo();
    if (!info || GUI::ShowHostMessage(MESSAGE_AskDelete, 0, jobs.GetSelectedStr()) != GUI::MessageDialogC::MBR_Yes)
      return false;
    if (JobManagementControllerC::DeleteJob(info, jobs.GetSelectedDevice())) return true;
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
                                 {Text(TXT_ImportDesign), &MakeDesignImport},
                                 {Text(TXT_ImportCodes), &MakeCodeImport}});
}
}
