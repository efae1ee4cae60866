#pragma once
#include "protocol/TBU_Driver.h"
#include "protocol/TBU_ProjectXml.h"

namespace TBU {
// The project link: this device is a client of Tabuloplan. It registers there, opens and closes the project of the
// job, and takes the notices of what is done on the desk.
class DriverTasC : public DriverCommonC {
 public:
  explicit DriverTasC(DeskLinkModelC&);
  void Connect();                                       // goes on trying until the end
  void ConnectNow();                                    // does not wait for the next try
  bool IsRegistered() const { return m_isRegistered; }  // Tabuloplan has answered

  // ---- Each calls `done` once, also when the link is lost meanwhile: false then

  using DoneT = std::function<void(bool)>;
  void AskBusy(DoneT);  // true: Tabuloplan has a question open
  void OpenProject(const StringC& file, const StringC& job, DoneT);
  void CloseProject(DoneT);  // true as well when none was open
  void GiveUp();             // what still waits ends with false

  void Minimize() { SendMessage(L"Minimize"); }
  void MaximizeDeskLink() { SendMessage(L"BringToTop"); }
  void Quit() { SendMessage(L"Quit"); }
  bool NotifyPointSelected(const StringC& name);

 protected:
  void HandleLine(const std::string&) override;
  void OnLinesHandled() override { StorePoints(); }
  void OnLink(bool isConnected) override;

 private:
  struct QuestionS {
    StringC text;
    std::function<void(const std::string& answer)> done;  // "": none came
    int waitMs;
  };
  void Ask(const StringC&, std::function<void(const std::string&)>, int waitMs = 3000);
  void AskNext();
  void OnAnswer(const std::string&);
  void Register();
  void SwitchNoticesOn();
  void SetRegistered(bool);
  void HandleNotice(const std::string& name, const std::string& parameters);
  void TakeProject(const StringC& file);
  void OnPointNotice(const std::string&);
  void StorePoints();
  void FollowStation(const std::vector<PointInfoC>&);
  void OnPointQuery(const std::string&);
  void OnProgramNotice(const std::string&);
  bool TakeStation(const XmlC& program);
  void TakeMeasurement(const XmlC& measurement, int system);
  void TakeAxis(const std::string&);
  void EndWait(bool result);

  DeskLinkModelC& m_model;
  bool m_isRegistered = false, m_isOpening = false;
  std::deque<QuestionS> m_questions;  // the first one was sent
  DoneT m_waiting;                    // for the project to be open or closed
  StringC m_openFile;                 // the project of the job, as Tabuloplan names it; empty: it has not told yet
  std::vector<PointInfoC> m_points;   // of notices that follow each other
  GUI::TimerC m_answerTimer, m_pingTimer;
  OBS::ObserverC m_onNoAnswer{[this](int, int) { OnAnswer({}); }}, m_onNoPing{[this](int, int) { ConnectNow(); }};
};
}
