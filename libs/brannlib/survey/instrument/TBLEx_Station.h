#pragma once
#include "base/Std.h"
#include "geometry/Types.h"
#include "measure/TblMeasurement.h"

namespace TBLEx {
// What a station has in place of a backsight's id when none was sighted. A job tells it from a typed id by nothing
// else.
inline constexpr const wchar_t *BACKSIGHT_None = L"unknown", *BACKSIGHT_AzimuthFix = L"AZF_BACK",
                               *BACKSIGHT_Tabuloplan = L"TABULO_Ori";
bool IsBacksight(const StringC& id);  // none of these

// A new station as the user describes it.
struct StationT {
  ODM::DbTechnicalPointRefC Station = {};
  double InstrumentHeight = 0;
  StringC BacksightId = BACKSIGHT_None;
  double Azimuth = GMP::NaN();  // NaN: the direction stays as it reads
};

// From the sight to the backsight: that of TBL::MeasurementC::MeasureDirection stands in the survey model. False: the
// user knows why, job and instrument are as they were.
bool SetStationFromMeasurement(const StationT&, const TPI::MeasDataC& sight);
// What reads hz reads azimuth afterwards; NaN: where the telescope points, in either face. Makes no record in the job.
bool TurnOrientation(double azimuth, double hz = GMP::NaN());
}
