#include "inventory/item/ATY_AttributeLines.h"

#include "base/HostTexts.h"
#include "job/Values.h"

namespace ATY {
namespace {
using VariantT = ODM::DbVariantC;
using DefinitionT = ODM::DbCodeAttributeDescriptorC;
using LineT = CodeAttributeCombolineC;
constexpr int MAX_TEXT = 48, ID_NoValue = 0;

int KindOf(const DefinitionT& definition, bool isLength) {
  if (definition.GetStatus() & DefinitionT::CAS_HasChoiceList) return LineT::IC_ComboBox;
  if (definition.GetValueType() == VariantT::VT_Long) return LineT::IC_Int;
  if (definition.GetValueType() != VariantT::VT_Real) return LineT::IC_String;
  return isLength ? LineT::IC_Distance : LineT::IC_Float;
}
}

// ---- one attribute

CodeAttributeCombolineC::CodeAttributeCombolineC(const ODM::DbCodeAttributeDescriptorRefC& definition,
                                                 const AttributeC* rules, bool readOnly, bool isLength)
    : ComboLineCtrlC(KindOf(*definition, isLength)),
      m_rules(rules ? *rules : AttributeC{}),
      m_choices(GetChoices(*definition)),
      m_definition(definition),
      m_type(definition->GetValueType()),
      m_isMandatory(definition->GetStatus() & DefinitionT::CAS_Mandatory),
      m_hasOwnValue(false),
      m_isLength(KindOf(*definition, isLength) == IC_Distance) {
  SetCaption(definition->GetName());
  SetEmptyAllowed(true);  // what is missing is asked for when the item is stored
  VariantT low, high;
  if (auto* number = GetValueInputCtrl(); number && definition->GetRange(low, high))
    number->SetRangeStd(ToNumber(low), ToNumber(high));
  if (auto* text = GetStringInputCtrl()) text->SetCharsCountMax(MAX_TEXT);
  if (GetComboBoxInputCtrl()) Offer(m_choices);
  const bool isFixed = definition->GetStatus() & DefinitionT::CAS_Fixed;
  if (isFixed) SetValue(definition->GetDefaultValue());
  m_hasOwnValue = isFixed && !definition->GetDefaultValue().IsEmpty();
  if (isFixed || readOnly) SetCtrlState(CS_FocusUnable);
}

// NaN: none. A text may be a number, too.
double CodeAttributeCombolineC::ToNumber(const VariantT& value) const {
  if (m_isLength) return GetLength(value);
  const bool isReal = value.GetValueType() == VariantT::VT_Real || value.GetValueType() == VariantT::VT_Float;
  if (isReal && value.GetUnit() != VariantT::U_Length) return value.GetReal();
  double number = 0;
  return GetVariantString(value).ToDouble(number) ? number : std::numeric_limits<double>::quiet_NaN();
}

bool CodeAttributeCombolineC::IsMandatory() const { return m_isMandatory; }
bool CodeAttributeCombolineC::IsShown() const { return !IsHidden(); }
bool CodeAttributeCombolineC::CanBeTyped() const { return IsShown() && GetCtrlState() == CS_ReadWrite; }

StringC CodeAttributeCombolineC::GetChoice() const {
  const auto* box = const_cast<CodeAttributeCombolineC*>(this)->GetComboBoxInputCtrl();
  return box && box->GetSelectedId() > ID_NoValue ? box->GetSelectedStr() : StringC();
}

VariantT CodeAttributeCombolineC::GetValue() const {
  auto& self = const_cast<CodeAttributeCombolineC&>(*this);
  if (!IsShown()) return {};
  if (self.GetComboBoxInputCtrl()) return ToVariant(GetChoice(), m_type);
  if (auto* text = self.GetStringInputCtrl()) return ToVariant(text->GetString(), m_type);
  const double number = self.GetValueInputCtrl()->GetValue();
  if (!std::isfinite(number)) return {};
  if (m_isLength) return MakeLength(number);
  return m_type == VariantT::VT_Long ? VariantT(VariantT::VT_Long, std::llround(number))
                                     : VariantT(VariantT::VT_Real, number);
}

bool CodeAttributeCombolineC::SetValue(const VariantT& value) {
  if (m_hasOwnValue) return true;
  const StringC text = GetVariantString(value);
  if (auto* box = GetComboBoxInputCtrl()) {
    if (text.IsEmpty()) return box->SetSelectedId(ID_NoValue);
    const auto isIt = [&](const StringC& choice) { return QVB::IsSameValue(choice, value); };
    const auto found = std::ranges::find_if(m_offered, isIt);
    return found != m_offered.end() && box->SetSelectedId(int(found - m_offered.begin()) + 1);
  }
  if (auto* input = GetStringInputCtrl()) {
    input->SetCharsCountMax(std::max(MAX_TEXT, text.GetLength()));  // longer ones came from elsewhere, and stay whole
    return input->SetString(text);
  }
  auto* input = GetValueInputCtrl();
  const double number = ToNumber(value);
  double low = 0, high = 0;
  if (!text.IsEmpty() && !std::isfinite(number)) return false;
  if (m_type == VariantT::VT_Long && std::isfinite(number) && number != std::round(number)) return false;
  if (input->GetRange(low, high) && (number < low || number > high)) return false;
  input->SetValue(number);
  return true;
}

bool CodeAttributeCombolineC::Offer(const std::vector<StringC>& choices) {
  auto* box = GetComboBoxInputCtrl();
  if (box->GetItemCount() > 0 && choices == m_offered) return false;
  const StringC chosen = GetChoice();
  m_offered = choices;
  box->RemoveAllItems();
  box->AddItem(HostText(HOST_Dashes), ID_NoValue);
  for (size_t i = 0; i < choices.size(); ++i) box->AddItem(choices[i], int(i) + 1);
  const bool isKept = !chosen.IsEmpty() && box->SetSelectedStr(chosen);
  if (!isKept) box->SetSelectedId(ID_NoValue);
  return !isKept && !chosen.IsEmpty();
}

// ---- all of a code

AttributeLinesC::AttributeLinesC(GUI::StandardDialogC& page, InventoryModelC& model, bool readOnly)
    : m_page(page), m_model(&model), m_isReadOnly(readOnly) {
  m_onModel.Attach(model.GetSubject());
}

void AttributeLinesC::SetCode(const StringC& code) {
  if (code == m_code) return;
  m_code = code;
  MakeLines();
  m_subject.Notify(1, 0);
}

const StringC& AttributeLinesC::GetCode() const { return m_code; }

// The lines of other rules get what was typed.
void AttributeLinesC::OnModel(int event, int) {
  if (event != InventoryModelC::EV_Rules) return;
  const auto typed = GetValues();
  MakeLines();
  PutValues(typed);
  m_subject.Notify(1, 0);
}

void AttributeLinesC::FollowJob() {
  ODM::DbDatabaseC* job = m_model->GetDatabase();
  if (job && !std::ranges::equal(GetAttributes(FindPointCode(*job, m_code)), m_lines, {}, {}, &LineT::m_definition))
    OnModel(InventoryModelC::EV_Rules, 0);
}

void AttributeLinesC::MakeLines() {
  m_onLine.Detach();
  for (LineT* line : std::exchange(m_lines, {}))
    m_page.DeleteCtrl(line);  // the focus moves, and its page asks for lines
  ODM::DbDatabaseC* job = m_model->GetDatabase();
  if (!job) return;
  const CodeC* rules = m_model->GetCodelist().FindCode(m_code);
  for (const auto& definition : GetAttributes(FindPointCode(*job, m_code))) {
    auto line = std::make_unique<LineT>(definition, rules ? rules->FindAttribute(definition->GetName()) : nullptr,
                                        m_isReadOnly, m_model->IsLength(definition->GetName()));
    line->SetId(FIRST_ID + int(m_lines.size()));
    m_lines.push_back(m_page.AddCtrl(std::move(line)));
    m_onLine.Attach(m_lines.back()->GetSubject());
  }
  Arrange();
}

std::vector<StringC> AttributeLinesC::SetValues(const ItemDataS& item) {
  PutValues(item.values);
  std::vector<StringC> misfits;
  for (const auto& [name, value] : item.values) {
    const LineT* line = Find(name);
    const bool isTaken = line && !line->GetValue().IsEmpty();
    if (!GetVariantString(value).IsEmpty() && !isTaken) misfits.push_back(name);
  }
  return misfits;
}

// A value may only be offered, or its line shown, once others have theirs.
void AttributeLinesC::PutValues(const std::vector<std::pair<StringC, VariantT>>& values) {
  for (LineT* line : m_lines) line->SetValue({});
  std::vector<const std::pair<StringC, VariantT>*> open;
  for (const auto& value : values)
    if (!value.second.IsEmpty()) open.push_back(&value);
  const auto take = [this](const auto* value) {
    LineT* line = Find(value->first);
    return line && line->IsShown() && line->SetValue(value->second);
  };
  do {
    Arrange();
  } while (std::erase_if(open, take) > 0);
}

std::vector<std::pair<StringC, VariantT>> AttributeLinesC::GetValues() const {
  std::vector<std::pair<StringC, VariantT>> values;
  for (const LineT* line : m_lines) values.emplace_back(line->GetCaption(), line->GetValue());
  return values;
}

void AttributeLinesC::Fill(FillT what, bool keepTyped) {
  std::vector<std::pair<StringC, VariantT>> values;
  for (const LineT* line : m_lines) {
    const DefinitionT& definition = *line->m_definition;
    const bool isFixed = definition.GetStatus() & DefinitionT::CAS_Fixed;  // what nobody can type is that of one item
    const bool hasLast = !isFixed && definition.GetStatus() & DefinitionT::CAS_HasLast;
    VariantT value = what == Default ? definition.GetDefaultValue() : hasLast ? definition.GetLastValue() : VariantT();
    if (value.IsEmpty() && keepTyped && (isFixed || line->m_choices.empty())) value = line->GetValue();
    values.emplace_back(line->GetCaption(), value);
  }
  PutValues(values);
  for (size_t i = 0; i < m_lines.size(); ++i)  // for when the user's choice shows it
    if (!m_lines[i]->IsShown()) m_lines[i]->SetValue(values[i].second);
}

CodeAttributeCombolineC* AttributeLinesC::Find(const StringC& attribute) const {
  const auto found = std::ranges::find(m_lines, attribute, &LineT::GetCaption);
  return found == m_lines.end() ? nullptr : *found;
}
CodeAttributeCombolineC* AttributeLinesC::FindFirst() const {
  const auto found = std::ranges::find_if(m_lines, &LineT::CanBeTyped);
  return found == m_lines.end() ? nullptr : *found;
}
CodeAttributeCombolineC* AttributeLinesC::FindMissing() const {
  const auto found = std::find_if(m_lines.begin(), m_lines.end(), [](const LineT* line) {
    return line->CanBeTyped() && line->IsMandatory() && line->GetValue().IsEmpty();
  });
  return found == m_lines.end() ? nullptr : *found;
}
OBS::SubjectC& AttributeLinesC::GetSubject() { return m_subject; }

void AttributeLinesC::OnLine(int event, int) {
  if (event != GUI::CE_SelectionChanged && event != GUI::CE_EditEnd && event != GUI::CE_ValueStepped) return;
  Arrange();
  m_subject.Notify(1, 0);
}

// ---- by the rules

bool AttributeLinesC::Applies(const LineT& line, size_t depth) const {
  if (line.m_rules.conditions.empty()) return true;
  const AttributeParentConditionC& condition = line.m_rules.conditions.front();
  const LineT* parent = Find(condition.parent);
  return parent && depth < m_lines.size() && std::ranges::count(condition.values, parent->GetChoice()) &&
         Applies(*parent, depth + 1);
}

// In the order of the rules, else in that of the job.
std::vector<StringC> AttributeLinesC::GetOffered(const LineT& line) const {
  std::vector<StringC> offered = line.m_choices;
  for (const AttributeChoiceListFilterC& filter : line.m_rules.filters) {
    const LineT* parent = Find(filter.parent);
    if (!parent || !Applies(*parent) || parent->GetChoice() != filter.parentValue) continue;
    std::vector<StringC> kept;
    for (const StringC& value : filter.values)
      if (std::ranges::count(offered, value) && !std::ranges::count(kept, value)) kept.push_back(value);
    offered = std::move(kept);
  }
  return offered;
}

// A value that is no longer offered goes, and with it perhaps what depends on it.
void AttributeLinesC::Arrange() {
  bool isSettled = false;
  for (size_t round = 0; !isSettled && round <= m_lines.size(); ++round) {
    isSettled = true;
    for (LineT* line : m_lines) {
      if (!line->GetComboBoxInputCtrl()) continue;
      if (line->Offer(GetOffered(*line))) isSettled = false;
      const bool isOnly = m_model->GetSetup().takesOnlyChoice && line->m_isMandatory && line->m_offered.size() == 1;
      if (isOnly && line->GetChoice().IsEmpty() && line->SetValue(line->m_offered.front())) isSettled = false;
    }
  }
  for (LineT* line : m_lines) line->SetHidden(!Applies(*line));
}
}
