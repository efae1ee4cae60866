#include "zones/LYT_Zones.h"

#include <boost/geometry.hpp>
#include <boost/geometry/index/rtree.hpp>

#include "zones/LYT_ZoneCache.h"

namespace LYT {
namespace {
using PlaceT = boost::geometry::model::d2::point_xy<double>;
using BoxT = boost::geometry::model::box<PlaceT>;
using TreeT = boost::geometry::index::rtree<std::pair<BoxT, size_t>, boost::geometry::index::rstar<16>>;
constexpr double INFINITE = std::numeric_limits<double>::infinity();
}

StringC ZoneC::GetDisplayName() const { return description.IsEmpty() ? name : name + L"_" + description; }

WindowS WindowS::All() { return {{-INFINITE, INFINITE}, {-INFINITE, INFINITE}}; }
WindowS WindowS::Around(const GMP::VertexC& p, double distance) {
  return {{p.GetX() - distance, p.GetX() + distance}, {p.GetY() - distance, p.GetY() + distance}};
}
WindowS WindowS::Of(const GMP::GeometryC& shape) {
  GMP::ExtentC extent;
  shape.GetExtent(extent);
  return {{extent.GetMin().GetX(), extent.GetMax().GetX()}, {extent.GetMin().GetY(), extent.GetMax().GetY()}};
}
bool WindowS::Touches(const WindowS& other) const {
  return east[0] <= other.east[1] && other.east[0] <= east[1] && north[0] <= other.north[1] &&
         other.north[0] <= north[1];
}
bool WindowS::Contains(const GMP::VertexC& p) const { return p.HasPlan() && Touches(Around(p, 0)); }

struct ZoneIndexS {
  WindowS window;
  std::vector<ZoneC> zones;
  TreeT tree;  // of those that are tested
};

bool ZoneSetC::Load(const StringC& cacheFile, const WindowS& window, bool innerPolygons) {
  auto index = std::make_shared<ZoneIndexS>();
  index->window = window;
  const auto isWanted = [&](ZoneKindT kind, const WindowS& box) {
    return (innerPolygons || kind != ZK_InnerPolygon) && window.Touches(box);
  };
  if (!ReadZones(cacheFile, isWanted, index->zones)) return false;
  std::vector<TreeT::value_type> boxes;
  for (size_t i = 0; i < index->zones.size(); ++i) {
    if (index->zones[i].kind == ZK_InnerPolygon) continue;
    const WindowS box = WindowS::Of(index->zones[i].outline);
    boxes.emplace_back(BoxT({box.east[0], box.north[0]}, {box.east[1], box.north[1]}), i);
  }
  index->tree = TreeT(boxes);
  m_index = std::move(index);
  return true;
}

const std::vector<ZoneC>& ZoneSetC::GetZones() const {
  static const std::vector<ZoneC> none;
  return m_index ? m_index->zones : none;
}

std::vector<const ZoneC*> ZoneSetC::FindContaining(const GMP::VertexC& place) const {
  if (!m_index || !place.HasPlan()) return {};
  std::vector<const ZoneC*> found;
  const auto isAround = [&](const TreeT::value_type& entry) {
    return m_index->zones[entry.second].outline.Contains(place);
  };
  const PlaceT at(place.GetX(), place.GetY());
  namespace index = boost::geometry::index;
  for (auto entry = m_index->tree.qbegin(index::intersects(at) && index::satisfies(isAround));
       entry != m_index->tree.qend(); ++entry)
    found.push_back(&m_index->zones[entry->second]);
  std::sort(found.begin(), found.end());  // as the source has them
  return found;
}

bool ZoneSetC::Covers(const GMP::VertexC& place) const { return m_index && m_index->window.Contains(place); }
}
