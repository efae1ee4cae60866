#pragma once
#include "base/Obs.h"
#include "base/Std.h"
#include "measure/MeasError.h"

namespace GUI {
class MessageDialogC;
}

namespace TBLEx {
// What an app does about errors of the instrument. For most a few settings of this class are enough.
class MeasErrorHandlerC : public TBL::MeasErrorHandlerC {
 public:
  explicit MeasErrorHandlerC(GUI::ControllerC* owner = nullptr);
  ~MeasErrorHandlerC() override;
  // Nothing is shown, the step fails. Errors 0 and 1 are always ignored. Sources: 1 angles, 2 distance, 3 lock, 4
  // positioning, 5 aiming and search.
  void IgnoreSources(std::initializer_list<int>);
  // The message closes by itself after that time. -1, the start: it waits; 0: none is shown.
  void SetMessageTime(int seconds);
  // For an instrument that is not level: a question that offers the level on F1. -1: it waits. 0, the start: ignored.
  void SetTiltQuestion(int seconds);
  bool IsRepeatWanted() const;                                // the last answer asks for the point again
  std::unique_ptr<GUI::ControllerC> CreateLevelController();  // once, when F1 was pressed there; else null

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
