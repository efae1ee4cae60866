#include "brannlib/survey/screen/ABLEx_StorePoint.h"

#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "app/Points.h"
#include "base/Clock.h"
#include "base/HostTexts.h"
#include "brannlib/survey/screen/ABLEx_SurveyPointAveraging.h"
#include "brannlib/survey/screen/ABLEx_SurveyTabbedDialog.h"
#include "gui/Message.h"
#include "job/Features.h"
#include "measure/SubControllers.h"
#include "screens/PointLines.h"

namespace ABLEx {
namespace {
constexpr int CTL_FirstLineEdit = 107;

// A question may let the user press the same key again.
class OneAtATimeC {
 public:
  explicit OneAtATimeC(const void* measurement) : m_entered(Running().insert(measurement).second), m_key(measurement) {}
  ~OneAtATimeC() {
    if (m_entered) Running().erase(m_key);
  }
  OneAtATimeC(const OneAtATimeC&) = delete;
  OneAtATimeC& operator=(const OneAtATimeC&) = delete;
  bool HasEntered() const { return m_entered; }

 private:
  static std::set<const void*>& Running() {
    static std::set<const void*> running;
    return running;
  }
  bool m_entered;
  const void* m_key;
};

// Position and measurement of a survey model at one moment.
struct TpsReadingC {
  explicit TpsReadingC(const TBL::SurveyModelC& model) : position(model.GetPosition()), data(model.GetMeasData()) {}
  void PutBack(TBL::SurveyModelC& model) const {
    model.SetMeasData(data);
    model.SetPosition(position);
  }
  SDI::PositionC position;
  TPI::MeasDataC data;
};
struct GnssReadingC {
  explicit GnssReadingC(const GBL::SurveyModelC& model)
      : position(model.GetPosition()), epoch(model.GetEpoch()), antenna(model.GetAntenna()) {}
  void PutBack(GBL::SurveyModelC& model) const {
    model.SetEpoch(epoch);
    model.SetAntenna(antenna);
    model.SetPosition(position);
  }
  SDI::PositionC position;
  SDI::GPSMeasDataC epoch;
  SDI::AntennaC antenna;
};

// The write of one point with all that belongs to it.
class PointWriteC {
 public:
  PointWriteC(ABL::MeasResultsC& results, ABL::IdGeneratorC& ids, ABL::SurveyModelC& model, const StoreStepsT& steps)
      : m_results(results), m_ids(ids), m_model(model), m_steps(steps) {
    auto* codes = steps.Dialog ? steps.Dialog->GetSkylidHelper() : nullptr;
    if (codes && codes->IsPageActive() && codes->IsReady()) m_codingPage = codes;
  }
  bool Run();
  bool IsNextIdTaken() const { return m_codingPage; }  // the coding page goes on by itself
  void OpenNewLines(GUI::ControllerC*) const;

 private:
  bool WritePoint();
  bool WriteRest();
  ABL::MeasResultsC& m_results;
  ABL::IdGeneratorC& m_ids;
  ABL::SurveyModelC& m_model;
  const StoreStepsT& m_steps;
  ABL::SkylidDlgHelperC* m_codingPage = nullptr;
  std::vector<ODM::DbTechnicalPointRefC> m_points;
  std::vector<ODM::DbFeatureRefC> m_toEdit;
};

bool PointWriteC::WritePoint() {
  if (m_codingPage) return m_codingPage->Store(m_results, m_ids, m_points, m_toEdit);
  if (!m_results.Store()) return false;
  m_points.push_back(m_results.GetTechPointRef());
  return true;
}

// The app first: it may give the point the place of another one, also in lines.
bool PointWriteC::WriteRest() {
  if (m_steps.Write && !m_steps.Write(m_results)) return false;
  return !m_steps.Dialog ||
         std::ranges::all_of(m_points, [this](const auto& point) { return m_steps.Dialog->AddToLines(point); });
}

bool PointWriteC::Run() {
  const auto quickCode = m_model.GetQuickCode();
  const StringC id = m_model.GetPointId();
  const auto takeBack = [&] {
    if (m_model.GetPointId() != id) m_ids.StepBack();
    if (quickCode.IsValid()) m_model.SetQuickCode(quickCode);
  };
  if (m_steps.Dialog) m_steps.Dialog->KeepBegun();
  ABL::TransactionManagerC guard(ABL::GetMeasJob());
  try {
    guard.Begin();
    const bool isWritten = WritePoint();
    if (isWritten && WriteRest()) {
      guard.Commit();
      return true;
    }
    guard.Abort();
    takeBack();
    if (isWritten) GUI::ShowHostMessage(MESSAGE_DatabaseError, 0, id);  // else the user has read why
  } catch (const ODM::DbErrorC& error) {
    guard.Abort();
    takeBack();
    guard.HandleError(error);
  }
  return false;
}

void PointWriteC::OpenNewLines(GUI::ControllerC* screen) const {
  int id = CTL_FirstLineEdit;
  for (const auto& line : m_toEdit) {
    if (!screen || !line.IsValid()) continue;
    if (!QTN_ASSERT(screen->AddController(id, ABL::FeatureEditC::Create(line->GetDatabase(), line)))) continue;
    QTN_ASSERT(screen->SetActiveController(id++, true));
  }
}

bool IsLive(const TBL::MeasurementC& measurement) {
  return measurement.GetMeasState() != TBL::SS_Ready && !(measurement.GetSurveyModel()->GetTwoFaceMode() & 1);
}
bool IsLive(const GBL::MeasurementC& measurement) { return measurement.GetMeasState() != GBL::SS_Measured; }

// What the app tells about the point comes last, so that it can be read.
template <class MeasT>
void Announce(MeasT& measurement, const StoreStepsT& steps) {
  ABL::MeasResultsC* results = measurement.GetMeasResults();
  const bool isMean = results->IsAveraged() && !results->GetAverageHelper()->IsOutOfLimit();
  if (!steps.Quiet && !isMean) {
    results->ShowPointStoreMessage();
    ABL::LinesAreasManagerC::Instance()->TellShapeOf(results->GetTechPointRef());
  }
  if (steps.Stored) steps.Stored(*results);
  if (steps.Quiet) return;
  SurveyPointAveraging averaging;
  averaging.CheckStoredPoint(results);
  if (averaging.GetResult()) measurement.HandlePointAveraging();
}

// From the check to the commit.
template <class ReadingT, class MeasT>
std::unique_ptr<PointWriteC> Write(MeasT& measurement, const StoreStepsT& steps, double now, const ReadingT& before) {
  auto& model = *measurement.GetSurveyModel();
  const ReadingT pressed(model);
  // While a question is open, tracking and receiver go on. The point is the one at the key press.
  const auto holdStill = [&] {
    if (IsLive(measurement)) pressed.PutBack(model);
  };
  const auto store = [&]() -> std::unique_ptr<PointWriteC> {
    if (steps.Check && !steps.Check()) return nullptr;
    holdStill();
    if (!measurement.PrepareStore()) return nullptr;
    holdStill();
    ABL::MeasResultsC& results = *measurement.GetMeasResults();
    if (steps.Prepared && !steps.Prepared(results)) return nullptr;
    results.SetTime(now);
    auto write = std::make_unique<PointWriteC>(results, *measurement.GetIdGenerator(), model, steps);
    return write->Run() ? std::move(write) : nullptr;
  };
  auto written = store();
  if (!written) before.PutBack(model);
  return written;
}
}
}

namespace TBLEx {
using namespace ABLEx;

bool StorePoint(TBL::MeasurementC& measurement, const StoreStepsT& steps) {
  const Ptr<TBL::SurveyModelC> model = measurement.GetSurveyModel();
  if (!QTN_ASSERT(model) || measurement.IsPointIdEmpty()) return false;
  if (!measurement.ValidateMeasData()) {
    const bool shared = TBL::ContinuousMeasurementCrossApps(&measurement).HasSharedTracking();
    GUI::ShowHostMessage(shared ? MESSAGE_MeasureFirstTracking : MESSAGE_MeasureFirst);
    return false;
  }
  const OneAtATimeC only(&measurement);  // a device may measure and store while that message waits
  if (!only.HasEntered()) return false;
  ABL::MeasResultsC* results = measurement.GetMeasResults();
  if (steps.ResultKind) results->SetResultKind(steps.ResultKind);
  const double now = BSS::ClockC::Instance().Now();
  const TpsReadingC before(*model);
  TPI::MeasDataC data = before.data;
  data.SetTime(now);
  model->SetMeasData(data);
  const auto written = Write(measurement, steps, now, before);
  if (!written) return false;

  if (measurement.GetMeasState() != TBL::SS_Tracking) TPI::Sensor()->ResetDistance();
  results->Finish();
  Announce(measurement, steps);
  if (!written->IsNextIdTaken()) measurement.GetIdGenerator()->GenerateNextPointIdAfterStore();
  measurement.FinishMeas();
  written->OpenNewLines(dynamic_cast<GUI::ControllerC*>(&measurement));
  return true;
}
}

namespace GBLEx {
using namespace ABLEx;

bool StorePoint(GBL::MeasurementC& measurement, const StoreStepsT& steps) {
  const Ptr<GBL::SurveyModelC> model = measurement.GetSurveyModel();
  if (!QTN_ASSERT(model) || measurement.IsPointIdEmpty()) return false;
  if (model->GetPosition().GetNumOfDimensions() < 2) {
    GUI::ShowHostMessage(MESSAGE_MeasureFirst);
    return false;
  }
  const OneAtATimeC only(&measurement);
  if (!only.HasEntered()) return false;
  ABL::MeasResultsC* results = measurement.GetMeasResults();
  results->SetResultKind(steps.ResultKind ? steps.ResultKind : model->IsFixed() ? 51 : 50);
  const auto written = Write(measurement, steps, BSS::ClockC::Instance().Now(), GnssReadingC(*model));
  if (!written) return false;

  results->Finish();
  Announce(measurement, steps);
  if (!written->IsNextIdTaken()) measurement.GetIdGenerator()->GenerateNextPointIdAfterStore();
  if (!steps.KeepOccupation) {
    measurement.AbortOccupation();
    measurement.SetMeasState(GBL::SS_Ready);
  }
  written->OpenNewLines(dynamic_cast<GUI::ControllerC*>(&measurement));
  return true;
}
}
