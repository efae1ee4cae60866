#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/method/CW_SetoutMethod.h"
#include "measure/IdGenerator.h"

namespace CW {
namespace {
constexpr double CYCLE = 0.25;  // seconds between two updates
}

RoadModelC::RoadModelC() : m_lastShot(BSS::ClockC::Instance().Tick()) {
  RoadConfigModelC* config = ConfigContainerC::Instance()->GetActiveRoadConfigModel();
  if (QTN_ASSERT(config)) m_configObserver.Attach(config->GetSubject());
}
void RoadModelC::OnConfigChanged(int event, int) {
  SetoutMethodI* method = ConfigContainerC::Instance()->GetActiveSetoutMethod();
  if (event == EV_Recalculate && method) method->OnRoadModelChanged(EV_Measured, 0);
}

void RoadModelC::AttachMeasurementObserver() {
  auto* position = dynamic_cast<ABL::SurveyModelPositionI*>(GetSurveyModel());
  if (QTN_ASSERT(position)) m_measurementObserver.Attach(position->GetPositionSubject());
}
void RoadModelC::DetachMeasurementObserver() { m_measurementObserver.Detach(); }
void RoadModelC::OnMeasurementReceived(int, int) {
  if (const auto* survey = dynamic_cast<ABL::SurveyModelPositionI*>(GetSurveyModel()))
    TakePosition(survey->GetPosition(), true);
}

void RoadModelC::TakePosition(const SDI::PositionC& position, bool isNew) {
  SetoutModelC* model = ConfigContainerC::Instance()->GetActiveSetoutModel();
  if (!QTN_ASSERT(model)) return;
  SDI::PositionC grid;
  GMP::Point3DC point;
  const bool isKnown = position.GetNumOfDimensions() > 1 && ABL::GridConverterC().Convert(position, grid) &&
                       ABL::DBCommonFunctionsC::MapPosition2GeoPoint(grid, point);
  const GMP::Point3DC last = model->GetPt3D(MVI_MeasPoint);
  const bool isSame = point.GetX() == last.GetX() && point.GetY() == last.GetY() && point.GetZ() == last.GetZ();
  if (isKnown && isSame && !isNew) return;
  if (isKnown) {
    const BSS::ClockTimeT now = BSS::ClockC::Instance().Tick();
    model->SetPt3D(MVI_LastPoint, last);
    model->SetDouble(MVI_LastTime, model->GetDouble(MVI_MeasTime));
    model->SetDouble(MVI_MeasTime, std::chrono::duration<double>(now.time_since_epoch()).count());
  }
  model->SetPt3D(MVI_MeasPoint, isKnown ? point : GMP::Point3DC());
  Notify(isKnown ? EV_Measured : EV_Clear);
}
ABL::SurveyModelC* RoadModelC::GetSurveyModel() const { return dynamic_cast<ABL::SurveyModelC*>(m_survey.GetModel()); }
bool RoadModelC::SetSurveyModel(ABL::SurveyModelC* survey) { return QTN_ASSERT(survey) && m_survey.SetModel(survey); }

bool RoadModelC::IsContinuousMeasureMode() const { return m_isContinuous; }
bool RoadModelC::IsPerformanceFactorActive() const { return m_isPerformanceFactorActive; }
bool RoadModelC::IsCoordinatesModified() const { return m_areCoordinatesModified; }
bool RoadModelC::IsRoadCalculationInProgress() const { return m_isCalculating; }
double RoadModelC::GetPerformanceFactor() const { return m_performanceFactor; }

void RoadModelC::ModifyPerformanceFactor(double seconds) {
  const double step = seconds > 0 ? std::clamp(CYCLE / seconds, 2.0 / 3, 1.5) : 1.5;
  m_performanceFactor = std::clamp(m_performanceFactor * step, 0.0, 1.0);
}
void RoadModelC::InitTimeSinceLastShot() { m_lastShot = BSS::ClockC::Instance().Tick(); }
bool RoadModelC::Verify4HzUpdate() const {
  return std::chrono::duration<double>(BSS::ClockC::Instance().Tick() - m_lastShot).count() >= CYCLE;
}
}
