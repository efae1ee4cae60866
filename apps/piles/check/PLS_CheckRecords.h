#pragma once
#include "asbuilt/PLS_Calculation.h"
#include "job/Database.h"
#include "model/PLS_Model.h"

namespace PLS {
// How stored checks are named, and their way into the measuring job.
struct CheckRecordsC {
  static constexpr int LONGEST_ID = 15;  // centres have one letter more

  static StringC BuildResultsId(const StringC& typed, const StringC& pileName, PilesConfigModelC::ResultsIdModeT);
  static bool IsTaken(ODM::DbDatabaseC&, const StringC& resultsId);
  static StringC LoadNextResultId(ODM::DbDatabaseC&);                // empty: none was kept
  static void StoreNextResultId(ODM::DbDatabaseC&, const StringC&);  // in the caller's transaction

  // Centres, contours, axis and values, in the caller's transaction.
  static void Store(ODM::DbDatabaseC&, const StringC& resultsId, const CheckC&, const DesignPileC&,
                    const DesignPileSize&, const PilesConfigModelC::CheckT&);
};
}
