#include "PRE_ConfigPages.h"

#include "PRE_Texts.h"
#include "PRE_Walks.h"
#include "app/AppSystemInfo.h"

namespace PRE {
namespace {
using LineC = GUI::ComboLineCtrlC;
enum ReferenceLineT { L_UseReference = 1, L_Reference };

// A choice between values that the file names as the user reads them.
LineC* AddWords(ABL::SettingsPageC& page, TextTokenT caption, const std::vector<StringC>& words, StringC& value) {
  ABL::SettingsPageC::ChoicesT choices;
  for (const StringC& word : words) choices.emplace_back(int(choices.size()), word);
  return page.AddChoice(
      Text(caption), choices, [=, &value] { return int(std::find(words.begin(), words.end(), value) - words.begin()); },
      [=, &value](int chosen) {
        if (chosen >= 0) value = words.at(size_t(chosen));
      });
}

LineC* AddNeeded(ABL::SettingsPageC& page, TextTokenT caption, int longest, StringC& value) {
  LineC* line = page.AddText(Text(caption), longest, value);
  line->SetEmptyAllowed(false);
  return line;
}

// Whole metres towards zero.
LineC* AddWhole(ABL::SettingsPageC& page, TextTokenT caption, int largest, int& value) {
  return page.AddLength(
      Text(caption), -largest, largest, [&value] { return double(value); },
      [&value](double typed) { value = int(typed); });
}

LineC* AddAccuracy(ABL::SettingsPageC& page, TextTokenT caption, std::initializer_list<int> steps, int& value) {
  ABL::SettingsPageC::ChoicesT choices;
  for (const int step : steps) choices.emplace_back(step, StringC(std::to_wstring(step)));
  return page.AddChoice(Text(caption), choices, value);
}
}

PageT MakeGeneralPage(ParcelConfigModelC& config) {
  auto page = std::make_unique<ABL::SettingsPageC>();
  auto* hiddenToBaseline = page->AddCheck(
      Text(P_PRE_HIDDEN_PTS_TO_BASELINE), [&config] { return config.GetHiddenPointsToBaseline(); },
      [&config](bool on) { config.SetHiddenPointsToBaseline(on); });
  auto* codeInfo = page->AddChoice(
      Text(P_PRE_ADDITIONAL_CODE_INFO),
      {{CI_None, HostText(HOST_None)},
       {CI_Name, Text(V_PRE_CODE_NAME)},
       {CI_Description, Text(V_PRE_CODE_DESCRIPTION)}},
      [&config] { return config.GetAdditionalCodeInfo(); },
      [&config](int info) { config.SetAdditionalCodeInfo(info); });
  QTN_ASSERT(page->Group(hiddenToBaseline, codeInfo));
  return page;
}

PageT MakeSurveyPage(ParcelConfigModelC& config) {
  constexpr int ANY_LENGTH = 255;
  auto page = std::make_unique<ABL::SettingsPageC>();
  SurveyInfo& survey = config.GetSurveyInfo();
  auto* protocol = page->AddNumber(
      LineC::IC_Int, Text(P_PRE_PROTOCOL_NUMBER), 1, 99999999, [&survey] { return double(survey.ProtocolNumber); },
      [&survey](double number) { survey.ProtocolNumber = unsigned(number); });
  AddNeeded(*page, P_PRE_COUNTRY_CODE, ANY_LENGTH, survey.CountryCode);
  AddNeeded(*page, P_PRE_MAP_SHEET, 4, survey.MapSheet);
  auto* parcels = AddNeeded(*page, P_PRE_PARCELS, 30, survey.Parcels);
  auto* surveyor = page->AddText(Text(P_PRE_OPERATOR), 11, survey.Operator);
  std::vector<StringC> professions;
  for (unsigned token = V_PRE_PROF_ARCHITETTO; token <= V_PRE_PROF_P_EDILE; ++token)
    professions.push_back(Text(TextTokenT(token)));
  AddWords(*page, P_PRE_PROFESSION, professions, survey.Profession);
  auto* town = AddNeeded(*page, P_PRE_TOWN, 2, survey.Town);
  QTN_ASSERT(page->Group(protocol, parcels));
  QTN_ASSERT(page->Group(surveyor, town));
  return page;
}

PageT MakeDocumentPage(ParcelConfigModelC& config) {
  auto page = std::make_unique<ABL::SettingsPageC>();
  JobInfo& job = config.GetJobInfo();
  auto* document = AddWords(*page, P_PRE_DOC_DOCUMENT, {L"FR", L"MC", L"MA", L"PA", L"FM"}, job.Document);
  auto* note = page->AddText(Text(P_PRE_DOC_NOTE), 40, job.Note);
  auto* distance = AddAccuracy(*page, P_PRE_ACC_EDM, {10, 100}, job.AccuracyEDM);
  auto* angle = AddAccuracy(*page, P_PRE_ACC_ANGULAR, {20, 100}, job.AccuracyAngular);
  auto* east = AddWhole(*page, P_PRE_AVGR_EAST, 9999999, job.AvgrEast);
  auto* height = AddWhole(*page, P_PRE_AVGR_HEIGHT, 9999, job.AvgrHeight);
  QTN_ASSERT(page->Group(document, note));
  QTN_ASSERT(page->Group(distance, angle));
  QTN_ASSERT(page->Group(east, height));
  return page;
}

// ---------------------------------------------------------------- reference station

namespace {
ABL::DMPointFilterSettingC GetReferenceFilter() {
  ABL::DMPointFilterSettingC filter;
  filter.SetClassMask(REFERENCE_CLASSES);
  return filter;
}
}

ReferenceDlgC::ReferenceDlgC(ParcelConfigModelC& config) : m_config(config) {
  m_use = KeepCtrl(std::make_unique<GUIEx::CheckBoxContainerCtrl>());
  m_use->SetId(L_UseReference);
  m_use->SetText(Text(P_PRE_USE_REF));
  m_use->SetGreyChildren(true);
  m_point = m_use->AddChild(std::make_unique<ABL::DataManagementPointCtrlC>(ABL::GetMeasJob(), GetReferenceFilter()));
  m_point->SetId(L_Reference);
  m_point->SetCaption(Text(P_PRE_REFERENCE));
  m_point->SetEmptyAllowed(true);  // as if the box were not ticked
  QTN_ASSERT(m_use->AddToDialog(this, true));
}

void ReferenceDlgC::OnShow() {
  StandardDialogC::OnShow();
  m_point->SetDatabase(ABL::GetMeasJob());  // another one may have been chosen in front
}

void ReferenceDlgC::RefreshControls() {
  StandardDialogC::RefreshControls();
  m_config.UserReference.Find();
  m_point->SetPointId(m_config.UserReference.GetId());
  m_use->SetChecked(!m_config.UserReference.GetId().IsEmpty());
}

GUI::InputValidationC::ResultT ReferenceDlgC::ValidateInput(GUI::BaseCtrlC*& wrong) {
  using ValidationT = GUI::InputValidationC;
  const auto result = StandardDialogC::ValidateInput(wrong);
  const bool isNew = m_use->IsChecked() && m_point->GetPointId() != m_config.UserReference.GetId();
  if (result != ValidationT::VR_Ok || !isNew || m_point->IsEmpty() || m_point->GetPointRef().IsValid()) return result;
  GUI::ShowHostMessage(MESSAGE_NoSuchPoint);
  wrong = m_point;
  return ValidationT::VR_Invalid;
}

void ReferenceDlgC::UpdateData() {
  StandardDialogC::UpdateData();
  const auto point = m_point->GetPointRef();
  if (!m_use->IsChecked() || m_point->GetPointId().IsEmpty())
    m_config.UserReference = {};
  else if (point.IsValid())  // else deleted meanwhile: the export tells it
    m_config.UserReference = point;
}
}
