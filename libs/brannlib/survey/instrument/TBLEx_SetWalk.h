#pragma once
#include "base/Std.h"

namespace TBLEx {
// In which order the targets of a set are sighted in both faces. The numbers are stored.
enum SetOrderT {
  SO_Alternating = 1,     // A I II, B II I, C I II: the instrument changes face as rarely as it can
  SO_TargetByTarget = 2,  // A I II, B I II
  SO_Forward = 3,         // all in I, then all in II from the first on
  SO_ThereAndBack = 4,    // all in I, then back in II from the last on
  SO_OneFace = 5
};

struct SightT {
  size_t Target;  // the caller's own number of it
  int Face;       // 1 or 2
  bool IsClosing;

  bool operator==(const SightT&) const = default;
};

// Leads through the sights of one set. It turns nothing and asks nothing; for the next set make another.
class SetWalkC {
 public:
  // closes: at the end the first target once more, in the face of the last sight
  explicit SetWalkC(SetOrderT, std::vector<size_t> targets = {}, int firstFace = 1, bool closes = false);

  const SightT* GetCurrent() const;  // null: all done, or no target yet
  bool Next();                       // false: that was the last one
  bool Back();                       // false: it stands at the first

  // ---- The first set: its targets are found while it is measured

  // A further target behind the others, when the sights done so far stay the beginning of the set. In SO_Forward and
  // SO_ThereAndBack that ends with the first sight in the second face. False: nothing changed.
  bool Append(size_t target);

  const std::vector<SightT>& GetSights() const;
  size_t GetIndex() const;  // of the current sight: so many are done

 private:
  std::vector<SightT> Plan(const std::vector<size_t>& targets) const;
  SetOrderT m_order;
  int m_firstFace;
  bool m_closes;
  size_t m_index = 0;
  std::vector<size_t> m_targets;
  std::vector<SightT> m_sights;
};

// Radians, as read in face I. Hz NaN: not known
struct AimT {
  double Hz, V;
};

// The order in which one turn to the right meets the aims: their indices. It begins at fromHz or, with NAN, behind the
// widest gap. Aims in one direction (within 1e-5) come from the top down, those without a direction last.
std::vector<size_t> OrderClockwise(std::span<const AimT>, double fromHz = NAN);
}
