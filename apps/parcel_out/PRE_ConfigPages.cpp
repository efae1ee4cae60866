#include "PRE_ConfigPages.h"

#include "PRE_Texts.h"
#include "app/AppSystemInfo.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "job/Filters.h"
#include "job/Transaction.h"

namespace PRE {
namespace {
using LineC = GUI::ComboLineCtrlC;
enum GeneralLineT { L_HiddenToBaseline = 1, L_CodeInfo };
enum SurveyLineT { L_Protocol = 1, L_CountryCode, L_MapSheet, L_Parcels, L_Operator, L_Profession, L_Town };
enum JobLineT { L_Document = 1, L_Note, L_AccuracyEDM, L_AccuracyAngular, L_AvgrEast, L_AvgrHeight };
enum ReferenceLineT { L_UseReference = 1, L_Reference };

ODM::DbDatabaseC* GetJob() { return ABL::AppSystemInfoC::Instance()->GetJobDatabase(ABL::AppSystemInfoC::JM_MeasJob); }
StringC ToText(int value) { return StringC(std::to_wstring(value)); }
}

LineC& ConfigPageC::AddLine(int id, int kind, unsigned caption) {
  LineC* line = AddCtrl(std::make_unique<LineC>(kind));
  line->SetId(id);
  line->SetCaption(Text(TextTokenT(caption)));
  return *line;
}
void ConfigPageC::AddText(int id, unsigned caption, int longest) {
  GUI::EditStringCtrlC* text = AddLine(id, LineC::IC_String, caption).GetStringInputCtrl();
  if (longest > 0) QTN_ASSERT(text->SetCharsCountMax(longest));
}
void ConfigPageC::AddNumber(int id, int kind, unsigned caption, double smallest, double largest) {
  QTN_ASSERT(AddLine(id, kind, caption).GetValueInputCtrl()->SetRangeStd(smallest, largest));
}
void ConfigPageC::AddChoice(int id, unsigned caption, const std::vector<StringC>& entries) {
  GUI::ComboBoxCtrlC* choice = AddLine(id, LineC::IC_ComboBox, caption).GetComboBoxInputCtrl();
  for (const StringC& entry : entries) choice->AddItem(entry);
}
LineC& ConfigPageC::GetLine(int id) const { return *GetCtrlAs<LineC>(id); }
void ConfigPageC::TakeChoice(int id, StringC& value) const {
  const StringC chosen = GetLine(id).GetComboBoxInputCtrl()->GetSelectedStr();
  if (!chosen.IsEmpty()) value = chosen;
}

// ---------------------------------------------------------------- general

GeneralConfigDlgC::GeneralConfigDlgC(PreGeoConfigModelC& config) : ConfigPageC(config) {
  auto* hiddenToBaseline = AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>());
  hiddenToBaseline->SetId(L_HiddenToBaseline);
  hiddenToBaseline->SetText(Text(P_PRE_HIDDEN_PTS_TO_BASELINE));
  AddChoice(L_CodeInfo, P_PRE_ADDITIONAL_CODE_INFO,
            {HostText(HOST_None), Text(V_PRE_CODE_NAME), Text(V_PRE_CODE_DESCRIPTION)});
  QTN_ASSERT(Group(L_HiddenToBaseline, L_CodeInfo));
}
void GeneralConfigDlgC::RefreshControls() {
  StandardDialogC::RefreshControls();
  GetCtrlAs<GUI::CheckBoxCtrlC>(L_HiddenToBaseline)->SetChecked(m_config.GetHiddenPointsToBaseline());
  GetLine(L_CodeInfo).GetComboBoxInputCtrl()->SetSelectedId(m_config.GetAdditionalCodeInfo());
}
void GeneralConfigDlgC::UpdateData() {
  StandardDialogC::UpdateData();
  m_config.SetHiddenPointsToBaseline(GetCtrlAs<GUI::CheckBoxCtrlC>(L_HiddenToBaseline)->IsChecked());
  m_config.SetAdditionalCodeInfo(GetLine(L_CodeInfo).GetComboBoxInputCtrl()->GetSelectedId());
}

// ---------------------------------------------------------------- survey

SurveyInfoDlgC::SurveyInfoDlgC(PreGeoConfigModelC& config) : ConfigPageC(config) {
  AddNumber(L_Protocol, LineC::IC_Int, P_PRE_PROTOCOL_NUMBER, 1, 99999999);
  AddText(L_CountryCode, P_PRE_COUNTRY_CODE);
  AddText(L_MapSheet, P_PRE_MAP_SHEET, 4);
  AddText(L_Parcels, P_PRE_PARCELS, 30);
  AddText(L_Operator, P_PRE_OPERATOR, 11);
  GetLine(L_Operator).SetEmptyAllowed(true);
  std::vector<StringC> professions;
  for (unsigned token = V_PRE_PROF_ARCHITETTO; token <= V_PRE_PROF_P_EDILE; ++token)
    professions.push_back(Text(TextTokenT(token)));
  AddChoice(L_Profession, P_PRE_PROFESSION, professions);
  AddText(L_Town, P_PRE_TOWN, 2);
  QTN_ASSERT(Group(L_Protocol, L_Parcels));
  QTN_ASSERT(Group(L_Operator, L_Town));
}
void SurveyInfoDlgC::RefreshControls() {
  StandardDialogC::RefreshControls();
  const SurveyInfo& survey = m_config.GetSurveyInfo();
  GetLine(L_Protocol).GetValueInputCtrl()->SetValue(survey.ProtocolNumber);
  GetLine(L_CountryCode).GetStringInputCtrl()->SetString(survey.CountryCode);
  GetLine(L_MapSheet).GetStringInputCtrl()->SetString(survey.MapSheet);
  GetLine(L_Parcels).GetStringInputCtrl()->SetString(survey.Parcels);
  GetLine(L_Operator).GetStringInputCtrl()->SetString(survey.Operator);
  GetLine(L_Profession).GetComboBoxInputCtrl()->SetSelectedStr(survey.Profession);
  GetLine(L_Town).GetStringInputCtrl()->SetString(survey.Town);
}
void SurveyInfoDlgC::UpdateData() {
  StandardDialogC::UpdateData();
  SurveyInfo& survey = m_config.GetSurveyInfo();
  survey.ProtocolNumber = unsigned(GetLine(L_Protocol).GetValueInputCtrl()->GetValue());
  survey.CountryCode = GetLine(L_CountryCode).GetStringInputCtrl()->GetString();
  survey.MapSheet = GetLine(L_MapSheet).GetStringInputCtrl()->GetString();
  survey.Parcels = GetLine(L_Parcels).GetStringInputCtrl()->GetString();
  survey.Operator = GetLine(L_Operator).GetStringInputCtrl()->GetString();
  TakeChoice(L_Profession, survey.Profession);
  survey.Town = GetLine(L_Town).GetStringInputCtrl()->GetString();
}

// ---------------------------------------------------------------- document

JobInfoDlgC::JobInfoDlgC(PreGeoConfigModelC& config) : ConfigPageC(config) {
  AddChoice(L_Document, P_PRE_DOC_DOCUMENT, {L"FR", L"MC", L"MA", L"PA", L"FM"});
  AddText(L_Note, P_PRE_DOC_NOTE, 40);
  GetLine(L_Note).SetEmptyAllowed(true);
  AddChoice(L_AccuracyEDM, P_PRE_ACC_EDM, {L"10", L"100"});
  AddChoice(L_AccuracyAngular, P_PRE_ACC_ANGULAR, {L"20", L"100"});
  AddNumber(L_AvgrEast, LineC::IC_Distance, P_PRE_AVGR_EAST, -9999999, 9999999);
  AddNumber(L_AvgrHeight, LineC::IC_Distance, P_PRE_AVGR_HEIGHT, -9999, 9999);
  QTN_ASSERT(Group(L_Document, L_Note));
  QTN_ASSERT(Group(L_AccuracyEDM, L_AccuracyAngular));
  QTN_ASSERT(Group(L_AvgrEast, L_AvgrHeight));
}
void JobInfoDlgC::RefreshControls() {
  StandardDialogC::RefreshControls();
  const JobInfo& job = m_config.GetJobInfo();
  GetLine(L_Document).GetComboBoxInputCtrl()->SetSelectedStr(job.Document);
  GetLine(L_Note).GetStringInputCtrl()->SetString(job.Note);
  GetLine(L_AccuracyEDM).GetComboBoxInputCtrl()->SetSelectedStr(ToText(job.AccuracyEDM));
  GetLine(L_AccuracyAngular).GetComboBoxInputCtrl()->SetSelectedStr(ToText(job.AccuracyAngular));
  GetLine(L_AvgrEast).GetValueInputCtrl()->SetValue(job.AvgrEast);
  GetLine(L_AvgrHeight).GetValueInputCtrl()->SetValue(job.AvgrHeight);
}
void JobInfoDlgC::UpdateData() {
  StandardDialogC::UpdateData();
  JobInfo& job = m_config.GetJobInfo();
  const auto takeNumber = [this](int id, int& value) {
    StringC text = ToText(value);
    TakeChoice(id, text);
    long number = 0;
    if (QTN_ASSERT(text.ToLong(number))) value = int(number);
  };
  TakeChoice(L_Document, job.Document);
  job.Note = GetLine(L_Note).GetStringInputCtrl()->GetString();
  takeNumber(L_AccuracyEDM, job.AccuracyEDM);
  takeNumber(L_AccuracyAngular, job.AccuracyAngular);
  job.AvgrEast = int(GetLine(L_AvgrEast).GetValueInputCtrl()->GetValue());  // whole metres towards zero
  job.AvgrHeight = int(GetLine(L_AvgrHeight).GetValueInputCtrl()->GetValue());
}

// ---------------------------------------------------------------- reference station

namespace {
ABL::DMPointFilterSettingC GetReferenceFilter() {
  using PositionT = SDI::PositionC;
  ABL::DMPointFilterSettingC filter;
  filter.SetClassMask(PositionT::CCF_Reference | PositionT::CCF_Averaged | PositionT::CCF_Measured);
  return filter;
}

// The measurement that gave the averaged point its time; without one the point itself.
ODM::DbTechnicalPointRefC FindMeasured(ODM::DbDatabaseC& job, const ODM::DbTechnicalPointRefC& point) {
  if (point->GetCoordinateClass() != SDI::PositionC::CC_Averaged) return point;
  ODM::DbTechPointIdFilterC name(point->GetPointId(), 0);
  ODM::DbTechPointCoordinateClassFilterC measured(SDI::PositionC::CCF_Measured);
  ODM::DbTechPointTimeRangeFilterC time(point->GetTime(), point->GetTime());
  const ODM::DbTechnicalPointFilterListC filter{&name, &measured, &time};
  ODM::DbTechnicalPointIteratorC found;
  ODM::DbTechnicalPointExtentC(job).Select(found, &filter);
  return found.First() ? found.GetCurrent() : point;
}
}

ReferenceDlgC::ReferenceDlgC(PreGeoConfigModelC& config) : ConfigPageC(config) {
  m_use = KeepCtrl(std::make_unique<GUIEx::CheckBoxContainerCtrl>());
  m_use->SetId(L_UseReference);
  m_use->SetText(Text(P_PRE_USE_REF));
  m_use->SetGreyChildren(true);
  m_point = m_use->AddChild(std::make_unique<ABL::DataManagementPointCtrlC>(GetJob(), GetReferenceFilter()));
  m_point->SetId(L_Reference);
  m_point->SetCaption(Text(P_PRE_REFERENCE));
  m_point->SetEmptyAllowed(true);  // as if the box were not ticked
  QTN_ASSERT(m_use->AddToDialog(this, true));
}

void ReferenceDlgC::RefreshControls() {
  StandardDialogC::RefreshControls();
  m_point->SetDatabase(GetJob());
  m_point->SetPointId(m_config.GetUserReferenceName());
  m_use->SetChecked(m_config.GetUserReferenceId() != 0);
}

void ReferenceDlgC::UpdateData() {
  StandardDialogC::UpdateData();
  if (!m_use->IsChecked()) return m_config.SetUserReference(0, {});
  try {
    ODM::DbTransactionC transaction(m_point->GetDatabase());
    transaction.Begin(false);
    const ODM::DbTechnicalPointRefC point = m_point->GetPointRef();
    if (!point.IsValid()) return m_config.SetUserReference(0, {});
    const uint32_t id = FindMeasured(*m_point->GetDatabase(), point).GetUniqueId();
    m_config.SetUserReference(id, m_point->GetPointId());
  } catch (const ODM::DbErrorC& error) {  // the former one stays
    UTLEx::ThisAppC::Log().Write(LOG::Error, "Database error: %s", error.what());
  }
}
}
