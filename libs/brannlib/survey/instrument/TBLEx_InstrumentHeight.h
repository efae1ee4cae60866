#pragma once
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "gui/Controller.h"
#include "gui/Model.h"
#include "measure/SubControllers.h"

namespace TBLEx {
// A line for the instrument height, -100 to 100 m. An instrument that measures its own height gets the key while the
// line has the focus.
class InstrumentHeightCtrl : public GUI::ComboLineCtrlC, public GUI::FunctionKeyI {
 public:
  // AtOnce: the key measures without a page.
  explicit InstrumentHeightCtrl(GUI::FunctionKeyEventI* dialog, int key = GUI::FK4, bool atOnce = false);
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;
  void OnF6Pressed() override;

 protected:
  virtual void OnHeightMessage(int, int, std::shared_ptr<BSS::TSK::MsgObjectI>);
  void OnFocusGot() override;
  void OnFocusLost() override;

 private:
  void Measure();
  void OnMeasured(int, int, const BSS::TSK::MsgPtr&);
  void TakeHeight(double);
  GUI::FunctionKeyEventI* m_dialog;
  int m_key;
  bool m_atOnce, m_hasKey = false;
  std::optional<GUI::FKDef> m_lent;
  std::unique_ptr<TBL::MeasurePlumbmetryC> m_instrument;
  OBS::ObserverC m_onHeight{
      [this](int event, int value, const BSS::TSK::MsgPtr& message) { OnHeightMessage(event, value, message); }};
  OBS::ObserverC m_onMeasured{this, &InstrumentHeightCtrl::OnMeasured};
};

// A measured height in metres, offset included.
struct MeasurePlumbmetryMsg {
  explicit MeasurePlumbmetryMsg(double height) : Height(height) {}
  double Height;
};

// What the page below shows. Intensity of the plummet: 4 of 5 at first. The height is what was measured plus the
// offset.
class MeasurePlumbmetryModel : public GUI::GModelC {
 public:
  enum ItemT { MI_PlummetIntensity = 1, MI_HeightMeasured = 2, MI_Offset = 3, MI_Height = 4 };

  MeasurePlumbmetryModel();
};

// The page that measures the instrument height: F2 measures, F1 takes the height over.
class MeasurePlumbmetryController : public GUI::GControllerC {
 public:
  MeasurePlumbmetryController();
  OBS::SubjectC& GetResultSubject();  // (0, 0, MeasurePlumbmetryMsg)
  void OnInitController() override;
  void OnUserEvent(int event, int ctrlId) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;

 private:
  void OnMeasured(int, int, const BSS::TSK::MsgPtr&);
  void UpdateHeight();
  GUI::GModelC& GetItems() const;
  TBL::MeasurePlumbmetryC m_instrument;
  OBS::SubjectC m_result;
  OBS::ObserverC m_onMeasured{this, &MeasurePlumbmetryController::OnMeasured};
};
}
