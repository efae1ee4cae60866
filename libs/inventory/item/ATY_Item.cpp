#include "inventory/item/ATY_Item.h"

#include "app/Deletion.h"
#include "app/Helpers.h"
#include "app/Points.h"
#include "base/HostTexts.h"
#include "base/Rsc.h"
#include "inventory/rules/ATY_Messages.h"
#include "measure/IdGenerator.h"

namespace ATY {
namespace {
enum { DLG_Item = 1, CTL_Annotations = 1, CTL_Find = 2 };

// An item id lies in the third one, and is not typed here.
class AnnotationsControllerC : public GUI::ControllerC {
 public:
  AnnotationsControllerC(const AnnotationsT& texts, bool usesItemId) {
    constexpr int maxLength = 30;
    constexpr std::array captions{HOST_Annotation1, HOST_Annotation2, HOST_Annotation3, HOST_Annotation4};
    auto* page = AddDialog(1, std::make_unique<GUI::StandardDialogC>(), true);
    page->SetTitle(Text(T_ATY_ANNOTATIONS));
    for (size_t i = 0; i < texts.size(); ++i) {
      auto* line = page->AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_String));
      line->SetId(int(i) + 1);
      line->SetCaption(HostText(captions[i]));
      line->SetEmptyAllowed(true);
      m_texts[i] = line->GetStringInputCtrl();
      m_texts[i]->SetCharsCountMax(std::max(maxLength, texts[i].GetLength()));
      m_texts[i]->SetString(texts[i]);
      if (i == ITEM_ANNOTATION && (usesItemId || !GetItemId(texts[i]).IsEmpty()))
        line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    }
    SetFunctionKey(GUI::FK1, HostText(HOST_Ok), this);
  }
  AnnotationsT GetTexts() const {
    AnnotationsT texts;
    for (size_t i = 0; i < texts.size(); ++i) texts[i] = m_texts[i]->GetString();
    return texts;
  }

 private:
  std::array<GUI::EditStringCtrlC*, 4> m_texts;
};
}

StringC GetFreePointId(ODM::DbDatabaseC& job, const StringC& id) {
  if (!job.FindPoint(id, true).IsValid()) return id;
  ABL::IdGeneratorC ids(ABL::IdGeneratorC::GK_Measured, nullptr, &job);
  ids.StartFrom(id);
  StringC next;
  return ids.GetNextPointId(next) ? next : StringC();
}

ItemControllerC::ItemControllerC(InventoryModelC* model, ItemUseT use, const ODM::DbTechnicalPointRefC& point,
                                 ABL::SurveyModelC* survey)
    : m_use(use), m_survey(survey), m_point(point), m_shot(use == IU_AfterStore ? point : ODM::DbTechnicalPointRefC()) {
  SetModel(model);
  if (point.IsValid()) m_pointId = point->GetPointId();
}
void ItemControllerC::SetBatch() { m_stores = StoresT::FurtherPoints; }
void ItemControllerC::SetFurtherPoint() { m_stores = StoresT::FurtherPoint; }
ItemDialogC& ItemControllerC::GetItemDialog() const { return *m_dialog; }
const ODM::DbTechnicalPointRefC& ItemControllerC::GetPoint() const { return m_point; }
InventoryModelC& ItemControllerC::GetInventoryModel() const { return dynamic_cast<InventoryModelC&>(*GetModel()); }
std::unique_ptr<ItemDialogC> ItemControllerC::CreateItemDialog() {
  return std::make_unique<ItemDialogC>(GetInventoryModel(), m_use, m_survey.Get());
}

// ---- life

void ItemControllerC::MakeDialog() {
  m_dialog = AddDialog(DLG_Item, CreateItemDialog(), true);
  m_dialog->SetTitle(Text(T_ATY_ITEM));
  LayOutKeys();
  if (m_survey) m_onAnnotation.Attach(m_survey->GetAnnotationSubject());
}
void ItemControllerC::OnInitController() {
  MakeDialog();
  ControllerC::OnInitController();
}

void ItemControllerC::LayOutKeys() {
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
  SetFunctionKey(GUI::FK3, HostText(HOST_Annotations), this);
  SetFunctionKey(GUI::FK4, HostText(HOST_Last), this);
  SetFunctionKey(GUI::FK5, HostText(HOST_Default), this);
}

void ItemControllerC::OnControllerActivated() {
  if (!Begin()) {
    Close(GUI::EC_KEY_ESC);
    return;
  }
  ControllerC::OnControllerActivated();
}

bool ItemControllerC::ConfirmClose(bool esc) {
  if (m_use != IU_AfterStore) return ControllerC::ConfirmClose(esc);
  return (!IsTyped() || Ask(0, M_ATY_DROP_ITEM)) && ControllerC::ConfirmClose(esc);
}
bool ItemControllerC::IsTyped() const {  // not before it was shown, when it opened beneath another app
  return m_typedAnnotations || (m_dialog && m_dialog->GetItem() != m_offered);
}

void ItemControllerC::OnControllerClosed(int result) {
  m_onAnnotation.Detach();
  if (m_survey) m_survey->SetAnnotation(ITEM_ANNOTATION, {});  // was that of this point
  if (result == GUI::EC_KEY_ESC && m_use != IU_Edit) GetInventoryModel().ResetItemIdGenerator();
  if (m_stores != StoresT::Item) SkipUsedPointId();
  ControllerC::OnControllerClosed(result);
}

// ---- what the page begins with

bool ItemControllerC::Begin() {
  if (!BeginItem()) return false;
  m_offered = m_dialog->GetItem();
  return true;
}
bool ItemControllerC::BeginItem() { return m_stores == StoresT::Item ? LoadPoint() : BeginBatchItem(); }

bool ItemControllerC::LoadPoint() {
  if (!QTN_ASSERT(m_point.IsValid())) return false;
  InventoryModelC& model = GetInventoryModel();
  if (m_use == IU_AfterStore) m_point = GetItemPoint(m_point);
  m_before = ReadItem(m_point, m_shot);
  const StringC reused = m_use == IU_AfterStore ? model.TakeReusedItemId() : StringC();
  m_dialog->SetPointId(m_point->GetPointId());
  ItemDataS shown = m_before;
  if (!m_dialog->UsesItemId()) shown.itemId.Empty();
  if (shown.code.IsEmpty() && m_use == IU_AfterStore) shown.code = model.lastCode;
  const auto misfits = m_dialog->SetItem(shown);
  if (!misfits.empty() && !Ask(8418, M_ATY_WRN_8418, JoinNames(misfits))) return false;
  if (m_use == IU_AfterStore && shown.itemId.IsEmpty()) {
    if (reused.IsEmpty())
      ProposeItemId(m_before.code);
    else
      m_dialog->TypeItemId(reused);
  }
  m_dialog->LockItemId(!reused.IsEmpty());
  return true;
}

bool ItemControllerC::TakeFreePointId() {
  StringC last = m_dialog->GetPointId();
  if (last.IsEmpty() && m_survey) last = m_survey->GetPointId();
  if (last.IsEmpty()) last = m_pointId;
  const StringC id = GetFreePointId(*GetInventoryModel().GetDatabase(), last);
  if (id.IsEmpty()) return Warn(8450, M_ATY_WRN_8450, last);
  m_dialog->SetPointId(id);
  return true;
}

bool ItemControllerC::BeginBatchItem() {
  if (!TakeFreePointId()) return false;
  m_before = {};
  m_typedAnnotations.reset();
  m_dialog->SetItem({{}, GetInventoryModel().lastCode, {}, {}});
  ProposeItemId();
  m_dialog->SetTitle(Text(T_ATY_BATCH_SURVEY, m_point->GetPointId()));
  return true;
}

void ItemControllerC::OnReturned() {
  ControllerC::OnReturned();
  if (m_dialog) {
    const bool isOffered = m_dialog->GetItem() == m_offered;
    m_dialog->GetLines().FollowJob();
    if (isOffered) m_offered = m_dialog->GetItem();  // nothing was typed yet
  }
  if (FollowPoint())
    RenewItemId();
  else
    Close(GUI::EC_KEY_ESC);
}
// A survey in front may have measured the point anew, or taken the id that is shown for the next one. What else has
// changed there is shown where nothing was typed yet.
bool ItemControllerC::FollowPoint() {
  if (m_stores == StoresT::FurtherPoint) return m_point.IsValid();
  return FindPointAnew() && (m_stores == StoresT::Item ? ShowChanges() : TakeFreePointId());
}
// The proposed one may belong to another item by now.
void ItemControllerC::RenewItemId() {
  if (!m_dialog || m_nextId.IsEmpty()) return;
  ItemDataS shown = m_dialog->GetItem();
  const auto owner = GetInventoryModel().FindPoint(m_nextId);
  if (shown.itemId != m_nextId || owner.IsNull() || owner->GetPointId() == m_dialog->GetPointId()) return;
  if (shown == m_offered && !m_dialog->IsTyped()) return ProposeItemId();
  shown.itemId = m_nextId = GetInventoryModel().GenerateItemId();  // what was typed is of the item at hand
  m_dialog->SetItem(shown, true);
}
bool ItemControllerC::ShowChanges() {
  m_dialog->SetPointId(m_pointId);
  return m_dialog->GetItem() != m_offered || ReadItem(m_point, m_shot) == m_before || Begin();
}
bool ItemControllerC::FindPointAnew() {
  if (!m_point.IsValid()) m_point = FindShot(*GetInventoryModel().GetDatabase(), m_pointId);
  if (!m_point.IsValid()) return false;
  m_pointId = m_point->GetPointId();
  if (m_stores == StoresT::Item) m_point = GetItemPoint(m_point);
  return true;
}

// A derived point may have taken the id that the survey shows for its next one.
void ItemControllerC::SkipUsedPointId() {
  ODM::DbDatabaseC* job = GetInventoryModel().GetDatabase();
  if (!m_survey || !job) return;
  const StringC shown = m_survey->GetPointId(), next = GetFreePointId(*job, shown);
  if (!next.IsEmpty() && next != shown) m_survey->SetPointId(next, false);
}

bool ItemControllerC::IsOfOtherCode(const StringC& itemId, const StringC& code) const {
  ItemDataS known;
  return !code.IsEmpty() && GetInventoryModel().FindItem(itemId, known) && !known.code.IsEmpty() && known.code != code;
}
// Who has chosen the code already, with a quick code, means none of the list's items of another one.
void ItemControllerC::ProposeItemId(const StringC& code) {
  m_nextId.Empty();
  if (!m_dialog->UsesItemId()) return;
  m_nextId = GetInventoryModel().GenerateItemId();
  if (IsOfOtherCode(m_nextId, code)) m_nextId.Empty();
  m_dialog->TypeItemId(m_nextId);
  m_offered = m_dialog->GetItem();
}

// A tag that is read while the page is open names the item.
void ItemControllerC::OnAnnotation(int index, int) {
  if (index != ITEM_ANNOTATION || !m_dialog || !m_dialog->UsesItemId()) return;
  const StringC id = GetItemId(m_survey->GetAnnotation(ITEM_ANNOTATION));
  if (!id.IsEmpty() && !m_dialog->TakeOtherId(id)) m_dialog->TypeItemId(id);
}

// ---- keys

void ItemControllerC::OnF2Pressed() {
  if (!m_dialog->UsesItemId()) return;
  QTN_ASSERT(Run(CTL_Find, [this] { return std::make_unique<FindItemControllerC>(&GetInventoryModel(), true); }));
}
void ItemControllerC::OnF3Pressed() {
  QTN_ASSERT(Run(CTL_Annotations, [this] {
    AnnotationsT texts = GetAnnotations();
    const bool usesItemId = m_dialog->UsesItemId();
    if (usesItemId) texts[ITEM_ANNOTATION] = MarkItem(texts[ITEM_ANNOTATION], m_dialog->GetItem().itemId);
    return std::make_unique<AnnotationsControllerC>(texts, usesItemId);
  }));
}
AnnotationsT ItemControllerC::GetAnnotations() const {
  if (m_typedAnnotations) return *m_typedAnnotations;
  return m_stores == StoresT::Item ? ReadAnnotations(m_point) : AnnotationsT();
}
void ItemControllerC::TakeAnnotations(const AnnotationsT& texts) { m_typedAnnotations = texts; }
void ItemControllerC::OnF4Pressed() { m_dialog->GetLines().Fill(AttributeLinesC::Last, true); }
void ItemControllerC::OnF5Pressed() { m_dialog->GetLines().Fill(AttributeLinesC::Default, true); }

void ItemControllerC::OnActiveControllerClosed(int id, int result) {
  GUI::ControllerC* closed = GetController(id);
  if (result == GUI::EC_KEY_CONT) {
    if (const auto* annotations = dynamic_cast<AnnotationsControllerC*>(closed)) {
      AnnotationsT texts = annotations->GetTexts();
      if (m_dialog->UsesItemId()) texts[ITEM_ANNOTATION] = GetAnnotations()[ITEM_ANNOTATION];  // goes with the item
      TakeAnnotations(texts);
    }
    if (const auto* find = dynamic_cast<FindItemControllerC*>(closed))
      if (!m_dialog->TakeOtherId(find->GetFound().itemId)) m_dialog->TakeFound(find->GetFound());
  }
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
}

// ---- store

void ItemControllerC::OnF1Pressed() {
  if (!m_dialog->IsComplete()) return;
  ItemDataS item = m_dialog->GetItem();
  CheckProposedId(item);
  if (!CheckItem(item) || !AskForItemId(item, m_dialog->GetPointId())) return;
  // After a shot the app may have more to store than the page shows. By the rules it may show other values than the
  // job.
  const bool isNew = m_use != IU_Edit || m_dialog->IsChanged() || m_typedAnnotations || !item.HasValuesOf(m_before);
  item.point = isNew ? Write(item) : m_point;
  if (item.point.IsNull()) return;
  if (m_use != IU_Edit) BeginNextFrom(item);
  OnItemStored(m_before, item);
}
void ItemControllerC::BeginNextFrom(const ItemDataS& item) {
  InventoryModelC& model = GetInventoryModel();
  model.lastCode = item.code;
  if (!item.itemId.IsEmpty()) model.UpdateItemIdGenerator(item.itemId);
}
bool ItemControllerC::CheckItem(const ItemDataS&) { return true; }
bool ItemControllerC::StoreMore(const ODM::DbTechnicalPointRefC&, const ItemDataS&) { return true; }
void ItemControllerC::OnItemStored(const ItemDataS&, const ItemDataS&) { GoOn(); }
void ItemControllerC::GoOn() {
  if (m_stores != StoresT::FurtherPoints || !Begin()) Close(GUI::EC_KEY_CONT);
}

// What stands between two listed items has no id of theirs, else the next ones would get each other's values. But the
// list may also be out of date.
void ItemControllerC::CheckProposedId(ItemDataS& item) const {
  ItemDataS listed;
  if (item.itemId != m_nextId || !IsOfOtherCode(item.itemId, item.code)) return;
  if (!GetInventoryModel().FindItem(item.itemId, listed) || listed.point.IsValid()) return;
  if (!Ask(0, M_ATY_OTHER_IN_FILE, item.itemId, listed.code, item.code)) item.itemId.Empty();
}

// The item gets the point that has the id so far. It is looked up here: a job that cannot be read must not pass for an
// id that is free.
bool ItemControllerC::AskForItemId(ItemDataS& item, const StringC& pointId) {
  item.point = GetInventoryModel().FindPoint(item.itemId);
  return item.point.IsNull() || item.point->GetPointId() == pointId || MayMoveItemId(item, pointId);
}
bool ItemControllerC::MayMoveItemId(const ItemDataS& item, const StringC& pointId) {
  const StringC owner = item.point->GetPointId();
  return Ask(8439, M_ATY_WRN_8439, item.itemId, owner, pointId, owner);
}

// The further point, the item, and what its former point loses: all of it or nothing.
ODM::DbTechnicalPointRefC ItemControllerC::Write(const ItemDataS& item) {
  const bool isOfPoint = m_stores == StoresT::Item;
  const StringC pointId = m_dialog->GetPointId();
  ItemDataS written = item;
  // Not shown, so not changed.
  if (!m_dialog->UsesItemId()) written.itemId = isOfPoint ? GetItemId(m_point) : StringC();
  // A quick code may be shown in its place.
  written.isCodeKept = isOfPoint && !m_dialog->IsChanged() && ReadItem(m_point) == m_before;
  std::vector<ODM::DbFeatureRefC> left;
  if (isOfPoint) left = ABL::AskLinesToLeave(m_point, m_before.code, item.code);
  ODM::DbTechnicalPointRefC point;
  const bool isDone = ABL::WriteToJob(m_point->GetDatabase(), [&] {
    point = isOfPoint ? m_point : CreateDerivedPoint(m_point, pointId);
    if (point.IsNull()) return false;
    if (written.point.IsValid()) ReleaseItemId(written.point, point);
    ABL::LeaveLines(point, left);
    return StoreItem(point, written, m_typedAnnotations, m_shot) && StoreMore(point, written);
  });
  if (isDone && !isOfPoint) RSC::Announce(6, "POINT_STORED", HostText(HOST_PointStored, pointId));
  return isDone ? point : ODM::DbTechnicalPointRefC();
}
}
