#pragma once
#include "app/Registry.h"
#include "app/SystemState.h"
#include "measure/Setup.h"
#include "measure/TblMeasurement.h"

namespace UTLEx {
// For apps that are of no use without the total station: they say so at once, not after their first pages.
class TotalStationTesterC : public ABL::DefaultExecuteTesterC {
 public:
  bool CanExecute() const override {
    const bool isActive =
        TPI::Sensor()->IsConnected() && ABL::SystemStateC::Instance()->Query(ABL::SystemStateC::MS_Tps);
    return (isActive || TBL::MeasurementC::CheckSensor(!IsQuiet())) && DefaultExecuteTesterC::CanExecute();
  }
};

// For apps that set the station anew: no app beneath may rest on one or be about to set it.
template <class Base = ABL::DefaultExecuteTesterC>
class NewStationTesterT : public Base {
 public:
  bool CanExecute() const override {
    if (!Base::CanExecute()) return false;
    const bool mayBegin = TBL::STP::SetupHelperC::MayBegin();
    if (!mayBegin && !this->IsQuiet()) ABL::TellToCloseApps();
    return mayBegin;
  }
};
}
