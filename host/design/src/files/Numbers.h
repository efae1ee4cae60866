#pragma once
#include <charconv>

#include "base/Std.h"

namespace RCL {
inline std::string_view Trim(std::string_view text) {
  const auto from = text.find_first_not_of(" \t\r\n"), to = text.find_last_not_of(" \t\r\n");
  return from == text.npos ? std::string_view() : text.substr(from, to - from + 1);
}
// The whole text as a number in C notation, whatever the language of the device is
template <class T>
bool ReadNumber(std::string_view text, T& value) {
  text = Trim(text);
  if (text.starts_with('+')) text.remove_prefix(1);
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  return error == std::errc() && end == text.data() + text.size();
}
constexpr double FARTHEST = 1e8;  // metres: no place lies farther from the origin of its grid
// A list parted by white space; false when something else stands in it
inline bool ReadNumbers(std::string_view text, std::vector<double>& values) {
  values.clear();
  constexpr auto blanks = " \t\r\n";
  for (size_t at = text.find_first_not_of(blanks); at != text.npos; at = text.find_first_not_of(blanks, at)) {
    const size_t end = std::min(text.find_first_of(blanks, at), text.size());
    double value = 0;
    if (!ReadNumber(text.substr(at, end - at), value) || !std::isfinite(value)) return false;
    values.push_back(value);
    at = end;
  }
  return true;
}
}
