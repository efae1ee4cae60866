#include "sun/WHK_SunShots.h"

#include "WHK_Texts.h"
#include "base/Clock.h"
#include "config/WHK_FileLine.h"
#include "gui/Config.h"
#include "survey/WHK_BaseMeasurementController.h"
#include "survey/WHK_HzInstrument.h"
#include "survey/WHK_MeasPositionsDialog.h"

namespace WHK {
namespace {
using LineC = GUI::ComboLineCtrlC;
using BoxC = GUI::MessageDialogC;
enum { DID_Setup = 1, DID_Data = 2, CID_Measurement = 1 };
enum MessageT { MSG_Unequal = 8661, MSG_TooLow = 8662, MSG_Filter = 8671 };
constexpr double USUAL_TEMPERATURE = 22;
}

class SunShotSetupDialogC : public GUI::StandardDialogC {
 public:
  explicit SunShotSetupDialogC(ConfigModelC& config) : m_config(config) { SetTitle(Text(T_WHK_SUN_SETUP)); }

  void OnInitDialog() override {
    const SetupInfoC& setup = m_config.setup;
    m_pclSunFile = AddCtrl(std::make_unique<FileLineC>(Text(P_WHK_SUN_FILE), L"*.SOL", Text(T_WHK_FILES_SUN)));
    m_pclSunFile->SetId(1);
    m_pclSunFile->OfferNew(Text(T_WHK_FILES_NEW_SUNSHOT));
    m_pclSunFile->SetFileName(m_config.files.strSunShots);
    const auto addName = [&](TextTokenT caption, const StringC& name) {
      LineC* line = GUI::AddOutput(*this, LineC::IC_String, Text(caption));
      line->GetStringInputCtrl()->SetString(name);
      return line;
    };
    const auto addLength = [&](TextTokenT caption, double value) {
      LineC* line = GUI::AddOutput(*this, LineC::IC_Distance, Text(caption));
      ShowNumber(line, value);
      return line;
    };
    LineC* station = addName(P_WHK_SUN_SETUP, setup.setup.Name);
    QTN_ASSERT(Group(station, addName(P_WHK_SUN_REFERENCE, setup.backsight.Name)));
    GUI::TextCtrlC* heading = AddCtrl(std::make_unique<GUI::TextCtrlC>(1));
    heading->SetText(Text(L_WHK_SETUP_COORD));
    const auto [first, second] = GUI::InPlanOrder(std::pair(P_WHK_POINT_EASTING, setup.setup.Easting),
                                                  std::pair(P_WHK_POINT_NORTHING, setup.setup.Northing));
    for (const auto& [caption, value] : {first, second}) addLength(caption, value);
    QTN_ASSERT(Group(heading, addLength(P_WHK_POINT_HEIGHT, setup.setup.Height)));
    StandardDialogC::OnInitDialog();
  }

  bool Accept() {
    const StringC file = m_pclSunFile->GetFileName();
    if (file.IsEmpty()) {
      GUI::ShowInfo(Text(I_WHK_CREATE_SUN_FILE));
      m_pclSunFile->SetFocus();
      return false;
    }
    if (m_config.setup.backsight.Name.IsEmpty()) {
      GUI::ShowInfo(Text(I_WHK_NOT_VALID_REFERENCE));
      return false;
    }
    m_config.files.strSunShots = file;
    QTN_ASSERT(m_config.StoreCfgSetData());
    return true;
  }

 private:
  ConfigModelC& m_config;
  FileLineC* m_pclSunFile = nullptr;
};

class SunShotDataDialogC : public GUI::StandardDialogC {
 public:
  SunShotDataDialogC() { SetTitle(Text(T_WHK_SUN_DATA)); }

  void OnInitDialog() override {
    const auto add = [this](int kind, TextTokenT caption, double value) {
      LineC* line = AddCtrl(std::make_unique<LineC>(kind));
      line->SetCaption(Text(caption));
      line->GetValueInputCtrl()->SetValue(value);
      return line;
    };
    const double now = BSS::ClockC::Instance().Now();
    m_pclLocalTime = add(LineC::IC_Time, P_WHK_LOCAL_TIME, now);
    m_pclDate = add(LineC::IC_Date, P_WHK_DATE, now);
    m_pclTemperature = add(LineC::IC_Temperature, P_WHK_TEMPERATURE, USUAL_TEMPERATURE);
    QTN_ASSERT(Group(m_pclLocalTime, m_pclDate));
    StandardDialogC::OnInitDialog();
  }
  void OnShow() override {
    StandardDialogC::OnShow();
    if (m_pclLocalTime->IsChanged() || m_pclDate->IsChanged()) return;
    m_pclLocalTime->GetValueInputCtrl()->SetValue(GetDateTime());
    m_pclDate->GetValueInputCtrl()->SetValue(GetDateTime());
  }
  // What was typed is the time of this moment, and the clock is off from then on.
  double TakeDateTime() {
    if (m_pclLocalTime->IsChanged() || m_pclDate->IsChanged())
      m_clockError = ZETA::JoinDateAndTime(m_pclDate->GetValueInputCtrl()->GetValue(),
                                           m_pclLocalTime->IsChanged() ? m_pclLocalTime->GetValueInputCtrl()->GetValue()
                                                                       : GetDateTime()) -
                     BSS::ClockC::Instance().Now();
    m_pclLocalTime->SetChanged(false);
    m_pclDate->SetChanged(false);
    return GetDateTime();
  }
  double GetTemperature() const { return m_pclTemperature->GetValueInputCtrl()->GetValue(); }

 private:
  double GetDateTime() const { return BSS::ClockC::Instance().Now() + m_clockError; }
  double m_clockError = 0;
  LineC *m_pclLocalTime = nullptr, *m_pclDate = nullptr, *m_pclTemperature = nullptr;
};

namespace {
class SunShotMeasurementC : public BaseMeasurementControllerC {
 public:
  explicit SunShotMeasurementC(SunShotModelC& model)
      : BaseMeasurementControllerC(&model, KF_CONTINUE | KF_CHANGE_FACE), m_sun(model) {}

  void OnControllerActivated() override {
    BaseMeasurementControllerC::OnControllerActivated();
    GUI::ShowMessage(BoxC::MT_Warning, MSG_Filter, Text(M_WHK_SUN_LENTS_PROTECTION));
  }
  bool Store() override;

 protected:
  std::unique_ptr<GUI::BaseDialogC> CreateMeasDialog() override;
  bool StoreMeasurement() override;
  void AcceptFaces() override;
  bool MayDropShots() override { return true; }  // they are in the file
  void OnSurveyModelChanged() override {
    if (GUI::BaseDialogC* page = GetDialog(DID_Measurement)) page->RefreshControls();  // its title names the face
  }

 private:
  SunShotModelC& m_sun;
};

std::unique_ptr<GUI::BaseDialogC> SunShotMeasurementC::CreateMeasDialog() {
  auto page = std::make_unique<MeasPositionsDialogC>(m_sun, Text(T_WHK_SUN_PAT));
  GUI::CtrlC* first = page->AddCtrl(std::make_unique<HzInstrumentCtrlC>());
  QTN_ASSERT(page->Group(first, AddHostLine(*page, m_sun, ABL::LINE_V)));
  page->AddCounts();
  return page;
}

bool SunShotMeasurementC::StoreMeasurement() {
  TPI::MeasDataC shot = m_sun.GetSurveyModel()->GetMeasData();
  shot.SetTime(BSS::ClockC::Instance().Now());
  double hz = shot.GetHzAngle(), v = shot.GetVAngle();
  TPI::SensorC::ConvertToFace(1, hz, v);
  if (v <= m_sun.GetConfigModel().parameters.sunMaxVerticalAngle) return m_sun.StoreSunObservation(shot);
  GUI::ShowMessage(BoxC::MT_Error, MSG_TooLow, Text(M_WHK_MAX_VT_SUN));
  return false;
}

bool SunShotMeasurementC::Store() {
  if (!CheckStation()) return false;
  if (!ValidateMeasData()) {
    GUI::ShowHostMessage(MESSAGE_MeasureFirst);
    return false;
  }
  if (!StoreMeasurement()) return false;
  AnnounceStored();
  GUI::ShowInfo(Text(I_WHK_SUN_OBSERVATION_STORED));
  RefreshPage();
  return true;
}

void SunShotMeasurementC::AcceptFaces() {
  if (m_sun.GetCount(1) != m_sun.GetCount(2) && !GUI::Ask(MSG_Unequal, Text(M_WHK_UNEQUAL_MEAS_NUMBER))) return;
  Close(GUI::EC_KEY_CONT);
}
}

SunShotControllerC::SunShotControllerC(ConfigModelC& config) : m_model(MakePtr<SunShotModelC>(config)) {}

void SunShotControllerC::OnInitController() {
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  m_setup = AddDialog(DID_Setup, std::make_unique<SunShotSetupDialogC>(m_model->GetConfigModel()), true);
  m_data = AddDialog(DID_Data, std::make_unique<SunShotDataDialogC>());
  ControllerC::OnInitController();
}

void SunShotControllerC::OnF1Pressed() {
  if (GetActiveDialogID() == DID_Setup) {
    if (m_setup->Accept()) QTN_ASSERT(SetActiveDialog(DID_Data));
  } else if (m_data->ConfirmInput()) {
    m_model->StartSeries(m_data->TakeDateTime(), m_data->GetTemperature());
    QTN_ASSERT(Run(CID_Measurement, [this] { return std::make_unique<SunShotMeasurementC>(*m_model); }));
  }
}

// Going back from the shots leads to the data of the next series.
void SunShotControllerC::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  RemoveController(id);
  if (result == GUI::EC_KEY_CONT) Close(GUI::EC_KEY_CONT);
}
}
