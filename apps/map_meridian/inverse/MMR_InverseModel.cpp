#include "inverse/MMR_InverseModel.h"

#include "app/Helpers.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "measure/Backsight.h"

namespace MMR {
namespace {
constexpr int HEIGHT_ONLY = 1, PLAN_ONLY = 2;

// Heights are compared in one system: the job's where it can be had. 0, or the number of the message
int ToJobGrid(SDI::PositionC& position) {
  try {
    const CVT::ConverterC converter;
    if (position.GetNumOfDimensions() == HEIGHT_ONLY)
      converter.ToOrthometric(position);
    else
      converter.ToLocalGrid(position);
    return 0;
  } catch (const CVT::ErrorC& error) {
    error.Report();
    return CVT::ErrorC::ToMessageNumber(error.GetErrorCode());
  }
}
}

InverseResultT InverseC::Compute(SDI::PositionC from, SDI::PositionC to, InverseC& out, int& message) {
  out = {};
  const int fromDimension = from.GetNumOfDimensions(), toDimension = to.GetNumOfDimensions();
  if (fromDimension == 0 || toDimension == 0) return InverseResultT::NoPoint;
  if (fromDimension + toDimension == HEIGHT_ONLY + PLAN_ONLY && fromDimension != toDimension)
    return InverseResultT::NothingShared;
  if ((message = ToJobGrid(from))) return InverseResultT::FromNotConverted;
  if ((message = ToJobGrid(to))) return InverseResultT::ToNotConverted;

  const bool heights = fromDimension != PLAN_ONLY && toDimension != PLAN_ONLY &&
                       from.GetCRS().GetHeightKind() == to.GetCRS().GetHeightKind();
  if (heights) out.heightDiff = to.GetOrd3() - from.GetOrd3();
  if (fromDimension == HEIGHT_ONLY || toDimension == HEIGHT_ONLY) return InverseResultT::Computed;

  double azimuth = 0, zenith = 0, slopeDist = 0, horizontalDist = 0, heightDiff = 0, gamma = 0;
  const MAT::ResultT code = MAT::Inverse(azimuth, zenith, slopeDist, horizontalDist, heightDiff, from, to);
  out.vertical = code == MAT::MAT_SamePoint;
  if (!out.vertical && code != MAT::MAT_2DSolution && code != MAT::MAT_3DSolution) return InverseResultT::NothingShared;
  out.deltaNorth = to.GetOrd1() - from.GetOrd1();
  out.deltaEast = to.GetOrd2() - from.GetOrd2();
  out.horizontalDist = horizontalDist;
  if (!out.vertical) {
    out.azimuth = azimuth;
    if (!MAT::MeridianConvergence(from, gamma)) gamma = 0;  // as in a setup without projection
    MAT::AdjustAngle(gamma += azimuth);
    out.trueAzimuth = gamma;
  }
  if (heights) {
    out.slopeDist = out.vertical ? std::abs(*out.heightDiff) : slopeDist;
    out.zenith = out.vertical ? ZETA::PI / 2 : zenith;
  }
  return InverseResultT::Computed;
}

InverseResultT InverseModelC::Compute(int& message) {
  result = {};
  message = 0;
  SDI::PositionC fromPosition, toPosition;
  if (!ABL::DBCommonFunctionsC::GetPosition(from.point, fromPosition) ||
      !ABL::DBCommonFunctionsC::GetPosition(to.point, toPosition))
    return InverseResultT::NoPoint;
  const InverseResultT outcome = InverseC::Compute(fromPosition, toPosition, result, message);
  if (!TBL::STP::IsOnMap(from.point)) result.trueAzimuth = result.azimuth;  // as in a setup there
  return outcome;
}
}
