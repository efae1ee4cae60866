#include "SHP_Converter.h"

#include "base/Log.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/jobs/ODMEx_Mean.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "geometry/Mat.h"
#include "gui/ValueText.h"
#include "job/PointList.h"
#include "job/Transaction.h"

namespace SHP {
namespace {
constexpr wchar_t PAGE_FOLDER[] = L"Img";

using PositionT = SDI::PositionC;

const char* GetWord(int number, std::initializer_list<std::pair<int, const char*>> words) {
  const auto word = std::find_if(words.begin(), words.end(), [number](const auto& w) { return w.first == number; });
  return word == words.end() ? "" : word->second;
}

// "GNSS Phase Measured": where it comes from, how it was found, its class
std::string GetRole(const PositionT& position) {
  constexpr int HIDDEN_POINT = 6;
  const int subClass = position.GetCoordinateSubClass();
  const bool isHidden = subClass == PositionT::CSC_GPS_HiddenPoint || subClass == PositionT::CSC_TPS_HiddenPoint;
  const int solution = isHidden ? HIDDEN_POINT : position.GetSolutionType();
  std::string role = GetWord(position.GetInstrumentGroup(), {{1, "TPS"}, {2, "Level"}, {3, "GNSS"}, {4, "Office"}});
  for (const std::string word : {GetWord(solution, {{2, "Code"},
                                                    {3, "Float"},
                                                    {4, "Phase"},
                                                    {5, "Level"},
                                                    {HIDDEN_POINT, "Hidden point"},
                                                    {11, "Phase extended RTK"},
                                                    {12, "PPP converging"},
                                                    {13, "PPP converged"}}),
                                 EXP::GetClassWord(position.GetCoordinateClass())}) {
    if (!role.empty() && !word.empty()) role += ' ';
    role += word;
  }
  return role;
}

using PartsT = std::vector<Ptr<GMP::PolycurveC>>;

// Points that define it, each once.
int CountPoints(const GMP::PolycurveC& part) {
  int count = part.GetSegmentCount() + (part.IsClosed() ? 0 : part.GetPathCount());
  Ptr<GMP::SegmentC> segment;
  for (int i = 0; i < part.GetSegmentCount() && part.GetSegment(i, segment) >= 0; ++i) {
    if (const auto* spline = dynamic_cast<const GMP::MultipointCurveC*>(segment.Get()))
      count += spline->GetPointCount();
    if (const auto* arc = dynamic_cast<const GMP::CircularArcC*>(segment.Get())) count += arc->GetMiddlePoint() ? 1 : 0;
  }
  return count;
}

// With the side between its last and its first point, which an area may lack.
double GetPerimeter(const GMP::PolycurveC& ring) {
  return ring.GetLength() + MAT::GetPlanDistance(*ring.GetFromPoint(), *ring.GetToPoint());
}

// Two rings may touch each other, so one place alone doesn't tell.
bool IsInside(const GMP::PolycurveC& ring, const GMP::PolycurveC& other) {
  int inside = 0, outside = 0;
  Ptr<GMP::SegmentC> segment;
  for (int i = 0; i < ring.GetSegmentCount() && ring.GetSegment(i, segment) >= 0; ++i) {
    GMP::Point3DC middle;
    if (segment->ComputePointAlongCurve(segment->GetLength() / 2, 0, middle) >= 0)
      ++(other.Contains(middle) ? inside : outside);
  }
  return inside > outside;
}

// A hole counts against the area, whichever way round it was measured.
double GetArea(const PartsT& rings) {
  double area = 0;
  for (const auto& ring : rings) {
    const auto around = std::count_if(rings.begin(), rings.end(),
                                      [&](const auto& other) { return other != ring && IsInside(*ring, *other); });
    GMP::Polyline2DC figure;
    Ptr<GMP::SegmentC> segment;
    for (int i = 0; i < ring->GetSegmentCount() && ring->GetSegment(i, segment) >= 0; ++i) figure.AddSegment(*segment);
    area += around % 2 == 0 ? figure.GetArea() : -figure.GetArea();
  }
  return area;
}
}

ShpConverterC::ShpConverterC(EXP::BaseConfigC& run, const ShpConfigModelC& config)
    : BaseConverterC(run), m_config(config) {}

void ShpConverterC::Reset() {
  BaseConverterC::Reset();
  m_container.reset();
}

std::filesystem::path ShpConverterC::GetFolder() const { return m_roExportConfig.GetOutputPathPlusFileName().ToPath(); }

// ---------------------------------------------------------------- the run

EXP::ResultT ShpConverterC::Convert() {
  const EXP::ResultT result = BaseConverterC::Convert();
  m_container.reset();
  m_codes.clear();
  if (result != EXP::RC_Ok || !m_config.GetExportedName(FieldT::FI_Images)) return result;
  return CopyPictures(m_pages.GetImages(), GetFolder() / PAGE_FOLDER);
}

// Each object counts twice: once read, once written.
EXP::ResultT ShpConverterC::CountElements() {
  const EXP::ResultT result = BaseConverterC::CountElements();
  EXP::BaseDataInfoC& info = m_roExportConfig.GetDataInfo();
  info.SetMaxElements(2 * info.GetMaxElements());
  return result;
}

EXP::ResultT ShpConverterC::ExportData() {
  const EXP::ResultT result = BaseConverterC::ExportData();
  return result == EXP::RC_Ok ? WriteLayers() : result;
}

EXP::ResultT ShpConverterC::WriteHeader() {
  m_signs = EXP::GetAxisSigns();
  m_unitsPerMetre = EXP::ToDisplayLength(1);
  m_container = std::make_unique<ShpContainerC>(ShpContainerC::NamingT{
      IO::Path::GetFileName(m_roExportConfig.GetOutputFileName()), m_config.isJobNameInLayerName,
      m_config.areAllPointsInOneLayer, m_config.areAllLinesInOneLayer, m_config.areAllAreasInOneLayer});
  m_codesOfPoints = ODM::GetPointCodes(*m_roExportConfig.GetJobDataBase());
  GetOutput().OwnFolder(GetFolder());
  if (m_config.GetExportedName(FieldT::FI_Images))
    m_pages.Open(*m_roExportConfig.GetJobDataBase(), GetOutput(), GetFolder(), PAGE_FOLDER);
  return EXP::RC_Ok;
}

EXP::ResultT ShpConverterC::WriteLayers() {
  constexpr size_t HALF = 50, SHAPES_PER_STEP = 100;
  if (const EXP::ResultT result = CheckSpace(m_container->GetSize()); result != EXP::RC_Ok) return result;
  ODM::DbTransactionC transaction(m_roExportConfig.GetJobDataBase());
  transaction.Begin(false);
  return m_container->WriteAll(GetFolder(), GetOutput(), m_roExportConfig.GetOptionValue() == 1,
                               [&](size_t done, size_t all) {
                                 if (done % SHAPES_PER_STEP != 0) return EXP::ResultT(EXP::RC_Ok);
                                 SetProgress(unsigned(HALF + HALF * done / all), 0);
                                 return CheckProgress();
                               });
}

// ---------------------------------------------------------------- objects

void ShpConverterC::AddVertex(ShpEntityC& entity, double east, double north, double height) const {
  entity.AddVertex(east * m_signs.east * m_unitsPerMetre, north * m_signs.north * m_unitsPerMetre,
                   height * m_unitsPerMetre);
}

bool ShpConverterC::WritePoint(const GMP::Point3DC& place, const ODM::DbTechnicalPointRefC& point) {
  if (point.IsNull()) return false;
  ShpEntityC entity(ST_PointZ);
  AddVertex(entity, place.GetX(), place.GetY(), place.GetZ());
  const PositionT& position = point->GetPosition();
  AddText(entity, FieldT::FI_PointId, GetPresentPointId());
  AddTimes(entity, point->GetTime());
  AddText(entity, FieldT::FI_PointRole, StringC(GetRole(position)));
  AddText(entity, FieldT::FI_JobName, m_container->GetPrefix());
  ExportCodes(entity, ReadCodes(point));
  ExportAnnotations(entity, point);
  AddLength(entity, FieldT::FI_Easting, place.GetX() * m_signs.east);
  AddLength(entity, FieldT::FI_Northing, place.GetY() * m_signs.north);
  AddLength(entity, FieldT::FI_Height, place.GetZ());
  ExportQualities(entity, position);
  if (m_config.GetExportedName(FieldT::FI_Images))
    if (const StringC page = m_pages.WritePointPage(point); !page.IsEmpty()) AddText(entity, FieldT::FI_Images, page);
  m_container->AddEntity(entity);
  m_roExportConfig.GetDataInfo().AddPoint();
  return true;
}

bool ShpConverterC::WriteLine(const ODM::DbFeatureRefC& line) {
  if (!WriteFeature(line, ST_ArcZ, FieldT::FI_LineId)) return false;
  m_roExportConfig.GetDataInfo().AddLine(0);
  return true;
}

bool ShpConverterC::WriteArea(const ODM::DbFeatureRefC& area) {
  if (!WriteFeature(area, ST_PolygonZ, FieldT::FI_AreaId)) return false;
  m_roExportConfig.GetDataInfo().AddArea(0);
  return true;
}

bool ShpConverterC::WriteFeature(const ODM::DbFeatureRefC& feature, ShapeTypeT type, FieldT nameField) {
  if (feature.IsNull()) return false;
  const Ptr<GMP::GeometryBaseC> geometry = feature->GetGeometry();
  const auto* curve = dynamic_cast<const GMP::PolycurveC*>(geometry.Get());
  ShpEntityC entity(type);
  PartsT parts = curve ? EXP::GetParts(*curve, type == ST_PolygonZ) : PartsT();
  if (parts.empty() || !std::all_of(parts.begin(), parts.end(), [&](const auto& p) { return AddPart(entity, *p); })) {
    UTLEx::ThisAppC::Log().Write(LOG::Detail, "'%s' has no shape that can be exported", feature->GetName());
    return false;
  }
  int points = 0;
  double perimeter = 0, length = 0;
  for (auto& part : parts) {
    points += CountPoints(*part);
    part = GetDrawn(*part);
    perimeter += GetPerimeter(*part);
    length += part->GetLength();
  }
  if (const std::string* name = m_config.GetExportedName(FieldT::FI_PointCount)) entity.AddInteger(*name, points);
  if (type == ST_PolygonZ) {
    AddLength(entity, FieldT::FI_Perimeter, perimeter);
    AddLength(entity, FieldT::FI_Area, GetArea(parts) * m_unitsPerMetre);
  } else {
    AddLength(entity, FieldT::FI_Length, length);
  }
  std::vector<QVB::CodeT> codes = QVB::ReadCodes(feature);
  if (codes.empty()) codes = QVB::ReadCodes(GetReferencePoint(*curve));
  ExportCodes(entity, codes);
  AddText(entity, nameField, feature->GetName());
  AddTimes(entity, feature->GetTime());
  AddText(entity, FieldT::FI_JobName, m_container->GetPrefix());
  if (m_config.GetExportedName(FieldT::FI_Images))
    if (const StringC page = m_pages.WriteFeaturePage(feature); !page.IsEmpty())
      AddText(entity, FieldT::FI_Images, page);
  m_container->AddEntity(entity);
  return true;
}

bool ShpConverterC::AddPart(ShpEntityC& entity, const GMP::PolycurveC& part) {
  const size_t smallest = entity.type == ST_PolygonZ ? 4 : 2;
  if (!m_vertices.Build(m_roExportConfig.GetJobDataBase(), part) || m_vertices.Get().size() < smallest) return false;
  entity.BeginPart();
  for (const EXP::VertexT& vertex : m_vertices.Get()) AddVertex(entity, vertex.x, vertex.y, vertex.z);
  return true;
}

Ptr<GMP::PolycurveC> ShpConverterC::GetDrawn(const GMP::PolycurveC& part) const {
  const Ptr<GMP::PolycurveC> drawn = PtrCast<GMP::PolycurveC>(part.Clone());
  drawn->SetEmpty();
  Ptr<GMP::SegmentC> segment;
  for (int i = 0; i < part.GetSegmentCount() && part.GetSegment(i, segment) >= 0; ++i) {
    segment = EXP::CommonFunctionsC::ToLocalGrid(m_roExportConfig.GetJobDataBase(), segment);
    std::vector<EXP::VertexT> places;
    const auto* spline = dynamic_cast<const GMP::MultipointCurveC*>(segment.Get());
    if (spline && m_vertices.StrokeSpline(*spline, places)) {
      const Ptr<GMP::MultipointCurveC> chords = new GMP::MultipointCurveC;
      chords->SetFromPoint(*spline->GetFromPoint());
      chords->SetToPoint(*spline->GetToPoint());
      for (size_t k = 1; k + 1 < places.size(); ++k) {
        const GMP::Point3DC place(places[k].x, places[k].y, places[k].z);
        chords->AddPoints(1, &place);
      }
      segment = chords;
    }
    drawn->AddSegment(*segment);
  }
  return drawn;
}

// Its codes stand for those of a line without one: the first point, or the centre of a circle.
ODM::DbTechnicalPointRefC ShpConverterC::GetReferencePoint(const GMP::PolycurveC& curve) const {
  const auto getPoint = [this](const GMP::Point3DC& place) {
    return place.GetID() > 0 ? m_roExportConfig.GetJobDataBase()->Get<ODM::DbTechnicalPointC>(uint32_t(place.GetID()))
                             : ODM::DbTechnicalPointRefC();
  };
  Ptr<GMP::SegmentC> first, second;
  if (curve.GetSegmentCount() == 2 && curve.GetSegment(0, first) >= 0 && curve.GetSegment(1, second) >= 0) {
    const auto* arc = dynamic_cast<const GMP::CircularArcC*>(first.Get());
    if (arc && dynamic_cast<const GMP::CircularArcC*>(second.Get())) {
      const ODM::DbTechnicalPointRefC centre = getPoint(arc->GetCentrePoint());
      if (!centre.IsNull()) return centre;
    }
  }
  return getPoint(*curve.GetFromPoint());
}

// ---------------------------------------------------------------- fields

void ShpConverterC::AddText(ShpEntityC& entity, FieldT field, const StringC& text) const {
  if (const std::string* name = m_config.GetExportedName(field)) entity.AddString(*name, text);
}
void ShpConverterC::AddLength(ShpEntityC& entity, FieldT field, double metres) const {
  if (const std::string* name = m_config.GetExportedName(field)) entity.AddDouble(*name, metres * m_unitsPerMetre);
}
void ShpConverterC::AddTimes(ShpEntityC& entity, double day) const {
  const bool isKnown = day > 0;
  const StringC date = isKnown ? GUI::Date2String(day) : StringC(), time = isKnown ? GUI::Time2String(day) : StringC();
  AddText(entity, FieldT::FI_DateTime, isKnown ? date + L" " + time : StringC());
  AddText(entity, FieldT::FI_Date, date);
  AddText(entity, FieldT::FI_Time, time);
}

// Thousands of points share a few codes.
std::vector<QVB::CodeT> ShpConverterC::ReadCodes(const ODM::DbTechnicalPointRefC& point) {
  const auto found = m_codesOfPoints.find(point.GetUniqueId());
  if (found == m_codesOfPoints.end()) return {};
  const std::vector<uint32_t>& ids = found->second;
  if (std::find(ids.begin(), ids.end(), ODM::NULL_ID) != ids.end()) return QVB::ReadCodes(point);
  const auto [known, isNew] = m_codes.try_emplace(ids);
  if (isNew) known->second = QVB::ReadCodes(point);
  return known->second;
}

// Who measures a point again gives it its code again, or another one. The newest has the columns without a number, as
// it names the layer, also when only an older one has a description, or a value for an attribute of both.
void ShpConverterC::ExportCodes(ShpEntityC& entity, const std::vector<QVB::CodeT>& codes) const {
  const auto hasAny = [&codes](StringC QVB::CodeT::*text) {
    return std::any_of(codes.begin(), codes.end(), [text](const auto& code) { return !(code.*text).IsEmpty(); });
  };
  const bool hasDescription = hasAny(&QVB::CodeT::description), hasGroup = hasAny(&QVB::CodeT::group);
  for (auto it = codes.rbegin(); it != codes.rend(); ++it) {
    const QVB::CodeT& code = *it;
    if (std::any_of(codes.rbegin(), it, [&](const auto& newer) { return newer.name == code.name; })) continue;
    if (!code.name.IsEmpty()) {
      if (entity.code.IsEmpty()) entity.code = code.name;
      AddText(entity, FieldT::FI_Code, code.name);
    }
    if (hasDescription) AddText(entity, FieldT::FI_CodeDescription, code.description);
    if (hasGroup) AddText(entity, FieldT::FI_CodeGroup, code.group);
    if (m_config.GetExportedName(FieldT::FI_CodeAttributes)) ExportCodeAttributes(entity, code, codes);
  }
}

// Columns that stand behind those of the codes and keep their names: other objects of the layer have no such attribute.
bool ShpConverterC::IsLaterColumn(ShapeTypeT type, const std::string& name) const {
  using enum FieldConfig::IdT;
  constexpr FieldT OF_POINTS[] = {FI_Easting, FI_Northing, FI_Height, FI_Images},
                   OF_LINES[] = {FI_LineId, FI_DateTime, FI_Date, FI_Time, FI_JobName, FI_Images},
                   OF_AREAS[] = {FI_AreaId, FI_DateTime, FI_Date, FI_Time, FI_JobName, FI_Images};
  const std::span<const FieldT> fields = type == ST_PointZ     ? std::span<const FieldT>(OF_POINTS)
                                         : type == ST_PolygonZ ? std::span<const FieldT>(OF_AREAS)
                                                               : std::span<const FieldT>(OF_LINES);
  return std::ranges::any_of(fields, [&](FieldT field) {
    const std::string* column = m_config.GetExportedName(field);
    return column && IsSameName(*column, name);
  });
}

void ShpConverterC::ExportCodeAttributes(ShpEntityC& entity, const QVB::CodeT& code,
                                         const std::vector<QVB::CodeT>& codes) const {
  using TypesT = BSS::ValueTypesS;
  const auto hasValue = [&codes](const StringC& name) {
    return std::ranges::any_of(codes, [&name](const QVB::CodeT& one) {
      return std::ranges::any_of(one.attributes, [&](const auto& a) { return a.name == name && !a.text.IsEmpty(); });
    });
  };
  for (size_t i = 0; i < code.attributes.size(); ++i) {
    QVB::AttributeT attribute = code.attributes[i];
    if (attribute.type == TypesT::VT_Real && attribute.value.GetUnit() == ODM::DbVariantC::U_Length) {
      attribute.value = {TypesT::VT_Real, attribute.value.GetReal() * m_unitsPerMetre};
      QVB::ValueText(attribute.value, attribute.text);
    }
    const std::string number = std::to_string(i + 1);
    if (!m_config.isEncodeField) {
      entity.AddString("Attr. " + number, attribute.name + L"=" + attribute.text);
      continue;
    }
    if (attribute.text.IsEmpty() && !m_config.isExportEmpty && !hasValue(attribute.name)) continue;
    std::string name = attribute.name.ToUtf8();
    if (name.empty()) name = "Attr. " + number;  // its definition is gone
    if (name.size() > LONGEST_NAME) name = CutText(name, LONGEST_NAME - 1 - number.size()) + '~' + number;
    if (IsLaterColumn(entity.type, name)) name = CutText(name, LONGEST_NAME - 2) + "_1";
    if (attribute.value.IsEmpty())
      entity.AddField(name, attribute.type == TypesT::VT_Long   ? AttributesC::AT_Integer
                            : attribute.type == TypesT::VT_Real ? AttributesC::AT_Double
                                                                : AttributesC::AT_Text);
    else if (attribute.type == TypesT::VT_Long)
      entity.AddInteger(name, attribute.value.GetLong());
    else if (attribute.type == TypesT::VT_Real)
      entity.AddDouble(name, attribute.value.GetReal());
    else
      entity.AddString(name, attribute.text);
  }
}

// A mean without a note of its own has the newest one that was typed for its measurements.
void ShpConverterC::ExportAnnotations(ShpEntityC& entity, const ODM::DbTechnicalPointRefC& point) const {
  using AccessorT = ODM::DbTechnicalPointGenResultAccessorC;
  const auto measurements = ODMEx::GetMeasurements(point);
  if (measurements.empty() && !point->GetGenericResult()) return;
  for (int i = 0; i < 4; ++i) {
    const auto field = FieldT(FieldT::FI_Annotation1 + i);
    if (!m_config.GetExportedName(field)) continue;
    StringC text;
    AccessorT(point).GetPointAnnotation(i, text);
    for (const auto& measured : measurements)
      if (text.IsEmpty() && !AccessorT(measured).IsComputed(i)) AccessorT(measured).GetPointAnnotation(i, text);
    if (!text.IsEmpty()) AddText(entity, field, text);
  }
}

void ShpConverterC::ExportQualities(ShpEntityC& entity, const PositionT& position) const {
  const int dimensions = position.GetNumOfDimensions();
  const SDI::QualityC& quality = position.GetQuality();
  if (dimensions == 0) return;
  double value = 0;
  for (const auto& [field, dimension] :
       {std::pair(FieldT::FI_Quality3D, 3), {FieldT::FI_Quality2D, 2}, {FieldT::FI_Quality1D, 1}})
    if (quality.GetCQ(dimension, value)) AddLength(entity, field, value);
  if (dimensions < 2) return;
  const bool isEastFirst = position.GetCRS().GetSystemKind() == SDI::CrsC::CS_Cartesian;
  if (quality.GetSigma(isEastFirst ? 1 : 2, value)) AddLength(entity, FieldT::FI_QualityEasting, value);
  if (quality.GetSigma(isEastFirst ? 2 : 1, value)) AddLength(entity, FieldT::FI_QualityNorthing, value);
}
}
