#pragma once
#include "base/Std.h"
#include "measure/GblMeasurement.h"
#include "measure/TblMeasurement.h"

namespace ABLEx {
// What an app adds to the way of a point into the job. Each may be empty.
struct StoreStepsT {
  // The app's rules for id and entries; questions. Nothing has happened yet.
  std::function<bool()> Check = {};
  // A record is reserved, nothing is written: compute with it, ask, replace position or measurement of the survey
  // model.
  std::function<bool(ABL::MeasResultsC&)> Prepared = {};
  // Inside the write of the point: records, code, lines. No question here.
  std::function<bool(ABL::MeasResultsC&)> Write = {};
  std::function<void(ABL::MeasResultsC&)> Stored = {};  // after the commit
  // Its coding page, when in front and filled, stores instead. Lines begun there get the point, and open as edit pages
  // under the controller ids from 107 on.
  class SurveyTabbedDialog* Dialog = nullptr;
  int ResultKind = 0;  // 0: total station as set at start, GNSS 51 or 50 by the fix
  // GNSS: the position is none of the occupation that runs, which goes on.
  bool KeepOccupation = false;
  bool Quiet = false;  // the app announces the point itself
};
}

namespace TBLEx {
// True: the point and everything of Write are in the job. False: nothing is, the user knows why, and position and
// measurement of the survey model are those from before, so that the same key can try again.
bool StorePoint(TBL::MeasurementC&, const ABLEx::StoreStepsT&);
}

namespace GBLEx {
bool StorePoint(GBL::MeasurementC&, const ABLEx::StoreStepsT&);
}
