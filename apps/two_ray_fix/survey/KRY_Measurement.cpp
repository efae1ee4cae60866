#include "survey/KRY_Measurement.h"

#include "KRY_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/Dependents.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "data/KRY_DataManagment.h"
#include "gui/Message.h"
#include "gui/ValueText.h"
#include "job/Measurement.h"
#include "map/KRY_MapView.h"
#include "measure/Business.h"
#include "measure/Setup.h"
#include "model/KRY_DbHelper.h"

namespace KRY {
namespace {
using BoxC = GUI::MessageDialogC;
enum SubControllerT { CTL_DataManagement = 2, CID_ToolsMenu = 5 };
enum MessageT { MSG_FacesDiffer = 6617, MSG_AlreadyObserved = 8625, MSG_OutOfTolerance = 8631, MSG_NoStation = 8635 };
constexpr int ANGLES_CHECKED_HERE = 3;

ABLEx::SurveySetupT GetSurveySetup() {
  ABLEx::SurveySetupT setup;
  setup.AppId = KRY_APP_ID;
  setup.RecordName = L"ForwardIntersect";
  setup.ToolsId = CID_ToolsMenu;
  setup.AverageId = 6;
  setup.Tools = {1, 2, 3};
  return setup;
}

bool WasSetupLeftOpen() {
  std::shared_ptr<ABL::BusinessI> business;
  if (!ABL::BusinessContainerC::Instance()->GetBusiness(ABL::BUSINESS_TPS_SENSOR, business)) return false;
  const auto sensor = std::dynamic_pointer_cast<ABL::TpsSensorHelperI>(business);
  return sensor && sensor->CanContinueOpenSetup();
}

// Without motors the user turns it over himself.
void ChangeFace() {
  if (TPI::HasMotors()) ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_FUNC_CHANGE_FACE_ID);
}
}

MeasurementCtrlC::MeasurementCtrlC(Ptr<TwoRayFixModelC> model) : TpsSurveyT(GetSurveySetup()), m_model(*model) {
  QTN_ASSERT(ModelHandlerC::SetModel(model.Get()));
  SetSurveyModel(model);
  SetDistMandatory(false);
}
MeasurementCtrlC::~MeasurementCtrlC() = default;

void MeasurementCtrlC::OnInitController() {
  StringC title = Text(T_KRY_MEASUREMENT);
  if (ODM::DbDatabaseC* job = ABL::GetMeasJob()) title += L": " + job->GetJob()->GetName();
  SetTitle(title);
  m_model.ReadJob();
  GetIdGenerator()->Init();
  TpsSurveyT::OnInitController();
}

std::unique_ptr<GSV::GeospatialViewCtrlC> MeasurementCtrlC::CreateMap() {
  return std::make_unique<SurveyMapCtrlC>(m_model);
}
void MeasurementCtrlC::TakeReference(const ODM::DbApplicationRefC& record) { m_model.SetApplicationRef(record); }

// ---- keys

void MeasurementCtrlC::RefreshSurveyScreen() {
  if (!m_model.GetConfigModel().twoFaces) m_faces.Clear();
  SetFunctionKey(GUI::FK1, HostText(HOST_Data), this);
  SetFunctionKey(GUI::FK2, HostText(NO_TEXT), nullptr, false);
  SetFunctionKey(GUI::FK3, HostText(HOST_Store), this);
  if (WasSetupLeftOpen())
    SetFunctionKey(GUI::FK5, HostText(HOST_OpenSetup), this);
  else
    RemoveFunctionKey(GUI::FK5);
  if (TPI::HasMotors())
    SetFunctionKey(GUI::SHFK4, Text(K_KRY_CHANGE_FACE), this);
  else
    RemoveFunctionKey(GUI::SHFK4);
}

void MeasurementCtrlC::OnF1Pressed() {
  if (QTN_ASSERT(AddController(CTL_DataManagement, std::make_unique<DataManagmentTabbedControllerC>(m_model))))
    QTN_ASSERT(SetActiveController(CTL_DataManagement, true));
}
void MeasurementCtrlC::OnF5Pressed() {
  ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_FUNC_CONTINUE_OPEN_SETUP);
}
void MeasurementCtrlC::OnSHF4Pressed() { ChangeFace(); }

void MeasurementCtrlC::OnActiveControllerClosed(int id, int result) {
  TpsSurveyT::OnActiveControllerClosed(id, result);
  if (id == CTL_DataManagement) RemoveController(id);
}

// ---- storing

bool MeasurementCtrlC::HasStation() const {
  if (!m_model.GetSetup().GetStationId().IsEmpty()) return true;
  GUI::ShowMessage(BoxC::MT_Warning, MSG_NoStation, Text(M_KRY_NO_STATION));
  return false;
}

// As the job calls it by now.
StringC MeasurementCtrlC::GetStationId() const {
  using RecordsT = TBL::STP::CurrentRecordsC;
  const auto station = RecordsT::Update() ? RecordsT::GetSetup()->GetStationPoint() : ODM::DbTechnicalPointRefC();
  return station.IsValid() ? station->GetPointId() : m_model.GetSetup().GetStationId();
}

bool MeasurementCtrlC::IsAlreadyObserved() const {
  const IntersectInfoC* point = m_model.GetIntersectContainer().Find(m_model.GetPointId());
  if (!point || !point->HasObservation(GetStationId())) return false;
  GUI::ShowMessage(BoxC::MT_Warning, MSG_AlreadyObserved, Text(M_KRY_MEASURE_ALREADY_EXISTS, point->pointId));
  return true;
}

bool MeasurementCtrlC::Store() {
  if (IsPointIdEmpty() || !HasStation() || IsAlreadyObserved()) return false;
  m_differences.reset();
  const TPI::MeasDataC& measured = m_model.GetMeasData();
  if (m_model.GetConfigModel().twoFaces && measured.GetFaceKind() != TPI::MeasDataC::FK_Mean) {
    m_faces.SetTarget(m_model.GetPointId());
    m_faces.Add(measured);
    if (!m_faces.IsComplete()) {
      GUI::ShowInfo(Text(M_KRY_FIRST_FACE_KEPT));
      ChangeFace();
      return true;
    }
    if (!TakeMeanOfFaces()) return false;
  }
  bool stored = false;
  ABL::TellWhatStays([&] { stored = TpsSurveyT::Store(); });
  SetUnattended(false);
  m_point = {};
  if (m_differences) ChangeFace();  // back to the one that the user works in
  if (stored) m_model.WriteLog();
  return stored;
}

bool MeasurementCtrlC::TakeMeanOfFaces() {
  const bool agree = m_faces.Calculate(m_model.GetConfigModel().useToleranceAngle ? ANGLES_CHECKED_HERE : 0);
  if (!agree) GUI::ShowHostMessage(MESSAGE_FacesDiffer);
  const bool taken = agree && AreFacesWithinTolerance();
  if (taken) {
    m_differences = m_faces.GetDifferences();
    m_model.SetMeasData(m_faces.GetMean());
    m_model.SetPosition(m_faces.GetPosition());
  }
  m_faces.Clear();
  return taken;
}

bool MeasurementCtrlC::AreFacesWithinTolerance() const {
  const ConfigModelC& config = m_model.GetConfigModel();
  if (!config.useToleranceAngle) return true;
  const TBLEx::FaceDifferencesT difference = m_faces.GetDifferences();
  const double hz = std::abs(difference.Hz), vt = std::abs(difference.V);
  const bool hzExceeds = hz > config.hzTolerance, vtExceeds = vt > config.vtTolerance;
  if (!hzExceeds && !vtExceeds) return true;
  const StringC hzText = GUI::Value2String(hz, 11, true), vtText = GUI::Value2String(vt, 11, true);
  StringC text;
  if (hzExceeds && vtExceeds)
    text.Format(Text(M_KRY_HZ_VT_TOLERANCE_EXCEED), hzText, vtText);
  else
    text.Format(Text(hzExceeds ? M_KRY_HZ_TOLERANCE_EXCEED : M_KRY_VT_TOLERANCE_EXCEED), hzExceeds ? hzText : vtText);
  GUI::ShowMessage(BoxC::MT_Error, MSG_FacesDiffer, text);
  return false;
}

bool MeasurementCtrlC::CheckStore() {
  // Another observation of a point is what this app is for: the measuring base shall not ask whether its id may be
  // used.
  SetUnattended(m_model.GetIntersectContainer().Find(m_model.GetPointId()));
  return true;
}

bool MeasurementCtrlC::OnStorePrepared(ABL::MeasResultsC& results) {
  SetUnattended(false);
  TPI::MeasDataC sight = m_model.GetMeasData();
  sight.SetReflectorHeight(0);  // it ends at the point, however high the pole of the survey is
  m_model.SetMeasData(sight);
  // Should there be a distance, its position is no measured one: it would be averaged, and come before the computed
  // point.
  SDI::PositionC position = m_model.GetPosition();
  position.SetCoordinateClass(SDI::PositionC::CC_Null);
  m_model.SetPosition(position);
  m_model.SetPointId(m_model.GetPointId(), false);  // the name of a spire begins no row of ids

  const IntersectInfoC* known = m_model.GetIntersectContainer().Find(m_model.GetPointId());
  m_point = known ? *known : IntersectInfoC();
  m_point.pointId = m_model.GetPointId();
  m_point.observations.push_back(MakeObservation(m_model.GetSetup(), m_model.GetMeasData(), results.GetTechPointRef()));
  m_point.observations.back().setupId = GetStationId();
  m_model.Calculate(m_point);
  return AskAboutTolerance();
}

bool MeasurementCtrlC::AskAboutTolerance() const {
  const StringC warning = m_model.GetToleranceWarning(m_point);
  return warning.IsEmpty() || GUI::Ask(MSG_OutOfTolerance, warning + L"\n" + Text(M_KRY_ADD_OBSERVATION));
}

bool MeasurementCtrlC::StoreMeasuredPoint(const ODM::DbTechnicalPointRefC& sight,
                                          const ODM::DbApplicationRefC& application) {
  if (m_differences) {
    TBLEx::TwoFaceMeasResultsAccessorC accessor;
    ODM::DbGenericResultC record(accessor.GetAccessorName(), 0, 15000);
    accessor.Attach(&record);
    accessor.SetDeltaHz(m_differences->Hz);
    accessor.SetDeltaV(m_differences->V);
    GetMeasResults()->GetMeasRef()->SetGenericResult(&record);
  }
  StoreIntersection(*sight->GetDatabase(), application, m_point);
  return true;
}

void MeasurementCtrlC::OnStored(ABL::MeasResultsC&) {
  m_model.GetIntersectContainer().Put(m_point);
  m_model.GetIntersectContainer().SetCurrent(m_point.pointId);
  m_model.NotifyDataChanged();
}
}
