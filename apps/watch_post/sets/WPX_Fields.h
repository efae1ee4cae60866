#pragma once
#include "job/Application.h"

namespace WPX {
// The fields of one record. One list of them serves both ways: writing it stores the values, reading it replaces those
// that the record has.
class FieldsC {
 public:
  using TypeT = ODM::DbVariantC::ValueTypeT;

  FieldsC(ODM::DbGenericResultAccessorC& record, bool writes) : m_record(record), m_writes(writes) {}

  bool IsWriting() const { return m_writes; }
  ODM::DbGenericResultAccessorC& GetRecord() { return m_record; }

  template <class T>
  requires std::is_arithmetic_v<T>
  void operator()(const char* key, TypeT type, T& value, int unit = ODM::DbVariantC::U_None) {
    if (m_writes) {
      if constexpr (std::is_floating_point_v<T>)
        if (std::isnan(value)) return Remove(key);
      m_record.StoreValue(key, {type, value, unit});
    } else if (ODM::DbVariantC stored; m_record.ReadValue(key, stored)) {
      value = static_cast<T>(stored.GetReal());
    }
  }
  void operator()(const char* key, bool& value) {
    if (m_writes)
      m_record.StoreValue(key, ODM::DbVariantC(value));
    else if (ODM::DbVariantC stored; m_record.ReadValue(key, stored))
      value = stored.GetBoolean();
  }
  void operator()(const char* key, StringC& value) {
    if (m_writes)
      m_record.SetText(key, value);
    else if (ODM::DbVariantC stored; m_record.ReadValue(key, stored))
      value = stored.GetString();
  }

 private:
  void Remove(const char* key) { m_record.GetResult()->RemoveField(key); }
  ODM::DbGenericResultAccessorC& m_record;
  const bool m_writes;
};

class NamedRecordC : public ODM::DbGenericResultAccessorC {
 public:
  explicit NamedRecordC(const char* name) : m_name(name) {}
  const char* GetAccessorName() const override { return m_name; }
  void InitDefaults() override { GetResult()->SetTypeName(m_name); }  // those of an application have none else

 private:
  const char* m_name;
};
}
