#pragma once
#include "base/Std.h"
#include "measure/SurveyModel.h"

namespace ABL {
class IdGeneratorC {
 public:
  // kind 1 design and result points, 4 measured points, 5 lines, 6 areas; null: measuring job
  IdGeneratorC(int kind, PointIdModelC*, ODM::DbDatabaseC* job = nullptr);
  void Init();   // take up work: continue after the last id of this kind in the job, propose into the model
  void Reset();  // forget a proposal that was not used; mode and model stay (called before each GNSS store)
  void StartFrom(const StringC& id, int mode = 0);
  bool GetNextPointId(StringC& out, bool bTake = true);  // false: none possible (width exhausted)
  // new id into the model, SetPointId(id, false); after an individual id: back to the running one
  bool GenerateNextPointIdAfterStore();
  bool StepBack();  // undo the last advance, for a deleted point
  StringC GetCurrentId() const;
  int GetPointIdMode() const;  // 0 running, 1 individual
  bool TogglePointIdMode();    // true when it changed; individual empties the model's id for the user to type
  // the last group of digits counts up; false: longer than an id may be
  static bool Increment(const StringC& id, StringC& next);

 private:
  ODM::DbDatabaseC* GetJob() const;
  bool IsUsed(const StringC&) const;
  bool FindFree(const StringC& after, StringC& out) const;
  void Propose(const StringC&);
  int m_kind = 4;
  PointIdModelC* m_model = nullptr;
  ODM::DbDatabaseC* m_job = nullptr;
  // last used id and what was proposed after it
  StringC m_last, m_proposal;
  std::vector<std::pair<StringC, StringC>> m_history;
};
}

// may the id be used? kind 32 a measured point, 8 a station; null: measuring job
namespace ABL {
bool CheckPointId(const StringC& id, unsigned kind = 32, ODM::DbDatabaseC* = nullptr);
}

namespace ABL {
// several measurements of one point id
class AverageHelperC {
 public:
  void SetPointId(const StringC&);
  void SetDatabase(ODM::DbDatabaseC*);
  void SetReferencePoint(const ODM::DbTechnicalPointRefC&);
  void SetNewPoint(const ODM::DbTechnicalPointRefC&);
  bool CalculateAverage(bool& bOutOfLimit);  // false: fewer than two measured positions
  unsigned GetCount(int which) const;        // 0: positions measured under the id; 1: of them used
  int GetMode() const;                       // 0 mean, 1 differences to the first, 2 off, 3 weighted mean
  bool IsOutOfLimit() const;  // plan or height beyond the limits (0.05 m and 0.075 m, settings of the system)
  ODM::DbTechnicalPointRefC GetAveragedPoint() const;  // class CC_Averaged, written to the job

 private:
  StringC m_pointId;
  ODM::DbDatabaseC* m_job = nullptr;
  ODM::DbTechnicalPointRefC m_reference, m_newPoint, m_averaged;
  unsigned m_found = 0, m_used = 0;
  bool m_outOfLimit = false;
};

// positions into the measuring job's local grid, through the job's coordinate system (PROJ)
class GridConverterC {
 public:
  bool IsReady() const;
  bool SetUp(const SDI::PositionC& sample);
  // grid positions pass unchanged; false without a coordinate system; throws nothing
  bool Convert(const SDI::PositionC& in, SDI::PositionC& out);
};
}
