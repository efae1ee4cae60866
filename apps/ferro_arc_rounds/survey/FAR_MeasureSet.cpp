#include "survey/FAR_MeasureSet.h"

#include "FAR_Texts.h"
#include "app/Dependents.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "brannlib/survey/instrument/TBLEx_FirstFace.h"
#include "brannlib/survey/screen/ABLEx_StorePoint.h"
#include "geometry/Mat.h"
#include "gui/Message.h"
#include "job/Measurement.h"
#include "measure/Setup.h"

namespace FAR {
namespace {
using BoxC = GUI::MessageDialogC;
using LineC = GUI::ComboLineCtrlC;
using MeasT = TPI::MeasDataC;
enum { CTL_MeasStart = 1, ID_GivenByApp = 4, RESULT_TotalStation = 80 };
constexpr unsigned APP_MEASURING = 3, TXT_NoTotalStation = 7306;
enum MessageT { MSG_HzZero = 1, MSG_ConfirmExit = 8003, MSG_OutOfTolerance = 8004, MSG_Closure, MSG_AnotherPair };

void AskForFace(int face) { GUI::ShowMessage(BoxC::MT_Warning, 0, Text(M_FAR_FACE, face == 2 ? L"II" : L"I")); }

// Measured by a run of this app. A corner that merely has the id of a target stays where it is.
bool IsOwn(const ODM::DbTechnicalPointC& point) {
  const auto run = point.GetApplication();
  return point.GetCoordinateClass() == SDI::PositionC::CC_Measured && run.IsValid() && run->GetApplType() == FAR_APP_ID;
}

// What the job has of the station in force, or the same with an instrument height that was corrected in this app alone.
ODM::DbTPSInstrumentSetupRefC GetStationWith(float instrumentHeight) {
  const auto inForce = TBL::STP::CurrentRecordsC::GetSetup();
  if (!inForce.IsValid() || inForce->GetSetupData().GetInstrumentHeight() == instrumentHeight) return inForce;
  for (const auto& record : ODM::DbTPSInstrumentSetupExtentC(*inForce->GetDatabase()).Select())
    if (record->GetTime() == inForce->GetTime() && record->GetSetupData().GetInstrumentHeight() == instrumentHeight)
      return record;
  SDI::TPSSetupDataC data = inForce->GetSetupData();
  data.SetInstrumentHeight(instrumentHeight);
  const auto record = inForce->GetDatabase()->Create<ODM::DbTPSInstrumentSetupC>();
  record->SetSetupData(data);
  record->SetTime(inForce->GetTime());
  record->SetStationPoint(inForce->GetStationPoint());
  record->SetBacksightPoint(inForce->GetBacksightPoint());
  record->SetInstrument(inForce->GetInstrument());
  return record;
}
}

MeasureSetController::MeasureSetController(AppModel& model) : m_model(model), m_survey(model.GetSurveyModel()) {
  QTN_ASSERT(ModelHandlerC::SetModel(&m_survey));
  SetSurveyModel(&m_survey);
  SetDistMandatory(false);
  m_onStation.Attach(m_survey.GetSubject());
  QTN_ASSERT(AddGuardController(CTL_MeasStart, CreateMeasStartController(TBL::MSF_Null)));
}

void MeasureSetController::OnInitController() {
  m_page = AddDialog(1, std::make_unique<GUI::StandardDialogC>());
  const auto addHost = [this](int kind) { return GUIEx::AddHostLine(*m_page, kind, &m_survey); };
  addHost(ABL::LINE_POINT_ID)->SetCtrlState(LineC::CS_FocusUnable);
  addHost(ABL::LINE_REFLECTOR_HEIGHT);
  m_lines[0] = GUI::AddOutput(*m_page, LineC::IC_AngleHz, HostText(HOST_HorizontalAngle));
  addHost(ABL::LINE_V);
  QTN_ASSERT(m_page->Group(m_lines[0], addHost(ABL::LINE_SLOPE_DISTANCE)));
  m_lines[1] = GUI::AddOutput(*m_page, LineC::IC_Angle, HostText(HOST_DeltaHz));
  m_lines[2] = GUI::AddOutput(*m_page, LineC::IC_Angle, HostText(HOST_DeltaV));
  m_lines[3] = GUI::AddOutput(*m_page, LineC::IC_Distance, HostText(HOST_DeltaDistance));
  QTN_ASSERT(m_page->Group(m_lines[1], m_lines[3]));
  GetMeasResults()->SetAveraging(false);  // each set stands by itself
  QTN_ASSERT(SetActiveDialog(1, false));
  MeasuringT::OnInitController();
}

void MeasureSetController::OnControllerActivated() {
  MeasuringT::OnControllerActivated();
  m_onDirection.Attach(TPI::Sensor()->GetSubject(TPI::SensorC::SU_Direction));
  m_survey.SetPointIdMode(ID_GivenByApp);
  m_walk.GetCurrent() && m_model.HasMeasures() ? ShowSight() : BeginSet();
}

void MeasureSetController::OnReturned() {
  const TBLEx::SightT* sight = m_walk.GetCurrent();
  if (sight) m_survey.SetPointId(m_model.GetTargets()[sight->Target]->aim.Id, false);  // it may have another one
  if (std::exchange(m_isShownBeneath, false) && sight) m_model.GetTargets()[sight->Target]->aim.Config.Activate();
  MeasuringT::OnReturned();
}

// ---- which sight comes next

void MeasureSetController::BeginSet() {
  std::vector<size_t> order{0};
  const size_t count = m_model.GetTargets().size();
  const bool isBack = m_model.GetFace() == 2;
  for (size_t i = 1; i < count; ++i) order.push_back(isBack ? count - i : i);
  m_walk = TBLEx::SetWalkC(TBLEx::SO_OneFace, order, m_model.GetFace(), true);
  m_needsZero = !isBack;
  ShowSight();
}

void MeasureSetController::ShowSight() {
  const TBLEx::SightT& sight = *m_walk.GetCurrent();
  const Position& target = *m_model.GetTargets()[sight.Target];
  const int set = m_model.GetSetCount() + 1;
  StringC title;
  if (sight.IsClosing)
    title.Format(Text(T_FAR_MEAS_CLOSURE), set);
  else
    title.Format(Text(T_FAR_MEAS_POINT), int(m_walk.GetIndex()) + 1, int(m_model.GetTargets().size()), set);
  m_page->SetTitle(title);
  if (GetMeasState() != TBL::SS_Ready) StopMeas();  // continuous distances would keep the telescope where it is
  SetMeasData(MeasT());                             // the distance was that of another target
  for (size_t i = 1; i < m_lines.size(); ++i) m_lines[i]->SetHidden(target.measures.empty());
  TBLEx::SetTargetT aim = target.aim;
  aim.Hz = m_model.FromCircle(aim.Hz);
  m_isShownBeneath = !IsActive();
  TBLEx::StartSight(*this, aim, sight.Face, TBLEx::SH_Turn);
  UpdateDisplay(GetMeasState());
  ShowReading();
}

void MeasureSetController::GoOn() {
  if (m_walk.Next()) return ShowSight();
  if (m_model.GetSetCount() % 2 == 1 || GUI::Ask(MSG_AnotherPair, Text(M_FAR_ANOTHER_PAIR))) return BeginSet();
  TBLEx::TurnToFace1();
  Close(GUI::EC_KEY_CONT);
}

// ---- readings

Measure MeasureSetController::GetReading() const {
  const MeasT& data = m_survey.GetMeasData();
  Measure m;
  if (data.IsHorizontalAngleValid()) m.Hz = m_model.ToCircle(data.GetHzAngle());
  if (data.IsVerticalAngleValid()) m.Vt = data.GetVAngle();
  if (data.IsSlopeDistValid()) m.Sd = data.GetSlopeDist();
  return m;
}

void MeasureSetController::ShowReading() {
  double hz, v;
  if (!m_page || !m_walk.GetCurrent() || !TPI::Sensor()->GetAngles(hz, v)) return;
  hz = m_model.ToCircle(hz);
  m_lines[0]->GetValueInputCtrl()->SetValue(hz);
  const TBLEx::SightT& sight = *m_walk.GetCurrent();
  Measure difference;
  m_model.Check(sight.Target, {hz, v, GetReading().Sd}, sight.IsClosing, difference);
  const double values[] = {difference.Hz, difference.Vt, difference.Sd};
  for (size_t i = 0; i < 3; ++i) m_lines[i + 1]->GetValueInputCtrl()->SetValue(values[i]);
}

// ---- keys

void MeasureSetController::UpdateDisplay(TBL::SurveyStateT state) {
  m_keys.Layout(state);
  if (MayZero() && state == TBL::SS_Ready)
    SetFunctionKey(GUI::FK5, Text(K_FAR_HZ0), this);
  else
    RemoveFunctionKey(GUI::FK5);
  SetFunctionKey(GUI::SHFK5, Text(K_FAR_ATR_AIM), this);
  RefreshFunctionKeys();
}

bool MeasureSetController::MayZero() const { return m_model.GetFace() == 1 && !m_model.HasMeasures(); }
bool MeasureSetController::IsAllowed() {
  if (m_needsZero) GUI::ShowMessage(BoxC::MT_Warning, MSG_HzZero, Text(M_FAR_REQUIRED_HZ0));
  return !m_needsZero && TBLEx::IsInFace(*this, m_model.GetFace(), [this] { AskForFace(m_model.GetFace()); });
}
bool MeasureSetController::ExecuteAll() {
  if (!IsSightComing() && IsAllowed()) StartMeas({TBL::STEP_Measure, TBL::STEP_NeedDistance2, TBL::STEP_Record});
  return true;
}
bool MeasureSetController::ExecuteStore() {
  // Without an instrument there is only what was measured before; its last angles may be those of another target.
  if (!TPI::Sensor()->IsConnected() && !m_survey.GetMeasData().IsSlopeDistValid())
    GUI::ShowInfo({APP_MEASURING, TXT_NoTotalStation});
  else if (!IsSightComing() && IsAllowed())
    MeasuringT::ExecuteStore();
  return true;
}

// An instrument that aims by itself does so first.
void MeasureSetController::OnF5Pressed() {
  if (!MayZero() || IsSightComing() || IsMeasuring() || !CheckSensor(true)) return;
  m_isZeroing = m_survey.GetMeasConfig().GetATRMode() == MeasT::AM_On;
  if (!m_isZeroing)
    SetZero();
  else if (!StartMeas({TBL::STEP_FineAiming}))
    m_isZeroing = false;
}

void MeasureSetController::SetZero() {
  double hz, v, correction;
  if (!TPI::Sensor()->GetAngles(hz, v)) return;
  if (std::exchange(m_isZeroing, false))
    if (double aimed; TPI::Sensor()->MeasAngleOfAim(aimed, correction)) hz = aimed;
  TPI::SensorC::ConvertToFace(1, hz, v);
  m_model.SetZero(hz);
  m_needsZero = false;
  GUI::ShowInfo(Text(I_FAR_ORIENTATION_DONE));
  UpdateDisplay(GetMeasState());
  ShowReading();
}

void MeasureSetController::OnSHF5Pressed() {
  if (ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_FUNC_ULTRA_FINE_AIM_TOGGLE_ID))
    GUI::ShowInfo(Text(I_FAR_ATR_AIM_CHANGE));
}

// ---- a sight

bool MeasureSetController::Store() {
  if (!m_walk.GetCurrent()) return false;
  const TBLEx::SightT sight = *m_walk.GetCurrent();
  const Measure m = GetReading();
  if (m.IsEmpty()) {
    GUI::ShowHostMessage(MESSAGE_AnglesNotMeasured);
    return false;
  }
  Measure difference;
  const AppModel::CheckT check = m_model.Check(sight.Target, m, sight.IsClosing, difference);
  if (check == AppModel::CK_WrongFace) return AskForFace(sight.Face), false;
  if (!sight.IsClosing && check == AppModel::CK_OutOfTolerance &&
      GUI::Ask(MSG_OutOfTolerance, Text(M_FAR_OUT_OF_TOLERANCE) + L"\n" + FormatDifference(difference) + L"\n" +
                                       Text(M_FAR_REPEAT_MEASUREMENT)))
    return false;
  const MeasT data = m_survey.GetMeasData();
  m_model.CheckStation(*m_model.GetTargets()[sight.Target]);
  if (!StoreInJob()) return false;
  m_survey.SetMeasData(data);
  // Who corrects it in a later set corrects it for the means.
  m_model.GetTargets()[sight.Target]->aim.Config.SetReflectorHeight(data.GetReflectorHeight());
  sight.IsClosing ? TakeClosing(m, check == AppModel::CK_Good, difference) : TakeSight(m);
  return true;
}

bool MeasureSetController::StoreInJob() {
  if (!m_run.IsValid()) {
    SDI::VersionC version;
    QTN_ASSERT(ABL::AppConfigModelC::ReadAppVersion(FAR_APP_ID, version));
    m_run = CreateApplication(L"FerroArcRounds", ODM::DbApplicationC::AK_TPS, FAR_APP_ID, int(version.GetNumber()));
    if (!m_run.IsValid()) return false;  // the user has read why
  }
  GetMeasResults()->SetApplication(m_run);
  GetMeasResults()->SetRlxOutput(m_model.RecDevice == AppModel::RD_Memory);  // else the lines of the sets go there
  ABLEx::StoreStepsT steps;
  steps.ResultKind = RESULT_TotalStation;
  steps.Prepared = [this](ABL::MeasResultsC& results) {
    results.SetHasStation(m_model.HasPlace());
    auto known = ABL::GetMeasJob()->FindTechnicalPoint(m_survey.GetPointId(), SDI::PositionC::CCF_All);
    if (known.IsValid() && known->GetPosition().GetNumOfDimensions() == 1) known = ODM::FindMeasured(known);
    GMP::Point3DC place;
    const bool hasPlace = ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(known, place, false);
    if (m_model.HasPlace() && (!hasPlace || IsOwn(*known))) return true;
    SDI::PositionC position = m_survey.GetPosition();  // from an unknown place, or to a point of others
    position.SetCoordinateClass(SDI::PositionC::CC_Null);
    m_survey.SetPosition(position);
    return true;
  };
  steps.Write = [this](ABL::MeasResultsC& results) {
    m_model.GetTargets()[m_walk.GetCurrent()->Target]->stored = results.GetMeasRef()->GetResultTechPoint();
    if (m_model.HasPlace())
      results.GetMeasRef()->SetInstrumentSetup(GetStationWith(m_survey.GetSetup().GetInstrumentHeight()));
    return true;
  };
  SetUnattended(true);  // the same id again and again is what this app is for
  const bool isStored = TBLEx::StorePoint(*this, steps);
  SetUnattended(false);
  if (isStored) m_storedHeight = m_survey.GetSetup().GetInstrumentHeight();
  return isStored;
}

// The tripod stays where it is for all sets: a height that is typed anew was wrong before, too, as in the means.
void MeasureSetController::CorrectInstrumentHeight() {
  const float height = m_survey.GetSetup().GetInstrumentHeight();
  if (!m_run.IsValid() || !m_model.HasPlace() || m_storedHeight == height) return;
  ODM::DbDatabaseC* job = m_run->GetDatabase();
  const bool isCorrected = ABL::CorrectPoints(job, [&] {
    const auto station = GetStationWith(height);  // has the time of the one in force, whatever its height
    for (const auto& sight : ODM::DbTPSMeasurementExtentC(*job).Select()) {
      const auto former = sight->GetInstrumentSetup();
      if (sight->GetApplication() != m_run || !former.IsValid() || former->GetTime() != station->GetTime()) continue;
      const double rise = double(height) - double(former->GetSetupData().GetInstrumentHeight());
      sight->SetInstrumentSetup(station);
      const auto point = sight->GetResultTechPoint();
      SDI::PositionC place = point.IsValid() ? point->GetPosition() : SDI::PositionC();
      if (place.GetNumOfDimensions() < 3) continue;
      SDI::TPSMeasDataC data = sight->GetMeasData();
      data.SetHeightDiff(data.GetHeightDiff() + rise);
      sight->SetMeasData(data);
      place.SetCoordinates({place.GetOrd1(), place.GetOrd2(), place.GetOrd3() + rise});
      ABL::MovePoint(point, place);
    }
    return true;
  });
  if (isCorrected) m_storedHeight = height;  // else the user has read why
}

void MeasureSetController::TakeSight(const Measure& m) {
  const size_t index = m_walk.GetCurrent()->Target;
  Position& target = *m_model.GetTargets()[index];
  const bool isFirst = target.measures.empty();
  m_model.Take(index, m, m_survey.GetMeasData());
  m_isStored = true;
  if (!isFirst) return;
  const StringC id = target.aim.Id;
  target.aim = TBLEx::TakeTarget(*this);
  target.aim.Id = id;
  target.aim.Hz = m_model.ToCircle(target.aim.Hz);
  m_model.AddResectionTarget(target);
}

// A file that cannot be written leaves the set open: the same question comes again.
void MeasureSetController::TakeClosing(const Measure& m, bool isGood, const Measure& difference) {
  const MeasT data = m_survey.GetMeasData();
  for (;;) {
    BoxC box;
    box.SetType(isGood ? BoxC::MT_Info : BoxC::MT_Error, MSG_Closure);
    box.SetText(Text(isGood ? M_FAR_CLOSURE_IN : M_FAR_CLOSURE_OUT) + L"\n" + FormatDifference(difference) + L"\n" +
                Text(M_FAR_REMEAS_CLOSURE) + L"\n" + Text(M_FAR_REMEAS_STORE_SET));
    box.SetFunctionKey(GUI::FK3, HostText(HOST_Repeat), nullptr);
    box.SetFunctionKey(GUI::FK4, Text(K_FAR_REMEAS), nullptr);
    box.SetFunctionKey(GUI::FK6, HostText(HOST_Store), nullptr);
    const int answer = box.DoModal();
    if (answer == GUI::FK4) {
      m_model.DropSet();
      m_walk = TBLEx::SetWalkC(TBLEx::SO_OneFace);
    } else if (answer == GUI::FK6) {
      if (!m_model.CloseSet(m, data)) continue;
      m_isStored = true;
    }
    return;
  }
}

void MeasureSetController::OnTargetPointMeasFinished(int result) {
  MeasuringT::OnTargetPointMeasFinished(result);
  if (m_isZeroing)
    result == TBL::MR_Ok ? SetZero() : void(m_isZeroing = false);
  else if (!m_walk.GetCurrent())
    BeginSet();
  else if (std::exchange(m_isStored, false))
    GoOn();
}

bool MeasureSetController::ConfirmClose(bool esc) {
  return MeasuringT::ConfirmClose(esc) &&
         (!esc || !m_model.HasMeasures() || GUI::Ask(MSG_ConfirmExit, Text(M_FAR_CONFIRM_EXIT)));
}
}
