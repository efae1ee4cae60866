#pragma once
#include "brannlib/survey/screen/ABLEx_SurveyController.h"
#include "inventory/item/ATY_ItemPage.h"
#include "inventory/list/ATY_Items.h"

namespace LTR {
// A survey with the item as a page, which is filled in before the shot. TpsSurveyT and GpsSurveyT add the instrument.
class SurveyC : public ABLEx::SurveyControllerC {
 public:
  SurveyC(ATY::InventoryModelC*, std::vector<int> tools);
  void OnActiveControllerClosed(int id, int result) override;
  void OnControllerClosed(int result) override;
  void OnReturned() override;
  void OnSHF1Pressed() override;
  void OnSHF5Pressed() override;

 protected:
  std::unique_ptr<ABLEx::SurveyTabbedDialog> CreateSurveyDialog() override;
  void AddOwnPages(ABLEx::SurveyTabbedDialog&) override;
  void RefreshSurveyScreen() override;
  bool CheckStore() override;
  void OnStored(ABL::MeasResultsC&) override;
  bool ShowsQuickCode() const override { return m_item->HasQuickCode(); }
  void ShowItemList();

 private:
  void ShowItemPage();
  const Ptr<ATY::InventoryModelC> m_inventory;
  ATY::ItemCatalogueC m_items;
  ABLEx::DisplayMaskPagesBuilder m_firstMask;
  ATY::ItemPageC* m_item = nullptr;
};

class TpsSurveyControllerC final : public TBLEx::TpsSurveyT<SurveyC> {
 public:
  explicit TpsSurveyControllerC(ATY::InventoryModelC*);
  void OnSHF3Pressed() override { ShowItemList(); }
  void OnSHF4Pressed() override;  // the distance in both faces

 protected:
  void RefreshSurveyScreen() override;
};

class GpsSurveyControllerC final : public GBLEx::GpsSurveyT<SurveyC> {
 public:
  explicit GpsSurveyControllerC(ATY::InventoryModelC*);
  void OnSHF4Pressed() override { ShowItemList(); }

 protected:
  void RefreshSurveyScreen() override;
};
}
