#include <gtest/gtest.h>

#include "base/TestHost.h"
#include "gui/FunctionKeys.h"
#include "gui/Model.h"

using namespace GUI;

namespace {
struct CountedModelC : ModelC {
  explicit CountedModelC(int& alive) : m_alive(alive) { ++m_alive; }
  ~CountedModelC() override { --m_alive; }
  int& m_alive;
};

struct RefusingC : ModelHandlerC {
  bool SetModel(ModelC* model) override { return dynamic_cast<GModelC*>(model) && ModelHandlerC::SetModel(model); }
};
}

TEST(Model, HandlerOwnsWhatItAcceptsAndFreesTheRest) {
  BSS::TestHostC host;
  int alive = 0;
  {
    ModelHandlerC handler;
    EXPECT_TRUE(handler.SetModel(new CountedModelC(alive)));
    EXPECT_EQ(handler.GetModel()->GetRefCount(), 1);
    EXPECT_TRUE(handler.SetModel(new CountedModelC(alive)));
    EXPECT_EQ(alive, 1);
  }
  EXPECT_EQ(alive, 0);
}

TEST(Model, NotificationsNest) {
  BSS::TestHostC host;
  Ptr<ModelC> model(new ModelC);
  int events = 0;
  OBS::ObserverC observer([&events](int event, int) { events += event; });
  observer.Attach(model->GetSubject());
  model->EnableNotification(false);
  model->EnableNotification(false);
  model->EnableNotification(true);
  model->Notify(1);
  EXPECT_EQ(events, 0);
  model->EnableNotification(true);
  model->Notify(5);
  EXPECT_EQ(events, 5);
}

TEST(Model, ItemsConvertNumbersWithinTheirRange) {
  BSS::TestHostC host;
  Ptr<GModelC> model(new GModelC);
  EXPECT_TRUE(model->AddItem(1, GModelC::VT_Short));
  EXPECT_FALSE(model->AddItem(1, GModelC::VT_Real));
  model->AddItem(2, GModelC::VT_Real);
  model->AddItem(3, GModelC::VT_WString);
  model->AddItem(4, GModelC::VT_Boolean);
  int whole = 7;
  EXPECT_FALSE(model->GetItemVal(1, whole));  // empty is not 0
  EXPECT_EQ(whole, 7);
  int changes = 0;
  OBS::ObserverC observer([&changes](int item, int) { changes += item; });
  observer.Attach(model->GetItemSubject(1));
  EXPECT_TRUE(model->SetItemVal(1, 0));
  EXPECT_TRUE(model->SetItemVal(1, 0));
  EXPECT_EQ(changes, 1);
  EXPECT_FALSE(model->SetItemVal(1, 40000));
  EXPECT_FALSE(model->SetItemVal(1, L"12"));
  EXPECT_TRUE(model->SetItemVal(1, -5));
  unsigned char narrow = 3;
  EXPECT_FALSE(model->GetItemVal(1, narrow));
  EXPECT_TRUE(model->SetItemVal(2, 12));
  double real = 0;
  EXPECT_TRUE(model->GetItemVal(2, real));
  EXPECT_EQ(real, 12.0);
  EXPECT_TRUE(model->SetItemVal(3, L""));
  EXPECT_FALSE(model->IsItemEmpty(3));
  EXPECT_TRUE(model->SetItemVal(4, 1));
  EXPECT_FALSE(model->SetItemVal(4, 2));
  EXPECT_TRUE(model->SetItemEmpty(2));
  EXPECT_TRUE(model->IsItemEmpty(2));
}

TEST(FunctionKeys, DefinitionGoesWithItsOwner) {
  BSS::TestHostC host;
  FunctionKeyEventI page, other;
  {
    FunctionKeyI line;
    page.SetFunctionKey(FK4, L"List", &line);
    page.SetFunctionKey(FK5, L"Turn", &line);
    other.SetFunctionKey(FK4, L"List", &line);
    page.RemoveFunctionKey(FK5);
  }
  EXPECT_FALSE(page.HasFunctionKey(FK4));
  EXPECT_FALSE(other.HasFunctionKey(FK4));
}
