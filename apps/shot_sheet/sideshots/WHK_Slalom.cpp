#include "sideshots/WHK_Slalom.h"

#include "WHK_Texts.h"
#include "app/SystemState.h"
#include "config/WHK_KeptValues.h"
#include "gui/TabbedDialog.h"
#include "screens/SurveyPages.h"
#include "stakeout/WHK_LayoutModel.h"
#include "survey/WHK_MeasPositionsDialog.h"

namespace WHK {
namespace {
using LineC = GUI::ComboLineCtrlC;
enum ArchiveT { KEY_Slalom = 6, VERSION = 1 };
constexpr int MSG_AskStore = 8658, DECIMALS = 2;
const StringC OUT_OF_TOLERANCE = L"#INT";
}

// ---- SlalomModelC

SlalomModelC::SlalomModelC(ConfigModelC& config) : BaseModelC(config, MM_SingleFace) {
  GetSurveyModel()->SetOptions(ABL::SO_NoCode);
  double last = 1;
  LoadValues(KEY_Slalom, VERSION, last);
  SetPointNumber(last);
}

void SlalomModelC::SetPointNumber(double number) {
  m_dPointNumber = number;
  const bool isSet = std::isfinite(number);
  GetSurveyModel()->SetPointId(isSet ? StringC(FormatNumber(number, GetDecimalCount(number))) : StringC());
  ComputeDistances();
}

void SlalomModelC::ComputeDistances() {
  const ParametersC& parameters = GetConfigModel().parameters;
  const SDI::PositionC &here = GetSurveyModel()->GetPosition(), &before = GetSurveyModel()->GetReferencePosition();
  m_dDistPrevPoint =
      std::abs(parameters.pointInterval * (m_dPointNumber - m_dPrevPointNumber)) / parameters.scaleFactor;
  m_dDeltaDist = GMP::NaN();
  if (!std::isfinite(m_dDistPrevPoint) || here.GetNumOfDimensions() < 2 || before.GetNumOfDimensions() < 2) return;
  double measured = 0;
  GetDirectionAndDistance(GMP::ToPoint(here), GMP::ToPoint(before), nullptr, &measured);
  m_dDeltaDist = m_dDistPrevPoint - measured / parameters.scaleFactor;
}

void SlalomModelC::SetStored(const SDI::PositionC& place) {
  GetSurveyModel()->SetReferencePosition(place);
  m_dPrevPointNumber = m_dPointNumber;
  QTN_ASSERT(StoreValues(KEY_Slalom, VERSION, m_dPrevPointNumber));
  ComputeDistances();
}

// ---- the page

class SlalomAutoDialogC : public GUI::StandardDialogC {
 public:
  explicit SlalomAutoDialogC(SlalomModelC& model) : m_model(model) {
    m_pPrevPointId = GUI::AddOutput(*this, LineC::IC_Value, Text(P_WHK_PREV_POINT_NUMBER));
    m_pPrevPointId->GetValueInputCtrl()->SetDecimalPlaces(DECIMALS);
    m_pPointNumber = AddCtrl(std::make_unique<LineC>(LineC::IC_Value));
    m_pPointNumber->SetCaption(Text(P_WHK_POINT_NUMBER));
    m_pPointNumber->GetValueInputCtrl()->SetDecimalPlaces(DECIMALS);
    m_onNumber.Attach(m_pPointNumber->GetSubject());
    AddHostLine(*this, model, ABL::LINE_REFLECTOR_HEIGHT);
    LineC* interval = GUI::AddOutput(*this, LineC::IC_Distance, Text(P_WHK_POINT_INTERVAL));
    ShowNumber(interval, model.GetConfigModel().parameters.pointInterval);
    QTN_ASSERT(Group(m_pPrevPointId, interval));
    m_pDistPrevPoint = GUI::AddOutput(*this, LineC::IC_Distance, Text(P_WHK_LAYOUT_DIST));
    m_pDeltaDist = GUI::AddOutput(*this, LineC::IC_Distance, Text(P_WHK_DELTA_DIST));
    QTN_ASSERT(Group(m_pDistPrevPoint, m_pDeltaDist));
  }
  void RefreshControls() override {
    StandardDialogC::RefreshControls();
    ShowNumber(m_pPointNumber, m_model.GetPointNumber());
    ShowNumber(m_pPrevPointId, m_model.GetPrevPointNumber());
    RefreshDistances();
  }
  void RefreshDistances() {
    ShowNumber(m_pDistPrevPoint, m_model.GetDistPrevPoint());
    ShowNumber(m_pDeltaDist, m_model.GetDeltaDist());
  }

 private:
  SlalomModelC& m_model;
  LineC *m_pPointNumber, *m_pPrevPointId, *m_pDistPrevPoint, *m_pDeltaDist;
  OBS::ObserverC m_onNumber{[this](int event, int) {
    if (event != GUI::CE_EditEnd) return;
    m_model.SetPointNumber(m_pPointNumber->GetValueInputCtrl()->GetValue());
    RefreshDistances();
  }};
};

// ---- SlalomMeasControllerC

SlalomMeasControllerC::SlalomMeasControllerC(ConfigModelC& config)
    : BaseMeasurementControllerC(MakePtr<SlalomModelC>(config).Get(), KF_DISTANCE) {}

std::unique_ptr<GUI::BaseDialogC> SlalomMeasControllerC::CreateMeasDialog() {
  constexpr int firstMask = 0;
  auto pages = std::make_unique<GUI::TabbedDialogC>();
  pages->SetTitle(Text(T_WHK_SLALOM_LINE));
  m_page = pages->AddPage(std::make_unique<SlalomAutoDialogC>(GetModel()), Text(TT_WHK_AUTO));
  auto survey =
      std::make_unique<ABL::DisplayMaskDialogC>(firstMask, GetModel().GetSurveyModel(), ABL::SystemStateC::MS_Tps);
  if (LineC* number = survey->GetPointIdCtrl()) {  // numbers come from the first page alone
    number->SetCaption(Text(P_WHK_POINT_NUMBER));
    number->SetCtrlState(LineC::CS_FocusUnable);
  }
  const ParametersC& parameters = GetModel().GetConfigModel().parameters;
  for (GUI::WidgetC* widget = survey->GetFirstChild(); widget; widget = widget->GetNextSibling()) {
    auto* line = dynamic_cast<LineC*>(widget);
    if (line && line->GetCaption() == HostText(HOST_ReflectorHeight) && line->GetDistanceInputCtrl())
      line->GetDistanceInputCtrl()->SetRangeStd(parameters.reflectorHeightMin, parameters.reflectorHeightMax);
  }
  pages->AddPage(std::move(survey), Text(TT_WHK_SURVEY));
  return pages;
}

void SlalomMeasControllerC::UpdateDisplay(TBL::SurveyStateT state) {
  BaseMeasurementControllerC::UpdateDisplay(state);
  if (state == TBL::SS_Ready) SetFunctionKey(GUI::FK5, Text(K_WHK_DEC_POINT), this);
  SetFunctionKey(GUI::FK4, Text(K_WHK_INC_POINT), this);
  SetFunctionKey(GUI::SHFK4, Text(K_WHK_INC_POINT_HALF), this);
  SetFunctionKey(GUI::SHFK5, Text(K_WHK_DEC_POINT_HALF), this);
  RefreshFunctionKeys();
}
void SlalomMeasControllerC::OnF5Pressed() {
  GetMeasState() == TBL::SS_Ready ? Step(-1) : BaseMeasurementControllerC::OnF5Pressed();
}

void SlalomMeasControllerC::Step(double by) {
  GetModel().SetPointNumber(GetModel().GetPointNumber() + by);
  m_page->RefreshControls();
}

void SlalomMeasControllerC::OnSurveyModelChanged() {
  GetModel().ComputeDistances();
  if (m_page) m_page->RefreshDistances();
}

bool SlalomMeasControllerC::StoreMeasurement() {
  SlalomModelC& model = GetModel();
  const SDI::PositionC place = model.GetSurveyModel()->GetPosition();
  const double off = model.GetDeltaDist();
  const bool isOff = std::abs(off) > model.GetConfigModel().parameters.slalomTolerance;
  if (isOff &&
      !GUI::Ask(MSG_AskStore, Text(M_WHK_TOL_SLALOM_PTS_EXCEED, GUI::Value2String(off, LineC::IC_Distance, true))))
    return false;
  if (!model.StoreMeasures(isOff ? OUT_OF_TOLERANCE : StringC())) return false;
  model.SetStored(place);
  return true;
}

bool SlalomMeasControllerC::Store() {
  if (!BaseMeasurementControllerC::Store()) return false;
  m_page->RefreshControls();
  return true;
}
}
