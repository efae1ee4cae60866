#include "ABL_Texts.h"
#include "SystemArchives.h"
#include "app/HostNumbers.h"
#include "app/Jobs.h"
#include "app/Registry.h"
#include "base/Archive.h"
#include "base/HostTexts.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"
#include "gui/TabbedDialog.h"
#include "job/CoordSystem.h"

namespace ABL {
namespace {
using InfoT = AppSystemInfoC;
constexpr int JOB_SPACE_DIALOG = 10;
constexpr int JOB_LINE = 1, USE_BOX = 2;

// Coordinate systems of the device's store, by name; the first entry stands for none.
class CoordSystemIteratorC : public IndexedListIteratorC {
 public:
  CoordSystemIteratorC() {
    if (ODM::DbDatabaseC* store = InfoT::Instance()->GetCoordSystemStore()) {
      for (const auto& system : ODM::DbTransformationSetExtentC(*store).Select()) m_names.push_back(system->GetName());
    }
    std::sort(m_names.begin(), m_names.end());
    m_names.insert(m_names.begin(), HostText(HOST_None));
  }
  const StringC& GetElementStr() const override { return m_names[size_t(GetIndex())]; }
  int GetItemCount() const override { return int(m_names.size()); }

 private:
  std::vector<StringC> m_names;
};

class CoordSystemBoxC : public GUI::ComboBoxDynCtrlC {
 protected:
  GUI::ListIteratorC* CreateListIterator() override {
    m_systems = std::make_unique<CoordSystemIteratorC>();
    return m_systems.get();
  }

 private:
  std::unique_ptr<CoordSystemIteratorC> m_systems;
};

struct LinesC {
  LinesC() {
    Add(LINE_DATA_JOB, InfoT::JM_DataJob);
    Add(LINE_DTM_JOB, InfoT::JM_DtmJob);
    Add(LINE_MEASURING_JOB, InfoT::JM_MeasJob);
    Add(LINE_ROAD_JOB, InfoT::JM_RoadJob);
    Add(LINE_RAIL_JOB, InfoT::JM_RailJob);
    Add(LINE_ANY_JOB, InfoT::JM_None);
    ControlFactoryContainerC::Instance()->Register(LINE_COORDINATE_SYSTEM, HOST_CoordinateSystem, [](GUI::ModelC*) {
      auto line = std::make_unique<GUI::ComboLineCtrlC>();
      line->SetInputCtrl(std::make_unique<CoordSystemBoxC>(), GUI::ComboLineCtrlC::IC_ComboBoxDyn);
      return line;
    });
  }
  static void Add(int kind, InfoT::JobModeT mode) {
    ControlFactoryContainerC::Instance()->Register(
        kind, HOST_Job, [mode](GUI::ModelC*) { return std::make_unique<JobComboLineC>(mode); });
  }
} s_lines;

// One role: is it used, and which job has it.
class JobRolePageC : public GUI::StandardDialogC {
 public:
  explicit JobRolePageC(InfoT::JobModeT mode) : m_mode(mode) {
    auto use = std::make_unique<GUI::CheckBoxCtrlC>();
    use->SetId(USE_BOX);
    use->SetText(HostText(HOST_Use));
    m_use = AddCtrl(std::move(use));
    auto job = std::make_unique<JobComboLineC>(mode);
    job->SetId(JOB_LINE);
    job->SetCaption(HostText(HOST_Job));
    m_job = AddCtrl(std::move(job));
    m_onJob.Attach(m_job->GetSubject());
    ShowRole();  // also a page that is never turned up must hold what is in force
  }
  void RefreshControls() override { ShowRole(); }
  bool Apply() {
    if (m_use->IsChecked()) return m_job->GetJobBox()->Apply();
    JobComboBoxC::ReleaseRole(m_mode);
    return true;
  }

 private:
  void ShowRole() {
    m_use->SetChecked(InfoT::Instance()->GetJobInfo(m_mode) != nullptr);
    m_job->GetJobBox()->SelectJobInUse(m_mode);
    if (m_mode == InfoT::JM_DataJob && ControlDataC::Instance()->IsUsed()) SetMessageText(Text(TXT_ControlDataCounts));
  }
  InfoT::JobModeT m_mode;
  GUI::CheckBoxCtrlC* m_use;
  JobComboLineC* m_job;
  OBS::ObserverC m_onJob{[this](int event, int) {  // who chooses a job wants to use it
    if (event == GUI::CE_SelectionChanged || event == GUI::CE_SelectionTaken) m_use->SetChecked(true);
  }};
};
}

bool JobSpaceSettingsC::IsUsed() const {
  bool used = true;
  CPI::SystemArchiveC archive(0, SAK_JobSpace);
  if (archive.Open()) archive.Read(used);
  return used;
}
bool JobSpaceSettingsC::IsNeeded() const { return IsUsed() && DatabaseListIteratorC().GetItemCount() > 1; }
bool JobSpaceSettingsC::SetUsed(bool used) {
  CPI::SystemArchiveC archive(0, SAK_JobSpace);
  return archive.SetVersionNumber(SYSTEM_ARCHIVE_VERSION) && archive.Write(used) && archive.Store();
}

JobSpaceControllerC::JobSpaceControllerC(int textAppId) { SetTextApplId(textAppId); }

void JobSpaceControllerC::OnInitController() {
  if (GetDialog(JOB_SPACE_DIALOG)) return;  // callers may run it by hand, take pages away and register it after
  auto dialog = std::make_unique<GUI::TabbedDialogC>();
  for (int mode = InfoT::JM_DataJob; mode <= InfoT::JM_TunnelJob; ++mode) {
    dialog->AddPage(std::make_unique<JobRolePageC>(InfoT::JobModeT(mode)),
                    Text(TextTokenT(TXT_DataJob + unsigned(mode) - InfoT::JM_DataJob)));
  }
  AddDialog(JOB_SPACE_DIALOG, std::move(dialog));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  GUI::ControllerC::OnInitController();
}

void JobSpaceControllerC::OnF1Pressed() {
  auto* dialog = dynamic_cast<GUI::TabbedDialogC*>(GetDialog(JOB_SPACE_DIALOG));
  for (int i = 0; dialog && i < dialog->GetPageCount(); ++i) {
    auto* page = dynamic_cast<JobRolePageC*>(dialog->GetPage(i));
    if (!page || page->Apply()) continue;
    dialog->SetActivePage(i);
    page->SetMessageText(HostText(HOST_ChooseJobFirst));
    return;
  }
  Close(GUI::EC_KEY_CONT);
}
}
