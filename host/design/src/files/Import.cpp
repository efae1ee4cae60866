#include "design/Import.h"

#include "design/Writer.h"
#include "files/Names.h"
#include "files/Plan.h"
#include "job/Transaction.h"

namespace RCL {
namespace {
using FormatT = DesignImporterC::FormatT;

FormatT FindFormat(const std::filesystem::path& path, const StringC& extension) {
  std::error_code error;
  if (std::filesystem::is_directory(path, error) || extension == L".RLX") return DesignImporterC::DF_Rlx;
  return extension == L".DXF" ? DesignImporterC::DF_Dxf : DesignImporterC::DF_LandXml;
}

PlanS Read(const std::filesystem::path& path, FormatT format, bool isTunnel) {
  if (format == DesignImporterC::DF_Rlx) return ReadRlx(path);
  return format == DesignImporterC::DF_Dxf ? ReadDxf(path) : ReadLandXml(path, isTunnel);
}

void WriteLayers(const PlanS& plan, FormatT format, WriterC& writer, DesignImporterC::ReportS& report) {
  std::vector<ODM::DbFeatureRefC> lines;
  for (const auto& line : plan.lines) lines.push_back(writer.AddLine(line.name, line.line, &line.chainage));
  for (const auto& layer : plan.layers) {
    const auto feature = writer.AddLayer(layer.name);
    // Cross sections hold their whole surface, the axis may run far above it. One line alone needs the axis beside it
    const bool isInSurface = format == DesignImporterC::DF_LandXml && layer.lines.size() > 2;
    const int axisRole = ODM::DbLayerMemberC::LR_Centreline | (isInSurface ? ODM::DbLayerMemberC::LR_Reference : 0);
    for (const size_t line : layer.lines)
      writer.AddMember(feature, lines[line], layer.centreline == line ? axisRole : 0);
    for (const auto& profile : layer.profiles)
      writer.AddMember(feature, writer.AddProfileLine(profile.name, profile.curve, profile.chainage));
    report.lines += int(layer.profiles.size());
  }
  report.layers = int(plan.layers.size());
  report.lines += int(lines.size());
}

void WriteTerrains(const PlanS& plan, WriterC& writer, DesignImporterC::ReportS& report) {
  std::set<StringC> all;
  for (const auto& [name, terrain] : plan.terrains) all.insert(name);
  const auto names = MakeOwnNames(all);
  for (const auto& [name, terrain] : plan.terrains) {
    writer.AddTerrain(names.at(name), terrain);
    report.triangles += terrain->GetTriangleCount();
  }
}

void SetKind(ODM::DbJobC& job, bool hasLines) {
  constexpr int terrainJob = 7;
  const int kind = job.GetKind();  // a job that was made for rails or a tunnel stays one
  const int lineKind =
      kind == ODM::DbJobC::SK_Rail || kind == ODM::DbJobC::SK_Tunnel ? kind : int(ODM::DbJobC::SK_Road);
  job.SetKind(hasLines ? lineKind : terrainJob);
  job.SetSubKind(hasLines ? ODM::DbJobC::SubKindT(lineKind) : ODM::DbJobC::SK_None);
}
}

bool DesignImporterC::Import(const std::filesystem::path& path, ODM::DbDatabaseC& target, ReportS& report,
                             FormatT format) {
  report = {};
  std::error_code error;
  if (!std::filesystem::exists(path, error)) return report.warnings.emplace_back("The file is not there"), false;
  if (format == DF_Auto) {
    StringC extension = StringC::FromPath(path.extension());
    extension.MakeUpper();
    if (extension == L".IFC") {
      report.warnings = {
          "A building model isn't imported: put it into \"Ifc\" in the folder of a job, then choose that as data job"};
      return false;
    }
    format = FindFormat(path, extension);
  }
  PlanS plan;
  try {
    plan = Read(path, format, target.GetJob()->GetKind() == ODM::DbJobC::SK_Tunnel);
  } catch (const BadFileS& bad) {
    return report.warnings = {bad.reason}, false;
  }
  report.warnings = plan.warnings;
  if (plan.lines.empty() && plan.terrains.empty()) {
    if (format == DF_Dxf)
      report.warnings = {
          "The drawing has neither 3D polylines nor faces. To copy its other lines on the map, put it "
          "into \"Drawings\" in the folder of a job, then choose that as data job"};
    else if (report.warnings.empty())
      report.warnings = {"The file has neither alignments nor surfaces. \"Import XML\" takes points and other lines"};
    return false;
  }

  ODM::DbTransactionC transaction(&target);
  transaction.Begin();
  WriterC writer(target);
  WriteLayers(plan, format, writer, report);
  WriteTerrains(plan, writer, report);
  SetKind(*target.GetJob(), !plan.lines.empty());
  transaction.Commit();
  return true;
}
}
