#include "RTK_HiddenPoints.h"

#include "brannlib/run/UTLEx_ThisApp.h"

namespace RTK {
namespace {
using HiddenT = ODM::HiddenPointS;
using RefT = ODM::DbTechnicalPointRefC;

enum KindT { K_Point, K_Angle, K_Length, K_Side };
struct ValueT {  // that the method starts from
  KindT kind;
  TextTokenT header;
  StringC (*text)(const HiddenT&);
};

struct MethodT {
  uint32_t application;
  TextTokenT title;
  std::vector<ValueT> values;
};

const std::vector<MethodT>& GetMethods() {  // in the order of the report
  using H = const HiddenT&;
  constexpr auto point1 = [](H h) { return FormatPointId(h.aux1); };
  constexpr auto point2 = [](H h) { return FormatPointId(h.aux2); };
  constexpr auto bearing1 = [](H h) { return FormatAngle(h.bearing1); };
  constexpr auto distance1 = [](H h) { return FormatLength(h.distance1); };
  constexpr auto side = [](H h) {
    return h.location < 0 ? StringC(L"----") : Text(h.location ? O_RTK_LOC_LEFT : O_RTK_LOC_RIGHT);
  };
  static const std::vector<ValueT> polar{{K_Point, O_RTK_AUXILIAR_POINTS, point1},
                                         {K_Angle, O_RTK_AZIMUTH, bearing1},
                                         {K_Length, O_RTK_DISTANCE, distance1}};
  static const std::vector<MethodT> methods{
      {10061, M_RTK_C_HIDDEN_BD, polar},
      {10065, M_RTK_C_HIDDEN_BBD, polar},
      {10063,
       M_RTK_C_HIDDEN_2D,
       {{K_Point, O_RTK_POINT_A, point1},
        {K_Point, O_RTK_POINT_B, point2},
        {K_Length, O_RTK_DISTANCE_A, distance1},
        {K_Length, O_RTK_DISTANCE_B, [](H h) { return FormatLength(h.distance2); }},
        {K_Side, O_RTK_LOCATION, side}}},
      {10062,
       M_RTK_C_HIDDEN_2B,
       {{K_Point, O_RTK_POINT_A, point1},
        {K_Point, O_RTK_POINT_B, point2},
        {K_Angle, O_RTK_AZIMUTH_A, bearing1},
        {K_Angle, O_RTK_AZIMUTH_B, [](H h) { return FormatAngle(h.bearing2); }}}},
      {10064,
       M_RTK_C_HIDDEN_CO,
       {{K_Point, O_RTK_POINT_A, point1},
        {K_Point, O_RTK_POINT_B, point2},
        {K_Length, O_RTK_CHAINAGE, [](H h) { return FormatLength(h.chainage); }},
        {K_Length, O_RTK_OFFSET, [](H h) { return FormatLength(h.offset); }}}}};
  return methods;
}

ColumnT GetColumn(const ValueT& value) {
  const StringC header = Text(value.header);
  switch (value.kind) {
    case K_Point:
      return {AL_Right, 16, header};
    case K_Angle:  // with seconds they are longer
      return {AL_Right, std::max(8, int(FormatAngle(std::numbers::pi).GetLength())), header};
    case K_Length:
      return LengthColumn(8, header);
    default:
      return {AL_Right, 11, header};
  }
}

std::vector<ColumnT> GetColumns(const MethodT& method, int heightKind) {
  std::vector<ColumnT> columns{{AL_Left, 16, {}}, {AL_Center, 19, Text(M_RTK_C_START_TIME)}};
  for (const ValueT& value : method.values) columns.push_back(GetColumn(value));
  for (const TextTokenT header : {M_RTK_C_COORD_X, M_RTK_C_COORD_Y}) columns.push_back(LengthColumn(11, Text(header)));
  columns.push_back(HeightColumn(heightKind));
  for (const TextTokenT header : {M_RTK_C_RMS2D, M_RTK_C_RMS1D}) columns.push_back(LengthColumn(5, Text(header)));
  return columns;
}

// A hidden point is as good as the points it was found from.
void TakeQuality(const HiddenT& hidden, GridPlaceT& place) {
  place.rms2d = place.rms1d = hidden.aux1.IsValid() ? 0 : UNKNOWN;
  for (const RefT& from : {hidden.aux1, hidden.aux2}) {
    if (!from.IsValid()) continue;
    const GridPlaceT known = ToLocalGrid(from->GetPosition());
    place.rms2d = std::hypot(place.rms2d, known.rms2d);
    place.rms1d = std::hypot(place.rms1d, known.rms1d);
  }
}
}

HiddenTablesC::HiddenTablesC(const WriterCollectionC& report) : m_writers(report.CreateSubWriters(L"Hd")) {}

bool HiddenTablesC::WriteRow(const TechPointT& point) {
  const std::vector<MethodT>& methods = GetMethods();
  const auto method = std::find_if(methods.begin(), methods.end(),
                                   [&](const MethodT& m) { return m.application == point.application; });
  if (method == methods.end()) return false;
  HiddenT hidden;
  hidden.bearing1 = hidden.bearing2 = hidden.distance1 = hidden.distance2 = hidden.chainage = hidden.offset = UNKNOWN;
  hidden.location = -1;
  ODM::ReadHiddenPoint(point.point->GetApplication(), hidden);  // without its record the point itself is still shown
  GridPlaceT place = point.place;
  TakeQuality(hidden, place);

  const unsigned chapter = unsigned(method - methods.begin()) + 1;
  m_writers->SelectChapter(chapter);
  if (m_openTables.insert(chapter).second) {
    UTLEx::ThisAppC::Log().Write(LOG::Detail, "TABLE Hidden points...\n");
    BeginPointTable(*m_writers, Text(method->title), GetColumns(*method, place.heightKind));
  }
  m_writers->BeginRow();
  m_writers->WriteCell(FormatPointId(point.point));
  m_writers->WriteCell(FormatTime(point.point->GetTime()));
  for (const ValueT& value : method->values) m_writers->WriteCell(value.text(hidden));
  const bool hasHeight = std::isfinite(place.height);
  m_writers->WriteCell(FormatLength(place.east));
  m_writers->WriteCell(FormatLength(place.north));
  m_writers->WriteCell(hasHeight ? FormatLength(place.height) : StringC());
  m_writers->WriteCell(FormatLength(place.rms2d));
  m_writers->WriteCell(hasHeight ? FormatLength(place.rms1d) : StringC());
  return true;
}

void HiddenTablesC::MergeInto(WriterCollectionC& report) {
  for (const unsigned chapter : m_openTables) {
    m_writers->SelectChapter(chapter);
    m_writers->EndTable();
    m_writers->WriteText({});
  }
  report.MergeSubWriters(*m_writers);
}
}
