#pragma once
#include "base/Log.h"
#include "measure/TblMeasurement.h"
#include "model/OBT_Model.h"

namespace OBT {
// How the app stores with the total station: each reflector as a point of its own, under the app's record.
class HiddenPtMeasurementC : public TBL::MeasurementC {
 public:
  bool Store() override;  // the reflector just measured
  bool IsMeasuring() const override;
  bool ValidateMeasData() override;  // tells the user what is missing
  bool CreateAppRecord();            // for the current hidden point
  OBTModelC* GetObtModel() const;

 protected:
  // Sets the flag for the time of a store, whatever way it ends.
  class StoringC {
   public:
    explicit StoringC(HiddenPtMeasurementC& owner) : m_flag(owner.m_storing) { m_flag = true; }
    ~StoringC() { m_flag = false; }
    StoringC(const StoringC&) = delete;

   private:
    bool& m_flag;
  };
  // After a store: instrument, numbering and keys are ready for the next one.
  void EndStore();
  void ArmResults();  // record, time and kind of what is stored next

 private:
  bool m_storing = false;
};

LOG::ChannelC& Log();
constexpr int LOG_LEVEL = 4;
}
