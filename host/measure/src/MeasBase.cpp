#include "MeasBase.h"

#include "AtLoad.h"
#include "Scene.h"
#include "Texts.h"
#include "app/AppSystemInfo.h"
#include "app/CoveredApps.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "app/SystemState.h"
#include "base/HostTexts.h"
#include "gui/AppMgnt.h"
#include "job/Transaction.h"

namespace ABL {
namespace {
std::vector<MeasBaseC*>& Bases() {
  static auto* bases = new std::vector<MeasBaseC*>;
  return *bases;
}
MeasBaseC::HandoverS& Handover() { return TheOnly<MeasBaseC::HandoverS>(); }
}

namespace {
[[maybe_unused]] const bool s_holds = AtLoad([] {
  AddJobHold([] { return std::ranges::any_of(Bases(), [](const MeasBaseC* base) { return base->HoldsJob(); }); });
});
}

MeasBaseC::~MeasBaseC() { std::erase(Bases(), this); }
MeasBaseC* MeasBaseC::GetTop() { return Bases().empty() ? nullptr : Bases().back(); }
void MeasBaseC::TakeIfThere(SystemStateC::MeasSysT system) {
  const bool isThere = system == SystemStateC::MS_Tps ? SIM::Scene().hasTps : SIM::Scene().hasReceiver;
  SystemStateC& state = *SystemStateC::Instance();
  if (!GetTop() && isThere && !state.Query(system)) state.TakeOneThatIsThere();
}

void MeasBaseC::Enter() {
  MeasBaseC* former = GetTop();
  if (former == this) return;
  if (former) former->LeaveInstrument();
  std::erase(Bases(), this);
  Bases().push_back(this);
  TakeOver();
  m_onJob.Attach(AppSystemInfoC::Instance()->GetSubject());
  m_onAppClosed.Attach(GUI::AppMgntC::Instance()->GetAppClosedSubject());
  m_onPower.Attach(TPI::Sensor()->GetSubject(TPI::SensorC::SU_Power));
  if (const ODM::DbDatabaseC* job = GetMeasJob()) m_job = job->GetInfo();
  m_app = GUI::AppMgntC::Instance()->GetActiveApp();
  if (m_app) m_onUncovered.Attach(m_app->GetSubject());
  SurveyModelC::GetActiveSubject().Notify(0, 0);
}

void MeasBaseC::Leave() {
  const bool top = IsTop();
  std::erase(Bases(), this);
  m_onJob.Detach();
  m_onAppClosed.Detach();
  m_onUncovered.Detach();
  m_onPower.Detach();
  if (!top) return;
  if (MeasBaseC* next = GetTop()) {
    next->TakeInstrument();
    next->TakeJob();
  }
  SurveyModelC::GetActiveSubject().Notify(0, 0);
}

IdGeneratorC* MeasBaseC::GetIdGenerator() {
  if (!m_generator) m_generator = std::make_unique<IdGeneratorC>(IdGeneratorC::GK_Measured, GetModelOfBase());
  return m_generator.get();
}

void MeasBaseC::RenewPointId() {
  const SurveyModelC* model = GetModelOfBase();
  if (model && !model->GetPointId().IsEmpty()) GetIdGenerator()->Renew();
}

void MeasBaseC::TakeJob() {
  RenewPointId();
  const ODM::DbDatabaseC* job = GetMeasJob();
  const ODM::DbDatabaseInfoC now = job ? job->GetInfo() : ODM::DbDatabaseInfoC();
  if (std::exchange(m_job, now) == now) return;
  if (SurveyModelC* model = GetModelOfBase()) model->SetQuickCode({});  // pages show the code of this job
}

bool MeasBaseC::IsInFront() const { return GUI::AppMgntC::Instance()->GetActiveApp() == m_app; }

// In front of the app the user may only look into another job.
void MeasBaseC::OnJob(int role, int before) {
  if (role == AppSystemInfoC::JM_MeasJob && !before && IsInFront()) TakeJob();
}

void MeasBaseC::OnAppClosed(int, int) {
  if (IsTop()) RenewPointId();
}

// The app in front may have measured with the other instrument.
void MeasBaseC::OnUncovered(int, int) {
  if (!IsTop()) return;
  SystemStateC::Instance()->GoBackTo(GetSystemOfBase());
  TakeJob();
  CheckStation();
}

bool MeasBaseC::IsPointIdMissing(SurveyModelC* model) {
  if (!model || !model->GetPointId().IsEmpty()) return false;
  model->HandleEmptyPointId();
  return true;
}

SystemStateC::MeasSysT MeasBaseC::GetOtherSystem() const {
  return GetSystemOfBase() == SystemStateC::MS_Tps ? SystemStateC::MS_Gps : SystemStateC::MS_Tps;
}

void MeasBaseC::OfferKeysOfReady(GUI::ControllerC& controller, GUI::FunctionKeyI* owner,
                                 const MeasSysControllerI& survey) const {
  const SurveyModelC* model = GetModelOfBase();
  if (!model) return;
  if (const int mode = model->GetPointIdMode(); mode != PointIdModelC::PI_ByCaller)
    controller.SetFunctionKey(GUI::SHFK5,
                              Text(mode == PointIdModelC::PI_Individual ? HOST_RunningId : HOST_IndividualId), owner);
  const bool toTps = GetOtherSystem() == SystemStateC::MS_Tps;
  const bool isOtherThere = toTps ? SIM::Scene().hasTps : SIM::Scene().hasReceiver;
  if (isOtherThere && survey.IsMeasSysChangeOffered())
    controller.SetFunctionKey(GUI::SHFK2, Text(toTps ? T_ToTotalStation : T_ToGnss), owner);
}

void MeasBaseC::CloseAfterOnePoint(GUI::ControllerC* screen) const {
  const SurveyModelC* model = GetModelOfBase();
  if (!screen || !model || !(model->GetOptions() & SO_OnePoint)) return;
  if (!screen->GetActiveController()) screen->Close(GUI::EC_KEY_CONT);  // else a mean out of limits is shown
}

void MeasBaseC::ChangeSystem(GUI::ControllerC* controller) {
  if (!SystemStateC::Instance()->SetMeasSys(GetOtherSystem()) || !controller) return;
  SurveyModelC* model = GetModelOfBase();
  HandOver({model, model && model->m_idByUser ? model->GetPointId() : StringC()}, *controller);
}

MeasBaseC::HandoverS MeasBaseC::TakeHandover() { return std::exchange(Handover(), {}); }
void MeasBaseC::HandOver(HandoverS from, GUI::ControllerC& closed) {
  Handover() = std::move(from);
  closed.Close(GUI::EC_KEY_CONT);
  BSS::EventQueueC::Ui().Post([] { Handover() = {}; });
}

void MeasBaseC::TakeOver() {
  const HandoverS from = TakeHandover();
  SurveyModelC* model = GetModelOfBase();
  if (!from.model || !model || model == from.model.p) return;
  model->m_code = from.model->m_code;
  model->SetQuickCode({});  // pages show it
  for (int i = 0; i < int(from.model->m_notes.size()); ++i) model->SetAnnotation(i, from.model->m_notes[i]);
  if (from.typedId.IsEmpty() || model->GetPointIdMode() == PointIdModelC::PI_ByCaller) return;
  model->SetPointIdMode(from.model->GetPointIdMode());
  model->SetPointId(from.typedId);
  from.model->SetPointIdMode(PointIdModelC::PI_Running);  // it goes on behind the ids that are used by then
  from.model->SetPointId({}, false);
}

ODM::DbApplicationRefC CreateApplicationRecord(const StringC& name, int kind, int appId, int version) {
  ODM::DbDatabaseC* job = GetMeasJob();
  if (!job) return {};
  ODM::DbTransactionC guard(job);
  try {
    guard.Begin();
    ODM::DbApplicationC record(name.c_str(), kind, uint32_t(appId), uint32_t(version));
    const double now = BSS::ClockC::Instance().Now();
    record.SetTime(now);
    record.SetModificationTime(now);
    const auto ref = job->Add(record);
    guard.Commit();
    return ref;
  } catch (const ODM::DbErrorC& error) {
    guard.HandleError(error);
    return {};
  }
}

std::unique_ptr<GUI::ControllerC> CreatePointEditor(SurveyModelC* model) {
  return ControllerFactoryContainerC::Instance()->Create(CTL_AVERAGE, model);
}
}
