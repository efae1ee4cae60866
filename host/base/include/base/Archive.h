#pragma once
#include "base/Assert.h"
#include "base/Obs.h"
#include "base/StringC.h"

namespace CPI {
// Values that an app keeps: settings, what was typed last. They are read in the order in which they were written, each
// with its type. An app has as many archives as it uses keys.
//
//   reading: Open, GetVersionNumber, Read...        writing: SetVersionNumber, Write..., Store
class ArchiveC {
 public:
  ArchiveC();  // on its own, kept nowhere: Open reads again what was written, Store is false
  virtual ~ArchiveC();

  // ---- Reading

  virtual bool Open();                      // false: nothing was ever stored
  bool GetVersionNumber(unsigned long* v);  // false: not open
  bool IsAtEnd() const;

  // bool, integers, float, double, StringC, std::string. False: the next value is none of that type, or there is none;
  // `value` stays and the archive stands where it was.
  template <class T>
  bool Read(T& value) {
    const ValueT* stored = Peek();
    if (!stored || !std::visit([&](const auto& v) { return Assign(value, v); }, *stored)) return false;
    ++m_next;
    return true;
  }

  // ---- Writing

  bool SetVersionNumber(unsigned long v);  // begins: what was stored is replaced as a whole. 0 is a version too

  // The same types, and literals.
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
  }

  virtual bool Store();  // true: it is safely on disk

 protected:
  enum PlaceT { Nowhere, ConfigSet, System, Temporary };

  ArchiveC(PlaceT, unsigned appId, unsigned key);

 private:
  friend class RecordsC;
  using ValueT = std::variant<std::int64_t, std::uint64_t /* above the signed ones */, float, double, StringC>;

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

// Settings of the configuration set that the user has chosen.
class ConfigSetArchiveC : public ArchiveC {
 public:
  ConfigSetArchiveC(unsigned appId, unsigned key);
  static bool SelectSet(const StringC& name);
  static OBS::SubjectC& GetSubject();  // Notify(0, 65534) when another set has been chosen
};

// Settings of the controller, the same in all sets.
class SystemArchiveC : public ArchiveC {
 public:
  SystemArchiveC(unsigned appId, unsigned key);
};

// Gone when the program ends.
class TemporaryArchiveC : public ArchiveC {
 public:
  TemporaryArchiveC(unsigned appId, unsigned key);
};
}
