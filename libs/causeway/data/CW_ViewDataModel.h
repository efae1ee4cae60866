#pragma once
#include "base/Std.h"
#include "causeway/design/CW_CrossSection.h"
#include "causeway/task/CW_ObjectWizardModel.h"

namespace CW {
class ViewDataModelC : public GUI::ModelC {  // sections of the viewed layers; the catch points use it too
 public:
  void SetLayerCollection(ListT<RCL::LayerC>*);
  void SetChainageIncrement(const RCL::DoubleC&);
  CW_GETSET(size_t, SelectedLayerIndex)
  CW_GETSET(uint32_t, SelectedLineId)
  CW_GETSET(RCL::ChainageC, Chainage)
  Ptr<CrossSectionC> GetSelectedCrossSection() const;
  bool IntersectLayer();
  bool IncrementChainage();
  bool DecrementChainage();
  bool GetLine(size_t, Ptr<ListItemC>&) const;
  bool FindLine(uint32_t id, size_t& index) const;
  void UpdateLines();
  void UpdateSelectedLine();
};
}
