#include "causeway/data/CW_ViewDataMap.h"

#include "CW_Texts.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "gui/Message.h"

namespace CW {
namespace {
constexpr int DLG_Map = 3;
}

ViewDataMapHandlerC::ViewDataMapHandlerC(GSV::GeospatialViewCtrlC& map, ODM::DbDatabaseC* roadJob,
                                         ViewDataModelC& model)
    : RoadMapHandlerC(map, roadJob), m_model(model), m_profile(map.CreateAppDataManager({{GSV::GSV_Profile}})) {
  constexpr float EXAGGERATION = 10;  // as profiles are drawn
  for (auto view : {GSV::GSV_CrossSection, GSV::GSV_Profile}) map.AddView(view);
  if (QTN_ASSERT(m_profile)) m_profile->SetHeightScale(EXAGGERATION);
  SetupMap({GSV::OT_Stringline, GSV::OT_AppData});
  m_modelObserver.Attach(model.GetSubject());
}

Ptr<RCL::LayerC> ViewDataMapHandlerC::GetSelectedLayer() const { return m_model.GetSelectedLayer(); }
const ListT<CrossSectionC>& ViewDataMapHandlerC::GetSections() const { return m_model.GetSections(); }
SectionViewC::StyleS ViewDataMapHandlerC::GetSectionStyle() const {
  const auto layer = m_model.GetSelectedLayer();
  return {.selectedLayer = m_model.GetSelectedLayerIndex(),
          .centreline = layer ? layer->GetCentrelineId() : 0,
          .selectedLine = {m_model.GetSelectedLineId(), SRC_RoadJob, nullptr},
          .markedLayer = {}};
}
void ViewDataMapHandlerC::CutSections() { m_model.IntersectLayer(); }
void ViewDataMapHandlerC::OnViewShown(GSV::GeospatialViewTypeT view) { m_fitsProfile = view == GSV::GSV_Profile; }

// ---- Drawing

// Where the section lies, and where it meets the selected line
void ViewDataMapHandlerC::DrawPlan() {
  if (GetGsvCtrl().GetViewType() == GSV::GSV_Profile) return DrawProfile();
  DrawPlaceOfSection(m_model.GetChainage());
  if (m_selectedPoint >= 0) GetPlanItems().RemoveAppData(std::exchange(m_selectedPoint, -1));
  if (const auto node = m_model.GetNode(m_model.GetSelectedLineId()))
    m_selectedPoint =
        GetPlanItems().AddPoint(node->GetBasePt(), GSV::SYM_NodeSelected, node->GetName(), GSV::ADF_OnTop);
}

void ViewDataMapHandlerC::DrawProfile() {
  constexpr int STEPS = 1000;  // finer than a screen
  const auto layer = m_model.GetSelectedLayer();
  const auto line = layer ? layer->GetCentreline() : nullptr;
  if (!m_profile) return;
  m_profile->RemoveAll();
  if (!line) return;
  Ptr<RCL::Polyline3DInfoI> info;
  Ptr<RCL::Compute3DResultC> place;
  const auto at = [&](double distance) {
    const bool isThere =
        line->Compute3D(distance, 0.0, 0.0, info, place) && place->GetExtStatus(RCL::ALN_Vertical) == RCL::EXT_None;
    return GSV::CoordPntC(isThere ? place->GetPoint().GetZ() : GMP::NaN(), distance, 0);
  };
  std::vector<GSV::CoordPntC> way;
  const auto finish = [&] {  // a gap of the profile
    if (way.size() > 1)
      m_profile->AddLine(GSV::CoordPntVecT(way.begin(), way.end()), GSV::LS_Solid, "black", GSV::ADF_None);
    way.clear();
  };
  const double length = line->GetEndDistance(RCL::ALN_Horizontal).GetDbl();
  for (int i = 0; i <= STEPS; ++i) {
    const GSV::CoordPntC point = at(length * i / STEPS);
    if (GMP::IsNAN(point.GetNorthing()))
      finish();
    else
      way.push_back(point);
  }
  finish();
  RCL::DoubleC here;
  line->GetDistance(m_model.GetChainage(), here);
  if (const GSV::CoordPntC point = at(here.GetDbl()); !GMP::IsNAN(point.GetNorthing()))
    m_profile->AddPoint(point, GSV::SYM_NodeFull, {}, GSV::ADF_OnTop);
  if (std::exchange(m_fitsProfile, false)) GetGsvCtrl().ZoomToAppData();
}

// ---- Taps

void ViewDataMapHandlerC::OnSectionTapped(const SectionViewC::ElementS& element) {
  m_model.SetSelectedLayerIndex(element.layer, true);
  SelectLine(element.line.GetUniqueId());
}
void ViewDataMapHandlerC::OnItemTapped(int id, GSV::ObjectTypeT type) {
  if (type == GSV::OT_Stringline) SelectLine(uint32_t(id));
}
void ViewDataMapHandlerC::SelectLine(uint32_t id) {
  if (m_model.SetSelectedLineId(id)) return;
  const auto layer = m_model.GetSelectedLayer();
  const auto line = layer ? layer->GetStringlineById(id) : nullptr;
  if (line)
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, CW_APP_ID, M_CW_CTRL_LINE_NOT_INTERSECTED_TOK,
                     GUI::MessageDialogC::MBR_Ok, -1, line->GetName());
  GetGsvCtrl().GetSelection()->Clear();
}

// ---- The tab

ViewDataMapControllerC::ViewDataMapControllerC(ODM::DbDatabaseC* roadJob, ViewDataModelC& model)
    : RoadBaseMapControllerC(DLG_Map), m_handler(GetGsvCtrl(), roadJob, model) {
  GetGsvDialog().SetContext(550);
}
void ViewDataMapControllerC::Fit() {
  if (GetGsvCtrl().GetViewType() == GSV::GSV_Profile)
    GetGsvCtrl().ZoomToAppData();
  else
    m_handler.Fit();
}
}
