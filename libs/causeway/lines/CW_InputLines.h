#pragma once
#include "base/Std.h"
#include "causeway/lines/CW_RoadComboLine.h"
#include "gui/SimpleCtrls.h"

// What the user changes while he stakes or checks. Each change moves the target at once, in one calculation.
namespace CW {
class DistanceInComboLineC : public RoadComboLineC {
 public:
  DistanceInComboLineC(InputControlT, int item, const DistanceT&, const StringC& caption);

 protected:
  virtual bool Accept(const RCL::DoubleC&);  // base: true. False: the former value stands again
  virtual void OnAccepted();                 // base: computes the target anew

 private:
  void OnCtrlChanged(int event, int);
  OBS::ObserverC m_inputObserver{this, &DistanceInComboLineC::OnCtrlChanged};
};

// Offset and height difference of the stake, and those to a second line
struct DefHosStkRefComboLineC : DistanceInComboLineC {
  DefHosStkRefComboLineC();

 protected:
  void OnAccepted() override;  // warns of a stake on the wrong side
};
struct DefVosStkRefComboLineC : DistanceInComboLineC {
  DefVosStkRefComboLineC();
};
struct DefHos2ndLinComboLineC : DistanceInComboLineC {
  DefHos2ndLinComboLineC();
};
struct DefVos2ndLinComboLineC : DistanceInComboLineC {
  DefVos2ndLinComboLineC();
};

// The direction in which offsets count; 0 would be along the alignment
struct DefOffsetAngleToCtlInOutComboLineC : DistanceInComboLineC {
  DefOffsetAngleToCtlInOutComboLineC();

 protected:
  bool Accept(const RCL::DoubleC&) override;
};

// The height to stake. Until one is typed it shows that of the design
struct DefManualHeightInOutCombolineC : DistanceInComboLineC {
  DefManualHeightInOutCombolineC();
  void RefreshControl() override;

 protected:
  void OnSetoutModelChanged(int item, int) override;
};

// From one station to the next
struct DefStaIncComboLineC : DistanceInComboLineC {
  DefStaIncComboLineC();

 protected:
  void OnAccepted() override;
};

// The chainage to stake. One that occurs several times is asked for; what is refused leaves the target as it was
class DefStaComboLineC : public RoadComboLineC {
 public:
  DefStaComboLineC();
  void RefreshControl() override;

 private:
  void OnCtrlChanged(int event, int);
  OBS::ObserverC m_inputObserver{this, &DefStaComboLineC::OnCtrlChanged};
};

// A switch of the set-out model
class RoadCheckBoxC : public GUI::CheckBoxCtrlC, public GUI::ModelHandlerC {
 public:
  RoadCheckBoxC(int item, const StringC& text);
  void RefreshControl();

 private:
  void OnCtrlChanged(int event, int);
  void OnSetoutModelChanged(int item, int);
  int m_item;
  OBS::ObserverC m_inputObserver{this, &RoadCheckBoxC::OnCtrlChanged};
  OBS::ObserverC m_modelObserver{this, &RoadCheckBoxC::OnSetoutModelChanged};
};
}
