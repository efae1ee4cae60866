#pragma once
#include "base/Assert.h"

using HRESULT = std::int32_t;  // of the geometry: 0 success, below 0 a failure

namespace API {
// The common root of controls and of record accessors.
class BaseC {
 public:
  virtual ~BaseC();
};
}

namespace UTL {
// Base of objects that several owners share by Ptr<T>. One such base an object.
class RefCounterC {
 public:
  // Both answer the new count. A new object has 0; Release deletes it when it comes back to 0.
  int AddRef() const;
  int Release() const;
  int GetRefCount() const;

 protected:
  RefCounterC();
  virtual ~RefCounterC();  // asserts that nobody owns it any more
  // The count belongs to the object: a copy starts at 0, an assignment leaves it.
  RefCounterC(const RefCounterC&);
  RefCounterC& operator=(const RefCounterC&);

 private:
  mutable std::atomic<int> m_refCount = 0;
};

struct NullRefErrorC : std::logic_error {
  using std::logic_error::logic_error;
};

[[noreturn]] void ThrowNullRef();
}

// Owns an object together with others: the last one deletes it. It takes a plain pointer without a word: "sp = new X".
template <class T>
class Ptr {
 public:
  T* p;  // null when empty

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

  // Without the condition, comparing a pointer to a base with one to a derived class would be ambiguous.
  template <class U>
  requires std::convertible_to<U*, T*> Ptr(const Ptr<U>& o) : Ptr(static_cast<T*>(o.p)) {}

  T* Get() const { return p; }

  // Both throw UTL::NullRefErrorC when it is empty, after an assertion.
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

// Empty when the object is no T.
template <class T, class U>
Ptr<T> PtrCast(const Ptr<U>& o) {
  return Ptr<T>(dynamic_cast<T*>(o.p));
}

// ---- The same base under other names

namespace GMP {
using RefCountC = UTL::RefCounterC;
}

namespace XML {
using RGCRefCntC = UTL::RefCounterC;
}

namespace BSS {
// The kinds of values that models and records hold. Archives and jobs store the numbers.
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
// What an entry of a menu, a map or the tools does. It runs on the user-interface thread.
class CommandI {
 public:
  virtual ~CommandI();
  virtual bool Execute() = 0;  // true: done
  virtual bool CanExecute();   // asked each time the entry is offered, so keep it cheap. Base: true
};
}
