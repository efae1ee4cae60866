#include "cutsheet/KNM_StakedPoints.h"

#include "base/HostTexts.h"
#include "brannlib/jobs/ODMEx_SightedPoint.h"
#include "gui/ComboLine.h"
#include "gui/ValueText.h"
#include "job/Filters.h"
#include "job/Transaction.h"

namespace KNM {
namespace {
using LineT = GUI::ComboLineCtrlC;
using ValueT = ABL::DoubleValueC;

// Of the reflector or the antenna. Only the export asks for it.
ValueT GetTargetHeight(const ODM::DbTechnicalPointRefC& point) {
  if (!point.IsValid()) return {};
  SDI::GPSMeasDataC gnss;
  double height = 0;
  if (point->GetGpsMeasData(gnss)) return gnss.GetAntennaHeight(height) ? ValueT(height) : ValueT();
  const auto measurement = ODMEx::FindMeasurement(point);
  return measurement.IsValid() ? ValueT(measurement->GetMeasData().GetReflectorHeight()) : ValueT();
}

struct ColumnS {
  std::function<StringC()> title;
  std::function<ValueT(const StakedPointS&)> value;
  int kind = LineT::IC_Distance;
  std::function<StringC(const StakedPointS&)> text = {};  // instead of a value
};

ValueT UnlessZero(const ValueT& value) { return value.Valid && std::abs(value.Value) > 1e-9 ? value : ValueT(); }

// Cut 0, fill 1.
ValueT GetPart(const StakedPointS& p, bool fill) {
  const ValueT& all = p.heightDifference;
  return all.Valid && IsAboveZero(all.Value) == fill ? ValueT(std::abs(all.Value)) : ValueT();
}

const std::map<int, ColumnS>& GetColumns() {
  using P = StakedPointS;
  const auto own = [](TextTokenT token) { return [token] { return Text(token); }; };
  const auto host = [](unsigned token) { return [token] { return HostText(token); }; };
  const auto value = [&](TextTokenT title, ValueT P::*member, int kind = LineT::IC_Distance) {
    return ColumnS{own(title), [member](const P& p) { return p.*member; }, kind};
  };
  const auto text = [&](const std::function<StringC()>& title, StringC P::*member) {
    return ColumnS{title, {}, 0, [member](const P& p) { return p.*member; }};
  };
  const auto quality = [&](TextTokenT title, int dimension) {
    return ColumnS{own(title), [dimension](const P& p) { return p.quality[dimension - 1]; }};
  };
  static const std::map<int, ColumnS> columns = {
      {COL_DesignPointId, text(own(P_KNM_DESIGN_POINT_ID), &P::designId)},
      {COL_DesignCode, text(own(P_KNM_DESIGN_CODE), &P::designCode)},
      {COL_DesignCodeDescription, text(own(P_KNM_DESIGN_CODE_DESCRIPTION), &P::designCodeDescription)},
      {COL_DesignEasting, value(P_KNM_DESIGN_EASTING, &P::designEasting)},
      {COL_DesignNorthing, value(P_KNM_DESIGN_NORTHING, &P::designNorthing)},
      {COL_DesignHeight, value(P_KNM_DESIGN_HEIGHT, &P::designHeight)},
      {COL_DesignChainage, value(P_KNM_DESIGN_CHAINAGE, &P::designChainage, LineT::IC_Chainage)},
      {COL_DesignOffset, value(P_KNM_DESIGN_OFFSET, &P::designOffset)},
      {COL_HeightOffset, {own(P_KNM_HEIGHT_OFFSET), [](const P& p) { return UnlessZero(p.heightOffset); }}},
      {COL_DesignSlope,
       {own(P_KNM_DESIGN_SLOPE),
        [](const P& p) {
          const ValueT slope = UnlessZero(p.designSlope);
          return slope.Valid ? ValueT(std::numbers::pi / 2 - slope.Value) : slope;
        },
        LineT::IC_Slope}},
      {COL_HeightSource, text(own(P_KNM_HEIGHT_SOURCE), &P::heightSource)},
      {COL_PointId, text(own(P_KNM_POINT_ID), &P::id)},
      {COL_Date, {host(HOST_Date), {}, 0, [](const P& p) { return GUI::Date2String(p.time, true); }}},
      {COL_Time, {host(HOST_Time), {}, 0, [](const P& p) { return GUI::Time2String(p.time); }}},
      {COL_Code, text(own(P_KNM_CODE), &P::code)},
      {COL_CodeDescription, text(own(P_KNM_CODE_DESCRIPTION), &P::codeDescription)},
      {COL_Easting, {own(P_KNM_MEASURED_EASTING), [](const P& p) { return p.GetEasting(); }}},
      {COL_Northing, {own(P_KNM_MEASURED_NORTHING), [](const P& p) { return p.GetNorthing(); }}},
      {COL_Height, {own(P_KNM_MEASURED_HEIGHT), [](const P& p) { return p.GetHeight(); }}},
      {COL_Chainage, value(P_KNM_STAKED_CHAINAGE, &P::chainage, LineT::IC_Chainage)},
      {COL_Offset, value(P_KNM_STAKED_OFFSET, &P::offset)},
      {COL_Quality1D, quality(P_KNM_HEIGHT_QUALITY, 1)},
      {COL_Quality2D, quality(P_KNM_POSITION_QUALITY, 2)},
      {COL_Quality3D, quality(P_KNM_QUALITY_3D, 3)},
      {COL_CutFill, {own(P_KNM_CUT_FILL), [](const P& p) { return p.heightDifference; }}},
      {COL_Cut, {own(P_KNM_CUT), [](const P& p) { return GetPart(p, false); }}},
      {COL_Fill, {own(P_KNM_FILL), [](const P& p) { return GetPart(p, true); }}},
      {COL_Distance, value(P_KNM_DISTANCE_2D, &P::distance)},
      {COL_EastingDifference, value(P_KNM_EASTING_DIFFERENCE, &P::eastingDifference)},
      {COL_NorthingDifference, value(P_KNM_NORTHING_DIFFERENCE, &P::northingDifference)},
      {COL_ChainageDifference, value(P_KNM_DELTA_CHAINAGE, &P::chainageDifference)},
      {COL_OffsetDifference, value(P_KNM_DELTA_OFFSET, &P::offsetDifference)},
      {COL_TargetHeight, {own(P_KNM_TARGET_HEIGHT), [](const P& p) { return GetTargetHeight(p.point); }}},
      {COL_Description, text(own(P_KNM_STAKE_DESCRIPTION), &P::description)},
      {COL_Azimuth, value(P_KNM_BY_DIRECTION_AZIMUTH, &P::azimuth, LineT::IC_Azimuth)},
      {COL_AzimuthDistance, value(P_KNM_BY_DIRECTION_DISTANCE, &P::azimuthDistance)},
      {COL_Line, text(own(P_KNM_LINE_NAME), &P::line)}};
  return columns;
}
}

StringC GetColumnTitle(int column) {
  const auto found = GetColumns().find(column);
  return found == GetColumns().end() ? StringC() : found->second.title();
}

StringC GetColumnText(const StakedPointS& point, int column, bool forFile) {
  const auto found = GetColumns().find(column);
  if (found == GetColumns().end()) return {};
  if (found->second.text) return found->second.text(point);
  const ValueT value = found->second.value(point);
  if (!value.Valid) return {};
  if (column != COL_CutFill) return GUI::Value2String(value.Value, found->second.kind, !forFile);
  const bool isFill = IsAboveZero(value.Value);
  const StringC word = forFile ? StringC(isFill ? L"F" : L"C") : Text(isFill ? P_KNM_FILL : P_KNM_CUT);
  return word + StringC(L" ") + GUI::Value2String(std::abs(value.Value), LineT::IC_Distance, !forFile);
}

// ---- the list

struct StakedPointsC::RowS : GTK::RowDataC {
  ODM::DbPointResultRefC result;
  ODM::DbTechnicalPointRefC point;
  mutable std::shared_ptr<const StakedPointS> details;  // null: not read yet

  const StakedPointS& Get() const {
    if (!details) details = ReadStakedPoint(result);
    if (!details) details = std::make_shared<StakedPointS>();  // deleted meanwhile
    return *details;
  }
};

StakedPointsC::StakedPointsC(ODM::DbDatabaseC* job) : m_job(job) { Refresh(true); }

const StakedPointS* StakedPointsC::GetPoint() const {
  const auto* row = static_cast<const RowS*>(GetRowData());
  return row ? &row->Get() : nullptr;
}
const StakedPointS& StakedPointsC::GetPoint(size_t i) const { return static_cast<const RowS*>(GetRowData(i))->Get(); }
ODM::DbTechnicalPointRefC StakedPointsC::GetRecord(size_t i) const {
  return static_cast<const RowS*>(GetRowData(i))->point;
}

void StakedPointsC::Fill() {
  if (!m_job) return;
  try {
    ODM::DbApplicationTypeFilterC ofThisApp({ODM::DbApplicationC::AT_SwiftMark});
    ODM::DbApplicationFilterListC filter{&ofThisApp};
    for (const auto& run : ODM::DbApplicationExtentC(*m_job).Select(&filter)) {
      for (const auto& result : run->GetPointResults().Select()) {
        auto row = std::make_shared<RowS>();
        row->result = result;
        if (row->result.IsValid()) row->point = row->result->GetTechnicalPoint();
        if (row->point.IsValid() && !(row->point->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted))
          m_vecRowData.push_back(std::move(row));
      }
    }
  } catch (const ODM::DbErrorC& error) {
    ABL::TransactionManagerC().HandleError(error);  // the rows so far stay
  }
}
StringC StakedPointsC::GetRowStr(const GTK::RowDataC& row) const {
  const ODM::DbTechnicalPointRefC& point = static_cast<const RowS&>(row).point;
  return point.IsValid() ? point->GetPointId() : StringC();
}
StringC StakedPointsC::GetRowUniqueStr(const GTK::RowDataC& row) const {
  return StringC::Formatted(L"%d", int(static_cast<const RowS&>(row).point.GetUniqueId()));
}
}
