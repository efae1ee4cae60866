#include "measure/WPX_ResectionMeas.h"

#include "WPX_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "gui/Message.h"
#include "measure/SubControllers.h"
#include "resection/WZD_ResectionResultsController.h"
#include "results/WPX_ActivityLog.h"
#include "sets/WPX_PositionSetModel.h"

namespace WPX {
namespace {
enum { CTL_Results = 100, CTL_ChangeFace = 101 };
constexpr int MSG_Confirm = 8008;
using M = WZD::ResectionResultsModel;
using R = WZD::Resection;

StringC GetReason(ResectionResultT result) {
  static constexpr std::array reasons{L_SETUP_TWO_SOLUTIONS, L_SETUP_TOO_FEW,    L_SETUP_BAD_DATA, L_SETUP_BAD_PLACES,
                                      L_SETUP_NOT_CONVERTED, L_SETUP_INACCURATE, L_SETUP_NO_FIT,   L_SETUP_NOT_KEPT};
  return result >= RI_TwoSolutions ? Text(reasons[size_t(result - RI_TwoSolutions)]) : Text(L_SETUP_CANCELED);
}

void WriteEnd(ResectionResultT result) {
  const bool isDone = result == RI_Done;
  ActivityLog::Write("EndStationWizard", isDone ? 0 : int(result), isDone ? StringC() : GetReason(result));
}

ResectionResultT ToResult(WZD::ResectionResults::StatusT status) {
  switch (status) {
    case WZD::ResectionResults::RS_Ok:
      return RI_Unknown;
    case WZD::ResectionResults::RS_Failed:
      return RI_BadData;
    case WZD::ResectionResults::RS_NotComputable:
      return RI_BadDistribution;
    default:
      return RI_ConversionFailed;
  }
}

// The pages with the results, for a station that somebody looks at.
class ResultsController : public WZD::ResectionResultsController {
 public:
  ResultsController(M* model, unsigned components)
      : ResectionResultsController(
            model,
            [model] {
              return std::make_unique<WZD::DbManager>(model, WZD::DbManager::RecordS{L"WP_Setup", WPX_APP_ID});
            },
            {.editStationId = true, .map = false}),
        m_results(*model),
        m_components(components) {}

 protected:
  bool ConfirmAccept() override { return GUI::Ask(MSG_Confirm, Text(M_WPX_CONFIRM_UPDATE_SETUP)); }
  StringC GetAcceptedText() const override {
    if (m_components & R::C_Orientation) return ResectionResultsController::GetAcceptedText();
    return Text(m_results.TakesComputedHeight() ? L_WPX_E_N_HT : V_WPX_E_N);
  }

 private:
  const M& m_results;
  const unsigned m_components;
};
}

std::unique_ptr<GUI::ControllerC> CreateResectionMeas(AppModel& model, const RunS& run) {
  if (!QTN_ASSERT(model.GetResectionSet())) return nullptr;
  return std::make_unique<ResectionMeasController>(model.GetResectionSet(), model, run);
}

ResectionMeasController::ResectionMeasController(std::shared_ptr<ResectionSet> set, AppModel& model, const RunS& run)
    : MeasController(set, model, run), m_set(std::move(set)) {
  GUI::ShowInfo(Text(I_WPX_STARTING_RESECTION));
}

void ResectionMeasController::UpdateView() {
  const StringC title = Text(T_WPX_MEAS_RESECTION_TITLE_BASE);
  GetTabbedDialog()->SetTitle(GetCurrent() ? GetProgress() + L", " + title : title);
  MeasController::UpdateView();
}

// ---- The sights

void ResectionMeasController::OnBeginSet() {
  ActivityLog::Write("StationWizard", 0);
  m_resection.Targets()->Clear();
  m_set->FollowPoints();
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (job)
    ABL::WriteToJob(job, [this] {
      for (const PositionPtr& position : m_set->Positions) WriteLastPlace(*position);
      return true;
    });
}

bool ResectionMeasController::OnPositionMeas(const PositionPtr& position, const GMPEx::Point&) {
  SDI::PositionC control = position->Point.IsValid() ? position->Point->GetPosition() : SDI::PositionC();
  if (control.GetNumOfDimensions() == 0 || !WZD::ResectionTarget::ConvertToLocalGrid(control)) return false;
  const auto target = WZD::ResectionTarget::Create();
  target->SetName(position->Name);
  target->SetObservation(GetSurveyModel()->GetMeasData(), GetSurveyModel()->GetPosition());
  target->SetControlPoint(control);
  target->SetTechPointSource(position->Point);
  m_resection.Targets()->Add(target);
  Report(*position, MS_Measured);
  return true;
}

void ResectionMeasController::OnPositionMeasError(const Position& position, int error) {
  Report(position, error + 1);
  ActivityLog::Write("MeasPos", error ? error : -1, position.Name);
}

void ResectionMeasController::OnSetCompleted() {
  if (IsInstrumentLost() || TPI::Sensor()->GetFace() != 2) {
    SetState(S_Stoped);
    return Calculate();
  }
  if (QTN_ASSERT(AddController(CTL_ChangeFace, std::make_unique<TBL::ChangeFaceControllerC>())))
    QTN_ASSERT(SetActiveController(CTL_ChangeFace, true));
}

// ---- The station

unsigned ResectionMeasController::GetComponents() const {
  unsigned components = 0;
  if (m_set->SolvesPosition()) components |= R::C_Position;
  if (m_set->SolvesHeight()) components |= R::C_Height;
  if (m_set->SolvesOrientation()) components |= R::C_Orientation;
  if (m_set->CalcScale) components |= R::C_Scale;
  return components;
}

void ResectionMeasController::Calculate() {
  const WZD::ResectionTargetList& targets = *m_resection.Targets();
  if (int(targets.Count()) < m_set->MinReflectors) return End(RI_MinTargets);
  for (size_t i = 0; i < targets.Count(); ++i) targets.Get(i)->ReadKnownPoint();  // corrected after its sight
  const ResectionSet standard;
  const ResectionSet& limits = m_set->CQ_On ? *m_set : standard;
  m_resection.SetComponents(GetComponents());
  if (!m_set->ShowResults) {
    // Nobody is there to accept a known prism that is off. It may be by as much as the tolerances were widened.
    constexpr double usual = 0.005;
    m_resection.SetCenteringAccuracy(usual + std::max(0., limits.TolPos - standard.TolPos),
                                     usual + std::max(0., limits.TolHeight - standard.TolHeight));
  }
  m_model->SetSurveyModel(GetSurveyModel());
  m_model->SetResection(&m_resection);
  m_model->SetTolerances(limits.TolOri, limits.TolPos, limits.TolHeight);
  m_model->SetApplyComputedHeight(m_set->SolvesHeight());
  m_model->SetItemVal(M::MI_ApplyComputedScale, m_set->CalcScale);
  TPI::InstrumentSetupC current;
  auto* job = ABL::GetMeasJob();
  if (current.Get() && job)
    m_model->SetItemVal(M::MI_StationId, GetNextStationId(current.GetStationId(), [&](const StringC& id) {
                          return !job->FindPoint(id).IsNull();
                        }));
  m_model->CalculateResection();
  if (m_set->ShowResults) return ShowResults();

  ResectionResultT result = Judge();
  if (result == RI_Done) {
    WZD::DbManager records(m_model.Get(), {L"WP_Setup", WPX_APP_ID});
    if (m_model->Accept(records) != M::AC_Done) result = RI_NotKept;
  }
  End(result);
}

void ResectionMeasController::ShowResults() {
  if (QTN_ASSERT(AddController(CTL_Results, std::make_unique<ResultsController>(m_model.Get(), GetComponents()))))
    QTN_ASSERT(SetActiveController(CTL_Results, true));
}

void ResectionMeasController::End(ResectionResultT result) {
  m_result = result;
  const bool isDone = result == RI_Done;
  WriteEnd(result);
  const StringC text = isDone ? Text(I_WPX_RESECTION_DONE) : Text(I_WPX_RESECTION_FAIL) + L" " + GetReason(result);
  if (m_set->ShowResults)
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, text);
  else
    GUI::ShowInfo(text);
  Close(isDone ? EC_ResectionDone : EC_ResectionError);
}

// Prisms without heights leave the station's own as it is.
bool ResectionMeasController::FindsHeight() const {
  return m_set->SolvesHeight() && m_resection.Results()->GetHeightObservationCount() > 0;
}

ResectionResultT ResectionMeasController::Judge() {
  const WZD::ResectionResults& results = *m_resection.Results();
  if (results.FoundTwoSolutions()) return RI_TwoSolutions;
  ResectionResultT status = ToResult(results.GetPositionStatus());
  if (FindsHeight() && status == RI_Unknown) status = ToResult(results.GetHeightStatus());
  if (status != RI_Unknown) return status;
  const ResectionResultT quality = JudgeQuality();
  return quality == RI_Unknown ? RI_Done : quality;
}

ResectionResultT ResectionMeasController::JudgeQuality() {
  const WZD::ResectionResults& results = *m_resection.Results();
  double orientation = 0, position = 0, height = 0;
  m_model->GetTolerances(orientation, position, height);
  const struct {
    bool isSought, isAccurate, hasMarks;
    unsigned flag;
  } parts[] = {
      {m_set->SolvesPosition(), results.IsPositionInTolerance(position), results.HasPositionWarnings(), 2},
      {m_set->SolvesOrientation(), results.IsOrientationInTolerance(orientation), results.HasOrientationWarnings(), 1},
      {FindsHeight(), results.IsHeightInTolerance(height), results.HasHeightWarnings(), 4}};
  bool hasMarks = false;
  m_quality = 0;
  // One sight alone leaves only its distance to judge the orientation by: another prism may have answered.
  const bool canJudge = m_resection.Targets()->Count() > 1;
  if (!canJudge && std::abs(results.GetResiduals(0).distance) > 2 * position) return RI_HasBadResiduals;
  for (const auto& part : parts) {
    if (!part.isSought || !canJudge) continue;
    if (!part.isAccurate) m_quality |= part.flag;
    hasMarks |= part.hasMarks;
  }
  return m_quality ? RI_AccuracyNotAchieved : hasMarks ? RI_HasBadResiduals : RI_Unknown;
}

// ---- Its end

void ResectionMeasController::OnActiveControllerClosed(int id, int result) {
  MeasController::OnActiveControllerClosed(id, result);
  if (id == CTL_ChangeFace) {
    SetState(S_Stoped);  // not before: a cycle that is due would begin with the settings of this setup
    return Calculate();
  }
  if (id != CTL_Results) return;
  const bool isAccepted = result == GUI::EC_KEY_CONT;
  if (isAccepted) {
    JudgeQuality();
    m_result = RI_Done;
  }
  const ResectionResultT judged = isAccepted ? RI_Done : Judge();
  WriteEnd(!isAccepted && judged == RI_Done ? RI_Canceled : judged);
  if (result != GUI::EC_KEY_QUIT) Close(isAccepted ? EC_ResectionDone : EC_ResectionCancelled);
}

void ResectionMeasController::OnControllerClosed(int result) {
  ReportResult();
  MeasController::OnControllerClosed(result);
}

void ResectionMeasController::ReportResult() const {
  RunReporterI* reporter = GetReporter();
  if (!reporter) return;
  ResectionReport report{.Result = m_result};
  const bool isComputed = m_result == RI_Done || m_result == RI_AccuracyNotAchieved || m_result == RI_HasBadResiduals;
  if (isComputed) {
    const auto item = [this](int id) {
      double value = GMP::NaN();
      m_model->GetItemVal(id, value);
      return value;
    };
    report.StationId = m_model->GetStationId();
    report.Orientation = item(M::MI_NewOrientation);
    report.OrientationSigma = item(M::MI_NewOrientationSigma);
    report.Station = {item(M::MI_Easting), item(M::MI_Northing), item(M::MI_Height)};
    report.Sigma = {item(M::MI_EastingSigma), item(M::MI_NorthingSigma), item(M::MI_HeightSigma)};
    report.Quality = m_quality;
    report.Scale = m_resection.Results()->IsScaleComputed() ? m_resection.Results()->GetScale() : 0;
  }
  reporter->OnResectionResult(report);
  if (!isComputed) return;
  auto& targets = *const_cast<WZD::Resection&>(m_resection).Targets();
  for (size_t i = 0; i < targets.Count(); ++i) {
    const auto& residual = m_resection.Results()->GetResiduals(i);
    reporter->OnResectionResidual({targets.Get(i)->GetName(), residual.direction, residual.distance, residual.east,
                                   residual.north, residual.height, residual.outlier || residual.heightOutlier});
  }
}

StringC GetNextStationId(const StringC& current, const std::function<bool(const StringC&)>& exists) {
  const int mark = current.Find(L'#');
  long counter = 0;
  const bool isCounted = mark > 0 && current.Mid(mark + 1).ToLong(counter) && counter >= 0;
  const StringC base = isCounted ? current.Left(mark) : current;
  StringC id;
  do {
    const StringC number = StringC::Formatted(L"#%03d", ++counter);
    id = base.Left(std::min(12, TPI::InstrumentSetupC::MAX_POINT_ID_SIZE - number.GetLength())) + number;
  } while (exists(id));
  return id;
}
}
