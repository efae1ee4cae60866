#include "inventory/item/ATY_ItemPage.h"

#include "app/Deletion.h"
#include "app/Points.h"
#include "base/HostTexts.h"
#include "inventory/rules/ATY_Messages.h"

namespace ATY {
ItemPageC::ItemPageC(InventoryModelC* model, ABL::SurveyModelC* survey) : ItemControllerC(model, IU_Page, {}, survey) {}

// It may store before it was ever shown.
void ItemPageC::MakeDialog() {
  if (m_dialog) return;
  if (const auto annotations = std::exchange(GetInventoryModel().typedAnnotations, {})) TakeAnnotations(*annotations);
  ItemControllerC::MakeDialog();
  m_onCode.Attach(m_survey->GetCodeSubject());
  const ItemDataS typed = std::exchange(GetInventoryModel().typed, {});
  m_dialog->SetItem(typed);
  if (typed.itemId.IsEmpty()) ProposeItemId();
}

void ItemPageC::OnControllerClosed(int result) {
  m_onCode.Detach();
  if (m_dialog) {
    GetInventoryModel().typed = m_quickCode.IsEmpty() ? m_dialog->GetItem() : *m_next;
    if (m_hasNewAnnotations) GetInventoryModel().typedAnnotations = m_annotations;
  }
  ItemControllerC::OnControllerClosed(result);
}

void ItemPageC::LayOutKeys() {
  SetFunctionKey(GUI::FK6, HostText(HOST_Annotations), this);
  SetFunctionKey(GUI::FK4, HostText(HOST_Last), this);
  SetFunctionKey(GUI::FK5, HostText(HOST_Default), this);
}
void ItemPageC::OnF6Pressed() {
  if (m_dialog->HasFunctionKey(GUI::FK6))
    OnF2Pressed();
  else
    OpenAnnotations();
}
void ItemPageC::OpenAnnotations() {
  for (size_t i = 0; i < m_annotations.size(); ++i) m_annotations[i] = m_survey->GetAnnotation(int(i));
  ItemControllerC::OpenAnnotations();
}
void ItemPageC::TakeAnnotations(const AnnotationsT& texts) {
  ItemControllerC::TakeAnnotations(texts);
  for (size_t i = 0; i < texts.size(); ++i) m_survey->SetAnnotation(int(i), texts[i]);
}

// ---- the way of a point

void ItemPageC::TakeOtherFiles() {
  if (!m_dialog) return;
  m_dialog->ReadItemIdAnew();
  // Ids may count from now on.
  if (m_nextId.IsEmpty() && m_dialog->GetItem().itemId.IsEmpty() && !m_dialog->IsTyped()) ProposeItemId();
}

// The point of a quick code takes nothing from the page but an id that counts on.
void ItemPageC::ChooseCodeOnce(const StringC& code) {
  MakeDialog();
  const ItemDataS typed = m_dialog->GetItem();
  if (IsSame(code, typed.code)) return;
  if (m_quickCode.IsEmpty()) {
    KeepForNext();
    if (m_hasNewAnnotations) {
      m_nextNotes = m_annotations;
      TakeAnnotations({});
      m_hasNewAnnotations = false;
    }
  }
  m_quickCode = code;
  const bool takesId =
      GetInventoryModel().settings.itemIdMode != SettingsS::Typed && !IsOfOtherCode(typed.itemId, code);
  m_dialog->SetItem({takesId ? typed.itemId : StringC(), code, {}, {}});
  m_dialog->GetLines().Fill(AttributeLinesC::Default);
}
// Its measurement has failed: the page shows again what the next point gets.
void ItemPageC::OnCode(int, int) {
  if (!m_quickCode.IsEmpty() && !m_survey->GetQuickCode().IsValid()) PutBackTyped();
}
// The lines that are being measured know a sight by its quick code, which the item's code replaces then.
void ItemPageC::TellLines(const StringC& code) {
  const auto quick = m_survey->GetQuickCode();
  if (!m_quickCode.IsEmpty() || (quick.IsValid() && IsSame(quick->GetName(), code))) return;
  ODM::DbDatabaseC* job = GetInventoryModel().GetDatabase();
  const auto last = ABL::LinesAreasManagerC::Instance()->GetLastOfApp(GetInventoryModel().GetSetup().appId);
  const bool isTold = !m_left.empty() || HasLineCode(*job, code) || (last.IsValid() && BeginsWithItemOfItsCode(last));
  m_survey->SetQuickCode(isTold ? FindPointCode(*job, code) : ODM::DbCodeDescriptorRefC());
}
bool ItemPageC::PrepareStore(const StringC& pointId) {
  MakeDialog();
  m_reusedId = GetInventoryModel().TakeReusedItemId();
  if (m_quickCode.IsEmpty()) m_next.reset();
  if (!m_dialog->IsComplete()) return false;
  m_prepared = m_dialog->GetItem();
  if (!m_reusedId.IsEmpty()) m_prepared.itemId = m_reusedId;
  CheckProposedId(m_prepared);
  AskForCode(m_prepared, pointId);
  TellLines(m_prepared.code);
  return AskForItemId(m_prepared, pointId);
}

// A point that is measured once more keeps its code and values when the user wants that. What the lines show is then
// for the next point.
void ItemPageC::AskForCode(ItemDataS& item, const StringC& pointId) {
  m_left.clear();
  const auto known = GetInventoryModel().GetDatabase()->FindPoint(pointId);
  ODM::DbTechnicalPointIteratorC positions;
  if (!known.IsNull()) known->GetTechnicalPoints().Select(positions);
  if (!positions.First()) return;
  const ItemDataS before = ReadItem(positions.GetCurrent());
  if (before.code.IsEmpty()) return;
  const StringC code = item.code.IsEmpty() ? HostText(HOST_None) : item.code;
  const bool isSame = std::all_of(item.values.begin(), item.values.end(), [&](const auto& value) {
    return IsSame(GetVariantString(value.second), GetVariantString(before.Get(value.first)));
  });
  const bool isReplaced = !IsSame(item.code, before.code) ? Ask(0, M_ATY_CODE_MISSMATCH, pointId, code, before.code)
                                                          : isSame || Ask(0, M_ATY_ATTRIBUTE_MISSMATCH, pointId);
  if (isReplaced) {
    m_left = ABL::AskLinesToLeave(positions.GetCurrent(), before.code, item.code);
    return;
  }
  if (!m_next) KeepForNext();
  if (m_reusedId.IsEmpty()) item.itemId.Empty();
  item.code = before.code;
  item.values = before.values;
  item.isCodeKept = true;
}

bool ItemPageC::StoreTo(const ODM::DbTechnicalPointRefC& measured) {
  const auto point = GetItemPoint(measured);
  ItemDataS item = m_prepared;
  if (!m_dialog->UsesItemId()) item.itemId = GetItemId(point);  // not shown, so not changed
  if (item.point.IsValid()) ReleaseItemId(item.point, point);
  AnnotationsT texts = ReadAnnotations(point);
  const AnnotationsT typed = ReadAnnotations(measured);
  for (size_t i = 0; i < texts.size(); ++i)
    if (!typed[i].IsEmpty() && GetItemId(texts[i]).IsEmpty()) texts[i] = typed[i];
  ABL::LeaveLines(point, m_left);
  return StoreItem(point, item, &texts, measured);
}

void ItemPageC::TakeNext() {
  const ItemDataS shown = m_dialog->GetItem();
  if (!m_prepared.itemId.IsEmpty() && m_reusedId.IsEmpty())
    GetInventoryModel().UpdateItemIdGenerator(m_prepared.itemId);
  // Annotations typed here were those of the stored item. Others stay: the user sees them on the survey's own pages.
  const bool wereTyped = std::exchange(m_hasNewAnnotations, false);
  for (int i = 0; i < int(m_annotations.size()); ++i)
    if (wereTyped || i == ITEM_ANNOTATION) m_survey->SetAnnotation(i, {});
  const bool goesOn = m_next && (m_quickCode.IsEmpty() || IsSame(shown.code, m_quickCode));
  if (!goesOn) {
    m_next = ItemDataS{shown.itemId, shown.code, {}, {}};
    m_nextNotes.reset();
  }
  PutBackTyped(!goesOn);
}
void ItemPageC::KeepForNext() {
  m_next = m_dialog->GetItem();
  m_isNextTyped = m_dialog->IsTyped();
}
void ItemPageC::PutBackTyped(bool isNew) {
  ItemDataS next = *std::exchange(m_next, {});
  if (IsSame(next.itemId, m_prepared.itemId)) next.itemId.Empty();
  const StringC id = next.itemId;
  if (isNew) next.itemId.Empty();
  m_dialog->SetItem(next, !isNew && m_isNextTyped);
  if (const auto notes = std::exchange(m_nextNotes, {})) TakeAnnotations(*notes);
  m_quickCode.Empty();
  if (isNew) m_dialog->GetLines().Fill(GetUsualFill());
  if (id.IsEmpty())  // a known one brings its own values along
    ProposeItemId();
  else
    m_dialog->TypeItemId(id);
}
}
