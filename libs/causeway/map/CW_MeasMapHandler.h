#pragma once
#include "base/Std.h"
#include "causeway/map/CW_LineRoles.h"
#include "causeway/map/CW_MapCommands.h"
#include "causeway/map/CW_RoadMapHandler.h"
#include "job/Points.h"

namespace CW {
// The map of the measuring screen: where the point lies, what is staked, and the section through the point.
class MeasMapHandlerC : public RoadMapHandlerC {
 public:
  MeasMapHandlerC(GSV::GeospatialViewCtrlC&, ODM::DbDatabaseC* roadJob);
  void ShowJobs();  // those in use now
  // The layer that the user tapped in the section; it can become the one that is worked on
  std::optional<size_t> GetTappedLayer() const { return m_tappedLayer; }
  bool SetTappedLayerActive();
  ODM::DbTechnicalPointRefC GetTappedPoint() const;  // of a job; null: none
  const LineRolesC& GetRoles() const { return m_roles; }
  bool SetTappedAsCentreline();
  bool SetTappedAsWorkingLine();
  void ResetSelection();

 protected:
  Ptr<RCL::LayerC> GetSelectedLayer() const override;
  const ListT<CrossSectionC>& GetSections() const override;
  SectionViewC::StyleS GetSectionStyle() const override;
  void CutSections() override;
  void DrawPlan() override;
  void DrawSection() override;
  void OnViewShown(GSV::GeospatialViewTypeT) override;
  void OnSectionTapped(const SectionViewC::ElementS&) override;
  void OnItemTapped(int id, GSV::ObjectTypeT) override;

 private:
  void OnSetoutModelChanged(int event, int);
  GSV::CoordPntC GetPegInSection() const;
  LineRolesC m_roles;
  StakeIndividualPointCommandHandlerC m_pointCommand{*this};
  std::optional<size_t> m_tappedLayer;
  std::vector<int> m_planIds;
  int m_sectionPeg = -1, m_cameraPeg = -1;
  GSV::AppDataManagerI* m_cameraItems = nullptr;  // null: the instrument has no camera
  OBS::ObserverC m_modelObserver{this, &MeasMapHandlerC::OnSetoutModelChanged};
};
}
