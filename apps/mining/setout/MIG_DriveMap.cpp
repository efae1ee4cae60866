#include "setout/MIG_DriveMap.h"

#include "MIG_Texts.h"

namespace MIG {
namespace {
// A profile has the height up and the chainage to the right.
GMP::Point3DC InProfile(double chainage, double height) { return {chainage, height, 0}; }

class MiningTargetDataProviderC : public GSV::TargetDataProviderC {
 public:
  explicit MiningTargetDataProviderC(const GradeModelC& grade) : m_grade(&grade) {}
  bool GetTargetPosition(SDI::PositionC& position) override {
    if (!TargetDataProviderC::GetTargetPosition(position)) return false;
    if (GetViewType() != GSV::GSV_Profile) return true;
    const double chainage = m_grade->GetNumber(GradeModelC::MI_ActChainage);
    position.SetCoordinates({position.GetOrd3(), chainage, 0});
    return !std::isnan(chainage);
  }

 private:
  const Ptr<const GradeModelC> m_grade;
};
}

DriveMapC::DriveMapC(ModelC& model, GSV::GeospatialViewCtrlC& map, const GradeModelC* grade)
    : m_map(map), m_grade(grade), m_pegs(model, map, false) {
  if (!grade) return;
  if (!QTN_ASSERT(map.CreateAppDataManager({{GSV::GSV_Profile, false, true, false}}))) return;
  map.AddView(GSV::GSV_Profile);
  map.SetTargetDataProvider(std::make_shared<MiningTargetDataProviderC>(*grade));
  m_items.push_back({GSV::GSV_Profile, {}, {}});
}

GSV::AppDataManagerI* DriveMapC::Clear(GSV::GeospatialViewTypeT view, std::vector<int>& items) {
  GSV::AppDataManagerI* data = m_map.GetViewAppDataManager(view);
  for (const int item : std::exchange(items, {}))
    if (data && item >= 0) data->RemoveAppData(item);
  return data;
}

void DriveMapC::DrawLine(const SetupT& setup) {
  for (ItemsS& items : m_items) {
    GSV::AppDataManagerI* data = Clear(items.view, items.line);
    if (!data) continue;
    const double length = setup.ForesightDist;
    GMP::Point3DC from = setup.SetupPeg.GetPosition(), to = from;
    to = {from.GetX() + length * std::sin(setup.ForesightAzimuth),
          from.GetY() + length * std::cos(setup.ForesightAzimuth), from.GetZ()};
    if (m_grade) {
      const GMP::LineC& line = m_grade->GetLine().GetGeometry();
      if (line.IsEmpty()) continue;
      from = *line.GetFromPoint();
      to = *line.GetToPoint();
    }
    if (items.view == GSV::GSV_Profile) {
      from = InProfile(0, from.GetZ());
      to = InProfile(length, to.GetZ());
    }
    items.line = {data->AddLine(GSV::CoordPntVecT(from, to), GSV::LS_Solid, "black", GSV::ADF_None),
                  data->AddPoint(from, GSV::SYM_ComputedPoint, setup.SetupPeg.PointId, GSV::ADF_None),
                  data->AddPoint(to, GSV::SYM_ComputedPoint, Text(V_MIG_FORESIGHT), GSV::ADF_None)};
  }
}

void DriveMapC::DrawShot(const GMP::Point3DC& measured) {
  if (!m_grade) return;
  const double chainage = m_grade->GetNumber(GradeModelC::MI_ActChainage);
  const double height = m_grade->GetNumber(GradeModelC::MI_ActGradeHgt);
  const double chosen = m_grade->GetNumber(GradeModelC::MI_DefChainage);
  const GMP::Point3DC target = m_grade->GetTarget();
  GMP::Point3DC onLine;
  const bool isKnown = !std::isnan(chainage) && m_grade->GetLine().GetPointAt(chainage, 0, onLine);
  for (ItemsS& items : m_items) {
    GSV::AppDataManagerI* data = Clear(items.view, items.shot);
    if (!data) continue;
    const bool isProfile = items.view == GSV::GSV_Profile;
    if (isKnown) {
      const GSV::CoordPntVecT way =
          isProfile ? GSV::CoordPntVecT(InProfile(chainage, measured.GetZ()), InProfile(chainage, height))
                    : GSV::CoordPntVecT(measured, onLine);
      items.shot.push_back(data->AddLine(way, GSV::LS_Dash, "grey", GSV::ADF_None));
    }
    if (!target.IsEmpty())
      items.shot.push_back(data->AddPoint(isProfile ? InProfile(chosen, target.GetZ()) : target, GSV::SYM_StakeTarget,
                                          {}, GSV::ADF_None));
  }
}

void DriveMapC::DrawOffset(const GMP::Point3DC& measured, const GMP::Point3DC& point) {
  ItemsS& items = m_items.front();
  GSV::AppDataManagerI* data = Clear(items.view, items.shot);
  if (data && !point.IsEmpty())
    items.shot = {data->AddLine(GSV::CoordPntVecT(measured, point), GSV::LS_Solid, "black", GSV::ADF_None)};
}
}
