#pragma once
#include "app/Average.h"
#include "base/Std.h"
#include "measure/SurveyModel.h"

namespace ABL {
// Proposes the id of the next point: the last group of digits counts up, and ids that the job knows are left out.
class IdGeneratorC {
 public:
  enum KindT { GK_Design = 1 /* and result points */, GK_Measured = 4, GK_Lines = 5, GK_Areas = 6 };
  // No job: the measuring job.
  IdGeneratorC(KindT, PointIdModelC*, ODM::DbDatabaseC* job = nullptr);

  // Goes on after the last id of this kind in the job. Of measured points that is the last running one, whatever was
  // stored since: the job keeps it.
  void Init();
  // An app that names its points itself. Each proposal comes from here: the first one, after a store, in another job,
  // and back from an individual id. Empty: a running id.
  void SetNaming(std::function<StringC()>);
  // What nobody has typed: as the app names the point now, else a running id that no point of this job has.
  void Renew();
  void StartFrom(const StringC& id);                     // the next one follows this id
  bool GetNextPointId(StringC& out, bool bTake = true);  // false: no longer id is possible
  // The next id into the model; after one of the user's own the running ones go on.
  bool GenerateNextPointIdAfterStore();
  bool StepBack();  // one id, when its point was deleted

  int GetPointIdMode() const;  // of PointIdModelC
  // Running ids, or one that the user types. True when it changed.
  bool TogglePointIdMode();

  // Called where a measured point is stored, before it is there: the job keeps its id if it is a running one.
  static void KeepRunningId(ODM::DbDatabaseC&, const PointIdModelC& point);

  // P099 -> P100, kerb -> kerb1. False: longer than an id may be.
  static bool Increment(const StringC& id, StringC& next);

 private:
  ODM::DbDatabaseC* GetJob() const;
  bool IsUsed(const StringC&) const;
  bool FindFree(const StringC& after, StringC& out) const;
  void Propose(const StringC& running);
  void Show();
  KindT m_kind;
  PointIdModelC* m_model = nullptr;
  ODM::DbDatabaseC* m_job = nullptr;
  std::function<StringC()> m_naming;
  StringC m_last, m_proposal;  // running ids; the proposal follows the last one used
  ODM::DbDatabaseInfoC m_proposedFor;
  struct StepS {
    StringC last, proposal, stored;
    int mode;
    bool isByUser, isProposed;
  };
  std::vector<StepS> m_history;
};

// What an id can have of a text: 16 characters, none of them forbidden.
StringC MakePointId(const StringC& text);
// The id with a text before or behind it. Of a long one the end stays, where points differ.
StringC JoinPointId(const StringC& id, const StringC& affix, bool isPrefix);

enum SameIdT { SI_Measured = 32 /* a measured point has the id */, SI_Any = 8 };
// May the id be used? Asks the user when the job has such a point already. No job: the measuring job.
bool CheckPointId(const StringC& id, SameIdT = SI_Measured, ODM::DbDatabaseC* = nullptr);

// Positions into the grid of the measuring job.
class GridConverterC {
 public:
  bool IsReady() const;
  bool SetUp(const SDI::PositionC& sample);
  // False without a coordinate system; a position of the grid passes even then.
  bool Convert(const SDI::PositionC& in, SDI::PositionC& out);
};
}
