#include "causeway/measure/CW_CatchPointStory.h"

#include "CW_Texts.h"
#include "app/Helpers.h"
#include "causeway/config/CW_Config.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/method/CW_SetoutMethod.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/task/CW_ObjectWizardModel.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "gui/ValueText.h"

namespace CW {
namespace {
using WizardT = ObjectWizardModelC;
using LineT = GUI::ComboLineCtrlC;
ConfigContainerC& GetContainer() { return *ConfigContainerC::Instance(); }
Ptr<RCL::StringlineC> FindHingeLine() {
  const WizardT* task = GetContainer().GetActiveObjectWizardModel();
  if (!QTN_ASSERT(task)) return nullptr;
  if (GetContainer().GetActiveSetoutType() != SO_Slope) return task->GetSelectedLine(WizardT::LINE_Mid);
  return task->GetSelectedLine(task->GetRefHingeLine() == HINGE_Left ? WizardT::LINE_LftSlope : WizardT::LINE_RgtSlope);
}
}

// ---- What was staked

bool CatchPointStoryControlC::RecordData() {
  SetoutModelC* model = GetContainer().GetActiveSetoutModel();
  if (!QTN_ASSERT(model)) return false;
  const auto copy = [model](int to, int from) { model->SetDouble(to, model->GetDouble(from)); };
  m_chainage = model->GetChainage(MVI_ActSta);
  if (m_peg > 0) {
    const int first = m_peg == 1 ? CPI_1stPeg : CPI_2ndPeg;
    model->SetChainage(first, m_chainage);
    copy(first + 1, MVI_DelVosPntStk), copy(first + 2, MVI_DelHosPntStk);
    return true;
  }
  m_hingeLine = FindHingeLine();
  if (!m_hingeLine) return false;
  model->SetStr(CPI_HingeName, m_hingeLine->GetName());
  model->SetChainage(CPI_Chainage, m_chainage);
  copy(CPI_SlopeCutFill, MVI_DelVosPntStk), copy(CPI_HingeCutFill, MVI_ActVosPntHng);
  copy(CPI_HingeOffset, MVI_ActHosPntHng);
  copy(CPI_SlopeRatio, MVI_ActRatSlp), copy(MVI_OffsetToStake, MVI_ActHosPntCtl);
  model->SetDouble(CPI_SlopeOffset, -model->GetDouble(MVI_DelHosPntStk));
  m_definedChainage = model->GetChainage(MVI_DefSta);
  return true;
}
void CatchPointStoryControlC::TakePlace(const ODM::DbTechnicalPointRefC& stored) {
  SetoutModelC* model = GetContainer().GetActiveSetoutModel();
  if (m_peg > 0 || !QTN_ASSERT(model)) return;
  GMP::Point3DC place;
  if (!ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(stored, place, false)) place.SetEmpty();
  model->SetPt3D(CPI_Point, place);
}

bool CatchPointStoryControlC::PrepareNextOffsetPoint() {
  SetoutModelC* model = GetContainer().GetActiveSetoutModel();
  SetoutMethodI* method = GetContainer().GetActiveSetoutMethod();
  if (!QTN_ASSERT(model && method)) return false;
  const GMP::Point3DC place = model->GetPt3D(CPI_Point);
  if (m_peg == 2 || !place.HasPlan()) return false;
  ++m_peg;
  model->SetChainage(MVI_DefSta, model->GetChainage(CPI_Chainage));
  model->SetDouble(MVI_DefEst, place.GetX()), model->SetDouble(MVI_DefNor, place.GetY());
  if (std::isnan(place.GetZ()))
    GUI::ShowInfo(Text(L_CW_2D_POINT_DEF_HEIGHT_UNCHANGED_TOK));
  else
    model->SetDouble(MVI_DefHgt, place.GetZ());
  for (int item : {MVI_DefSta, MVI_DefEst, MVI_DefNor, MVI_DefHgt}) model->Notify(item);
  method->OnRoadModelChanged(EV_Measured, 0);
  return true;
}

void CatchPointStoryControlC::Reset() {
  SetoutModelC* model = GetContainer().GetActiveSetoutModel();
  m_peg = 0;
  if (!QTN_ASSERT(model)) return;
  model->InitValue(CPI_Point);
  model->SetChainage(MVI_DefSta, m_definedChainage);
  model->Notify(MVI_DefSta);
}

// ---- The lines from the hinge inwards

NextLinesModelC::NextLinesModelC(const Ptr<RCL::StringlineC>& hinge, const RCL::ChainageC& chainage) {
  const WizardT* task = GetContainer().GetActiveObjectWizardModel();
  const auto layer = task ? task->GetSelectedLayer() : nullptr;
  if (!hinge || !layer) return;
  ListT<RCL::LayerC> layers;
  ListT<CrossSectionC> sections;
  Ptr<CrossSectionC> section;
  layers.Add(layer);
  if (!CutLayersAt(layers, 0, chainage, sections) || !sections.GetItem(0, section)) return;
  const size_t count = section->GetNodeCount();
  const auto getNode = [&](size_t i) {
    Ptr<RCL::SectionNodeC> node;
    section->GetNode(i, node);
    return node;
  };
  const auto find = [&](uint32_t line) {
    size_t i = 0;
    while (i < count && getNode(i)->GetId() != line) ++i;
    return i;
  };
  const size_t first = find(hinge->GetUniqueId()), centre = find(layer->GetCentrelineId());
  if (first == count || centre == count) return;
  auto before = getNode(first);
  const size_t step = centre > first ? 1 : size_t(-1);
  for (size_t i = first + step; i < count; i += step) {  // below 0 it is larger than any count
    const auto node = getNode(i);
    if (!node->IsInLayerSurface()) continue;
    LineS line{node->GetName(), {}, {}};
    if (!HasStringlineCutFailed(node, false) && !HasStringlineCutFailed(before, false)) {
      line.Offset = (node->GetOffset() - before->GetOffset()).Abs();
      if (!HasStringlineCutFailed(node, true) && !HasStringlineCutFailed(before, true))
        line.HeightDifference = node->GetHeight() - before->GetHeight();
    }
    m_lines.push_back(line);
    before = node;
  }
}

// ---- Pages

CatchPointStoryOffsetComboLineC::CatchPointStoryOffsetComboLineC(int item, const StringC& caption)
    : RoadComboLineC(IC_String, item, DT_Ground) {
  SetCaption(caption);
  CatchPointStoryOffsetComboLineC::RefreshControl();
}
void CatchPointStoryOffsetComboLineC::RefreshControl() {
  const RCL::DoubleC offset = GridDistToGround(GetSetoutModel()->GetDouble(GetItem()));
  GetStringInputCtrl()->SetString(offset.IsValid() ? StringC(offset < 0.0 ? L"L " : L"R ") +
                                                         GUI::Value2String(offset.Abs().GetDbl(), IC_Distance, true)
                                                   : StringC());
}

CatchPointDialogC::CatchPointDialogC(const NextLinesModelC& next, int peg) {
  constexpr size_t MOST_LINES = 20;
  SetId(peg == 0 ? ID : ID_Peg);
  GUI::CtrlC *first = nullptr, *last = nullptr;
  const auto add = [&](GUI::CtrlC* line) {
    last = line;
    if (!first) first = last;
  };
  const auto addItem = [&](LineT::InputControlT kind, int item, TextTokenT caption) {
    auto line = std::make_unique<RoadComboLineC>(kind, item, DT_Grid);
    line->SetCaption(Text(caption));
    line->RefreshControl();
    add(AddCtrl(std::move(line)));
  };
  const auto addCutFill = [&](int item, TextTokenT caption, bool isAbove) {
    auto line = std::make_unique<CutFillComboLineC>(item, isAbove);
    line->SetCaption(Text(caption));
    line->RefreshControl();
    add(AddCtrl(std::move(line)));
  };
  const auto addOffset = [&](int item, TextTokenT caption) {
    add(AddCtrl(std::make_unique<CatchPointStoryOffsetComboLineC>(item, Text(caption))));
  };
  const auto closeGroup = [&] {
    QTN_ASSERT(Group(first, last));
    first = nullptr;
  };

  if (peg > 0) {
    const int item = peg == 1 ? CPI_1stPeg : CPI_2ndPeg;
    addItem(LineT::IC_Chainage, item, P_CW_CHAINAGE_TOK);
    addCutFill(item + 1, P_CATCH_POINT_CUT_FILL_TOK, false);
    addOffset(item + 2, P_CATCH_POINT_OFFSET_TOK);
    closeGroup();
  }
  addItem(LineT::IC_String, CPI_HingeName, P_CW_HINGE_REFERENCE_TOK);
  addItem(LineT::IC_Chainage, CPI_Chainage, P_CATCH_POINT_CHAINAGE_TOK);
  addCutFill(CPI_SlopeCutFill, P_SLOPE_CUT_FILL_TOK, false);
  addOffset(CPI_SlopeOffset, P_CW_ACT_HOS_PNT_SLP_TOK);
  addCutFill(CPI_HingeCutFill, P_HINGE_CUT_FILL_TOK, true);
  addOffset(CPI_HingeOffset, P_CW_ACT_HOS_PNT_HNG_TOK);
  addItem(LineT::IC_SlopeRatio, CPI_SlopeRatio, P_CW_ACT_RAT_SLP_TOK);
  closeGroup();

  const auto addText = [&](const StringC& caption, const StringC& value) {
    LineT* line = GUI::AddOutput(*this, LineT::IC_String, caption);
    line->GetStringInputCtrl()->SetString(value);
    add(line);
  };
  for (size_t i = 0; i < std::min(next.GetLines().size(), MOST_LINES); ++i) {
    const NextLinesModelC::LineS& line = next.GetLines()[i];
    const RCL::DoubleC &rise = line.HeightDifference, offset = GridDistToGround(line.Offset);
    addText(Text(P_NEXT_LINE_TOK), line.Name);
    addText(HostText(HOST_HeightDifference), rise.IsValid() ? GUI::CutFill2String(rise.GetDbl(), false) : StringC());
    addText(HostText(HOST_Offset),
            offset.IsValid() ? GUI::Value2String(offset.GetDbl(), LineT::IC_Distance, true) : StringC());
    closeGroup();
  }
}

CatchPointStoryTabbedControllerC::CatchPointStoryTabbedControllerC(CatchPointStoryControlC& story) : m_story(story) {
  const NextLinesModelC next(story.GetHingeLine(), story.GetChainage());
  const int peg = story.GetPegNumber();
  GUI::TabbedDialogC& dialog = *GetTabbedDialog();
  dialog.AddPage(std::make_unique<CatchPointDialogC>(next, 0), Text(TT_CATCH_POINT_TOK));
  if (peg > 0) {
    dialog.AddPage(std::make_unique<CatchPointDialogC>(next, peg), Text(TT_OFFSET_POINT_TOK));
    dialog.SetActivePage(1);
  }
  SetTitle(Text(T_CATCH_POINT_STORY_TOK));
  dialog.SetTitle(GetTitle());
  dialog.SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  if (peg < 2) dialog.SetFunctionKey(GUI::FK2, Text(K_OFFSET_POINT_TOK), this);
}
void CatchPointStoryTabbedControllerC::OnF1Pressed() { Close(GUI::EC_KEY_CONT); }
void CatchPointStoryTabbedControllerC::OnF2Pressed() {
  if (m_story.PrepareNextOffsetPoint()) Close(CMD_ID_STAKE_CATCH_POINT_OFFSET);
}
}
