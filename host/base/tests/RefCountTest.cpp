#include "base/RefCount.h"

#include <gtest/gtest.h>

namespace {
struct ShapeC : UTL::RefCounterC {
  explicit ShapeC(int& alive) : m_alive(alive) { ++alive; }
  ShapeC(const ShapeC& o) : RefCounterC(o), m_alive(o.m_alive) { ++m_alive; }
  ~ShapeC() override { --m_alive; }
  int& m_alive;
};
struct ArcC : ShapeC {
  using ShapeC::ShapeC;
};
struct LineC : ShapeC {
  using ShapeC::ShapeC;
};
}

TEST(Ptr, CountsAndConverts) {
  int alive = 0;
  {
    Ptr<ShapeC> shape = MakePtr<ArcC>(alive);
    Ptr<ArcC> arc = PtrCast<ArcC>(shape);
    EXPECT_TRUE(arc == shape && shape == arc.Get() && arc && !PtrCast<LineC>(shape));
    EXPECT_EQ(shape->GetRefCount(), 2);
    Ptr<ArcC> copy = new ArcC(*arc);
    EXPECT_EQ(copy->GetRefCount(), 1);
    Ptr<ShapeC> moved = std::move(shape);
    EXPECT_TRUE(shape.IsNull() && shape == nullptr);
    EXPECT_THROW(shape->GetRefCount(), UTL::NullRefErrorC);
    EXPECT_TRUE(QTN::AssertLogC::Take("p != nullptr"));
    moved = *&moved;
    arc.Reset();
    EXPECT_EQ(alive, 2);
  }
  EXPECT_EQ(alive, 0);
}

TEST(RefCounterC, DestroyedWhileCounted) {
  int alive = 0;
  {
    ShapeC onStack(alive);
    EXPECT_EQ(onStack.AddRef(), 1);
  }
  EXPECT_TRUE(QTN::AssertLogC::Take("m_refCount == 0"));
}
