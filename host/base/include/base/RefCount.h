#pragma once
#include "base/Assert.h"

using HRESULT = std::int32_t;                                   // results of the geometry: 0 success, negative failure
namespace API { class BaseC { public: virtual ~BaseC(); }; }    // root of GUI widgets and record accessors; nothing else. ODM::API::BaseC is an alias

namespace UTL {
class RefCounterC {                       // base of models, geometry, XML elements, app objects shared by count
 public:
  int AddRef() const;                     // returns the new count; a new object has 0, so the first call returns 1 (apps assert it)
  int Release() const;                    // returns the new count; at 0 deletes the object
  int GetRefCount() const;
 protected:
  RefCounterC();  RefCounterC(const RefCounterC&);   // a copy starts at 0
  RefCounterC& operator=(const RefCounterC&);        // the count stays
  virtual ~RefCounterC();                 // count above 0: assertion "m_refCount == 0"
};
}
template<class T> class Ptr {             // THE counted pointer of host and apps
 public:
  T* p;                                                              // public: apps write *(spPoint->Pt3D.p)
  Ptr() { VIREO_TODO(); }  Ptr(std::nullptr_t) { VIREO_TODO(); }  Ptr(T*) { VIREO_TODO(); }  ~Ptr() { VIREO_TODO(); }                    // counts; implicit, so `sp = new X` works
  Ptr(const Ptr&) { VIREO_TODO(); }  Ptr(Ptr&&) noexcept { VIREO_TODO(); }  Ptr& operator=(Ptr) noexcept { VIREO_TODO(); }
  template<class U> requires std::convertible_to<U*, T*> Ptr(const Ptr<U>&) { VIREO_TODO(); }   // unconstrained, comparing Ptr<Base> with Ptr<Derived> is ambiguous
  T* Get() const { VIREO_TODO(); }  T& operator*() const { VIREO_TODO(); }  T* operator->() const { VIREO_TODO(); }     // empty: assertion, then throws UTL::NullRefErrorC
  explicit operator bool() const { VIREO_TODO(); }  bool IsNull() const { VIREO_TODO(); }  void Reset() { VIREO_TODO(); }
  bool operator==(const Ptr&) const { VIREO_TODO(); }  bool operator==(const T*) const { VIREO_TODO(); }
};
template<class T, class... A> Ptr<T> MakePtr(A&&...) { VIREO_TODO(); }
template<class T, class U> Ptr<T> PtrCast(const Ptr<U>&) { VIREO_TODO(); }            // dynamic_cast
namespace GMP { using RefCountC = UTL::RefCounterC; }  namespace XML { using RGCRefCntC = UTL::RefCounterC; }   // bases under their second names

namespace BSS {
struct ValueTypesS {                 // base of GUI::GModelC and ODM::DbVariantC, so that both name the same types; archives and jobs store the numbers
  enum ValueTypeT { VT_None=0, VT_Char=1, VT_UChar=2, VT_Short=3, VT_UShort=4, VT_Long=5, VT_ULong=6, VT_Float=7, VT_Real=8,
                    VT_WString=9, VT_ASCIIString=10, VT_Boolean=11, VT_TechPointRef=12, VT_FeatureRef=13, VT_ObjectRef=14 };
};
}

namespace UTL {
class CommandI {                     // menu, map, scheduler, task commands
 public: virtual ~CommandI();
  virtual bool Execute() = 0;             // true: done. Called by whoever shows the entry, on the user-interface thread
  virtual bool CanExecute();              // default true; asked each time an entry is offered, so keep it cheap. Not const
};
}
