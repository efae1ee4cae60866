#include "survey/TBU_TpsSurvey.h"

#include "TBU_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "app/Points.h"
#include "app/Registry.h"
#include "app/SystemState.h"
#include "base/Cpi.h"
#include "brannlib/files/IO_Files.h"
#include "geometry/Mat.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"
#include "job/Filters.h"
#include "job/Media.h"
#include "job/TBU_DbHelper.h"
#include "job/TBU_ProjectFile.h"
#include "measure/Business.h"
#include "measure/Setup.h"
#include "measure/SubControllers.h"
#include "protocol/TBU_Communicator.h"
#include "survey/TBU_MapView.h"
#include "survey/TBU_SurveyPage.h"

namespace TBU {
namespace {
using DataT = TPI::MeasDataC;
constexpr int CTL_HostScreen = 4, CTL_PositTelescope = 5;
constexpr int OPERATION_Distance = 1, OPERATION_Search = 3;

ABLEx::SurveySetupT GetSetup() {
  return {.AppId = TBU_APP_ID,
          .RecordName = L"DeskLink",
          .Version = 1,
          .ResultKind = 80,
          .StartFlags = TBL::MSF_Null};  // Tabuloplan says the station
}

bool HasScanner() {
  TPI::InstrumentInfoC info;
  return info.Get() && (info.GetCapabilities() & TPI::CAP_Scanner);
}

// Pictures of a point carry the name of the app that took them.
struct LinkImageHandlerC : ABL::LinkImageHandlerI {
  int OnLinkImage(SDI::ImgImageC&) override { return 0; }
  int OnAutoLinkImage(SDI::ImgImageC& image) override {
    image.SetFlag(1);
    image.SetName(L"DeskLink");
    return 0;
  }
};

// The file of the newest picture in the job.
StringC GetJobImageFileName(ODM::DbDatabaseC& job) {
  StringC file;
  for (const auto& image : ODM::DbImgImageExtentC(job).Select()) file = StringC::FromPath(image->GetFile());
  return file;
}
}

TpsSurveyCtrlC::TpsSurveyCtrlC(DeskLinkModelC* model)
    : TpsSurveyT(GetSetup()), m_link(*model), m_onError([this](int error, int) {
        if (error <= TPI::ME_Void) return;
        m_hasError = true;
        GetDriver().SendMeasurementTpsError(error);
      }) {
  SetTextApplId(TBU_APP_ID);
  SetTitle(Text(T_TBU_SURVEY_TPS));
  SetSurveyModel(Ptr<TBL::SurveyModelC>(model->GetTpsSurveyModel()));
  QTN_ASSERT(SetModel(model->GetTpsSurveyModel()));
  SetUnattended(true);  // the user looks at Tabuloplan: no question of the instrument would be seen
  GetMeasResults()->SetReplacing(true);
  m_errors.IgnoreSources({1, 2, 3, 4, 5});
}

DriverTpsC& TpsSurveyCtrlC::GetDriver() const { return m_link.GetCommunicator().GetDriverTps(); }

void TpsSurveyCtrlC::AddOwnPages(ABLEx::SurveyTabbedDialog& dialog) {
  AddSurveyPage(dialog, GetSurveyModel(),
                {ABL::LINE_POINT_ID, ABL::LINE_REFLECTOR_HEIGHT, ABL::LINE_HZ, ABL::LINE_V, ABL::LINE_SLOPE_DISTANCE});
}
std::unique_ptr<GSV::GeospatialViewCtrlC> TpsSurveyCtrlC::CreateMap() { return std::make_unique<MapViewCtrlC>(m_link); }

// ---- life

void TpsSurveyCtrlC::OnControllerActivated() {
  TpsSurveyT::OnControllerActivated();
  m_stopped = 0;
  m_errors.Activate();
  m_onError.Attach(m_errors.GetErrorSubject());
  m_onRequest.Attach(GetDriver().GetSubject());
  m_onProject.Attach(m_link.GetCommunicator().GetDriverTas().GetSubject());
  m_onCommand.Attach(GUI::AppMgntC::Instance()->GetAppClosedSubject());
  if (TPI::CameraC* camera = TPI::Sensor()->GetCamera())
    camera->SetLinkImageHandler(std::make_unique<LinkImageHandlerC>());
  GetDriver().SetServed(true);
  m_link.GetCommunicator().SendCurrentBatteryStatus();
  SetInstrumentSetup(m_link);  // it may have come before this screen
}

void TpsSurveyCtrlC::OnControllerClosed(int result) {
  GetDriver().SetServed(false);
  if (TPI::CameraC* camera = TPI::Sensor()->GetCamera()) camera->SetLinkImageHandler(nullptr);
  TellSearch(ABL::OE_Stop);
  if (m_current) GetDriver().SendFailure(std::exchange(m_current, 0));
  for (const int event : std::exchange(m_requests, {})) GetDriver().SendFailure(event);
  BSS::EventQueueC::Ui().Cancel(this);
  for (OBS::ObserverC* observer : {&m_onError, &m_onRequest, &m_onProject, &m_onCommand}) observer->Detach();
  m_errors.Deactivate();
  TpsSurveyT::OnControllerClosed(result);
}

bool TpsSurveyCtrlC::ConfirmClose(bool esc) {
  return (!esc || MayLeaveSurvey(m_link)) && TpsSurveyT::ConfirmClose(esc);
}

void TpsSurveyCtrlC::UpdateDisplay(TBL::SurveyStateT state) {
  TpsSurveyT::UpdateDisplay(state);
  if (CPI::Sensor()->HasFeature(CPI::FEATURE_OverviewCamera)) SetFunctionKey(GUI::FK4, Text(K_TBU_PICTURE), this);
  if (HasScanner()) SetFunctionKey(GUI::FK5, Text(K_TBU_SCAN), this);
  SetFunctionKey(GUI::FK6, Text(K_TBU_TABULO), this);
  SetFunctionKey(GUI::SHFK3, Text(K_TBU_TRACK), this);
  SetFunctionKey(GUI::SHFK4, HostText(HOST_Stop), this);
  m_link.SetTpsStatus(DeskLinkModelC::TS_Tracking, state == TBL::SS_Tracking);
  RefreshFunctionKeys();
}

// ---- notices of the project

void TpsSurveyCtrlC::OnProject(int event, int system) {
  ShowLinkNotice(m_link, *GetSurveyDialog(), event);
  if (system != ABL::SystemStateC::MS_Tps) return;
  if (event == LE_Station) {
    StopMeas();
    SetInstrumentSetup(m_link);
  } else if (event == LE_Store) {
    StoreSight();
  } else if (event == LE_Connection) {
    StopMeas();
  }
}

void TpsSurveyCtrlC::StoreSight() {
  if (IsDistanceMeasured()) {
    DataT sight = GetSurveyModel()->GetMeasData();
    if (std::isfinite(m_link.HeightToStore)) sight.SetReflectorHeight(float(m_link.HeightToStore));
    TPI::CorrectionsC air;
    air.Get();
    // from where the station is now: its point and the height of the instrument may have been corrected since
    sight.SetHeightDiff(MAT::HeightDifference(sight.GetSlopeDist(), sight.GetVAngle(),
                                              GetSurveyModel()->GetSetup().GetInstrumentHeight(),
                                              sight.GetReflectorHeight(), air));
    SetMeasData(sight);
  } else {
    RestoreHostWindow(m_link);  // a message says there that a distance is missing
  }
  const auto store = [this] { return Store(); };
  const bool isStored =
      IsDistanceMeasured() ? DbHelperC::StoreMeasured(GetSurveyModel()->GetPointId(), store) : store();
  if (!isStored) return RestoreHostWindow(m_link);
  // The distance is used up, and beneath another survey nobody tells this one.
  SetMeasData(TPI::Sensor()->GetMeasHandleLast());
}

bool TpsSurveyCtrlC::CheckStore() {
  if (TBL::STP::SetupHelperC::IsStationOfJob()) return true;
  RestoreHostWindow(m_link);
  GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(M_TBU_NO_STATION));
  return false;
}

// ---- requests

void TpsSurveyCtrlC::OnRequest(int event, int) {
  if (event == LE_Close) {
    Close(GUI::EC_KEY_ESC);
  } else if (event == LE_Lost) {
    ForgetRequests();
  } else if (event >= LE_MeasureHz && event <= LE_FineAim) {
    m_requests.push_back(event);
    StartNext();
  }
}

// Whoever connects next would take the distance for the one that he asks for.
void TpsSurveyCtrlC::ForgetRequests() {
  m_requests.clear();
  if (!IsDistanceRequested()) return;
  m_current = 0;
  StopFormer();
}

bool TpsSurveyCtrlC::IsDistanceRequested() const {
  return m_current == LE_MeasureVDistance || m_current == LE_MeasureHzVDistance;
}

void TpsSurveyCtrlC::StartNext() {
  while (!m_current && !m_requests.empty()) {
    m_current = m_requests.front();
    m_requests.pop_front();
    if (!Start(m_current)) m_current = 0;
  }
}

// What comes next starts in a turn of its own: the instrument is still in the middle of telling.
void TpsSurveyCtrlC::Done() {
  m_current = 0;
  if (!m_requests.empty()) BSS::EventQueueC::Ui().Post([this] { StartNext(); }, this);
}

bool TpsSurveyCtrlC::Start(int event) {
  const auto answer = [&](bool started) {
    if (!started) GetDriver().SendFailure(event);
    return started;
  };
  switch (event) {
    case LE_MeasureHz:
    case LE_MeasureV:
    case LE_MeasureHzV:
      MeasureAngles(event);
      return false;
    case LE_MeasureVDistance:
    case LE_MeasureHzVDistance:
      return answer(StartDistance(DataT::EM_Standard));
    case LE_TrackingOn:
      answer(StartDistance(DataT::EM_Tracking));
      return false;
    case LE_TrackingOff: {
      StopFormer();
      TPI::MeasConfigC config = GetSurveyModel()->GetMeasConfig();
      config.SetEDMMode(DataT::EM_Standard);
      GetSurveyModel()->SetMeasConfig(config, false, true);
      return false;
    }
    case LE_OtherFace:
    case LE_FaceI:
    case LE_FaceII:
      return ChangeFace(event);
    case LE_PictureOverview:
      return answer(TakePicture(CFA::CT_Overview));
    case LE_PictureTelescope:
      return answer(TakePicture(CFA::CT_Telescope));
    case LE_Joystick:
      ShowHostScreen(ABL::CTL_JOYSTICK);
      return false;
    case LE_Level:
      ShowHostScreen(ABL::CTL_LEVEL);
      return false;
    case LE_LaserPointer:
      RunCommand(ABL::CMD_LASER_POINTER);
      m_link.SetTpsStatus(DeskLinkModelC::TS_Laser, TPI::Sensor()->IsLaserPointerOn());
      return false;
    case LE_GuideLight:
      RunCommand(ABL::CMD_GUIDE_LIGHT);
      m_link.SetTpsStatus(DeskLinkModelC::TS_GuideLight, TPI::Sensor()->IsGuideLightOn());
      return false;
    case LE_Search:
      return Search(ABL::CMD_SEARCH_RIGHT);
    case LE_SearchLeft:
      return Search(ABL::CMD_SEARCH_LEFT);
    case LE_SearchParameter:
      return RunCommand(ABL::CMD_SEARCH_WINDOW);
    case LE_Position:
      return answer(TurnTelescope());
    case LE_Follow:
      return RunCommand(ABL::CMD_LOCK);
    case LE_FineAim:
      return RunCommand(ABL::CMD_FINE_AIM);
    default:
      return false;
  }
}

void TpsSurveyCtrlC::MeasureAngles(int event) {
  constexpr unsigned needed[] = {DataT::V_HzAngle, DataT::V_VAngle, 0, DataT::V_HzAngle | DataT::V_VAngle};
  DataT data;
  const bool isThere = TPI::Sensor()->GetMeasurementRunning(TPI::Sensor()->GetMeasHandleLast(), data);
  const unsigned mask = needed[event - LE_MeasureHz];
  if (isThere && (data.GetValidFlags() & mask) == mask)
    GetDriver().SendMeasurementValues(data, event);
  else
    GetDriver().SendMeasurementTpsError(TPI::ME_AngleGeneral);
}

// What still runs makes way for a request. That it has ended is told later, and isn't the end of the request.
void TpsSurveyCtrlC::StopFormer() {
  if (!IsMeasuring()) return;
  ++m_stopped;
  StopMeas();
}

bool TpsSurveyCtrlC::StartDistance(int mode) {
  StopFormer();
  TPI::MeasConfigC config = GetSurveyModel()->GetMeasConfig();
  if (config.GetEDMMode() != mode) {
    if (!config.SetEDMMode(mode)) return false;
    GetSurveyModel()->SetMeasConfig(config, false, true);
  }
  // Tabuloplan names a point after it is measured, and after a long name there is no next one.
  if (GetSurveyModel()->GetPointId().IsEmpty()) GetSurveyModel()->SetPointId(L"1", false);
  return StartDist();
}

bool TpsSurveyCtrlC::ChangeFace(int event) {
  const int face = TPI::Sensor()->GetFace();
  if ((event == LE_FaceI && face == 1) || (event == LE_FaceII && face == 2)) {
    GetDriver().SendMessage(L"CHANGEFACE");
    return false;
  }
  if (StartMeas(TBL::MeasMethodC{TBL::STEP_ChangeFace})) return true;
  GetDriver().SendFailure(event);
  return false;
}

bool TpsSurveyCtrlC::TurnTelescope() {
  TPI::InstrumentSetupC setup;
  if (!setup.Get() || GetController(CTL_PositTelescope)) return false;
  auto turn = std::make_unique<TBL::PositTelescopeControllerC>();
  const double hz = m_link.TargetHz + setup.GetHzOrientationCorr();
  if (std::isfinite(m_link.TargetV))
    turn->SetAngles(hz, m_link.TargetV);
  else
    turn->SetHz(hz);
  return AddController(CTL_PositTelescope, std::move(turn), true);
}

// True: it goes on until OnCommandDone.
bool TpsSurveyCtrlC::RunCommand(int command) {
  const auto object = ABL::CommandFactoryContainerC::Instance()->CreateCommandObject(command);
  const bool isRunning = object && object->CanExecute() && object->Execute();
  m_command = isRunning ? command : 0;
  return isRunning;
}

bool TpsSurveyCtrlC::Search(int command) {
  m_hasError = false;
  TellSearch(ABL::OE_Start);
  if (RunCommand(command)) return true;
  TellSearch(ABL::OE_Fail);
  return false;
}
// In the state line. That a prism was found stands there for a moment.
void TpsSurveyCtrlC::TellSearch(int event) {
  m_link.SetTpsStatus(DeskLinkModelC::TS_Search, event == ABL::OE_Start);
  if (event == ABL::OE_Success) m_link.SetTpsStatus(DeskLinkModelC::TS_Acquired, true);
  if (event != ABL::OE_Start) m_link.SetTpsStatus(DeskLinkModelC::TS_Acquired, false);
}

// It stays open while Tabuloplan goes on measuring: aimed with the joystick, measured from the desk.
void TpsSurveyCtrlC::ShowHostScreen(int controller) {
  RemoveController(CTL_HostScreen);
  if (auto screen = ABL::ControllerFactoryContainerC::Instance()->Create(controller))
    AddController(CTL_HostScreen, std::move(screen), true);
}

// ---- what has become of them

void TpsSurveyCtrlC::OnOperationDistEvent(int event, int op) {
  TpsSurveyT::OnOperationDistEvent(event, op);
  if (op == OPERATION_Search) TellSearch(event);
  if (op != OPERATION_Distance) return;
  const bool isRequested = IsDistanceRequested();
  if (isRequested && event == ABL::OE_Fail) Done();  // m_onError tells why
  if (event != ABL::OE_Success) return;
  const DataT& data = GetSurveyModel()->GetMeasData();
  if (isRequested) {
    GetDriver().SendMeasurementValues(data, m_current);
    Done();
  } else if (GetMeasState() == TBL::SS_Tracking) {
    GetDriver().SendMeasurementValues(data, LE_TrackingOn);
  }
}

void TpsSurveyCtrlC::OnTargetPointMeasFinished(int result) {
  TpsSurveyT::OnTargetPointMeasFinished(result);
  if (result == TBL::MR_Aborted && m_stopped > 0) {
    --m_stopped;
    return;
  }
  const bool isFace = m_current >= LE_OtherFace && m_current <= LE_FaceII;
  if (isFace && result == TBL::MR_Ok) GetDriver().SendMessage(L"CHANGEFACE");
  if (isFace && result != TBL::MR_Ok) GetDriver().SendFailure(m_current);
  const bool isDistance = IsDistanceRequested();
  if (isDistance && result == TBL::MR_Aborted) GetDriver().SendFailure(m_current);
  if (isFace || (isDistance && result != TBL::MR_Ok)) Done();  // the error of a distance was sent already
}

void TpsSurveyCtrlC::OnImageStored(bool isStored) {
  TpsSurveyT::OnImageStored(isStored);
  if (m_current != LE_PictureOverview && m_current != LE_PictureTelescope) return;
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!isStored || !job)
    GetDriver().SendFailure(m_current);
  else
    GetDriver().SendPicture(GetJobImageFileName(*job), m_current);
  MinimizeHostWindow();
  Done();
}

bool TpsSurveyCtrlC::OnReflectorChanged(int id, int type) {
  GetDriver().SendReflectorType(type);
  return TpsSurveyT::OnReflectorChanged(id, type);
}

void TpsSurveyCtrlC::OnActiveControllerClosed(int id, int result) {
  TpsSurveyT::OnActiveControllerClosed(id, result);
  if (id != CTL_PositTelescope && id != CTL_HostScreen) return;
  RemoveController(id);
  if (id == CTL_HostScreen) return;
  if (result == GUI::EC_KEY_CONT)
    GetDriver().SendMessage(L"POSITION");
  else
    GetDriver().SendFailure(LE_Position);
  if (result == GUI::EC_KEY_QUIT) return;
  Done();
}

void TpsSurveyCtrlC::OnCommandDone(int, int command) {
  if (m_isScanning && command == ABL::CMD_DEFINE_SCAN) {
    m_isScanning = false;
    ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_MEASURE_SCAN);
  }
  if (!m_command || std::exchange(m_command, command == m_command ? 0 : m_command) != command || m_current < LE_Search)
    return;
  if (m_current < LE_SearchParameter) TellSearch(m_hasError ? ABL::OE_Fail : ABL::OE_Success);
  if (m_current <= LE_SearchParameter) MinimizeHostWindow();  // back to Tabuloplan
  Done();
}

// ---- keys

void TpsSurveyCtrlC::OnF4Pressed() { TakePicture(CFA::CT_Overview); }
void TpsSurveyCtrlC::OnF5Pressed() {
  m_isScanning = ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_DEFINE_SCAN);
}
void TpsSurveyCtrlC::OnF6Pressed() { ActivateDeskLinkApp(m_link); }
void TpsSurveyCtrlC::OnSHF3Pressed() { GetDriver().StartTracking(); }
void TpsSurveyCtrlC::OnSHF4Pressed() { GetDriver().StopTracking(); }
}
