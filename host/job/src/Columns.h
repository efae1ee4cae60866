#pragma once
#include "Sqlite.h"

namespace ODM {
// What a record class names its stored fields to. A writer hands each field on, a reader fills it.
class ColumnsC {
 public:
  virtual ~ColumnsC() = default;
  template <std::integral T>
  void operator()(const char* name, T& field) {
    int64_t v = int64_t(field);
    Integer(name, v);
    field = T(v);
  }
  void operator()(const char* name, double& field) { Real(name, field); }
  void operator()(const char* name, float& field) {
    double v = field;
    Real(name, v);
    field = float(v);
  }
  void operator()(const char* name, StringC& field) { Text(name, field); }
  void operator()(const char* name, std::string& field) { Narrow(name, field); }
  void operator()(const char* name, std::vector<std::byte>& field) { Bytes(name, field); }
  void operator()(const std::string& prefix, DbVariantC&);  // five columns

  // a record that this one only points to, 0 for none; and one that it belongs to and goes with
  virtual void Link(const char* name, uint32_t& id) { (*this)(name, id); }
  virtual void Owner(const char* name, uint32_t& id) { Link(name, id); }

 protected:
  virtual void Integer(const char*, int64_t&) = 0;
  virtual void Real(const char*, double&) = 0;
  virtual void Text(const char*, StringC&) = 0;
  virtual void Narrow(const char*, std::string&) = 0;
  virtual void Bytes(const char*, std::vector<std::byte>&) = 0;
};

// A link to another record: its reader and its writer
#define VIREO_LINK(CLASS, NAME, TARGET, FIELD)                          \
  RefC<TARGET> CLASS::Get##NAME() const { return Link<TARGET>(FIELD); } \
  void CLASS::Set##NAME(const RefC<TARGET>& record) { SetLink(FIELD, record); }

template <class T>
std::vector<std::byte> PackNumbers(const std::vector<T>& numbers) {
  const auto* from = reinterpret_cast<const std::byte*>(numbers.data());
  return {from, from + numbers.size() * sizeof(T)};
}
template <class T>
std::vector<T> UnpackNumbers(const std::vector<std::byte>& bytes) {
  std::vector<T> numbers(bytes.size() / sizeof(T));
  if (!numbers.empty()) std::memcpy(numbers.data(), bytes.data(), numbers.size() * sizeof(T));
  return numbers;
}

std::vector<std::byte> ToBytes(const std::function<void(ColumnsC&)>& visit);  // for values without a table
void FromBytes(std::span<const std::byte>,
               const std::function<void(ColumnsC&)>& visit);  // what is missing at the end stays as it is
}
