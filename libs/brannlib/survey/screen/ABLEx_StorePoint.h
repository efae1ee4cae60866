#pragma once
#include "base/Std.h"
#include "measure/GblMeasurement.h"
#include "measure/TblMeasurement.h"

namespace ABLEx {
// each may be empty
struct StoreStepsT {
  std::function<bool()> Check = {};  // the app's rules for id and entries; questions. Nothing has happened yet
  // a record is reserved, nothing is written: compute with it, ask, replace position or measurement of the
  // survey model
  std::function<bool(ABL::MeasResultsC&)> Prepared = {};
  // inside the write of the point: records, code, lines. No question here
  std::function<bool(ABL::MeasResultsC&)> Write = {};
  std::function<void(ABL::MeasResultsC&)> Stored = {};  // after the commit
  // its coding page, when in front and filled, stores instead; lines begun there get the point
  class SurveyTabbedDialog* Dialog = nullptr;
  // lines that the coding page began open as edit pages under this controller id and the next ones
  int FeatureEditId = 107;
  int ResultKind = 0;           // 0: total station as set at start, GNSS 51 or 50 by the fix. ShapeAudit with GNSS: 52
  bool KeepOccupation = false;  // GNSS: the position is none of the occupation that runs, which goes on
  bool Quiet = false;           // the app announces the point itself (PlumbRay, ShotSheet)
};
}

// True: the point and everything of `Write` are in the job. False: nothing is, the user knows why, and position and
// measurement of the survey model are those from before, so that the same key can try again.
namespace TBLEx {
bool StorePoint(TBL::MeasurementC&, const ABLEx::StoreStepsT&);
}

namespace GBLEx {
bool StorePoint(GBL::MeasurementC&, const ABLEx::StoreStepsT&);
}
