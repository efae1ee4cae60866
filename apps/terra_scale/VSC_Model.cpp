#include "VSC_Model.h"

#include "VSC_GroundScale.h"
#include "VSC_Texts.h"
#include "geometry/Types.h"

namespace VSC {
namespace {
constexpr unsigned ARCHIVE_KEY = 0, VERSION = 3;
using M = TerraScaleModelC;
constexpr M::ItemT CHOICES[] = {M::MI_SCALE_METHOD, M::MI_COORD_TYPE, M::MI_SITE_COORD_TYPE};
constexpr M::ItemT SWITCHES[] = {M::MI_SHIFT_GROUND_COORD, M::MI_HOLD_SCALE_POINT, M::MI_HOLD_LOCAL_SITE};
constexpr M::ItemT FACTORS[] = {M::MI_GROUND_SCALE_FACTOR, M::MI_GROUND_PPM_FACTOR, M::MI_COMBINED_SCALE_FACTOR,
                                M::MI_COMBINED_PPM_FACTOR};
constexpr M::ItemT POINT[] = {M::MI_EASTING,  M::MI_NORTHING, M::MI_LONGITUDE,
                              M::MI_LATITUDE, M::MI_HEIGHT,   M::MI_PROJECT_MEAN_HEIGHT};
constexpr M::ItemT OFFSETS[] = {M::MI_EASTING_OFFSET, M::MI_NORTHING_OFFSET, M::MI_HEIGHT_OFFSET};
constexpr M::ItemT SITE[] = {M::MI_SITE_EASTING, M::MI_SITE_NORTHING, M::MI_SITE_LONGITUDE, M::MI_SITE_LATITUDE};
}

TerraScaleModelC::TerraScaleModelC(ConfigModelC* config) : m_config(config) {
  for (const ItemT item : {MI_COORD_SYSTEM, MI_NEW_COORD_SYSTEM}) AddItem(item, VT_WString);
  for (const ItemT item : CHOICES) AddItem(item, VT_Short);
  for (const ItemT item : SWITCHES) AddItem(item, VT_Boolean);
  const auto addReals = [this](const auto& items) {
    for (const ItemT item : items) AddItem(item, VT_Real);
  };
  addReals(FACTORS);
  addReals(POINT);
  addReals(OFFSETS);
  addReals(SITE);
}

double TerraScaleModelC::GetReal(ItemT item) const {
  double value = 0;
  GetItemVal(item, value);
  return value;
}
int TerraScaleModelC::GetChoice(ItemT item) const {
  int value = 0;
  GetItemVal(item, value);
  return value;
}
bool TerraScaleModelC::IsOn(ItemT item) const {
  bool value = false;
  GetItemVal(item, value);
  return value;
}
StringC TerraScaleModelC::GetText(ItemT item) const {
  StringC value;
  GetItemVal(item, value);
  return value;
}

void TerraScaleModelC::SetGroundFactor(double factor) {
  if (!IsUsableFactor(factor)) {
    for (const ItemT item : FACTORS) SetItemEmpty(item);
    return;
  }
  lastGroundFactor = factor;
  SetItemVal(MI_GROUND_SCALE_FACTOR, factor);
  SetItemVal(MI_GROUND_PPM_FACTOR, factor - 1);
  SetItemVal(MI_COMBINED_SCALE_FACTOR, 1 / factor);
  SetItemVal(MI_COMBINED_PPM_FACTOR, 1 / factor - 1);
}

// ---- from run to run: an item, or nothing for an empty one, is a text or a number

bool TerraScaleModelC::StoreLastSettings() const {
  CPI::ConfigSetArchiveC archive(VSC_APP_ID, ARCHIVE_KEY);
  archive.SetVersionNumber(VERSION);
  const auto write = [&](ItemT item) { archive.Write(IsItemEmpty(item) ? GMP::NaN() : GetReal(item)); };
  archive.Write(GetText(MI_COORD_SYSTEM));
  archive.Write(GetChoice(MI_SCALE_METHOD));
  archive.Write(GetChoice(MI_COORD_TYPE));
  for (const ItemT item : POINT) write(item);
  write(MI_GROUND_SCALE_FACTOR);
  archive.Write(IsOn(MI_SHIFT_GROUND_COORD));
  for (const ItemT item : OFFSETS) write(item);
  archive.Write(ppmInput);
  archive.Write(IsOn(MI_HOLD_SCALE_POINT));
  archive.Write(IsOn(MI_HOLD_LOCAL_SITE));
  archive.Write(GetChoice(MI_SITE_COORD_TYPE));
  for (const ItemT item : SITE) write(item);
  return archive.Store();
}

void TerraScaleModelC::LoadLastSettings() {
  for (const ItemT item : CHOICES) SetItemVal(item, 0);
  for (const ItemT item : SWITCHES) SetItemVal(item, false);
  CPI::ConfigSetArchiveC archive(VSC_APP_ID, ARCHIVE_KEY);
  unsigned long version = 0;
  if (!archive.Open() || !archive.GetVersionNumber(&version) || version != VERSION) return;
  const auto read = [&](ItemT item) {
    double value = GMP::NaN();
    if (archive.Read(value) && std::isfinite(value)) SetItemVal(item, value);
  };
  const auto readChoice = [&](ItemT item, int last) {
    int value = 0;
    if (archive.Read(value) && value >= 0 && value <= last) SetItemVal(item, value);
  };
  const auto readSwitch = [&](ItemT item) {
    bool value = false;
    if (archive.Read(value)) SetItemVal(item, value);
  };
  StringC name;
  if (archive.Read(name)) SetItemVal(MI_COORD_SYSTEM, name);
  readChoice(MI_SCALE_METHOD, METHOD_PointHeight);
  readChoice(MI_COORD_TYPE, TYPE_Geodetic);
  for (const ItemT item : POINT) read(item);
  read(MI_GROUND_SCALE_FACTOR);
  SetGroundFactor(GetReal(MI_GROUND_SCALE_FACTOR));
  readSwitch(MI_SHIFT_GROUND_COORD);
  for (const ItemT item : OFFSETS) read(item);
  archive.Read(ppmInput);
  readSwitch(MI_HOLD_SCALE_POINT);
  readSwitch(MI_HOLD_LOCAL_SITE);
  readChoice(MI_SITE_COORD_TYPE, TYPE_Geodetic);
  for (const ItemT item : SITE) read(item);
}
}
