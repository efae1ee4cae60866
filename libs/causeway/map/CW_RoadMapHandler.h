#pragma once
#include "base/Std.h"
#include "causeway/CW_Types.h"
#include "causeway/map/CW_SectionView.h"

namespace CW {
// The design of a job in a map: its lines in plan and in space, and sections. Which layer, which sections and what a
// tap means, derived classes say.
class RoadMapHandlerC {
 public:
  RoadMapHandlerC(GSV::GeospatialViewCtrlC&, ODM::DbDatabaseC* roadJob);
  virtual ~RoadMapHandlerC();
  RoadMapHandlerC(const RoadMapHandlerC&) = delete;
  GSV::GeospatialViewCtrlC& GetGsvCtrl() const { return m_map; }
  OBS::SubjectC& GetMapTypeSubject();  // (0, view): the user looks at another view
  void UpdateMap();                    // draws the view that shows
  void Fit();
  bool AreAllLayersVisible() const;
  void SetAllLayersVisible(bool);

 protected:
  // For constructors of derived classes, once they can answer. measures: the view that the user left is that of the
  // measuring screen
  void SetupMap(const GSV::ObjectTypeSetC& selectable, bool measures = false);
  void SetJobs(ODM::DbDatabaseC* roadJob, ODM::DbDatabaseC* dataJob = nullptr);  // and the measuring job
  // In plan: the line across the road at a chainage of the selected layer, as far as lines count
  void DrawPlaceOfSection(const RCL::ChainageC&);

  virtual Ptr<RCL::LayerC> GetSelectedLayer() const = 0;
  virtual const ListT<CrossSectionC>& GetSections() const = 0;
  virtual SectionViewC::StyleS GetSectionStyle() const = 0;
  virtual void CutSections() = 0;  // one layer or all are to be seen now
  virtual void DrawPlan();         // what belongs to the occasion; base: nothing
  virtual void DrawSection();      // the same, after the sections
  virtual void OnViewShown(GSV::GeospatialViewTypeT);
  virtual void OnSectionTapped(const SectionViewC::ElementS&);
  virtual void OnItemTapped(int id, GSV::ObjectTypeT);  // anything else
  GSV::AppDataManagerI& GetPlanItems() const { return *m_planItems; }
  SectionViewC& GetSectionView() { return m_sections; }

 private:
  void OnMapShown(int, int);
  void OnSelection(int id, int type);
  void ShowLayers();
  GSV::GeospatialViewCtrlC& m_map;
  ODM::DbDatabaseC* m_roadJob;
  GSV::AppDataManagerI* m_planItems;
  SectionViewC m_sections;
  bool m_isSectionFitted = false;
  int m_placeOfSection = -1;
  OBS::SubjectC m_viewSubject;
  OBS::ObserverC m_shownObserver{this, &RoadMapHandlerC::OnMapShown};
  OBS::ObserverC m_selectionObserver{this, &RoadMapHandlerC::OnSelection};
};
}
