#pragma once
#include "config/VIZ_Config.h"
#include "job/Database.h"

namespace VIZ {
inline constexpr const wchar_t *TPS_FILE_SUFFIX = L".SFN", *GPS_FILE_SUFFIX = L".cst";

// What a file does not hold as it stands in the job.
struct FileReportS {
  std::vector<StringC> leftOut;    // points and relations: a value is missing, or has no room in its column
  std::vector<StringC> notPlaced;  // stations: their observations are there, their coordinates have no room
  std::vector<StringC> renamed;    // "long id = its short one in the file"
};

// Both write what the job holds and change nothing in it. Failures throw IO::IOException or ODM::DbErrorC; the former
// file stands then.

// Stations, observations and geometric relations of the total station, in records of 64 characters.
FileReportS WriteTpsFile(ODM::DbDatabaseC&, const ConfigModelC& owner, const StringC& path);
// Positions of the satellite receiver, with their quality, and the hidden points that were found from them.
FileReportS WriteGpsFile(ODM::DbDatabaseC&, const StringC& path);

// Writes the files that are due beside the job, and tells the user what he has to know of them. When they are renewed
// he has read that, and hears of failures alone. False: one could not be written.
bool WriteExchangeFiles(const ConfigModelC& owner, bool areRenewed = false);
bool HasExchangeFiles();  // the measuring job, from a survey before
// Somebody has written to the job since. False without files.
bool AreExchangeFilesOutdated();
}
