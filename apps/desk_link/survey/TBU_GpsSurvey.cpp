#include "survey/TBU_GpsSurvey.h"

#include "TBU_Texts.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "app/SystemState.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"
#include "job/TBU_DbHelper.h"
#include "protocol/TBU_Communicator.h"
#include "survey/TBU_MapView.h"
#include "survey/TBU_SurveyPage.h"

namespace TBU {
namespace {
ABLEx::SurveySetupT GetSetup() {
  return {.AppId = TBU_APP_ID, .RecordName = L"DeskLink", .Version = 1, .ResultKind = 0};
}
}

GpsSurveyControllerC::GpsSurveyControllerC(DeskLinkModelC* model) : GpsSurveyT(GetSetup()), m_link(*model) {
  SetTextApplId(TBU_APP_ID);
  SetTitle(Text(T_TBU_SURVEY_GPS));
  SetSurveyModel(Ptr<GBL::SurveyModelC>(model->GetGpsSurveyModel()));
  QTN_ASSERT(SetModel(model->GetGpsSurveyModel()));
  SetUnattended(true);  // the user looks at Tabuloplan
  std::shared_ptr<ABL::BusinessI> receiver;
  ABL::BusinessContainerC::Instance()->GetBusiness(ABL::BUSINESS_GNSS_POSITION, receiver);
  m_receiver = std::dynamic_pointer_cast<ABL::GpsPositionHelperI>(receiver);
}

DriverGpsC& GpsSurveyControllerC::GetDriver() const { return m_link.GetCommunicator().GetDriverGps(); }

void GpsSurveyControllerC::AddOwnPages(ABLEx::SurveyTabbedDialog& dialog) {
  AddSurveyPage(dialog, GetSurveyModel(),
                {ABL::LINE_POINT_ID, ABL::LINE_ANTENNA_HEIGHT, ABL::LINE_POSITIONS_TAKEN, ABL::LINE_QUALITY_3D});
}
std::unique_ptr<GSV::GeospatialViewCtrlC> GpsSurveyControllerC::CreateMap() {
  return std::make_unique<MapViewCtrlC>(m_link);
}

void GpsSurveyControllerC::OnControllerActivated() {
  GpsSurveyT::OnControllerActivated();
  m_onRequest.Attach(GetDriver().GetSubject());
  m_onProject.Attach(m_link.GetCommunicator().GetDriverTas().GetSubject());
  m_onCommand.Attach(GUI::AppMgntC::Instance()->GetAppClosedSubject());
  if (QTN_ASSERT(m_receiver)) {
    m_onReceiver.Attach(m_receiver->GetSubject());
    m_receiver->Start();
  }
  GetDriver().SetServed(true);
  m_link.GetCommunicator().SendCurrentBatteryStatus();
}

void GpsSurveyControllerC::OnControllerClosed(int result) {
  GetDriver().SetServed(false);
  for (OBS::ObserverC* observer : {&m_onRequest, &m_onProject, &m_onCommand, &m_onReceiver}) observer->Detach();
  if (m_receiver) m_receiver->Stop();
  GpsSurveyT::OnControllerClosed(result);
}

bool GpsSurveyControllerC::ConfirmClose(bool esc) {
  if (!esc && AbortOccupation()) SetMeasState(GBL::SS_Ready);  // Tabuloplan has its result, and decides about the point
  return (!esc || MayLeaveSurvey(m_link)) && GpsSurveyT::ConfirmClose(esc);
}

void GpsSurveyControllerC::UpdateDisplay(GBL::SurveyStateT state) {
  GpsSurveyT::UpdateDisplay(state);
  SetFunctionKey(GUI::FK6, Text(K_TBU_TABULO), this);
  RefreshFunctionKeys();
}

void GpsSurveyControllerC::OnF6Pressed() { ActivateDeskLinkApp(m_link); }

void GpsSurveyControllerC::OnPositionUpdate(int event, int arg) {
  GpsSurveyT::OnPositionUpdate(event, arg);
  Introduce();
  const SDI::PositionC& position = GetSurveyModel()->GetPosition();
  if (GetMeasState() == GBL::SS_Measuring && position.GetNumOfDimensions() == 3) m_lastOccupied = position;
  if (!m_isStreaming || GetMeasState() == GBL::SS_Measured) return;
  GetDriver().SendPosition(GetSurveyModel()->GetEpoch(), position,
                           GetMeasState() == GBL::SS_Measuring ? DriverGpsC::PK_Occupying : DriverGpsC::PK_Position);
}

// Another survey in front has the epochs: Tabuloplan would show a place that was left long ago.
void GpsSurveyControllerC::OnReceiver(int event, int arg) {
  if (!m_isStreaming || GetMeasState() != GBL::SS_Ready || ABL::SurveyModelC::GetActive() == GetSurveyModel()) return;
  SDI::PositionC position;
  SDI::GPSMeasDataC epoch;
  if (m_receiver->GetPosition(uint16_t(event), arg, position, epoch))
    GetDriver().SendPosition(epoch, position, DriverGpsC::PK_Position);
}

void GpsSurveyControllerC::OnStored(ABL::MeasResultsC& results) {
  GpsSurveyT::OnStored(results);
  m_isStreaming = true;  // for the next point
}

// The office program covers the page that says so.
void GpsSurveyControllerC::HandlePointAveraging() {
  GpsSurveyT::HandlePointAveraging();
  RestoreHostWindow(m_link);
}

// ---- requests

void GpsSurveyControllerC::OnRequest(int event, int) {
  if (event == LE_Close) {
    Close(GUI::EC_KEY_ESC);
  } else if (event == LE_Lost) {
    m_introduction = I_None;  // whoever connects next doesn't know the receiver
  } else if (event == LE_PositionsOn) {
    m_isStreaming = true;
    if (m_introduction == I_None) m_introduction = I_Awaited;
    Introduce();
  } else if (event == LE_PositionsOff) {
    m_isStreaming = false;
  } else if (event == LE_StartOccupation) {
    StartOccupying();
  } else if (event == LE_EndOccupation) {
    EndOccupying();
  } else if (event == LE_SkyPlot) {
    ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_SKY_PLOT);
  }
}

// Which satellites the receiver uses is known from its first epoch on.
void GpsSurveyControllerC::Introduce() {
  unsigned available = 0, used = 0;
  if (m_introduction != I_Awaited || !GetSurveyModel()->GetEpoch().GetSatInfo(available, used)) return;
  m_introduction = I_Done;
  GetDriver().SendProperties();
}

void GpsSurveyControllerC::StartOccupying() {
  if (GetMeasState() != GBL::SS_Ready) {
    AbortOccupation();
    SetMeasState(GBL::SS_Ready);
  }
  // Tabuloplan names a point after it is measured, and after a long name there is no next one.
  if (GetSurveyModel()->GetPointId().IsEmpty()) GetSurveyModel()->SetPointId(L"1", false);
  m_lastOccupied = {};
  const bool isStarted = m_isAwaited = StartOccupation();
  GetDriver().SendMessage(isStarted ? L"MEASURE=YES" : L"MEASURE=NO");
  if (!isStarted) RestoreHostWindow(m_link);
}

// Tabuloplan gets the last epoch; the job gets the mean when the point is stored. Another survey above this one ends
// the occupation, and leaves it without epochs.
void GpsSurveyControllerC::EndOccupying() {
  const bool isMeasured = std::exchange(m_isAwaited, false) && GetMeasState() == GBL::SS_Measured;
  if (!isMeasured && !StopOccupation()) return;
  const bool hasEpoch = m_lastOccupied.GetNumOfDimensions() == 3;
  GetDriver().SendMessage(L"MEASURE=NO");
  GetDriver().SendPosition(GetSurveyModel()->GetEpoch(), hasEpoch ? m_lastOccupied : GetSurveyModel()->GetPosition(),
                           DriverGpsC::PK_Result);
}

void GpsSurveyControllerC::OnCommandDone(int, int command) {
  if (command == ABL::CMD_SKY_PLOT) m_link.GetCommunicator().GetDriverTas().MaximizeDeskLink();
}

void GpsSurveyControllerC::OnProject(int event, int system) {
  ShowLinkNotice(m_link, *GetSurveyDialog(), event);
  if (system != ABL::SystemStateC::MS_Gps) return;
  if (event == LE_Store) {
    const bool isMeasured = GetMeasState() == GBL::SS_Measured || StopOccupation();
    if (isMeasured && std::isfinite(m_link.HeightToStore)) TakeAntenna();
    const auto store = [this] { return Store(); };
    if (!isMeasured || !DbHelperC::StoreMeasured(GetSurveyModel()->GetPointId(), store)) RestoreHostWindow(m_link);
  } else if (event == LE_Connection) {
    AbortOccupation();
    SetMeasState(GBL::SS_Ready);
  }
}
// The point was occupied with the height before.
void GpsSurveyControllerC::TakeAntenna() {
  GBL::SurveyModelC& survey = *GetSurveyModel();
  SDI::AntennaC antenna = survey.GetAntennaSettings();
  antenna.reading = float(m_link.HeightToStore);
  SDI::PositionC position = survey.GetPosition();
  SDI::CoordinatePointC place = position.GetCoordinates();
  place.Set(place.GetOrd1(), place.GetOrd2(), place.GetOrd3() + survey.GetAntenna().GetHeight() - antenna.GetHeight());
  position.SetCoordinates(place);
  SDI::GPSMeasDataC epoch = survey.GetEpoch();
  epoch.SetAntennaHeight(antenna.GetHeight());
  survey.SetEpoch(epoch);
  survey.SetAntenna(antenna);
  survey.SetPosition(position);
}
}
