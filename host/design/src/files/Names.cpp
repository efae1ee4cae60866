#include "files/Names.h"

namespace RCL {
constexpr const wchar_t* SEPARATORS = L" -_.:/$";

int GetSharedStart(const std::string& first, const std::string& last) {
  const std::wstring a = StringC::FromUtf8(first).str(), b = StringC::FromUtf8(last).str();
  size_t shared = 0;
  for (size_t i = 0; i + 1 < std::min(a.size(), b.size()) && a[i] == b[i]; ++i)
    if (wcschr(SEPARATORS, a[i])) shared = i + 1;
  return int(shared);
}

StringC GetCode(const StringC& line) {
  constexpr int longestSide = 4;  // " L12"
  const int blank = line.ReverseFind(L' ');
  return blank > 0 && line.GetLength() - blank <= longestSide ? line.Left(blank) : line;
}

StringC MakeLineName(const StringC& line, const StringC& course, const StringC& brief, int longest,
                     std::set<StringC> codes) {
  constexpr int leastOfCode = 6, leastOfCourse = 4;
  const StringC whole = course.IsEmpty() ? line : line + L" " + course;
  if (whole.GetLength() <= longest) return whole;
  const StringC code = GetCode(line);
  StringC ending = line.Mid(code.GetLength());
  if (!course.IsEmpty()) {
    const int room = longest - std::min(code.GetLength(), leastOfCode) - ending.GetLength() - 1;
    ending += L" " + MakeLineName(brief, {}, {}, room);
  }
  const int least = course.IsEmpty() ? leastOfCourse : leastOfCode;
  codes.insert(code);
  return MakeOwnNames(codes, std::max(least, longest - ending.GetLength())).at(code) + ending;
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
  const int shared = first != last ? GetSharedStart(first->ToUtf8(), last->ToUtf8()) : 0;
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
}
