#pragma once
#include "design/Nearest.h"
#include "design/Stringline.h"
#include "design/Surface.h"

namespace QTN {
// Where one point lies beside a design. Metres; x easting, y northing, z height. NaN: not computed.
struct ProjectionData {
  enum ScalarT : uint8_t {
    S_Distance = 0,  // signed: the deviation
    S_ProjectionX,   // the foot on the design
    S_ProjectionY,
    S_ProjectionZ,
    S_DistAlongLine,  // along the axis of a pipe or cone
    S_DistA,          // from the sides of a triangle
    S_DistB,
    S_DistC,
    S_Chainage,
    S_OffsetHz,  // positive to the right
    S_OffsetVt,  // positive above
    S_Member,    // of several designs as one: which, from 0
    SCALARS
  };

  std::array<double, SCALARS> Scalars;
  ZETA::Vector3T Normal;           // at the foot, unit length, to the side of positive distances
  uint32_t Triangle = UINT32_MAX;  // of a mesh, that was hit; UINT32_MAX: none

  ProjectionData();  // nothing computed
  double operator[](ScalarT s) const { return Scalars[s]; }
  double& operator[](ScalarT s) { return Scalars[s]; }
  bool IsValid() const { return !std::isnan(Scalars[S_Distance]); }
  ZETA::Vector3T GetFoot() const;
  void SetFoot(const ZETA::Vector3T&);
};

// Anything that points can be compared with.
class ProjectorI {
 public:
  virtual ~ProjectorI();
  // Its own signed distance, foot and normal. Leaves them as they are where it has no answer; a road still tells
  // chainage and offsets there. A triangle that is given is that of a point nearby: a mesh may begin to search there.
  virtual void Project(ProjectionData&, const ZETA::Vector3T&) const = 0;
  virtual bool IsParallel() const;  // base true: several threads may call Project at once
};

// A mesh, which it prepares for searching. Positive outside of closed ones and above open ones.
class SurfaceProjectorC : public ProjectorI {
 public:
  explicit SurfaceProjectorC(std::shared_ptr<Calculation3D::Surface>);
  void Project(ProjectionData&, const ZETA::Vector3T&) const override;

 private:
  std::shared_ptr<Calculation3D::Surface> m_surface;
};

// How distances become deviations: first the sign, then the offset, then the limits.
struct DeviationRulesS {
  bool invert = false;
  double offset = 0;           // is taken off; the foot moves to the surface that lies so far out on the positive side
  Ptr<RCL::StringlineC> axis;  // gives chainage and offsets; null: those of the design stay
  double low = -HUGE_VAL, high = HUGE_VAL;  // of the finished deviation, both ends included
  bool IsWithin(double deviation) const;    // false for NaN
  bool operator==(const DeviationRulesS&) const = default;
};

// Example: a plane at 20, the point at 20.3, inverted, offset 0.05: the deviation is -0.35, the foot at 19.95.
ProjectionData ComputeDeviation(const ProjectorI&, const ZETA::Vector3T&, const DeviationRulesS&);
// Of many points, by all processors. take gets each point once, from several threads and in any order; progress and
// cancel run on the caller's thread. RC3_Ok, RC3_Cancelled, RC3_OutOfMemory.
ResultT ComputeDeviations(const ProjectorI&, std::span<const ZETA::Vector3T>, const DeviationRulesS&,
                          const std::function<void(size_t point, const ProjectionData&)>& take,
                          Calculation3D::ProgressStateC* = nullptr);
}
