#pragma once
#include "base/Std.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/method/CW_SetoutMethod.h"

namespace CWT {
using SectionT = Ptr<CW::CrossSectionC>;
class TunnelLayerC
    : public CW::RoadLayerC {  // one profile a chainage, turned by the super-elevation, moved by the shift
 public:
  void CutLayer(const GMP::LineC&, const RCL::ChainageC&, CW::CrossSectionC&) override;
  virtual void ResetCache();
  int GetCutStatus() const;
  bool CutLayerScaled(const GMP::LineC&, const RCL::ChainageC&, CW::CrossSectionC&, CW::CrossSectionC& scaled);
  bool CutSectionAtChainage(const RCL::ChainageC&, CW::CrossSectionC&);
  bool CutLayerWithShift(const GMP::LineC&, const RCL::ChainageC&, const RCL::DoubleC& shift, CW::CrossSectionC&,
                         CW::CrossSectionC& scaled, RCL::DoubleC& rotation);
  int GetSectionReferenceHeight(const CW::CrossSectionC&, RCL::DoubleC&) const;
  bool HasProfiles() const;
  bool IsProfileRotationActive() const;
  const std::vector<ODM::DbRoadSuperElevationC>& GetSuperElevations() const;
  CW_GETSET(int, ProfileDirection)
  void DetermineProfileDirection();
};                     // 1 clockwise, 2 not
class ProfileFrameC {  // the plane in which a profile lies: for points, the profile in space and the surface
 public:
  static bool Create(const TunnelLayerC&, const RCL::ChainageC&, ProfileFrameC&);
  GMP::Point3DC ToSpace(double offset, double height) const;
  GMP::Point3DC ToSection(const GMP::Point3DC&) const;

 private:
  GMP::Point3DC m_axis;
  double m_azimuth = 0, m_grade = 0;
};  // grade 0: upright profiles
class TunnelSetoutModelC
    : public CW::SetoutModelC {  // StorePointResult, GetSetoutTypeName: of CheckModelC, StakeModelC
 public:
  TunnelSetoutModelC();
  SectionT GetCrossSection() const;
  SectionT GetCrossSectionScaled() const;
  SectionT GetMeasuredCrossSectionScaled() const;
  Ptr<GMP::Polyline3DC> GetProfilePolyline() const;
  bool StoreApplSettings() override;
  bool IsOutOfTolerance() override;
  bool LoadCfgSetData() override;
  bool StoreCfgSetData() override;
};
class TunnelSetoutMethodI : public CW::SetoutMethodI {
 public:
  using SetoutMethodI::SetoutMethodI;
  int CalcDesignPoint(bool dropLineInfo) override;
  bool ComputeCoordFromCentreline(const RCL::ChainageC&, const RCL::DoubleC& offset, const RCL::DoubleC& height,
                                  GMP::Point3DC&);
  virtual int CalculateDefinedOffsets(const RCL::ChainageC&, const SectionT&, bool quiet);
  virtual bool ShowCalcMessage(int status, const SectionT&);
  bool CreateProfilePolyline3D(const RCL::ChainageC&);

 protected:
  void CalcMethodResults() override;
  virtual int CalculateTunnelResults(const SectionT&);
};
}
