#pragma once
#include "base/Std.h"
#include "gui/Controller.h"
#include "gui/TabbedDialog.h"
#include "map/MapCtrl.h"

namespace ABLEx {
// looks over the shoulder of a HOST survey screen (115, 117, 146): GirderCheck, AimBearing
class SurveyFollowerC : public GUI::ActivateListenerI {
 public:
  // hand it to the controller as activate listener
  void OnActivated() override;
  void OnDeactivated() override;
  explicit SurveyFollowerC(GUI::ControllerC* survey);
  // before the first show; put in front, tab 0 chosen
  void AddPage(std::unique_ptr<GUI::BaseDialogC>, const StringC& title, const StringC& icon);
  GSV::GeospatialViewCtrlC* GetMap() const;
  const SDI::PositionC& GetPosition() const;

 protected:
  virtual void OnReady();              // once: dialog and map exist
  virtual void OnPosition();           // each new position of the survey model, after EVERY activation
  virtual void OnDistance(int event);  // total station: ABL::OE_...

 private:
  struct PageT {
    std::unique_ptr<GUI::BaseDialogC> Dialog;
    StringC Title, Icon;
  };

  void PlacePages(GUI::TabbedDialogC&);
  void OnModel(int, int);
  GUI::ControllerC* m_survey;
  std::vector<PageT> m_pages;
  GUI::TabbedDialogC* m_tabs = nullptr;
  SDI::PositionC m_position;
  bool m_isTold = true;
  const std::shared_ptr<char> m_alive = std::make_shared<char>();
  OBS::ObserverC m_positions{this, &SurveyFollowerC::OnModel},
      m_distances{[this](int event, int) { OnDistance(event); }};
};
}
