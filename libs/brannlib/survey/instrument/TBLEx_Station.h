#pragma once
#include "base/Std.h"
#include "geometry/Types.h"
#include "measure/TblMeasurement.h"

namespace TBLEx {
// A new station as the user describes it.
struct StationT {
  ODM::DbTechnicalPointRefC Station = {};
  double InstrumentHeight = 0;
  StringC BacksightId = L"unknown";
  double Azimuth = GMP::NaN();  // NaN: the direction stays as it reads
};

// From the sight to the backsight: that of TBL::MeasurementC::MeasureDirection stands in the survey model. False: the
// user knows why, job and instrument are as they were.
bool SetStationFromMeasurement(const StationT&, const TPI::MeasDataC& sight);
// What reads hz reads azimuth afterwards; NaN: where the telescope points, in either face. Makes no record in the job.
bool TurnOrientation(double azimuth, double hz = GMP::NaN());
}
