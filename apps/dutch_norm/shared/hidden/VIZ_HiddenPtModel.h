#pragma once
#include "geometry/Result.h"
#include "job/KeptPoint.h"
#include "model/VIZ_BaseSurveyModel.h"

namespace VIZ {
// A point that no prism reaches, found in the plane from points of the job.
class HiddenPtModelC : public GUI::ModelC {
 public:
  explicit HiddenPtModelC(BaseSurveyModelC* common);
  BaseSurveyModelC* GetCommonModel() const { return m_common.p; }
  ConfigModelC& GetConfig() const { return *m_common->GetConfigModel(); }

  enum LocationT { L_Right, L_Left };            // of the line from the first point to the second
  enum DirectionT { D_ToHidden, D_FromHidden };  // how the azimuth point lies

  HiddenPtMethodT Method;
  ODM::DbTechnicalPointRefC Point, PointB, AzimuthPoint;
  double Azimuth = 0;                                    // radians
  double Distance = GMP::NaN(), DistanceB = GMP::NaN();  // taped level, in metres
  LocationT Location = L_Right;
  DirectionT Direction = D_ToHidden;

  // ---- Each answers with what is wrong; empty: done. The inputs stay

  StringC ComputePoint(ODM::DbTechnicalPointRefC** culprit = nullptr);  // the point that it is about
  StringC ComputeAzimuth();                                             // from the azimuth point
  // Another app may have corrected, replaced or averaged those that azimuth and hidden point were computed from. With
  // another method the azimuth may count from the other end.
  void FollowAzimuth();
  StringC ComputeAgain();
  // In the grid: the hidden point, then those that it was found from.
  const std::vector<SDI::PositionC>& GetPositions() const { return m_positions; }

  // Into the measuring job, with its codes. Null: the user knows why not.
  ODM::DbTechnicalPointRefC Store();

 private:
  struct BetweenS {
    ODM::KeptPointC from, to;
    DirectionT direction = D_ToHidden;
    double azimuth = GMP::NaN();  // as it was computed: with another one it no longer counts
  };
  StringC ComputeAzimuth(BetweenS);
  void Mark(SDI::PositionC&) const;
  ODM::DbApplicationRefC StoreInputs(ODM::DbDatabaseC&) const;
  Ptr<BaseSurveyModelC> m_common;
  std::vector<SDI::PositionC> m_positions;
  std::array<ODM::KeptPointC, 2> m_inputs;  // of the hidden point
  BetweenS m_between;
};
}
