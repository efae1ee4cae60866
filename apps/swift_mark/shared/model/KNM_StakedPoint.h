#pragma once
#include "KNM_Api.h"
#include "app/Helpers.h"
#include "job/Points.h"

namespace KNM {
// A staked point, stored or about to be. What is not valid or empty does not belong to it. Metres and radians;
// differences are design minus measured.
struct StakedPointS {
  ODM::DbTechnicalPointRefC point;
  ODM::DbPointResultRefC result;
  StringC id, code, codeDescription, designId, designCode, designCodeDescription, heightSource, description;
  StringC line;  // what was staked, when isLine
  bool isLine = false;
  SDI::PositionC place;  // in the job's grid; empty when it cannot be converted
  ABL::DoubleValueC designEasting, designNorthing, designHeight, designChainage, designOffset, heightOffset,
      designSlope, chainage, offset, distanceAlong, distance, forward, right, eastingDifference, northingDifference,
      heightDifference,  // above 0: fill
      chainageDifference, offsetDifference, azimuth, azimuthDistance;
  std::array<ABL::DoubleValueC, 3> quality;  // of the height, in plan, of both
  double time = 0;

  ABL::DoubleValueC GetEasting() const;
  ABL::DoubleValueC GetNorthing() const;
  ABL::DoubleValueC GetHeight() const;
  void SetPlace(const SDI::PositionC& inGrid, const SDI::PositionC& measured);
};

bool IsAboveZero(double length);  // as it reads: 0.000 is not

KNM_API std::shared_ptr<StakedPointS> ReadStakedPoint(const ODM::DbPointResultRefC&);  // null: no point is left
}
