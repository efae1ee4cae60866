#pragma once
#include "base/Std.h"
#include "base/RefCount.h"

namespace RCL {
class DoubleC {                                  // a double that may be undefined; passed by value and by const&
 public:
  DoubleC();  DoubleC(double);                   // undefined; NaN and infinity make it undefined too
  bool IsValid() const;  double GetDbl() const;  // NaN when undefined
  void Set(double);  void SetInvalid();
  DoubleC Abs() const;                           // + - * / with DoubleC and double, unary -, += -=; free Sqrt, Sin, Cos, Tan, Atan
};
enum : int { SCOPE_None = -1 };
class ChainageC {                                // a station value and the scope it is counted in
 public:
  ChainageC();  explicit ChainageC(double value, int scope = SCOPE_None);
  bool IsValid() const;  const DoubleC& GetValue() const;  void SetValue(const DoubleC&);
  int  GetScopeId() const;  void SetScopeId(int);  void SetInvalid();
};
template<class T> class CollectionC {            // of counted pointers or values; header only
 public:
  size_t GetItemCount() const { VIREO_TODO(); }  size_t GetCount() const { VIREO_TODO(); }                  // both names are in use
  bool   GetItem(size_t i, T& out) const { VIREO_TODO(); }        // false and a default T past the end
  void   Add(const T&) { VIREO_TODO(); }  bool Replace(size_t i, const T&) { VIREO_TODO(); }  void RemoveItem(size_t i) { VIREO_TODO(); }  void Clear() { VIREO_TODO(); }
};                                               // copying shares the elements
}

namespace RCL {
enum AlignmentT { ALN_Horizontal = 0, ALN_Vertical = 1 };
enum ExtStatusT { EXT_Invalid = 0, EXT_None = 1 /* on the line itself */, EXT_Before = 2, EXT_InGap = 3, EXT_Behind = 4 };
enum MoveKindT  { MVK_DistHz = 0 /* distance */, MVK_StaInternal = 1 /* start chainage + distance, no equations */ };
enum ElementTypeT { ET_None=0, ET_Straight=1, ET_Circle=2, ET_ClothoidIn=3, ET_ClothoidOut=4, ET_PartClothoidIn=5, ET_PartClothoidOut=6,
  ET_CubicIn=7, ET_CubicOut=8, ET_PartCubicIn=9, ET_PartCubicOut=10, ET_Multipoint=11, ET_Parabola2=12,
  ET_BlossIn=13, ET_BlossOut=14, ET_PartBlossIn=15, ET_PartBlossOut=16, ET_Undefined=1000 /* "no element" in gaps */, ET_Unknown=1001 };
}
