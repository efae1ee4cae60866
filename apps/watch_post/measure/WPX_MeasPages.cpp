#include "measure/WPX_MeasPages.h"

#include "WPX_Texts.h"
#include "gui/Config.h"
#include "measure/WPX_MeasController.h"

namespace WPX {
namespace {
using LineC = GUI::ComboLineCtrlC;
using T = ToleranceCollection;
enum ComponentT { C_East = 2, C_North };  // numbers that ToleranceCollection::KindT leaves free
}

// ---- What is measured

MeasPage::MeasPage(const MeasController& run) : m_run(run) {
  m_position = GUI::AddOutput(*this, LineC::IC_String, Text(P_WPX_POINT_ID));
  m_height = GUI::AddOutput(*this, LineC::IC_Distance, HostText(HOST_ReflectorHeight));
  const auto [first, second] =
      GUI::InPlanOrder(std::pair(&m_easting, HOST_Easting), std::pair(&m_northing, HOST_Northing));
  for (const auto& [line, caption] : {first, second, std::pair(&m_elevation, HOST_Height)})
    *line = GUI::AddOutput(*this, LineC::IC_Distance, HostText(caption));
  m_hz = GUI::AddOutput(*this, LineC::IC_AngleHz, HostText(HOST_HorizontalAngle));
  m_v = GUI::AddOutput(*this, LineC::IC_AngleVt, HostText(HOST_VerticalAngle));
  m_slope = GUI::AddOutput(*this, LineC::IC_Distance, HostText(HOST_SlopeDistance));
  m_plan = GUI::AddOutput(*this, LineC::IC_Distance, HostText(HOST_HorizontalDistance));
  m_distances = GUI::AddOutput(*this, LineC::IC_Int, HostText(HOST_Distances));
  m_onMeasured.Attach(run.GetSurveyModel()->GetPositionSubject());
  m_onTurned.Attach(TPI::Sensor()->GetSubject(TPI::SensorC::SU_Direction));
}

void MeasPage::RefreshControls() {
  const PositionPtr position = m_run.GetNext();
  m_position->GetStringInputCtrl()->SetString(position ? position->Name : StringC());
  m_height->GetValueInputCtrl()->SetValue(position ? position->MeasConfig.GetReflectorHeight() : GMP::NaN());
  const TBL::SurveyModelC& model = *m_run.GetSurveyModel();
  const TPI::MeasDataC& sight = model.GetMeasData();
  const bool hasPlace = model.GetPosition().GetNumOfDimensions() > 0;
  const GMPEx::Point place = hasPlace ? GMPEx::Point(model.GetPosition()) : GMPEx::Point();
  m_easting->GetValueInputCtrl()->SetValue(place.x);
  m_northing->GetValueInputCtrl()->SetValue(place.y);
  m_elevation->GetValueInputCtrl()->SetValue(place.z);
  // Without a distance the angles of the sight are those of an earlier prism.
  double hz = sight.GetHzAngle(), v = sight.GetVAngle();
  const bool hasAngles = sight.IsSlopeDistValid() || TPI::Sensor()->GetAngles(hz, v);
  m_hz->GetValueInputCtrl()->SetValue(hasAngles ? hz : GMP::NaN());
  m_v->GetValueInputCtrl()->SetValue(hasAngles ? v : GMP::NaN());
  m_slope->GetValueInputCtrl()->SetValue(sight.IsSlopeDistValid() ? sight.GetSlopeDist() : GMP::NaN());
  m_plan->GetValueInputCtrl()->SetValue(sight.IsHorizontalDistValid() ? sight.GetHorizontalDist() : GMP::NaN());
  m_distances->SetHidden(!position || position->MeasConfig.GetEDMMode() != TPI::MeasDataC::EM_Averaging);
  m_distances->GetValueInputCtrl()->SetValue(sight.IsSlopeDistValid() ? sight.GetDistanceCount() : GMP::NaN());
  StandardDialogC::RefreshControls();
}

// ---- How far it has moved

CalcsPage::CalcsPage() : m_position(GUI::AddOutput(*this, LineC::IC_String, Text(P_WPX_POINT_ID))) {
  for (const auto& [component, text] : {std::pair(int(C_East), P_WPX_DISP_E),
                                        {C_North, P_WPX_DISP_N},
                                        {T::TK_Height, P_WPX_DISP_H},
                                        {T::TK_2D, P_WPX_DISP_2D},
                                        {T::TK_3D, P_WPX_DISP_3D},
                                        {T::TK_Along, P_WPX_DISP_LONG},
                                        {T::TK_Across, P_WPX_DISP_TRANS},
                                        {T::TK_Length, P_WPX_DISP_VECTOR_LENGTH}}) {
    LineC* line = GUI::AddOutput(*this, LineC::IC_Distance, Text(text));
    line->GetValueInputCtrl()->SetDecimalPlaces(4);
    m_lines.push_back({component, Text(text), line});
  }
}

void CalcsPage::Show(const PositionResults& results) {
  const GMPEx::Point moved = PositionCalculator::Displacements(results);
  std::map<int, double> values = PositionCalculator::GetMovements(results);
  values[C_East] = moved.x;
  values[C_North] = moved.y;
  m_position->GetStringInputCtrl()->SetString(results.Design->Name);
  for (const LineS& line : m_lines) {
    line.ctrl->GetValueInputCtrl()->SetValue(values.at(line.component));
    line.ctrl->SetCaption(line.caption + (results.ToleranceFlags.test(size_t(line.component)) ? L" !" : L""));
  }
}

void CalcsPage::Clear() {
  m_position->GetStringInputCtrl()->SetEmpty();
  for (const LineS& line : m_lines) {
    line.ctrl->GetValueInputCtrl()->SetEmpty();
    line.ctrl->SetCaption(line.caption);
  }
}

// ---- The cycle

InfoPage::InfoPage(const MeasController& run, AppModel& model)
    : m_run(run),
      m_model(model),
      m_set(GUI::AddOutput(*this, LineC::IC_String, Text(P_WPX_SET_ID))),
      m_cycle(GUI::AddOutput(*this, LineC::IC_Int, Text(P_WPX_SET_NUMBER))),
      m_position(GUI::AddOutput(*this, LineC::IC_String, Text(P_WPX_POINT_COUNT))),
      m_heading(AddCtrl(std::make_unique<GUI::TextCtrlC>(1))) {
  constexpr int mostEvents = 6;
  m_heading->SetText(Text(P_WPX_SCHEDULER_PLANNING));
  for (int i = 0; i < mostEvents; ++i) m_events.push_back(GUI::AddOutput(*this, LineC::IC_String, {}));
  m_onScheduler.Attach(model.GetScheduler().GetSubject());
}

void InfoPage::RefreshControls() {
  m_set->GetStringInputCtrl()->SetString(m_run.GetSet().Name);
  m_cycle->GetValueInputCtrl()->SetValue(m_run.GetCycle());
  m_position->GetStringInputCtrl()->SetString(m_run.GetProgress());
  const auto events = m_model.GetScheduler().GetEvents();
  m_heading->SetHidden(events.empty());
  for (size_t i = 0; i < m_events.size(); ++i) {
    m_events[i]->SetHidden(i >= events.size());
    if (i >= events.size()) continue;
    m_events[i]->SetCaption(AppModel::GetEventText(events[i].Id));
    m_events[i]->GetStringInputCtrl()->SetString(FormatUtcAsLocal(events[i].StartUtc));
  }
  StandardDialogC::RefreshControls();
}
}
