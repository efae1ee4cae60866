#pragma once
#include "gui/Controller.h"
#include "gui/ListCtrls.h"
#include "inventory/item/ATY_AttributeLines.h"
#include "measure/SurveyModel.h"

namespace ATY {
// After a shot; from a list; a page of a survey screen, which stores.
enum ItemUseT { IU_AfterStore, IU_Edit, IU_Page };

// That one, or the next one that no point has. "": none is left.
StringC GetFreePointId(ODM::DbDatabaseC&, const StringC& id);
// The user's setting for all coding: new lines begin with the last values (start) or the defaults.
AttributeLinesC::FillT GetUsualFill();

// Point id, item id, code and its attributes.
class ItemDialogC : public GUI::StandardDialogC {
 public:
  enum LineT { L_PointId = 1, L_ItemId, L_Code };
  ItemDialogC(InventoryModelC&, ItemUseT, ABL::SurveyModelC* = nullptr);
  ~ItemDialogC() override;
  void SetPointId(const StringC&, bool mayChange = false);
  StringC GetPointId() const;  // as shown; not on a page of a survey
  ItemDataS GetItem() const;   // without a point
  // Names the attributes whose values do not fit.
  std::vector<StringC> SetItem(const ItemDataS&, bool isTyped = false);
  // As if the user had typed it: a known item brings its code and values along.
  void TypeItemId(const StringC&);
  void ReadItemIdAnew();            // other items are known by now; what was typed stays
  bool IsTyped() const;             // more than the item id brought along
  void ChooseCode(const StringC&);  // as if the user had
  // With a message for values that do not fit. The focus goes to the first value.
  void TakeFound(const ItemDataS&);
  AttributeLinesC& GetLines() const;
  // Hook: an id was read from a tag, or found. True: a line of the app takes it, as the id of another item. Base false.
  virtual bool TakeOtherId(const StringC&);
  void LockItemId(bool);
  void LeaveOutItemId();  // before SetItem: this item has none, whatever the settings say
  bool UsesItemId() const;
  void LockCode(bool);
  // Shows what is missing or wrong; asks when there is no code.
  bool IsComplete();
  bool IsChanged() const;  // other than SetItem gave it, also by what the app knows
  void OnChildFocusGot(int ctrlId) override;

 protected:
  virtual void OnLinesChanged();  // hook: new lines, or the user changed one. Base empty
  virtual void OnValuesShown();   // hook: the lines have the values of an item, or none for a new one. Base empty

 private:
  std::vector<StringC> ShowValues(const ItemDataS&);
  void TakeBackFound();
  void OnItemId(int event, int);
  void OnCode(int event, int);
  void OnModel(int event, int);

  Ptr<InventoryModelC> m_model;
  ItemUseT m_use;
  GUI::ComboLineCtrlC *m_pointId = nullptr, *m_itemId = nullptr, *m_code = nullptr;
  Ptr<ABL::CommonSurveyModelC> m_codeModel;
  std::unique_ptr<AttributeLinesC> m_lines;
  ItemDataS m_shown, m_source;  // as SetItem gave it; what fills the lines of its code
  // What a known id has brought along, and what stood there before the first one.
  struct FoundS {
    ItemDataS replaced, brought;
  };
  std::optional<FoundS> m_found;
  StringC m_typedId;
  bool m_isWithoutId = false, m_isTyped = false;
  OBS::ObserverC m_onItemId{this, &ItemDialogC::OnItemId}, m_onCode{this, &ItemDialogC::OnCode},
      m_onLines{[this](int, int) { OnLinesChanged(); }}, m_onModel{this, &ItemDialogC::OnModel};
};

// F1 store, F2 find while the item id has the focus, F3 annotations, F4 last values, F5 default values. Closes with
// EC_KEY_CONT when the item is stored.
class ItemControllerC : public GUI::ControllerC {
 public:
  ItemControllerC(InventoryModelC*, ItemUseT, const ODM::DbTechnicalPointRefC& = {}, ABL::SurveyModelC* = nullptr);
  // Before it is shown: each store makes a further point at the place of the given one, until the user goes back.
  void SetBatch();
  void SetFurtherPoint();              // the same once. BeginItem shows its id and values, which the user may change
  ItemDialogC& GetItemDialog() const;  // after OnInitController
  const ODM::DbTechnicalPointRefC& GetPoint() const;
  void OnInitController() override;
  void OnControllerActivated() override;
  bool ConfirmClose(bool esc) override;  // after a shot it asks before typed text is lost
  bool IsTyped() const;
  void OnActiveControllerClosed(int id, int result) override;
  void OnControllerClosed(int result) override;
  void OnReturned() override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;

 protected:
  virtual std::unique_ptr<ItemDialogC> CreateItemDialog();
  virtual bool CheckItem(const ItemDataS&);  // hook before the write: may ask. Base true
  // Hook: the id belongs to the point of another item, which loses it. Base: asks.
  virtual bool MayMoveItemId(const ItemDataS&, const StringC& pointId);
  // Hook, inside the write: what belongs to the item. False: nothing is written.
  virtual bool StoreMore(const ODM::DbTechnicalPointRefC&, const ItemDataS&);
  // Hook after it: the next item begins with the code of this one, and with the id that follows.
  virtual void BeginNextFrom(const ItemDataS&);
  // Hook: now has the point of the item. Base: GoOn().
  virtual void OnItemStored(const ItemDataS& before, const ItemDataS& now);
  void GoOn();  // with the next item of a batch, or closes
  InventoryModelC& GetInventoryModel() const;

  // ---- What a page of a survey does in its own way, or has in common with this one

  virtual void MakeDialog();
  virtual void LayOutKeys();
  virtual bool BeginItem();    // shows what the page begins with. False: the user declines, or knows why not
  virtual bool FollowPoint();  // false: it was deleted, or the user declines what has changed
  virtual AnnotationsT GetAnnotations() const;
  virtual void TakeAnnotations(const AnnotationsT&);
  void ProposeItemId(const StringC& code = {});
  bool IsOfOtherCode(const StringC& itemId, const StringC& code) const;  // a known item. False also without a code
  void CheckProposedId(ItemDataS&) const;
  bool AskForItemId(ItemDataS&, const StringC& pointId);

  const ItemUseT m_use;
  const Ptr<ABL::SurveyModelC> m_survey;
  ItemDialogC* m_dialog = nullptr;
  std::optional<AnnotationsT> m_typedAnnotations;  // not stored yet
  StringC m_nextId;                                // as it was proposed

 private:
  bool Begin();
  bool LoadPoint();
  bool TakeFreePointId();  // for the next item of a batch
  bool FindPointAnew();    // false: it was deleted
  bool ShowChanges();      // false: the user declines
  bool BeginBatchItem();
  void SkipUsedPointId();
  void RenewItemId();
  ODM::DbTechnicalPointRefC Write(const ItemDataS&);  // null: nothing is written, the user knows why
  void OnAnnotation(int index, int);

  ODM::DbTechnicalPointRefC m_point, m_shot;  // m_shot: as it was measured; its mean may stand for it
  enum class StoresT { Item, FurtherPoint, FurtherPoints } m_stores = StoresT::Item;  // at the place of the given one
  StringC m_pointId;
  ItemDataS m_before;   // as it is stored
  ItemDataS m_offered;  // what the page began with
  OBS::ObserverC m_onAnnotation{this, &ItemControllerC::OnAnnotation};
};

// Finds an item by the end of its id. Of several the user chooses one, from 20 at most. Closes with EC_KEY_CONT.
class FindItemControllerC : public GUI::ControllerC {
 public:
  // Over the table of a catalogue: only what that shows.
  FindItemControllerC(InventoryModelC*, bool alsoInDataFile);
  const ItemDataS& GetFound() const;
  void OnF1Pressed() override;
  void OnActiveDialogClosed(int id, int result) override;

 private:
  void Search(const StringC& ending);
  bool m_alsoInDataFile;
  std::vector<ItemDataS> m_matches;
  ItemDataS m_found;
  GUI::ComboLineCtrlC* m_ending = nullptr;
  GUI::ListMultiColCtrlC* m_list = nullptr;
  OBS::ObserverC m_onList;
};
}
