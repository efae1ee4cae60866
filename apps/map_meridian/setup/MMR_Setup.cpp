#include "setup/MMR_Setup.h"

#include "MMR_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "app/SystemState.h"
#include "brannlib/survey/instrument/TBLEx_InstrumentHeight.h"
#include "brannlib/survey/instrument/TBLEx_Station.h"
#include "geometry/Mat.h"
#include "gui/Complaint.h"
#include "gui/Message.h"
#include "measure/Backsight.h"
#include "measure/Setup.h"
#include "screens/Marks.h"
#include "screens/PointLines.h"

namespace MMR {
namespace {
constexpr int DLG_Setup = 1;
enum CtrlIdT {
  CTRL_StationId = 1,
  CTRL_InstrumentHgt = 2,
  CTRL_Azimuth = 5,
  CTRL_TrueDirection = 6,
  CTRL_MagneticDirection = 7,
  CTRL_MagneticDeclination = 8
};
using LineC = GUI::ComboLineCtrlC;
}

SetupDlgC::SetupDlgC(MmrModelC* model) : m_model(*model), m_ctrlEvents(this, &SetupDlgC::OnCtrlChanged) {
  SetTitle(Text(IsMagnetic() ? TXT_TitleMagneticNorth : TXT_TitleTrueNorth));
}

void SetupDlgC::OnInitDialog() {
  const auto add = [&](int id, std::unique_ptr<LineC> line, const StringC& caption) {
    line->SetId(id);
    line->SetCaption(caption);
    m_ctrlEvents.Attach(line->GetSubject());
    return AddCtrl(std::move(line));
  };
  add(CTRL_StationId, std::make_unique<ABL::StationPointCtrlC>(), Text(TXT_Station));
  add(CTRL_InstrumentHgt, std::make_unique<TBLEx::InstrumentHeightCtrl>(this, GUI::FK4, true),
      HostText(HOST_InstrumentHeight));
  QTN_ASSERT(Group(CTRL_StationId, CTRL_InstrumentHgt));
  GUI::AddOutput(*this, LineC::IC_Azimuth, Text(TXT_Azimuth))->SetId(CTRL_Azimuth);
  if (IsMagnetic()) {
    add(CTRL_MagneticDirection, std::make_unique<LineC>(LineC::IC_Azimuth), HostText(HOST_MagneticDirection));
    add(CTRL_MagneticDeclination, std::make_unique<LineC>(LineC::IC_Angle), Text(TXT_Declination));
    QTN_ASSERT(Group(CTRL_MagneticDirection, CTRL_MagneticDeclination));
  } else {
    add(CTRL_TrueDirection, std::make_unique<LineC>(LineC::IC_Azimuth), Text(TXT_TrueAzimuth));
  }
  StandardDialogC::OnInitDialog();
}

void SetupDlgC::RefreshControls() {
  StandardDialogC::RefreshControls();
  const auto show = [&](int id, double value) {
    if (auto* line = GetCtrlAs<LineC>(id)) line->GetValueInputCtrl()->SetValue(value);
  };
  if (auto* station = GetCtrlAs<ABL::PointSelectionCtrlC>(CTRL_StationId)) {
    if (m_model.station.IsInDB())
      station->SetPointRef(m_model.station);
    else
      station->GetComboBoxDynInputCtrl()->SetNoneSelected(true);
  }
  ProposeHeight();
  show(CTRL_TrueDirection, m_model.trueDirection);
  show(CTRL_MagneticDirection, m_model.magneticDirection);
  show(CTRL_MagneticDeclination, m_model.declination);
  ShowAzimuth();
}

void SetupDlgC::ProposeHeight() {
  auto* line = GetCtrlAs<LineC>(CTRL_InstrumentHgt);
  if (!line || m_isHeightEntered) return;
  using HelperT = TBL::STP::SetupHelperC;
  TPI::InstrumentSetupC setup;
  setup.Get();
  const bool standsThere = HelperT::IsStationOfJob() && !HelperT::IsStationOfFormerDay();
  if (standsThere && m_model.station.IsInDB() && HelperT::GetStationId() == m_model.station->GetPointId())
    line->GetValueInputCtrl()->SetValue(setup.GetInstrumentHeight());
  else
    line->GetValueInputCtrl()->SetEmpty();
  m_proposedHeight = line->GetValueInputCtrl()->GetValue();
}

void SetupDlgC::UpdateData() {
  StandardDialogC::UpdateData();
  const auto read = [&](int id, double& value) {
    auto* line = GetCtrlAs<LineC>(id);
    if (line && !line->GetValueInputCtrl()->IsEmpty()) value = line->GetValueInputCtrl()->GetValue();
  };
  if (auto* station = GetCtrlAs<ABL::PointSelectionCtrlC>(CTRL_StationId)) m_model.station = station->GetPointRef();
  read(CTRL_InstrumentHgt, m_model.instrumentHeight);
  read(CTRL_TrueDirection, m_model.trueDirection);
  read(CTRL_MagneticDirection, m_model.magneticDirection);
  read(CTRL_MagneticDeclination, m_model.declination);
}

void SetupDlgC::ShowAzimuth() {
  const auto* station = GetCtrlAs<ABL::PointSelectionCtrlC>(CTRL_StationId);
  SDI::PositionC position;
  if (station && !ABL::DBCommonFunctionsC::GetPosition(station->GetPointRef(), position))
    position = TBL::STP::SetupHelperC::FindInDataJob(station->GetPointId());  // the job gets the mark with the setup
  const bool isPlaced = position.GetNumOfDimensions() >= 2;
  double convergence = 0;
  const bool isKnown =
      isPlaced && TBL::STP::IsOnMap(station->GetPointRef()) && MAT::MeridianConvergence(position, convergence);
  SetMessageText(isPlaced && !isKnown ? Text(TXT_NoTrueNorth) : StringC());
  const double trueDirection = IsMagnetic() ? m_model.magneticDirection + m_model.declination : m_model.trueDirection;
  m_model.azimuth = trueDirection - (isKnown ? convergence : 0);
  if (auto* line = GetCtrlAs<LineC>(CTRL_Azimuth)) line->GetValueInputCtrl()->SetValue(m_model.azimuth);
}

void SetupDlgC::OnCtrlChanged(int event, int ctrlId) {
  const bool stationChosen =
      ctrlId == CTRL_StationId && (event == GUI::CE_SelectionChanged || event == GUI::CE_SelectionTaken);
  if (!stationChosen && event != GUI::CE_EditEnd) return;
  UpdateData();
  if (ctrlId == CTRL_InstrumentHgt) {  // it may only have been looked at
    auto* height = GetCtrlAs<LineC>(ctrlId)->GetValueInputCtrl();
    m_isHeightEntered = !height->IsEmpty() && height->GetValue() != m_proposedHeight;
  }
  if (ctrlId == CTRL_StationId) ProposeHeight();
  ShowAzimuth();
}

bool SetupDlgC::Validate() {
  auto* station = GetCtrlAs<ABL::PointSelectionCtrlC>(CTRL_StationId);
  if (!QTN_ASSERT(station)) return false;
  station->SetPointId(ABL::TakeFromDataJob(station->GetPointId(), station->GetPointRef()));
  UpdateData();
  ShowAzimuth();
  if (m_model.station.IsNull()) {
    SetMessageText(station->GetPointId().IsEmpty() ? Text(TXT_NoStation) : GUI::GetHostMessage(MESSAGE_NoSuchPoint, 0));
    SetChildFocus(CTRL_StationId);
    return false;
  }
  for (int id : {CTRL_InstrumentHgt, CTRL_TrueDirection, CTRL_MagneticDirection, CTRL_MagneticDeclination}) {
    auto* line = GetCtrlAs<LineC>(id);
    if (!line || !line->GetValueInputCtrl()->IsEmpty()) continue;
    GUI::Complain(*this, HostText(HOST_ValueMissing));
    SetChildFocus(id);
    return false;
  }
  return true;
}

void SetupDlgC::ShowNewStation() {
  m_isHeightEntered = false;
  RefreshControls();
}

SetupControllerC::SetupControllerC(MmrModelC* model) : m_model(*model) {
  QTN_ASSERT(ModelHandlerC::SetModel(model));
  FindStation();
  m_model.station = m_proposed;
  SetSurveyModel(m_model.GetSurveyModel());
  SetDistMandatory(false);  // a direction is enough
  QTN_ASSERT(AddDialog(DLG_Setup, std::make_unique<SetupDlgC>(model), true));
  SetFunctionKey(GUI::SHFK1, HostText(NO_TEXT), nullptr, false);
  AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>());
}

void SetupControllerC::FindStation() {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  const StringC id = TBL::STP::SetupHelperC::GetStationId();
  m_setup.Get();
  m_proposed = job ? job->FindTechnicalPoint(id, SDI::PositionC::CCF_All) : ODM::DbTechnicalPointRefC();
}

void SetupControllerC::OnReturned() {  // another app may have moved the station, or set the instrument up
  MeasuringT::OnReturned();
  auto& page = dynamic_cast<SetupDlgC&>(*GetDialog(DLG_Setup));
  page.ShowAzimuth();
  TPI::InstrumentSetupC now;
  now.Get();
  if (now.GetStationId() == m_setup.GetStationId() && now.GetInstrumentHeight() == m_setup.GetInstrumentHeight())
    return;
  page.UpdateData();
  const bool isChosen = m_model.station.IsValid() && !(m_model.station == m_proposed);
  FindStation();
  if (isChosen) return page.RefreshControls();
  m_model.station = m_proposed;
  page.ShowNewStation();
}

void SetupControllerC::UpdateDisplay(TBL::SurveyStateT state) {
  SetFunctionKey(GUI::FK1, HostText(state == TBL::SS_Ready ? HOST_Set : HOST_Stop), this);
  RefreshFunctionKeys();
}

void SetupControllerC::OnF1Pressed() {
  if (GetMeasState() != TBL::SS_Ready) return StopMeas();
  auto* dialog = dynamic_cast<SetupDlgC*>(GetDialog(DLG_Setup));
  if (!QTN_ASSERT(dialog) || !dialog->Validate()) return;
  // Marks may have been measured by satellites, and the instrument switched on after them.
  if (TPI::Sensor()->IsConnected()) ABL::SystemStateC::Instance()->GoBackTo(ABL::SystemStateC::MS_Tps);
  if (!CheckBeforeMeas()) return;
  MeasureDirection();
}

void SetupControllerC::OnTargetPointMeasFinished(int result) {
  MeasurementC::OnTargetPointMeasFinished(result);
  if (result == TBL::MR_Ok && SetStation()) Close(GUI::EC_KEY_CONT);
}

bool SetupControllerC::SetStation() {
  const TPI::MeasDataC& measured = m_model.GetSurveyModel()->GetMeasData();
  if (measured.GetFaceKind() == SDI::TPSMeasDataC::FK_Face2) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Info, 4454, HostText(HOST_FaceOneOnly));
    return false;
  }
  TBL::STP::StationSetupC setup;
  setup.sight = measured;
  setup.backsightId = TBLEx::BACKSIGHT_None;
  setup.azimuth = m_model.azimuth;
  setup.station = m_model.station;
  setup.instrumentHeight = m_model.instrumentHeight;
  if (setup.Apply()) return true;
  TBL::STP::StationSetupC::ShowLastError();
  return false;
}
}
