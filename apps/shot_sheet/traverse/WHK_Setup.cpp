#include "traverse/WHK_Setup.h"

#include "WHK_Texts.h"
#include "brannlib/survey/instrument/TBLEx_InstrumentHeight.h"
#include "survey/WHK_BaseMeasurementController.h"
#include "survey/WHK_HzInstrument.h"
#include "survey/WHK_MeasPositionsDialog.h"
#include "traverse/WHK_PointLine.h"

namespace WHK {
namespace {
using LineC = GUI::ComboLineCtrlC;
using BoxC = GUI::MessageDialogC;
enum MessageT { MSG_DistanceOff = 8663, MSG_HeightOff = 8664, MSG_TooNear = 8668 };

// Station, backsight and heights.
class SetupDialogC : public GUI::StandardDialogC {
 public:
  explicit SetupDialogC(TraverseModelC& model) : m_model(model) { SetTitle(Text(T_WHK_INSTRUMENT_SETUP)); }
  void OnInitDialog() override;
  void RefreshControls() override;
  void OnF1Pressed() override;
  void OnF2Pressed() override { SelectPoints(); }

 private:
  bool IsByPoint() const { return m_pclOrientType->GetComboBoxInputCtrl()->GetSelectedId() == OT_Point; }
  void ShowOrientation();
  void SelectPoints();
  LineC* FindEmptyLine();
  bool TakeSetup();
  TraverseModelC& m_model;
  PointLineC *m_pclSetup = nullptr, *m_pclRefPtOri = nullptr;
  LineC *m_pclInstrHeight = nullptr, *m_pclOrientType = nullptr, *m_pclRefBeOri = nullptr, *m_pclReflHeight = nullptr,
        *m_pclAzimuth = nullptr;
  OBS::ObserverC m_oOrientTypeObserver{[this](int event, int) {
    if (event == GUI::CE_SelectionChanged) ShowOrientation();
  }};
};

void SetupDialogC::OnInitDialog() {
  const ParametersC& limits = m_model.GetConfigModel().parameters;
  CsvPointCollectionC& points = m_model.GetConfigModel().points;
  int id = 0;
  const auto add = [&](auto line, const StringC& caption) {
    line->SetId(++id);
    line->SetCaption(caption);
    return AddCtrl(std::move(line));
  };
  m_pclSetup = add(std::make_unique<PointLineC>(points), Text(P_WHK_SETUP));
  m_pclInstrHeight =
      add(std::make_unique<TBLEx::InstrumentHeightCtrl>(this, GUI::FK4), HostText(HOST_InstrumentHeight));
  m_pclInstrHeight->GetDistanceInputCtrl()->SetRangeStd(limits.instrumentHeightMin, limits.instrumentHeightMax);
  m_pclOrientType = add(std::make_unique<LineC>(LineC::IC_ComboBox), Text(P_WHK_ORI_TYPE));
  m_pclOrientType->GetComboBoxInputCtrl()->AddItem(Text(V_WHK_ORI_POINT), OT_Point);
  m_pclOrientType->GetComboBoxInputCtrl()->AddItem(Text(V_WHK_ORI_BEARING), OT_Bearing);
  m_pclRefPtOri = add(std::make_unique<PointLineC>(points), Text(P_WHK_AIMED_POINT));
  m_pclRefBeOri = add(std::make_unique<LineC>(LineC::IC_String), Text(P_WHK_AIMED_POINT));
  LimitToPointId(*m_pclRefBeOri);
  m_pclReflHeight = add(std::make_unique<LineC>(LineC::IC_Distance), HostText(HOST_ReflectorHeight));
  m_pclReflHeight->GetDistanceInputCtrl()->SetRangeStd(limits.reflectorHeightMin, limits.reflectorHeightMax);
  m_pclAzimuth = add(std::make_unique<LineC>(LineC::IC_Azimuth), Text(P_WHK_AZIMUTH));
  QTN_ASSERT(Group(m_pclSetup, m_pclInstrHeight));
  QTN_ASSERT(Group(m_pclRefPtOri, m_pclReflHeight));
  m_oOrientTypeObserver.Attach(m_pclOrientType->GetSubject());
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK2, Text(K_WHK_DEF), this);
  m_model.PrepareSetup();
  StandardDialogC::OnInitDialog();
}

void SetupDialogC::RefreshControls() {
  StandardDialogC::RefreshControls();
  const SetupInfoC& setup = m_model.GetSetupInfoTemp();
  const auto showHeight = [](LineC* line, double height, double least, double most) {
    line->GetDistanceInputCtrl()->SetValue(height > 0 && height >= least && height <= most ? height : GMP::NaN());
  };
  const ParametersC& limits = m_model.GetConfigModel().parameters;
  m_pclOrientType->GetComboBoxInputCtrl()->SetSelectedId(setup.orientation);
  SelectPoints();
  m_pclRefBeOri->GetStringInputCtrl()->SetString(setup.backsight.Name);
  m_pclAzimuth->GetAzimuthInputCtrl()->SetValue(std::isfinite(setup.backsightAzimuth) ? setup.backsightAzimuth : 0);
  showHeight(m_pclInstrHeight, setup.instrumentHeight, limits.instrumentHeightMin, limits.instrumentHeightMax);
  showHeight(m_pclReflHeight, setup.targetHeight, limits.reflectorHeightMin, limits.reflectorHeightMax);
  ShowOrientation();
}

void SetupDialogC::SelectPoints() {
  m_pclSetup->Select(m_model.GetSetupInfoTemp().setup.Name, 1);
  m_pclRefPtOri->Select(m_model.GetSetupInfoTemp().backsight.Name, 0);
}

void SetupDialogC::ShowOrientation() {
  m_pclRefPtOri->SetHidden(!IsByPoint());
  m_pclRefBeOri->SetHidden(IsByPoint());
  m_pclAzimuth->SetHidden(IsByPoint());
  m_pclReflHeight->SetCtrlState(IsByPoint() ? LineC::CS_ReadWrite : LineC::CS_Disabled);
}

LineC* SetupDialogC::FindEmptyLine() {
  if (!m_pclSetup->GetSelectedPoint()) return m_pclSetup;
  if (m_pclInstrHeight->GetDistanceInputCtrl()->IsEmpty()) return m_pclInstrHeight;
  if (IsByPoint()) {
    if (!m_pclRefPtOri->GetSelectedPoint()) return m_pclRefPtOri;
    return m_pclReflHeight->GetDistanceInputCtrl()->IsEmpty() ? m_pclReflHeight : nullptr;
  }
  if (m_pclRefBeOri->IsEmpty()) return m_pclRefBeOri;
  return m_pclAzimuth->GetAzimuthInputCtrl()->IsEmpty() ? m_pclAzimuth : nullptr;
}

bool SetupDialogC::TakeSetup() {
  const double height = m_pclInstrHeight->GetDistanceInputCtrl()->GetValue();
  const CsvPointC station = *m_pclSetup->GetSelectedPoint();
  if (IsByPoint())
    return m_model.SetSetup(station, height, *m_pclRefPtOri->GetSelectedPoint(),
                            m_pclReflHeight->GetDistanceInputCtrl()->GetValue());
  return m_model.SetSetup(station, height, m_pclRefBeOri->GetStringInputCtrl()->GetString(),
                          m_pclAzimuth->GetAzimuthInputCtrl()->GetValue());
}

void SetupDialogC::OnF1Pressed() {
  if (LineC* empty = FindEmptyLine()) {
    GUI::ShowInfo(HostText(HOST_ValueMissing));
    empty->SetFocus();
  } else if (!TakeSetup()) {
    GUI::ShowInfo(Text(I_WHK_SETUP_EQUAL_REF));
    m_pclSetup->SetFocus();
  } else {
    Close(GUI::EC_KEY_CONT);
  }
}

// The backsight in both faces. The instrument keeps its station until the user accepts them.
class SetupMeasControllerC : public BaseMeasurementControllerC {
 public:
  explicit SetupMeasControllerC(TraverseModelC& model)
      : BaseMeasurementControllerC(&model, KF_CONTINUE | KF_CHANGE_FACE | (IsByPoint(model) ? KF_DISTANCE : 0u)),
        m_traverse(model) {
    TPI::InstrumentSetupC before;
    if (before.Get()) m_stationBefore = before.GetStationId();
  }
  bool Store() override;

 protected:
  std::unique_ptr<GUI::BaseDialogC> CreateMeasDialog() override;
  double DefineScaleFactor() const override { return m_traverse.GetConfigModel().parameters.scaleFactor; }
  double DefineReflectorHeight() const override { return m_traverse.GetSetupInfoTemp().targetHeight; }
  StringC GetStationId() const override { return m_stationBefore; }
  bool CheckDistance(const TPI::MeasDataC&) override;
  bool StoreMeasurement() override { return m_traverse.CompleteSetup(); }

 private:
  static bool IsByPoint(const TraverseModelC& model) { return model.GetSetupInfoTemp().orientation == OT_Point; }
  bool RemarkDifference(BoxC::MessageTypeT, MessageT, TextTokenT, double difference);
  TraverseModelC& m_traverse;
  StringC m_stationBefore;
};

std::unique_ptr<GUI::BaseDialogC> SetupMeasControllerC::CreateMeasDialog() {
  const SetupInfoC& setup = m_traverse.GetSetupInfoTemp();
  auto page = std::make_unique<MeasPositionsDialogC>(m_traverse, Text(T_WHK_BACKSIGHT_PAT));
  GUI::AddOutput(*page, LineC::IC_String, Text(P_WHK_BACKSIGHT_ID))
      ->GetStringInputCtrl()
      ->SetString(setup.backsight.Name);
  const auto fromFirstShot = [this] {
    return m_traverse.GetCount(1) ? m_traverse.GetMeasurements(1).front().GetHzAngle() : 0.0;
  };
  GUI::CtrlC* first = page->AddCtrl(std::make_unique<HzInstrumentCtrlC>(fromFirstShot));
  GUI::CtrlC* last = AddHostLine(*page, m_traverse, ABL::LINE_V);
  if (IsByPoint(m_traverse)) {
    AddHostLine(*page, m_traverse, ABL::LINE_SLOPE_DISTANCE);
    ShowNumber(GUI::AddOutput(*page, LineC::IC_Distance, Text(P_WHK_DIST_THEORETICAL)), setup.backsightDistance);
    last = AddHostLine(*page, m_traverse, ABL::LINE_HORIZONTAL_DISTANCE);
  }
  QTN_ASSERT(page->Group(first, last));
  page->AddCounts();
  return page;
}

bool SetupMeasControllerC::Store() {
  if (!BaseMeasurementControllerC::Store()) return false;
  if (m_traverse.GetCount(1) == 1 && m_traverse.GetCount(2) == 0) {
    GUI::ShowInfo(Text(I_WHK_RESET_HZ_INSTRUMENT, GUI::Value2String(0, LineC::IC_Angle, true)));
  }
  return true;
}

bool SetupMeasControllerC::RemarkDifference(BoxC::MessageTypeT type, MessageT number, TextTokenT pattern,
                                            double difference) {
  return Remark(type, number, Text(pattern, GUI::Value2String(difference, LineC::IC_Distance, true)));
}

bool SetupMeasControllerC::CheckDistance(const TPI::MeasDataC& data) {
  if (!BaseMeasurementControllerC::CheckDistance(data)) return false;
  const ParametersC& limits = m_traverse.GetConfigModel().parameters;
  const SetupInfoC& setup = m_traverse.GetSetupInfoTemp();
  const double distance = data.GetHorizontalDist();
  if (distance < limits.minDistance) return Remark(BoxC::MT_Error, MSG_TooNear, Text(M_WHK_MIN_DIST_NOT_REACHED));
  if (!IsByPoint(m_traverse)) return true;
  if (const double off = distance - setup.backsightDistance; std::abs(off) > limits.reciprocalDistanceTolerance)
    return RemarkDifference(BoxC::MT_Error, MSG_DistanceOff, M_WHK_DIST_RECIPROCAL_SETUP_EXCEED, off);
  const double height = setup.setup.Height + GetHeightDifference(data, setup.instrumentHeight);
  if (const double off = height - setup.backsight.Height; std::abs(off) > limits.reciprocalHeightTolerance)
    RemarkDifference(BoxC::MT_Warning, MSG_HeightOff, M_WHK_HGT_RECIPROCAL_SETUP_EXCEED,
                     off);  // it counts all the same
  return true;
}

}

std::unique_ptr<GUI::BaseDialogC> SetupControllerC::CreateBeginDialog() {
  return std::make_unique<SetupDialogC>(GetTraverseModel());
}
std::unique_ptr<GUI::ControllerC> SetupControllerC::CreateMeasController() {
  return std::make_unique<SetupMeasControllerC>(GetTraverseModel());
}
}
