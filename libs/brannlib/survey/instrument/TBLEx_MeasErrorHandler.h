#pragma once
#include "base/Obs.h"
#include "base/Std.h"
#include "measure/MeasError.h"

namespace GUI {
class MessageDialogC;
}

namespace TBLEx {
// base of the apps' handlers; most are only a set-up of it
class MeasErrorHandlerC : public TBL::MeasErrorHandlerC {
 public:
  explicit MeasErrorHandlerC(GUI::ControllerC* owner = nullptr);
  ~MeasErrorHandlerC() override;
  // answered 5: nothing shown, the step fails. Errors 0 and 1 always are
  void IgnoreSources(std::initializer_list<int>);
  void SetMessageTime(int seconds);  // -1 until answered (start), 0 none shown, else it closes by itself
  // errors 14 to 16: message 352 with "level" on F1, closing after that time; -1 waits. 0, the start:
  // answered 5
  void SetTiltQuestion(int seconds);
  bool IsRepeatWanted() const;  // the last answer (2, 4, 16, 128) asks for the point again
  std::unique_ptr<GUI::ControllerC> CreateLevelController();  // controller 140 when F1 was pressed there, once

  std::unique_ptr<GUI::ControllerC> CreateErrorController() { return CreateLevelController(); }

  OBS::SubjectC& GetErrorSubject();  // (error, source) of everything it is asked
  int HandleMeasError(int error, int source, int detail = 0) override;
  void Deactivate(int key = 0) override;
  void Reset() override;

 private:
  int ShowTilt();
  std::set<int> m_ignored;
  int m_messageTime = -1, m_tiltTime = 0;
  bool m_isRepeatWanted = false, m_isLevelWanted = false;
  OBS::SubjectC m_errors;
  std::shared_ptr<GUI::MessageDialogC> m_tiltBox;
  const std::shared_ptr<bool> m_alive = std::make_shared<bool>(true);
};
}
