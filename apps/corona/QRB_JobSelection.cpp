#include "QRB_JobSelection.h"

#include "QRB_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/HostNumbers.h"
#include "app/Jobs.h"
#include "base/Cpi.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"
#include "job/CoordSystem.h"

namespace QRB {
namespace {
constexpr int DLG_JobSelection = 1, CTL_Config = 1, ARCHIVE_CoordSystem = 2;
enum MessageT { MSG_JobInUse = 8002, MSG_JobInvalid, MSG_CoordSystem = 8006 };
using BoxT = GUI::MessageDialogC;

bool IsOnlyRunningApplication() { return GUI::AppMgntC::Instance()->GetCount() < 2; }

template <class VisitT>
void ForEachCoordSystem(VisitT visit) {
  ODM::DbDatabaseC* store = ABL::AppSystemInfoC::Instance()->GetCoordSystemStore();
  if (!store) return;
  for (const auto& system : ODM::DbTransformationSetExtentC(*store).Select()) visit(system);
}

class JobSelectionDlgC : public GUI::StandardDialogC {
 public:
  explicit JobSelectionDlgC(CoronaModelC* model) : m_model(model) {
    SetTitle(L"Job selection");
    m_job = GUIEx::AddHostLine(*this, ABL::LINE_MEASURING_JOB);
    m_job->SetId(1);
    m_job->SetCaption(HostText(HOST_Job));
    m_system = AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_ComboBox));
    m_system->SetId(2);
    m_system->SetCaption(Text(P_QRB_DEF_COORD_SYSTEM));
    for (auto* line : {m_job, m_system}) {
      if (!IsOnlyRunningApplication()) line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
      m_lineEvents.Attach(line->GetSubject());
    }
  }
  void RefreshControls() override {
    StandardDialogC::RefreshControls();
    GUI::ComboBoxCtrlC& box = *m_system->GetComboBoxInputCtrl();
    const StringC ofJob = ABL::AppSystemInfoC::Instance()->GetCoordSystemName();
    const bool isDefault = IsOnlyRunningApplication() && (m_isSystemChosen || ofJob.IsEmpty());
    box.RemoveAllItems();
    int id = 0;
    ForEachCoordSystem([&](const ODM::DbTransformationSetRefC& system) { box.AddItem(system->GetName(), ++id); });
    if (!box.SetSelectedStr(isDefault ? m_model->GetDefaultCoordSystem() : ofJob)) box.SetSelectedId(-1);
  }
  bool ActivateSelectedJob() {
    auto* jobs = dynamic_cast<ABL::JobComboBoxC*>(m_job->GetInputCtrl());
    return QTN_ASSERT(jobs) && ABL::JobComboBoxC::ActivateJob(jobs->GetSelectedDbInfo(), jobs->GetSelectedDevice());
  }
  bool TakeSystemChoice() { return std::exchange(m_isSystemChosen, false); }  // not the one of last time

 private:
  void OnLineChanged(int event, int id) {
    const bool isChanged = event == GUI::CE_SelectionChanged;
    if (id == 2 && (isChanged || event == GUI::CE_SelectionTaken)) {
      m_isSystemChosen = true;
      m_model->SetDefaultCoordSystem(m_system->GetComboBoxInputCtrl()->GetSelectedStr());
    } else if (isChanged) {
      m_isSystemChosen = false;  // that was for the other job
      ActivateSelectedJob();
      RefreshControls();
    }
  }

  Ptr<CoronaModelC> m_model;
  GUI::ComboLineCtrlC *m_job, *m_system;
  bool m_isSystemChosen = false;
  OBS::ObserverC m_lineEvents{this, &JobSelectionDlgC::OnLineChanged};
};
}

JobSelectionControllerC::JobSelectionControllerC(CoronaModelC* model) : m_model(model) {
  LoadDefaultCoordSystem();
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this);
  QTN_ASSERT(AddDialog(DLG_JobSelection, std::make_unique<JobSelectionDlgC>(model)));
}
JobSelectionControllerC::~JobSelectionControllerC() = default;

void JobSelectionControllerC::OnControllerActivated() {
  QTN_ASSERT(SetActiveDialog(DLG_JobSelection));
  ControllerC::OnControllerActivated();
}

void JobSelectionControllerC::LoadDefaultCoordSystem() {
  CPI::ConfigSetArchiveC archive(QRB_APP_ID, ARCHIVE_CoordSystem);
  unsigned long version = 0;
  StringC name;
  if (archive.Open() && archive.GetVersionNumber(&version) && version == 1 && archive.Read(name))
    m_model->SetDefaultCoordSystem(name);
}
bool JobSelectionControllerC::StoreDefaultCoordSystem() const {
  CPI::ConfigSetArchiveC archive(QRB_APP_ID, ARCHIVE_CoordSystem);
  return archive.SetVersionNumber(1) && archive.Write(m_model->GetDefaultCoordSystem()) && archive.Store();
}

void JobSelectionControllerC::OnF1Pressed() {
  auto* dialog = dynamic_cast<JobSelectionDlgC*>(GetDialog(DLG_JobSelection));
  const bool alone = IsOnlyRunningApplication();
  if (!dialog->ActivateSelectedJob()) {
    GUI::ShowMessage(
        BoxT::MT_Error, alone ? MSG_JobInvalid : MSG_JobInUse,
        alone ? Text(M_QRB_WORKING_JOB_INVALID) : L"Working job can not be opened due to other running applications");
    return;
  }
  const StringC& system = m_model->GetDefaultCoordSystem();
  const bool hasSystem = !ABL::AppSystemInfoC::Instance()->GetCoordSystemName().IsEmpty();
  if (alone && !system.IsEmpty() && (dialog->TakeSystemChoice() || !hasSystem)) {
    if (!SetJobCoordSystem(system)) return;
    QTN_ASSERT(StoreDefaultCoordSystem());
  }
  Close(GUI::EC_KEY_CONT);
}

void JobSelectionControllerC::OnSHF1Pressed() {
  QTN_ASSERT(Run(CTL_Config, [this] { return std::make_unique<ConfigControllerC>(&m_model->GetConfigModel()); }));
}
void JobSelectionControllerC::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
}

bool JobSelectionControllerC::SetJobCoordSystem(const StringC& name) const {
  ODM::DbTransformationSetRefC found;
  ForEachCoordSystem([&](const ODM::DbTransformationSetRefC& system) {
    if (found.IsNull() && system->GetName() == name) found = system;
  });
  if (!found.IsNull() && ABL::AppSystemInfoC::Instance()->SetCoordSystem(found)) return true;
  GUI::ShowMessage(BoxT::MT_Warning, MSG_CoordSystem, QRB_APP_ID, M_QRB_DEFAULT_COORD_SYSTEM_MISSING, BoxT::MBR_Ok, -1,
                   name);
  if (found.IsNull()) {  // it was deleted: without another choice the job keeps its own
    m_model->SetDefaultCoordSystem({});
    QTN_ASSERT(StoreDefaultCoordSystem());
  }
  return false;
}
}
