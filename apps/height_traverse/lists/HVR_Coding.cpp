#include "lists/HVR_Coding.h"

#include "HVR_Texts.h"
#include "app/Helpers.h"
#include "app/Points.h"
#include "brannlib/survey/coding/ABLEx_NewCode.h"
#include "job/Values.h"

namespace HVR {
namespace {
constexpr int CTL_NewCode = 1;
}

CodingControllerC::CodingControllerC(const ODM::DbTechnicalPointRefC& point, const StringC& proposed)
    : m_point(point), m_proposed(proposed) {}

void CodingControllerC::OnInitController() {
  SetTitle(StringC::Formatted(L"%s %s", Text(T_HVR_CODING), m_point->GetPointId()));
  AddPage(m_page.CreatePage(m_point->GetDatabase(), m_input.p), HostText(HOST_Codes));
  m_page.Load(m_point);
  if (QVB::ReadCodes(m_point).empty() && !m_proposed.IsEmpty()) m_page.SetCode(m_proposed);
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
  SetFunctionKey(GUI::FK2, Text(T_HVR_NEW_CODE), this);
  SetFunctionKey(GUI::FK4, HostText(HOST_Last), this);
  SetFunctionKey(GUI::FK5, HostText(HOST_Default), this);
  TabbedControllerC::OnInitController();
}

void CodingControllerC::OnReturned() {
  TabbedControllerC::OnReturned();
  if (!m_point.IsValid()) Close(GUI::EC_KEY_ESC);  // deleted in front
}

StringC CodingControllerC::GetCode() const {
  const ODM::DbCodeDescriptorRefC code = m_input->GetCode();
  return code.IsValid() ? code->GetName() : StringC();
}

void CodingControllerC::OnF2Pressed() {
  QTN_ASSERT(Run(CTL_NewCode,
                 [this] { return std::make_unique<ABLEx::NewCodeControllerC>(m_input.p, Text(T_HVR_NEW_CODE)); }));
}
void CodingControllerC::OnActiveControllerClosed(int id, int result) {
  if (id == CTL_NewCode && result == GUI::EC_KEY_CONT) m_page.SetCode(GetCode());
  TabbedControllerC::OnActiveControllerClosed(id, result);
  if (id == CTL_NewCode) RemoveController(id);
}

// What the user has emptied goes from the point, too.
void CodingControllerC::OnF1Pressed() {
  if (!m_page.CheckAndStore()) return;
  const bool isWritten = ABL::WriteToJob(m_point->GetDatabase(), [this] {
    constexpr int annotations = 4;
    ODM::DbTechnicalPointGenResultAccessorC notes(m_point);
    for (int i = 0; i < annotations; ++i) notes.SetPointAnnotation(i, m_input->GetAnnotation(i).c_str());
    if (m_input->GetCode().IsNull()) ABL::CodeHelperC::DeleteCodeInstanceOnTechPoint(m_point);
    return m_page.Store(m_point);
  });
  if (isWritten) Close(GUI::EC_KEY_CONT);
}
}
