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
  TreeT tree;

  template <class PredicateT>
  std::vector<const ZoneC*> Find(const PredicateT& wanted) const {
    std::vector<const ZoneC*> found;
    for (auto entry = tree.qbegin(wanted); entry != tree.qend(); ++entry) found.push_back(&zones[entry->second]);
    std::sort(found.begin(), found.end());  // as the source has them
    return found;
  }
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
  const auto isAround = [&](const TreeT::value_type& entry) {
    const ZoneC& zone = m_index->zones[entry.second];
    return zone.kind != ZK_InnerPolygon && zone.outline.Contains(place);
  };
  namespace index = boost::geometry::index;
  return m_index->Find(index::intersects(PlaceT(place.GetX(), place.GetY())) && index::satisfies(isAround));
}

std::vector<const ZoneC*> ZoneSetC::FindTouching(const WindowS& window) const {
  if (!m_index) return {};
  return m_index->Find(
      boost::geometry::index::intersects(BoxT({window.east[0], window.north[0]}, {window.east[1], window.north[1]})));
}

bool ZoneSetC::Covers(const GMP::VertexC& place) const { return m_index && m_index->window.Contains(place); }
}
