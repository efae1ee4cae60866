#pragma once
#include "app/SettingsPage.h"
#include "gui/Controller.h"
#include "measure/Business.h"
#include "model/LYT_Model.h"

namespace LYT {
// Which track is staked, and how often the user is reminded of the line width.
class LineSettingsDialogC : public ABL::SettingsPageC {
 public:
  explicit LineSettingsDialogC(ConfigModelC&);
  void OnChildFocusGot(int ctrlId) override;
  bool IsTrackChosen() const { return m_useTrack->IsChecked(); }
  StringC GetTrackNumber() const;
  unsigned GetPointOrder() const;
  void ShowTrackNumber(const StringC&);
  void FocusTrackNumber() { m_number->SetFocus(); }

 private:
  GUI::CheckBoxCtrlC* m_useTrack;
  GUI::ComboLineCtrlC *m_number, *m_order;
};

class LineSettingsControllerC : public GUI::ControllerC {
 public:
  explicit LineSettingsControllerC(ShotLayoutModelC&);
  ~LineSettingsControllerC() override;
  void OnControllerActivated() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF3Pressed() override;  // proposes the track of the nearest point

 private:
  void OnGpsPositionEvent(int event, int arg);
  bool LoadTrackPoints();
  bool FindNearestPoint(const SDI::PositionC&);
  ShotLayoutModelC& m_model;
  LineSettingsDialogC* m_page;
  std::shared_ptr<ABL::GpsPositionHelperI> m_poGpsPosHelper;
  SDI::PositionC m_position;
  std::optional<BSS::ClockTimeT> m_positionTime;  // nothing: there is none
  OBS::ObserverC m_onPosition{this, &LineSettingsControllerC::OnGpsPositionEvent};
};
}
