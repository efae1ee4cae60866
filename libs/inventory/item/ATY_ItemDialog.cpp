#include "app/HostNumbers.h"
#include "base/HostTexts.h"
#include "base/Queue.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "inventory/item/ATY_Item.h"
#include "inventory/rules/ATY_Messages.h"

namespace ATY {
AttributeLinesC::FillT GetUsualFill() {
  constexpr unsigned codingKey = 140, lastValues = 1;
  CPI::ConfigSetArchiveC archive(0, codingKey);
  unsigned value = lastValues;
  if (archive.Open())
    for (int i = 0; i < 4; ++i)
      if (!archive.Read(value)) return AttributeLinesC::Last;
  return value == lastValues ? AttributeLinesC::Last : AttributeLinesC::Default;
}

ItemDialogC::ItemDialogC(InventoryModelC& model, ItemUseT use, ABL::SurveyModelC* survey)
    : m_model(&model), m_use(use), m_codeModel(new ABL::CommonSurveyModelC) {
  if (use == IU_Page) {
    const bool isGnss = dynamic_cast<GBL::SurveyModelC*>(survey);
    for (const int kind : {ABL::LINE_POINT_ID, isGnss ? ABL::LINE_ANTENNA_HEIGHT : ABL::LINE_REFLECTOR_HEIGHT}) {
      auto* line = GUIEx::AddHostLine(*this, kind, survey);
      if (QTN_ASSERT(line)) line->SetId(kind);
    }
  } else {
    m_pointId = GUI::AddOutput(*this, GUI::ComboLineCtrlC::IC_String, HostText(HOST_PointId));
    m_pointId->SetId(L_PointId);
  }
  m_itemId = AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_String));
  m_itemId->SetId(L_ItemId);
  m_itemId->SetCaption(Text(P_ATY_ITEM_ID));
  m_itemId->SetEmptyAllowed(true);
  m_itemId->GetStringInputCtrl()->SetCharsCountMax(MAX_ITEM_ID);
  m_itemId->SetHidden(!model.settings.useItemId);
  m_onItemId.Attach(m_itemId->GetSubject());
  m_onModel.Attach(model.GetSubject());
  m_code = GUIEx::AddHostLine(*this, ABL::LINE_CODE, m_codeModel.Get());
  m_code->SetId(L_Code);
  if (m_pointId) Group(m_pointId, m_code);
  m_lines = std::make_unique<AttributeLinesC>(*this, model);
  m_onLines.Attach(m_lines->GetSubject());
  m_onCode.Attach(m_codeModel->GetCodeSubject());
}

ItemDialogC::~ItemDialogC() { BSS::EventQueueC::Ui().Cancel(this); }

void ItemDialogC::SetPointId(const StringC& id, bool mayChange) {
  if (!m_pointId) return;
  m_pointId->GetStringInputCtrl()->SetString(id);
  if (!mayChange) return;
  m_pointId->SetCtrlState(GUI::BaseCtrlC::CS_ReadWrite);
  m_pointId->SetEmptyAllowed(false);
  m_pointId->GetStringInputCtrl()->SetCharsCountMax(ODM::DbAbstractPointC::MAX_POINT_ID_SIZE);
  m_pointId->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId);
}
StringC ItemDialogC::GetPointId() const { return m_pointId ? m_pointId->GetStringInputCtrl()->GetString() : StringC(); }
AttributeLinesC& ItemDialogC::GetLines() const { return *m_lines; }
void ItemDialogC::LockItemId(bool on) {
  m_itemId->SetCtrlState(on ? GUI::BaseCtrlC::CS_FocusUnable : GUI::BaseCtrlC::CS_ReadWrite);
}
bool ItemDialogC::TakeOtherId(const StringC&) { return false; }
void ItemDialogC::LeaveOutItemId() {
  m_isWithoutId = true;
  m_itemId->SetHidden(true);
}
bool ItemDialogC::UsesItemId() const { return m_model->settings.useItemId && !m_isWithoutId; }
void ItemDialogC::LockCode(bool on) {
  m_code->SetCtrlState(on ? GUI::BaseCtrlC::CS_FocusUnable : GUI::BaseCtrlC::CS_ReadWrite);
}

ItemDataS ItemDialogC::GetItem() const {
  return {UsesItemId() ? m_typedId : StringC(), m_codeModel->GetCodeText(), {}, m_lines->GetValues()};
}

std::vector<StringC> ItemDialogC::SetItem(const ItemDataS& item, bool isTyped) {
  m_isTyped = isTyped;
  m_typedId = item.itemId;
  m_itemId->GetStringInputCtrl()->SetString(item.itemId);
  m_found.reset();
  const auto misfits = ShowValues(item);
  m_shown = GetItem();
  OnValuesShown();
  return misfits;
}
std::vector<StringC> ItemDialogC::ShowValues(const ItemDataS& item) {
  m_source = item;
  ChooseCode(item.code);
  m_source.code = m_codeModel->GetCodeText();  // as the job writes it
  m_lines->SetCode(m_source.code);
  return m_lines->SetValues(item);
}
bool ItemDialogC::IsChanged() const { return GetItem() != m_shown; }

// The lines of the item's own code have its values again, those of another one are empty, or what a new item begins
// with.
void ItemDialogC::OnCode(int, int) {
  const StringC code = m_codeModel->GetCodeText();
  if (code == m_lines->GetCode()) return;
  m_lines->SetCode(code);
  if (code == m_source.code && !m_source.values.empty())
    m_lines->SetValues(m_source);
  else if (m_model->GetSetup().fillsLines)
    m_lines->Fill(GetUsualFill());
  OnValuesShown();
}
void ItemDialogC::ChooseCode(const StringC& code) {
  ODM::DbDatabaseC* job = m_model->GetDatabase();
  m_codeModel->SetCode(job ? FindPointCode(*job, code) : ODM::DbCodeDescriptorRefC());
}
void ItemDialogC::OnModel(int event, int) {
  if (event == InventoryModelC::EV_Rules) m_itemId->SetHidden(!UsesItemId());
}

void ItemDialogC::OnLinesChanged() {}
void ItemDialogC::OnValuesShown() {}

void ItemDialogC::OnItemId(int event, int) {
  if (event == GUI::CE_EditEnd) TypeItemId(m_itemId->GetStringInputCtrl()->GetString());
}
void ItemDialogC::TypeItemId(const StringC& id) {
  m_itemId->GetStringInputCtrl()->SetString(id);
  if (id == m_typedId) return;
  m_typedId = id;
  ItemDataS found;
  const bool isOwn = !id.IsEmpty() && IsSame(id, m_shown.itemId);  // back again: its values are those on the page
  if (isOwn || !m_model->FindItem(id, found)) return TakeBackFound();
  found.itemId = id;
  TakeFound(found);
}
bool ItemDialogC::IsTyped() const {
  return m_found ? GetItem() != m_found->brought : m_isTyped || (!m_shown.itemId.IsEmpty() && IsChanged());
}
void ItemDialogC::ReadItemIdAnew() {
  if (IsTyped()) return;
  m_shown.itemId.Empty();
  TypeItemId(std::exchange(m_typedId, {}));
}
// The known id was mistyped: what it brought along goes, what was typed since stays.
void ItemDialogC::TakeBackFound() {
  if (!m_found) return;
  auto [item, found] = *std::exchange(m_found, {});
  const ItemDataS now = GetItem();
  if (now.code != found.code) return;
  for (auto& [name, value] : item.values)
    if (item.code == now.code && !(found.Get(name) == now.Get(name))) value = now.Get(name);
  ShowValues(item);
  OnValuesShown();
}
void ItemDialogC::TakeFound(const ItemDataS& found) {
  m_typedId = found.itemId;
  m_itemId->GetStringInputCtrl()->SetString(found.itemId);
  if (found.code.IsEmpty()) return TakeBackFound();
  if (!m_found) m_found = {GetItem(), {}};
  const auto misfits = ShowValues(found);
  OnValuesShown();
  m_found->brought = GetItem();
  // Enter moves the focus on after the id is taken.
  BSS::EventQueueC::Ui().Post(
      [this] {
        if (auto* first = m_lines->FindFirst()) first->SetFocus();
      },
      this);
  if (!misfits.empty()) Warn(8440, M_ATY_WRN_8440, found.itemId, JoinNames(misfits));
}

bool ItemDialogC::IsComplete() {
  if (const StringC id = GetItem().itemId; !IsValidItemId(id)) {
    m_itemId->SetFocus();
    return Warn(0, M_ATY_BAD_ITEM_ID, id);
  }
  if (m_use != IU_Edit && m_codeModel->GetCodeText().IsEmpty() && !Ask(8458, M_ATY_WRN_8458)) {
    m_code->SetFocus();
    return false;
  }
  GUI::ComboLineCtrlC* missing = m_pointId && m_pointId->IsEmpty() ? m_pointId : m_lines->FindMissing();
  if (!missing) return true;
  GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, HostText(HOST_EnterValueFor, missing->GetCaption()));
  missing->SetFocus();
  return false;
}

// The key looks for an item id, so it belongs to that line.
void ItemDialogC::OnChildFocusGot(int ctrlId) {
  StandardDialogC::OnChildFocusGot(ctrlId);
  if (!GetController()) return;
  const int key = m_use == IU_Page ? GUI::FK6 : GUI::FK2;
  if (ctrlId == L_ItemId)
    SetFunctionKey(key, Text(K_ATY_FIND), GetController());
  else
    RemoveFunctionKey(key);
  RefreshFunctionKeys();
}
}
