#include "causeway/map/CW_RoadMapHandler.h"

#include "CW_Texts.h"
#include "app/JobHelper.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "screens/MapCommands.h"

namespace CW {
namespace {
using JobsT = ABL::AppSystemInfoC;
using HandlerT = RoadMapHandlerC;

// All layers in the section, or the selected one
class ShowAllLayersCommandC : public ABL::TapMapCommandC {
 public:
  ShowAllLayersCommandC(HandlerT& handler, bool shows) : TapMapCommandC(nullptr), m_handler(handler), m_shows(shows) {}
  bool CanExecute() override {
    return m_handler.GetGsvCtrl().GetViewType() == GSV::GSV_CrossSection && m_handler.AreAllLayersVisible() != m_shows;
  }
  bool Execute() override {
    m_handler.SetAllLayersVisible(m_shows);
    return true;
  }

 private:
  HandlerT& m_handler;
  bool m_shows;
};
}

HandlerT::RoadMapHandlerC(GSV::GeospatialViewCtrlC& map, ODM::DbDatabaseC* roadJob)
    : m_map(map),
      m_roadJob(roadJob),
      m_planItems(map.CreateAppDataManager({{GSV::GSV_Plan, true, true, true}, {GSV::GSV_Orbital, true, true, true}})),
      m_sections(map) {
  for (auto view : {GSV::GSV_Plan, GSV::GSV_Orbital}) map.AddView(view);
}
HandlerT::~RoadMapHandlerC() = default;
OBS::SubjectC& HandlerT::GetMapTypeSubject() { return m_viewSubject; }

void HandlerT::SetupMap(const GSV::ObjectTypeSetC& selectable, bool measures) {
  static const std::map<int, int> VIEWS{{JobsT::JM_RoadJob, 6}, {JobsT::JM_RailJob, 10}, {JobsT::JM_TunnelJob, 14}};
  const ConfigContainerC* container = ConfigContainerC::Instance();
  if (const auto view = VIEWS.find(container->GetActiveJobMode()); view != VIEWS.end())
    m_map.SetViewConfiguration(view->second + (measures ? 1 : 0) + (container->IsCheckSetoutActive() ? 2 : 0));
  ODM::DbDatabaseC* measuringJob = ABL::GetMeasJob();
  m_map.SetViewingVolumeJob(ABL::JobHelperRefC(measuringJob ? measuringJob : m_roadJob));
  SetJobs(m_roadJob);
  m_map.GetSelection()->SetMultiSelectionMode(false);
  m_map.GetSelection()->SetSelectableTypes(selectable);
  enum { CM_AllLayers = 5, CM_OneLayer };
  m_map.AddContextMenuItem(std::make_unique<ShowAllLayersCommandC>(*this, true), Text(CM_SHOW_ALL_LAYERS),
                           CM_AllLayers);
  m_map.AddContextMenuItem(std::make_unique<ShowAllLayersCommandC>(*this, false), Text(CM_SHOW_ONE_LAYER), CM_OneLayer);
  ShowLayers();
  m_shownObserver.Attach(m_map.GetShownSubject());
  m_selectionObserver.Attach(m_map.GetSelection()->GetSubject());
}

void HandlerT::SetJobs(ODM::DbDatabaseC* roadJob, ODM::DbDatabaseC* dataJob) {
  m_roadJob = roadJob;
  GSV::JobVecT jobs{roadJob, ABL::GetMeasJob(), dataJob};
  std::erase(jobs, nullptr);
  m_map.SetJobs(jobs);
}

// In plan the lines of the selected layer alone
void HandlerT::ShowLayers() {
  const auto layer = GetSelectedLayer();
  m_map.SetVisibleLayers(layer && layer->GetUniqueId() != 0 ? std::vector{layer->GetUniqueId()}
                                                            : std::vector<uint32_t>());
}

bool HandlerT::AreAllLayersVisible() const {
  const RoadConfigModelC* config = ConfigContainerC::Instance()->GetActiveRoadConfigModel();
  return config && config->AreAllXSectionLayersVisible();
}
void HandlerT::SetAllLayersVisible(bool on) {
  RoadConfigModelC* config = ConfigContainerC::Instance()->GetActiveRoadConfigModel();
  if (!QTN_ASSERT(config)) return;
  config->SetAllXSectionLayersVisible(on);
  m_map.SetAllXSectionLayersVisible(on);
  CutSections();
  UpdateMap();
  Fit();
}

void HandlerT::UpdateMap() {
  m_map.BeginUpdate();
  if (m_map.GetViewType() == GSV::GSV_CrossSection) {
    m_sections.Draw(GetSections(), GetSectionStyle());
    DrawSection();
  } else {
    ShowLayers();
    DrawPlan();
  }
  m_map.EndUpdate();
  if (m_map.GetViewType() != GSV::GSV_CrossSection || m_sections.IsEmpty() || std::exchange(m_isSectionFitted, true))
    return;
  Fit();  // the first section that there is
}
void HandlerT::Fit() {
  if (m_map.GetViewType() == GSV::GSV_CrossSection || !m_roadJob)
    m_map.ZoomToAppData();
  else
    m_map.ZoomToJobs({m_roadJob});
}

void HandlerT::OnMapShown(int, int view) {
  OnViewShown(GSV::GeospatialViewTypeT(view));
  UpdateMap();
  m_viewSubject.Notify(0, view);
}
void HandlerT::OnSelection(int id, int type) {
  if (m_map.GetViewType() != GSV::GSV_CrossSection) return OnItemTapped(id, GSV::ObjectTypeT(type));
  const SectionViewC::ElementS* element = m_sections.Find(id);
  if (!element) return;
  const SectionViewC::ElementS tapped = *element;  // drawing anew forgets it
  OnSectionTapped(tapped);
}

void HandlerT::DrawPlaceOfSection(const RCL::ChainageC& chainage) {
  const auto layer = PtrCast<RoadLayerC>(GetSelectedLayer());
  const RCL::DoubleC width = GetHzWorkingCorridor();
  GMP::LineC line;
  GMP::Point3DC left, right;
  if (m_placeOfSection >= 0) m_planItems->RemoveAppData(std::exchange(m_placeOfSection, -1));
  if (!layer || !width.IsValid() || !GetSectionLine(*layer, chainage, line)) return;
  const auto find = [&](double offset, GMP::Point3DC& end) {
    return line.ComputePointAlongCurve(offset, 0, end, GMP::LineC::eProjAlongCurve, GMP::LineC::eExtendBoth) == 0;
  };
  if (find(-width.GetDbl(), left) && find(width.GetDbl(), right))
    m_placeOfSection = m_planItems->AddLine({left, right}, GSV::LS_Solid, "limegreen", GSV::ADF_NotInExtents);
}

void HandlerT::DrawPlan() {}
void HandlerT::DrawSection() {}
void HandlerT::OnViewShown(GSV::GeospatialViewTypeT) {}
void HandlerT::OnSectionTapped(const SectionViewC::ElementS&) {}
void HandlerT::OnItemTapped(int, GSV::ObjectTypeT) {}
}
