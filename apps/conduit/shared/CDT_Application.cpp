#include "CDT_Factories.h"
#include "CDT_Help.h"
#include "CDT_Messages.h"
#include "app/Dependents.h"
#include "app/Jobs.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "base/Queue.h"
#include "brannlib/jobs/ODMEx_DbJob.h"
#include "brannlib/run/BRANN_App.h"
#include "config/CDT_Config.h"
#include "data/CDT_PipelineData.h"
#include "inventory/survey/ATY_ItemSurvey.h"
#include "inventory/survey/ATY_Tasks.h"
#include "job/Filters.h"
#include "model/CDT_Pipe.h"
#include "welds/CDT_Catalogues.h"

namespace CDT {
using ATY::TasksControllerC;

ControllerFactoryI::~ControllerFactoryI() = default;
ControllerFactoryContainerC* ControllerFactoryContainerC::Instance() {
  static auto& factories = *new ControllerFactoryContainerC;  // the modules register once, the app may start often
  return &factories;
}

namespace {
// The pole height of a point was corrected. The pipes at it follow, too.
void FollowPole(const ODM::DbPointResultRefC& record, double) {
  const PointT measured = record->GetTechnicalPoint();
  const Ptr<PipelineModelC> model = new PipelineModelC;
  model->LoadApplConfigData();
  PointResultS result;
  const PointT item = ATY::GetItemPoint(measured);
  if (result.Read(item)) model->GetCover().SetGround(item, result.coverHeight);
  for (const PointT& point : {measured, item}) {
    SDI::PositionC place;
    if (!result.Read(point) || !ToGrid(point, place) || !HasHeight(place)) continue;
    result.heightDiff = place.GetOrd3() - result.designHeight;
    result.depthOfCover = result.coverHeight - place.GetOrd3();
    result.Write(point, {});
    ODM::DbTechnicalPointGenResultAccessorC notes(point);
    if (notes.IsComputed(0)) notes.SetComputedAnnotation(0, MakeAnnotation(result).c_str());
  }
}
const bool s_followPoles = ABL::AddPointResultKind(
    {.record = PointResultS::RECORD, .applType = CDT_APP_ID, .isOfThing = true, .follow = FollowPole});

// A height was corrected, in whatever way: what lies beneath that ground follows, once for all that are corrected
// together. In another job the next survey there does it.
void FollowHeight(const ABL::CorrectionS& corrected) {
  static std::vector<uint32_t> s_points;
  ODM::DbDatabaseC& job = *corrected.point->GetDatabase();
  ODM::DbApplicationTypeFilterC ofApp{uint32_t(CDT_APP_ID)};
  const ODM::DbApplicationFilterListC filters{&ofApp};
  if (!(std::abs(corrected.GetRise()) > 0) || &job != ABL::GetMeasJob() ||
      ODM::DbApplicationExtentC(job).Count(&filters) == 0)
    return;
  s_points.push_back(corrected.point.GetUniqueId());
  BSS::EventQueueC& queue = BSS::EventQueueC::Ui();
  queue.Cancel(&s_points);
  queue.Post(
      [] {
        const Ptr<PipelineModelC> model = new PipelineModelC;
        model->LoadApplConfigData();
        model->GetCover().Renew(std::exchange(s_points, {}));
      },
      &s_points);
}
const bool s_followHeights = ABL::AddDependent({.follow = FollowHeight});
}

// Records a pipeline before its trench is closed. Jobs, codes and reference line, task, then the survey, the items or
// the chain of welds. A message needs a page in front: without one the app would end with it.
class PipelineApplC : public ABL::StandardAppC {
 public:
  PipelineApplC() : StandardAppC(CDT_APP_ID) {}
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;

 protected:
  ScreenT CreateSettings() override;
  // A bend that is being measured must come to its end, and so must an item.
  bool HoldsJob() const override {
    return !GetPipelineModel().GetBends().GetCurrentPoints().empty() ||
           ATY::ItemSurveyC::HasTypedItem(GetController(CTL_SurveyGps)) ||
           ATY::ItemSurveyC::HasTypedItem(GetController(CTL_SurveyTps));
  }
  bool UsesDataJob() const override { return true; }  // its reference line is from there
  void OnJobEdited() override { GetPipelineModel().GetGtkModel().RebuildReferenceGeometry(); }

 private:
  enum StepT {
    CTL_DesignJobSelection = 3,
    CTL_PipelineData,
    CTL_Tasks,
    CTL_Items,
    CTL_WeldMapping,
    CTL_SurveyGps,
    CTL_SurveyTps
  };
  static ControllerFactoryI* GetFactory();
  static void TellMissingModule();
  static ODMEx::CoordSystemFitT CheckDesignJob();
  static void TellMisfit(ODMEx::CoordSystemFitT);
  PipelineModelC& GetPipelineModel() const { return dynamic_cast<PipelineModelC&>(*GetModel()); }
  void Show(int id);
  ScreenT CreateStep(int id);
  void RunData();
  void RunTask();
  void RunSurvey();
  std::unique_ptr<ItemCatalogueC> m_items;
  std::unique_ptr<WeldCatalogueC> m_welds;
  ABL::MeasSysSelectorC m_measSystems{this, CTL_SurveyGps, CTL_SurveyTps};
};

ControllerFactoryI* PipelineApplC::GetFactory() {
  const auto& factories = *ControllerFactoryContainerC::Instance();
  return ABL::QuerySystemState() ? factories.GetGpsFactory() : factories.GetTpsFactory();
}
void PipelineApplC::TellMissingModule() {
  Warn(0, ABL::QuerySystemState() ? M_CDT_NO_GPS_MODULE : M_CDT_NO_TPS_MODULE);
}

ODMEx::CoordSystemFitT PipelineApplC::CheckDesignJob() {
  ABL::JobHelperC designJob;
  std::vector<ODM::DbDatabaseC*> jobs = ABL::ControlDataC::Instance()->GetJobs();
  if (jobs.empty()) jobs.push_back(designJob.Open(ABL::JobHelperC::JUT_DataJob));
  for (ODM::DbDatabaseC* job : jobs) {
    const auto fit = designJob.AttachDatabase(job) ? ODMEx::CheckCoordSystem(designJob) : ODMEx::CSF_Fits;
    if (fit != ODMEx::CSF_Fits) return fit;
  }
  return ODMEx::CSF_Fits;
}
void PipelineApplC::TellMisfit(ODMEx::CoordSystemFitT fit) {
  if (fit == ODMEx::CSF_NotForGnss) Warn(8525, M_CDT_SYSTEM_NOT_FOR_GNSS);
  if (fit == ODMEx::CSF_Differs) Warn(8524, M_CDT_SYSTEM_DIFFERS);
}

void PipelineApplC::OnInitApplication() {
  const auto& factories = *ControllerFactoryContainerC::Instance();
  const Ptr<PipelineModelC> model = new PipelineModelC;
  QTN_ASSERT(SetModel(model.Get()));
  model->LoadApplConfigData();
  m_items = std::make_unique<ItemCatalogueC>(*model);
  m_welds = std::make_unique<WeldCatalogueC>(*model);
  StandardAppC::OnInitApplication();
  if (!factories.GetTpsFactory() && !factories.GetGpsFactory()) {  // there is nothing to survey with
    TellMissingModule();
    Close(GUI::EC_KEY_QUIT);
    return;
  }
  if (ABL::JobSpaceSettingsC().IsNeeded()) {
    Show(CTL_DesignJobSelection);
  } else if (const auto fit = CheckDesignJob(); fit == ODMEx::CSF_Fits) {
    RunData();
  } else {
    TellMisfit(fit);
    Close(GUI::EC_KEY_ESC);
  }
}

PipelineApplC::ScreenT PipelineApplC::CreateSettings() {
  return std::make_unique<ConfigControllerC>(GetPipelineModel());
}

PipelineApplC::ScreenT PipelineApplC::CreateStep(int id) {
  PipelineModelC& model = GetPipelineModel();
  switch (id) {
    case CTL_DesignJobSelection: {
      constexpr int designJobTexts = 10011;
      auto jobs = std::make_unique<ABL::JobSpaceControllerC>(designJobTexts);
      jobs->SetTitle(Text(O_CDT_APPLICATION));
      return jobs;
    }
    case CTL_PipelineData:
      return std::make_unique<PipelineDataControllerC>(model);
    case CTL_Tasks: {
      const TasksControllerC::TasksT tasks{{PMT_Survey, Text(P_CDT_TASK_SURVEY)},
                                           {PMT_Items, Text(P_CDT_TASK_ITEMS)},
                                           {PMT_WeldMapping, Text(P_CDT_TASK_WELDS)}};
      auto page =
          std::make_unique<TasksControllerC>(Text(T_CDT_TASKS), Text(P_CDT_TASK_REQUEST), tasks, model.mainTask);
      SetHelp(*page->GetActiveDialog(), HELP_Tasks);
      return page;
    }
    case CTL_Items:
      return std::make_unique<ABLEx::DataMngPointTabbedControllerC>(*m_items);
    case CTL_WeldMapping: {
      auto welds = std::make_unique<ABLEx::DataMngPointTabbedControllerC>(*m_welds);
      SetHelp(*welds->GetTableDlg(), HELP_Welds);
      return welds;
    }
    default:
      return GetFactory()->CreateSurveyController(model);
  }
}
void PipelineApplC::Show(int id) {
  QTN_ASSERT(Run(id, [=, this] { return CreateStep(id); }));
}
void PipelineApplC::RunData() {
  GetPipelineModel().OpenControlJob();
  Show(CTL_PipelineData);
}
void PipelineApplC::RunTask() {
  GetPipelineModel().GetCover().RenewAll();  // ground that was measured again within the limits of its mean
  switch (GetPipelineModel().mainTask) {
    case PMT_Items:
      return Show(CTL_Items);
    case PMT_WeldMapping:
      Show(m_welds->IsMapped() ? CTL_WeldMapping : CTL_Tasks);
      return m_welds->TellProblem();
    default:
      return RunSurvey();
  }
}
void PipelineApplC::RunSurvey() {
  const int survey = m_measSystems.GetGnssTpsCtrl(CTL_SurveyTps);
  if (GetFactory()) return Show(survey);
  Show(CTL_Tasks);
  TellMissingModule();
}

void PipelineApplC::OnActiveControllerClosed(int id, int result) {
  StandardAppC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT || id == CTL_Settings) return;
  const bool isNext = result == GUI::EC_KEY_CONT, isOtherInstrument = m_measSystems.IsMeasSysChange(id, result);
  RemoveController(id);  // each step begins with what holds then
  switch (id) {
    case CTL_DesignJobSelection:
      if (!isNext) {
        Close(result);
      } else if (const auto fit = CheckDesignJob(); fit == ODMEx::CSF_Fits) {
        RunData();
      } else {
        Show(CTL_DesignJobSelection);
        TellMisfit(fit);
      }
      break;
    case CTL_PipelineData:
      if (isNext) {
        GetPipelineModel().StoreApplConfigData();
        Show(CTL_Tasks);
      } else if (ABL::JobSpaceSettingsC().IsNeeded()) {
        Show(CTL_DesignJobSelection);
      } else {
        Close(result);
      }
      break;
    case CTL_Tasks:
      if (isNext) return RunTask();
      GetPipelineModel().SetDataFile({});  // until it is read anew another one may take its place
      Show(CTL_PipelineData);
      break;
    default:
      if (isOtherInstrument) {
        RunSurvey();
        TellMisfit(CheckDesignJob());
        break;
      }
      if (id == CTL_Items) GetPipelineModel().StoreApplConfigData();
      Show(CTL_Tasks);
  }
}
}

BRANN_APP(CDT::PipelineApplC, 16021, "Conduit")
