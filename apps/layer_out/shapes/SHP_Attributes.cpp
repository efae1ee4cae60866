#include "shapes/SHP_Attributes.h"

#include <charconv>

namespace SHP {
namespace {
constexpr size_t LONGEST_NUMBER = 20, LONGEST_TEXT = 254;
constexpr int DECIMALS = 4;

constexpr char BLANKS[] = " \t\r\n\v\f";
}

std::string CutText(const std::string& utf8, size_t bytes) {
  if (utf8.size() <= bytes) return utf8;
  while (bytes > 0 && (utf8[bytes] & 0xC0) == 0x80) --bytes;
  return utf8.substr(0, bytes);
}

bool IsSameName(const std::string& a, const std::string& b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](unsigned char x, unsigned char y) {
    return x == y || (x < 0x80 && y < 0x80 && std::tolower(x) == std::tolower(y));
  });
}

std::string AttributesC::MakeUniqueName(const std::string& wanted) const {
  const auto isTaken = [this](const std::string& name) {
    return std::any_of(m_items.begin(), m_items.end(), [&](const ItemT& item) { return IsSameName(item.name, name); });
  };
  std::string name = wanted;
  for (int i = 1; isTaken(name); ++i) {
    if (i == 100) return "_Field_" + std::to_string(m_items.size());
    name = CutText(wanted, i < 10 ? 8 : 7) + '_' + std::to_string(i);
  }
  return name;
}

void AttributesC::AddField(const std::string& name, TypeT type) {
  if (m_items.empty()) m_items.reserve(16);  // as many as most objects have
  m_items.push_back({MakeUniqueName(name), type, {}});
}
void AttributesC::AddString(const std::string& name, const std::string& utf8) {
  AddField(name, AT_Text);
  m_items.back().text = CutText(utf8, LONGEST_TEXT);
}
void AttributesC::AddInteger(const std::string& name, long value) {
  AddField(name, AT_Integer);
  m_items.back().text = std::to_string(value);
}
void AttributesC::AddDouble(const std::string& name, double value) {
  AddField(name, AT_Double);
  char text[LONGEST_NUMBER];
  const auto [end, error] = std::to_chars(text, std::end(text), value, std::chars_format::fixed, DECIMALS);
  if (std::isfinite(value) && error == std::errc()) m_items.back().text.assign(text, end);
}

void AttributesC::Parse(const std::string& text, const std::string& delimiters, const std::string& separator) {
  for (size_t from = 0; from < text.size();) {
    const size_t to = std::min(text.find_first_of(delimiters, from), text.size());
    const std::string pair = text.substr(from, to - from);
    from = to + 1;
    const size_t name = pair.find_first_not_of(BLANKS), nameEnd = pair.find('=', std::min(name, pair.size()));
    if (nameEnd == std::string::npos || nameEnd == name || pair.compare(nameEnd, separator.size(), separator) != 0)
      continue;
    std::string value = pair.substr(nameEnd + separator.size());
    value = value.substr(0, value.find(';'));
    value.erase(value.find_last_not_of(BLANKS) + 1);
    value.erase(0, value.find_first_not_of(BLANKS));
    if (!value.empty()) AddString(pair.substr(name, nameEnd - name), value);
  }
}

void AttributesC::Merge(const AttributesC& other) {
  for (const ItemT& item : other.m_items) {
    if (item.name.size() < 2 || item.name[0] != '_') continue;
    const std::string name = CutText(item.name.substr(2), LONGEST_NAME);
    if (item.name[1] == 'D') AddDouble(name, std::strtod(item.text.c_str(), nullptr));
    if (item.name[1] == 'I') AddInteger(name, std::strtol(item.text.c_str(), nullptr, 10));
    if (item.name[1] == 'S') AddString(name, item.text);
  }
}

void AttributesC::ParseAndMerge(const std::string& text, const std::string& delimiters, const std::string& separator) {
  AttributesC parsed;
  parsed.Parse(text, delimiters, separator);
  Merge(parsed);
}
}
