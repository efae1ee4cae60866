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
};

// What lies elsewhere in the job and was found from the point.
struct DependentS {
  // Goes along, in the transaction of the correction.
  std::function<void(const CorrectionS&)> follow;
  // It stays: what the user reads of it then. Empty: nothing of this kind was found from the point.
  std::function<StringC(const CorrectionS&)> describeWhatStays;
  // True: it would keep the height that the measured point had with another pole, so that this can't be corrected.
  std::function<bool(const ODM::DbTechnicalPointRefC&)> holdsPole;
};
bool AddDependent(DependentS);  // true, for static objects
bool HoldsPole(const ODM::DbTechnicalPointRefC&);

// Around a write that corrects a point, in whatever way: it is typed, averaged or measured anew, or gets another pole.
class CorrectionC {
 public:
  explicit CorrectionC(const ODM::DbAbstractPointRefC&);  // before the write; null: there is no such point yet
  void Follow() const;                                    // in its transaction, when the point lies there
  void TellWhatStays() const;                             // after it

 private:
  std::optional<CorrectionS> Find() const;  // none: the point lies where it lay
  ODM::DbAbstractPointRefC m_point;
  SDI::PositionC m_before;
};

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

// The former positions of the point go, and `now` takes their place: lines, stations and records that name one of them
// name that one. In the caller's transaction.
void Replace(std::vector<ODM::DbTechnicalPointRefC> former, const ODM::DbTechnicalPointRefC& now);
}
