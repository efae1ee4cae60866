#include "inventory/rules/ATY_Codelist.h"

namespace ATY {
namespace {
template <class T>
const T* FindByName(const std::vector<T>& all, const StringC& name) {
  const auto found = std::ranges::find(all, name, &T::name);
  return found == all.end() ? nullptr : &*found;
}
}

StringC JoinNames(const std::vector<StringC>& names, const wchar_t* separator) {
  StringC text;
  for (const StringC& name : names) text += (&name == &names.front() ? L"" : separator) + name;
  return text;
}

const AttributeC* CodeC::FindAttribute(const StringC& wanted) const { return FindByName(attributes, wanted); }
const CodeC* CodelistC::FindCode(const StringC& wanted) const { return FindByName(codes, wanted); }

std::vector<StringC> CodeFilterS::GetNames() const {
  if (multiple) return codes;
  return code.IsEmpty() ? std::vector<StringC>() : std::vector{code};
}
bool CodeFilterS::Passes(const StringC& tested) const {
  const auto names = GetNames();
  return names.empty() || std::ranges::count(names, tested) > 0;
}

bool CodeFilterS::Read(CPI::ArchiveC& archive) {
  CodeFilterS stored;
  int count = 0;
  if (!archive.Read(stored.multiple) || !archive.Read(stored.code) || !archive.Read(count) || count < 0 ||
      size_t(count) > MAX_CODES)
    return false;
  stored.codes.resize(size_t(count));
  for (StringC& one : stored.codes)
    if (!archive.Read(one)) return false;
  *this = std::move(stored);
  return true;
}
void CodeFilterS::Write(CPI::ArchiveC& archive) const {
  archive.Write(multiple);
  archive.Write(code);
  archive.Write(int(codes.size()));
  for (const StringC& one : codes) archive.Write(one);
}
}
