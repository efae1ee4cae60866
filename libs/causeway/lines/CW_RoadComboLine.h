#pragma once
#include "base/Std.h"
#include "causeway/setout/CW_Items.h"

namespace CW {
// A line of a page that shows one item of the active set-out model and follows it. Chainages always stand there on the
// ground.
class RoadComboLineC : public GUI::ComboLineCtrlC, public GUI::ModelHandlerC {
 public:
  RoadComboLineC(InputControlT, int item, const DistanceT&);
  bool SetModel(GUI::ModelC*) override;  // a set-out model, else false
  void SetMaxValue(double);              // larger ones are not shown
  void SetValue(const RCL::DoubleC&);    // no chainage; as models hold it; undefined: empty
  virtual void RefreshControl();         // shows the item
  // The line that shows an item, with its caption. Null: there is none
  static std::unique_ptr<RoadComboLineC> Create(int item);

 protected:
  virtual void OnSetoutModelChanged(int item, int);
  SetoutModelC* GetSetoutModel() const;
  int GetItem() const { return m_item; }
  DistanceT GetDistanceMode() const { return m_distance; }

 private:
  int m_item;
  void Show(const RCL::DoubleC& value, const RCL::DoubleC& ground);
  DistanceT m_distance;
  double m_maxValue = 1e10;
  OBS::ObserverC m_modelObserver{this, &RoadComboLineC::OnSetoutModelChanged};
};

// A height difference as cut or fill.
class CutFillComboLineC : public RoadComboLineC {
 public:
  explicit CutFillComboLineC(int item, bool isAbove = true);  // isAbove: what lies above 0 is cut
  void RefreshControl() override;

 private:
  bool m_isAbove;
};

// Which way to go: the caption says it, the value is never negative.
class StoInfoComboLineC : public RoadComboLineC {
 public:
  explicit StoInfoComboLineC(int item);  // MVI_StkOutGoInOut to MVI_StkOutTurnLftRgt
  void SetShowDirection(bool);           // the distance is one along the line of sight
  void RefreshControl() override;

 private:
  bool m_showsDirection = false;
};
}
