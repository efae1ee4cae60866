#pragma once
#include "app/AppSystemInfo.h"
#include "job/Database.h"
#include "zones/LYT_ZoneCache.h"
#include "zones/LYT_ZoneGeometry.h"

namespace LYT {
enum ZoneFileTypeT { ZFT_Shapefile = 1, ZFT_ZoneList = 2, ZFT_Job = 3 };

enum ZoneResultT {
  ZR_Ok,
  ZR_NotOpened,
  ZR_Damaged,    // or no such file at all
  ZR_OtherKind,  // a shapefile without areas
  ZR_TooBig,
  ZR_NoZones,
  ZR_BadUnit,      // shapefiles have the user's unit of lengths, and not every one will do
  ZR_OtherSystem,  // the job with the areas
  ZR_NotConverted,
  ZR_NotWritten
};

// A zone as its source has it: x east and y north in the unit of the source, or longitude and latitude in degrees.
struct SourceZoneS {
  ZoneKindT kind = ZK_Polygon;
  StringC name, description;
  double distance = 0;  // radius; half the width of a corridor between two places; how far a polygon is widened
  RingsT rings;
  GMP::PolycurveC curve;  // of an area of a job, in place of rings
};

struct ZoneSourceS {
  ZoneFileTypeT type = ZFT_Shapefile;
  StringC path, description;  // path: of a job its name
  StringC failedFile;         // what ZR_NotOpened and ZR_Damaged are about
  double time = 0;
  int unit = 0;  // of a shapefile's lengths: GUI::ConfigC::GetDistanceUnit, the user's unless the caller knows better
  unsigned records = 0;
  size_t vertices = 0;         // in a file
  bool hasBegunAreas = false;  // a job, with fewer than three corners: they are left out
  std::vector<SourceZoneS> zones;
};

// Each reads the whole source and checks it: of a damaged one nothing is used.
ZoneResultT ReadShapefile(const StringC& path, ZoneSourceS&);
ZoneResultT ReadZoneList(const StringC& path, ZoneSourceS&);
ZoneResultT ReadJobAreas(ODM::DbDatabaseC&, ZoneSourceS&);
// The job must have the coordinate system of the measuring job.
ZoneResultT ReadJobAreas(const ODM::DbDatabaseInfoC&, ABL::AppSystemInfoC::eDevicesT, ZoneSourceS&);

// Do a shapefile's zones miss the window, and touch it in another unit of lengths?
bool SeemsInOtherUnit(const ZoneSourceS&, const CacheKeyS&, const WindowS& window);
// Where the zones of a source are kept: beside it, those of a job in the app's own folder.
StringC GetCachePath(const ZoneSourceS&);
ZoneResultT MakeCacheKey(const ZoneSourceS&, CacheKeyS&);
// Converts the zones into the grid of the working job and writes them. step hears how many per cent are done.
ZoneResultT WriteCache(const ZoneSourceS&, const CacheKeyS&, const std::function<void(int)>& step);
}
