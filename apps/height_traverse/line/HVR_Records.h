#pragma once
#include "job/Application.h"
#include "job/Measurement.h"

// What the app keeps in the job beside its points and measurements. Numbers that are missing read NaN.
namespace HVR::ACS {
// A levelling line.
class DbApplSettingsAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  enum StatusT { LS_Open, LS_Ended, LS_Closed, LS_Adjusted };

  explicit DbApplSettingsAccessorC(const ODM::DbApplicationRefC&, bool create = false);
  const char* GetAccessorName() const override { return "HeightTraverseApplSettings"; }
  void InitDefaults() override;

  StringC GetLineID() const { return GetText("#LineID"); }
  StringC GetDescription() const { return GetText("_Description"); }
  StringC GetOperator() const { return GetText("_Operator"); }
  void SetHeader(const StringC& id, const StringC& description, const StringC& operatorName);

  StatusT GetStatus() const;
  void SetStatus(StatusT);
  // As it is now: the line that had measured it may have discarded that station.
  ODM::DbTechnicalPointRefC GetFirstBacksight() const;
  void SetFirstBacksight(const ODM::DbTechnicalPointRefC&);

  // Sums over the stations: both distances; foresight less backsight; the height gained.
  double GetTotalDistance() const { return GetNumber("_TotalDistance"); }
  double GetDistanceBalance() const { return GetNumber("_DistanceBalance"); }
  double GetTotalHeight() const { return GetNumber("_TotalHeight"); }
  void AddToTotals(double distance, double balance, double height);
};

// A sight. A backsight also has the values of its station.
class DbPointResultAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  explicit DbPointResultAccessorC(const ODM::DbPointResultRefC&, bool create = false);
  const char* GetAccessorName() const override { return "DbPointResultAccessorC"; }

  double GetHeightDiffAvg() const { return GetNumber("_HeightDiffAvg"); }  // axis less point
  double GetInstrElevation() const { return GetNumber("_InstrElevation"); }
  double GetStnDistance() const { return GetNumber("_StnDistance"); }
  double GetStnDistBalance() const { return GetNumber("_StnDistBalance"); }
  double GetStnDeltaHeight() const { return GetNumber("_StnDeltaHeight"); }
  ODM::DbTPSMeasurementRefC GetFace1Measurement() const;  // null: there is none
  void SetLength(const char* key, double metres);
};

// The reduced values of a sight, with its measurement in face I.
class DbMeasurementResultsAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  explicit DbMeasurementResultsAccessorC(const ODM::DbTPSMeasurementRefC&, bool create = false);
  const char* GetAccessorName() const override { return "DbMeasurementResultsAccessorC"; }

  void SetStatisticsUsed(bool);
  ODM::DbTPSMeasurementRefC GetFace2Measurement() const;

 private:
  ODM::DbDatabaseC* m_job;
};
}
