#pragma once
#include "base/Obs.h"
#include "base/Std.h"
#include "causeway/tunnel/CWT_TunnelLayer.h"

namespace CWT {
// A point that was measured on the wall of a tunnel, in the section of its profile. The rest is computed.
struct MeasuredPointC : UTL::RefCounterC {
  StringC Name;
  uint32_t Id = 0;    // of the job's point
  RCL::DoubleC X, Y;  // to the right of the axis, and above it; undefined: not in the section
  RCL::DoubleC ProfileOffset;
  RCL::DoubleC Angle;             // around the middle of all points
  RCL::DoubleC DesignX, DesignY;  // the nearest place of the design
  GMP::Point3DC DesignPoint;      // the same in space
};

// Points of one section, with the shifts that the design had there.
struct ProfileInfoC : UTL::RefCounterC {
  std::vector<Ptr<MeasuredPointC>> Points;
  RCL::ChainageC Chainage;
  double ShfHor = 0, ShfVer = 0, ShfTun = 0;
};

// Measured profiles, and the current one beside its design. Observers get EV_ProfileChanged when another one is shown.
class ProfilesContainerC {
 public:
  ProfilesContainerC();
  void AddProfile(const Ptr<ProfileInfoC>&);
  size_t GetProfileCount() const { return m_profiles.size(); }
  bool SetCurrentProfile(size_t);               // false: there is no such one
  Ptr<ProfileInfoC> GetCurrentProfile() const;  // null: none
  // Computes its points and the sections. False: there is no current one, or the design has no profile there
  bool UpdateCurrentProfile();
  SectionT GetCrossSectionDefined() const { return m_defined; }
  SectionT GetCrossSectionShifted() const { return m_shifted; }    // moved by the tunnel shift; empty: it isn't
  SectionT GetCrossSectionMeasured() const { return m_measured; }  // the points around the tunnel, the first selected
  OBS::SubjectC& GetSubject() { return m_subject; }

 private:
  void CompareWithDesign(const ProfileInfoC&, const TunnelLayerC&, const RCL::DoubleC& rotation) const;
  void FillMeasured(ProfileInfoC&, const RCL::DoubleC& axisHeight);
  std::vector<Ptr<ProfileInfoC>> m_profiles;
  size_t m_current = 0;
  SectionT m_defined, m_shifted, m_measured;
  Ptr<ProfileInfoC> m_shown;
  RCL::ChainageC m_shownChainage;
  OBS::SubjectC m_subject;
};
}
