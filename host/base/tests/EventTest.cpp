#include <gtest/gtest.h>

#include <thread>

#include "base/Clock.h"
#include "base/TestHost.h"

namespace {
using OBS::ObserverC;
using OBS::SubjectC;

class EventTest : public ::testing::Test {
 protected:
  BSS::TestHostC host;
  BSS::EventQueueC& queue = BSS::EventQueueC::Ui();
  BSS::ClockC& clock = BSS::ClockC::Instance();
  std::vector<int> seen;
};

class PageC {
 public:
  int sum = 0;
  SubjectC subject;

 private:
  void OnEvent(int event, int value) { sum += event * value; }
  void OnMessage(int, int, const BSS::TSK::MsgPtr& message) {
    sum += static_cast<int>(dynamic_cast<std::string&>(*message).size());
  }
  ObserverC m_event{this, &PageC::OnEvent}, m_message{this, &PageC::OnMessage};

 public:
  PageC() { m_event.Attach(subject); }
  void Messages() { m_event.Detach(subject), m_message.Attach(subject); }
};
}

TEST_F(EventTest, NotifiesMembersAndCallables) {
  PageC page;
  page.subject.Notify(2, 3);
  page.Messages();
  page.subject.Notify(0, 0, BSS::TSK::MakeMsg<std::string>("four"));
  EXPECT_EQ(page.sum, 10);
  ObserverC bound(std::bind([&](int value) { seen.push_back(value); }, std::placeholders::_2));
  SubjectC a, b;
  EXPECT_TRUE(bound.Attach(a) && bound.Attach(a) && bound.Attach(&b) && !bound.Attach(nullptr));
  a.Notify(0, 1), b.Notify(0, 2);
  bound.Enable(false);
  a.Notify(0, 3);
  bound.Enable(true);
  bound.Detach(a);
  a.Notify(0, 4), b.Notify(0, 5);
  EXPECT_EQ(seen, (std::vector{1, 2, 5}));
  EXPECT_FALSE(a.HasObservers());
}

TEST_F(EventTest, ObserversComeAndGoWhileTheyAreCalled) {
  auto subject = std::make_unique<SubjectC>();
  std::unique_ptr<ObserverC> first, second, late;
  late = std::make_unique<ObserverC>([&](int, int) { seen.push_back(3); });
  first = std::make_unique<ObserverC>([&, keep = std::string(40, 'x')](int event, int) {
    seen.push_back(1);
    late->Attach(*subject);
    second.reset();
    if (event == 2) subject.reset();
    first.reset();
    EXPECT_EQ(keep.size(), 40u);  // what the running handler holds stays
  });
  second = std::make_unique<ObserverC>([&](int, int) { seen.push_back(2); });
  first->Attach(*subject), second->Attach(*subject);
  subject->Notify(1);
  subject->Notify(1);
  EXPECT_EQ(seen, (std::vector{1, 3}));

  first = std::make_unique<ObserverC>([&](int, int) { subject.reset(); });
  second = std::make_unique<ObserverC>([&](int, int) { seen.push_back(4); });
  late->Detach();
  first->Attach(*subject), second->Attach(*subject);
  subject->Notify(2);
  EXPECT_FALSE(first->IsAttached() && first->Detach(*subject));
  EXPECT_EQ(seen.size(), 2u);
}

TEST_F(EventTest, PostsRunLaterInOrderAndDieWithTheirSubject) {
  auto subject = std::make_unique<SubjectC>();
  ObserverC observer([&](int event, int) {
    seen.push_back(event);
    if (event == 1) {
      subject->Post(3);
      host.Run();  // a modal dialog: what was posted runs inside it
      seen.push_back(queue.GetDepth());
    }
  });
  observer.Attach(*subject);
  subject->Post(1);
  std::thread([&] { subject->Post(2); }).join();
  EXPECT_TRUE(seen.empty());
  host.Run();
  EXPECT_EQ(seen, (std::vector{1, 2, 3, 1}));
  subject->Post(4);
  subject.reset();
  EXPECT_FALSE(queue.RunOne());
  EXPECT_EQ(seen.size(), 4u);
}

TEST_F(EventTest, NotifyFromAnotherThreadBecomesAPost) {
  SubjectC subject;
  ObserverC observer([&](int event, int) { seen.push_back(event); });
  observer.Attach(subject);
  std::thread([&] { subject.Notify(5); }).join();
  EXPECT_TRUE(seen.empty() && QTN::AssertLogC::Take("BSS::EventQueueC::Ui().IsUiThread()"));
  host.Run();
  EXPECT_EQ(seen, (std::vector{5}));
}

TEST_F(EventTest, ATurnEndsWithItsHookAndCatchesWhatAHandlerThrows) {
  queue.SetTurnHook([&](int depth) { seen.push_back(depth); });
  queue.Post([&] { queue.RunNow([] {}); });
  queue.Post([] { throw std::runtime_error("lost"); });
  host.Run();
  EXPECT_TRUE(QTN::AssertLogC::Take("exception: lost"));
  EXPECT_THROW(queue.RunNow([] { throw 1; }), int);
  EXPECT_EQ(queue.GetDepth(), 0);
  queue.SetTurnHook({});
  EXPECT_EQ(seen, (std::vector{2, 1, 1}));
}

TEST_F(EventTest, TimersTickInOrderAndMayDestroyThemselves) {
  auto once = std::make_unique<BSS::TimerC>();
  BSS::TimerC repeated, stopped;
  ObserverC onOnce([&](int, int) { seen.push_back(1), stopped.Stop(), once.reset(); });
  ObserverC onRepeated([&](int, int) { seen.push_back(2); });
  ObserverC onStopped([&](int, int) { seen.push_back(3); });
  onOnce.Attach(once->GetSubject()), onRepeated.Attach(repeated.GetSubject()), onStopped.Attach(stopped.GetSubject());
  repeated.StartDelayed(50, 200);
  once->Start(100, false);
  stopped.Start(100, false);
  EXPECT_FALSE(queue.RunOne());
  host.Run(0.46);
  EXPECT_EQ(seen, (std::vector{2, 1, 2, 2}));
  clock.Sleep(1000);  // runs nothing; the missed ticks are not made up
  EXPECT_EQ(seen.size(), 4u);
  host.Run();
  EXPECT_EQ(seen.size(), 5u);
  repeated.Stop();
  repeated.Start(0, false);
  EXPECT_EQ(seen.size(), 5u);
  host.Run();
  EXPECT_TRUE(seen.size() == 6 && !repeated.IsRunning());
}
