#pragma once
#include "base/Assert.h"

using HRESULT = std::int32_t;  // results of the geometry: 0 success, negative failure

// root of GUI widgets and record accessors; nothing else. ODM::API::BaseC is an alias
namespace API {
class BaseC {
 public:
  virtual ~BaseC();
};
}

namespace UTL {
// base of models, geometry, XML elements, app objects shared by count
class RefCounterC {
 public:
  // returns the new count; a new object has 0, so the first call returns 1 (apps assert it)
  int AddRef() const;
  int Release() const;  // returns the new count; at 0 deletes the object
  int GetRefCount() const;

 protected:
  // a copy starts at 0
  RefCounterC();
  RefCounterC(const RefCounterC&);
  RefCounterC& operator=(const RefCounterC&);  // the count stays
  virtual ~RefCounterC();                      // count above 0: assertion "m_refCount == 0"

 private:
  mutable std::atomic<int> m_refCount = 0;
};

struct NullRefErrorC : std::logic_error {
  using std::logic_error::logic_error;
};

[[noreturn]] void ThrowNullRef();
}

template <class T>
class Ptr {  // THE counted pointer of host and apps
 public:
  T* p;  // public: apps write *(spPoint->Pt3D.p)

  // counts; implicit, so `sp = new X` works
  Ptr() : p(nullptr) {}

  Ptr(std::nullptr_t) : p(nullptr) {}

  Ptr(T* object) : p(object) {
    if (p) p->AddRef();
  }

  ~Ptr() {
    if (p) p->Release();
  }

  Ptr(const Ptr& o) : Ptr(o.p) {}

  Ptr(Ptr&& o) noexcept : p(std::exchange(o.p, nullptr)) {}

  Ptr& operator=(Ptr o) noexcept {
    std::swap(p, o.p);
    return *this;
  }
  // unconstrained, comparing Ptr<Base> with Ptr<Derived> is ambiguous
  template <class U>

  requires std::convertible_to<U*, T*> Ptr(const Ptr<U>& o) : Ptr(static_cast<T*>(o.p)) {}

  T* Get() const { return p; }  // null when empty

  // empty: assertion, then throws UTL::NullRefErrorC
  T& operator*() const { return *operator->(); }

  T* operator->() const {
    if (!p) UTL::ThrowNullRef();
    return p;
  }

  explicit operator bool() const { return p; }

  bool IsNull() const { return !p; }

  void Reset() { *this = Ptr(); }

  bool operator==(const Ptr& o) const { return p == o.p; }

  bool operator==(const T* o) const { return p == o; }
};

template <class T, class... A>
Ptr<T> MakePtr(A&&... args) {
  return Ptr<T>(new T(std::forward<A>(args)...));
}

// dynamic_cast
template <class T, class U>
Ptr<T> PtrCast(const Ptr<U>& o) {
  return Ptr<T>(dynamic_cast<T*>(o.p));
}

// bases under their second names
namespace GMP {
using RefCountC = UTL::RefCounterC;
}

namespace XML {
using RGCRefCntC = UTL::RefCounterC;
}

namespace BSS {
// base of GUI::GModelC and ODM::DbVariantC, so that both name the same types; archives and jobs store the
// numbers
struct ValueTypesS {
  enum ValueTypeT {
    VT_None = 0,
    VT_Char = 1,
    VT_UChar = 2,
    VT_Short = 3,
    VT_UShort = 4,
    VT_Long = 5,
    VT_ULong = 6,
    VT_Float = 7,
    VT_Real = 8,
    VT_WString = 9,
    VT_ASCIIString = 10,
    VT_Boolean = 11,
    VT_TechPointRef = 12,
    VT_FeatureRef = 13,
    VT_ObjectRef = 14
  };
};
}

namespace UTL {
// menu, map, scheduler, task commands
class CommandI {
 public:
  virtual ~CommandI();
  virtual bool Execute() = 0;  // true: done. Called by whoever shows the entry, on the user-interface thread
  virtual bool CanExecute();   // default true; asked each time an entry is offered, so keep it cheap. Not const
};
}
