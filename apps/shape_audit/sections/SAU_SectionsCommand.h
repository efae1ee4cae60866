#pragma once
#include "model/SAU_AppModel.h"
#include "sections/SAU_Section.h"

namespace SAU {
// Makes the sections: a surface of the compared points, anew only with other settings, and its cuts along the axis.
// False: cancelled, or the user knows why; the former sections stay.
class SectionsCommand : public UTL::CommandI {
 public:
  SectionsCommand(const AppModel&, SectionsModel&);
  bool Execute() override;
  bool AreSectionsOld() const;  // other settings, or other points
  void Renew();                 // old ones; when there are none any more, the user hears it and they stay

 private:
  SectionsModel::SettingsS GetSettings() const;
  std::shared_ptr<Surface> MakeSurface() const;  // null: cancelled, or the user knows why
  // Where a point of a cloud lies around the axis of a pipe or tunnel. Null: there is none.
  std::function<Point(const VectorPointCloud&, size_t)> GetPlaceAround() const;
  bool AreChainagesEven() const;  // those that jump are no distances
  double GetReach() const;        // how far from the axis a section goes
  double GetSag(const Section&, const Mesh& compared, const Point& place) const;
  void Fill(Section&, const Surface& compared, double reach) const;
  const AppModel& m_model;
  SectionsModel& m_sections;
};
}
