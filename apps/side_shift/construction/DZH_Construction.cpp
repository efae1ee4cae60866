#include "construction/DZH_Construction.h"

#include "base/HostTexts.h"
#include "brannlib/survey/instrument/TBLEx_TapedDistance.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"

namespace DZH {
namespace {
bool IsSolved(MAT::ResultT result) { return result == MAT::MAT_2DSolution || result == MAT::MAT_3DSolution; }

int GetMessage(MAT::ResultT result) {
  switch (result) {
    case MAT::MAT_NoCoordSystem:
    case MAT::MAT_ConversionFailed:
      return MESSAGE_NotConverted;
    case MAT::MAT_OutsideProjection:
      return MESSAGE_OutsideProjection;
    case MAT::MAT_OutsideGeoid:
      return MESSAGE_OutsideGeoidModel;
    case MAT::MAT_OutsideGridShift:
      return MESSAGE_OutsideCorrectionModel;
    default:
      return MESSAGE_NoUsableCoordinates;
  }
}
}

std::variant<SDI::PositionC, ConstructionFaultT> Construct(ConstructionT c) {
  for (const int number : {1, 2}) {
    SDI::PositionC& point = number == 1 ? c.first : c.second;
    if (point.GetNumOfDimensions() < 2) return ConstructionFaultT{number, MESSAGE_NoUsableCoordinates};
    try {
      CVT::ConverterC().ToLocalGrid(point);
    } catch (const CVT::ErrorC& error) {
      return ConstructionFaultT{number, CVT::ErrorC::ToMessageNumber(error.GetErrorCode())};
    }
  }
  double azimuth = 0, zenith = 0, slope = 0, horizontal = 0, height = 0;
  MAT::ResultT result = MAT::Inverse(azimuth, zenith, slope, horizontal, height, c.first, c.second);
  if (!IsSolved(result)) return ConstructionFaultT{0, GetMessage(result)};

  if (c.kind == MeasMethodC::OFF_Ortho) azimuth += M_PI / 2;
  if (c.distance < 0) azimuth += M_PI;
  MAT::AdjustAngle(azimuth);
  SDI::PositionC position;
  const double distance = TBLEx::GetGridDistance(std::abs(c.distance), c.second);
  result = MAT::PolarPoint(position, c.second, distance, azimuth, false);
  if (!IsSolved(result)) return ConstructionFaultT{0, GetMessage(result)};

  const SDI::PositionC& source = c.zChoice == Z_First ? c.first : c.second;
  const bool high = c.zChoice != Z_None && source.GetNumOfDimensions() == 3;
  position.GetCRS() = c.second.GetCRS();
  position.SetCoordinates({position.GetOrd1(), position.GetOrd2(), high ? source.GetOrd3() : SDI::NO_HEIGHT});
  position.SetCoordinateClass(SDI::PositionC::CC_Measured);
  position.SetCoordinateSubClass(SDI::PositionC::CSC_TPS);
  position.SetInstrumentGroup(SDI::PositionC::IG_TPS);
  position.SetCoordinateSourcePos(80);
  position.SetCoordinateSourceHgt(high ? source.GetCoordinateSourceHgt() : 0);
  return position;
}

std::optional<SDI::TPSMeasDataC> ObserveFromStation(const SDI::PositionC& point) {
  TPI::InstrumentSetupC setup;
  TPI::MeasConfigC config;
  TPI::CorrectionsC corrections;
  if (!setup.Get() || !config.Get() || !corrections.Get()) return {};
  const SDI::PositionC& station = setup.GetStationPosition();
  double azimuth = 0, zenith = 0, slope = 0, horizontal = 0, height = 0;
  const auto result = MAT::Inverse(azimuth, zenith, slope, horizontal, height, station, point, MAT::DK_Grid,
                                   setup.GetInstrumentHeight(), config.GetReflectorHeight());
  if (!QTN_ASSERT(IsSolved(result))) return {};
  using enum SDI::TPSMeasDataC::FaceKindT;
  SDI::TPSMeasDataC observed;
  const bool high = station.GetNumOfDimensions() == 3 && point.GetNumOfDimensions() == 3;
  const double up = high ? height + double(config.GetReflectorHeight()) - double(setup.GetInstrumentHeight()) : 0;
  MAT::MeasuredDistance(horizontal, up, corrections, slope, zenith);
  observed.SetHzAngle(azimuth);
  observed.SetVAngle(high ? zenith : M_PI / 2);
  observed.SetSlopeDist(slope);
  observed.SetHorizontalDist(horizontal);
  observed.SetHeightDiff(high ? height : 0);
  observed.SetReflectorHeight(config.GetReflectorHeight());
  observed.SetFaceKind(FK_Face1);
  unsigned valid = SDI::TPSMeasDataC::V_HzAngle | SDI::TPSMeasDataC::V_VAngle | SDI::TPSMeasDataC::V_SlopeDist |
                   SDI::TPSMeasDataC::V_HzDist;
  if (high) valid |= SDI::TPSMeasDataC::V_HeightDiff;
  observed.SetValidFlags(valid);
  return observed;
}
}
