#pragma once
#include "measure/SubControllers.h"

namespace WZD {
// How much of the horizon a search to the right has covered, over all its runs. Bearings in face I, radians.
class PrismSearchProcedure {
 public:
  enum ResultT { None, PrismFound, Failed, Stopped, Completed };

  void Initialize(double hz);  // a new search begins there
  void Follow(double hz);      // the telescope has turned; by less than half a circle since the last call
  void BeginRun(double hz);    // it has turned there, and searches on
  double RepeatRun();          // the last run does not count. Answers where it began
  // One turn and a little more, so that a prism on which the search began is found at its end. Negative: all is
  // covered.
  double RemainingAngle() const;

  void SetResult(ResultT result, int error = TPI::ME_Void);
  ResultT GetResult() const { return m_result; }  // of the last run
  int GetError() const { return m_error; }        // of Failed: TPI::MeasErrorT

 private:
  double m_last = 0, m_covered = 0, m_runStart = 0, m_coveredBefore = 0;
  ResultT m_result = None;
  int m_error = TPI::ME_Void;
};

double GetTelescopeBearing();  // as in face I

// One run: ends at the next prism to the right, or when the horizon is covered. The procedure has the result.
class PrismSearchController : public TBL::PrismSearchControllerC {
 public:
  explicit PrismSearchController(PrismSearchProcedure&);

 protected:
  void OnSearchOperationEvent(int event, int value) override;

 private:
  void OnTurned(int, int);
  PrismSearchProcedure& m_procedure;
  OBS::ObserverC m_onTurned{this, &PrismSearchController::OnTurned};
};
}
