#pragma once
#include "base/Assert.h"
#include "base/Obs.h"
#include "base/StringC.h"

namespace CPI {
// also what configuration controllers get in UpdateModel, ReadModel
class ArchiveC {
 public:
  virtual ~ArchiveC();
  virtual bool Open();                      // for reading; false when nothing was ever stored
  bool GetVersionNumber(unsigned long* v);  // false when not open
  bool SetVersionNumber(unsigned long v);   // starts a new record for writing; 0 is a version too

  template <class T>
  bool Read(T& value) {
    const ValueT* stored = Peek();
    if (!stored || !std::visit([&](const auto& v) { return Assign(value, v); }, *stored)) return false;
    ++m_next;
    return true;
  }  // bool, every integer type, float, double, StringC, std::string; nothing else compiles

  template <class T>
  bool Write(const T& value) {
    if constexpr (std::is_integral_v<T>) {
      if (std::is_unsigned_v<T> && static_cast<std::uint64_t>(value) > INT64_MAX)
        return Append(static_cast<std::uint64_t>(value));
      return Append(static_cast<std::int64_t>(value));
    } else if constexpr (std::is_same_v<T, float> || std::is_same_v<T, double>) {
      return Append(value);
    } else {
      static_assert(!std::is_floating_point_v<T> && !std::is_enum_v<T> && std::is_constructible_v<StringC, const T&>);
      return Append(StringC(value));
    }
  }  // the same, and wide and narrow literals

  virtual bool Store();  // true when the record is safely on disk
  bool IsAtEnd() const;
  ArchiveC();  // a record of its own, kept nowhere: Open reads again what was written, Store is false

 protected:
  enum PlaceT { Nowhere, ConfigSet, System, Temporary };

  ArchiveC(PlaceT, unsigned appId, unsigned key);

 private:
  friend class RecordsC;
  // unsigned only above the signed ones
  using ValueT = std::variant<std::int64_t, std::uint64_t, float, double, StringC>;

  struct RecordT {
    unsigned long version;
    std::vector<ValueT> values;
  };

  const ValueT* Peek() const;
  bool Append(ValueT);

  template <class T, class S>
  static bool Assign(T& out, const S& stored) {
    if constexpr (std::is_integral_v<T>) {
      if constexpr (std::is_integral_v<S>) {
        using LimitT = std::numeric_limits<T>;
        if (std::cmp_less(stored, static_cast<std::int64_t>(LimitT::min())) ||
            std::cmp_greater(stored, static_cast<std::uint64_t>(LimitT::max())))
          return false;
        out = static_cast<T>(stored);
        return true;
      }
    } else if constexpr (std::is_same_v<T, double> || std::is_same_v<T, float>) {
      if constexpr (std::is_same_v<S, T> || std::is_same_v<S, float>) return out = stored, true;
    } else if constexpr (std::is_same_v<T, StringC>) {
      if constexpr (std::is_same_v<S, StringC>) return out = stored, true;
    } else {
      static_assert(std::is_same_v<T, std::string>);
      if constexpr (std::is_same_v<S, StringC>) return out = stored.ToAscii(), true;
    }
    return false;
  }

  PlaceT m_place = Nowhere;
  unsigned m_appId = 0, m_key = 0;
  std::optional<RecordT> m_record;
  std::size_t m_next = 0;
  bool m_writing = false;
};

class ConfigSetArchiveC : public ArchiveC {
 public:
  ConfigSetArchiveC(unsigned appId, unsigned key);
  static OBS::SubjectC& GetSubject();  // Notify(0, 65534) after another configuration set became current
  static bool SelectSet(const StringC& name);
};

class SystemArchiveC : public ArchiveC {
 public:
  SystemArchiveC(unsigned appId, unsigned key);
};

class TemporaryArchiveC : public ArchiveC {
 public:
  TemporaryArchiveC(unsigned appId, unsigned key);
};
}
