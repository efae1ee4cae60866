#include <shapefil.h>

#include "brannlib/files/IO_Files.h"
#include "gui/Config.h"
#include "zones/LYT_ZoneSource.h"

namespace LYT {
namespace {
constexpr uint64_t LARGEST_FILE = 512 << 20;

// The library says on the terminal what is wrong; here the user hears it.
SAHooks GetQuietHooks() {
  SAHooks hooks;
  SASetupDefaultHooks(&hooks);
  hooks.Error = [](const char*) {};
  return hooks;
}

StringC ReadText(const char* bytes) {
  const StringC text = StringC::FromUtf8(bytes);
  return text.Find(L'\xFFFD') < 0 ? text : StringC(bytes);
}

int FindField(DBFHandle table, const char* wanted) {
  for (int i = 0; i < DBFGetFieldCount(table); ++i) {
    char name[XBASE_FLDNAME_LEN_READ + 1] = {};
    DBFGetFieldInfo(table, i, name, nullptr, nullptr);
    if (strcasecmp(name, wanted) == 0) return i;
  }
  return -1;
}

// False: the parts don't fit the points.
bool TakeRings(const SHPObject& shape, std::vector<RingT>& rings) {
  for (int part = 0; part < shape.nParts; ++part) {
    const int from = shape.panPartStart[part],
              to = part + 1 < shape.nParts ? shape.panPartStart[part + 1] : shape.nVertices;
    if (from < 0 || to < from || to > shape.nVertices) return false;
    RingT ring;
    for (int i = from; i < to; ++i) {
      if (!std::isfinite(shape.padfX[i]) || !std::isfinite(shape.padfY[i])) return false;
      ring.push_back({shape.padfX[i], shape.padfY[i]});
    }
    const auto isSame = [](const auto& a, const auto& b) { return std::hypot(a.x - b.x, a.y - b.y) <= 0.001; };
    while (ring.size() > 1 && isSame(ring.front(), ring.back())) ring.pop_back();
    if (ring.size() >= 3) rings.push_back(std::move(ring));
  }
  return true;
}
}

ZoneResultT ReadShapefile(const StringC& path, ZoneSourceS& source) {
  source = {ZFT_Shapefile, path};
  source.unit = GUI::ConfigC::Instance()->GetDistanceUnit();
  const StringC base = path.Left(path.GetLength() - 4);
  const std::string name = path.ToPath().string();  // the library cuts it at its last dot
  for (const auto& [lower, upper] : {std::pair(L".shp", L".SHP"), {L".shx", L".SHX"}, {L".dbf", L".DBF"}}) {
    source.failedFile = base + (IO::File::Exists(base + upper) ? upper : lower);
    if (!IO::File::Exists(source.failedFile)) return ZR_NotOpened;
    if (IO::File::GetSize(source.failedFile) > LARGEST_FILE) return ZR_TooBig;
    source.time = std::max(source.time, IO::File::GetLastWriteTime(source.failedFile));
  }
  SAHooks hooks = GetQuietHooks();
  const std::unique_ptr<DBFInfo, decltype(&DBFClose)> table(DBFOpenLL(name.c_str(), "rb", &hooks), DBFClose);
  if (!table) return ZR_Damaged;
  source.failedFile = path;
  const std::unique_ptr<SHPInfo, decltype(&SHPClose)> file(SHPOpenLL(name.c_str(), "rb", &hooks), SHPClose);
  if (!file) return ZR_Damaged;
  int records = 0, type = 0;
  SHPGetInfo(file.get(), &records, &type, nullptr, nullptr);
  if (type != SHPT_POLYGON && type != SHPT_POLYGONZ && type != SHPT_POLYGONM) return ZR_OtherKind;
  source.records = unsigned(records);
  const int description = FindField(table.get(), "Type");
  for (int i = 0; i < records; ++i) {
    const std::unique_ptr<SHPObject, decltype(&SHPDestroyObject)> shape(SHPReadObject(file.get(), i), SHPDestroyObject);
    std::vector<RingT> rings;
    if (!shape || !TakeRings(*shape, rings)) return ZR_Damaged;
    SourceZoneS zone;
    if (description >= 0 && i < DBFGetRecordCount(table.get()) && !DBFIsAttributeNULL(table.get(), i, description))
      zone.description = ReadText(DBFReadStringAttribute(table.get(), i, description));
    for (RingsT& outline : GroupRings(std::move(rings))) {
      if (source.zones.size() == MAX_ZONES) return ZR_TooBig;
      zone.name = StringC::Formatted(L"%d", source.zones.size());
      zone.rings = std::move(outline);
      for (const RingT& ring : zone.rings) source.vertices += ring.size();
      source.zones.push_back(zone);
    }
  }
  return source.zones.empty() ? ZR_NoZones : ZR_Ok;
}
}
