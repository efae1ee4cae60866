#pragma once
#include "base/Std.h"
#include "job/Application.h"
#include "job/Measurement.h"
#include "job/Points.h"
#include "measure/Sensor.h"

// Stations of the total station.
namespace TBL::STP {
class SetupHelperC {
 public:
  // Settings for measuring known points: prism, single distances, automatic aiming. False: no instrument.
  static bool ActivateSetupMeasConfig();
  static bool CanContinueOpenSetup();  // a setup of this job was begun and not finished
  static bool MayBegin();              // no app rests on the station in force, and no other setup is open
  static bool ResetBacksight();        // opens the screen that measures the backsight anew

  // ---- The station in force

  // False: it came with another job, the tripod was carried on, or its point has other coordinates by now, and nobody
  // has said that the instrument stands there.
  static bool IsStationOfJob();
  static ODM::DbTechnicalPointRefC GetStationPoint();  // in the measuring job; null: it is not there
  static StringC GetStationId();                       // as its point is called by now; empty: no station
  static StringC DescribeStation();                    // with the distance to its point, should that lie elsewhere
  static void AcceptStation();                         // somebody has; the job gets the station with its point
  static void DoubtStation();                          // the tripod was carried on without a new station
  static bool IsStationOfFormerDay();                  // nobody has set or accepted it since
  static void OnCoordSystemChosen();                   // its point may lie elsewhere in the grid

  // ---- Marks that the office has surveyed

  static std::vector<ODM::DbDatabaseC*> GetJobsOfMarks();  // the control jobs, without one the data job
  // Where one lies, in the grid of this job. Without dimensions: none has this id.
  static SDI::PositionC FindInDataJob(const StringC& id);
  struct MarkS {
    SDI::PositionC place;
    StringC job;
    double created = 0;  // that job
  };
  static std::vector<MarkS> FindInDataJobs(const StringC& id);  // control jobs may have it at several places
  static double GetDistance(const SDI::PositionC&, const SDI::PositionC&);  // in plan when one has no height
  // Of a mark that was levelled in this job, or whose height was typed alone, that height counts, also for the next
  // station there. False: its height is another one altogether.
  static bool TakeOwnHeight(const StringC& id, SDI::PositionC& mark);
};

// Puts a station in force that stands on a known point and is turned by one direction. Job and instrument get it
// together.
struct StationSetupC {
  bool Apply() const;  // false: everything is as it was
  static void ShowLastError();

  int method = SDI::TPSSetupDataC::SM_KnownAzimuth;
  ODM::DbTechnicalPointRefC station;
  double instrumentHeight = 0;
  StringC backsightId;
  TPI::MeasDataC sight;                                                      // to the backsight
  double azimuth = NAN;                                                      // of that sight
  std::vector<std::pair<ODM::DbTechnicalPointRefC, TPI::MeasDataC>> others;  // targets that the station rests on, too

 private:
  bool Write(ODM::DbDatabaseC&, const TPI::InstrumentSetupC&) const;
};

// The records of the measuring job that a measurement refers to. Each is written when it is first needed, and anew when
// the instrument has changed.
class CurrentRecordsC {
 public:
  static ODM::DbInstrumentRefC GetInstrument();
  static ODM::DbInstrumentRefC GetReceiver();
  static ODM::DbTPSCalibrationRefC GetCalibration();
  static ODM::DbTPSCorrectionRefC GetCorrection();
  static ODM::DbTPSInstrumentSetupRefC GetSetup();
  static void SetSetup(const ODM::DbTPSInstrumentSetupRefC&);  // the record of the station in force
  static bool Update();                                        // all of them; false: one could not be written
};

// The results of a setup with several targets, in the record of its run: AttachResults first.
class SetupResultsC : public ODM::DbGenericResultAccessorC {
 public:
  static constexpr int MAX_TARGETS = 30;

  // Slots from 1; targets beyond the last have their point results alone. Usage 3: not used.
  void SetTarget(int slot, const ODM::DbTechnicalPointRefC& source, const ODM::DbTechnicalPointRefC& computed,
                 int usage);
  void SetScale(double);               // 0: none was computed
  void SetMethodName(const StringC&);  // "Least Squares", "Robust", "Helmert"
  void SetHelmertHeightMethod(int);
  void SetTolerances(double ori, double pos, double height);
};
}
