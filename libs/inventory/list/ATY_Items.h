#pragma once
#include "brannlib/survey/points/ABLEx_PointCatalogue.h"
#include "inventory/item/ATY_Item.h"

namespace ATY {
// The measured points that pass the code filter, by point id, character by character; of one id the newest first. An
// averaged point stands for its measurements.
class PointListIteratorC : public ABL::PointListIteratorC {
 public:
  explicit PointListIteratorC(InventoryModelC&);
  bool Reload() override;
  GUI::ListIteratorC* Clone() const override;

 private:
  Ptr<InventoryModelC> m_model;
};

// What the table and the map of the host ask of the items. Lives with the model.
class ItemCatalogueC : public ABLEx::PointCatalogueI {
 public:
  explicit ItemCatalogueC(InventoryModelC&);
  ODM::DbDatabaseC* GetDatabase() override;
  StringC GetTitle() override;
  std::unique_ptr<ABL::PointListIteratorC> CreateIterator() override;
  ABL::DMPointFilterSettingC& GetFilter() override;
  bool Reload() override;
  void DefineColumns(GUI::ListCtrlBaseC&) override;
  bool FillRow(const ODM::DbTechnicalPointRefC&, GUI::ListRowC&) override;
  std::unique_ptr<GUI::ControllerC> CreateEditor(int mode, const ODM::DbTechnicalPointRefC&,
                                                 ABL::PointListIteratorC*) override;
  std::unique_ptr<GSV::GeospatialViewDialogC> CreateMap() override;
  bool MayCreate() const override;
  StringC GetDeleteQuestion(const StringC& id) const override;
  bool OnDelete(const ODM::DbTechnicalPointRefC&) override;
  void OnChanged(int what, uint32_t id) override;
  std::vector<KeyS> GetKeys() override;  // F2 find, SHIFT+F4 export
  std::unique_ptr<GUI::ControllerC> CreateFilter() override;

 protected:
  virtual std::unique_ptr<GUI::ControllerC> CreateExport();  // null: no key

 private:
  InventoryModelC& m_model;
  ABL::DMPointFilterSettingC m_noFilter;
};

// Edits the filter in place. F2 and F4 add and remove the chosen code, F5 all. Closes with EC_KEY_CONT when taken.
class ItemCodeFilterControllerC : public GUI::ControllerC {
 public:
  explicit ItemCodeFilterControllerC(CodeFilterS&);
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;

 private:
  void Refresh(int = 0, int = 0);
  StringC GetCode() const;
  CodeFilterS& m_filter;
  std::vector<StringC> m_codes;
  GUI::StandardDialogC* m_dialog;
  GUI::TextCtrlC *m_directive, *m_list;
  GUI::CheckBoxCtrlC* m_multiple;
  Ptr<ABL::CommonSurveyModelC> m_code;
  OBS::ObserverC m_onChange{this, &ItemCodeFilterControllerC::Refresh};
};
}
