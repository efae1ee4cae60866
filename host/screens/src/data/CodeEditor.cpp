#include "data/CodeEditor.h"

#include "app/Points.h"
#include "job/Transaction.h"

namespace ABL {
namespace {
using namespace Screens;
using VariantT = ODM::DbVariantC;
using DefinitionT = ODM::DbCodeAttributeDescriptorC;
constexpr int MAX_TEXT = 48, ID_NoChoice = -2;

StringC ToText(const VariantT& value) {
  StringC text;
  return QVB::ValueText(value, text) ? text : StringC();
}
int InputKind(const DefinitionT& definition) {
  if (definition.GetStatus() & DefinitionT::CAS_HasChoiceList) return LineT::IC_ComboBox;
  switch (definition.GetValueType()) {
    case VariantT::VT_Long:
      return LineT::IC_Int;
    case VariantT::VT_Real:
      return LineT::IC_Float;
    default:
      return LineT::IC_String;
  }
}
void FillChoices(GUI::ComboBoxCtrlC& box, const DefinitionT& definition, const VariantT& value) {
  const bool isMandatory = definition.GetStatus() & DefinitionT::CAS_Mandatory;
  if (!isMandatory) box.AddItem(HostText(HOST_Dashes), ID_NoChoice);
  VariantT choice;
  int id = 0, chosen = isMandatory ? -1 : ID_NoChoice;
  for (bool more = definition.GetFirstChoice(choice); more; more = definition.GetNextChoice(choice)) {
    if (QVB::IsSameValue(choice, value)) chosen = id;
    box.AddItem(ToText(choice), id++);
  }
  if (chosen < 0 && !ToText(value).IsEmpty()) box.AddItem(ToText(value), chosen = id);  // of a former code list
  box.SetSelectedId(chosen);
}
VariantT GetChoice(const DefinitionT& definition, int index, const VariantT& former) {
  VariantT choice;
  if (index < 0) return choice;
  bool more = definition.GetFirstChoice(choice);
  for (; more && index > 0; --index) more = definition.GetNextChoice(choice);
  return more ? choice : former;
}
}

CodeEditorC::CodeEditorC(GUI::StandardDialogC& dialog, ODM::DbDatabaseC* job, unsigned kindMask, int codeLineId)
    : m_dialog(dialog), m_job(job), m_kindMask(kindMask), m_firstId(codeLineId + 1) {
  m_code = AddLine(dialog, codeLineId, HostText(HOST_Code), LineT::IC_ComboBox, true);
  ListCodes();
  m_codeObserver.Attach(m_code->GetSubject());
}

void CodeEditorC::ListCodes() {
  auto* box = m_code->GetComboBoxInputCtrl();
  box->RemoveAllItems();
  box->AddItem(HostText(HOST_None), 0);
  CodesIteratorC codes(m_kindMask);
  codes.SetDatabase(m_job.Get());
  for (bool more = !codes.IsEmpty(); more; more = codes.Advance()) {
    box->AddItem(codes.GetElementStr(), int(codes.GetCode().GetUniqueId()));
  }
}

void CodeEditorC::Show(const StringC& code, const std::vector<QVB::AttributeT>& values) {
  auto* box = m_code->GetComboBoxInputCtrl();
  if (!box->SetSelectedStr(code)) box->SetSelectedId(0);
  RebuildAttributes(values);
  m_isChanged = false;
}
void CodeEditorC::Propose(const StringC& code) {
  ListCodes();
  Show(code);
  m_isChanged = true;
}
ODM::DbCodeDescriptorRefC CodeEditorC::GetCode() const {
  const int id = m_code->GetComboBoxInputCtrl()->GetSelectedId();
  return id > 0 ? m_job->Get<ODM::DbCodeDescriptorC>(uint32_t(id)) : ODM::DbCodeDescriptorRefC();
}
std::vector<QVB::AttributeT> CodeEditorC::GetValues() const {
  std::vector<QVB::AttributeT> values;
  for (const AttributeLineT& attribute : m_attributes) {
    LineT& line = *attribute.Line;
    VariantT value;
    if (!line.IsChanged())
      value = attribute.Value;
    else if (line.IsEmpty())
      ;
    else if (auto* choices = line.GetComboBoxInputCtrl())
      value = GetChoice(*attribute.Definition, choices->GetSelectedId(), attribute.Value);
    else if (line.GetInputControlType() == LineT::IC_Int)
      value = {VariantT::VT_Long, std::llround(line.GetValueInputCtrl()->GetValue())};
    else if (line.GetInputControlType() == LineT::IC_Float)
      value = {VariantT::VT_Real, line.GetValueInputCtrl()->GetValue()};
    else
      value = line.GetStringInputCtrl()->GetString();
    values.push_back({attribute.Definition->GetName(), value});
  }
  return values;
}
void CodeEditorC::FillValues(bool lastUsed) {
  auto values = GetValues();  // what was typed stays where there is no such value
  for (size_t i = 0; i < values.size(); ++i) {
    const DefinitionT& definition = *m_attributes[i].Definition;
    const bool hasLast = definition.GetStatus() & DefinitionT::CAS_HasLast;
    const VariantT value = !lastUsed ? definition.GetDefaultValue() : hasLast ? definition.GetLastValue() : VariantT();
    if (!value.IsEmpty()) values[i].value = value;
  }
  RebuildAttributes(values);
  m_isChanged = true;
}
void CodeEditorC::KeepValues() {
  const auto values = GetValues();
  ODM::DbTransactionC transaction(m_job.Get());
  transaction.Begin();
  for (size_t i = 0; i < values.size(); ++i) {
    if (values[i].value.IsEmpty())
      m_attributes[i].Definition->SetStatus(0, DefinitionT::CAS_HasLast);
    else
      m_attributes[i].Definition->SetLastValue(values[i].value);
  }
  transaction.Commit();
}
bool CodeEditorC::IsChanged() const {
  auto changed = [](const AttributeLineT& attribute) {
    const LineT& line = *attribute.Line;
    return line.IsChanged() || (line.IsEmpty() && !line.IsEmptyAllowed());
  };
  return m_isChanged || std::any_of(m_attributes.begin(), m_attributes.end(), changed);
}

void CodeEditorC::OnCodeChosen(int event, int) {
  if (event != GUI::CE_SelectionChanged) return;
  m_isChanged = true;
  RebuildAttributes({});
}
void CodeEditorC::RebuildAttributes(const std::vector<QVB::AttributeT>& values) {
  for (const AttributeLineT& attribute : m_attributes) m_dialog.DeleteCtrl(attribute.Line);
  m_attributes.clear();
  const auto code = GetCode();
  if (code.IsNull()) return;
  for (const auto& definition : code->GetAttributeDescriptors().Select()) {
    auto is = [&](const QVB::AttributeT& value) { return value.name == definition->GetName(); };
    const auto present = std::find_if(values.begin(), values.end(), is);
    AddAttribute(definition, present == values.end() ? definition->GetDefaultValue() : present->value);
  }
}
void CodeEditorC::AddAttribute(const ODM::DbCodeAttributeDescriptorRefC& definition, const VariantT& value) {
  auto line = std::make_unique<LineT>(InputKind(*definition));
  line->SetId(m_firstId + int(m_attributes.size()));
  line->SetCaption(definition->GetName());
  line->SetEmptyAllowed(!(definition->GetStatus() & DefinitionT::CAS_Mandatory));
  if (auto* choices = line->GetComboBoxInputCtrl()) {
    FillChoices(*choices, *definition, value);
  } else if (auto* number = line->GetValueInputCtrl()) {
    VariantT low, high;
    if (definition->GetRange(low, high)) number->SetRangeStd(low.GetReal(), high.GetReal());
    double shown = value.GetReal();  // one of before a newer code list may be a text
    const bool isText = value.GetValueType() == VariantT::VT_WString;
    if (isText ? value.GetString().ToDouble(shown) : !value.IsEmpty()) number->SetValue(shown);
  } else {
    const StringC text = ToText(value);
    line->GetStringInputCtrl()->SetCharsCountMax(std::max(MAX_TEXT, text.GetLength()));  // longer ones stay whole
    line->GetStringInputCtrl()->SetString(text);
  }
  if (definition->GetStatus() & DefinitionT::CAS_Fixed) line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
  LineT* placed = m_anchor ? m_dialog.InsertBeforeCtrl(m_anchor, std::move(line)) : m_dialog.AddCtrl(std::move(line));
  m_attributes.push_back({placed, definition, value});
}
}
