#pragma once
#include "base/Std.h"
#include "gui/Controller.h"
#include "gui/TabbedDialog.h"
#include "map/MapCtrl.h"

namespace ABLEx {
// Looks over the shoulder of a survey screen of the host: adds pages to it and hears its positions. Hand it to that
// screen as activate listener.
class SurveyFollowerC : public GUI::ActivateListenerI {
 public:
  void OnActivated() override;
  void OnDeactivated() override;
  explicit SurveyFollowerC(GUI::ControllerC* survey);
  // Before the first show. The pages come first, and the first one is in front.
  void AddPage(std::unique_ptr<GUI::BaseDialogC>, const StringC& title, const StringC& icon);
  GSV::GeospatialViewCtrlC* GetMap() const;
  const SDI::PositionC& GetPosition() const;

 protected:
  virtual void OnReady();              // once: dialog and map exist
  virtual void OnPosition();           // each new position of the survey model, and after each activation
  virtual void OnDistance(int event);  // total station: ABL::OE_Start ...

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
