#include "base/RefCount.h"

namespace API {
BaseC::~BaseC() = default;
}

namespace UTL {
RefCounterC::RefCounterC() = default;
RefCounterC::RefCounterC(const RefCounterC&) {}
RefCounterC& RefCounterC::operator=(const RefCounterC&) { return *this; }

RefCounterC::~RefCounterC() {
  try {
    QTN_ASSERT(m_refCount == 0);
  } catch (const std::logic_error&) {  // the policy that throws cannot leave a destructor
  }
}

int RefCounterC::AddRef() const { return ++m_refCount; }

int RefCounterC::Release() const {
  const int left = --m_refCount;
  if (left == 0) delete this;
  return left;
}

int RefCounterC::GetRefCount() const { return m_refCount; }

void ThrowNullRef() {
  QTN_REPORT("p != nullptr");
  throw NullRefErrorC("an empty Ptr was used");
}

CommandI::~CommandI() = default;
bool CommandI::CanExecute() { return true; }
}
