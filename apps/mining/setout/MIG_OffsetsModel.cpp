#include "setout/MIG_OffsetsModel.h"

namespace MIG {
OffsetsModelC::OffsetsModelC() {
  AddItem(MI_DefOffsetDir, VT_Short);
  for (int item = MI_DefOffset; item <= MI_Height; ++item) AddItem(item, VT_Real);
  Begin(0);
}

OffsetsModelC::DirectionT OffsetsModelC::GetDirection() const {
  int direction = OD_Down;
  GetItemVal(MI_DefOffsetDir, direction);
  return DirectionT(direction);
}
double OffsetsModelC::GetOffset() const {
  double offset = 0;
  GetItemVal(MI_DefOffset, offset);
  return offset;
}

void OffsetsModelC::Begin(double reflectorHeight) {
  SetItemVal(MI_DefOffsetDir, int(reflectorHeight < 0 ? OD_Up : OD_Down));
  SetItemVal(MI_DefOffsetRL, 0.);
  TakeOffset(std::abs(reflectorHeight), false);
  ForgetPoint();
}
void OffsetsModelC::TakeOffset(double offset, bool reflectorless) {
  SetItemVal(MI_DefOffset, offset);
  SetItemVal(reflectorless ? MI_DefOffsetRL : MI_DefOffsetIR, offset);
}
void OffsetsModelC::UseOffsetOf(bool reflectorless) {
  double offset = 0;
  GetItemVal(reflectorless ? MI_DefOffsetRL : MI_DefOffsetIR, offset);
  SetItemVal(MI_DefOffset, offset);
}

GMP::Point3DC OffsetsModelC::Calculate(const GMP::Point3DC& measured, double azimuth) {
  const double offset = GetOffset(), x = measured.GetX(), y = measured.GetY(), z = measured.GetZ();
  const auto aside = [&](double right) {
    return GMP::Point3DC{x + right * std::cos(azimuth), y - right * std::sin(azimuth), z};
  };
  GMP::Point3DC point;
  switch (GetDirection()) {
    case OD_Left:
      point = aside(-offset);
      break;
    case OD_Right:
      point = aside(offset);
      break;
    case OD_Down:
      point = {x, y, z - offset};
      break;
    case OD_Up:
      point = {x, y, z + offset};
      break;
  }
  ForgetPoint();
  if (!std::isfinite(point.GetX()) || !std::isfinite(point.GetY())) return {};
  SetItemVal(MI_Easting, point.GetX());
  SetItemVal(MI_Northing, point.GetY());
  if (std::isfinite(point.GetZ())) SetItemVal(MI_Height, point.GetZ());
  return point;
}

void OffsetsModelC::ForgetPoint() {
  for (const int item : {MI_Easting, MI_Northing, MI_Height}) SetItemEmpty(item);
}
}
