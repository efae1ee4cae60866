#include "files/Names.h"

namespace RCL {
constexpr const wchar_t* SEPARATORS = L" -_.:/$";
constexpr int LEAST_OF_ROAD = 3;  // a blank and two letters, else only a number tells the left edges from the right

// The courses "Main road-Top" and "Main road-Base" differ behind the "-".
static int GetSharedStart(const StringC& first, const StringC& last) {
  const std::wstring &a = first.str(), &b = last.str();
  size_t shared = 0;
  for (size_t i = 0; i + 1 < std::min(a.size(), b.size()) && a[i] == b[i]; ++i)
    if (wcschr(SEPARATORS, a[i])) shared = i + 1;
  return int(shared);
}

static StringC MakeOwnName(const StringC& name, const std::set<StringC>& all, int longest) {
  const auto cut = [longest](const StringC& text) {
    StringC brief = text.Left(longest);
    if (brief != text) brief.TrimRight();
    return brief;
  };
  const StringC start = name.Left(longest);
  const auto first = all.lower_bound(start);
  auto last = first;
  for (auto next = first; next != all.end() && next->Left(longest) == start; ++next) last = next;
  const int shared = first != last ? GetSharedStart(*first, *last) : 0;
  if (shared == 0 || name.GetLength() <= longest) return cut(name);
  const StringC own = name.Mid(shared);
  StringC begin = name.Left(std::clamp(longest - own.GetLength() - 1, 0, shared - 1));
  begin.TrimRight(SEPARATORS);
  return begin.IsEmpty() ? cut(own) : begin + L" " + own;
}

std::map<StringC, StringC> MakeOwnNames(const std::set<StringC>& all, int longest) {
  std::map<StringC, StringC> names;
  std::map<StringC, int> counts;
  for (const StringC& name : all) ++counts[names[name] = MakeOwnName(name, all, longest)];
  for (auto& [name, own] : names) {  // "Main_road_kerb_left_top" and its right one would be "Main_road_ke top"
    if (counts[own] == 1 || name.GetLength() <= longest) continue;
    const StringC ending = name.Mid(name.FindOneOf(SEPARATORS, name.GetLength() - longest - 1) + 1);
    if (!ending.IsEmpty() && ending.GetLength() <= longest) own = ending;
  }
  return names;
}

// Without its side: "Kerb" of "Kerb R2"
static StringC GetCode(const StringC& line) {
  constexpr int longestSide = 4;  // " L12"
  const int blank = line.ReverseFind(L' ');
  return blank > 0 && line.GetLength() - blank <= longestSide ? line.Left(blank) : line;
}

// The code gets shorter, not the side, and stays apart from the codes beside it
static StringC Shorten(const StringC& line, int longest, std::set<StringC> codes = {}, int leastOfCode = 4) {
  if (line.GetLength() <= longest) return line;
  const StringC code = GetCode(line), side = line.Mid(code.GetLength());
  codes.insert(code);
  return MakeOwnNames(codes, std::max(leastOfCode, longest - side.GetLength())).at(code) + side;
}

// Brief: the course where it has no room
static StringC AddCourse(const StringC& line, const StringC& course, const StringC& brief, int longest,
                         const std::set<StringC>& codes = {}) {
  constexpr int leastOfCode = 6;
  const StringC whole = line + L" " + course;
  if (whole.GetLength() <= longest) return whole;
  const int code = GetCode(line).GetLength(), side = line.GetLength() - code;
  const StringC ending = L" " + Shorten(brief, longest - std::min(code, leastOfCode) - side - 1);
  return Shorten(line, longest - ending.GetLength(), codes, leastOfCode) + ending;
}

StringC MakeAxisName(const StringC& axis, const StringC& profile) {
  return AddCourse(axis, profile, profile, LONGEST_NAME).Left(LONGEST_NAME);
}

std::map<StringC, StringC> MakeLayerNames(const std::set<StringC>& layers) {
  const auto getTail = [](const StringC& layer) { return layer.Mid(layer.ReverseFind(L'$') + 1); };
  std::map<StringC, int> tails;
  for (const StringC& layer : layers) ++tails[getTail(layer)];
  std::map<StringC, StringC> names;
  std::set<StringC> all;
  for (const StringC& layer : layers) {  // "Site plan$0$Kerb": of a drawing that was put into this one
    const bool isTail = layer.GetLength() > LONGEST_NAME && tails[getTail(layer)] == 1;
    all.insert(names[layer] = isTail ? getTail(layer) : layer);
  }
  const auto own = MakeOwnNames(all);
  for (auto& [layer, name] : names) name = own.at(name);
  return names;
}

StringC RoadNamesS::MakeRoadName(const StringC& road, int longest) const {
  auto& names = m_names[longest];
  if (names.empty()) names = MakeOwnNames(all, longest);
  return names[road];
}

StringC RoadNamesS::AddRoad(const StringC& name, const StringC& road) const {
  if (roads < 2) return name;
  return name + L" " + MakeRoadName(road, std::max(1, LONGEST_NAME - name.GetLength() - 1));
}

CourseNamesC::CourseNamesC(const RoadNamesS& roads, const StringC& road, const LinesT& lines)
    : m_roads(roads), m_road(road), m_longest(roads.roads > 1 ? LONGEST_NAME - LEAST_OF_ROAD : LONGEST_NAME) {
  for (const auto& [course, names] : lines) {
    auto& codes = m_codes[course];
    for (const StringC& name : names) codes.insert(GetCode(name));
  }
  if (m_codes.size() > 1) m_shared = GetSharedStart(m_codes.begin()->first, m_codes.rbegin()->first);
}

StringC CourseNamesC::GetLayer(const StringC& course) const {
  const auto shorten = [&](int longest) {
    return course.GetLength() > longest ? Shorten(course.Mid(m_shared), longest) : course;
  };
  const StringC name = shorten(LONGEST_NAME);
  const bool namesRoad = name.Find(m_roads.MakeRoadName(m_road)) >= 0;
  return namesRoad ? name : m_roads.AddRoad(shorten(m_longest), m_road);
}

StringC CourseNamesC::GetLine(const StringC& course, const StringC& line, int stretch) const {
  const StringC number = stretch > 1 ? StringC::Formatted(L"-%d", stretch) : L"";
  const int longest = m_longest - number.GetLength();
  const auto& codes = m_codes.at(course);
  // Those of two courses lie above each other: no map tells which is which
  const StringC name =
      m_codes.size() > 1 ? AddCourse(line, course, GetBrief(course), longest, codes) : Shorten(line, longest, codes);
  return m_roads.AddRoad(name + number, m_road);
}

// Where courses begin alike, a letter stands for that: "A.base" and "A.binder", also of "Asphaltbinderschicht"
StringC CourseNamesC::GetBrief(const StringC& course) const {
  constexpr int leastAlike = 4;
  int own = m_shared;
  for (const auto& [other, codes] : m_codes) {
    if (other == course) continue;
    const int word = GetSharedStart(other, course);
    const auto [mine, its] = std::ranges::mismatch(course.str(), other.str());
    const int alike = int(mine - course.str().begin());
    const bool isPart = mine == course.str().end() || its == other.str().end();
    own = std::max(own, !isPart && alike >= word + leastAlike ? alike : word);
  }
  return own == m_shared ? course.Mid(m_shared) : course.Mid(m_shared, 1) + L"." + course.Mid(own);
}
}
