#include "traverse/WHK_CheckBacksight.h"

#include "WHK_Texts.h"
#include "brannlib/survey/instrument/TBLEx_Station.h"
#include "geometry/Mat.h"
#include "survey/WHK_HzInstrument.h"
#include "survey/WHK_MeasPositionsDialog.h"

namespace WHK {
namespace {
using LineC = GUI::ComboLineCtrlC;
using BoxC = GUI::MessageDialogC;
enum MessageT { MSG_OutOfTolerance = 8659, MSG_AskReset = 8660, MSG_StationRefused = 8682 };
const StringC DONE = L"CheckBacksightDone";
}

CheckBacksightMeasControllerC::CheckBacksightMeasControllerC(ConfigModelC& config)
    : BaseMeasurementControllerC(MakePtr<BaseModelC>(config, MM_SingleFace).Get(), KF_POSITION) {
  GetBaseModel().GetSurveyModel()->SetPointId(config.setup.backsight.Name);
}

std::unique_ptr<GUI::BaseDialogC> CheckBacksightMeasControllerC::CreateMeasDialog() {
  const SetupInfoC& setup = GetBaseModel().GetConfigModel().setup;
  auto page = std::make_unique<GUI::StandardDialogC>();
  page->SetTitle(Text(L_WHK_CHECK_BACK));
  LineC* station = GUI::AddOutput(*page, LineC::IC_String, Text(P_WHK_SETUP));
  station->GetStringInputCtrl()->SetString(setup.setup.Name);
  LineC* backsight = GUI::AddOutput(*page, LineC::IC_String, Text(P_WHK_BACKSIGHT_ID));
  backsight->GetStringInputCtrl()->SetString(setup.backsight.Name);
  QTN_ASSERT(page->Group(station, backsight));
  LineC* azimuth = GUI::AddOutput(*page, LineC::IC_Azimuth, Text(P_WHK_AZIMUTH));
  ShowNumber(azimuth, setup.backsightAzimuth);
  page->AddCtrl(std::make_unique<HzInstrumentCtrlC>());
  m_pHzAngleError = GUI::AddOutput(*page, LineC::IC_Angle, Text(P_WHK_DELTA_HZ));
  QTN_ASSERT(page->Group(azimuth, m_pHzAngleError));
  return page;
}

double CheckBacksightMeasControllerC::GetHzAngleError() const {
  double hz = 0;
  return GetLiveDirection(hz) ? MAT::AngleDifference(GetTargetDirection(), hz) : GMP::NaN();
}
void CheckBacksightMeasControllerC::OnSurveyModelChanged() { ShowNumber(m_pHzAngleError, GetHzAngleError()); }

bool CheckBacksightMeasControllerC::StoreMeasurement() {
  const ConfigModelC& config = GetBaseModel().GetConfigModel();
  if (!(std::abs(GetHzAngleError()) <= config.parameters.backsightTolerance)) {
    GUI::ShowMessage(BoxC::MT_Error, MSG_OutOfTolerance, Text(M_WHK_CHECK_BACKSIGHT_OUT_TOLERANCE));
    return false;
  }
  if (!GUI::Ask(MSG_AskReset, Text(M_WHK_RESET_ORIENTATION_VALUE))) return false;
  AdditionsC file;
  LabelBlockC block(config.parameters.units);
  block.AddText(LB_Info, DONE);
  if (!file.Append(config.files.strMeasures, block.GetLines())) {
    TellNotWritten(config.files.strMeasures);
    return false;
  }
  if (!TBLEx::TurnOrientation(config.setup.backsightAzimuth)) {
    GUI::ShowMessage(BoxC::MT_Error, MSG_StationRefused, Text(M_WHK_STATION_REFUSED));
    return false;
  }
  file.Keep();
  GUI::ShowInfo(Text(I_WHK_RESET_HZ_INSTRUMENT, GUI::Value2String(0, LineC::IC_Angle, true)));
  return true;
}

bool CheckBacksightMeasControllerC::Store() { return BaseMeasurementControllerC::Store() && Close(GUI::EC_KEY_CONT); }
}
