#pragma once
#include "base/Std.h"
#include "causeway/design/CW_RoadLayer.h"
#include "job/Features.h"

namespace CWT {
using SectionT = Ptr<CW::CrossSectionC>;

// Why there is no profile, or no place on it. The numbers are those that messages go by.
enum StatusT : int {
  TS_Ok = CW::CW_OK,
  TS_NoPlace = CW::CW_NoGeometry,  // the axis or a shift has no value there
  TS_NoDiagram = CW::CW_Missing,   // the points on the face cannot be used
  TS_NoProfile = 102,              // before the first profile
  TS_BeyondProfile,                // further along than the profile is long
  TS_BeyondElement,
  TS_NoElement,
  TS_NoSuchElement,  // the number is too high
  TS_CountsDiffer,   // the profiles on both sides have different numbers of elements
  TS_EmptyProfile,
  TS_BadElement,      // damaged, or an arc that a section cannot hold
  TS_UnknownElement,  // neither straight nor arc
  TS_NoChainage,
  TS_NoHeight,  // of the axis
  TS_NothingNear,
  TS_BadInput,
  TS_NoTop,
  TS_BeyondTop  // further from the top than the profile reaches
};

bool IsProfileSquare();  // profiles stand at right angles to the inclined axis; else they are upright
// How far the task moves the profile to the left of the way it is drawn: outwards when that is clockwise
RCL::DoubleC GetTunnelShift(const RCL::ChainageC&);

// An element of a profile. The radius is positive clockwise; undefined: straight. Arcs turn by 180 degrees at most.
struct ProfileElementS {
  double fromX, fromY, toX, toY;
  RCL::DoubleC radius;
  Ptr<GMP::SegmentC> Make() const;  // null: there is no such arc
};
using ProfileT = std::vector<ProfileElementS>;

bool IsClosed(const ProfileT&);  // its ends meet within a centimetre
// Moves a profile to the left of its way, corners to where the moved elements meet. False: an element would vanish.
bool MoveProfile(ProfileT&, double left);

// A tunnel: an axis, and profiles at some chainages. Between two of them the profile changes evenly, behind the last
// one it stays. Cross slopes turn it.
class TunnelLayerC : public CW::RoadLayerC {
 public:
  TunnelLayerC();
  ~TunnelLayerC() override;

  // ---- Sections: the axis as their only node on a line, the profile as edges with the heights of the job

  // The profile as designed, and turned. Sections stand across the axis: the line counts only without a chainage
  void CutLayer(const GMP::LineC&, const RCL::ChainageC&, CW::CrossSectionC&) override;
  int GetCutStatus() const;  // of the last one; StatusT
  // The moved profile too; that one is empty when nothing moves. False: there is no profile
  bool CutLayerScaled(const RCL::ChainageC&, CW::CrossSectionC&, CW::CrossSectionC& scaled);  // as the task moves it
  bool CutLayerWithShift(const RCL::ChainageC&, const RCL::DoubleC& shift, CW::CrossSectionC&,
                         CW::CrossSectionC& scaled);
  bool ScaleSection(const CW::CrossSectionC&, const RCL::DoubleC& shift, CW::CrossSectionC& scaled) const;
  int GetSectionReferenceHeight(const CW::CrossSectionC&, RCL::DoubleC&) const;  // of the axis, which profiles refer to

  // ---- Profiles

  bool HasProfiles() const;  // two at least; a terrain can stand in for them
  // At a distance along the axis, turned by the cross slope there. Heights from the axis
  int GetProfile(double distance, ProfileT&) const;
  std::vector<double> GetProfileDistances() const;  // where there is one, in order
  int GetProfileDirection() const;                  // 1 clockwise, 2 not, 0 not known yet
  void SetProfileDirection(int);
  bool IsProfileClockwise() const;
  void DetermineProfileDirection();  // from the first profile
  bool StoreProfileDirection() const;

  // ---- Cross slopes

  bool IsProfileRotationActive() const;
  // Positive clockwise; undefined: the profile is not turned
  RCL::DoubleC GetRotation(double distance, GMP::Point3DC* pivot = nullptr) const;
  const std::vector<ODM::DbRoadSuperElevationC>& GetSuperElevations() const;
  std::vector<double> GetSuperElevationDistances() const;

  void LoadFeatureData(ODM::DbDatabaseC&, const ODM::DbFeatureRefC&);  // what the job keeps beside the lines
  virtual void ResetCache();                                           // after lines were changed

 private:
  struct DesignS;
  int GetDesignedProfile(double distance, ProfileT&) const;
  const DesignS& GetDesign() const;  // by distance along the axis; made once
  bool GetDistance(const RCL::DoubleC& chainage, double& distance) const;
  mutable std::unique_ptr<const DesignS> m_design;
  std::vector<ODM::DbRoadSuperElevationC> m_superElevations;
  int m_direction = 0, m_cutStatus = TS_Ok;
  bool m_appliesRotation = false;
};

// The plane in which a profile lies. What is measured, the profile in space and the surface all go through it.
class ProfileFrameC {
 public:
  // False: the axis has no place, direction or height there. Where the axis has a corner, in plan or in grade, the
  // plane turns to the point
  static bool Create(const TunnelLayerC&, const RCL::ChainageC&, ProfileFrameC&, const GMP::Point3DC& = {});
  static bool Create(const TunnelLayerC&, double distance, ProfileFrameC&);
  void Move(double across, double up);               // the whole profile; up is plumb
  double GetDirection() const { return m_azimuth; }  // of the axis, mathematical

  // In the plane: offset to the right and height from the axis; Z is how far a point lies before the plane
  GMP::Point3DC ToSpace(double offset, double height, double before = 0) const;
  GMP::Point3DC ToSection(const GMP::Point3DC&) const;

 private:
  GMP::Point3DC m_axis;
  double m_azimuth = 0, m_grade = 0;  // mathematical direction; slope as an angle, 0 for upright profiles
};

class TunnelLoaderC : public CW::RoadLoaderC {
 public:
  RCL::LayerC* CreateLayer() const override;
  Ptr<RCL::LayerC> LoadLayer(ODM::DbDatabaseC*, const ODM::DbFeatureRefC&) const override;
};
}
