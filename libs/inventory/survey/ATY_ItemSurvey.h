#pragma once
#include "base/HostTexts.h"
#include "brannlib/survey/screen/ABLEx_SurveyController.h"
#include "inventory/item/ATY_Item.h"

namespace ATY {
// A survey that opens the item after each point. TpsSurveyT<ItemSurveyC> and GpsSurveyT<ItemSurveyC> are whole.
class ItemSurveyC : public ABLEx::SurveyControllerC {
 public:
  enum { CTL_Average = 2, CTL_Item };
  ItemSurveyC(InventoryModelC*, const StringC& recordName);
  void OnActiveControllerClosed(int id, int result) override;
  void OnSHF4Pressed() override;  // items in a batch at the last point of this app
  // The survey, if there is one, has an item open that is not stored yet: its job must stay.
  static bool HasTypedItem(const GUI::ControllerC* survey);

 protected:
  void AddOwnPages(ABLEx::SurveyTabbedDialog&) override;
  void RefreshSurveyScreen() override;
  bool CheckStore() override;
  void OnStored(ABL::MeasResultsC&) override;
  virtual std::unique_ptr<ItemControllerC> CreateItemController(const ODM::DbTechnicalPointRefC&);
  // Hook. Base: a shot whose code is known now leaves the lines that take their own code alone.
  virtual void OnItemClosed(const ItemControllerC&, int result);
  virtual void AddOwnLines(GUI::StandardDialogC&);  // hook, for the page with the point id
  void OpenItem(std::unique_ptr<ItemControllerC>);
  InventoryModelC& GetInventoryModel() const;
  ODM::DbTechnicalPointRefC FindLastPoint() const;  // as it was measured
  bool m_isAgain = false;                           // the point that is stored was measured before

 private:
  const Ptr<InventoryModelC> m_inventory;
  ODM::DbTechnicalPointRefC m_lastPoint;
  StringC m_lastPointId;
  std::vector<ODM::DbFeatureRefC> m_joined;  // by that point, which had no code yet
};

// With the total station SHIFT+F5 turns between running ids and one that the user types.
template <class CommonT = ItemSurveyC>
class TpsItemSurveyT : public TBLEx::TpsSurveyT<CommonT> {
 public:
  using TBLEx::TpsSurveyT<CommonT>::TpsSurveyT;
  // The item of a point that is under way opens next: there is no room for another one.
  void OnF4Pressed() override {
    if (!this->HasToWait()) CommonT::OnF4Pressed();
  }
  void OnSHF4Pressed() override {
    if (!this->HasToWait()) CommonT::OnSHF4Pressed();
  }
  void OnSHF5Pressed() override {
    if (this->GetIdGenerator()->TogglePointIdMode()) RefreshSurveyScreen();
  }

 protected:
  void RefreshSurveyScreen() override {
    CommonT::RefreshSurveyScreen();
    const bool isSingle = this->GetSurveyModel()->GetPointIdMode() == ABL::PointIdModelC::PI_Individual;
    if (this->GetMeasState() == TBL::SS_Ready)
      this->SetFunctionKey(GUI::SHFK5, HostText(isSingle ? HOST_RunningId : HOST_IndividualId), this);
    this->RefreshFunctionKeys();
  }
};
}
