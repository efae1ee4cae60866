#pragma once
#include "brannlib/survey/instrument/TBLEx_FacePair.h"
#include "config/MIG_ConfigModel.h"
#include "job/Application.h"
#include "job/Points.h"

namespace MIG {
// What a job keeps with a peg or a measured point. Views and exports of the host read the fields by name.
class PointResultsAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  using DbGenericResultAccessorC::DbGenericResultAccessorC;
  const char* GetAccessorName() const override { return "Mining"; }

  StringC GetBacksightPtName() const;
  ODM::DbTechnicalPointRefC GetBacksightPt() const;  // null: none that is still in the job
  double GetGradeHgt() const;
  bool HasResForePt() const;  // a foresight of a stored setup

  // A null point takes the reference away.
  void SetBacksight(const StringC& id, const ODM::DbTechnicalPointRefC&);
  void SetGradeHgt(double);

  // ---- Points of a setup. Sets count from 1

  void SetSingleMeas(int set, bool isBacksight);
  void SetResForePt(const StringC&), SetResBackPt(const StringC&);
  void SetResForePtDelHz(double);
  void SetErrors(int set, const TBLEx::FaceDifferencesT&);

  // ---- Points of grades and offsets

  void SetGrade(double heightDiff, double chainage, double toChosenChainage, double gradeHeight, double angle,
                double ratio);
  void SetOffset(int direction, double);
};

// What belongs to a whole run: the setup, or the slope of the drive.
class ApplicationResultsAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  using DbGenericResultAccessorC::DbGenericResultAccessorC;
  const char* GetAccessorName() const override { return "Mining"; }

  void SetTolerances(const ConfigTolerancesC&, int profile, int sets);
  void SetSetup(uint32_t id, const ODM::DbTechnicalPointRefC& peg, const ODM::DbTechnicalPointRefC& backsight);
  void SetSetupHeights(double gradeOfPeg, double gradeOfBacksight, double instrument);
  // NaN: the user has not chosen it.
  void SetDefinedGrade(double shift, double angle, bool isUp, double chainage);
};
}
