/*
 * Tells where a distance lies among the elements of plan and profile, at three levels: the
 * element, its part and the whole line. MakeInfo builds an InfoC, whose constructor looks
 * everything up and copies it, so the getters work without the axis. The statuses come from the
 * caller and steer the search, so they must belong to the same distance.
 */
#include "line/Info.h"

namespace RCL {
namespace {
class InfoC : public Polyline3DInfoI {
 public:
  InfoC(const AxisC& axis, double distance, ExtStatusT plan, ExtStatusT height) : m_distance(distance) {
    m_alignments[ALN_Horizontal] = Find(axis, ALN_Horizontal, distance, plan);
    m_alignments[ALN_Vertical] = Find(axis, ALN_Vertical, distance, height);
    // The ends count only where the height lies on the profile itself; otherwise GetProfilePoints
    // hands out empty points.
    m_hasEnds = axis.GetProfileEnds(axis.FindElement(ALN_Vertical, distance), m_from, m_to) && height == EXT_None;
  }
  ExtStatusT GetExtStatus(AlignmentT a) const override { return m_alignments[a].status; }
  DoubleC GetDistance() const override { return m_distance; }
  unsigned GetNumber(AlignmentT a, LevelT level) const override { return Get(a, level).number; }
  int GetElementType(AlignmentT a) const override { return m_alignments[a].type; }
  DoubleC GetStart(AlignmentT a, LevelT level) const override { return Get(a, level).start; }
  DoubleC GetLength(AlignmentT a, LevelT level) const override { return Get(a, level).end - Get(a, level).start; }
  bool IsFirst(AlignmentT a, LevelT level) const override { return Get(a, level).isFirst; }
  bool IsLast(AlignmentT a, LevelT level) const override { return Get(a, level).isLast; }
  bool GetProfilePoints(GMP::Point3DC& from, GMP::Point3DC& to) const override {
    from = m_hasEnds ? m_from : GMP::Point3DC();
    to = m_hasEnds ? m_to : GMP::Point3DC();
    return m_hasEnds;
  }

 private:
  struct RangeS {
    unsigned number = 0;
    double start = GMP::NaN(), end = GMP::NaN();
    bool isFirst = false, isLast = false;  // whether the element is the first one of this range
  };
  struct AlignmentS {
    ExtStatusT status = EXT_Invalid;
    int type = ET_Undefined;
    std::array<RangeS, 3> ranges;
  };
  // The level serves as index, so its values must run on from LV_Element in the order element,
  // part, whole line.
  const RangeS& Get(AlignmentT a, LevelT level) const { return m_alignments[a].ranges[level - LV_Element]; }

  static AlignmentS Find(const AxisC& axis, AlignmentT alignment, double distance, ExtStatusT status) {
    AlignmentS found{status};
    const auto& elements = axis.GetElements(alignment);
    if (elements.empty() || status == EXT_Invalid) return found;
    auto& [own, part, whole] = found.ranges;
    whole = {1, elements.front().start, elements.back().end};
    if (status == EXT_Before || status == EXT_Behind) {  // an element of its own, up to the line or from its end on
      // For a line of 100 m with 3 elements, distance -5 gives number 0 from -5 to 0, and 105
      // gives number 4 from 100 to 105. A profile that ends at 80 on that line gives 80 to 100 for
      // distance 90, as the range reaches at least to the line's end.
      own = status == EXT_Before
                ? RangeS{0, std::min(distance, 0.0), whole.start}
                : RangeS{unsigned(elements.size()) + 1, whole.end, std::max(distance, axis.GetLength())};
      return part = own, found;
    }
    const size_t at = axis.FindElement(alignment, distance);
    size_t first = at, last = at;
    // A gap is its own part range, though it carries the number of the part before. For other
    // elements the ascending part numbers allow a binary search, and a gap at the end of the part
    // is cut off: parts 1, 1, 1 (gap), 2 give the first two elements as part 1.
    if (!elements[at].IsGap()) {
      const unsigned number = elements[at].part;
      first = size_t(std::ranges::lower_bound(elements, number, {}, &AxisC::ElementS::part) - elements.begin());
      last = size_t(std::ranges::upper_bound(elements, number, {}, &AxisC::ElementS::part) - elements.begin()) - 1;
      if (elements[last].IsGap()) --last;
    }
    found.type = elements[at].type;
    own = {unsigned(at) + 1, elements[at].start, elements[at].end, true, true};
    part = {elements[at].part, elements[first].start, elements[last].end, at == first, at == last};
    whole.isFirst = at == 0, whole.isLast = at + 1 == elements.size();
    return found;
  }

  double m_distance;
  std::array<AlignmentS, 2> m_alignments;
  GMP::Point3DC m_from, m_to;
  bool m_hasEnds = false;
};
}

Ptr<Polyline3DInfoI> MakeInfo(const AxisC& axis, double distance, ExtStatusT plan, ExtStatusT height) {
  return MakePtr<InfoC>(axis, distance, plan, height);
}
}
