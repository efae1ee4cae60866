#include "files/Names.h"

namespace RCL {
int GetSharedStart(const std::string& first, const std::string& last) {
  const std::wstring a = StringC::FromUtf8(first).str(), b = StringC::FromUtf8(last).str();
  size_t shared = 0;
  for (size_t i = 0; i + 1 < std::min(a.size(), b.size()) && a[i] == b[i]; ++i)
    if (wcschr(L" -_.:/$", a[i])) shared = i + 1;
  return int(shared);
}

StringC MakeLineName(const StringC& code, const StringC& course, const StringC& brief, int longest) {
  constexpr int leastOfCode = 6, leastOfCourse = 4, longestSide = 4;  // " L12"
  const StringC whole = course.IsEmpty() ? code : code + L" " + course;
  if (whole.GetLength() <= longest) return whole;
  const int blank = code.ReverseFind(L' ');
  const int sideAt = blank > 0 && code.GetLength() - blank <= longestSide ? blank : code.GetLength();
  StringC ending = code.Mid(sideAt);
  if (!course.IsEmpty()) {
    const int room = longest - std::min(sideAt, leastOfCode) - ending.GetLength() - 1;
    ending += L" " + MakeLineName(brief, {}, {}, room);
  }
  const int least = course.IsEmpty() ? leastOfCourse : leastOfCode;
  StringC start = code.Left(std::min(sideAt, std::max(least, longest - ending.GetLength())));
  start.TrimRight();
  return start + ending;
}

StringC MakeOwnName(const StringC& name, const std::set<StringC>& all) {
  const StringC start = name.Left(LONGEST_NAME);
  const auto first = all.lower_bound(start);
  auto last = first;
  for (auto next = first; next != all.end() && next->Left(LONGEST_NAME) == start; ++next) last = next;
  const int shared = first != last ? GetSharedStart(first->ToUtf8(), last->ToUtf8()) : 0;
  if (shared == 0 || name.GetLength() <= LONGEST_NAME) return name;
  const StringC own = name.Mid(shared);
  StringC begin = name.Left(std::clamp(LONGEST_NAME - own.GetLength() - 1, 0, shared - 1));
  begin.TrimRight(L" -_.:/$");
  return begin.IsEmpty() ? own : begin + L" " + own;
}

StringC RoadNamesS::MakeRoadName(const StringC& road) const {
  if (road.GetLength() <= LONGEST_NAME || sharedStart == 0) return road;
  const StringC own = road.Mid(sharedStart);
  return MakeLineName(road.Left(sharedStart - 1), own, own, LONGEST_NAME);
}

StringC RoadNamesS::AddRoad(const StringC& name, const StringC& road) const {
  if (roads < 2) return name;
  const StringC whole = name + L" " + road;
  if (whole.GetLength() <= LONGEST_NAME) return whole;
  StringC cut = (name + L" " + road.Mid(sharedStart)).Left(LONGEST_NAME);
  cut.TrimRight();
  return cut;
}
}
