#include "brannlib/survey/points/ABLEx_ItemId.h"

namespace ABLEx {
namespace {
struct AlphabetS {
  wchar_t first, last;
};

const AlphabetS* FindAlphabet(wchar_t c) {
  static constexpr AlphabetS ALL[] = {{L'0', L'9'}, {L'a', L'z'}, {L'A', L'Z'}};
  const auto* found = std::find_if(std::begin(ALL), std::end(ALL), [c](const AlphabetS& alphabet) {
    return c >= alphabet.first && c <= alphabet.last;
  });
  return found == std::end(ALL) ? nullptr : found;
}

std::size_t FindCounter(const std::wstring& id, std::size_t from) {
  std::size_t start = id.size();
  while (start > from && FindAlphabet(id[start - 1])) --start;
  return start;
}
}

StringC ItemIdGeneratorC::GetNextIncreasing(const StringC& last, int maxLength, const StringC& fixed) {
  std::wstring id = last.str();
  const std::wstring& beginning = fixed.str();
  if (id.empty()) return {};
  if (!beginning.empty() && (!id.starts_with(beginning) || id == beginning)) id = beginning + L'0';
  const std::size_t start = FindCounter(id, beginning.size());
  if (start == id.size()) return {};
  std::size_t place = id.size();
  while (place > start && id[place - 1] == FindAlphabet(id[place - 1])->last) {
    --place;
    id[place] = FindAlphabet(id[place])->first;
  }
  if (place > start)
    ++id[place - 1];
  else
    id.insert(start, 1, id[start] == L'0' ? L'1' : id[start]);
  return id.size() <= static_cast<std::size_t>(std::max(0, maxLength)) ? StringC(id) : StringC();
}

StringC ItemIdGeneratorC::GetNextDecreasing(const StringC& last) {
  std::wstring id = last.str();
  const std::size_t start = FindCounter(id, 0);
  std::size_t place = id.size();
  while (place > start && id[place - 1] == FindAlphabet(id[place - 1])->first) {
    --place;
    id[place] = FindAlphabet(id[place])->last;
  }
  if (place > start) {
    --id[place - 1];
  } else {  // all were at their first: only letters have fewer places before them
    if (id.size() < start + 2 || id[start] == L'9' || id[start + 1] == L'9') return {};
    id.erase(start, 1);
  }
  const bool isNumber = start == 0 && std::all_of(id.begin(), id.end(), [](wchar_t c) { return c <= L'9'; });
  if (isNumber) id.erase(0, std::min(id.find_first_not_of(L'0'), id.size() - 1));
  return StringC(id);
}
}
