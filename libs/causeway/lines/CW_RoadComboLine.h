#pragma once
#include "base/Std.h"
#include "causeway/setout/CW_Items.h"

namespace CW {
class RoadComboLineC
    : public GUI::ComboLineCtrlC,
      public GUI::ModelHandlerC {  // shows or edits one item of the active set-out model; thirteen kinds derive from it
 public:
  RoadComboLineC(InputControlT, int item, const DistanceT&);
  bool SetModel(GUI::ModelC*) override;
  virtual bool SetEmpty();
  virtual void SetValue(const RCL::DoubleC&) const;
  virtual void RefreshControl();
  void SetMaxValue(double);
  static std::unique_ptr<RoadComboLineC> Create(int item, bool input = false);
};                                                        // kind and caption from the item table
class SelectScopeControllerC : public GUI::ControllerC {  // base of screens with a chainage input
 public:
  SelectScopeControllerC();
  void OnActiveDialogClosed(int id, int result) override;

 protected:
  bool CheckChainage(RCL::ChainageC&);
  virtual Ptr<RCL::StringlineC> GetChainageStringline() const = 0;
  virtual void OnChainageChecked(const RCL::ChainageC&);
};  // false: the user chooses first
}
