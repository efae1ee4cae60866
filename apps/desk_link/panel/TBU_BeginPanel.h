#pragma once
#include "TBU_Model.h"
#include "brannlib/jobs/GUIEx_WorkingJob.h"
#include "gui/Controller.h"

namespace TBU {
// Chooses the job, starts Tabuloplan and opens the project of the job there. Closes with EC_KEY_CONT when it is open.
class BeginPanelControllerC : public GUI::ControllerC {
 public:
  explicit BeginPanelControllerC(DeskLinkModelC*);
  void OnControllerActivated() override;
  void OnReturned() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnF6Pressed() override;

 private:
  bool ConnectToTabuloplan();
  bool OpenProject();
  void OnProject(int event, int system);
  void ShowKeys();
  DeskLinkModelC& m_model;
  GUI::ComboLineCtrlC* m_jobLine = nullptr;
  GUIEx::WorkingJobFollowerC m_follower;
  bool m_isBusy = false;  // a box of this panel waits for Tabuloplan
  OBS::ObserverC m_onProject{this, &BeginPanelControllerC::OnProject};
  std::shared_ptr<OBS::ObserverC> m_waiting;  // for the link
  const std::shared_ptr<char> m_alive = std::make_shared<char>();
};

// Shows a box with a cancel key until the work has called its argument. False: cancelled, too late, or the work said
// so.
bool WaitWithBox(const StringC& text, int seconds, const std::function<void(std::function<void(bool)> done)>& work);
}
