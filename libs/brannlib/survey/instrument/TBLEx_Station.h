#pragma once
#include "base/Std.h"
#include "measure/TblMeasurement.h"
#include "geometry/Types.h"

namespace TBLEx {
struct StationT { ODM::DbTechnicalPointRefC Station = {};  double InstrumentHeight = 0;  StringC BacksightId = L"unknown";  double Azimuth = GMP::NaN(); };   // NaN: the direction as it reads
bool MeasureForStation(TBL::MeasurementC&);    // steps 9 (only with ATR), 7, 5, measuring only: no point is stored
bool SetStationFromMeasurement(const StationT&, const TPI::MeasDataC* = nullptr);    // null: the instrument's last one. False: the user knows why, job and instrument are as they were
ODM::DbTechnicalPointRefC FindStationPoint(const StringC& id);             // the newest of that id in the measuring job
bool TurnOrientation(double azimuth, double hz = GMP::NaN());                // what reads hz (NaN: where the telescope points, in either face) reads azimuth afterwards; no job record
}
