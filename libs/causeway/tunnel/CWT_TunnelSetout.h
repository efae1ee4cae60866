#pragma once
#include "base/Std.h"
#include "causeway/method/CW_SetoutMethod.h"
#include "causeway/setout/CWT_TunnelData.h"
#include "causeway/tunnel/CWT_TunnelLayer.h"

namespace CWT {
// All values of a point in a tunnel. Its methods fill the sections.
class TunnelSetoutModelC : public CW::SetoutModelC {
 public:
  TunnelSetoutModelC();
  SectionT GetCrossSection() const { return m_defined; }              // at the defined chainage
  SectionT GetCrossSectionScaled() const { return m_definedScaled; }  // moved as the task says; empty: it isn't
  SectionT GetMeasuredCrossSectionScaled() const { return m_measuredScaled; }
  Ptr<GMP::Polyline3DC> GetProfilePolyline() const { return m_polyline; }  // in space
  bool StoreApplSettings() override;
  bool IsOutOfTolerance() override;  // with limits of its own for the distance from the profile
  bool LoadCfgSetData() override;
  bool StoreCfgSetData() override;

 protected:
  bool StoreTunnelPointResult(PointsAccessorC&) const;

 private:
  SectionT m_defined, m_definedScaled, m_measuredScaled;
  Ptr<GMP::Polyline3DC> m_polyline;
};

// A point that is checked against the profile.
class CheckModelC : public TunnelSetoutModelC {
 public:
  bool StorePointResult(const ODM::DbPointResultRefC&) override;

 protected:
  void GetSetoutTypeName(CW::ACS::DbHeaderAccessorC&) const override;
};

class TunnelSetoutMethodI : public CW::SetoutMethodI {
 public:
  using SetoutMethodI::SetoutMethodI;
  void Init() override;
  bool CalcShifts(const RCL::ChainageC&) const override;  // of the pendulum, too
  // The plane of the profile where all shifts have moved it; they stand in the model then
  bool GetShiftedFrame(const RCL::ChainageC&, ProfileFrameC&) const;
  // A place of the profile in space, with all shifts
  bool ComputeCoordFromCentreline(const RCL::ChainageC&, const RCL::DoubleC& offset, const RCL::DoubleC& height,
                                  GMP::Point3DC&);
  bool CreateProfilePolyline3D(const RCL::ChainageC&);  // into the model; false: there is no profile, and it is empty

 protected:
  TunnelSetoutModelC* GetTunnelModel() const;
  Ptr<TunnelLayerC> GetTunnelLayer() const;  // null: another kind is selected
  void HandleChainageChange(RCL::ChainageC&, RCL::DoubleC& distance, const Ptr<RCL::Project3DResultC>&) override;
  void CalcMethodResults() override;
  virtual int CalculateTunnelResults();  // StatusT

 private:
  bool CalcPendularShift(const RCL::ChainageC&) const;
};

// For callers without a screen: how far a point lies from the profile, and which place of it is the nearest. It asks
// and tells nothing.
class InspectMethodC : public TunnelSetoutMethodI {
 public:
  InspectMethodC();
  void CalculateAll() override;
  int CalcDesignPoint(bool) override { return CW::CW_NotOffered; }
};
}
