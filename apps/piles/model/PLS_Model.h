#pragma once
#include "app/JobHelper.h"
#include "app/Points.h"
#include "brannlib/survey/points/ABLEx_PointList.h"
#include "config/PLS_ConfigModel.h"
#include "gui/Model.h"
#include "model/PLS_DesignPile.h"

namespace PLS {
using PileListC = ABLEx::PointListC<DesignPileC, &DesignPileC::PointId, &DesignPileC::Name>;

// What ModelC tells. Value: id of the pile's point; 0: any of them.
enum ModelEventT { ME_PileStored = 2001, ME_PileDeleted = 2002, ME_PileChanged = 2003, ME_CurrentPile = 2004 };

// What the user is doing; the records of design piles made meanwhile are named after it.
enum TaskT { TASK_Stake, TASK_Check, TASK_Edit, TASK_Import };

// What all screens share: the design piles of the job, and the current one.
class ModelC : public GUI::ModelC {
 public:
  explicit ModelC(Ptr<PilesConfigModelC>);
  PilesConfigModelC& GetConfigModel() const;

  // Sides of the current pile; they are kept for the next start.
  const DesignPileSize& GetDesignPileSize() const;
  void SetDesignPileSize(const DesignPileSize&);

  // ---- The job of the design piles

  // The data job when one is chosen, else the measuring job. Held open; null before ReadDesignPiles and without a job.
  ODM::DbDatabaseC* GetDesignJob() const;
  ABL::DMPointFilterSettingC& GetPointFilter();
  // After a start, another job or filter, an import. False: there is no job, or it cannot be read.
  bool ReadDesignPiles();
  void OnJobEdited();  // by others: reads them again and tells the screens

  // ---- The piles

  const PileListC& GetDesignPiles() const;
  // By GetDistanceToAxis, of equals the first. False: there is none.
  bool FindNearestDesignPile(const GMP::VertexC& at, bool skipStaked, DesignPileC&) const;

  // The one that is worked on. It follows what happens to it in the job; one that was deleted has no name any more.
  const DesignPileC& GetDesignPile() const;
  ODM::DbTechnicalPointRefC GetDesignPoint() const;  // of it; null: none
  void SetDesignPile(const DesignPileC&);
  bool TakeDesignPoint(const ODM::DbTechnicalPointRefC&);  // the pile there. False: there is none in the design job
  // The one that was current when the job was last used, unless there is a current one.
  void RestoreDesignPile();

  // Whoever wrote piles to the job says so once, after the commit: the list follows, then the screens hear of it.
  void OnPileChanged(ModelEventT, uint32_t pointId);
  void OnPileStaked(uint32_t pointId);

  // ---- Records

  void BeginTask(TaskT);
  ODM::DbApplicationRefC GetDesignApplication();  // in an open transaction: to which new design piles belong

 private:
  void UpdateSlopes();
  Ptr<PilesConfigModelC> m_config;
  ABL::JobHelperC m_job;
  ABL::DMPointFilterSettingC m_filter;
  PileListC m_piles;
  std::vector<std::optional<SlopeS>> m_slopes;  // of each of them
  DesignPileC m_pile;
  DesignPileSize m_size;
  TaskT m_task = TASK_Edit;
  ODM::DbApplicationRefC m_application;
};
}
