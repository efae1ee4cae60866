#include "stakeout/KNM_StakePicture.h"

#include "gtk/model/GTK_Model.h"
#include "gtk/reference/GTK_DesignPointsManager.h"
#include "map/AppData.h"

namespace KNM {
StakePictureC::StakePictureC(const SwiftMarkModelC& model, const STO::StakeoutModelC& stake)
    : m_model(model), m_stake(stake) {}

bool StakePictureC::DrawReference(GSV::GeospatialViewCtrlC& map) {
  const GTK::GtkReferenceGeometryC& line = *m_model.GetReferenceGeometry();
  GMP::Polyline2DC flat;
  GMP::Polyline3DC solid;
  const bool isSolid = dynamic_cast<const GTK::GtkReference3DC*>(&line);
  const bool isDrawn = m_model.GetConfigModel()->GetNavigateUsingLine() || m_model.IsDynamicStaking();
  GMP::PolycurveC& shape = isSolid ? static_cast<GMP::PolycurveC&>(solid) : flat;
  if (isDrawn && line.FillPolyline(shape) < 0) return false;
  for (size_t i = 0; i < m_items.size(); ++i) {
    GSV::AppDataManagerI* drawing = map.GetViewAppDataManager(i == 0 ? GSV::GSV_Plan : GSV::GSV_Navigation);
    if (!drawing) continue;
    drawing->RemoveAppData(std::exchange(m_items[i].line, 0));
    if (!isDrawn) continue;
    m_items[i].line = drawing->AddGeometry(shape, GSV::LS_Solid, "black", {}, GSV::ADF_NotInExtents);
    drawing->AddArrowOnItem(m_items[i].line, GSV::AHP_End, 0, 1.5);  // which way it runs
  }
  return true;
}

namespace {
// Without a place there is no item: what was drawn goes.
void DrawLine(GSV::AppDataManagerI* drawing, int& item, const GMP::Point3DC& from, const GMP::Point3DC& to,
              GSV::LineStyleT style, unsigned flags) {
  const GSV::CoordPntVecT ends(from, to);
  if (!from.HasPlan() || !to.HasPlan())
    drawing->RemoveAppData(std::exchange(item, 0));
  else if (!drawing->UpdateAppData(item, ends))
    item = drawing->AddLine(ends, style, "black", flags);
}
void DrawTarget(GSV::AppDataManagerI* drawing, int& item, const GMP::Point3DC& at) {
  if (!at.HasPlan())
    drawing->RemoveAppData(std::exchange(item, 0));
  else if (!drawing->UpdateAppData(item, GSV::CoordPntC(at)))
    item = drawing->AddPoint(at, GSV::SYM_StakeTarget, {}, GSV::ADF_NotInExtents);
}
}

// The way to the user from the foot on the line, or from the point that follows him; the extension that he stands
// beside; the way of a direction.
void StakePictureC::DrawWays(GSV::GeospatialViewCtrlC& map) {
  const GTK::GtkDesignPointsManagerC* points = m_model.GetDesignPointsManager();
  const bool isLine = points && (m_model.GetConfigModel()->GetNavigateUsingLine() || m_model.IsDynamicStaking());
  const SDI::PositionC here = m_model.GetMeasLocalPosition();
  GMP::Point3DC from, to, begin, end, known, there, target;
  if (isLine && here.GetNumOfDimensions() >= 2) {
    if (m_model.IsDynamicStaking())
      from = target = GMP::ToPoint(m_stake.GetStakePos());
    else
      from = points->GetBasePoint().m_oGmpPoint;
    to = GMP::ToPoint(here);
    GMP::LineC extension;
    if (points->GetBasePointExtension(extension) && extension.GetFromPoint() && extension.GetToPoint()) {
      begin = *extension.GetFromPoint();
      end = *extension.GetToPoint();
    }
  }
  if (!IsLineReference(m_model.GetReferenceType()) && m_model.GetPointByDirection()) {
    known = GMP::ToPoint(m_model.GetChosenPointPosition());
    there = GMP::ToPoint(m_model.GetDesignPointPosition());
  }
  for (size_t i = 0; i < m_items.size(); ++i) {
    GSV::AppDataManagerI* drawing = map.GetViewAppDataManager(i == 0 ? GSV::GSV_Plan : GSV::GSV_Navigation);
    if (!drawing) continue;
    if (i == 0) DrawTarget(drawing, m_items[i].target, target);
    DrawLine(drawing, m_items[i].way, from, to, GSV::LS_Dash, GSV::ADF_NotInExtents);
    DrawLine(drawing, m_items[i].extension, begin, end, GSV::LS_Dot, GSV::ADF_NotInExtents);
    DrawLine(drawing, m_items[i].direction, known, there, GSV::LS_Dot, GSV::ADF_None);
  }
}
}
