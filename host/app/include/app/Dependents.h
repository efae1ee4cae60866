#pragma once
#include "job/Application.h"
#include "job/Points.h"

// What rests on a point of a job. Each kind is registered once, by whoever writes it, and is asked also while its app
// is closed. Who corrects a point knows none of them.
namespace ABL {
struct CorrectionS {
  ODM::DbTechnicalPointRefC point;  // that counts now: typed, else the mean, else measured
  SDI::PositionC before, now;       // in the grid of the job; without dimensions: it had no place there
  double GetRise() const;           // metres; NaN: it had no height, or has none
  bool IsMovedInPlan() const;
  // By more than a total station sees of it, which is a centimetre.
  bool IsSeenInPlan() const;
  bool IsSeenInHeight() const;
  bool IsSeen() const;
};
// By the numbers of the points as the user knows them, all of one job.
struct CorrectionsT : std::map<uint32_t, CorrectionS> {
  const CorrectionS* Find(const ODM::DbTechnicalPointRefC&) const;  // null: that point was not corrected
};

using MoveT = std::function<bool(SDI::PositionC&)>;  // false: it has no place there

struct DependentS {
  // Lies at the point, wherever that is: goes along, by a millimetre, too. In the transaction of the write.
  std::function<void(const ODM::DbAbstractPointRefC&)> goAlong;
  // Was found from the point, and follows when that is corrected. In the same transaction.
  std::function<void(const CorrectionS&)> follow;
  // The job has got another coordinate system, and its points of satellites lie elsewhere in the grid. In the
  // transaction in which they move.
  std::function<void(ODM::DbDatabaseC&, const MoveT& toNewGrid)> changeGrid;
  // It stays: what the user reads of it then. Empty: nothing of this kind was found from the points.
  std::function<StringC(ODM::DbDatabaseC&, const CorrectionsT&)> describeWhatStays;
  // True: it would keep the height that the measured point had with another pole, so that this can't be corrected.
  std::function<bool(const ODM::DbTechnicalPointRefC&)> holdsPole;
};
bool AddDependent(DependentS);  // true, for static objects
void ChangeGrid(ODM::DbDatabaseC&, const MoveT& toNewGrid);
bool HoldsPole(const ODM::DbTechnicalPointRefC&);
StringC ListIds(const std::set<StringC>&);  // for a message: the first ones, with commas

// Around a write that corrects a point, in whatever way: it is typed, averaged or measured anew, or gets another pole.
// What follows may have dependents of its own: their corrections lie within this one.
class CorrectionC {
 public:
  explicit CorrectionC(const ODM::DbAbstractPointRefC&);  // before the write; null: there is no such point yet
  ~CorrectionC();
  CorrectionC(const CorrectionC&) = delete;
  CorrectionC& operator=(const CorrectionC&) = delete;

  // In its transaction, when the point lies there. Measured again, it is corrected only beyond the limits of the mean.
  void Follow(bool isMeasuredAgain = false);
  void GoAlong() const;               // the same for measurements that agree: just what lies at the point
  StringC DescribeWhatStays() const;  // after that, of all within it; empty: nothing, or it lies within another one
  // Another point has to make room for one that is corrected. The user reads its new id with what stays.
  static void Rename(const ODM::DbAbstractPointRefC&, const StringC& id);

 private:
  CorrectionC* const m_outer;
  CorrectionC* m_first;  // around all; null: one around this corrects the same point, and sees to it once
  const ODM::DbAbstractPointRefC m_point;
  SDI::PositionC m_before;
  CorrectionsT m_corrected;
  std::map<StringC, ODM::DbAbstractPointRefC> m_renamed;  // of all, with the outermost one
};
// In the caller's transaction, with what follows.
void MovePoint(const ODM::DbTechnicalPointRefC&, const SDI::PositionC&);
// Around transactions that correct points, however many: then the user reads what stays.
void TellWhatStays(const std::function<void()>& correct);
bool CorrectPoints(ODM::DbDatabaseC*, const std::function<bool()>& write);  // the same for WriteToJob

// What an app stores with a measured point itself. A result of no registered kind would keep the height that the point
// had: its pole height can't be corrected.
struct PointResultKindS {
  const char* role = nullptr;    // of its results
  const char* record = nullptr;  // or of which name they have a record
  uint32_t applType = 0;         // of its runs; 0: of any, or none
  bool isOfThing = false;        // it stays when the measurement goes that it was stored with
  // The pole was another one, and the point lies higher by that many metres. In the caller's transaction, when the
  // point and its mean are there already. None: the result is the same at any height.
  std::function<void(ODM::DbPointResultRefC, double rise)> follow;
};
bool AddPointResultKind(PointResultKindS);                                   // true, for static objects
const PointResultKindS* FindPointResultKind(const ODM::DbPointResultRefC&);  // null: none is registered

// The former positions of the point go, and `now` takes their place: in lines, stations and records that name one of
// them. Without coordinates it takes nothing over, and they stay. In the caller's transaction.
void Replace(std::vector<ODM::DbTechnicalPointRefC> former, const ODM::DbTechnicalPointRefC& now);
}
