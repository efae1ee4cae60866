// The survey screens of the field software: many points or a single one.
#include "app/HostNumbers.h"
#include "app/JobHelper.h"
#include "app/Points.h"
#include "app/Registry.h"
#include "app/SystemState.h"
#include "base/HostTexts.h"
#include "geometry/Cvt.h"
#include "gui/AppMgnt.h"
#include "gui/Config.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "job/KeptPoint.h"
#include "map/MapCtrl.h"
#include "measure/GblMeasurement.h"
#include "measure/SubControllers.h"
#include "measure/TblMeasurement.h"
#include "screens/DataManagement.h"
#include "screens/SurveyPages.h"
#include "survey/SurveyLines.h"

namespace ABL {
namespace {
using namespace Screens;
enum { DLG_Tabs = 1, DLG_Averaging = 2, PAGE_Survey = 1, PAGE_FirstMask = 2 };
enum { CTL_MeasStart = 201, CTL_Average = 202, CTL_Settings = 203 };
constexpr int MASK_COUNT = 3;
constexpr int TPS_LINES[] = {LINE_POINT_ID, LINE_CODE, LINE_REFLECTOR_HEIGHT, LINE_REFLECTOR, LINE_DISTANCE_MODE,
                             LINE_HZ,       LINE_V,    LINE_SLOPE_DISTANCE};

std::unique_ptr<GUI::TabbedDialogC> MakePages(SurveyModelC* model, int measSys, std::span<const int> lines) {
  auto dialog = std::make_unique<GUI::TabbedDialogC>();
  auto survey = std::make_unique<GUI::StandardDialogC>();
  survey->SetId(PAGE_Survey);
  AddSurveyLines(*survey, lines, model);
  dialog->AddPage(std::move(survey), HostText(HOST_Measure));
  for (int index = 0; index < MASK_COUNT; ++index) {
    if (!DisplayMaskSettingsC::IsDefined(index, measSys)) continue;
    auto mask = std::make_unique<DisplayMaskDialogC>(index, model, measSys);
    mask->SetId(PAGE_FirstMask + index);
    const StringC name = mask->GetMaskName();
    dialog->AddPage(std::move(mask), name);
  }
  auto map = std::make_unique<GSV::GeospatialViewCtrlC>();
  GSV::GeospatialViewCtrlSetupHelperC::SetupTemplate8(*map, JobHelperRefC(), {});
  dialog->SetMapCtrl(std::move(map));
  return dialog;
}

// What the two surveys have in common: their pages, the way in and out, and what happens to a stored point.
template <class MeasurementT, class ModelT>
class SurveyScreenC : public GUI::ControllerC, public MeasurementT {
 public:
  explicit SurveyScreenC(GUI::ModelC* model) {
    Ptr<ModelT> survey = dynamic_cast<ModelT*>(model);
    if (!survey) survey = new ModelT;
    SetModel(survey.p);
    MeasurementT::SetSurveyModel(survey);
    AddGuardController(CTL_MeasStart, MeasurementT::CreateMeasStartController());
    SetTitle(HostText(HOST_Measure));
  }
  void OnControllerActivated() override {
    const auto* app = GUI::AppMgntC::Instance()->GetActiveApp();
    m_appId = app ? app->GetApplId() : 0;
    MeasurementT::ActivateMeasurement();
    GUI::ControllerC::OnControllerActivated();
  }
  // A line that the user has begun above it is not for the surveys that he opens next.
  void OnReturned() override {
    LinesAreasManagerC::Instance()->KeepOpenForApp(m_appId);
    GUI::ControllerC::OnReturned();
  }
  void OnControllerClosed(int result) override {
    MeasurementT::DeactivateMeasurement(result);
    GUI::ControllerC::OnControllerClosed(result);
  }
  void OnActiveControllerClosed(int id, int result) override {
    GUI::ControllerC::OnActiveControllerClosed(id, result);
    if (id != CTL_Average) return;
    RemoveController(id);
    CloseAfterOnePoint();
  }
  void HandlePointAveraging() override {
    auto* average = MeasurementT::GetMeasResults()->GetAverageHelper();
    if (!average || !average->IsOutOfLimit()) return;
    ODM::DbDatabaseC* job = m_job.Open(JobHelperC::JUT_MeasJob);
    auto editor = MeasurementT::CreatePntAverageController(job);
    if (editor && AddController(CTL_Average, std::move(editor))) SetActiveController(CTL_Average, IsActive());
  }
  bool Store() override {
    if (!MeasurementT::Store()) return false;
    if (!MeasurementT::GetMeasResults()->IsStored()) return true;
    AddToLines(MeasurementT::GetMeasResults()->GetTechPointRef());
    if (GetActiveControllerID() != CTL_Average) CloseAfterOnePoint();
    return true;
  }

 protected:
  void CloseAfterOnePoint() {
    if (MeasurementT::GetSurveyModel()->GetOptions() & SO_OnePoint) Close(GUI::EC_KEY_CONT);
  }
  JobHelperC m_job;

 private:
  void AddToLines(const ODM::DbTechnicalPointRefC& point) {
    auto* lines = LinesAreasManagerC::Instance();
    lines->KeepOpenForApp(m_appId);
    if (point.IsValid()) QTN_ASSERT(lines->AddPoint(m_appId, point));
    lines->TellShapeOf(point);
  }
  int m_appId = 0;  // whose lines and areas the points join
};

class TpsSurveyC : public SurveyScreenC<TBL::MeasurementC, TBL::SurveyModelC> {
 public:
  explicit TpsSurveyC(GUI::ModelC* model) : SurveyScreenC(model) {}
  void OnInitController() override {
    GUI::ControllerC::OnInitController();
    if (GetDialog(DLG_Tabs)) return;
    AddDialog(DLG_Tabs, MakePages(GetSurveyModel(), SystemStateC::MS_Tps, TPS_LINES));
    SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this);
  }
  void OnSHF1Pressed() override {
    auto screen = ControllerFactoryContainerC::Instance()->Create(CTL_TARGET_SETTINGS, GetSurveyModel());
    if (AddController(CTL_Settings, std::move(screen))) SetActiveController(CTL_Settings, IsActive());
  }
  void UpdateDisplay(TBL::SurveyStateT state) override {
    MeasurementC::UpdateDisplay(state);
    const bool isShown = GetActiveDialogID() == DLG_Averaging;
    if (state == TBL::SS_Averaging && !isShown) {
      AddDialog(DLG_Averaging, std::make_unique<TBL::DistAvgDlgC>(GetSurveyModel()));
      SetActiveDialog(DLG_Averaging, IsActive());
    } else if (state != TBL::SS_Averaging && isShown) {
      GetDialog(DLG_Averaging)->Close(GUI::EC_KEY_CONT);
    }
  }
  void OnActiveDialogClosed(int id, int result) override {
    SurveyScreenC::OnActiveDialogClosed(id, result);
    if (id == DLG_Averaging && result != GUI::EC_KEY_CONT) ContinueAfterAveraging();
  }
  // The former distance can't be stored any more, and would be read for that of the next target.
  void OnDistMeasMethodEvent(int event, int operation) override {
    SurveyScreenC::OnDistMeasMethodEvent(event, operation);
    if (event == OE_Start && IsDistanceMeasured()) GetSurveyModel()->Reset();
  }
  bool ConfirmClose(bool esc) override {
    if (!esc || !IsMeasuring()) return GUI::ControllerC::ConfirmClose(esc);
    StopMeas();
    return false;
  }
};

class GnssSurveyC : public SurveyScreenC<GBL::MeasurementC, GBL::SurveyModelC> {
 public:
  explicit GnssSurveyC(GUI::ModelC* model) : SurveyScreenC(model) {}
  void OnInitController() override {
    GUI::ControllerC::OnInitController();
    if (GetDialog(DLG_Tabs)) return;
    const auto [first, second] = GUI::InPlanOrder<int>(LINE_EASTING, LINE_NORTHING);
    const int lines[] = {LINE_POINT_ID, LINE_CODE, LINE_ANTENNA_HEIGHT, LINE_QUALITY_3D, LINE_POSITIONS_TAKEN,
                         first,         second,    LINE_HEIGHT};
    AddDialog(DLG_Tabs, MakePages(GetSurveyModel(), SystemStateC::MS_Gps, lines));
    GetKeyHandler()->SetKey(GUI::SHFK3, this);
  }
  void OnControllerActivated() override {
    SurveyScreenC::OnControllerActivated();
    if (CVT::GetActiveDefinition()->IsEmpty()) GUI::ShowInfo(GUI::GetHostMessage(MESSAGE_NoCoordinateSystem, 0));
  }
  bool StartOccupation() override {
    if (MeasurementC::StartOccupation()) return true;
    if (!GetSurveyModel()->GetPointId().IsEmpty()) GUI::ShowInfo(GUI::GetHostMessage(MESSAGE_NoReceiverPosition, 0));
    return false;
  }
  bool StopOccupation() override {
    if (MeasurementC::StopOccupation()) return true;
    GUI::ShowInfo(GUI::GetHostMessage(MESSAGE_NoReceiverPosition, 0));
    return false;
  }
  void OnSHF3Pressed() override {
    GBL::KeyHandlerC& link = *GetKeyHandler();
    link.IsOn() ? link.SwitchOff() : link.SwitchOn();
    RefreshFunctionKeys();
  }
  bool ConfirmClose(bool esc) override {
    if (GetMeasState() == GBL::SS_Ready) return GUI::ControllerC::ConfirmClose(esc);
    return HandleEndSurvey() && !esc && !GetActiveController();  // which shows a mean that is out of limits
  }
};

template <class SurveyT>
class OnePointC : public SurveyT {
 public:
  explicit OnePointC(GUI::ModelC* model) : SurveyT(model) {
    this->GetSurveyModel()->SetOptions(this->GetSurveyModel()->GetOptions() | SO_OnePoint);
  }
};

// "The survey". Other apps reach its model through the application.
class SurveyApplicationC : public GUI::ApplicationC, public GUI::ModelHandlerC {
 public:
  void OnInitApplication() override {
    GUI::ApplicationC::OnInitApplication();
    Run(m_surveys.GetGnssTpsCtrl(CTL_Tps));
  }
  void OnCovered() override {  // a line that has no point yet would end with a look into another job
    GUI::ApplicationC::OnCovered();
    LinesAreasManagerC::Instance()->KeepOpenForApp(CMD_SURVEY);
  }
  void OnApplicationClosed(int result) override {
    auto* lines = LinesAreasManagerC::Instance();
    lines->KeepOpenForApp(CMD_SURVEY);  // also one that got no point
    lines->EndApp(CMD_SURVEY);
    GUI::ApplicationC::OnApplicationClosed(result);
  }
  void OnActiveControllerClosed(int id, int result) override {
    if (!m_surveys.IsMeasSysChange(id, result)) {
      Close(result);
      return;
    }
    RemoveController(id);
    Run(m_surveys.GetCtrlMeasSysNew());
  }

 private:
  enum { CTL_Gnss = 1, CTL_Tps = 2 };
  void Run(int id) {
    std::unique_ptr<GUI::ControllerC> survey;
    if (id == CTL_Gnss) {
      survey = std::make_unique<GnssSurveyC>(nullptr);
    } else {
      survey = std::make_unique<TpsSurveyC>(nullptr);
    }
    survey->SetTitle(HostText(HOST_Survey));
    SetModel(survey->GetModel());
    if (AddController(id, std::move(survey))) SetActiveController(id, IsActive());
  }
  MeasSysSelectorC m_surveys{this, CTL_Gnss, CTL_Tps};
};

const ControllerFactoryC<TpsSurveyC, CTL_MEASURE_TPS_POINTS> s_survey;
const ControllerFactoryC<OnePointC<TpsSurveyC>, CTL_MEASURE_TPS_POINT> s_onePoint;
const ControllerFactoryC<OnePointC<GnssSurveyC>, CTL_MEASURE_GNSS_POINT> s_onePointGnss;
const ApplicationCommandFactoryC<SurveyApplicationC, CMD_SURVEY> s_application;

// The point that the survey stored last, with the measurements that its average rests on.
class AverageEditorFactoryC : public ControllerFactoryI {
 public:
  AverageEditorFactoryC() { ControllerFactoryContainerC::Instance()->Register(CTL_AVERAGE, this); }
  ~AverageEditorFactoryC() override { ControllerFactoryContainerC::Instance()->Unregister(CTL_AVERAGE, this); }
  std::unique_ptr<GUI::ControllerC> Create(GUI::ModelC* model) override {
    auto* survey = dynamic_cast<SurveyModelC*>(model);
    const auto stored = survey ? survey->GetStoredPoint() : ODM::DbTechnicalPointRefC();
    if (!stored.IsValid()) return nullptr;
    const auto point = ODM::GetMeanOrSelf(stored);
    Ptr<DMPointEditModelC> edit = new DMPointEditModelC(stored->GetDatabase());
    edit->SetMode(point == stored ? 0 : 1);
    edit->SetPoint(point);
    return std::make_unique<DMPointEditControllerC>(edit.p);
  }
};
const AverageEditorFactoryC s_averageEditor;
}
}
