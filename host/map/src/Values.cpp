#include "map/Values.h"

#include "records/Position.h"

namespace GSV {
constexpr double NO_VALUE = std::numeric_limits<double>::quiet_NaN();

CoordPntC::CoordPntC() : CoordPntC(NO_VALUE, NO_VALUE, NO_VALUE) {}
CoordPntC::CoordPntC(double northing, double easting, double height)
    : m_northing(northing), m_easting(easting), m_height(height) {}
CoordPntC::CoordPntC(const GMP::Point3DC& p) : CoordPntC(p.GetY(), p.GetX(), p.GetZ()) {}
double CoordPntC::GetNorthing() const { return m_northing; }
double CoordPntC::GetEasting() const { return m_easting; }
double CoordPntC::GetHeight() const { return m_height; }
bool CoordPntC::IsEmpty() const { return std::isnan(m_northing) && std::isnan(m_easting) && std::isnan(m_height); }
bool CoordPntC::HasHeight() const { return m_height > SDI::NO_HEIGHT; }

CoordPntVecT::CoordPntVecT(const CoordPntC& from, const CoordPntC& to) : std::vector<CoordPntC>{from, to} {}

ObjectTypeSetC::ObjectTypeSetC() = default;
ObjectTypeSetC::ObjectTypeSetC(std::initializer_list<int> kinds) {
  for (int kind : kinds) {
    if (kind >= 0 && kind < OT_None) m_mask |= 1u << kind;
  }
}
ObjectTypeSetC ObjectTypeSetC::All() {
  ObjectTypeSetC all;
  all.m_mask = (1u << OT_None) - 1;
  return all;
}
bool ObjectTypeSetC::Contains(ObjectTypeT kind) const { return kind >= 0 && kind < OT_None && (m_mask >> kind & 1); }

AppDataViewSetC::AppDataViewSetC(std::initializer_list<ViewParamC> views) {
  for (const ViewParamC& view : views) {
    if (view.eView != GSV_None && m_views.size() < 8) m_views.push_back(view);
  }
}
const std::vector<ViewParamC>& AppDataViewSetC::GetViews() const { return m_views; }

ItemT::ItemT(ODM::DbDatabaseC* database, ObjectTypeT type, uint32_t id)
    : m_database(type == OT_AppData ? nullptr : database), m_type(type), m_id(id) {}
ItemT::ItemT(const UniqueObjectIdT& id) : ItemT(id.pDatabase, id.eType, id.ulId) {}
ODM::DbDatabaseC* ItemT::GetDatabase() const { return m_database; }
ObjectTypeT ItemT::GetObjectType() const { return m_type; }
uint32_t ItemT::GetUniqueId() const { return m_id; }
}
