#pragma once
#include "app/JobHelper.h"
#include "app/Points.h"
#include "brannlib/survey/points/ABLEx_PointList.h"
#include "config/MIG_ConfigModel.h"
#include "gui/Model.h"
#include "model/MIG_Peg.h"
#include "setup/MIG_SetupModel.h"

namespace MIG {
using PegListC = ABLEx::PointListC<PegPointC, &PegPointC::Id, &PegPointC::PointId>;

// What ModelC tells. Value: id of the peg's point; 0: any of them.
enum ModelEventT { ME_PegCreated = 2000, ME_PegDeleted = 2001, ME_PegChanged = 2002 };

// What all screens share: the pegs of the measuring job, the settings, and the setup.
class ModelC : public GUI::ModelC {
 public:
  ModelC();
  ConfigModelC& GetConfig() const;
  SetupModelC& GetSetup();

  // ---- The job. Held open; null without one

  ODM::DbDatabaseC* GetJob() const;
  ABL::DMPointFilterSettingC& GetPointFilter();
  // After a start, another job or filter, an import. False: there is no job, or it cannot be read.
  bool ReadPegs();
  void OnJobEdited();  // by others: reads them again and tells the screens

  // ---- The pegs

  const PegListC& GetPegs() const;
  bool GetBacksight(const PegPointC&, PegPointC& backsight) const;  // false: it is not in the job
  // A peg that is new, or has got that id: others may name it as their backsight, or it hides a measured one.
  bool ConcernsOthers(uint32_t pointId, const StringC& id) const;
  // Whoever wrote pegs to the job says so once, after the commit: the list follows, then the screens hear of it.
  void OnPegChanged(ModelEventT, uint32_t pointId);

  // ---- What the user does

  void BeginWorkflow(WorkflowT);
  WorkflowT GetWorkflow() const;
  ODM::DbApplicationRefC GetApplicationEntry();  // of it, in an open transaction

 private:
  const Ptr<ConfigModelC> m_config{new ConfigModelC};
  SetupModelC m_setup;
  ABL::JobHelperC m_job;
  ABL::DMPointFilterSettingC m_filter;
  PegListC m_pegs;
  std::unordered_set<std::wstring> m_backsights;  // as all pegs of the job name them
  WorkflowT m_workflow = WF_Edit;
  ODM::DbApplicationRefC m_application;
};
}
