#pragma once
#include "base/Std.h"
#include "causeway/CW_Types.h"
#include "map/Calculator.h"

namespace GSV {
class GeospatialViewCtrlC;
}

namespace CW {
// Gives the guidance views of a map the target of the active set-out, and the set-out the way that they show (items
// MVI_StkOutGoInOut to MVI_StkOutTurnLftRgt).
class StakeViewHelperC {
 public:
  explicit StakeViewHelperC(GSV::GeospatialViewCtrlC&);
  void Configure();  // after the settings have changed
  void Draw();
  bool IsReverse() const;  // the user faces the instrument, or walks backwards
  void SetReverse(bool);
  static bool IsReverseKeyNeeded();

 private:
  void CheckPosition();
  void OnSetoutModelChanged(int event, int);
  void OnCalculated(int code, int);
  MAT::StakeCalculatorC& m_calculator;
  SetoutModelC* m_model;  // the handler holds it
  GUI::ModelHandlerC m_holder;
  OBS::ObserverC m_modelObserver{this, &StakeViewHelperC::OnSetoutModelChanged};
  OBS::ObserverC m_calculatorObserver{this, &StakeViewHelperC::OnCalculated};
};
}
