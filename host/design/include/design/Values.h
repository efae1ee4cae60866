#pragma once
#include "base/RefCount.h"
#include "base/Std.h"

namespace RCL {
// A number that may be undefined. What is computed with an undefined one is undefined.
class DoubleC {
 public:
  // undefined; NaN and infinity make it undefined too
  DoubleC() = default;

  DoubleC(double value) { Set(value); }

  // NaN when undefined
  bool IsValid() const { return !std::isnan(m_value); }

  double GetDbl() const { return m_value; }

  void Set(double value) { m_value = std::isfinite(value) ? value : std::numeric_limits<double>::quiet_NaN(); }

  void SetInvalid() { *this = DoubleC(); }

  DoubleC Abs() const { return std::abs(m_value); }

  DoubleC operator-() const { return -m_value; }

  DoubleC& operator+=(const DoubleC& o) { return *this = *this + o; }

  DoubleC& operator-=(const DoubleC& o) { return *this = *this - o; }

  friend DoubleC operator+(const DoubleC& a, const DoubleC& b) { return a.m_value + b.m_value; }

  friend DoubleC operator-(const DoubleC& a, const DoubleC& b) { return a.m_value - b.m_value; }

  friend DoubleC operator*(const DoubleC& a, const DoubleC& b) { return a.m_value * b.m_value; }

  friend DoubleC operator/(const DoubleC& a, const DoubleC& b) {
    return b.m_value == 0 ? DoubleC() : DoubleC(a.m_value / b.m_value);
  }

  // undefined differs from everything, itself too
  friend bool operator==(const DoubleC& a, const DoubleC& b) { return a.m_value == b.m_value; }

  friend std::partial_ordering operator<=>(const DoubleC& a, const DoubleC& b) { return a.m_value <=> b.m_value; }

 private:
  double m_value = std::numeric_limits<double>::quiet_NaN();
};

inline DoubleC Sqrt(const DoubleC& v) { return v < 0.0 ? DoubleC() : DoubleC(std::sqrt(v.GetDbl())); }

inline DoubleC Sin(const DoubleC& v) { return std::sin(v.GetDbl()); }

inline DoubleC Cos(const DoubleC& v) { return std::cos(v.GetDbl()); }

inline DoubleC Tan(const DoubleC& v) { return std::tan(v.GetDbl()); }

enum : int { SCOPE_None = -1 };

// A chainage, and the scope in which it is counted: after an equation the same value can come again.
class ChainageC {
 public:
  ChainageC() = default;

  explicit ChainageC(double value, int scope = SCOPE_None) : m_value(value) { SetScopeId(scope); }

  bool IsValid() const { return m_value.IsValid(); }

  const DoubleC& GetValue() const { return m_value; }
  void SetValue(const DoubleC& value) { m_value = value; }

  // 65535: "none", kept in 16 bits
  int GetScopeId() const { return m_scope; }
  void SetScopeId(int scope) { m_scope = scope == 65535 ? int(SCOPE_None) : scope; }

  void SetInvalid() { *this = ChainageC(); }

  // by value, equal within 1e-6 m; then by scope when both have one
  friend std::partial_ordering operator<=>(const ChainageC& a, const ChainageC& b) {
    const double difference = a.m_value.GetDbl() - b.m_value.GetDbl();
    if (!(std::abs(difference) <= 1e-6)) return difference <=> 0.0;
    return a.m_scope == SCOPE_None || b.m_scope == SCOPE_None ? std::partial_ordering::equivalent
                                                              : std::partial_ordering(a.m_scope <=> b.m_scope);
  }

  friend bool operator==(const ChainageC& a, const ChainageC& b) { return (a <=> b) == 0; }

 private:
  DoubleC m_value;
  int m_scope = SCOPE_None;
};

template <class T>
class CollectionC {  // of counted pointers or values; copying shares the elements
 public:
  // both names are in use
  size_t GetItemCount() const { return m_items.size(); }

  size_t GetCount() const { return m_items.size(); }

  // false and a default T past the end
  bool GetItem(size_t i, T& out) const {
    out = i < m_items.size() ? m_items[i] : T();
    return i < m_items.size();
  }

  void Add(const T& item) { m_items.push_back(item); }

  bool Replace(size_t i, const T& item) { return i < m_items.size() && (m_items[i] = item, true); }

  void RemoveItem(size_t i) {
    if (i < m_items.size()) m_items.erase(m_items.begin() + std::ptrdiff_t(i));
  }

  void Clear() { m_items.clear(); }

 private:
  std::vector<T> m_items;
};

enum AlignmentT { ALN_Horizontal = 0, ALN_Vertical = 1 };

enum ExtStatusT {
  EXT_Invalid = 0,
  EXT_None = 1 /* on the line itself */,
  EXT_Before = 2,
  EXT_InGap = 3,
  EXT_Behind = 4
};

enum MoveKindT { MVK_DistHz = 0 /* distance */, MVK_StaInternal = 1 /* start chainage + distance, no equations */ };

enum ElementTypeT {
  ET_None = 0,
  ET_Straight = 1,
  ET_Circle = 2,
  ET_ClothoidIn = 3,
  ET_ClothoidOut = 4,
  ET_PartClothoidIn = 5,
  ET_PartClothoidOut = 6,
  ET_CubicIn = 7,
  ET_CubicOut = 8,
  ET_PartCubicIn = 9,
  ET_PartCubicOut = 10,
  ET_Multipoint = 11,
  ET_Parabola2 = 12,
  ET_BlossIn = 13,
  ET_BlossOut = 14,
  ET_PartBlossIn = 15,
  ET_PartBlossOut = 16,
  ET_Undefined = 1000 /* "no element" in gaps */,
  ET_Unknown = 1001
};
}
