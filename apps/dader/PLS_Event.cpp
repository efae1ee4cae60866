#include "PLS_Event.h"

#include "PLS_Annotations.h"
#include "PLS_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "app/Points.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "brannlib/survey/coding/ABLEx_NewCode.h"
#include "gui/Message.h"
#include "gui/StandardDialog.h"
#include "job/Values.h"

namespace PLS {
namespace {
constexpr int CTL_Annotations = 1, CTL_NewCode = 2, DLG_Event = 1, TIME_AFTER_DATE = 11;
enum LineT { L_Code = 0, L_FirstAttribute = 1, L_PointId = 101, L_Count, L_Time };
using DescriptorT = ODM::DbCodeAttributeDescriptorC;
using VariantC = ODM::DbVariantC;

class CodeAttributeCombolineC : public GUI::ComboLineCtrlC {
 public:
  explicit CodeAttributeCombolineC(const ODM::DbCodeAttributeDescriptorRefC& descriptor)
      : ComboLineCtrlC(GetKind(*descriptor)), m_descriptor(descriptor) {
    SetCaption(descriptor->GetName());
    SetEmptyAllowed(!IsMandatory());
    if (GUI::ComboBoxCtrlC* box = GetComboBoxInputCtrl()) {
      box->AddItem(GetVariantString({}), 0);
      int id = 0;
      VariantC choice;
      for (bool more = descriptor->GetFirstChoice(choice); more; more = descriptor->GetNextChoice(choice)) {
        m_choices.push_back(choice);
        box->AddItem(GetVariantString(choice), ++id);
      }
      box->SetSelectedId(0);
    } else if (GUI::EditValueCtrlC* number = GetValueInputCtrl()) {
      VariantC low, high;
      if (descriptor->GetRange(low, high)) number->SetRangeStd(AsNumber(low), AsNumber(high));
    } else {
      GetStringInputCtrl()->SetCharsCountMax(48);
    }
    if (!IsFixed()) return;
    SetAttributeValue(descriptor->GetDefaultValue());
    SetCtrlState(CS_FocusUnable);
  }
  const ODM::DbCodeAttributeDescriptorRefC& GetDescriptor() const { return m_descriptor; }
  bool IsMandatory() const { return m_descriptor->GetStatus() & DescriptorT::CAS_Mandatory; }
  bool IsFixed() const { return m_descriptor->GetStatus() & DescriptorT::CAS_Fixed; }

  void SetAttributeValue(const VariantC& value) {  // one that does not suit the attribute changes nothing
    if (GUI::ComboBoxCtrlC* box = GetComboBoxInputCtrl())
      box->SetSelectedStr(GetVariantString(value));
    else if (value.GetValueType() != m_descriptor->GetValueType())
      return;
    else if (GUI::EditValueCtrlC* number = GetValueInputCtrl())
      number->SetValue(AsNumber(value));
    else
      GetStringInputCtrl()->SetString(value.GetString());
  }
  VariantC GetAttributeValue() {  // of no type: nothing entered
    if (GUI::ComboBoxCtrlC* box = GetComboBoxInputCtrl())
      return box->GetSelectedId() > 0 ? m_choices[size_t(box->GetSelectedId() - 1)] : VariantC();
    if (IsEmpty()) return {};
    if (GUI::EditValueCtrlC* number = GetValueInputCtrl())
      return m_descriptor->GetValueType() == VariantC::VT_Long
                 ? VariantC(VariantC::VT_Long, std::llround(number->GetValue()))
                 : VariantC(VariantC::VT_Real, number->GetValue());
    return GetStringInputCtrl()->GetString();
  }

 private:
  static int GetKind(const DescriptorT& descriptor) {
    if (descriptor.GetStatus() & DescriptorT::CAS_HasChoiceList) return IC_ComboBox;
    const auto type = descriptor.GetValueType();
    return type == VariantC::VT_Long ? IC_Int : type == VariantC::VT_Real ? IC_Float : IC_String;
  }
  static double AsNumber(const VariantC& value) {
    return value.GetValueType() == VariantC::VT_Long ? double(value.GetLong()) : value.GetReal();
  }

  ODM::DbCodeAttributeDescriptorRefC m_descriptor;
  std::vector<VariantC> m_choices;
};

ODM::DbCodeInstanceRefC GetStoredCode(const ODM::DbTechnicalPointRefC& point) {
  ODM::DbCodeInstanceIteratorC codes;
  point->GetCodeInstances().Select(codes);
  return codes.Last() ? codes.GetCurrent() : ODM::DbCodeInstanceRefC();
}
StringC Describe(const ODM::DbCodeInstanceRefC& code) {
  if (!code.IsValid()) return {};
  StringC text = code->GetCodeDescriptor()->GetName();
  for (const auto& value : code->GetAttributeInstances()->Select()) text += L"\n" + GetVariantString(value->GetValue());
  return text;
}
}

class EventDialogC : public GUI::StandardDialogC {
 public:
  explicit EventDialogC(const DaderModelC& model) {
    const auto point = model.GetEventPoint();
    m_pointId = AddText(L_PointId, HostText(HOST_PointId), {});
    const StringC& count = model.GetEventAnnotation(AN_EventCount);
    m_hasOwnTitle = !count.IsEmpty();
    ShowPointId(point->GetPointId());
    if (m_hasOwnTitle) {
      SetTitle(Text(TXT_Event));
      AddText(L_Count, Text(TXT_EventCount), count);
      const std::wstring time = model.GetEventAnnotation(AN_EventTime).str();
      AddText(L_Time, HostText(HOST_Time), StringC(time.size() > TIME_AFTER_DATE ? time.substr(TIME_AFTER_DATE) : L""));
      QTN_ASSERT(Group(L_Count, L_Time));
    }
    m_stored = GetStoredCode(point);
    m_storedText = Describe(m_stored);
    m_codeModel->SetCode(m_stored.IsValid() ? m_stored->GetCodeDescriptor() : model.GetLastUsedPointCode());
    auto* code = GUIEx::AddHostLine(*this, ABL::LINE_CODE, m_codeModel.Get());
    code->SetId(L_Code);
    m_codeEvents.Attach(code->GetSubject());
    ShowAttributes();
    for (CodeAttributeCombolineC* line : m_attributes)  // the proposed code mostly stays
      if (line->SetFocus()) break;
  }

  void ShowPointId(const StringC& id) {
    m_pointId->SetString(id);
    if (!m_hasOwnTitle) SetTitle(id);
  }
  void FollowCode(const ODM::DbTechnicalPointRefC& point) {  // that an app in front has given it
    m_stored = GetStoredCode(point);
    if (const StringC now = Describe(m_stored); std::exchange(m_storedText, now) == now) return;
    m_codeModel->SetCode(m_stored.IsValid() ? m_stored->GetCodeDescriptor() : ODM::DbCodeDescriptorRefC());
    ShowAttributes();
  }
  ABL::CommonSurveyModelC* GetCodeModel() const { return m_codeModel.Get(); }
  ODM::DbCodeDescriptorRefC GetCode() const { return m_codeModel->GetCode(); }
  bool IsChanged() {
    const auto stored = m_stored.IsValid() ? m_stored->GetCodeDescriptor() : ODM::DbCodeDescriptorRefC();
    constexpr auto value = &QVB::AttributeT::value;
    return !(GetCode() == stored) || !std::ranges::equal(GetValues(), m_shownValues, {}, value, value);
  }
  std::vector<QVB::AttributeT> GetValues() {
    std::vector<QVB::AttributeT> values;
    for (CodeAttributeCombolineC* line : m_attributes)
      values.push_back({line->GetDescriptor()->GetName(), line->GetAttributeValue()});
    return values;
  }
  bool CheckMandatoryAttributes() {
    for (CodeAttributeCombolineC* line : m_attributes) {
      if (!line->IsMandatory() || !line->GetAttributeValue().IsEmpty()) continue;
      GUI::ShowHostMessage(HOST_ValueMissing);
      line->SetFocus();
      return false;
    }
    return true;
  }
  void RecallAttributeValues(VariantC (DescriptorT::*value)() const) {
    for (CodeAttributeCombolineC* line : m_attributes) {
      if (line->IsFixed()) continue;
      if (const VariantC recalled = ((*line->GetDescriptor()).*value)(); !recalled.IsEmpty())
        line->SetAttributeValue(recalled);
    }
  }
  void OnCode(int event, int) {
    if (event == GUI::CE_SelectionChanged && !(GetCode() == m_shownCode)) ShowAttributes();
  }
  bool Write(const ODM::DbTechnicalPointRefC& point) {  // within the caller's transaction
    if (!GetCode().IsValid()) return !m_stored.IsValid() || ABL::CodeHelperC::DeleteCodeInstanceOnTechPoint(point);
    if (!ABL::CodeHelperC::SetCode(point, GetCode(), GetValues())) return false;
    for (CodeAttributeCombolineC* line : m_attributes) {
      const auto descriptor = line->GetDescriptor();
      const VariantC value = line->GetAttributeValue();
      descriptor->SetLastValue(value);
      if (value.IsEmpty()) descriptor->SetStatus(0, DescriptorT::CAS_HasLast);
    }
    return true;
  }

 private:
  GUI::EditStringCtrlC* AddText(int id, const StringC& caption, const StringC& text) {
    auto* line = GUI::AddOutput(*this, GUI::ComboLineCtrlC::IC_String, caption);
    line->SetId(id);
    line->GetStringInputCtrl()->SetString(text);
    return line->GetStringInputCtrl();
  }
  void ShowAttributes() {
    for (CodeAttributeCombolineC* line : m_attributes) DeleteCtrl(line);
    m_attributes.clear();
    m_shownCode = GetCode();
    if (m_shownCode.IsValid()) {
      for (const auto& descriptor : m_shownCode->GetAttributeDescriptors().Select()) {
        auto* line = AddCtrl(std::make_unique<CodeAttributeCombolineC>(descriptor));
        line->SetId(L_FirstAttribute + int(m_attributes.size()));
        m_attributes.push_back(line);
      }
    }
    ShowStoredValues();
    m_shownValues = GetValues();
    if (!m_attributes.empty()) QTN_ASSERT(Group(L_FirstAttribute, L_FirstAttribute + int(m_attributes.size()) - 1));
  }
  void ShowStoredValues() {
    if (!m_stored.IsValid() || !(m_stored->GetCodeDescriptor() == m_shownCode)) return;
    for (const auto& value : m_stored->GetAttributeInstances()->Select())
      for (CodeAttributeCombolineC* line : m_attributes)
        if (value->GetDescriptor() == line->GetDescriptor()) line->SetAttributeValue(value->GetValue());
  }

  GUI::EditStringCtrlC* m_pointId = nullptr;
  bool m_hasOwnTitle = false;
  Ptr<ABL::CommonSurveyModelC> m_codeModel{new ABL::CommonSurveyModelC};
  ODM::DbCodeInstanceRefC m_stored;  // what the point has in the job
  StringC m_storedText;
  ODM::DbCodeDescriptorRefC m_shownCode;
  std::vector<CodeAttributeCombolineC*> m_attributes;
  std::vector<QVB::AttributeT> m_shownValues;
  OBS::ObserverC m_codeEvents{this, &EventDialogC::OnCode};
};

EventControllerC::EventControllerC(DaderModelC* model) : m_model(model) {
  m_dialog = AddDialog(DLG_Event, std::make_unique<EventDialogC>(*model), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
  SetFunctionKey(GUI::FK2, Text(TXT_NewCode), this);
  SetFunctionKey(GUI::FK3, HostText(HOST_Annotations), this);
  SetFunctionKey(GUI::FK4, HostText(HOST_Last), this);
  SetFunctionKey(GUI::FK5, HostText(HOST_Default), this);
}
EventControllerC::~EventControllerC() = default;

void EventControllerC::OnReturned() {
  ControllerC::OnReturned();
  const auto point = m_model->GetEventPoint();
  if (!point.IsValid()) {  // it was deleted: the next one may wait
    Close(GUI::EC_KEY_CONT);
    return;
  }
  m_dialog->ShowPointId(point->GetPointId());
  m_dialog->FollowCode(point);
}

void EventControllerC::OnF1Pressed() {
  if (m_dialog->CheckMandatoryAttributes() && Store()) Close(GUI::EC_KEY_CONT);
}

bool EventControllerC::Store() {
  m_model->SetLastUsedPointCode(m_dialog->GetCode());
  if (!m_dialog->IsChanged() && !m_areAnnotationsChanged) return true;
  const auto point = m_model->GetEventPoint();
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  bool isCodeRefused = false;
  const bool isStored = ABL::WriteToJob(job, [&] {
    isCodeRefused = m_dialog->IsChanged() && !m_dialog->Write(point);
    if (isCodeRefused) return false;
    if (m_areAnnotationsChanged) {
      ODM::DbTechnicalPointGenResultAccessorC notes(point);
      for (const AnnotationT index : {AN_First, AN_Last})
        QTN_ASSERT(notes.SetPointAnnotation(index, m_model->GetEventAnnotation(index).c_str()) == 0);
    }
    return true;
  });
  if (isCodeRefused) GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(TXT_CodeNotStored));
  return isStored;
}

void EventControllerC::OnF2Pressed() {
  auto page = std::make_unique<ABLEx::NewCodeControllerC>(m_dialog->GetCodeModel(), Text(TXT_NewCode));
  if (QTN_ASSERT(AddController(CTL_NewCode, std::move(page)))) QTN_ASSERT(SetActiveController(CTL_NewCode, true));
}
void EventControllerC::OnF3Pressed() {
  if (QTN_ASSERT(AddController(CTL_Annotations, std::make_unique<AnnotationsControllerC>(m_model.Get()))))
    QTN_ASSERT(SetActiveController(CTL_Annotations, true));
}
void EventControllerC::OnF4Pressed() { m_dialog->RecallAttributeValues(&DescriptorT::GetLastValue); }
void EventControllerC::OnF5Pressed() { m_dialog->RecallAttributeValues(&DescriptorT::GetDefaultValue); }

void EventControllerC::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  m_areAnnotationsChanged |= id == CTL_Annotations && result == GUI::EC_KEY_CONT;
  m_dialog->OnCode(GUI::CE_SelectionChanged, 0);
  RemoveController(id);
  if (result == GUI::EC_KEY_QUIT) Close(GUI::EC_KEY_QUIT);
}
}
