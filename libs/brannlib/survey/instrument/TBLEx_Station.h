#pragma once
#include "base/Std.h"
#include "geometry/Types.h"
#include "measure/TblMeasurement.h"

namespace TBLEx {
// NaN: the direction as it reads
struct StationT {
  ODM::DbTechnicalPointRefC Station = {};
  double InstrumentHeight = 0;
  StringC BacksightId = L"unknown";
  double Azimuth = GMP::NaN();
};

// From the sight to the backsight: that of TBL::MeasurementC::MeasureDirection stands in the survey model. False: the
// user knows why, job and instrument are as they were.
bool SetStationFromMeasurement(const StationT&, const TPI::MeasDataC& sight);
ODM::DbTechnicalPointRefC FindStationPoint(const StringC& id);  // the newest of that id in the measuring job
// what reads hz (NaN: where the telescope points, in either face) reads azimuth afterwards; no job record
bool TurnOrientation(double azimuth, double hz = GMP::NaN());
}
