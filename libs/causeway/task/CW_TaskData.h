#pragma once
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/setout/CW_Items.h"
#include "causeway/task/CW_ObjectWizardModel.h"

namespace CW {
// The values of one task, as the model holds them and as a backup keeps them.
struct TaskDataS {
  struct ShiftS {
    bool Apply = false;
    ShiftT Shape = SHIFT_Constant;
    RCL::ChainageC ChainageBegin, ChainageEnd;
    double Begin = 0, End = 0;
    BeforeAfterT BeforeAfter = OUT_Fails;
  };
  StringC TaskName, TaskDescription1, TaskDescription2, TaskCreator;
  ShiftS Horiz, Vert;
  uint32_t ShiftChainageCL = 0;
  RefHingeLineT RefHingeLine = HINGE_Left;
  bool ExpandEndSlope = true, ApplyAdvancedSlope = false, CalcProjToSecondLine = false;
  int SlopeMethod = -1, SlopeBatterRailMethod = 0;
  double RailOverBatterCut = 0, RailOverGroundCut = 0, RailOverBatterFill = 0, RailOverGroundFill = 0, RefOffset = 0,
         TravellerHeight = 0;
  size_t SelectedLayer = 0, SelectedDtm = 0;
  std::array<ElementIdentityC, ObjectWizardModelC::LINE_Centre> Lines;
};

// Whether what was read from a job may have changed since.
struct JobWatchC {
  explicit JobWatchC(ODM::DbDatabaseC* watched) : job(watched) {
    if (job) observer.Attach(job->GetSubject());
    if (auto* settings = ConfigContainerC::Instance()->GetActiveRoadConfigModel())
      settingsObserver.Attach(settings->GetSubject());
  }
  const Ptr<ODM::DbDatabaseC> job;
  bool hasChanged = false;
  OBS::ObserverC observer{[this](int, int) { hasChanged = true; }};
  OBS::ObserverC settingsObserver{
      [this](int event, int) { hasChanged |= event == EV_Chord || event == EV_ExtendLines; }};
};

struct ObjectWizardModelC::DataS {
  TaskDataS task, backup;
  uint32_t taskId = 0;
  Ptr<ODM::DbDatabaseC> taskJob;  // where that one was stored or loaded; null: in the active job
  int selectView = 1;
  bool forcesDefaultChainage = false;
  RCL::ChainageC plotChainage;
  ListT<RCL::LayerC> layers;
  ListT<RCL::DtmC> dtms;
  ListT<CrossSectionC> sections;
  std::unique_ptr<JobWatchC> layerWatch, dtmWatch;  // null: nothing was read
  ODM::DbApplicationRefC application;
  std::vector<Ptr<TaskItemC>> tasksByName, tasksByStamp;
  bool areTasksLoaded = false;
  Ptr<ODM::DbDatabaseC> tasksJob;  // that they are of
};
}
