#include "job/Filters.h"

namespace ODM {
namespace {
int64_t IdOf(const RefBaseC& record) { return record.GetUniqueId(); }
const std::string LAST = "\U0010FFFF";  // no character sorts behind that one
}

DbTechPointStatusFilterC::DbTechPointStatusFilterC(unsigned mustBeSet, unsigned mustBeClear) {
  Where("(o.status & ?) = ? AND (o.status & ?) = 0", {int64_t(mustBeSet), int64_t(mustBeSet), int64_t(mustBeClear)});
}
DbFeatureStatusFilterC::DbFeatureStatusFilterC(unsigned mustBeSet, unsigned mustBeClear) {
  Where("(o.status & ?) = ? AND (o.status & ?) = 0", {int64_t(mustBeSet), int64_t(mustBeSet), int64_t(mustBeClear)});
}
DbTechPointCoordinateClassFilterC::DbTechPointCoordinateClassFilterC(unsigned classMask) {
  Where("((1 << (t.class/5 - 2)) & ?) != 0", {int64_t(classMask)});
}
DbTechPointTimeRangeFilterC::DbTechPointTimeRangeFilterC(double from, double to) {
  Where("o.time BETWEEN ? AND ?", {from, to});
}
DbTechPointIdFilterC::DbTechPointIdFilterC(const StringC& pointId, int option) {
  if (pointId.IsEmpty()) return;
  Where(option == 1 ? "t.point IN (SELECT id FROM point WHERE same_name(name, ?))"
                    : "t.point = (SELECT id FROM point WHERE name=?)",
        {pointId.ToUtf8()});
}
DbTechPointIdBeginningFilterC::DbTechPointIdBeginningFilterC(const StringC& beginning) {
  const std::string first = beginning.ToUtf8();
  Where("t.point IN (SELECT id FROM point WHERE name >= ? AND name < ?)", {first, first + LAST});
}
DbTechPointNextIdFilterC::DbTechPointNextIdFilterC(const StringC& beginning, bool before, const StringC& separator) {
  const std::string from = beginning.ToUtf8() + (before ? "" : LAST), by = separator.ToUtf8();
  Where(before ? "t.point = (SELECT id FROM point WHERE length(name) >= ? AND instr(name, ?) > 0 AND "
                 "(instr(name, ?), name) < (instr(?, ?), ?) ORDER BY instr(name, ?) DESC, name DESC LIMIT 1)"
               : "t.point = (SELECT id FROM point WHERE length(name) >= ? AND instr(name, ?) > 0 AND "
                 "(instr(name, ?), name) > (instr(?, ?), ?) ORDER BY instr(name, ?), name LIMIT 1)",
        {int64_t(by.empty() ? beginning.GetLength() : 0), by, by, from, by, from, by});
}
DbTechPointSensorFilterC::DbTechPointSensorFilterC(int instrumentGroup) {
  Where("t.instrument_group = ?", {int64_t(instrumentGroup)});
}
DbTechPointOtherSystemFilterC::DbTechPointOtherSystemFilterC(int systemKind) {
  Where("t.crs_system != ?", {int64_t(systemKind)});
}
DbTechPointApplicationFilterC::DbTechPointApplicationFilterC(const DbApplicationRefC& application) {
  Where("t.application = ?", {IdOf(application)});
}
DbTechPointCodeFilterC::DbTechPointCodeFilterC(const DbCodeDescriptorRefC& code) {
  // The plus keeps SQLite from walking over every instance of the code for each point.
  Where("EXISTS(SELECT 1 FROM code_instance c WHERE +c.code=? AND c.owner_kind=1 AND c.owner IN (t.point, t.id))",
        {IdOf(code)});
}

DbTechPointAnnotationFilterC::DbTechPointAnnotationFilterC(int index, const StringC& text, int option) {
  enum { Whole, Beginning, AnyCase, Ending };
  const std::string name = "_an" + std::to_string(index), wanted = text.ToUtf8();
  std::string test = "f.value_text = ?";
  std::vector<ValueT> values{name, wanted};
  if (option == Beginning) {
    test = "f.value_text >= ? AND f.value_text < ?";
    values = {name, wanted, wanted + LAST};
  } else if (option == Ending) {
    test = "same_name(substr(f.value_text, -?), ?)";
    values = {name, int64_t(text.GetLength()), wanted};
  } else if (option == AnyCase) {  // the index knows the case of plain letters alone
    const auto other = std::find_if(wanted.begin(), wanted.end(), [](char c) { return c < 0; });
    test += " COLLATE NOCASE";
    if (other != wanted.end()) {
      const std::string plain(wanted.begin(), other);
      test = "f.value_text >= ? COLLATE NOCASE AND f.value_text < ? COLLATE NOCASE AND same_name(f.value_text, ?)";
      values = {name, plain, plain + LAST, wanted};
    }
  }
  // the two bounds of the name are those of the index
  const std::string sql =
      "t.id IN (SELECT r.owner FROM field f JOIN record r ON r.id=f.record"
      " WHERE f.name >= '_an0' AND f.name <= '_an4' AND f.name=? AND r.type_name='' AND " +
      test + ")";
  Where(sql.c_str(), std::move(values));
}

DbTechPointBoxFilterC::DbTechPointBoxFilterC(const SDI::CoordinatePointC& low, const SDI::CoordinatePointC& high) {
  Where("t.ord1 BETWEEN ? AND ? AND t.ord2 BETWEEN ? AND ? AND t.ord3 BETWEEN ? AND ?",
        {low.GetOrd1(), high.GetOrd1(), low.GetOrd2(), high.GetOrd2(), low.GetOrd3(), high.GetOrd3()});
}

DbTechPointDistanceFilterC::DbTechPointDistanceFilterC(const SDI::PositionC& from, double limit) {
  m_distance = "plan_distance(?, ?, t.ord1, t.ord2, t.ord3, t.crs_system, t.crs_datum, t.crs_height)";
  const double reach = limit > 0 ? limit : std::numeric_limits<double>::infinity();
  Where((m_distance + " <= ?").c_str(), {from.GetOrd1(), from.GetOrd2(), reach});
}

DbPointResRolenameFilterC::DbPointResRolenameFilterC(const char* role) { Where("t.role = ?", {std::string(role)}); }

DbApplicationTypeFilterC::DbApplicationTypeFilterC(std::initializer_list<uint32_t> types) {
  std::string marks;
  for (size_t i = 0; i < types.size(); ++i) marks += i ? ", ?" : "?";
  Where(("t.appl_type IN (" + marks + ")").c_str(), {types.begin(), types.end()});
}

DbApplicationNameFilterC::DbApplicationNameFilterC(const wchar_t* name, uint32_t applType) {
  Where("t.appl_type = ? AND t.name = ?", {int64_t(applType), StringC(name).ToUtf8()});
}

DbGenericResultNameFilterC::DbGenericResultNameFilterC(const char* typeName, int kind) {
  Where("t.place = 3 AND t.type_name = ? AND t.kind = ?", {std::string(typeName), int64_t(kind)});
}
DbGenericResultAloneFilterC::DbGenericResultAloneFilterC() { Where("t.place = 3", {}); }
DbGenericResultPointFilterC::DbGenericResultPointFilterC(const DbTechnicalPointRefC& point) {
  Where("t.place = 3 AND t.tech_point = ?", {IdOf(point)});
}
DbTPSMeasurementPointFilterC::DbTPSMeasurementPointFilterC(const DbTechnicalPointRefC& point) {
  Where("t.tech_point = ?", {IdOf(point)});
}
DbRoadSuperElevationFeatureFilterC::DbRoadSuperElevationFeatureFilterC(const DbFeatureRefC& layer) {
  Where("t.feature = ?", {IdOf(layer)});
}
DbFeatureKindFilterC::DbFeatureKindFilterC(unsigned kindMask) {
  Where("((1 << t.kind) & ?) != 0", {int64_t(kindMask)});
}
// A stored vertex ends with the id of its point, lowest byte first. The job keeps each query that it has prepared: the
// ids are no part of the text, and the last one stands there repeatedly, so that it has few lengths.
DbFeatureCornerFilterC::DbFeatureCornerFilterC(const std::vector<DbTechnicalPointRefC>& points) {
  std::string condition = "coalesce(length(t.geometry), 0) = 0";
  std::vector<ValueT> ids;
  for (size_t i = 0, count = points.empty() ? 0 : std::bit_ceil(points.size()); i < count; ++i) {
    const uint32_t id = points[std::min(i, points.size() - 1)].GetUniqueId();
    condition += " OR instr(t.geometry, CAST(? AS BLOB))";
    ids.push_back(std::string{char(id), char(id >> 8), char(id >> 16), char(id >> 24)});
  }
  Where(condition.c_str(), std::move(ids));
}
DbCodeKindFilterC::DbCodeKindFilterC(unsigned kindMask) { Where("((1 << t.kind) & ?) != 0", {int64_t(kindMask)}); }

DbCodeInstanceOwnerFilterC::DbCodeInstanceOwnerFilterC(int ownerKind, uint32_t ownerId) {
  Where("t.owner_kind = ? AND t.owner IN (?, (SELECT point FROM tech_point WHERE id = ?))",
        {int64_t(ownerKind), int64_t(ownerId), int64_t(ownerId)});
}
DbImgInstOwnerFilterC::DbImgInstOwnerFilterC(int ownerKind, uint32_t ownerId) {
  Where("t.owner_kind = ? AND t.owner = ?", {int64_t(ownerKind), int64_t(ownerId)});
}
}
