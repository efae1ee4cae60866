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
  if (typed.itemId.IsEmpty())
    ProposeItemId();
  else if (GetInventoryModel().FindPoint(typed.itemId).IsNull())  // else the user wants that item at another point
    m_nextId = typed.itemId;
}

void ItemPageC::OnControllerClosed(int result) {
  m_onCode.Detach();
  ItemControllerC::OnControllerClosed(result);
}
void ItemPageC::KeepTyped() {
  if (!m_dialog) return;
  GetInventoryModel().typed = m_quickCode.IsEmpty() ? m_dialog->GetItem() : m_kept->item;
  GetInventoryModel().typedAnnotations = m_typedAnnotations;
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
    OnF3Pressed();
}
AnnotationsT ItemPageC::GetAnnotations() const {
  AnnotationsT texts;
  for (size_t i = 0; i < texts.size(); ++i) texts[i] = m_survey->GetAnnotation(int(i));
  return texts;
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
  if (code == typed.code) return;
  if (m_quickCode.IsEmpty()) {
    m_kept = {typed, IsTyped(), m_typedAnnotations};
    DropAnnotations();
  }
  m_quickCode = code;
  const bool takesId =
      GetInventoryModel().settings.itemIdMode != SettingsS::Typed && !IsOfOtherCode(typed.itemId, code);
  m_dialog->SetItem({takesId ? typed.itemId : StringC(), code, {}, {}});
  m_dialog->GetLines().Fill(AttributeLinesC::Default);
}
// Its measurement has failed: the page shows again what the next point gets.
void ItemPageC::OnCode(int, int) {
  if (!m_quickCode.IsEmpty() && !m_survey->GetQuickCode().IsValid()) ShowKept();
}
// The lines that are being measured know a sight by its quick code, which the item's code replaces then.
void ItemPageC::TellLines(const StringC& code) {
  const auto quick = m_survey->GetQuickCode();
  const bool isFree = quick.IsValid() && quick->GetCodeKind() == ODM::DbCodeDescriptorC::CK_Free;
  if (!m_quickCode.IsEmpty() || isFree || (quick.IsValid() && quick->GetName() == code)) return;
  ODM::DbDatabaseC* job = GetInventoryModel().GetDatabase();
  const auto last = ABL::LinesAreasManagerC::Instance()->GetLastOfApp(GetInventoryModel().GetSetup().appId);
  const bool isTold = !m_left.empty() || TakesOwnCodeAlone(*job, last, code);
  m_survey->SetQuickCode(isTold ? FindPointCode(*job, code) : ODM::DbCodeDescriptorRefC());
}
bool ItemPageC::PrepareStore(const StringC& pointId) {
  MakeDialog();
  m_reusedId = GetInventoryModel().TakeReusedItemId();
  if (m_quickCode.IsEmpty()) m_kept.reset();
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
  const bool isReplaced = item.code != before.code
                              ? Ask(0, M_ATY_CODE_MISSMATCH, pointId, code, before.code)
                              : item.HasValuesOf(before) || Ask(0, M_ATY_ATTRIBUTE_MISSMATCH, pointId);
  if (isReplaced) {
    m_left = ABL::AskLinesToLeave(positions.GetCurrent(), before.code, item.code);
    return;
  }
  if (!m_kept) m_kept = {m_dialog->GetItem(), m_dialog->IsTyped(), {}};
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
  ABL::LeaveLines(point, m_left);
  return StoreItem(point, item, ReadAnnotations(measured), measured);
}

void ItemPageC::TakeNext() {
  const ItemDataS shown = m_dialog->GetItem();
  if (!m_prepared.itemId.IsEmpty() && m_reusedId.IsEmpty())
    GetInventoryModel().UpdateItemIdGenerator(m_prepared.itemId);
  DropAnnotations();
  m_survey->SetAnnotation(ITEM_ANNOTATION, {});
  if (m_kept && (m_quickCode.IsEmpty() || shown.code == m_quickCode)) return ShowKept();
  m_kept.reset();
  m_quickCode.Empty();
  m_dialog->SetItem({{}, shown.code, {}, {}});
  m_dialog->GetLines().Fill(GetUsualFill());
  if (shown.itemId.IsEmpty() || IsSame(shown.itemId, m_prepared.itemId))
    ProposeItemId();
  else
    m_dialog->TypeItemId(shown.itemId);  // a known one brings its own values along
}
void ItemPageC::ShowKept() {
  KeptS kept = *std::exchange(m_kept, {});
  if (IsSame(kept.item.itemId, m_prepared.itemId)) kept.item.itemId.Empty();
  if (kept.isTyped && kept.item.itemId.IsEmpty() && m_dialog->UsesItemId())  // what was typed is of the item at hand
    kept.item.itemId = m_nextId = GetInventoryModel().GenerateItemId();
  m_dialog->SetItem(kept.item, kept.isTyped);
  if (kept.annotations) TakeAnnotations(*kept.annotations);
  m_quickCode.Empty();
  if (kept.item.itemId.IsEmpty()) ProposeItemId();
}
// Those typed here belong to one item. Others stay: the user sees them on the survey's own pages.
void ItemPageC::DropAnnotations() {
  if (m_typedAnnotations) TakeAnnotations({});
  m_typedAnnotations.reset();
}
}
