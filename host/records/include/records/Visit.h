#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace SDI {
// All fields of a value as text, "ord1=2010 ord2=...": equal texts mean equal values. For tests and logs.
template <class T>
std::string Describe(const T& value) {
  std::ostringstream out;
  out.precision(17);
  auto write = [&](const char* name, const auto& field) {
    out << (out.tellp() > 0 ? " " : "") << name << '=';
    if constexpr (std::is_same_v<std::decay_t<decltype(field)>, StringC>)
      out << field.ToUtf8();
    else
      out << field;
  };
  const_cast<T&>(value).Visit(write);  // the visitor only reads
  return out.str();
}
}
