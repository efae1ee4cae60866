#pragma once
#include "base/Std.h"
#include "measure/IdGenerator.h"

namespace ABL { class MeasResultsC {          // what a store writes
public:
  virtual ~MeasResultsC();
  void SetStorePointResult(int flag);         // 1: link the role record; 0: not
  void SetResultKind(int);                    // 80 or 130 TPS point, 100 hidden point, 50 navigated or float, 51 fixed, 52 live GPS inspection: coordinate source of the position
  void SetApplication(const ODM::DbApplicationRefC&); ODM::DbApplicationRefC GetApplication() const;
  void SetMode(int);                          // 3: measured, ready to store
  void SetTime(double);
  virtual bool Store();                       // WRITES point, position, measurement, setup link, code, annotations, role record: ODM::DbDatabaseC::StoreMeasuredPoint
  void SetRepeat(bool);                       // one measurement, several points (SwiftMark): each Store() writes another one
  bool IsStored() const;  bool IsNull() const;
  ODM::DbTechnicalPointRefC GetTechPointRef() const;          // from PrepareStore on: a reserved record, IsInDB() only after Store (TwoRayFix, GirderCheck link to it before)
  ODM::DbPointResultRefC GetPointResultRef() const;
  ODM::DbTPSMeasurementRefC GetMeasRef() const;
  bool IsAveraged() const; int GetAveragingMode() const; AverageHelperC* GetAverageHelper() const;
  bool ShowPointStoreMessage();               // "stored" line and the sound POINT_STORED
  virtual void Finish();                      // after the app's own records: notify, disarm. What was stored and how it averaged stays readable until the next PrepareStore
  virtual bool IsManualStakeout() const;      // quick stake-out answers true
};}
namespace TBL {
class MeasResultsC : public ABL::MeasResultsC, public GUI::ModelHandlerC {  // the survey model
public: virtual bool WriteRlxOutput(const TPI::MeasDataC&);  // line to the serial output when switched on, by RLX::FormatMeasurement; PolarLiveFeed replaces it
        bool IsRlxOutputOn() const; };
}
