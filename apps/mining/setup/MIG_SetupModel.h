#pragma once
#include "model/MIG_Peg.h"

namespace MIG {
// A station below a peg, and the drive that goes on from there. Metres, radians.
struct SetupT {
  PegPointC SetupPeg, BacksightPeg;
  double InstrumentHeight = GMP::NaN();  // of the tilting axis above the peg, so below one it is negative
  double BacksightDist = 0;              // in plan, as measured
  double ForesightGrade = GMP::NaN();    // slope of the drive, rising is positive; NaN: as it comes from the backsight
  double ForesightAzimuth = GMP::NaN();  // of the first foresight, the mean of all sets: the drive's direction
  double ForesightDist = 30;             // in plan; 30 when only its direction was measured

  // By the grade heights of both pegs.
  double GetBacksightGrade() const {
    constexpr double together = 0.00001;
    return BacksightDist > together ? std::atan((SetupPeg.GradeHeight - BacksightPeg.GradeHeight) / BacksightDist) : 0;
  }
  double GetForesightGrade() const { return std::isnan(ForesightGrade) ? GetBacksightGrade() : ForesightGrade; }
};

// From the first input to grades and offsets. The last stored setup counts until the next is stored or the user gives
// it up.
class SetupModelC {
 public:
  SetupT& GetInput() { return m_input; }
  const SetupT* GetStored() const { return m_stored ? &*m_stored : nullptr; }  // null: none since the start
  void SetStored(const SetupT& setup) { m_stored = setup; }                    // after the commit
  void ForgetStored() { m_stored.reset(); }
  // A grade height that was corrected counts at once.
  void TakeGradeHeight(const PegPointC& peg) {
    if (!m_stored) return;
    for (PegPointC* known : {&m_stored->SetupPeg, &m_stored->BacksightPeg})
      if (known->Id == peg.Id) known->GradeHeight = peg.GradeHeight;
  }
  void Clear() { *this = {}; }  // another job

  bool IsBeingMeasured() const { return m_isBeingMeasured; }  // station and sights are in no job yet
  void SetBeingMeasured(bool is) { m_isBeingMeasured = is; }

 private:
  SetupT m_input;
  std::optional<SetupT> m_stored;
  bool m_isBeingMeasured = false;
};
}
