#pragma once
#include "inventory/item/ATY_Item.h"

namespace ATY {
// The item as a page of a survey screen, which stores it with the point. It is filled in before the shot. F1 to F3 are
// the survey's: F6 is for annotations, and to find.
class ItemPageC : public ItemControllerC {
 public:
  ItemPageC(InventoryModelC*, ABL::SurveyModelC*);
  void OnControllerClosed(int result) override;
  void OnF6Pressed() override;

  // ---- From the hooks of the survey screen

  void TakeOtherFiles();                // rules and known items were chosen anew
  void ChooseCodeOnce(const StringC&);  // for the next point; what was typed comes back after it
  bool HasQuickCode() const { return !m_quickCode.IsEmpty(); }
  // Before a point is stored: complete; asks when that point has another code or other values, which may stay.
  bool PrepareStore(const StringC& pointId);
  bool StoreTo(const ODM::DbTechnicalPointRefC&);  // inside the write of the point
  void TakeNext();                                 // after it: next item id, last or default values
  void KeepTyped();                                // when the survey closes: the other instrument goes on with it

 private:
  void MakeDialog() override;
  void LayOutKeys() override;
  bool BeginItem() override { return true; }    // it goes on as it was left
  bool FollowPoint() override { return true; }  // there is none yet
  AnnotationsT GetAnnotations() const override;
  void TakeAnnotations(const AnnotationsT&) override;
  void TellLines(const StringC& code);
  void AskForCode(ItemDataS&, const StringC& pointId);
  void ShowKept();
  void DropAnnotations();
  void OnCode(int, int);

  ItemDataS m_prepared;                    // for the point that is being stored
  StringC m_reusedId;                      // that the point has already
  std::vector<ODM::DbFeatureRefC> m_left;  // lines that it is no corner of any more
  StringC m_quickCode;                     // of the next point alone
  // What the page shows again after that point, in place of last or default values.
  struct KeptS {
    ItemDataS item;
    bool isTyped;
    std::optional<AnnotationsT> annotations;
  };
  std::optional<KeptS> m_kept;
  OBS::ObserverC m_onCode{this, &ItemPageC::OnCode};
};
}
