#include "causeway/data/CW_ViewSegData.h"

#include "CW_Texts.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "gui/TabbedDialog.h"

namespace CW {
namespace {
constexpr double INSIDE = 1e-6;  // a place that belongs to an element and not to its neighbour

// A transition has no radius where it meets the straight
bool EndsAtStraight(int type, bool start) {
  return start ? type == RCL::ET_ClothoidIn || type == RCL::ET_CubicIn || type == RCL::ET_BlossIn
               : type == RCL::ET_ClothoidOut || type == RCL::ET_CubicOut || type == RCL::ET_BlossOut;
}
}

// ---- Elements

ViewSegDataModelC::ViewSegDataModelC(const ViewDataModelC& view) : m_layer(view.GetSelectedLayer()) {
  const auto node = view.GetNode(view.GetSelectedLineId());
  if (!m_layer || !node || !node->GetDistance(RCL::ALN_Horizontal).IsValid()) return;
  m_line = m_layer->GetStringlineById(view.GetSelectedLineId());
  if (!m_line) return;
  for (auto alignment : {RCL::ALN_Horizontal, RCL::ALN_Vertical})
    m_segments[alignment] = FindSegment(alignment, node->GetDistance(RCL::ALN_Horizontal).GetDbl());
}
ViewSegDataModelC::SegmentS ViewSegDataModelC::FindSegment(RCL::AlignmentT alignment, double distance) const {
  Ptr<RCL::Polyline3DInfoI> info;
  Ptr<RCL::Compute3DResultC> place;
  if (!m_line->Compute3D(distance, 0.0, 0.0, info, place) || info->GetExtStatus(alignment) == RCL::EXT_Invalid)
    return {};
  const RCL::DoubleC from = info->GetStart(alignment);
  return {info->GetExtStatus(alignment), from.GetDbl(), (from + info->GetLength(alignment)).GetDbl()};
}

const StringC& ViewSegDataModelC::GetStringlineName() const {
  static const StringC NONE;
  return m_line ? m_line->GetName() : NONE;
}
RCL::ExtStatusT ViewSegDataModelC::GetExtStatus(RCL::AlignmentT alignment) const {
  return m_segments[alignment].status;
}
bool ViewSegDataModelC::HasNextSegment(RCL::AlignmentT alignment) const {
  const SegmentS& segment = m_segments[alignment];
  return segment.status != RCL::EXT_Invalid && segment.to < m_line->GetEndDistance(RCL::ALN_Horizontal) - INSIDE;
}
bool ViewSegDataModelC::HasPrevSegment(RCL::AlignmentT alignment) const {
  return m_segments[alignment].status != RCL::EXT_Invalid && m_segments[alignment].from > INSIDE;
}
bool ViewSegDataModelC::NextSegment(RCL::AlignmentT alignment) {
  if (!HasNextSegment(alignment)) return false;
  m_segments[alignment] = FindSegment(alignment, m_segments[alignment].to + INSIDE);
  return true;
}
bool ViewSegDataModelC::PrevSegment(RCL::AlignmentT alignment) {
  if (!HasPrevSegment(alignment)) return false;
  m_segments[alignment] = FindSegment(alignment, m_segments[alignment].from - INSIDE);
  return true;
}

// ---- Their ends

// Another line than the one with the chainages: over its foot on the centreline
RCL::ChainageC ViewSegDataModelC::GetChainageAt(double distance, const GMP::Point3DC& point) const {
  const auto carrier = m_layer->GetChainageStringline();
  RCL::DoubleC place = distance;
  GMP::Point3DC foot = point;
  if (carrier && carrier->GetUniqueId() != m_line->GetUniqueId()) {
    for (const auto& line : {m_layer->GetCentreline(), carrier}) {
      ListT<RCL::Polyline3DInfoI> infos;
      ListT<RCL::Project3DResultC> feet;
      Ptr<RCL::Project3DResultC> nearest;
      if (!line || line->Project3D(foot, infos, feet) == 0) return {};
      GetClosestProjection(infos, feet, nullptr);
      if (!feet.GetItem(0, nearest) || nearest->GetExtStatus(RCL::ALN_Horizontal) != RCL::EXT_None) return {};
      foot = nearest->GetPoint(), place = nearest->GetDistance2D();
    }
  }
  RCL::ChainageC chainage;
  if (carrier) carrier->GetChainage(chainage, place);
  return chainage;
}

ViewSegDataModelC::EndS ViewSegDataModelC::GetSegmentEnd(RCL::AlignmentT alignment, bool start) const {
  const SegmentS& segment = m_segments[alignment];
  EndS end;
  if (segment.status == RCL::EXT_Invalid || segment.status == (start ? RCL::EXT_Before : RCL::EXT_Behind)) return end;
  const double at = start ? segment.from : segment.to;
  Ptr<RCL::Polyline3DInfoI> info;
  Ptr<RCL::Compute3DResultC> place, inside;
  if (!m_line->Compute3D(at, 0.0, 0.0, info, place)) return end;
  end.point = place->GetPoint();
  if (place->GetExtStatus(RCL::ALN_Vertical) != RCL::EXT_None) end.point.SetZ(GMP::NaN());
  end.chainage = GetChainageAt(at, end.point);
  if (segment.status != RCL::EXT_None || !m_line->Compute3D(at + (start ? INSIDE : -INSIDE), 0.0, 0.0, info, inside))
    return end;
  end.type = inside->GetElementType(alignment);
  end.direction = alignment == RCL::ALN_Horizontal ? inside->GetAzimuth() : inside->GetZenithAngle();
  if (!EndsAtStraight(end.type, start)) end.radius = inside->GetRadius(alignment);
  return end;
}

// ---- Pages

using LineT = GUI::ComboLineCtrlC;

ViewSegDataDialogC::ViewSegDataDialogC(const Ptr<ViewSegDataModelC>& model, const ViewDataModelC& view,
                                       RCL::AlignmentT alignment)
    : m_model(model), m_view(view), m_alignment(alignment) {
  const bool isPlan = alignment == RCL::ALN_Horizontal;
  SetContext(isPlan ? 492 : 493);
  m_lineName = GUI::AddOutput(*this, LineT::IC_String, Text(P_CW_VD_LINE_NAME_TOK));
  m_chainage = GUI::AddOutput(*this, LineT::IC_Chainage, Text(P_CW_VED_CHAINAGE_TOK));
  m_place = AddPlaceLines(*this);
  m_tangent = GUI::AddOutput(*this, isPlan ? LineT::IC_AngleHz : LineT::IC_Grade,
                             Text(isPlan ? P_CW_VD_HZ_TANGENT_TOK : P_CW_LAYER_CL_INFO_V_CURR_GRADE_TOK));
  m_radius = GUI::AddOutput(*this, LineT::IC_Distance, Text(isPlan ? P_CW_VD_HZ_RADIUS_TOK : P_CW_VD_VT_RADIUS_TOK));
  m_type = GUI::AddOutput(*this, LineT::IC_String, Text(isPlan ? P_CW_VD_HZ_TYPE_TOK : P_CW_VD_VT_TYPE_TOK));
  QTN_ASSERT(Group(m_lineName, m_chainage) && Group(m_tangent, m_type));
  SetFunctionKey(GUI::FK2, Text(K_CW_VD_SEG_DEC_TOK), this);
  SetFunctionKey(GUI::FK3, Text(K_CW_VD_SEG_INC_TOK), this);
}

void ViewSegDataDialogC::RefreshControls() {
  const ViewSegDataModelC::EndS end = m_model->GetSegmentEnd(m_alignment, m_showsStart);
  m_lineName->GetStringInputCtrl()->SetString(m_model->GetStringlineName());
  ShowValue(*m_chainage, m_view.GridToGround(end.chainage));
  m_place.Show(end.point);
  ShowValue(*m_tangent, end.direction);
  ShowValue(*m_radius, GridDistToGround(end.radius));
  ShowSegmentType(*m_type, end.type);

  const RCL::ExtStatusT status = m_model->GetExtStatus(m_alignment);
  SetMessageText(status == RCL::EXT_Before   ? Text(L_CW_VD_BEFORE_ALIGNMENT_TOK)
                 : status == RCL::EXT_Behind ? Text(L_CW_VD_BEHIND_ALIGNMENT_TOK)
                 : status == RCL::EXT_InGap  ? Text(L_CW_VD_IN_GAP_ALIGNMENT_TOK)
                                             : StringC());
  SetFunctionKey(GUI::FK4, Text(m_showsStart ? K_CW_VD_END_POINT_TOK : K_CW_VD_START_POINT_TOK), this);
  EnableFunctionKey(GUI::FK2, m_model->HasPrevSegment(m_alignment));
  EnableFunctionKey(GUI::FK3, m_model->HasNextSegment(m_alignment));
  StandardDialogC::RefreshControls();
  RefreshFunctionKeys();
}
void ViewSegDataDialogC::OnShow() {
  StandardDialogC::OnShow();
  GetController()->SetTitle(Text(m_showsStart ? T_CW_VD_SEG_INFO_SP_TOK : T_CW_VD_SEG_INFO_EP_TOK));
}
void ViewSegDataDialogC::OnF2Pressed() {
  if (m_model->PrevSegment(m_alignment)) RefreshControls();
}
void ViewSegDataDialogC::OnF3Pressed() {
  if (m_model->NextSegment(m_alignment)) RefreshControls();
}
void ViewSegDataDialogC::OnF4Pressed() {
  m_showsStart = !m_showsStart;
  RefreshControls();
  OnShow();
}

ViewSegDataControllerC::ViewSegDataControllerC(const ViewDataModelC& view) {
  constexpr int DIALOG = 43;
  const auto model = MakePtr<ViewSegDataModelC>(view);
  SetModel(model.Get());
  m_pages = AddDialog(DIALOG, std::make_unique<GUI::TabbedDialogC>());
  m_pages->AddPage(std::make_unique<ViewSegDataDialogC>(model, view, RCL::ALN_Horizontal),
                   Text(TT_CW_VD_HZ_ALIGNMENT_TOK));
  m_pages->AddPage(std::make_unique<ViewSegDataDialogC>(model, view, RCL::ALN_Vertical),
                   Text(TT_CW_VD_VT_ALIGNMENT_TOK));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}
void ViewSegDataControllerC::OnControllerActivated() {
  m_pages->SetActivePage(GetLastPage(SCR_Segment));
  ControllerC::OnControllerActivated();
}
void ViewSegDataControllerC::OnControllerClosed(int result) {
  GetLastPage(SCR_Segment) = m_pages->GetActivePage();
  ControllerC::OnControllerClosed(result);
}
}
