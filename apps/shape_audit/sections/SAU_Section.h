#pragma once
#include "gui/Model.h"
#include "surfaces/SAU_Surface.h"

namespace SAU {
// One cross section. Held by std::shared_ptr.
struct Section {
  double chainage = 0, distance = 0;  // along the axis, and from its start
  Point origin, normal;
  std::shared_ptr<ReferenceI> reference;  // outline of the reference; null: none there
  std::vector<std::vector<Point>> lines;  // the compared surface as the plane cuts it
  VectorPointCloud cloud;                 // the corners of these lines, within the limits, with their deviations
  // Job -> x to the right, seen along the normal; y 1 - distance from the plane; z up in it.
  ZETA::Matrix4C GetTransformation() const;
  // The deviation from its outline, with chainage and offsets.
  ProjectionData Project(const Point&, const QTN::DeviationRulesS&) const;
};

// The sections, and what they are made of. They follow a line, or else the straight between two points.
class SectionsModel : public GUI::GModelC {
 public:
  SectionsModel();
  std::vector<std::shared_ptr<Section>> Sections;  // in the order of the axis
  std::set<double> Deleted;                        // distances of those that the user doesn't want
  std::shared_ptr<Surface> Compared;               // made of the compared points; null: not yet
  struct SettingsS {
    QTN::DeviationRulesS rules;
    MeshSettings mesh;
    double corridor = 0;
    bool isTilted = false;
    bool operator==(const SettingsS&) const = default;
  };
  SettingsS MadeWith;          // both of them
  Ptr<RCL::StringlineC> Line;  // null: the straight
  bool HasAxis() const;
  bool TakeAxis(std::shared_ptr<ReferenceI>);  // the straight is its axis. False: it has none
  bool FollowPoints() { return m_straight && m_straight->FollowPoints(); }
  struct LimitsS {
    double first, last;  // what its ends have
    double low, high;    // others, where an equation jumps back
  };
  std::optional<LimitsS> GetLimits() const;  // chainages of the line, distances on the straight; nothing: it has none
  struct RangeS {
    double from, to;
  };
  std::optional<RangeS> GetRange() const;  // what was entered, as distances; nothing: the end lies before the start
  // At a distance: chainage, place and direction. isSloping: at right angles to an inclined line, else upright.
  std::optional<Section> GetPlace(double distance, bool isSloping) const;
  std::vector<Point> GetAxis() const;  // to draw it

 private:
  std::pair<Point, Point> GetStraight() const;
  std::shared_ptr<ReferenceI> m_straight;  // whose axis it is; null: there is none
};

// start + k * interval, and the end once. None when the end lies before the start.
std::vector<double> GetStations(double start, double end, double interval);
}
