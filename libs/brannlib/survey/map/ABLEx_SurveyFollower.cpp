#include "brannlib/survey/map/ABLEx_SurveyFollower.h"

#include "base/Queue.h"
#include "measure/TblMeasurement.h"

namespace ABLEx {
SurveyFollowerC::SurveyFollowerC(GUI::ControllerC* survey) : m_survey(survey) { QTN_ASSERT(survey); }

void SurveyFollowerC::AddPage(std::unique_ptr<GUI::BaseDialogC> page, const StringC& title, const StringC& icon) {
  if (QTN_ASSERT(page && !m_tabs)) m_pages.push_back({std::move(page), title, icon});
}

GSV::GeospatialViewCtrlC* SurveyFollowerC::GetMap() const {
  return m_tabs ? dynamic_cast<GSV::GeospatialViewCtrlC*>(m_tabs->GetMapCtrl()) : nullptr;
}
const SDI::PositionC& SurveyFollowerC::GetPosition() const { return m_position; }

void SurveyFollowerC::OnActivated() {
  auto* model = dynamic_cast<ABL::SurveyModelPositionI*>(m_survey->GetModel());
  auto* tabs = dynamic_cast<GUI::TabbedDialogC*>(m_survey->GetActiveDialog());
  if (!QTN_ASSERT(model) || !QTN_ASSERT(tabs || m_tabs)) return;
  m_positions.Attach(model->GetPositionSubject());
  if (auto* measurement = dynamic_cast<TBL::MeasurementC*>(m_survey))
    m_distances.Attach(measurement->GetDistProcSubject());
  if (m_tabs) return;
  m_tabs = tabs;
  PlacePages(*tabs);
  OnReady();
}

void SurveyFollowerC::PlacePages(GUI::TabbedDialogC& tabs) {
  int index = 0;
  for (PageT& page : m_pages)
    if (QTN_ASSERT(tabs.InsertPage(index, std::move(page.Dialog), page.Title, page.Icon))) ++index;
  m_pages.clear();
  if (index > 0) tabs.SetActivePage(0);
}

void SurveyFollowerC::OnDeactivated() {
  m_positions.Detach();
  m_distances.Detach();
}

// Positions that come faster than the screen are told once, with the newest.
void SurveyFollowerC::OnModel(int, int) {
  m_position = dynamic_cast<ABL::SurveyModelPositionI&>(*m_survey->GetModel()).GetPosition();
  if (!std::exchange(m_isTold, false)) return;
  BSS::EventQueueC::Ui().Post([this, alive = std::weak_ptr(m_alive)] {
    if (alive.expired()) return;
    m_isTold = true;
    OnPosition();
  });
}

void SurveyFollowerC::OnReady() {}
void SurveyFollowerC::OnPosition() {}
void SurveyFollowerC::OnDistance(int) {}
}
