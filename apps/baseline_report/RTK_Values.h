#pragma once
#include "RTK_Texts.h"
#include "job/Points.h"

// Values of a report and their texts. A number that is not known is NaN here and "----" in the report.
namespace RTK {
constexpr double UNKNOWN = std::numeric_limits<double>::quiet_NaN();

struct GridPlaceT {
  double east = UNKNOWN, north = UNKNOWN, height = UNKNOWN;
  int heightKind = 0;                       // of SDI::CrsC
  double rms2d = UNKNOWN, rms1d = UNKNOWN;  // standard deviations in plan and height
};
GridPlaceT ToLocalGrid(const SDI::PositionC&);              // of the active coordinate system
std::array<double, 3> ToCartesians(const SDI::PositionC&);  // WGS 84

StringC FormatLength(double metres);      // user's unit and decimals
StringC FormatAngle(double radians);      // likewise
StringC FormatParameter(double radians);  // with the digits that a rotation of a second of arc needs, and its unit
StringC FormatTime(double day);           // 2024-01-02 08:00; empty for a time that is not set
StringC FormatPointId(const ODM::DbTechnicalPointRefC&);
StringC GetHeightSymbol(int heightKind);  // h above the ellipsoid, H above the geoid

int GetExtraDecimals();  // of the user's lengths, beyond three: columns are wider by them
}
