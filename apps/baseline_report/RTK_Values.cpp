#include "RTK_Values.h"

#include "base/Zeta.h"
#include "geometry/Cvt.h"
#include "gui/ComboLine.h"
#include "gui/Config.h"

namespace RTK {
namespace {
using LineT = GUI::ComboLineCtrlC;

StringC Format(double value, int kind, bool withUnit = false, int decimals = -1) {
  return std::isfinite(value) ? GUI::Value2String(value, kind, withUnit, decimals) : L"----";
}
}

GridPlaceT ToLocalGrid(const SDI::PositionC& position) {
  GridPlaceT place;
  SDI::PositionC grid;
  if (!CVT::TryToLocalGrid(position, grid)) return place;
  const int dimensions = grid.GetNumOfDimensions();
  if (dimensions >= 2) {
    place.east = grid.GetOrd2();
    place.north = grid.GetOrd1();
  }
  if (dimensions == 1 || dimensions == 3) place.height = grid.GetOrd3();
  place.heightKind = grid.GetCRS().GetHeightKind();
  grid.GetQuality().GetCQ(2, place.rms2d);
  grid.GetQuality().GetCQ(1, place.rms1d);
  return place;
}

std::array<double, 3> ToCartesians(const SDI::PositionC& position) {
  SDI::PositionC place = position;
  try {
    CVT::ConverterC().ToWgs84Cartesian(place);
  } catch (const CVT::ErrorC&) {  // without height, or outside the system
    return {UNKNOWN, UNKNOWN, UNKNOWN};
  }
  if (place.GetNumOfDimensions() == 0) return {UNKNOWN, UNKNOWN, UNKNOWN};
  return {place.GetOrd1(), place.GetOrd2(), place.GetOrd3()};
}

StringC FormatLength(double metres) { return Format(metres, LineT::IC_Distance); }
StringC FormatAngle(double radians) { return Format(radians, LineT::IC_Angle); }
StringC FormatParameter(double radians) {
  constexpr int DECIMALS = 9;
  return Format(radians, LineT::IC_Angle, true, DECIMALS);
}

StringC FormatTime(double day) {
  if (!(day > 0)) return {};
  constexpr double HALF_SECOND = 0.5 / 86400;  // day values lie a little beside whole minutes
  int year, month, date, hour, minute;
  double second;
  ZETA::MjdToCalendar(day + HALF_SECOND, year, month, date, hour, minute, second);
  return StringC::Formatted(L"%04d-%02d-%02d %02d:%02d", year, month, date, hour, minute);
}

StringC FormatPointId(const ODM::DbTechnicalPointRefC& point) {
  return point.IsValid() ? point->GetPointId().Left(ODM::DbAbstractPointC::MAX_POINT_ID_SIZE) : StringC();
}

StringC GetHeightSymbol(int heightKind) {
  return heightKind == SDI::CrsC::HK_Ellipsoidal ? L"h" : heightKind == SDI::CrsC::HK_Orthometric ? L"H" : L"";
}

int GetExtraDecimals() { return GUI::ConfigC::Instance()->GetDecimalPlacesDistance() - 3; }
}
