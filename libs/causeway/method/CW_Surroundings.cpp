#include "CW_Texts.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/method/CW_MethodData.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/task/CW_ObjectWizardModel.h"
#include "design/Drawing.h"
#include "geometry/Plane.h"
#include "gui/Message.h"

namespace CW {
namespace {
using ConfigT = RoadConfigModelC;
using WizardT = ObjectWizardModelC;
WizardT* GetTask() { return ConfigContainerC::Instance()->GetActiveObjectWizardModel(); }

// How far along the section a place lies, from where the section starts
double GetOffsetAlong(const GMP::LineC& section, const GMP::Point3DC& place) {
  const GMP::Point3DC& start = *section.GetFromPoint();
  const double direction = section.GetDirection();
  return (place.GetX() - start.GetX()) * std::cos(direction) + (place.GetY() - start.GetY()) * std::sin(direction);
}
double GetOffsetBeside(const GMP::LineC& section, const GMP::Point3DC& place) {
  const GMP::Point3DC& start = *section.GetFromPoint();
  const double direction = section.GetDirection();
  return (place.GetY() - start.GetY()) * std::cos(direction) - (place.GetX() - start.GetX()) * std::sin(direction);
}
}

// ---- Heights on terrain

bool SetoutMethodI::CalcHeightOnDtm(const GMP::Point3DC& point, RCL::DropResultC& drop, size_t index) const {
  drop = {};
  const auto dtm = GetTask() ? GetTask()->GetDTM(index) : nullptr;
  return dtm && dtm->Drop(point, drop);
}

void SetoutMethodI::CalcHeightsOnDtms(const GMP::Point3DC& point, SetoutModelC& target) const {
  const SetoutModelC* model = GetSetoutModel();
  if (!QTN_ASSERT(model && GetTask())) return;
  RCL::DropResultC drop;
  if (model->GetDtmActive() && !GetSetting<bool>(ConfigT::MI_bUseManualHeight) &&
      ConfigContainerC::Instance()->GetActiveSetoutType() != SO_CheckDtm) {
    CalcHeightOnDtm(point, drop, GetTask()->GetSelectedDTMIndex());  // outside it all is undefined
    const RCL::DoubleC toGround = drop.GetHeight() + model->GetDouble(MVI_DefVosStkRef) - point.GetZ();
    for (int item : {MVI_DesHgt, MVI_StkHgt, MVI_ActHgtManDtm}) target.SetDouble(item, drop.GetHeight());
    for (int item : {MVI_DelVosPntStk, MVI_ToTargetHeight}) target.SetDouble(item, toGround);
    target.SetDouble(MVI_ActVosPntManDtm, -toGround);
    target.SetDouble(MVI_ActDirFlwManDtm, drop.GetFallDirection());
    target.SetDouble(MVI_ActRatFlwManDtm, drop.GetFallRatio());
  }
  if (!model->Get2ndDtmActive()) return;
  CalcHeightOnDtm(point, drop, size_t(model->GetLong(MVI_Index2ndDtm)));
  target.SetStr(MVI_Nam2ndDtm, model->GetStr(MVI_Nam2ndDtm));
  target.SetDouble(MVI_ActHgt2ndDtm, drop.GetHeight());
  target.SetDouble(MVI_ActVosPnt2ndDtm, point.GetZ() - drop.GetHeight());
  target.SetDouble(MVI_ActDirFlw2ndDtm, drop.GetFallDirection());
  target.SetDouble(MVI_ActRatFlw2ndDtm, drop.GetFallRatio());
}

// ---- What lies around the road in its section

// The outermost places of the surface within the corridor
struct SetoutMethodI::LimitsS {
  Ptr<RCL::SectionNodeC> left, right;
  bool Holds(const RCL::DoubleC& offset) const { return offset >= left->GetOffset() && offset <= right->GetOffset(); }
};
std::optional<SetoutMethodI::LimitsS> SetoutMethodI::GetRoadLimits() const {
  const RCL::DoubleC corridor = GetHzWorkingCorridor();
  LimitsS limits;
  Ptr<CrossSectionC> section;
  Ptr<RCL::SectionNodeC> node;
  size_t count = 0;
  for (size_t i = 0; GetSetoutModel()->GetSectionCollection()->GetItem(i, section); ++i) {
    for (size_t k = 0; section && section->GetNode(k, node); ++k) {
      if (!node->IsInLayerSurface() || HasStringlineCutFailed(node, false) || node->GetOffset().Abs() > corridor)
        continue;
      ++count;
      if (!limits.left || node->GetOffset() < limits.left->GetOffset()) limits.left = node;
      if (!limits.right || node->GetOffset() > limits.right->GetOffset()) limits.right = node;
    }
  }
  return count > 1 ? std::optional(limits) : std::nullopt;
}

void SetoutMethodI::ModifyPlot() {
  SetoutModelC* model = GetSetoutModel();
  if (!QTN_ASSERT(model)) return;
  const auto section = model->GetSection();
  if (!section) return;
  section->RemoveAdditionalNodes(), section->RemoveAdditionalEdges();
  model->FillPlotCrossSection();
  const GMP::LineC normal = model->GetLine(MVI_SectionLine);
  if (ConfigContainerC::Instance()->GetActiveSetoutType() == SO_CheckDtm || normal.IsEmpty() || !QTN_ASSERT(GetTask()))
    return;
  const bool hasDtm = bool(GetTask()->GetSelectedDTM());
  const auto limits = GetRoadLimits();
  if (limits) AddSurroundings(*section, normal, *limits, hasDtm);
  if (hasDtm && !(limits && limits->Holds(model->GetDouble(MVI_ActHosPntCtl)))) AddCurrentTriangle(*section, normal);
}

void SetoutMethodI::AddSurroundings(CrossSectionC& section, const GMP::LineC& normal, const LimitsS& limits,
                                    bool withDtm) const {
  const GMP::Point3DC &left = limits.left->GetBasePt(), &right = limits.right->GetBasePt();
  const auto makeNode = [&](const GMP::Point3DC& place, UsageTypeT usage, uint32_t colour) {
    auto node = MakePtr<CrossSectionNodeC>(GetOffsetAlong(normal, place), place.GetZ(), usage);
    node->SetColor(colour);
    return node;
  };
  std::vector<uint32_t> colours;
  const auto addEdges = [&](auto cut, UsageTypeT usage) {
    std::vector<GMP::LineC> lines;
    if (!cut(left.GetX(), left.GetY(), right.GetX(), right.GetY(), lines, colours) ||
        !QTN_ASSERT(lines.size() == colours.size())) {
      return;
    }
    for (size_t i = 0; i < lines.size(); ++i) {
      auto edge = MakePtr<CrossSectionEdgeC>(makeNode(*lines[i].GetFromPoint(), usage, colours[i]),
                                             makeNode(*lines[i].GetToPoint(), usage, colours[i]), usage);
      edge->SetColor(colours[i]);
      section.AddAdditionalEdge(edge);
    }
  };
  if (withDtm) addEdges(ABL::SectionCutC::CutDtms, USE_Focus);
  addEdges(ABL::SectionCutC::CutCadMeshes, USE_OwnColour);
  std::vector<GMP::Point3DC> points;
  if (ABL::SectionCutC::CutCadLines(left.GetX(), left.GetY(), right.GetX(), right.GetY(), points, colours) &&
      QTN_ASSERT(points.size() == colours.size())) {
    for (size_t i = 0; i < points.size(); ++i)
      section.AddAdditionalNode(makeNode(points[i], USE_OwnColour, colours[i]));
  }
}

// The triangle under the point, where the section crosses it
void SetoutMethodI::AddCurrentTriangle(CrossSectionC& section, const GMP::LineC& normal) const {
  const auto dtm = GetTask()->GetSelectedDTM();
  GMP::TriangleC triangle{{}, {}, {}};
  if (!dtm || !dtm->GetCurrentTriangle(triangle)) return;
  std::vector<Ptr<RCL::SectionNodeC>> ends;
  for (int i = 0; i < 3; ++i) {
    const GMP::Point3DC &a = triangle.GetPoint(i), &b = triangle.GetPoint((i + 1) % 3);
    const double besideA = GetOffsetBeside(normal, a), besideB = GetOffsetBeside(normal, b);
    if ((besideA < 0) == (besideB < 0)) continue;
    const double t = besideA / (besideA - besideB), from = GetOffsetAlong(normal, a), to = GetOffsetAlong(normal, b);
    ends.push_back(MakePtr<CrossSectionNodeC>(from + t * (to - from), a.GetZ() + t * (b.GetZ() - a.GetZ()), USE_Focus));
  }
  if (ends.size() == 2) section.AddAdditionalEdge(MakePtr<CrossSectionEdgeC>(ends[0], ends[1], USE_Focus));
}

// ---- Second line

void SetoutMethodI::ProjectPointToSecondLine(const GMP::Point3DC& point) {
  SetoutModelC* model = GetSetoutModel();
  const auto line = GetTask() ? PtrCast<RoadStringlineC>(GetTask()->GetSelectedLine(WizardT::LINE_2nd)) : nullptr;
  for (int item = MVI_2ndLineSta; item <= MVI_2ndLinePoint; ++item) model->InitValue(item);
  if (!line || !point.HasPlan()) return;
  const FootT foot = Project(*line, point, m->secondInfos);
  UpdateExtendStatus(*line, foot->GetExtStatus(RCL::ALN_Horizontal), foot->GetExtStatus(RCL::ALN_Vertical));
  line->HandleProjPtExtStatus(foot);
  RCL::ChainageC chainage;
  model->SetStr(MVI_2ndLineName, line->GetName());
  if (foot->GetPoint().HasPlan() && line->GetChainage(chainage, foot->GetDistance2D()))
    model->SetChainage(MVI_2ndLineSta, chainage);
  model->SetDouble(MVI_2ndLineHos, foot->GetOffset() - model->GetDouble(MVI_2ndLineDefHos));
  model->SetDouble(MVI_2ndLineVos,
                   point.GetZ() - RCL::DoubleC(foot->GetPoint().GetZ()) - model->GetDouble(MVI_2ndLineDefVos));
  model->SetPt3D(MVI_2ndLinePoint, foot->GetPoint());
}

// ---- Beyond the ends of lines

bool SetoutMethodI::IsCheckLineExtensions() const {
  const int type = ConfigContainerC::Instance()->GetActiveSetoutType();
  return type == SO_Line || type == SO_LocalLine || type == SO_CheckLine || type == SO_CheckLocalLine;
}
void SetoutMethodI::UpdateExtendStatus(RoadStringlineC& line, RCL::ExtStatusT horizontal,
                                       RCL::ExtStatusT vertical) const {
  const auto accept = [](bool extends, RCL::ExtStatusT status) {
    return extends && IsBeyondEnd(status) ? status : RCL::EXT_None;  // a gap stays one
  };
  line.ExtendLine(accept(m->extendsPlan, horizontal), accept(m->extendsHeights, vertical));
}

void SetoutMethodI::CheckLineExtensionResults(RoadStringlineC& centreline, const FootT& foot, RoadStringlineC* second,
                                              RoadStringlineC* first) {
  if (!foot || IsIgnoreMessages()) return;
  struct PlaceS {
    RoadStringlineC* line;
    TextTokenT name;
    RCL::ExtStatusT horizontal, vertical;
    bool asksPlan = false, asksHeights = false;
  };
  std::vector<PlaceS> places;
  const bool hasFirst = first && first != &centreline;
  places.push_back({&centreline, hasFirst ? P_CW_CENTERLINE_TOK : P_CW_SELECTED_LINE_TOK,
                    foot->GetExtStatus(RCL::ALN_Horizontal), foot->GetExtStatus(RCL::ALN_Vertical)});
  const auto add = [&](RoadStringlineC* line, TextTokenT name) {
    ListT<RCL::SectionNodeC> nodes;
    Ptr<RCL::SectionNodeC> node;
    const auto section = GetSetoutModel()->GetSection();
    if (!line || line == &centreline || !section || section->GetNodeCollect(line->GetIdentity(), nodes) != 1 ||
        !nodes.GetItem(0, node)) {
      return;
    }
    places.push_back({line, name, node->GetExtStatus(RCL::ALN_Horizontal), node->GetExtStatus(RCL::ALN_Vertical)});
  };
  add(first, P_CW_SELECTED_LINE_TOK);
  add(second, P_CW_2ND_LINE_TOK);

  bool asksPlan = false, asksHeights = false;
  std::array<StringC, 3> names;
  size_t count = 0;
  for (PlaceS& place : places) {
    place.asksPlan = IsBeyondEnd(place.horizontal) && !place.line->HasHorizExtensionQuestionBeenAsked(place.horizontal);
    place.asksHeights = IsBeyondEnd(place.vertical) && !place.line->HasVertExtensionQuestionBeenAsked(place.vertical);
    if (place.asksPlan || place.asksHeights) names[count++] = StringC(L" - ") + Text(place.name);
    asksPlan = asksPlan || place.asksPlan, asksHeights = asksHeights || place.asksHeights;
    // Asked before and not refused: it was accepted, maybe in another kind of work
    const auto wasAccepted = [&](RCL::AlignmentT a, RCL::ExtStatusT status, bool asks) {
      return IsBeyondEnd(status) && !asks && !place.line->IsExtensionRefused(a);
    };
    m->extendsPlan |= wasAccepted(RCL::ALN_Horizontal, place.horizontal, place.asksPlan);
    m->extendsHeights |= wasAccepted(RCL::ALN_Vertical, place.vertical, place.asksHeights);
  }
  if (asksPlan || asksHeights) {
    enum { KEY_Plan, KEY_Both, KEY_Heights, KEY_No };
    const StringC text = Text(!asksHeights ? M_CW_ERR_OUTSIDE_LINES_HORIZ_ONLY_TOK
                              : asksPlan   ? M_CW_ERR_OUTSIDE_LINES_TOK
                                           : M_CW_ERR_OUTSIDE_LINES_VERT_ONLY_TOK,
                              names[0], names[1], names[2]);
    GUI::MessageDialogC box;
    box.SetType(GUI::MessageDialogC::MT_Question, 6601);
    box.SetText(text);
    if (asksPlan) box.SetFunctionKey(GUI::FK1, Text(K_CW_6601_HZ_TOK), nullptr);
    if (asksPlan && asksHeights) box.SetFunctionKey(GUI::FK2, Text(K_CW_6601_HZ_AND_V_TOK), nullptr);
    if (asksHeights) box.SetFunctionKey(GUI::FK3, Text(K_CW_6601_VT_TOK), nullptr);
    box.SetFunctionKey(GUI::FK4, Text(K_CW_6601_NO_TOK), nullptr);
    const int answer = box.DoModal();
    const bool takesPlan = answer == KEY_Plan || answer == KEY_Both,
               takesHeights = answer == KEY_Heights || answer == KEY_Both;
    m->extendsPlan = m->extendsPlan || takesPlan, m->extendsHeights = m->extendsHeights || takesHeights;
    for (const PlaceS& place : places) {  // what was accepted before was for other lines
      if (place.asksPlan && !takesPlan) place.line->RefuseExtension(RCL::ALN_Horizontal);
      if (place.asksHeights && !takesHeights) place.line->RefuseExtension(RCL::ALN_Vertical);
    }
  }
  for (const PlaceS& place : places) UpdateExtendStatus(*place.line, place.horizontal, place.vertical);
}
}
