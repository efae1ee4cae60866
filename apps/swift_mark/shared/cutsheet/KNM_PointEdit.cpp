#include "cutsheet/KNM_PointEdit.h"

#include "app/Points.h"
#include "base/HostTexts.h"
#include "check/KNM_ResultPage.h"
#include "gui/Message.h"
#include "job/Transaction.h"
#include "measure/IdGenerator.h"
#include "model/KNM_Model.h"

namespace KNM {
void RenamePoint(const ODM::DbTechnicalPointRefC& point, const StringC& id) {
  ODM::DbDatabaseC& job = *point->GetDatabase();
  const StringC former = point->GetPointId();
  const bool isOfDesign = job.FindTechnicalPoint(former, SDI::PositionC::CCF_Control).IsValid();
  if (!isOfDesign && job.FindPoint(id).IsNull()) return point->GetAbstractPoint()->SetPointId(id);
  ABL::RenamePositions({point}, id);
  ABL::RenewMean(job, former);
  ABL::AverageHelperC mean;  // as if it had been measured under this id
  mean.SetDatabase(&job);
  mean.SetPointId(id);
  bool isOutOfLimit = false;
  mean.CalculateAverage(isOutOfLimit);
}

PointEditControllerC::PointEditControllerC(const StakedPointS& point) : m_survey(new ABL::CommonSurveyModelC) {
  SetTextApplId(KNM_APP_ID);
  Take(point);
}

// What was typed for it stays, unless just that has changed.
void PointEditControllerC::Take(const StakedPointS& point) {
  if (point.id != m_point.id) m_survey->SetPointId(point.id, false);
  if (point.code != m_point.code) {
    m_survey->SetCode(KNM::GetModel()->FindCode(point.code, false));
    m_survey->SetCodeText(point.code);
    m_survey->Notify(ABL::SE_Code);
  }
  m_point = point;
}

void PointEditControllerC::OnInitController() {
  m_page = AddDialog(1, std::make_unique<ResultPageC>(*m_survey, [this] { return m_point; }), true);
  m_page->SetTitle(m_point.id);
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
  SetFunctionKey(GUI::FK5, HostText(HOST_More), this);
  SetFunctionKey(GUI::FK6, HostText(HOST_Cancel), this);
  ControllerC::OnInitController();
}

// The point may have been corrected, and the settings may say anew what is in a description.
void PointEditControllerC::OnReturned() {
  ControllerC::OnReturned();
  if (const auto now = ReadStakedPoint(m_point.result)) Take(*now);
  m_page->SetTitle(m_point.id);
  m_page->RefreshControls();
}

void PointEditControllerC::OnF1Pressed() {
  if (!m_page->ConfirmInput()) return;
  if (!m_point.point.IsValid()) {  // deleted in front
    GUI::ShowHostMessage(MESSAGE_NoSuchPoint);
    return void(Close(GUI::EC_KEY_ESC));
  }
  ODM::DbDatabaseC* job = m_point.point->GetDatabase();
  const StringC id = m_page->GetPointId();
  if (id != m_point.id && !job->FindPoint(id).IsNull()) {
    if (!GUI::Ask(1052, Text(M_KNM_ID_IN_USE, id))) return;
  }
  SwiftMarkModelC& model = *KNM::GetModel();
  const StringC code = m_survey->GetCodeText();
  const bool isStored = ABL::WriteToJob(job, [&] {
    using AccessorT = ODM::DbTechnicalPointGenResultAccessorC;
    if (id != m_point.id) RenamePoint(m_point.point, id);
    return (code == m_point.code || model.StorePointCode(m_point.point, code)) &&
           AccessorT(m_point.point).SetComputedAnnotation(0, m_page->GetDescription().c_str()) == AccessorT::RARC_OK;
  });
  if (isStored) Close(GUI::EC_KEY_CONT);
}
void PointEditControllerC::OnF5Pressed() { m_page->ShowNextResults(); }
void PointEditControllerC::OnF6Pressed() { Close(GUI::EC_KEY_ESC); }
}
