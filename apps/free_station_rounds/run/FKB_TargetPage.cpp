#include "run/FKB_TargetPage.h"

#include "FKB_Texts.h"
#include "app/HostNumbers.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "gui/Config.h"

namespace FKB {
using LineC = GUI::ComboLineCtrlC;

TargetPageDialogC::TargetPageDialogC(SurveyModelC& model) : m_model(model) {
  m_targetId = AddCtrl(std::make_unique<ABL::DataManagementPointCtrlC>(model.m_oFixPointJobHelper.GetDatabase()));
  m_targetId->SetCaption(Text(TT_FKB_TARGET));
  const auto mark = ABL::GetMarks(m_targetId->GetDatabase()).GetPointRef();
  if (mark.IsValid()) m_targetId->SetPointRef(mark);  // they come before what was surveyed
  m_reflectorHeight = GUIEx::AddHostLine(*this, ABL::LINE_REFLECTOR_HEIGHT, &model);
  m_reflector = GUIEx::AddHostLine(*this, ABL::LINE_REFLECTOR, &model);
  QTN_ASSERT(Group(m_targetId, m_reflector));
  m_numberOfSets = AddCtrl(std::make_unique<LineC>(LineC::IC_Int));
  m_numberOfSets->SetCaption(Text(P_FKB_NUMBER_OF_SETS));
  QTN_ASSERT(m_numberOfSets->GetValueInputCtrl()->SetRangeStd(1, MAX_SETS));
  m_numberOfSets->GetValueInputCtrl()->SetValue(model.GetRunSettings().m_nNumberOfSets);
  m_hz = GUIEx::AddHostLine(*this, ABL::LINE_HZ, &model);
  m_azimuth = GUIEx::AddHostLine(*this, ABL::LINE_AZIMUTH, &model);
  GUIEx::AddHostLine(*this, ABL::LINE_V, &model);
  GUIEx::AddHostLine(*this, ABL::LINE_SLOPE_DISTANCE, &model);
  QTN_ASSERT(Group(m_hz, GUIEx::AddHostLine(*this, ABL::LINE_HORIZONTAL_DISTANCE, &model)));
  ShowDirection();
  m_onSettings.Attach(GUI::ConfigC::Instance()->GetSubject());
}

void TargetPageDialogC::ShowDirection() {
  const bool isBearing = GUI::ConfigC::Instance()->GetDirectionFormat() != 0;  // would turn round with the face
  m_hz->SetHidden(isBearing);
  m_azimuth->SetHidden(!isBearing);
}

void TargetPageDialogC::ShowChoice(bool isFirst,
                                   const std::function<bool(const ODM::DbTechnicalPointRefC&)>& isRefused) {
  TakeNumberOfSets();
  m_numberOfSets->GetValueInputCtrl()->SetValue(m_model.GetRunSettings().m_nNumberOfSets);
  for (LineC* line : {static_cast<LineC*>(m_targetId), m_reflectorHeight, m_reflector, m_numberOfSets})
    line->SetCtrlState(LineC::CS_ReadWrite);
  if (isFirst && !m_model.HasTarget(m_targetId->GetPointId())) return;
  const ODM::DbTechnicalPointRefC last = m_targetId->GetPointRef();
  while (m_model.HasTarget(m_targetId->GetPointId()) || isRefused(m_targetId->GetPointRef())) {
    if (m_targetId->StepForward()) continue;
    const ODM::DbTechnicalPointRefC mark = FindMark(isRefused);  // further up
    m_targetId->SetPointRef(mark.IsValid() ? mark : last);
    return;
  }
}

ODM::DbTechnicalPointRefC TargetPageDialogC::FindMark(
    const std::function<bool(const ODM::DbTechnicalPointRefC&)>& isRefused) const {
  ABL::PointListIteratorC marks = ABL::GetMarks(m_targetId->GetDatabase());
  for (bool more = !marks.IsEmpty(); more; more = marks.Advance())
    if (const auto mark = marks.GetPointRef();
        mark.IsValid() && !m_model.HasTarget(mark->GetPointId()) && !isRefused(mark))
      return mark;
  return {};
}

void TargetPageDialogC::ShowTarget(const TargetRowDataC& target) {
  TakeNumberOfSets();
  for (LineC* line : {static_cast<LineC*>(m_targetId), m_reflectorHeight, m_reflector, m_numberOfSets})
    line->SetCtrlState(LineC::CS_FocusUnable);
  if (!m_targetId->SetPointRef(target.mark.Get())) m_targetId->SetPointId(target.GetName());  // deleted
  m_numberOfSets->GetValueInputCtrl()->SetValue(target.lastSet);
}

void TargetPageDialogC::TakeNumberOfSets() {
  if (m_numberOfSets->GetCtrlState() == LineC::CS_ReadWrite && !m_numberOfSets->IsEmpty())
    m_model.GetRunSettings().m_nNumberOfSets = int(m_numberOfSets->GetValueInputCtrl()->GetValue());
}

void TargetPageDialogC::UpdateData() {
  TakeNumberOfSets();
  StandardDialogC::UpdateData();
}

std::unique_ptr<GUI::StandardDialogC> MakeCodePage(SurveyModelC& model) {
  auto page = std::make_unique<GUI::StandardDialogC>();
  GUIEx::AddHostLine(*page, ABL::LINE_POINT_ID, &model)->SetCtrlState(LineC::CS_FocusUnable);
  LineC* code = GUIEx::AddHostLine(*page, ABL::LINE_CODE, &model);
  QTN_ASSERT(page->Group(code, GUIEx::AddHostLine(*page, ABL::LINE_CODE_DESCRIPTION, &model)));
  constexpr int attributes = 4;
  for (int i = 0; i < attributes; ++i) GUIEx::AddHostLine(*page, ABL::LINE_FIRST_ATTRIBUTE + i, &model);
  return page;
}
}
