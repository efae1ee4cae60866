#include "FrameFixture.h"
#include "base/HostTexts.h"
#include "base/Log.h"
#include "gui/Progress.h"
#include "gui/StandardDialog.h"
#include "gui/Unattended.h"

using namespace GUI;

namespace {
class Message : public FrameTestC {
 protected:
  int answer = -99;
  void Show(std::function<int()> show) {
    answer = -99;
    s.Invoke([this, show] { answer = show(); });
  }
};
}

TEST_F(Message, ButtonsAnswerTheirValueAndOwnKeysTheirIndex) {
  struct CaseT {
    int mask, pressed;
    const char* keys;
    int escape;
  };
  for (const CaseT& c : {CaseT{2, 2, "4", 2}, CaseT{12, 4, "46", 8}, CaseT{34, 32, "46", 32}, CaseT{44, 8, "246", 32},
                         CaseT{8208, 8192, "46", 128}}) {
    s.Advance(2);  // no key was pressed just now
    Show([&] { return ShowMessage(MessageDialogC::MT_Question, 7, L"?", c.mask); });
    std::string keys;
    for (int key = 0; key < 6; ++key)
      if (Screen().message->keys[key]) keys += char('1' + key);
    EXPECT_EQ(keys, c.keys);
    s.Answer(7, c.pressed);
    EXPECT_EQ(answer, c.pressed);
    Show([&] { return ShowMessage(MessageDialogC::MT_Question, 7, L"?", c.mask); });
    s.Key(0x01000000);
    EXPECT_EQ(answer, c.escape);
  }
  const auto own = [] {
    MessageDialogC box;
    box.SetText(L"Overwrite?");
    box.SetFunctionKey(FK5, L"All", nullptr);
    box.SetFunctionKey(FK6, L"None", nullptr);
    return box.DoModal();
  };
  Show(own);
  s.Answer(4);
  EXPECT_EQ(answer, 4);
  Show(own);
  s.Key(0x01000000);
  EXPECT_EQ(answer, -1);
}

TEST_F(Message, TheKeyThatRaisedAQuestionDoesNotSayYes) {
  struct AskC : ControllerC {
    AskC() {
      AddDialog(1, std::make_unique<StandardDialogC>(), true);
      for (const int key : {FK2, FK4, FK6}) SetFunctionKey(key, L"Delete", this);
    }
    static void Ask() { ShowMessage(MessageDialogC::MT_Question, 7, L"Delete?", 12); }
    void OnF2Pressed() override { ShowMessage(MessageDialogC::MT_Question, 7, L"Store?", 44); }
    void OnF4Pressed() override { Ask(), Ask(); }
    void OnF6Pressed() override { Ask(); }
  };
  auto app = std::make_unique<SingleControllerAppC>();
  app->SetController(std::make_unique<AskC>());
  s.Start(std::move(app));
  const auto captions = [] {  // of F1 to F6
    std::string keys;
    for (int key = 0; key < 6; ++key)
      keys += Screen().message->keys[key] ? Screen().keys[key].strText.ToUtf8()[0] : '.';
    return keys;
  };
  s.F(4);
  EXPECT_EQ(captions(), ".Y...N");
  s.Answer(4);
  EXPECT_EQ(captions(), "...Y.N") << "raised by the Yes of the first one";
  s.Answer(8);
  s.F(6);
  EXPECT_EQ(captions(), "...Y.N") << "No is harmless";
  s.Answer(8);
  s.F(2);
  EXPECT_EQ(captions(), "Y..N.C");
  s.Answer(32);
  s.F(4);
  s.Answer(4);
  s.Answer(4);
  s.Advance(2);  // long enough to have seen it
  s.Invoke([] { AskC::Ask(); });
  EXPECT_EQ(captions(), "...Y.N");
  s.Answer(8);
  s.Back();
  s.Finish();
}

TEST_F(Message, HostMessagesKnowTheirButtons) {
  Show([] { return ShowHostMessage(MESSAGE_NotEnoughMemory, 0, L"512"); });
  EXPECT_NE(Screen().message->text.Find(L"512"), -1);
  s.Answer(1170, 2);
  // A text of the host does as well.
  Show([] { return ShowHostMessage(HOST_EnterValueFor, 0, L"Pile"); });
  EXPECT_NE(Screen().message->text.Find(L"Pile"), -1);
  s.Answer(HOST_EnterValueFor, 2);
  Show([] {
    int asked = 0;
    while (ShowHostMessage(MESSAGE_InsertSdCard) != 32) ++asked;
    return asked;
  });
  s.Answer(2);
  s.Answer(32);
  EXPECT_EQ(answer, 1);
}

TEST_F(Message, PromptWithoutAnAnswerFailsAndEnds) {
  Show([] {
    while (true) try {
        while (ShowHostMessage(MESSAGE_InsertSdCard) != 32) {
        }
        return 0;
      } catch (const std::exception&) {
      }
  });
  EXPECT_THROW(s.F(1), ScriptErrorC);
  try {
    s.Finish();
    FAIL();
  } catch (const ScriptErrorC& error) {
    EXPECT_NE(std::string(error.what()).find("message 6401"), std::string::npos);
  }
  EXPECT_EQ(answer, -99);
}

TEST_F(Message, StandingRuleDoesNotAnswerForEver) {
  s.AnswerAlways(753, 16);
  EXPECT_THROW(Show([] {
                 int tries = 0;
                 while (ShowHostMessage(MESSAGE_NotTurned) == 16) ++tries;
                 return tries;
               }),
               ScriptErrorC);
  s.Answer(32);
  EXPECT_EQ(answer, 100);
}

TEST_F(Message, BoxClosesByItselfAndBoxesNest) {
  Show([] { return ShowMessage(MessageDialogC::MT_Info, 1, L"Done", 2, -1, 10); });
  BSS::TimerC timer;
  int upper = 0;
  OBS::ObserverC onTime([&](int, int) { upper = ShowMessage(MessageDialogC::MT_Info, 2, L"Upper", 2); });
  onTime.Attach(timer.GetSubject());
  timer.Start(5000, false);
  s.Advance(6);
  s.ExpectMessage(2);
  s.Advance(5);
  EXPECT_EQ(answer, -99);  // answered by time, but something lies above it
  s.Answer(2, 2);
  EXPECT_EQ(upper, 2);
  EXPECT_EQ(answer, 128);
  s.Finish();
}

TEST_F(Message, NobodyIsThereToAnswer) {
  const auto ask = [] { return ShowMessage(MessageDialogC::MT_Question, 7, L"Overwrite?", 12); };
  auto unattended = std::make_unique<UnattendedC>(20);
  Show(ask);
  s.Advance(19);
  EXPECT_EQ(answer, -99);
  s.Advance(1);
  EXPECT_EQ(answer, MessageDialogC::MBR_TimeOut);
  Show([] { return ShowMessage(MessageDialogC::MT_Question, 8, L"Restart?", 12, -1, 30); });
  s.Advance(25);
  EXPECT_EQ(answer, -99) << "a box with a time of its own keeps it";
  s.Advance(5);
  EXPECT_EQ(answer, MessageDialogC::MBR_TimeOut);
  {
    const UnattendedC silent(0);
    Show(ask);
    EXPECT_EQ(answer, MessageDialogC::MBR_TimeOut);
    EXPECT_NE(LOG::Tail("Vireo", 1).at(0).find("Overwrite?"), std::string::npos);
  }
  unattended.reset();
  Show(ask);
  s.Advance(1000);
  s.Answer(7, MessageDialogC::MBR_Yes);
  EXPECT_EQ(answer, MessageDialogC::MBR_Yes);
}

TEST_F(Message, NoticesTellWhatWasPressed) {
  std::vector<int> seen;
  const auto note = [&seen](int number, int, const BSS::TSK::MsgPtr& message) {
    auto* info = dynamic_cast<const MessageInfoC*>(message.get());
    seen.insert(seen.end(), {number, info ? info->pressed : -1});
  };
  OBS::ObserverC raised(note), closed(note);
  raised.Attach(MessageRaisedSubject());
  closed.Attach(MessageClosedSubject());
  Show([] { return ShowMessage(MessageDialogC::MT_Question, 7, L"?", 12); });
  s.Answer(8);
  EXPECT_EQ(seen, (std::vector<int>{7, 11, 7, 5}));
}

TEST_F(Message, InformationFades) {
  s.Invoke([] { ShowInfo(L"Point 7 stored."); });
  s.Do("expect info \"Point 7 stored.\"");
  EXPECT_EQ(Screen().infoText, L"Point 7 stored.");
  s.Advance(3);
  EXPECT_TRUE(Screen().infoText.IsEmpty());
  s.Invoke([] { ShowInfo(L"Point 8 stored.\nIts reflector height was 1.500 m."); });
  s.Advance(5);
  EXPECT_FALSE(Screen().infoText.IsEmpty());
  s.Advance(1);
  EXPECT_TRUE(Screen().infoText.IsEmpty());
}

TEST_F(Message, LongWorkTakesOnlyTheCancelKey) {
  int reached = 0, posts = 0;
  s.CancelAt(40);
  s.Invoke([&] {
    BSS::EventQueueC::Ui().Post([&] { ++posts; });
    ProgressDialogC progress;
    progress.ShowCancelKey(true);
    for (; reached < 100 && !progress.IsAborted(); reached += 10) progress.SetProgress(reached);
    EXPECT_EQ(posts, 0);
    EXPECT_TRUE(AppMgntC::Instance()->IsInputBlocked());
  });
  EXPECT_EQ(reached, 50);
  EXPECT_EQ(posts, 1);
  EXPECT_FALSE(AppMgntC::Instance()->IsInputBlocked());
}

TEST_F(Message, ProgressGivesWayToABox) {
  Show([] {
    ProgressDialogC progress;
    progress.SetProgress(50);
    const int answer = ShowMessage(MessageDialogC::MT_Error, 1, L"The job is full");
    EXPECT_EQ(Screen().progress, &progress);
    return answer;
  });
  EXPECT_EQ(Screen().progress, nullptr);
  s.Invoke([] {  // work that begins while the box waits has its own key
    ProgressDialogC above;
    above.ShowCancelKey(true);
    above.Show();
    EXPECT_EQ(Screen().keys[FK6].poOwner, &above);
  });
  s.Answer(2);
}

TEST_F(Message, BusySignGivesWayToABox) {
  Start([](TestAppC& app) { app.AddStep(1, "main"); });
  auto busy = std::make_unique<BusyC>();
  EXPECT_FALSE(Screen().keys[FK1].strText.IsEmpty());
  EXPECT_THROW(s.F(1), ScriptErrorC);
  Show([] { return ShowMessage(MessageDialogC::MT_Info, 1, L"Done"); });
  s.Answer(2);
  EXPECT_TRUE(Screen().busy);
  busy.reset();
  s.Do("expect controller 1");
}
