#pragma once
#include "model/MIG_PegMap.h"
#include "setout/MIG_GradeModel.h"

namespace MIG {
// What a drive looks like on the map of a survey screen: the pegs with their backsights, the line of the drive, and how
// the last shot lies to it. The slope has a profile, too.
class DriveMapC {
 public:
  DriveMapC(ModelC&, GSV::GeospatialViewCtrlC&, const GradeModelC* grade);  // null: no slope
  void DrawLine(const SetupT&);
  void DrawShot(const GMP::Point3DC& measured);                                // against the slope
  void DrawOffset(const GMP::Point3DC& measured, const GMP::Point3DC& point);  // an empty point: none

 private:
  struct ItemsS {
    GSV::GeospatialViewTypeT view;
    std::vector<int> line, shot;
  };
  GSV::AppDataManagerI* Clear(GSV::GeospatialViewTypeT, std::vector<int>&);
  GSV::GeospatialViewCtrlC& m_map;
  const GradeModelC* m_grade;
  BacksightLinesC m_pegs;
  std::vector<ItemsS> m_items{{GSV::GSV_Plan, {}, {}}};
};
}
