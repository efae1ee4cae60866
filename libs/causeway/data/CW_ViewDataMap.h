#pragma once
#include "base/Std.h"
#include "causeway/data/CW_ViewDataModel.h"
#include "causeway/map/CW_RoadBaseMapController.h"
#include "causeway/map/CW_RoadMapHandler.h"

namespace CW {
// The layers of a ViewDataModelC in a map: plan and space with the place of the section, the section, and the profile
// of the centreline. A tapped line becomes the selected one.
class ViewDataMapHandlerC : public RoadMapHandlerC {
 public:
  ViewDataMapHandlerC(GSV::GeospatialViewCtrlC&, ODM::DbDatabaseC* roadJob, ViewDataModelC&);

 protected:
  Ptr<RCL::LayerC> GetSelectedLayer() const override;
  const ListT<CrossSectionC>& GetSections() const override;
  SectionViewC::StyleS GetSectionStyle() const override;
  void CutSections() override;
  void DrawPlan() override;
  void OnViewShown(GSV::GeospatialViewTypeT) override;
  void OnSectionTapped(const SectionViewC::ElementS&) override;
  void OnItemTapped(int id, GSV::ObjectTypeT) override;

 private:
  void DrawProfile();
  void SelectLine(uint32_t id);
  ViewDataModelC& m_model;
  GSV::AppDataManagerI* m_profile;
  int m_selectedPoint = -1;
  bool m_fitsProfile = false;
  OBS::ObserverC m_modelObserver{[this](int, int) { UpdateMap(); }};
};

// That map as a tab
class ViewDataMapControllerC : public RoadBaseMapControllerC {
 public:
  ViewDataMapControllerC(ODM::DbDatabaseC* roadJob, ViewDataModelC&);
  void Fit();

 private:
  ViewDataMapHandlerC m_handler;
};
}
