#include "check/KNM_StakeCheck.h"

#include "base/HostTexts.h"
#include "check/KNM_MultipleHeights.h"
#include "check/KNM_ResultPage.h"
#include "gui/Message.h"
#include "gui/ValueText.h"
#include "measure/IdGenerator.h"
#include "stakeout/KNM_StakeoutModel.h"

namespace KNM {
namespace {
using ValueT = ABL::DoubleValueC;
constexpr double ROUNDING = 1e-6;  // a difference equal to its limit is within it

// What would be stored now.
StakedPointS GetStakedPoint(STO::StakeoutModelC& model) {
  const auto& own = dynamic_cast<const StakeoutModelC&>(model);
  const SwiftMarkModelC& app = *own.GetSwiftMarkModel();
  const SDI::PositionC& design = model.GetStakePos();
  const auto* measured = dynamic_cast<const ABL::SurveyModelPositionI*>(model.GetSurveyModel());
  StakedPointS point;
  point.isLine = IsLineReference(app.GetReferenceType());
  point.line = app.GetLineName();
  point.designId = app.GetPointIdDefinition();
  point.SetPlace(app.GetMeasLocalPosition(), measured ? measured->GetPosition() : SDI::PositionC());
  if (design.GetNumOfDimensions() >= 2) {
    point.designEasting = design.GetOrd2();
    point.designNorthing = design.GetOrd1();
  }
  point.designHeight = own.GetDesignHeight();
  point.chainage = own.GetMeasChainage();
  point.offset = own.GetMeasOffset();
  point.distanceAlong = own.GetDistanceAlongLine();
  point.distance = model.GetDelta2D();
  point.forward = model.GetDeltaLength();
  point.right = model.GetDeltaCross();
  point.eastingDifference = model.GetDeltaEasting();
  point.northingDifference = model.GetDeltaNorthing();
  point.heightDifference = model.GetDeltaHt();
  return point;
}
}

StakeCheckControllerC::StakeCheckControllerC(STO::StakeoutModelC& model) : m_model(model) { SetTextApplId(KNM_APP_ID); }
StakeCheckControllerC::~StakeCheckControllerC() = default;

void StakeCheckControllerC::OnInitController() {
  const auto first = KNM::GetModel()->IsDynamicStaking() ? ResultPageC::TURN_Heights : ResultPageC::TURN_Differences;
  m_page = AddDialog(1,
                     std::make_unique<ResultPageC>(
                         *m_model.GetSurveyModel(), [this] { return GetStakedPoint(m_model); }, first),
                     true);
  m_page->SetTitle(Text(T_KNM_STAKE_CHECK));
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
  SetFunctionKey(GUI::FK5, HostText(HOST_More), this);
  SetFunctionKey(GUI::FK6, HostText(HOST_Cancel), this);
  if (dynamic_cast<StakeoutModelC&>(m_model).GetDesignHeight().Valid && m_model.GetDeltaHt().Valid) {
    KNM::GetModel()->SetMultipleHeights(MultipleHeightsT(KNM_MULTI_HEIGHTS_MAX));
    SetFunctionKey(GUI::FK3, Text(K_KNM_HEIGHTS), this);
  }
  ControllerC::OnInitController();
}

void StakeCheckControllerC::OnControllerActivated() {
  KNM::GetModel()->GetConfigModel()->SetPartialLock(true);
  ControllerC::OnControllerActivated();
}
// The design point may have been corrected, and the id be taken.
void StakeCheckControllerC::OnReturned() {
  ControllerC::OnReturned();
  dynamic_cast<StakeoutModelC&>(m_model).RenewPointId();
  m_page->RefreshControls();
}
void StakeCheckControllerC::OnControllerClosed(int result) {
  KNM::GetModel()->GetConfigModel()->SetPartialLock(false);
  ControllerC::OnControllerClosed(result);
}

void StakeCheckControllerC::OnF1Pressed() {
  if (!m_page->ConfirmInput()) return;
  ABL::SurveyModelDelegatorC& survey = *m_model.GetSurveyModel();
  const StringC id = m_page->GetPointId();
  if (id != survey.GetPointId()) survey.SetPointId(id, true);
  if (ABL::CheckPointId(id) && CheckTolerances()) Close(GUI::EC_KEY_CONT);
}
void StakeCheckControllerC::OnF3Pressed() {
  SwiftMarkModelC& app = *KNM::GetModel();
  MultipleHeightsT heights = app.GetMultipleHeights();
  if (heights.empty()) return;
  const auto getFirst = [this] {
    return TYPE_MultiHeightPoint{.bEnabled = true,
                                 .dHeight = dynamic_cast<StakeoutModelC&>(m_model).GetDesignHeight().Value,
                                 .dHeightDifference = m_model.GetDeltaHt().Value,
                                 .strCode = m_model.GetSurveyModel()->GetCodeText()};
  };
  SetFirstHeight(heights, getFirst());
  app.SetMultipleHeights(heights);
  QTN_ASSERT(Run(CTL_MultiHeights, [&] { return std::make_unique<MultipleHeightsControllerC>(app, getFirst); }));
}
void StakeCheckControllerC::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  if (result != GUI::EC_KEY_QUIT) RemoveController(id);
}
void StakeCheckControllerC::OnF5Pressed() { m_page->ShowNextResults(); }
void StakeCheckControllerC::OnF6Pressed() { Close(GUI::EC_KEY_ESC); }

bool StakeCheckControllerC::CheckTolerances() const {
  const auto& own = dynamic_cast<const StakeoutModelC&>(m_model);
  const ConfigModelC& config = *KNM::GetModel()->GetConfigModel();
  const bool isLine = IsLineReference(KNM::GetModel()->GetReferenceType());
  if (!(isLine ? config.GetCheckDifferencesLine() : config.GetCheckDifferencesPoint())) return true;
  const TYPE_DifferencesToCheckT check =
      isLine ? config.GetDifferencesToCheckLine() : config.GetDifferencesToCheckPoint();
  const bool alongAcross = check == DTC_ChainageOffset || check == DTC_ChainageOffsetHeight;
  const struct {
    bool isOn;
    TextTokenT name;
    ValueT value;
    double limit;
  } tests[] = {{alongAcross, P_KNM_CHAINAGE_DIFFERENCE, own.GetDeltaChainage(), config.GetChainageLimitLine()},
               {alongAcross, P_KNM_OFFSET_DIFFERENCE, own.GetDeltaOffset(), config.GetOffsetLimitLine()},
               {check == DTC_Position || check == DTC_Both, P_KNM_POSITION_DIFFERENCE, m_model.GetDelta2D(),
                isLine ? config.GetPositionLimitLine() : config.GetPositionLimitPoint()},
               {check == DTC_Height || check == DTC_Both || check == DTC_ChainageOffsetHeight, P_KNM_HEIGHT_DIFFERENCE,
                m_model.GetDeltaHt(), isLine ? config.GetHeightLimitLine() : config.GetHeightLimitPoint()}};
  StringC text = Text(M_KNM_OUT_OF_TOLERANCE);
  bool isWithin = true;
  for (const auto& test : tests) {
    if (!test.isOn || !test.value.Valid || std::abs(test.value.Value) <= test.limit + ROUNDING) continue;
    text += (isWithin ? StringC(L"\n\n") : StringC(L"\n")) + Text(test.name) + StringC(L": ") +
            GUI::Value2String(test.value.Value, GUI::ComboLineCtrlC::IC_Distance, true);
    isWithin = false;
  }
  return isWithin || GUI::Ask(9307, text);
}
}
