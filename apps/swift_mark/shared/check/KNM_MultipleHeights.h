#pragma once
#include "gui/Controller.h"
#include "model/KNM_Model.h"

namespace KNM {
// ---- The list of heights on one spot. The first one is the staked point, which the user cannot change here

// The others keep their heights (MHO_ToFirst), or what lies between them (MHO_ToPrevious).
KNM_API void ChangeHeight(MultipleHeightsT&, size_t index, double height, TYPE_MultiHeightOffsetMethodT);
// To the first height, or to the last one defined before it.
KNM_API void ChangeHeightOffset(MultipleHeightsT&, size_t index, double offset, TYPE_MultiHeightOffsetMethodT);
KNM_API void RemoveHeight(MultipleHeightsT&, size_t index);
KNM_API void SetFirstHeight(MultipleHeightsT&, const TYPE_MultiHeightPoint&);  // the others keep their heights
// The last list that was confirmed, above the first height of this one.
KNM_API void LoadLastHeights(MultipleHeightsT&);
KNM_API bool StoreLastHeights(const MultipleHeightsT&);

// Up to nine more heights for the place that is about to be stored.
class KNM_API MultipleHeightsControllerC : public GUI::ControllerC {
 public:
  using FirstT = std::function<TYPE_MultiHeightPoint()>;
  MultipleHeightsControllerC(SwiftMarkModelC&, FirstT);
  ~MultipleHeightsControllerC() override;
  void OnInitController() override;
  void OnReturned() override;
  void OnF1Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;

 private:
  SwiftMarkModelC& m_model;
  FirstT m_first;
  class PageC;
  PageC* m_page = nullptr;
};
}
