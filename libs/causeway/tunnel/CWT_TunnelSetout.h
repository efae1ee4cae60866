#pragma once
#include "base/Std.h"
#include "causeway/method/CW_SetoutMethod.h"
#include "causeway/setout/CWT_TunnelData.h"
#include "causeway/tunnel/CWT_Profiles.h"

namespace CWT {
// All values of a point in a tunnel. Its methods fill the sections.
class TunnelSetoutModelC : public CW::SetoutModelC {
 public:
  TunnelSetoutModelC();
  SectionT GetCrossSection() const { return m_defined; }              // at the defined chainage
  SectionT GetCrossSectionScaled() const { return m_definedScaled; }  // moved as the task says; empty: it isn't
  SectionT GetMeasuredCrossSectionScaled() const { return m_measuredScaled; }
  Ptr<GMP::Polyline3DC> GetProfilePolyline() const { return m_polyline; }  // in space
  ProfilesContainerC& GetProfiles() { return m_profiles; }
  bool StorePointResult(const ODM::DbPointResultRefC&) override;
  bool StoreApplSettings() override;
  bool IsOutOfTolerance() override;  // with limits of its own for the distance from the profile
  bool LoadCfgSetData() override;
  bool StoreCfgSetData() override;

 private:
  SectionT m_defined, m_definedScaled, m_measuredScaled;
  Ptr<GMP::Polyline3DC> m_polyline;
  ProfilesContainerC m_profiles;
};

// A point that is checked against the profile.
class CheckModelC : public TunnelSetoutModelC {
 protected:
  void GetSetoutTypeName(CW::ACS::DbHeaderAccessorC&) const override;
};

// A point against the profile where it lies, and the point that is to be staked. The application gives it a model: one
// for checking or one for staking.
class TunnelSetoutMethodI : public CW::SetoutMethodI {
 public:
  using SetoutMethodI::SetoutMethodI;
  void Init() override;
  // StatusT. The place at the defined chainage: by offsets, or by a place on the profile
  int CalcDesignPoint(bool dropLineInfo) override;
  // Turns a place on the profile into the defined offsets; what fails leaves them, and the user is told unless quiet
  virtual int CalculateDefinedOffsets(const CW::CrossSectionC&, bool quiet);
  // Tells why, and brings what the user entered to the nearest value that the profile allows. True: there is nothing to
  // tell
  virtual bool ShowCalcMessage(int status, const CW::CrossSectionC&);
  bool CalcShifts(const RCL::ChainageC&) const override;  // of the pendulum, too
  void ModifyPlot() override;  // the moved profile, the element next to the point, and the way to it

  // The plane of the profile where all shifts have moved it, turned to a point; they stand in the model then
  bool GetShiftedFrame(const RCL::ChainageC&, ProfileFrameC&, const GMP::Point3DC& = {}) const;
  // A place of the profile in space, with all shifts
  bool ComputeCoordFromCentreline(const RCL::ChainageC&, const RCL::DoubleC& offset, const RCL::DoubleC& height,
                                  GMP::Point3DC&);
  bool CreateProfilePolyline3D(const RCL::ChainageC&);  // into the model; false: there is no profile, and it is empty

 protected:
  TunnelSetoutModelC* GetTunnelModel() const;
  Ptr<TunnelLayerC> GetTunnelLayer() const;  // null: another kind is selected
  void HandleChainageChange(RCL::ChainageC&, RCL::DoubleC& distance, const Ptr<RCL::Project3DResultC>&) override;
  double GetSeparation(const GMP::Point3DC&, const RCL::Project3DResultC& foot) const override;
  void CalcMethodResults() override;
  virtual int CalculateTunnelResults();  // StatusT
  // Distance from the profile and the nearest place; with its position: where along the profile that is
  int CompareWithProfile(bool withPosition, std::optional<size_t> element = {});

 private:
  bool CalcPendularShift(const RCL::ChainageC&) const;
  bool CalcJumboGuidancePoint(const RCL::DoubleC& tangent, GMP::Point3DC&) const;
  void ApplyJumboGuidance(const RCL::DoubleC& tangent);
  bool m_tells = true;  // the next place without a result; then not again until there is one
};

// For callers without a screen: how far a point lies from the profile, and which place of it is the nearest. It asks
// and tells nothing.
class InspectMethodC : public TunnelSetoutMethodI {
 public:
  InspectMethodC();
  void CalculateAll() override;

 protected:
  void CalcMethodResults() override;
  int CalculateTunnelResults() override;
};
}
