#include "AMB_Survey.h"

namespace AMB {
namespace {
constexpr double LINE_LENGTH = 5;
constexpr const char* COLOUR = "#C0C0C0";

bool IsDefined(const GMPEx::Point& point) { return std::isfinite(point.x) && std::isfinite(point.y); }
}

void GsvCanvasC::SetGsvCtrl(GSV::GeospatialViewCtrlC* map) {
  if (QTN_ASSERT(map != NULL)) m_layer = map->GetViewAppDataManager(GSV::GSV_Plan);
}

void GsvCanvasC::DrawDirection(const GMPEx::Point& point, double azimuth) {
  if (azimuth >= 0)
    DrawLine(point, point.Polar(LINE_LENGTH, azimuth));
  else if (m_layer)
    m_layer->RemoveAll();
}

void GsvCanvasC::DrawLine(const GMPEx::Point& from, const GMPEx::Point& to) {
  if (!m_layer) return;
  m_layer->RemoveAll();
  if (IsDefined(from) && IsDefined(to))
    m_layer->AddLine(GSV::CoordPntVecT(from.ToGMP(), to.ToGMP()), GSV::LS_Solid, COLOUR, GSV::ADF_None);
}

SurveyModC::SurveyModC(GUI::ControllerC* survey, AppModelC* model) : SurveyFollowerC(survey), m_model(model) {}

void SurveyModC::OnReady() {
  GSV::GeospatialViewCtrlC* map = GetMap();
  if (!map) return;
  m_canvas.SetGsvCtrl(map);
  map->GetSelection()->SetMultiSelectionMode(false);
  if (const auto& target = m_model->GetTargetPoint(); target.IsValid())
    map->GetSelection()->SelectPoint(m_model->GetMeasJobHelper().GetDatabase(), target.GetUniqueId());
}

void SurveyModC::OnPosition() {
  if (GetPosition().GetNumOfDimensions() != 3) return m_canvas.DrawDirection(m_model->GetPoint(), -1);
  const GMPEx::Point here(GetPosition());
  m_model->SetAzimuthTo(here);
  m_canvas.DrawLine(m_model->GetPoint(), here);
}
}
