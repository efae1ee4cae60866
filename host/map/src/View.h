#pragma once
#include "map/Scene.h"
#include "records/Position.h"

namespace GSV {
struct BoxS {  // in plan; starts empty
  double minN = std::numeric_limits<double>::infinity(), minE = minN, maxN = -minN, maxE = -minN;
  void Add(double northing, double easting);
  bool IsEmpty() const { return minN > maxN; }
  bool Touches(const BoxS&) const;
};

struct CameraS {  // central projection: where the tilting axis is and where the telescope looks
  double northing, easting, height, azimuth, zenith, width;  // width: angle over the whole picture
};

// One view's way from map coordinates to pixels and back.
class ViewC {
 public:
  ViewC(GeospatialViewTypeT, const ViewportS&, int width, int height, double ground = 0, double heightScale = 1);
  void SetCamera(const CameraS&);

  std::optional<PixelS> ToPixel(
      const CoordPntC&) const;  // nothing: a coordinate that this view needs is missing, or it lies behind the camera
  // The parts of a line that an empty point or a missing coordinate separates, each with the mean depth of its corners.
  // What runs past the camera begins and ends there.
  using PartFn = std::function<void(const std::vector<PixelS>&, double depth)>;
  void VisitParts(std::span<const CoordPntC> line, const PartFn&) const;
  CoordPntC ToMap(PixelS) const;            // on the ground plane; for the camera some place in that direction
  double GetDepth(const CoordPntC&) const;  // greater is farther from the eye; 0 in flat views
  BoxS GetBounds() const;                   // plan area that can show; everything for the camera
  GeospatialViewTypeT GetType() const { return m_type; }
  const ViewportS& GetViewport() const { return m_port; }
  // How far a chord may be from its curve: nobody sees it. A camera may stand beside it.
  double GetSagitta() const { return m_camera ? 0.005 : m_port.metresPerPixel / 2; }
  int GetWidth() const { return m_width; }
  int GetHeight() const { return m_height; }
  static bool IsSection(GeospatialViewTypeT type) { return type == GSV_CrossSection || type == GSV_Profile; }
  static bool IsGuidance(GeospatialViewTypeT type) { return type == GSV_Navigation || type == GSV_BullsEye; }
  // What runs upwards in a flat picture: ViewportS keeps it as its northing.
  static double GetUp(GeospatialViewTypeT type, const CoordPntC& p) {
    return type == GSV_CrossSection ? p.GetHeight() : p.GetNorthing();
  }
  static bool ShowsJobs(GeospatialViewTypeT type) {
    return type == GSV_Plan || type == GSV_Orbital || type == GSV_Camera;
  }

 private:
  double GetCameraDepth(const CoordPntC&) const;
  std::optional<PixelS> FindEdge(const CoordPntC& from, const CoordPntC& to) const;  // where a line passes the camera
  GeospatialViewTypeT m_type;
  ViewportS m_port;
  int m_width, m_height;
  double m_ground, m_heightScale;
  double m_sinA, m_cosA, m_sinE = 1, m_cosE = 0;
  std::optional<CameraS> m_camera;
};

double DistanceToSegment(PixelS, PixelS a, PixelS b);
bool IsInside(PixelS, std::span<const PixelS> ring);
}
