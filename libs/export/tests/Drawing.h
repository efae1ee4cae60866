#pragma once
#include "Reader.h"
#include "Site.h"
#include "job/JobText.h"

// The job that is drawn and the folder that its drawings go to.
struct DrawnSiteC : SiteC {
  const std::filesystem::path file = folder / "site.dxf";

  void Fill(const std::string& text) {
    std::istringstream in(text);
    ODM::FillJob(*job, in);
  }
  void AddFeature(const StringC& name, const GMP::PolycurveC& shape) {
    ODM::DbTransactionC transaction(job);
    transaction.Begin();
    const auto feature = job->Create<ODM::DbFeatureC>();
    feature->SetName(name);
    feature->SetFeatureKind(shape.GetGeometryType());
    feature->SetGeometry(shape.Clone());
    transaction.Commit();
  }
};

// What ezdxf finds: faults first, then a line for each entity. `what`: "entities" or "blocks".
inline std::string ReadDxf(const std::filesystem::path& file, const std::string& what = "entities") {
  static constexpr char READER[] = R"py(
import ezdxf, sys
def places(*points): return " ".join("(%s)" % " ".join("%.3f" % c for c in p) for p in points)
def show(e):
    t, x = e.dxftype(), e.dxf
    line = t + " " + x.layer
    if t in ("TEXT", "ATTRIB", "ATTDEF"): line += " %s %.2f %s" % (places(x.insert), x.height, repr(x.text))
    if t == "INSERT": line += " %s %s %.1f" % (x.name, places(x.insert), x.rotation)
    if t == "POINT": line += " " + places(x.location)
    if t == "LINE": line += " " + places(x.start, x.end)
    if t == "ARC": line += " %s %.3f %.1f-%.1f" % (places(x.center), x.radius, x.start_angle, x.end_angle)
    if t == "POLYLINE":
        line += " closed" if e.is_closed else " open"
        line += " 3D " if e.is_3d_polyline else " 2D "
        vertices = [v.dxf for v in e.vertices]
        if len(vertices) > 8: line += "%d vertices " % len(vertices); vertices = [vertices[0], vertices[-1]]
        line += " ".join(places(v.location) + ("~%.6f" % v.bulge if v.hasattr("bulge") else "") for v in vertices)
    if e.has_xdata("PE_URL"): line += " -> " + e.get_xdata("PE_URL")[0].value
    print(line)
    for a in getattr(e, "attribs", []): show(a)
d = ezdxf.readfile(sys.argv[1])
a = d.audit()
for fault in a.errors + a.fixes: print("FAULT", fault.message)
if sys.argv[2] == "entities":
    for e in d.modelspace(): show(e)
else:
    for b in d.blocks:
        if b.is_any_layout: continue
        print("BLOCK", b.name, places(b.block.dxf.base_point))
        for e in b: show(e)
)py";
  return RunProgram("/usr/bin/python3 -c '" + std::string(READER) + "' '" + file.string() + "' " + what);
}

// What GDAL finds: layer, text and shape of each entity, blocks drawn.
inline std::string ReadWithGdal(const std::filesystem::path& file) {
  return RunProgram("ogr2ogr -f CSV /vsistdout/ '" + file.string() +
                    "' -lco GEOMETRY=AS_WKT -sql 'select Layer, Text from entities' -lco STRING_QUOTING=IF_NEEDED");
}
