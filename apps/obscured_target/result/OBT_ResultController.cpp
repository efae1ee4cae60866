#include "result/OBT_ResultController.h"

#include "OBT_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/CoveredApps.h"
#include "app/Helpers.h"
#include "app/JobHelper.h"
#include "app/Points.h"
#include "brannlib/survey/screen/ABLEx_SurveyPointAveraging.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "map/OBT_SurveyView.h"
#include "measure/Setup.h"
#include "result/OBT_PointResultsAccessor.h"
#include "result/OBT_ResultPage.h"

namespace OBT {
namespace {
constexpr int CTL_Average = 4, CTL_MeasStart = 5, SOURCE_HiddenPoint = 100;

SDI::PositionC MakePosition(const PlaceC& place) {
  auto position = SDI::PositionC::InGrid(place.north, place.east, place.height);
  position.SetCoordinateClass(SDI::PositionC::CC_Measured);
  position.SetCoordinateSubClass(SDI::PositionC::CSC_TPS_HiddenPoint);
  position.SetInstrumentGroup(SDI::PositionC::IG_TPS);
  position.SetCoordinateSourcePos(SOURCE_HiddenPoint);
  position.SetCoordinateSourceHgt(SOURCE_HiddenPoint);
  return position;
}

// The last reflector's measurement as if the hidden point itself had been sighted.
TPI::MeasDataC MakeMeasurement(const TPI::MeasDataC& last, const PolarC& polar) {
  TPI::MeasDataC data = last;
  data.SetHzAngle(polar.hz);
  data.SetVAngle(polar.v);
  data.SetSlopeDist(polar.slopeDist);
  data.SetHorizontalDist(polar.horizontalDist);
  data.SetHeightDiff(polar.heightDiff);
  data.SetValidFlags(SDI::TPSMeasDataC::V_HzAngle | SDI::TPSMeasDataC::V_VAngle | SDI::TPSMeasDataC::V_SlopeDist |
                     SDI::TPSMeasDataC::V_HzDist | SDI::TPSMeasDataC::V_HeightDiff);
  data.SetFaceKind(SDI::TPSMeasDataC::FK_Face1);
  data.SetReflectorHeight(0);
  return data;
}
}

ResultControllerC::ResultControllerC(OBTModelC* pModel) : m_model(*pModel) {
  QTN_ASSERT(ModelHandlerC::SetModel(pModel));
  SetSurveyModel(pModel);
  SetTitle(Text(T_OBT_HP_RESULT));
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
  for (int key : {GUI::FK3, GUI::FK4, GUI::SHFK1, GUI::SHFK4}) SetFunctionKey(key, HostText(NO_TEXT), nullptr, false);
  SetFunctionKey(GUI::FK5, Text(K_OBT_NEXT), this);

  auto result = std::make_unique<HiddenPtResultControllerC>(pModel);
  m_page = result->GetPage();
  QTN_ASSERT(AddPage(std::move(result), Text(TT_OBT_RESULT)));
  for (size_t i = 0; i < m_model.notes.size(); ++i) m_model.SetAnnotation(int(i), std::exchange(m_model.notes[i], {}));
  ABL::JobHelperC job;
  if (ODM::DbDatabaseC* database = job.Open(ABL::JobHelperC::JUT_MeasJob)) {
    if (QTN_ASSERT(AddPage(m_code.CreatePage(database, pModel), HostText(HOST_Codes)))) m_codeTab = 1;
  }
  QTN_ASSERT(AddPage(std::make_unique<ResultsViewControllerC>(*this, pModel), HostText(HOST_Map)));
  // who has no station was asked before the reflectors
  const bool hasStation = !TBL::STP::SetupHelperC::GetStationId().IsEmpty();
  QTN_ASSERT(AddGuardController(CTL_MeasStart,
                                CreateMeasStartController(hasStation ? TBL::MSF_SetupReminder : TBL::MSF_Null)));
}

ResultControllerC::~ResultControllerC() = default;

void ResultControllerC::OnControllerActivated() {
  ActivateMeasurement();
  m_model.Recompute(false);
  if (m_page) m_page->RefreshControls();
  ShowIdKey();
  TabbedControllerC::OnControllerActivated();
}

void ResultControllerC::OnTabChange(int newPage, int oldPage) {
  const bool code = newPage == m_codeTab, map = newPage == (m_codeTab < 0 ? 1 : 2);
  m_codeSeen |= code;
  if (map)
    SetFunctionKey(GUI::FK5, HostText(NO_TEXT), nullptr, false);
  else
    SetFunctionKey(GUI::FK5, Text(K_OBT_NEXT), this);
  if (code || map)
    SetFunctionKey(GUI::SHFK5, HostText(NO_TEXT), nullptr, false);
  else
    ShowIdKey();
  RefreshFunctionKeys();
  TabbedControllerC::OnTabChange(newPage, oldPage);
}

void ResultControllerC::ShowIdKey() {
  SetFunctionKey(
      GUI::SHFK5,
      HostText(m_model.GetPointIdMode() == ABL::PointIdModelC::PI_Individual ? HOST_RunningId : HOST_IndividualId),
      this);
}

void ResultControllerC::OnSHF5Pressed() {
  if (!TogglePointIdMode()) return;
  ShowIdKey();
  RefreshFunctionKeys();
}

void ResultControllerC::OnF1Pressed() {
  m_finish = true;
  if (StoreCodeAndPoint() == Stored) FinishPoint();
}

void ResultControllerC::OnF5Pressed() {
  if (!CheckBeforeMeas()) return;  // the survey would not open, and the app would end
  m_finish = false;
  if (StoreCodeAndPoint() == Stored) FinishPoint();
}

bool ResultControllerC::ConfirmClose(bool esc) {
  return (!esc || CheckBeforeMeas()) && TabbedControllerC::ConfirmClose(esc);
}

void ResultControllerC::FinishPoint() {
  if (m_model.GetConfigModel().deleteAuxiliaryPoints && !m_model.GetRodContainer().DelAuxPointsFromDatabase()) {
    Log().Write(LOG_LEVEL, "DelAuxPointsFromDatabase() failed\n");
    GUI::ShowInfo(Text(M_OBT_AUX_POINTS_KEPT));
  }
  if (m_finish) {
    Close(GUI::EC_KEY_QUIT);
    return;
  }
  m_model.StartNextPoint();
  Close(GUI::EC_KEY_CONT);
}

ResultControllerC::StoreResultT ResultControllerC::StoreCodeAndPoint() {
  Log().Write(LOG_LEVEL, "ResultControllerC::StoreCodeAndPoint()\n");
  const RodC* rod = m_model.GetResultRod();
  if (!QTN_ASSERT(rod) || !rod->GetHiddenPoint().IsValid()) return Refused;
  GUI::ShowInfo(HostText(HOST_StoringThePoint));
  Log().Write(LOG_LEVEL, "storing point %s\n", m_model.GetPointId());
  const bool bCodeChanged = m_codeSeen || m_code.IsChanged();
  Log().Write(LOG_LEVEL, "bCodeChanged: %s\n", bCodeChanged ? "true" : "false");
  if (bCodeChanged && !m_code.CheckAndStore()) {
    Log().Write(LOG_LEVEL, "m_oCodeControllerConfig.CheckAndStore() failed\n");
    GetTabbedDialog()->SetActivePage(m_codeTab);
    return Refused;
  }
  const StringC id = m_model.GetPointId();
  if (m_model.GetConfigModel().deleteAuxiliaryPoints)  // a reflector point leaves its id to the hidden point
    m_model.GetRodContainer().DelAuxPointsFromDatabase(&id);
  Log().Write(LOG_LEVEL, "poObtModel->StoreHiddenPoint()\n");
  if (!StoreHiddenPoint(*rod)) {
    Log().Write(LOG_LEVEL, "poObtModel->StoreHiddenPoint() failed\n");
    return Refused;
  }
  GetMeasResults()->ShowPointStoreMessage();
  ABL::LinesAreasManagerC::Instance()->TellShapeOf(GetMeasResults()->GetTechPointRef());
  ABLEx::SurveyPointAveraging averaging;
  averaging.CheckStoredPoint(GetMeasResults());
  EndStore();
  if (!averaging.GetResult()) return Stored;
  StartPointAveraging();
  return Averaging;
}

// Point, result record and code are one write: all of it is in the job, or nothing.
bool ResultControllerC::StoreHiddenPoint(const RodC& rod) {
  RodPointC& hidden = rod.GetHiddenPoint();
  m_model.Recompute(false);  // the user may have typed another id, or set the station up anew
  const SDI::PositionC lastPosition = m_model.GetPosition();
  const TPI::MeasDataC lastData = m_model.GetMeasData();
  m_model.SetPosition(MakePosition(hidden.place));
  m_model.SetMeasData(MakeMeasurement(lastData, hidden.polar));
  auto* lines = ABL::LinesAreasManagerC::Instance();
  lines->KeepOpenForApp(OBT_APP_ID);
  const auto write = [&] {
    if (!PrepareStore()) return false;
    const StoringC storing(*this);
    ArmResults();
    ODM::DbDatabaseC* job = ABL::GetMeasJob();
    return ABL::WriteToJob(job, [&] {
      if (!GetMeasResults()->Store() || !GetMeasResults()->IsStored()) return false;
      const ODM::DbTechnicalPointRefC point = GetMeasResults()->GetTechPointRef();
      WriteResultRecord(m_model, point);
      return lines->AddPoint(ABL::GetAppWithLines(OBT_APP_ID), point);
    });
  };
  if (write()) return true;
  m_model.SetPosition(lastPosition);
  m_model.SetMeasData(lastData);
  return false;
}

void ResultControllerC::StartPointAveraging() {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  QTN_ASSERT(AddController(CTL_Average, CreatePntAverageController(job)));
  QTN_ASSERT(SetActiveController(CTL_Average, true));
}

void ResultControllerC::OnActiveControllerClosed(int id, int result) {
  if (id == CTL_Average) RemoveController(id);
  TabbedControllerC::OnActiveControllerClosed(id, result);
  if (id == CTL_Average) FinishPoint();
}

void ResultControllerC::OnControllerClosed(int result) {
  DeactivateMeasurement(result);
  if (result == GUI::EC_KEY_ESC && m_codeSeen) m_code.CheckAndStore();  // it stays chosen
  for (size_t i = 0; i < m_model.notes.size(); ++i) {
    if (result == GUI::EC_KEY_ESC) m_model.notes[i] = m_model.GetAnnotation(int(i));
    m_model.SetAnnotation(int(i), {});
  }
  if (result == GUI::EC_KEY_ESC) {  // back to the survey: the last reflector is measured again
    const Ptr<RodC> rod = m_model.GetRodContainer().GetCurrentRod();
    if (const Ptr<RodPointC> spPoint = rod ? rod->GetLastPoint() : nullptr) {
      if (!spPoint->measurement.IsNull()) QTN_ASSERT(spPoint->DeleteMeasurementFromDatabase());
      spPoint->Reset();
      rod->GetHiddenPoint().Reset();
    }
    if (m_model.method == METHOD_AuxiliaryRod) m_model.GetRodContainer().GetAuxiliaryRod().GetHiddenPoint().Reset();
  }
  TabbedControllerC::OnControllerClosed(result);
}
}
