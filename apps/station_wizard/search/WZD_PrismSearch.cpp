#include "search/WZD_PrismSearch.h"

#include "geometry/Mat.h"

namespace WZD {
namespace {
constexpr int SEARCH_ToTheRight = 1;
constexpr double OVERLAP = ZETA::PI / 200;  // a search passes over a prism that lies nearer to its start
}

void PrismSearchProcedure::Initialize(double hz) {
  m_last = hz;
  m_covered = 0;
  m_result = None;
}
void PrismSearchProcedure::Follow(double hz) { m_covered += MAT::AngleDifference(std::exchange(m_last, hz), hz); }
void PrismSearchProcedure::BeginRun(double hz) {
  Follow(hz);
  m_runStart = hz;
  m_coveredBefore = m_covered;
  m_result = None;
}
double PrismSearchProcedure::RepeatRun() {
  m_covered = m_coveredBefore;
  return m_last = m_runStart;
}
double PrismSearchProcedure::RemainingAngle() const { return 2 * ZETA::PI + OVERLAP - m_covered; }
void PrismSearchProcedure::SetResult(ResultT result, int error) {
  m_result = result;
  m_error = error;
}

double GetTelescopeBearing() {
  double hz = 0, v = 0;
  QTN_ASSERT(TPI::Sensor()->GetAngles(hz, v));
  TPI::SensorC::ConvertToFace(1, hz, v);
  return hz;
}

PrismSearchController::PrismSearchController(PrismSearchProcedure& procedure)
    : PrismSearchControllerC(SEARCH_ToTheRight), m_procedure(procedure) {}

void PrismSearchController::OnSearchOperationEvent(int event, int value) {
  PrismSearchControllerC::OnSearchOperationEvent(event, value);
  if (event == ABL::OE_Start) {
    m_procedure.BeginRun(GetTelescopeBearing());
    m_onTurned.Attach(TPI::Sensor()->GetSubject(TPI::SensorC::SU_Direction));
    return;
  }
  m_onTurned.Detach();
  if (m_procedure.GetResult() == PrismSearchProcedure::Completed) return;
  m_procedure.Follow(GetTelescopeBearing());
  if (event == ABL::OE_Success)
    m_procedure.SetResult(PrismSearchProcedure::PrismFound);
  else if (event == ABL::OE_Stop)
    m_procedure.SetResult(PrismSearchProcedure::Stopped);
  else
    m_procedure.SetResult(PrismSearchProcedure::Failed, value);
}

void PrismSearchController::OnTurned(int, int) {
  m_procedure.Follow(GetTelescopeBearing());
  if (m_procedure.RemainingAngle() >= 0) return;
  m_onTurned.Detach();
  m_procedure.SetResult(PrismSearchProcedure::Completed);
  Close(GUI::EC_KEY_CONT, true);
}
}
