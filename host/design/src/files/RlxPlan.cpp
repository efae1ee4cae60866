#include "files/Plan.h"
#include "geometry/Rlx.h"

namespace RCL {
namespace {
std::string GetUpper(const std::filesystem::path& path) {
  std::string text = path.string();
  std::transform(text.begin(), text.end(), text.begin(), [](unsigned char c) { return char(std::toupper(c)); });
  return text;
}

// Callers find the next element by a small step past the end of one, so the smallest are joined to their neighbours.
void AppendPath(GMP::PolycurveC& line, const GMP::PathC& path) {
  Ptr<GMP::SegmentC> segment;
  for (int i = 0; path.GetSegment(i, segment) == 0; ++i) {
    if (segment->GetLength() < SHORTEST && path.GetSegmentCount() > 1) continue;
    const auto copy = PtrCast<GMP::SegmentC>(segment->Clone());
    const auto* last = line.GetToPoint();
    const GMP::VertexC from = *copy->GetFromPoint();
    const double gap = last ? MAT::GetPlanDistance(from, *last) : 0;
    if (gap > 0 && gap < 2 * SHORTEST) {
      const GMP::Point3DC end = *last;
      copy->MapPoints([&](GMP::Point3DC& point) {
        if (point.GetX() == from.GetX() && point.GetY() == from.GetY()) point = end;
        return true;
      });
    }
    line.AddSegment(*copy);
  }
}
}

// ALN*.RLX, each with the PRF*.RLX that has the same rest of name
PlanS ReadRlx(const std::filesystem::path& path) {
  std::error_code error;
  const bool isFolder = std::filesystem::is_directory(path, error);
  std::map<std::string, std::filesystem::path> alignments, profiles;
  for (const auto& entry : std::filesystem::directory_iterator(isFolder ? path : path.parent_path(), error)) {
    const std::string name = GetUpper(entry.path().filename());
    if (!name.ends_with(".RLX")) continue;
    if (name.starts_with("PRF")) profiles[name.substr(3)] = entry.path();
    if (name.starts_with("ALN") && (isFolder || entry.path() == path)) alignments[name.substr(3)] = entry.path();
  }
  if (alignments.empty()) throw BadFileS{"There is no file ALN*.RLX"};

  PlanS plan;
  PlanS::LayerS layer{StringC::FromPath(isFolder ? path.filename() : path.stem()), {}, 0};
  int badLine = 0;
  const auto check = [&](const std::filesystem::path& read, RLX::ReadResultT result) {
    if (result != RLX::RR_Ok)
      throw BadFileS{read.filename().string() + " can't be read (" + std::to_string(result) + "), line " +
                     std::to_string(badLine)};
  };
  for (const auto& [rest, file] : alignments) {
    RLX::RoadLineC road, profile;
    check(file, RLX::ReadAlignment(file, road, &badLine));
    auto line = MakePtr<GMP::Polyline3DC>();
    Ptr<GMP::PathC> part;
    for (int i = 0; road.line.GetPath(i, part) == 0; ++i) AppendPath(*line, *part);
    if (const auto found = profiles.find(rest); found != profiles.end()) {
      check(found->second, RLX::ReadProfile(found->second, road.startChainage, profile, &badLine));
      for (int i = 0; profile.line.GetPath(i, part) == 0; ++i) line->GetProfile()->AddPath(*part);
    } else {
      plan.warnings.push_back(file.filename().string() + " has no profile");
    }
    layer.lines.push_back(plan.lines.size());
    plan.lines.push_back(
        {road.name.IsEmpty() ? StringC::FromPath(file.stem()) : road.name, line, {road.startChainage, {}, {}}});
  }
  plan.layers.push_back(layer);
  return plan;
}
}
