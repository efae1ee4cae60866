#pragma once
#include "ATH_Texts.h"
#include "gui/Menu.h"
#include "survey/ATH_BaseController.h"
#include "survey/ATH_MeasurePoints.h"

namespace ATH {
// The menu of an event: first its setup, then its marks. A setup that was stored before is offered on the key "Resume".
class EventControllerC : public BaseCONFControllerC {
 public:
  struct StepT {
    TextTokenT Text;
    const wchar_t* Picture;  // below MenuIcons
  };
  void OnControllerActivated() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF4Pressed() override;

 protected:
  struct MenuT {
    StringC Title, Question;  // whether to go on with the stored setup
    int QuestionNumber;
    std::vector<StepT> Steps;  // numbered from 1
    int FreeSteps;             // that need no setup
  };
  EventControllerC(AppModelC*, MenuT);
  // The last step that the stored setup allows; FreeSteps without one.
  virtual int GetLastStep() const = 0;
  virtual void OnStep(int step) = 0;      // chosen
  virtual void OnStepDone(int step) = 0;  // its screen has closed with EC_KEY_CONT
  void ShowSteps();                       // selects the last one
  void Show(int step, std::unique_ptr<GUI::ControllerC>);
  void TakeSetup();  // what is stored is in use from now on
  // The points of that step's series; OnStepDone asks for them.
  std::vector<GMPEx::Point> GetPoints(int step) const;

 private:
  MenuT m_menu;
  GUI::GraphMenuDialogC* m_dialog;
  OBS::ObserverC m_onChosen{[this](int event, int step) {
    if (event == GUI::CE_MenuChosen) OnStep(step);
  }};
};

// What a setup has given, before it is taken: F3 takes it, F5 measures again.
class SetupResultDialogC : public GUI::StandardDialogC {
 public:
  enum ResultT { SR_Store = GUI::EC_KEY_CONT, SR_Again = 5, SR_Stake = 55 };
  SetupResultDialogC();
  void AddName(const StringC& caption, const StringC& name);
  GUI::EditValueCtrlC* AddLength(const StringC& caption, double value);
  void AddRemark(TextTokenT);
  void OnF3Pressed() override { Close(SR_Store); }
  void OnF5Pressed() override { Close(SR_Again); }
  void OnSHF5Pressed() override { Close(SR_Stake); }
};

std::unique_ptr<GUI::ControllerC> CreateEventController(AppConfigModelC*, int event);
}
