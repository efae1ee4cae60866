#pragma once
#include "base/StringC.h"

namespace IFC {
struct ValueS {
  enum KindT {
    None,
    Number,
    Text,
    Enum,
    Ref,
    List,
    Typed
  } kind = None;  // Typed: `text` names the type, the value is the first item
  double number = 0;
  uint32_t ref = 0;
  std::string text;
  std::vector<ValueS> items;
  const ValueS& operator[](size_t i) const&;  // no value past the end
  ValueS operator[](size_t i) &&;             // of a passing object: lives on by itself, in a loop too
  bool IsTrue() const { return kind == Enum && text == "T"; }
};
struct EntityS {
  uint32_t id = 0;
  std::string type;  // capitals
  std::vector<ValueS> values;
  const ValueS& operator[](size_t i) const&;
  ValueS operator[](size_t i) &&;
  explicit operator bool() const { return id != 0; }
};

class StepC {  // a file of numbered entities; each is taken apart when it is asked for
 public:
  // False: damaged or cut off, or `report` has answered false to how much is read
  bool Read(const std::filesystem::path&, std::string& reason, const std::function<bool(double part)>& report = {});
  EntityS Get(uint32_t id) const;  // empty for an unknown number
  EntityS Get(const ValueS& ref) const { return Get(ref.kind == ValueS::Ref ? ref.ref : 0); }
  const std::vector<uint32_t>& GetAll() const { return m_order; }  // in the order of the file
  const std::vector<uint32_t>& GetAll(const std::string& type) const;
  std::string_view GetType(uint32_t id) const;

 private:
  struct RecordS {
    std::string_view type, values;
  };
  std::string m_text;
  std::unordered_map<uint32_t, RecordS> m_records;
  std::vector<uint32_t> m_order;
  std::map<std::string, std::vector<uint32_t>, std::less<>> m_types;
};
StringC DecodeText(const std::string&);
}
