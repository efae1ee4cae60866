#include "setup/MIG_SetupSurvey.h"

#include "MIG_Texts.h"
#include "app/HostNumbers.h"
#include "base/Clock.h"
#include "base/Cpi.h"
#include "base/HostTexts.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "brannlib/survey/instrument/TBLEx_FirstFace.h"
#include "config/MIG_InFront.h"
#include "geometry/Mat.h"
#include "gui/StandardDialog.h"
#include "gui/TabbedDialog.h"
#include "gui/ValueText.h"
#include "map/MapCtrl.h"
#include "measure/IdGenerator.h"
#include "model/MIG_Messages.h"
#include "setup/MIG_SetupPages.h"
#include "setup/MIG_SetupWriter.h"

namespace MIG {
namespace {
using BoxC = GUI::MessageDialogC;
using LineC = GUI::ComboLineCtrlC;
using MeasT = TPI::MeasDataC;
enum { CTL_MeasStart = 1, CTL_Tolerance = 2, CTL_Results = 3, CTL_Grade = 4 };
enum { ID_GivenByApp = 4, BACKSIGHT = 0, FIRST_FORESIGHT = 1 };

// What the instrument's camera sees, to find pegs with.
std::unique_ptr<GSV::GeospatialViewDialogC> MakeCameraPage() {
  auto page = std::make_unique<GSV::GeospatialViewDialogC>();
  page->GetGsvCtrl()->AddView(GSV::GSV_Camera, true);
  page->GetSelection()->SetSelectableTypes({});
  return page;
}

// Setups for grades and offsets leave a direction under the id of the next peg, which no list shows.
bool IsFree(ODM::DbDatabaseC& job, const StringC& id) {
  const auto named = job.FindPoint(id);
  if (named.IsNull()) return true;
  for (const auto& point : named->GetTechnicalPoints().Select())
    if (point->GetPosition().GetNumOfDimensions() > 0) return false;
  return true;
}
}

// Which peg is sighted, and what the instrument reads.
class SurveyDialogC : public GUI::StandardDialogC {
 public:
  SurveyDialogC(TBL::SurveyModelC& survey, const ConfigModelC& config, bool withCounters) {
    m_id = GUIEx::AddHostLine(*this, ABL::LINE_POINT_ID, &survey);
    m_height = AddCtrl(std::make_unique<MiningReflectorHeightCtrlC>(survey, config));
    QTN_ASSERT(Group(m_id, m_height));
    if (withCounters) {
      m_set = GUI::AddOutput(*this, LineC::IC_String, Text(P_MIG_SET));
      m_peg = GUI::AddOutput(*this, LineC::IC_String, Text(P_MIG_POINT_COUNT));
    }
    m_face = GUI::AddOutput(*this, LineC::IC_String, Text(P_MIG_MEASURING_IN_FACE));
    if (m_set) QTN_ASSERT(Group(m_set, m_face));
    m_hz = GUI::AddOutput(*this, LineC::IC_AngleHz, HostText(HOST_HorizontalAngle));
    GUIEx::AddHostLine(*this, ABL::LINE_V, &survey);
    QTN_ASSERT(Group(m_hz, GUIEx::AddHostLine(*this, ABL::LINE_SLOPE_DISTANCE, &survey)));
    m_onDirection.Attach(TPI::Sensor()->GetSubject(TPI::SensorC::SU_Direction));
  }

  void ShowSight(const TBLEx::SightT& sight, size_t pegs, size_t set, size_t sets, bool isFirst, bool mayChangeHeight) {
    const auto count = [](LineC* line, size_t n, size_t all) {
      if (line) line->GetStringInputCtrl()->SetString(Text(L_MIG_COUNT, int(n) + 1, int(all)));
    };
    count(m_set, set, sets);
    count(m_peg, sight.Target, pegs);
    m_face->GetStringInputCtrl()->SetString(Text(sight.Face == 2 ? V_MIG_FACE2 : V_MIG_FACE1));
    m_id->SetCtrlState(isFirst ? LineC::CS_ReadWrite : LineC::CS_FocusUnable);
    m_height->SetCtrlState(mayChangeHeight ? LineC::CS_ReadWrite : LineC::CS_FocusUnable);
    if (isFirst) m_id->SetFocus();
    ShowDirection(0, 0);
  }
  void SetCorrection(double correction) {
    m_correction = correction;
    ShowDirection(0, 0);
  }
  void Turn(double angle) { SetCorrection(m_correction + angle); }
  void FocusId() { m_id->SetFocus(); }

 private:
  void ShowDirection(int, int) {
    double hz = GMP::NaN(), v;
    if (TPI::Sensor()->GetAngles(hz, v)) hz += m_correction;
    m_hz->GetValueInputCtrl()->SetValue(hz);
  }
  LineC *m_id, *m_height, *m_set = nullptr, *m_peg = nullptr, *m_face, *m_hz;
  double m_correction = 0;
  OBS::ObserverC m_onDirection{this, &SurveyDialogC::ShowDirection};
};

SetupSurveyControllerC::SetupSurveyControllerC(ModelC& model, const UserRestrictModelC& allowed)
    : m_model(model), m_allowed(allowed) {
  QTN_ASSERT(ModelHandlerC::SetModel(m_survey.p));
  SetSurveyModel(m_survey);
  QTN_ASSERT(AddGuardController(CTL_MeasStart, CreateMeasStartController(TBL::MSF_Null)));
  AddActivateListener(std::make_unique<WhileInFrontC>([this] { PutStationInForce(); }, [this] { GiveStationBack(); }));
}

void SetupSurveyControllerC::OnInitController() {
  GUI::TabbedDialogC& pages = *GetTabbedDialog();
  m_page = pages.AddPage(std::make_unique<SurveyDialogC>(*m_survey, m_model.GetConfig(), HasTwoFaces()),
                         HostText(HOST_Measure));
  if (CPI::Sensor()->HasFeature(CPI::FEATURE_OverviewCamera)) pages.AddPage(MakeCameraPage(), HostText(HOST_Camera));
  m_survey->SetPointIdMode(ID_GivenByApp);
  MeasuringT::OnInitController();
}

void SetupSurveyControllerC::OnControllerActivated() {
  TPI::MeasConfigC config;
  if (config.Get() && config.GetEDMKind() != MeasT::EK_IR)
    QTN_ASSERT(config.SetEDMKind(MeasT::EK_IR) && config.Activate());
  m_model.GetSetup().SetBeingMeasured(true);
  PutStationInForce();
  MeasuringT::OnControllerActivated();
  m_sets = m_model.GetWorkflow() == WF_PegSurvey ? size_t(m_model.GetConfig().GetCurrentProfile().NumberOfSets) : 1;
  m_traverse = {};
  for (size_t i = 0; i <= FIRST_FORESIGHT; ++i) {
    TraversePegC peg;
    peg.Aim.Config = m_survey->GetMeasConfig();
    peg.Sets.resize(m_sets);
    m_traverse.Pegs.push_back(peg);
  }
  TakePegs();
  BeginSet(0);
}

void SetupSurveyControllerC::TakePegs() {
  const SetupT& setup = m_model.GetSetup().GetInput();
  TraversePegC& backsight = m_traverse.Pegs[BACKSIGHT];
  const double before = m_expected.Azimuth;
  GetExpectedSight(setup.SetupPeg, setup.BacksightPeg, m_expected);
  if (backsight.IsMeasured()) m_page->Turn(m_expected.Azimuth - before);
  backsight.Aim.Id = setup.BacksightPeg.PointId;
  if (const TBLEx::SightT* sight = m_walk.GetCurrent(); sight && sight->Target == BACKSIGHT)
    m_survey->SetPointId(backsight.Aim.Id, false);
}

// Heights and reductions are those of the place below the peg. The circle stays as it is until all is measured.
void SetupSurveyControllerC::PutStationInForce() {
  if (m_station) return;
  m_station.emplace();
  const SetupT& setup = m_model.GetSetup().GetInput();
  TPI::InstrumentSetupC station;
  station.Get();
  station.SetStationId(setup.SetupPeg.PointId);
  station.SetStationPosition(GMP::ToPosition(setup.SetupPeg.GetPosition()));
  station.SetInstrumentHeight(float(setup.InstrumentHeight));
  station.Activate();
}

// A sight that goes on under another app would count from that one's station, and put this one in force there.
void SetupSurveyControllerC::GiveStationBack() {
  m_isStopped = m_walk.GetCurrent() && IsMeasuring();
  if (m_isStopped) StopMeas();
  m_station.reset();
}
void SetupSurveyControllerC::OnReturned() {
  MeasuringT::OnReturned();
  TakePegs();
  if (m_station) {  // its peg may lie elsewhere now
    m_station.reset();
    PutStationInForce();
  }
  if (std::exchange(m_isStopped, false)) ShowSight(true);
}
void SetupSurveyControllerC::OnControllerClosed(int result) {
  m_model.GetSetup().SetBeingMeasured(false);
  MeasuringT::OnControllerClosed(result);
  if (result == GUI::EC_KEY_CONT) TBLEx::TurnToFace1();  // the slope is marked next
}

// ---- which sight comes next

bool SetupSurveyControllerC::HasTwoFaces() const { return m_model.GetWorkflow() != WF_GradesAndOffsets; }

bool SetupSurveyControllerC::IsFirstSight(const TBLEx::SightT& sight) const {
  return m_set == 0 && sight.Face == 1 && sight.Target != BACKSIGHT;
}

void SetupSurveyControllerC::PlanSights(size_t done) {
  std::vector<size_t> pegs(m_traverse.Pegs.size());
  std::iota(pegs.begin(), pegs.end(), size_t(0));
  m_walk =
      TBLEx::SetWalkC(HasTwoFaces() ? m_model.GetConfig().GetCurrentProfile().GetOrder() : TBLEx::SO_OneFace, pegs);
  for (size_t i = 0; i < done; ++i) m_walk.Next();
}

void SetupSurveyControllerC::BeginSet(size_t set) {
  m_set = set;
  PlanSights(0);
  if (HasTwoFaces()) {
    GUI::ShowMessage(BoxC::MT_Info, MSG_Mining, Text(M_MIG_SET_INFO, int(set) + 1, int(m_sets)));
  }
  ShowSight();
}

StringC SetupSurveyControllerC::GetNextId() const {
  const StringC& setupPeg = m_model.GetSetup().GetInput().SetupPeg.PointId;  // taken, also when it was deleted
  StringC id = m_traverse.Pegs.size() > 2 ? m_traverse.Pegs[m_traverse.Pegs.size() - 2].Aim.Id : setupPeg;
  const auto isTaken = [&] {
    return id == setupPeg || !IsFree(*m_model.GetJob(), id) ||
           std::any_of(m_traverse.Pegs.begin(), m_traverse.Pegs.end(),
                       [&](const TraversePegC& peg) { return peg.Aim.Id == id; });
  };
  while (isTaken())
    if (StringC next; ABL::IdGeneratorC::Increment(id, next))
      id = next;
    else
      return {};
  return id;
}

void SetupSurveyControllerC::ShowSight(bool again) {
  const TBLEx::SightT sight = *m_walk.GetCurrent();
  TraversePegC& peg = m_traverse.Pegs[sight.Target];
  const bool isFirst = IsFirstSight(sight);
  PutStationInForce();
  GetTabbedDialog()->SetTitle(Text(sight.Target == BACKSIGHT ? T_MIG_MEASURE_BACK_POINT : T_MIG_MEASURE_FORE_POINT));
  if (peg.Aim.Id.IsEmpty()) peg.Aim.Id = GetNextId();
  if (isFirst) {
    const double standard = m_model.GetSetup().GetInput().GetBacksightGrade();
    m_grade->Reset(false);
    SetGrade(peg.IsGradeEntered ? peg.GradeAngle : standard, peg.GradeShift);
  }
  SetDistMandatory(HasTwoFaces() || sight.Target == BACKSIGHT);
  if (GetMeasState() != TBL::SS_Ready) StopMeas();  // continuous distances would keep the telescope where it is
  SetMeasData(MeasT());                             // the distance was that of another target
  m_survey->SetPointId(peg.Aim.Id, false);
  m_page->ShowSight(sight, m_traverse.Pegs.size(), m_set, m_sets, isFirst, m_set == 0 && sight.Face == 1);
  UpdateDisplay(GetMeasState());

  if (!TPI::Sensor()->IsConnected()) return;  // nothing turns, and the measurements stay
  TBLEx::SetTargetT aim = peg.Aim;
  const bool isKnown = !std::isnan(aim.Hz);
  if (!isKnown) aim.Config = m_survey->GetMeasConfig();
  const bool measuresItself = !again && isKnown && aim.Config.GetATRMode() == MeasT::AM_On;
  TBLEx::StartSight(*this, aim, sight.Face, measuresItself ? TBLEx::SH_Measure : TBLEx::SH_Turn);
}

bool SetupSurveyControllerC::WantsAnotherForesight(const TBLEx::SightT& sight) const {
  const bool isLast = sight.Target + 1 == m_traverse.Pegs.size();
  const int face = m_model.GetConfig().GetCurrentProfile().GetOrder() == TBLEx::SO_TargetByTarget ? 2 : 1;
  return HasTwoFaces() && m_set == 0 && sight.Target != BACKSIGHT && isLast && sight.Face == face &&
         GUI::Ask(MSG_Mining, Text(M_MIG_MEASURE_NEW_FOREPOINT_CONFIRMATION));
}

void SetupSurveyControllerC::GoOn() {
  const TBLEx::SightT sight = *m_walk.GetCurrent();
  if (WantsAnotherForesight(sight)) {
    TraversePegC peg;
    peg.Sets.resize(m_sets);
    m_traverse.Pegs.push_back(peg);
    QTN_ASSERT(m_walk.Append(m_traverse.Pegs.size() - 1));
  }
  m_walk.Next() ? ShowSight() : Finish();
}

bool SetupSurveyControllerC::StepBack() {
  if (!m_walk.Back()) {
    if (m_set == 0) return false;
    --m_set;
    PlanSights(0);
    PlanSights(m_walk.GetSights().size() - 1);
  }
  const TBLEx::SightT sight = *m_walk.GetCurrent();
  TraversePointC& point = m_traverse.Pegs[sight.Target].Sets[m_set];
  point.Faces[size_t(sight.Face) - 1].reset();
  point.Mean.reset();
  point.Differences = NO_DIFFERENCES;
  point.Exceeded = 0;
  // A further foresight that was planned behind it is asked for again.
  const size_t done = m_walk.GetIndex();
  while (m_traverse.Pegs.size() > std::max<size_t>(sight.Target, FIRST_FORESIGHT) + 1 &&
         !m_traverse.Pegs.back().IsMeasured())
    m_traverse.Pegs.pop_back();
  PlanSights(done);
  ShowSight(true);
  return true;
}

// ---- keys

void SetupSurveyControllerC::UpdateDisplay(TBL::SurveyStateT state) {
  m_keys.Layout(state);
  const TBLEx::SightT* sight = m_walk.GetCurrent();
  if (m_page && sight && HasTwoFaces() && IsFirstSight(*sight))
    SetFunctionKey(GUI::FK5, Text(K_MIG_GRADES), this);
  else
    RemoveFunctionKey(GUI::FK5);
  if (sight && !HasTwoFaces() && sight->Target != BACKSIGHT && state == TBL::SS_Ready)  // its direction is enough
    for (const int key : {GUI::FK1, GUI::FK2}) RemoveFunctionKey(key);
  RefreshFunctionKeys();
}

void SetupSurveyControllerC::OnF5Pressed() {
  const TBLEx::SightT* sight = m_walk.GetCurrent();
  if (!sight || !HasTwoFaces() || !IsFirstSight(*sight) || IsSightComing() || IsMeasuring()) return;
  m_formerGrade = {m_grade->GetSignedGrade(), m_grade->GetShift()};
  QTN_ASSERT(Run(CTL_Grade, [this] {
    return MakeGradeDefineController(m_grade, m_model.GetSetup().GetInput().GetBacksightGrade());
  }));
}

void SetupSurveyControllerC::SetGrade(double angle, double shift) {
  m_grade->SetDefinedGrade(angle, true);
  m_grade->SetItemVal(GradeModelC::MI_DefGradeHgtShf, shift);
}
void SetupSurveyControllerC::TakeGrade(TraversePegC& peg) const {
  peg.GradeAngle = m_grade->GetSignedGrade();
  peg.GradeShift = m_grade->GetShift();
}

bool SetupSurveyControllerC::IsReady() {
  if (!m_walk.GetCurrent()) return Finish(), false;  // all is measured, and not written yet
  if (IsSightComing()) return false;
  const int face = m_walk.GetCurrent()->Face;
  const auto tell = [face] { Warn(Text(face == 2 ? M_MIG_POSIT_TELESCOPE_IN_FACE2 : M_MIG_POSIT_TELESCOPE_IN_FACE1)); };
  if (!TBLEx::IsInFace(*this, face, tell)) return false;
  m_allowed.CheckMeasSettings();
  return true;
}

// All answer true also when nothing was started: the user has read why.
bool SetupSurveyControllerC::ExecuteAll() { return !IsReady() || MeasuringT::ExecuteAll(); }
bool SetupSurveyControllerC::StartDist() { return !IsReady() || MeasuringT::StartDist(); }
bool SetupSurveyControllerC::ExecuteStore() { return !IsReady() || MeasuringT::ExecuteStore(); }

// ---- a sight

bool SetupSurveyControllerC::MayUseId(size_t peg, const StringC& id) const {
  StringC text;
  if (id == m_model.GetSetup().GetInput().SetupPeg.PointId) {
    text.Format(Text(M_MIG_ID_OF_SETUP), id);
  } else {
    for (size_t i = 0; i < m_traverse.Pegs.size(); ++i)
      if (i != peg && m_traverse.Pegs[i].Aim.Id == id) text.Format(HostText(HOST_InSequence), id);
  }
  if (text.IsEmpty() && (IsFree(*m_model.GetJob(), id) || ABL::CheckPointId(id, ABL::SI_Any))) return true;
  if (!text.IsEmpty()) Warn(text);
  m_page->FocusId();
  return false;
}

bool SetupSurveyControllerC::AcceptDifferences(const StringC& title, const TBLEx::FaceDifferencesT& differences,
                                               unsigned exceeded) const {
  if (exceeded == 0) return true;
  using T = ConfigTolerancesC;
  const std::tuple<unsigned, TextTokenT, double, int> lines[] = {
      {T::EX_Hz, L_MIG_TOL_HZ_EXCEDED, differences.Hz, LineC::IC_Angle},
      {T::EX_V, L_MIG_TOL_VT_EXCEDED, differences.V, LineC::IC_Angle},
      {T::EX_HorDist, L_MIG_TOL_DISTANCE_EXCEDED, differences.HorizontalDist, LineC::IC_Distance},
      {T::EX_Height, L_MIG_TOL_HEIGHT_EXCEDED, differences.Height, LineC::IC_Distance}};
  StringC text = title;
  for (const auto& [flag, format, value, kind] : lines) {
    if (!(exceeded & flag)) continue;
    text += L"\n" + Text(format, GUI::Value2String(value, kind, true));
  }
  return GUI::ShowMessage(BoxC::MT_Warning, MSG_Mining, text, BoxC::MBR_Accept | BoxC::MBR_Repeat) == BoxC::MBR_Accept;
}

bool SetupSurveyControllerC::IsAccepted(const TBLEx::SightT& sight, const TraversePointC& point) {
  if (sight.Target == BACKSIGHT && sight.Face == 1) {
    const auto differences = CompareWithCoordinates(*point.Faces[0], m_expected);
    if (!AcceptDifferences(Text(L_MIG_BACKSIGHT_MEAS_OUT_TOLERANCE), differences,
                           m_model.GetConfig().GetCurrentProfile().GetExceeded(differences)))
      return false;
  }
  return AcceptDifferences(Text(L_MIG_AVERAGE_FACE1_FACE2_OUT_TOLERANCE), point.Differences, point.Exceeded);
}

bool SetupSurveyControllerC::Store() {
  if (!m_walk.GetCurrent() || IsPointIdEmpty()) return false;
  const TBLEx::SightT sight = *m_walk.GetCurrent();
  TraversePegC& peg = m_traverse.Pegs[sight.Target];
  const bool isFirst = IsFirstSight(sight);
  const StringC id = isFirst ? m_survey->GetPointId() : peg.Aim.Id;
  if (!ValidateMeasData()) {
    GUI::ShowHostMessage(MESSAGE_MeasureFirst);
    return false;
  }
  if (isFirst && !MayUseId(sight.Target, id)) return false;
  MeasT data = m_survey->GetMeasData();
  if (data.GetFaceKind() != sight.Face) return false;  // turned over meanwhile
  data.SetTime(BSS::ClockC::Instance().Now());

  TraversePointC point = peg.Sets[m_set];
  if (!TraverseC::Take(data, HasTwoFaces(), m_model.GetConfig().GetCurrentProfile(), point)) {
    Warn(Text(M_MIG_FACES_DO_NOT_BELONG_TOGETHER, id));
    return false;
  }
  if (!IsAccepted(sight, point)) return false;
  peg.Sets[m_set] = point;
  if (m_set == 0 && sight.Face == 1) {
    peg.Aim = TBLEx::TakeTarget(*this);
    peg.Aim.Id = id;
  }
  if (isFirst) TakeGrade(peg);
  if (sight.Target == BACKSIGHT && sight.Face == 1) {
    m_model.GetSetup().GetInput().BacksightDist = data.GetHorizontalDist();
    m_page->SetCorrection(m_expected.Azimuth - data.GetAzimuth());
  }
  if (GetMeasState() != TBL::SS_Tracking) TPI::Sensor()->ResetDistance();
  FinishMeas();
  m_isStored = true;
  return true;
}

void SetupSurveyControllerC::OnTargetPointMeasFinished(int result) {
  MeasuringT::OnTargetPointMeasFinished(result);
  if (std::exchange(m_isStored, false)) GoOn();
}

// ---- all is measured

void SetupSurveyControllerC::Finish() {
  if (HasTwoFaces()) {
    QTN_ASSERT(Run(CTL_Tolerance, [this] { return MakeToleranceController(m_traverse, m_set, m_model.GetConfig()); }));
  } else if (m_traverse.CalculateAveraged(m_model.GetSetup().GetInput()) && WriteAll()) {
    Close(GUI::EC_KEY_CONT);
  }
}

// When it fails, the station from before is in force. The circle has not moved, so the next try needs no other one.
bool SetupSurveyControllerC::WriteAll() {
  const bool isWritten = WriteSetup(m_model, m_traverse, m_model.GetSetup().GetInput());
  if (isWritten && m_station) m_station->Release();
  m_station.reset();
  return isWritten;
}

void SetupSurveyControllerC::ShowResults() {
  TakePegs();
  const SetupT& setup = m_model.GetSetup().GetInput();
  if (!m_traverse.CalculateAveraged(setup))  // one was moved to the other
    return Warn(Text(M_MIG_SETUP_AND_BACKSIGHT_EQUAL, setup.SetupPeg.PointId));
  QTN_ASSERT(Run(CTL_Results,
                 [&] { return MakeResultsController(m_traverse, setup, m_model, [this] { return WriteAll(); }); }));
}

void SetupSurveyControllerC::OnActiveControllerClosed(int id, int result) {
  MeasuringT::OnActiveControllerClosed(id, result);
  RemoveController(id);
  if (id == CTL_Grade && result != GUI::EC_KEY_CONT) {
    SetGrade(m_formerGrade.first, m_formerGrade.second);
  } else if (id == CTL_Grade) {  // it stays when the peg is measured once more
    TraversePegC& peg = m_traverse.Pegs[m_walk.GetCurrent()->Target];
    TakeGrade(peg);
    peg.IsGradeEntered = m_grade->IsOn(GradeModelC::MI_DefUseManualGrade);
  }
  if (id == CTL_Grade || result == GUI::EC_KEY_QUIT) return;
  if (id == CTL_Tolerance && result == GUI::EC_KEY_CONT) {
    return m_set + 1 < m_sets ? BeginSet(m_set + 1) : ShowResults();
  }
  if (id == CTL_Results && result == RESULT_PegsEdited) return ShowResults();
  Close(result);
}

bool SetupSurveyControllerC::ConfirmClose(bool esc) { return MeasuringT::ConfirmClose(esc) && (!esc || !StepBack()); }
}
