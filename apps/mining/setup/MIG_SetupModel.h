#pragma once
#include "model/MIG_Peg.h"

namespace MIG {
// A station below a peg, and the drive that goes on from there. Metres, radians.
struct SetupT {
  PegPointC SetupPeg, BacksightPeg;
  double InstrumentHeight = GMP::NaN();  // of the tilting axis above the peg, so below one it is negative
  double BacksightGrade = 0;             // slope from the backsight to the peg, rising is positive
  double ForesightGrade = 0;             // slope of the drive
  double ForesightAzimuth = GMP::NaN();  // of the first foresight, the mean of all sets: the drive's direction
  double ForesightDist = 30;             // in plan; 30 when only its direction was measured
};

// From the first input to grades and offsets. The last stored setup counts until the next is stored or the user gives
// it up.
class SetupModelC {
 public:
  SetupT& GetInput() { return m_input; }
  const SetupT* GetStored() const { return m_stored ? &*m_stored : nullptr; }  // null: none since the start
  void SetStored(const SetupT& setup) { m_stored = setup; }                    // after the commit
  void ForgetStored() { m_stored.reset(); }
  void Clear() { *this = {}; }  // another job

 private:
  SetupT m_input;
  std::optional<SetupT> m_stored;
};
}
