#include "traverse/WHK_Foresight.h"

#include "WHK_Texts.h"
#include "gui/Config.h"
#include "sun/WHK_SunShots.h"
#include "survey/WHK_BaseMeasurementController.h"
#include "survey/WHK_HzInstrument.h"
#include "survey/WHK_MeasPositionsDialog.h"
#include "traverse/WHK_PointLine.h"

namespace WHK {
namespace {
using LineC = GUI::ComboLineCtrlC;
using BoxC = GUI::MessageDialogC;
enum { DID_Result = 1, CID_Sun = 4 };
enum MessageT { MSG_DistanceOff = 8665, MSG_TooNear = 8668, MSG_StationExists = 8681 };

// Which station comes next, and how high its target stands.
class ForesightDialogC : public GUI::StandardDialogC {
 public:
  explicit ForesightDialogC(TraverseModelC& model) : m_model(model) { SetTitle(Text(T_WHK_NEXT_SETUP)); }

  void OnInitDialog() override {
    const ParametersC& limits = m_model.GetConfigModel().parameters;
    m_pclNextSetup = AddCtrl(std::make_unique<LineC>(LineC::IC_String));
    m_pclNextSetup->SetId(1);
    m_pclNextSetup->SetCaption(Text(P_WHK_NEXT_SETUP));
    LimitToPointId(*m_pclNextSetup);
    m_pclReflectorHgt = AddCtrl(std::make_unique<LineC>(LineC::IC_Distance));
    m_pclReflectorHgt->SetId(2);
    m_pclReflectorHgt->SetCaption(HostText(HOST_ReflectorHeight));
    m_pclReflectorHgt->GetDistanceInputCtrl()->SetRangeStd(limits.reflectorHeightMin, limits.reflectorHeightMax);
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
    SetFunctionKey(GUI::FK2, Text(K_WHK_DEF), this);
    SetDefaultNextSetup();
    StandardDialogC::OnInitDialog();
  }
  void OnF1Pressed() override {
    const StringC name = m_pclNextSetup->GetStringInputCtrl()->GetString();
    if (name.IsEmpty()) {
      GUI::ShowInfo(HostText(HOST_ValueMissing));
      m_pclNextSetup->SetFocus();
    } else if (name == m_model.GetConfigModel().setup.setup.Name) {  // it would take the place of the present station
      GUI::ShowMessage(BoxC::MT_Error, MSG_StationExists, WHK_APP_ID, M_WHK_POINT_ID_USED, BoxC::MBR_Ok, -1, name);
      m_pclNextSetup->SetFocus();
    } else if (m_pclReflectorHgt->GetDistanceInputCtrl()->IsEmpty()) {
      GUI::ShowInfo(Text(I_WHK_SET_REFLECTOR_HEIGHT));
      m_pclReflectorHgt->SetFocus();
    } else {
      m_model.SetForesight(name, m_pclReflectorHgt->GetDistanceInputCtrl()->GetValue());
      Close(GUI::EC_KEY_CONT);
    }
  }
  void OnF2Pressed() override { SetDefaultNextSetup(); }

 private:
  void SetDefaultNextSetup() {
    const ConfigModelC& config = m_model.GetConfigModel();
    StringC name = GetNextName(config.setup.setup.Name);
    while (config.points.Find(name, PF_Traverse) || name == config.setup.backsight.Name) name = GetNextName(name);
    if (!IsPointName(name)) name = config.points.GetNewName();
    m_pclNextSetup->GetStringInputCtrl()->SetString(name);
  }
  TraverseModelC& m_model;
  LineC *m_pclNextSetup = nullptr, *m_pclReflectorHgt = nullptr;
};

// The next station in both faces. To a known one the telescope turns by itself.
class ForesightMeasController : public BaseMeasurementControllerC {
 public:
  explicit ForesightMeasController(TraverseModelC&);
  void OnControllerActivated() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF4Pressed() override;
  void UpdateDisplay(TBL::SurveyStateT) override;

 protected:
  std::unique_ptr<GUI::BaseDialogC> CreateMeasDialog() override;
  double DefineScaleFactor() const override { return m_traverse.GetConfigModel().parameters.scaleFactor; }
  double DefineReflectorHeight() const override { return m_traverse.GetForesightHeight(); }
  bool CheckDistance(const TPI::MeasDataC&) override;
  // The mark tells the office that the distance did not fit the coordinates.
  bool StoreMeasurement() override {
    return CheckSensor(true) && m_traverse.CompleteForesight(m_bDistDiffExceeded ? L"#D" : L"");
  }

 private:
  TraverseModelC& m_traverse;
  // to a known point; NaN else
  double m_dDistToNextSetup = GMP::NaN(), m_azimuth = GMP::NaN();
  bool m_bDistDiffExceeded = false;
};

ForesightMeasController::ForesightMeasController(TraverseModelC& model)
    : BaseMeasurementControllerC(&model, KF_CONTINUE | KF_DISTANCE | KF_CHANGE_FACE), m_traverse(model) {
  const ConfigModelC& config = model.GetConfigModel();
  const CsvPointC* known = config.points.Find(model.GetForesight().Name, PF_Tie);
  if (known && TraverseModelC::ComputeBearing(config.setup.setup, *known, m_azimuth, m_dDistToNextSetup)) return;
  m_azimuth = m_dDistToNextSetup = GMP::NaN();
}

void ForesightMeasController::OnControllerActivated() {
  BaseMeasurementControllerC::OnControllerActivated();
  TurnTo(m_azimuth);
}

// The sun has no use for the scale of distances.
void ForesightMeasController::OnActiveControllerClosed(int id, int result) {
  if (id == CID_Sun) m_traverse.GetConfigModel().settings.SetScaleFactor(DefineScaleFactor());
  BaseMeasurementControllerC::OnActiveControllerClosed(id, result);
}

void ForesightMeasController::UpdateDisplay(TBL::SurveyStateT state) {
  BaseMeasurementControllerC::UpdateDisplay(state);
  SetFunctionKey(GUI::FK4, Text(K_WHK_SUN), this, state == TBL::SS_Ready);
  RefreshFunctionKeys();
}

std::unique_ptr<GUI::BaseDialogC> ForesightMeasController::CreateMeasDialog() {
  auto page = std::make_unique<MeasPositionsDialogC>(m_traverse, Text(T_WHK_FORESIGHT_PAT));
  GUI::AddOutput(*page, LineC::IC_String, Text(P_WHK_FORESIGHT_ID))
      ->GetStringInputCtrl()
      ->SetString(m_traverse.GetForesight().Name);
  GUI::CtrlC* first = page->AddCtrl(std::make_unique<HzInstrumentCtrlC>());
  AddHostLine(*page, m_traverse, ABL::LINE_V);
  QTN_ASSERT(page->Group(first, AddHostLine(*page, m_traverse, ABL::LINE_SLOPE_DISTANCE)));
  if (std::isfinite(m_dDistToNextSetup)) {
    ShowNumber(GUI::AddOutput(*page, LineC::IC_Distance, Text(P_WHK_DIST_THEORETICAL)), m_dDistToNextSetup);
    AddHostLine(*page, m_traverse, ABL::LINE_HORIZONTAL_DISTANCE);
  }
  page->AddCounts();
  return page;
}

bool ForesightMeasController::CheckDistance(const TPI::MeasDataC& data) {
  if (!BaseMeasurementControllerC::CheckDistance(data)) return false;
  const ParametersC& limits = m_traverse.GetConfigModel().parameters;
  const double distance = data.GetHorizontalDist();
  m_bDistDiffExceeded = false;
  if (distance < limits.minDistance) return Remark(BoxC::MT_Error, MSG_TooNear, Text(M_WHK_MIN_DIST_NOT_REACHED));
  m_bDistDiffExceeded = std::abs(m_dDistToNextSetup - distance) > limits.foresightDistanceTolerance;
  if (m_bDistDiffExceeded) Remark(BoxC::MT_Warning, MSG_DistanceOff, Text(M_WHK_DIST_DIFF_EXCEDED));
  return true;
}

void ForesightMeasController::OnF4Pressed() {
  QTN_ASSERT(Run(CID_Sun, [this] { return std::make_unique<SunShotControllerC>(m_traverse.GetConfigModel()); }));
}
}

std::unique_ptr<GUI::BaseDialogC> ForesightControllerC::CreateBeginDialog() {
  return std::make_unique<ForesightDialogC>(GetTraverseModel());
}
std::unique_ptr<GUI::ControllerC> ForesightControllerC::CreateMeasController() {
  return std::make_unique<ForesightMeasController>(GetTraverseModel());
}

void ForesightControllerC::OnMeasured() {
  const CsvPointC& measured = GetTraverseModel().GetForesight();
  auto result = std::make_unique<PointDialogC>(false);
  result->SetTitle(Text(T_WHK_POINT_COORDINATES));
  result->SetFunctionKey(GUI::FK1, HostText(HOST_Continue), result.get());
  result->SetPoint(measured);
  if (const CsvPointC* known = GetTraverseModel().GetConfigModel().points.Find(measured.Name, PF_Tie)) {
    const auto show = [&](TextTokenT caption, double difference) {
      ShowNumber(GUI::AddOutput(*result, LineC::IC_Distance, Text(caption)), difference);
    };
    const auto [first, second] = GUI::InPlanOrder(std::pair(P_WHK_DELTA_EAST, known->Easting - measured.Easting),
                                                  std::pair(P_WHK_DELTA_NORTH, known->Northing - measured.Northing));
    for (const auto& [caption, difference] : {first, second}) show(caption, difference);
    show(P_WHK_DELTA_HEIGHT, known->Height - measured.Height);
  }
  QTN_ASSERT(AddDialog(DID_Result, std::move(result), true));
}

// Back from the coordinates: the station is measured once more, and the last measurement counts.
void ForesightControllerC::OnActiveDialogClosed(int id, int result) {
  ConfigMeasurementControllerC::OnActiveDialogClosed(id, result);
  if (id != DID_Result || result == GUI::EC_KEY_QUIT) return;
  RemoveDialog(id);
  if (result == GUI::EC_KEY_CONT)
    Close(GUI::EC_KEY_CONT);
  else
    Measure();
}
}
