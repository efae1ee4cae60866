#include "causeway/lines/CW_RoadComboLine.h"

#include "CW_Texts.h"
#include "causeway/config/CW_Config.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/setout/CW_SetoutModel.h"
#include "causeway/task/CW_ObjectWizardModel.h"
#include "geometry/Mat.h"
#include "gui/Config.h"
#include "gui/ValueText.h"

namespace CW {
namespace {
constexpr double FAR_AWAY = 999.99999, STRAIGHT = 999999.99999;

// From here on a value says only that there is none
double GetMaxValue(int item) {
  static constexpr std::array TO_DESIGN{MVI_ActHosPntLay,    MVI_ActVosPntLay, MVI_ActHosPntSlp, MVI_ActVosPntSlp,
                                        MVI_ActVosPntSlpRai, MVI_DelHosPntStk, MVI_DelVosPntStk, MVI_XslActHosPntXsl};
  if (item == MVI_ActRadCtl) return STRAIGHT;
  return std::find(TO_DESIGN.begin(), TO_DESIGN.end(), item) != TO_DESIGN.end() ? FAR_AWAY : 1e10;
}
}

RoadComboLineC::RoadComboLineC(InputControlT input, int item, const DistanceT& distance)
    : ComboLineCtrlC(input), m_item(item), m_distance(distance) {
  QTN_ASSERT(SetModel(ConfigContainerC::Instance()->GetActiveSetoutModel()));
  SetCtrlState(CS_FocusUnable);
  SetEmptyAllowed(true);
}
bool RoadComboLineC::SetModel(GUI::ModelC* model) {
  if (!dynamic_cast<SetoutModelC*>(model) || !ModelHandlerC::SetModel(model)) return false;
  m_modelObserver.Detach();
  return m_modelObserver.Attach(model->GetSubject());
}
SetoutModelC* RoadComboLineC::GetSetoutModel() const { return dynamic_cast<SetoutModelC*>(GetModel()); }
void RoadComboLineC::SetMaxValue(double value) { m_maxValue = value; }

void RoadComboLineC::SetValue(const RCL::DoubleC& value) {
  Show(value, m_distance == DT_Ground ? GridDistToGround(value) : value);
}
void RoadComboLineC::Show(const RCL::DoubleC& value, const RCL::DoubleC& shown) {
  GUI::EditValueCtrlC* input = GetValueInputCtrl();
  if (!QTN_ASSERT(input)) return;
  if (GetInputControlType() == IC_Float) input->SetDecimalPlaces(GUI::ConfigC::Instance()->GetDecimalPlacesDistance());
  if (value.Abs() < m_maxValue)
    input->SetValue(shown.GetDbl());
  else
    input->SetEmpty();
}

void RoadComboLineC::RefreshControl() {
  const SetoutModelC* model = GetSetoutModel();
  if (!QTN_ASSERT(model)) return;
  if (GetInputControlType() == IC_String) {
    GetStringInputCtrl()->SetString(model->GetStr(m_item));
    return;
  }
  const bool isAlongProfile = m_item == MVI_ActVtlLenPntCtl;
  if (GetInputControlType() != IC_Chainage && !isAlongProfile) return SetValue(model->GetDouble(m_item));
  const ObjectWizardModelC* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  const auto layer = task ? PtrCast<RoadLayerC>(task->GetSelectedLayer()) : nullptr;
  const auto line = m_item == MVI_2ndLineSta && task ? task->GetSelectedLine(ObjectWizardModelC::LINE_2nd)
                    : layer                          ? layer->GetChainageStringline()
                                                     : nullptr;
  if (isAlongProfile) {  // it counts on, past equations
    const RCL::DoubleC value = model->GetDouble(m_item);
    RCL::ChainageInfoC info;
    return Show(value, line && line->GetChainageInfo(info) ? GridChainToGround(value, info.GetStart()) : value);
  }
  const RCL::ChainageC chainage = model->GetChainage(m_item);
  Show(chainage.GetValue(), ChainageToGround(line.Get(), chainage));
}
void RoadComboLineC::OnSetoutModelChanged(int item, int) {
  const GUI::EditValueCtrlC* input = GetValueInputCtrl();
  const bool isTyping = input && input->IsEditing();  // measurements come meanwhile
  if (!isTyping && (item == m_item || item == EV_Calculated)) RefreshControl();
}

// ---- Values that are words

CutFillComboLineC::CutFillComboLineC(int item, bool isAbove)
    : RoadComboLineC(IC_String, item, DT_Grid), m_isAbove(isAbove) {}
void CutFillComboLineC::RefreshControl() {
  const RCL::DoubleC value = GetSetoutModel()->GetDouble(GetItem());
  GetStringInputCtrl()->SetString(value.IsValid() ? GUI::CutFill2String(value.GetDbl(), m_isAbove) : StringC());
}

namespace {
class ActTypCtlComboLineC : public RoadComboLineC {
 public:
  ActTypCtlComboLineC() : RoadComboLineC(IC_String, MVI_ActTypCtl, DT_Grid) {}
  void RefreshControl() override {
    StringC text;
    if (GetSegmentTypeStr(GetSetoutModel()->GetLong(MVI_ActTypCtl), text)) GetStringInputCtrl()->SetString(text);
  }
};
}

std::unique_ptr<RoadComboLineC> RoadComboLineC::Create(int item) {
  if (item >= MVI_StkOutGoInOut && item <= MVI_StkOutTurnLftRgt) return std::make_unique<StoInfoComboLineC>(item);
  const ItemInfoS* info = FindItem(item);
  if (!info || item == MVI_3DCoordQuality) return nullptr;  // the host shows that one
  std::unique_ptr<RoadComboLineC> line;
  if (item == MVI_ActTypCtl)
    line = std::make_unique<ActTypCtlComboLineC>();
  else if (item == MVI_ActVosPntCtlCF || item == MVI_ActVosPntRefCF)
    line = std::make_unique<CutFillComboLineC>(item);
  else
    line =
        std::make_unique<RoadComboLineC>(info->input, item == MVI_DefStaShown ? int(MVI_DefSta) : item, info->distance);
  line->SetMaxValue(GetMaxValue(item));
  line->SetCaption(StringC(CW_APP_ID, info->promptToken));
  return line;
}

// ---- Guidance

StoInfoComboLineC::StoInfoComboLineC(int item)
    : RoadComboLineC(item == MVI_StkOutTurnLftRgt ? IC_Angle : IC_Distance, item, DT_Grid) {
  StoInfoComboLineC::RefreshControl();
}
void StoInfoComboLineC::SetShowDirection(bool on) {
  m_showsDirection = on;
  RefreshControl();
}

void StoInfoComboLineC::RefreshControl() {
  RCL::DoubleC value = GetSetoutModel()->GetDouble(GetItem());
  if (double turn = value.GetDbl(); GetItem() == MVI_StkOutTurnLftRgt && value.IsValid()) {
    MAT::AdjustAngle(turn, -std::numbers::pi, std::numbers::pi);
    value = turn;
  }
  const auto choose = [&](TextTokenT positive, TextTokenT negative) { return Text(value < 0.0 ? negative : positive); };
  SetCaption(GetItem() == MVI_StkOutGoInOut      ? choose(P_CW_FORWARD_TOK, P_CW_BACKWARDS_TOK)
             : GetItem() == MVI_StkOutGoLftRgt   ? choose(P_CW_GO_RIGHT_TOK, P_CW_GO_LEFT_TOK)
             : GetItem() == MVI_StkOutTurnLftRgt ? choose(P_CW_TURN_RIGHT, P_CW_TURN_LEFT)
             : m_showsDirection                  ? choose(P_CW_FORWARD_TOK, P_CW_BACKWARDS_TOK)
                                                 : Text(P_CW_DISTANCE_TOK));
  SetValue(value.Abs());
}
}
