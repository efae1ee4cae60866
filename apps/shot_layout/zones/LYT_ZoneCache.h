#pragma once
#include "geometry/RecordStore.h"
#include "zones/LYT_Zones.h"

// The file in which the zones of one source are kept: converted into the grid of the working job and widened.
namespace LYT {
constexpr size_t MAX_ZONES = 65000;

// What the zones depend on. They are good as long as it is the same.
struct CacheKeyS {
  int sourceType = 0;
  double time = 0;                // of the source's last change
  unsigned zones = 0;             // that the source has
  int unit = 0;                   // of its lengths: GUI::ConfigC::GetDistanceUnit; 0 also where it has one of its own
  std::array<StringC, 4> system;  // names in the coordinate system of the working job
  std::array<std::array<double, 2>, 4> corners{};  // of the source's extent, easting and northing in the grid
  bool operator==(const CacheKeyS&) const = default;
};

// Writes beside the old file and replaces it with Commit: after a failure or a cut the old one stands.
class ZoneCacheWriterC {
 public:
  ZoneCacheWriterC(const StringC& path, const CacheKeyS&);
  ~ZoneCacheWriterC();
  ZoneCacheWriterC(const ZoneCacheWriterC&) = delete;
  bool Add(const ZoneC&);
  bool Commit();

 private:
  const std::filesystem::path m_path, m_fresh;
  GMP::RecordStoreC m_store;
  bool m_ok;
};

// Nothing: there is no such file, or none of this version.
std::optional<CacheKeyS> ReadCacheKey(const StringC& path);
// False: a record is damaged.
bool ReadZones(const StringC& path, const std::function<bool(ZoneKindT, const WindowS&)>& isWanted,
               std::vector<ZoneC>&);
// Deletes the oldest ones in the folder until four are left, that one counted.
void PruneCaches(const StringC& path);
}
