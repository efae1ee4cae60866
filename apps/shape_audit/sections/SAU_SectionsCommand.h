#pragma once
#include "model/SAU_AppModel.h"
#include "sections/SAU_Section.h"

namespace SAU {
class RoadLayer;
class RoundSolid;
class TunnelLayer;

// A pipe or cone, be it a building object. Null: it is none, or one of several.
const RoundSolid* FindPipe(const ReferenceI*);

// Makes the sections: a surface of the compared points, anew only with other settings, and its cuts along the axis.
// False: cancelled, or the user knows why; the former sections stay.
class SectionsCommand : public UTL::CommandI {
 public:
  SectionsCommand(const AppModel&, SectionsModel&);
  bool Execute() override;
  bool AreSectionsOld() const;  // other settings, or other points
  bool Renew();                 // old ones. False: they are still old

 private:
  QTN::DeviationRulesS GetRules() const;
  SectionsModel::SettingsS GetSettings() const;
  std::shared_ptr<Surface> MakeSurface() const;  // null: cancelled, or the user knows why
  double GetReach() const;                       // how far from the axis a section goes
  Point GetSag(const Section&, const Mesh& compared, const Point& place, const ProjectionData&) const;
  bool TakeRing(const Section&, const Surface& compared, const Point& along,
                std::vector<std::vector<Point>>& cut) const;
  void Fill(Section&, const Surface& compared, double reach) const;
  bool IsRound() const { return m_pipe || m_tunnel; }
  bool MayHaveRings() const { return IsRound() || m_building || m_road; }  // around it or across it, far apart along it
  const AppModel& m_model;
  SectionsModel& m_sections;
  const RoundSolid* m_pipe;      // that points are compared with, or null
  const ReferenceI* m_building;  // likewise; objects of one, but no pipe
  const TunnelLayer* m_tunnel;   // likewise
  const RoadLayer* m_road;
};
}
