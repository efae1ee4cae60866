#include "sideshots/WHK_SideShots.h"

#include "WHK_Texts.h"
#include "config/WHK_KeptValues.h"
#include "gui/Config.h"
#include "survey/WHK_HzInstrument.h"
#include "survey/WHK_MeasPositionsDialog.h"

namespace WHK {
namespace {
using LineC = GUI::ComboLineCtrlC;
using BoxC = GUI::MessageDialogC;
enum ArchiveT { KEY_Seismic = 4, KEY_NonSeismic = 5, VERSION = 1 };
enum MessageT { MSG_NumericId = 8656, MSG_NotStored = 8673 };

void AddObservation(GUI::StandardDialogC& page, const BaseModelC& model) {
  GUI::CtrlC* first = page.AddCtrl(std::make_unique<HzInstrumentCtrlC>());
  AddHostLine(page, model, ABL::LINE_HZ);
  AddHostLine(page, model, ABL::LINE_V);
  QTN_ASSERT(page.Group(first, AddHostLine(page, model, ABL::LINE_SLOPE_DISTANCE)));
}
}

SideShotMeasControllerC::SideShotMeasControllerC(ConfigModelC& config, MeasModeT mode, unsigned keyFlags)
    : BaseMeasurementControllerC(MakePtr<BaseModelC>(config, mode).Get(), keyFlags) {}

double SideShotMeasControllerC::DefineScaleFactor() const {
  return GetBaseModel().GetConfigModel().parameters.scaleFactor;
}
double SideShotMeasControllerC::DefineReflectorHeight() const {
  return GetBaseModel().GetConfigModel().GetPoleHeight();
}
void SideShotMeasControllerC::UpdateDisplay(TBL::SurveyStateT state) {
  BaseMeasurementControllerC::UpdateDisplay(state);
  SetFunctionKey(GUI::FK6, Text(K_WHK_MENU), this);
  RefreshFunctionKeys();
}

// ---- numbers

SideShotSeismicMeasControllerC::SideShotSeismicMeasControllerC(ConfigModelC& config)
    : SideShotMeasControllerC(config, MM_SingleFace, KF_DISTANCE) {
  double last = 0;
  LoadValues(KEY_Seismic, VERSION, last);
  SetNumber(last + 1);
}

std::unique_ptr<GUI::BaseDialogC> SideShotSeismicMeasControllerC::CreateMeasDialog() {
  auto page = std::make_unique<GUI::StandardDialogC>();
  page->SetTitle(Text(T_WHK_SIDESHOT_SEISMIC));
  m_pPointId = page->AddCtrl(std::make_unique<LineC>(LineC::IC_Value));
  m_pPointId->SetCaption(Text(P_WHK_POINT_ID));
  m_pPointId->GetValueInputCtrl()->SetDecimalPlaces(0);
  m_pPointId->GetValueInputCtrl()->SetValue(m_dPointNumber);
  m_onNumber.Attach(m_pPointId->GetSubject());
  QTN_ASSERT(page->Group(m_pPointId, AddHostLine(*page, GetBaseModel(), ABL::LINE_REFLECTOR_HEIGHT)));
  AddObservation(*page, GetBaseModel());
  const auto [first, second] = GUI::InPlanOrder(ABL::LINE_EASTING, ABL::LINE_NORTHING);
  LineC* top = AddHostLine(*page, GetBaseModel(), first);
  AddHostLine(*page, GetBaseModel(), second);
  QTN_ASSERT(page->Group(top, AddHostLine(*page, GetBaseModel(), ABL::LINE_HEIGHT)));
  return page;
}

void SideShotSeismicMeasControllerC::SetNumber(double number) {
  number = m_dPointNumber = std::round(number);
  const bool isSet = std::isfinite(number);
  GetBaseModel().GetSurveyModel()->SetPointId(isSet ? StringC(FormatNumber(number, 0)) : StringC());
  ShowNumber(m_pPointId, number);
}

bool SideShotSeismicMeasControllerC::Store() {
  if (!BaseMeasurementControllerC::Store()) return false;
  QTN_ASSERT(StoreValues(KEY_Seismic, VERSION, m_dPointNumber));
  SetNumber(m_dPointNumber + 1);
  return true;
}

// ---- names

SideShotNonSeismicMeasControllerC::SideShotNonSeismicMeasControllerC(ConfigModelC& config)
    : SideShotMeasControllerC(config, MM_FacePairs, KF_OWN_F1 | KF_DISTANCE | KF_CHANGE_FACE | KF_SINGLE_DISTANCES) {
  StringC last;
  if (LoadValues(KEY_NonSeismic, VERSION, last) && !last.IsEmpty()) SetName(GetNextName(last));
}

std::unique_ptr<GUI::BaseDialogC> SideShotNonSeismicMeasControllerC::CreateMeasDialog() {
  auto page = std::make_unique<GUI::StandardDialogC>();
  page->SetTitle(Text(T_WHK_SIDESHOT_NON_SEISMIC));
  m_pPointId = page->AddCtrl(std::make_unique<LineC>(LineC::IC_String));
  m_pPointId->SetCaption(Text(P_WHK_POINT_ID));
  LimitToPointId(*m_pPointId);
  m_pPointId->GetStringInputCtrl()->SetString(m_strPointId);
  m_onName.Attach(m_pPointId->GetSubject());
  QTN_ASSERT(page->Group(m_pPointId, AddHostLine(*page, GetBaseModel(), ABL::LINE_REFLECTOR_HEIGHT)));
  AddObservation(*page, GetBaseModel());
  static constexpr std::pair<int, TextTokenT> lines[] = {{LineC::IC_Int, P_WHK_POSITIONS_C1},
                                                         {LineC::IC_Int, P_WHK_POSITIONS_C2},
                                                         {LineC::IC_Distance, P_WHK_POINT_EASTING},
                                                         {LineC::IC_Distance, P_WHK_POINT_NORTHING},
                                                         {LineC::IC_Distance, P_WHK_POINT_HEIGHT}};
  const auto [first, second] = GUI::InPlanOrder<size_t>(2, 3);
  for (const size_t i : {size_t(0), size_t(1), first, second, size_t(4)})
    m_values[i] = GUI::AddOutput(*page, lines[i].first, Text(lines[i].second));
  QTN_ASSERT(page->Group(m_values[0], m_values[1]));
  QTN_ASSERT(page->Group(m_values[first], m_values[4]));
  return page;
}

void SideShotNonSeismicMeasControllerC::OnSurveyModelChanged() {
  const BaseModelC& model = GetBaseModel();
  TPI::MeasDataC mean;
  SDI::PositionC place;
  const bool isKnown = model.CalculateAverage(mean, place) && place.GetNumOfDimensions() == 3;
  const double none = GMP::NaN();
  ShowNumber(m_values[0], model.GetCount(1));
  ShowNumber(m_values[1], model.GetCount(2));
  ShowNumber(m_values[2], isKnown ? place.GetOrd2() : none);
  ShowNumber(m_values[3], isKnown ? place.GetOrd1() : none);
  ShowNumber(m_values[4], isKnown ? place.GetOrd3() : none);
}

void SideShotNonSeismicMeasControllerC::SetName(const StringC& name) {
  m_strPointId = name;
  GetBaseModel().GetSurveyModel()->SetPointId(m_strPointId);
  if (m_pPointId) m_pPointId->GetStringInputCtrl()->SetString(m_strPointId);
}

bool SideShotNonSeismicMeasControllerC::CheckName() {
  double number = 0;
  if (IsPointIdEmpty()) return false;
  if (!m_strPointId.ToDouble(number) || m_strPointId.FindOneOf(L"eE") >= 0) return true;  // 12E3 has a letter
  GUI::ShowMessage(BoxC::MT_Warning, MSG_NumericId, Text(M_WHK_POINTID_NUMERIC_NOT_ALLOWED));
  m_pPointId->SetFocus();
  return false;
}

bool SideShotNonSeismicMeasControllerC::Store() { return CheckName() && BaseMeasurementControllerC::Store(); }

void SideShotNonSeismicMeasControllerC::AcceptFaces() {
  if (CheckName()) SideShotMeasControllerC::AcceptFaces();
}
void SideShotNonSeismicMeasControllerC::OnFacesStored() {
  GetBaseModel().ClearMeasurements();
  QTN_ASSERT(StoreValues(KEY_NonSeismic, VERSION, m_strPointId));
  SetName(GetNextName(m_strPointId));
  OnSurveyModelChanged();
  UpdateDisplay(GetMeasState());
}

bool SideShotNonSeismicMeasControllerC::MayDropShots() {
  return GUI::ShowMessage(BoxC::MT_Question, MSG_NotStored, Text(M_WHK_CONFIRMATION_POINT_NOT_STORED),
                          BoxC::MBR_Yes | BoxC::MBR_No | BoxC::MBR_TimeOut) == BoxC::MBR_No;  // else they stay
}
}
