#include "design/Import.h"

#include "design/Writer.h"
#include "files/Dxf.h"
#include "files/Heights.h"
#include "files/Names.h"
#include "files/Plan.h"
#include "geometry/Rlx.h"
#include "job/Transaction.h"

namespace RCL {
namespace {
std::string GetUpper(const std::filesystem::path& path) {
  std::string text = path.string();
  std::transform(text.begin(), text.end(), text.begin(), [](unsigned char c) { return char(std::toupper(c)); });
  return text;
}
}

// Callers find the next element by a small step past the end of one, so the smallest are joined to their neighbours.
static void AppendPath(GMP::PolycurveC& line, const GMP::PathC& path) {
  constexpr double shortest = 1e-3;
  Ptr<GMP::SegmentC> segment;
  for (int i = 0; path.GetSegment(i, segment) == 0; ++i) {
    if (segment->GetLength() < shortest && path.GetSegmentCount() > 1) continue;
    const auto copy = PtrCast<GMP::SegmentC>(segment->Clone());
    const auto* last = line.GetToPoint();
    const GMP::VertexC from = *copy->GetFromPoint();
    const double gap = last ? std::hypot(from.GetX() - last->GetX(), from.GetY() - last->GetY()) : 0;
    if (gap > 0 && gap < 2 * shortest) {
      const GMP::Point3DC end = *last;
      copy->MapPoints([&](GMP::Point3DC& point) {
        if (point.GetX() == from.GetX() && point.GetY() == from.GetY()) point = end;
        return true;
      });
    }
    line.AddSegment(*copy);
  }
}

// ALN*.RLX, each with the PRF*.RLX that has the same rest of name
bool ReadRlx(const std::filesystem::path& path, PlanS& plan) {
  std::error_code error;
  const bool isFolder = std::filesystem::is_directory(path, error);
  std::map<std::string, std::filesystem::path> alignments, profiles;
  for (const auto& entry : std::filesystem::directory_iterator(isFolder ? path : path.parent_path(), error)) {
    const std::string name = GetUpper(entry.path().filename());
    if (!name.ends_with(".RLX")) continue;
    if (name.starts_with("PRF")) profiles[name.substr(3)] = entry.path();
    if (name.starts_with("ALN") && (isFolder || entry.path() == path)) alignments[name.substr(3)] = entry.path();
  }
  if (alignments.empty()) return plan.warnings.emplace_back("There is no file ALN*.RLX"), false;

  PlanS::LayerS layer{StringC::FromPath(isFolder ? path.filename() : path.stem()), {}, plan.lines.size()};
  const auto refuse = [&](const std::filesystem::path& file, int result, int line) {
    plan.warnings.push_back(file.filename().string() + " can't be read (" + std::to_string(result) + "), line " +
                            std::to_string(line));
    return false;
  };
  for (const auto& [rest, file] : alignments) {
    RLX::RoadLineC road, profile;
    int badLine = 0;
    if (const auto result = RLX::ReadAlignment(file, road, &badLine); result != RLX::RR_Ok)
      return refuse(file, result, badLine);
    auto line = MakePtr<GMP::Polyline3DC>();
    Ptr<GMP::PathC> part;
    for (int i = 0; road.line.GetPath(i, part) == 0; ++i) AppendPath(*line, *part);
    if (const auto found = profiles.find(rest); found != profiles.end()) {
      const auto result = RLX::ReadProfile(found->second, road.startChainage, profile, &badLine);
      if (result != RLX::RR_Ok) return refuse(found->second, result, badLine);
      for (int i = 0; profile.line.GetPath(i, part) == 0; ++i) line->GetProfile()->AddPath(*part);
    } else {
      plan.warnings.push_back(file.filename().string() + " has no profile");
    }
    layer.lines.push_back(plan.lines.size());
    plan.lines.push_back(
        {road.name.IsEmpty() ? StringC::FromPath(file.stem()) : road.name, line, {road.startChainage, {}, {}}});
  }
  plan.layers.push_back(layer);
  return true;
}

bool ReadDxf(const std::filesystem::path& path, PlanS& plan) {
  std::map<StringC, DXF::FacesT> faces;
  std::map<StringC, std::vector<size_t>> layers;
  std::map<std::string, int> leftOut;
  struct {
    bool isOpen = false, isClosed = false;
    StringC layer;
    std::vector<GMP::Point3DC> points;
  } polyline;
  bool isGood = true;
  const auto finish = [&] {
    auto line = MakePtr<GMP::Polyline3DC>();
    if (polyline.isClosed && !polyline.points.empty()) polyline.points.push_back(polyline.points.front());
    GMP::Point3DC from;
    for (const auto& to : polyline.points) {
      constexpr double shortest = 1e-3;
      if (from.HasPlan() && std::hypot(to.GetX() - from.GetX(), to.GetY() - from.GetY()) < shortest) continue;
      if (from.HasPlan()) line->AddSegment(GMP::LineC(from, to));
      from = to;
    }
    polyline.isOpen = false;
    if (line->IsEmpty()) return;
    layers[polyline.layer].push_back(plan.lines.size());
    plan.lines.push_back({polyline.layer, line, {0.0, {}, {}}});
  };
  const auto take = [&](const DXF::RecordS& record) {
    if (record.section != "ENTITIES" || !isGood) return;
    const bool isTaken =
        record.type == "3DFACE" || record.type == "POLYLINE" || (polyline.isOpen && record.type == "VERTEX");
    isGood = record.isSound || !isTaken;
    const StringC layer = record.GetText(8);
    if (polyline.isOpen && record.type == "VERTEX") {
      constexpr int splineFrame = 16;  // beside the line that it shapes
      if (record.GetInteger(70) & splineFrame) return;
      const auto p = record.GetPoint(10);
      isGood = isGood && !std::isnan(p.x) && !std::isnan(p.y);
      polyline.points.emplace_back(p.x, p.y, p.z);
    } else if (polyline.isOpen && record.type == "SEQEND") {
      finish();
    } else if (record.type == "3DFACE") {
      DXF::AddFace(record, faces[layer]);
    } else if (record.type == "POLYLINE" && (record.GetInteger(70) & 8)) {
      polyline = {true, (record.GetInteger(70) & 1) != 0, layer, {}};
    } else if (record.type != "VERTEX" && record.type != "SEQEND") {
      ++leftOut[record.type];
    }
  };
  const bool isRead = DXF::Read(path, take, {}, DXF::GetUserFoot());
  for (const auto& [layer, triangles] : faces) {
    auto terrain = MakePtr<GMP::TerrainModelC>();
    const auto point = [](const ZETA::Vector3T& p) { return GMP::Point3DC(p.x, p.y, p.z); };
    int flat = 0;
    for (const auto& t : triangles) {
      const bool isPlace =
          std::all_of(t.begin(), t.end(), [](const auto& p) { return std::isfinite(p.x + p.y + p.z); });
      isGood = isGood && isPlace;
      if (isPlace && terrain->AddTriangle(GMP::TriangleC(point(t[0]), point(t[1]), point(t[2]))) != 0) ++flat;
    }
    if (flat > 0)
      plan.warnings.push_back(layer.ToUtf8() + ": " + std::to_string(flat) + " triangles without area are left out");
    if (terrain->GetTriangleCount() > 0) plan.terrains.emplace_back(layer, terrain);
  }
  if (!isRead || !isGood || polyline.isOpen)
    return plan.warnings.emplace_back("The drawing is damaged or cut off"), false;
  if (faces.empty() && std::ranges::none_of(plan.lines, [](const auto& line) { return HasHeights(*line.line); }))
    for (const auto& line : plan.lines) DropHeights(*line.line);
  std::set<StringC> all;
  for (const auto& [layer, lines] : layers) all.insert(layer);
  const auto names = MakeLayerNames(all);
  for (const auto& [layer, lines] : layers) {
    const StringC& name = names.at(layer);
    for (const size_t line : lines) plan.lines[line].name = name;
    plan.layers.push_back({name, lines, {}});
  }
  for (const auto& [type, count] : leftOut)
    plan.warnings.push_back(std::to_string(count) + " " + type + " are left out");
  return true;
}

bool DesignImporterC::Import(const std::filesystem::path& path, ODM::DbDatabaseC& target, ReportS& report,
                             FormatT format) {
  report = {};
  std::error_code error;
  if (!std::filesystem::exists(path, error)) return report.warnings.emplace_back("The file is not there"), false;
  if (format == DF_Auto) {
    const std::string extension = GetUpper(path.extension());
    if (extension == ".IFC") {
      report.warnings = {
          "A building model isn't imported: put it into \"Ifc\" in the folder of a job, then choose that as data job"};
      return false;
    }
    format = std::filesystem::is_directory(path, error) || extension == ".RLX" ? DF_Rlx
             : extension == ".DXF"                                             ? DF_Dxf
                                                                               : DF_LandXml;
  }
  PlanS plan;
  const bool isRead = format == DF_Rlx ? ReadRlx(path, plan)
                      : format == DF_Dxf
                          ? ReadDxf(path, plan)
                          : ReadLandXml(path, plan, target.GetJob()->GetKind() == ODM::DbJobC::SK_Tunnel);
  report.warnings = plan.warnings;
  if (!isRead) return report.warnings = {plan.warnings.back()}, false;
  if (plan.lines.empty() && plan.terrains.empty()) {
    if (format == DF_Dxf)
      report.warnings = {
          "The drawing has neither 3D polylines nor faces. To copy its other lines on the map, put it "
          "into \"Drawings\" in the folder of a job, then choose that as data job"};
    else if (report.warnings.empty())
      report.warnings = {"The file has neither alignments nor surfaces. \"Import XML\" takes points and other lines"};
    return false;
  }

  constexpr int terrainJob = 7;
  ODM::DbTransactionC transaction(&target);
  transaction.Begin();
  WriterC writer(target);
  std::vector<ODM::DbFeatureRefC> lines;
  for (const auto& line : plan.lines) lines.push_back(writer.AddLine(line.name, line.line, &line.chainage));
  for (const auto& layer : plan.layers) {
    const auto feature = writer.AddLayer(layer.name);
    // Cross sections hold their whole surface, the axis may run far above it. One line alone needs the axis beside it
    const int axisRole = ODM::DbLayerMemberC::LR_Centreline |
                         (format == DF_LandXml && layer.lines.size() > 2 ? ODM::DbLayerMemberC::LR_Reference : 0);
    for (const size_t line : layer.lines)
      writer.AddMember(feature, lines[line], layer.centreline == line ? axisRole : 0);
    for (const auto& profile : layer.profiles)
      writer.AddMember(feature, writer.AddProfileLine(profile.name, profile.curve, profile.chainage));
    report.lines += int(layer.profiles.size());
  }
  std::set<StringC> all;
  for (const auto& [name, terrain] : plan.terrains) all.insert(name);
  const auto names = MakeOwnNames(all);
  for (const auto& [name, terrain] : plan.terrains) {
    writer.AddTerrain(names.at(name), terrain);
    report.triangles += terrain->GetTriangleCount();
  }
  auto& job = *target.GetJob();
  const int kind = job.GetKind();  // a job that was made for rails or a tunnel stays one
  const int lineKind =
      kind == ODM::DbJobC::SK_Rail || kind == ODM::DbJobC::SK_Tunnel ? kind : int(ODM::DbJobC::SK_Road);
  job.SetKind(lines.empty() ? terrainJob : lineKind);
  job.SetSubKind(lines.empty() ? ODM::DbJobC::SK_None : ODM::DbJobC::SubKindT(lineKind));
  transaction.Commit();
  report.layers = int(plan.layers.size());
  report.lines += int(lines.size());
  return true;
}
}
