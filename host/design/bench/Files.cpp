#include <benchmark/benchmark.h>

#include <iomanip>

#include "app/AblTest.h"
#include "app/Jobs.h"
#include "app/Registry.h"
#include "base/PeakMemory.h"
#include "files/Plan.h"
#include "gui/Script.h"

namespace {
class FileC {
 public:
  FileC(const char* name, const std::function<void(std::ostream&)>& write)
      : m_path(std::filesystem::temp_directory_path() / (std::to_string(getpid()) + name)) {
    std::ofstream file(m_path);
    write(file << std::fixed << std::setprecision(3));
  }
  ~FileC() { std::filesystem::remove(m_path); }
  const std::filesystem::path& GetPath() const { return m_path; }

 private:
  std::filesystem::path m_path;
};

template <class ContentT>
void Read(benchmark::State& state, const std::filesystem::path& path,
          bool (*read)(const std::filesystem::path&, ContentT&)) {
  const BSS::PeakMemoryC start;
  const double before = start.GetMegabytes();
  for (auto _ : state) {
    ContentT content;
    if (!read(path, content)) state.SkipWithError("not read");
    state.PauseTiming();
    state.counters["peak_MB"] = start.GetMegabytes() - before;
    state.counters["kept_MB"] = BSS::PeakMemoryC().GetMegabytes() - before;
    state.ResumeTiming();
  }
  state.counters["file_MB"] = double(std::filesystem::file_size(path)) / 1048576;
}

bool ReadDesign(const std::filesystem::path& path, RCL::PlanS& plan) {
  plan = RCL::ReadLandXml(path);
  return true;
}

void ReadPoints(benchmark::State& state) {  // 300,000 with codes
  const FileC file("points.xml", [](std::ostream& out) {
    out << "<LandXML version='1.2'><Units><Metric linearUnit='meter'/></Units><CgPoints>\n";
    for (int i = 0; i < 300000; ++i)
      out << "  <CgPoint name='P" << i << "' oID='P" << i << "' code='Kerb' role='measured'>" << 200000 + i * 0.1 << ' '
          << 100000 + i * 0.2 << " 50.000</CgPoint>\n";
    out << "</CgPoints></LandXML>\n";
  });
  Read(state, file.GetPath(), RCL::ReadSurvey);
}
BENCHMARK(ReadPoints)->Unit(benchmark::kMillisecond)->Iterations(1);

void ReadTerrain(benchmark::State& state) {  // a square kilometre with a million triangles
  constexpr int side = 708;
  const FileC file("terrain.xml", [](std::ostream& out) {
    out << "<LandXML version='1.2'><Units><Metric linearUnit='meter'/></Units><Surfaces><Surface name='Ground'>"
           "<Definition surfType='TIN'><Pnts>\n";
    for (int i = 0; i < side * side; ++i) {
      const double x = 1.4 * (i % side), y = 1.4 * (i / side);
      out << "  <P id='" << i + 1 << "'>" << 5300000 + y << ' ' << 500000 + x << ' '
          << 400 + 20 * std::sin(x / 90) * std::cos(y / 70) << "</P>\n";
    }
    out << "</Pnts><Faces>\n";
    for (int i = 1; i + side <= side * side; ++i) {
      if (i % side == 0) continue;
      out << "  <F>" << i << ' ' << i + 1 << ' ' << i + side << "</F>\n  <F>" << i + 1 << ' ' << i + side + 1 << ' '
          << i + side << "</F>\n";
    }
    out << "</Faces></Definition></Surface></Surfaces></LandXML>\n";
  });
  Read(state, file.GetPath(), ReadDesign);
}
BENCHMARK(ReadTerrain)->Unit(benchmark::kMillisecond)->Iterations(1);

void ReadSections(benchmark::State& state) {  // 20 km of road, a section of 25 points each metre
  const FileC file("road.xml", [](std::ostream& out) {
    out << "<LandXML version='1.2'><Units><Metric linearUnit='meter'/></Units><Alignments><Alignment name='A' "
           "staStart='0'><CoordGeom><Line><Start>0 0</Start><End>20000 0</End></Line></CoordGeom><CrossSects>\n";
    for (int station = 0; station <= 20000; ++station) {
      out << "<CrossSect sta='" << station << "'><DesignCrossSectSurf name='Top'>\n";
      for (int i = -12; i <= 12; ++i)
        out << "  <CrossSectPnt code='C" << std::abs(i) << "'>" << i * 0.5 << ' ' << 50 - std::abs(i) * 0.01
            << "</CrossSectPnt>\n";
      out << "</DesignCrossSectSurf></CrossSect>\n";
    }
    out << "</CrossSects></Alignment></Alignments></LandXML>\n";
  });
  Read(state, file.GetPath(), ReadDesign);
}
BENCHMARK(ReadSections)->Unit(benchmark::kMillisecond)->Iterations(1);

// A data job with a building of 100,000 columns is chosen, and the building asked for.
void ChooseBuilding(benchmark::State& state) {
  using InfoT = ABL::AppSystemInfoC;
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("plan", InfoT::JM_DataJob);
  const auto folder = (job->GetPath() + job->GetJob()->GetSubFolder()).ToPath() / "Ifc";
  std::filesystem::create_directories(folder);
  std::ofstream file(folder / "hall.ifc");
  file << "ISO-10303-21;HEADER;ENDSEC;DATA;\n#1=IFCCARTESIANPOINT((0.,0.,0.));#2=IFCAXIS2PLACEMENT3D(#1,$,$);\n"
          "#4=IFCRECTANGLEPROFILEDEF(.AREA.,$,$,2.,4.);#5=IFCDIRECTION((0.,0.,1.));\n";
  for (int i = 10; i < 1000010; i += 10) {
    file << '#' << i << "=IFCCARTESIANPOINT((" << i << ".,200.,50.));#" << i + 1 << "=IFCAXIS2PLACEMENT3D(#" << i
         << ",$,$);#" << i + 2 << "=IFCLOCALPLACEMENT($,#" << i + 1 << ");#" << i + 3
         << "=IFCEXTRUDEDAREASOLID(#4,$,#5,3.);#" << i + 4 << "=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#"
         << i + 3 << "));#" << i + 5 << "=IFCPRODUCTDEFINITIONSHAPE($,$,(#" << i + 4 << "));#" << i + 6
         << "=IFCCOLUMN('g',$,'Column',$,$,#" << i + 2 << ",#" << i + 5 << ",$);\n";
  }
  (file << "ENDSEC;END-ISO-10303-21;").flush();
  const auto info = *InfoT::Instance()->GetJobInfo(InfoT::JM_DataJob);
  for (auto _ : state) {
    ABL::JobComboBoxC::ReleaseRole(InfoT::JM_DataJob);
    const auto start = std::chrono::steady_clock::now();
    ABL::JobComboBoxC::ActivateJob(&info, ABL::AppSystemInfoC::GetDefaultDevice(), InfoT::JM_DataJob);
    const auto chosen = std::chrono::steady_clock::now();
    if (!ABL::InterfaceAccessorC::GetIfcEngine()) state.SkipWithError("not read");
    state.counters["choose_s"] = std::chrono::duration<double>(chosen - start).count();
    state.counters["ask_s"] = std::chrono::duration<double>(std::chrono::steady_clock::now() - chosen).count();
  }
}
BENCHMARK(ChooseBuilding)->Unit(benchmark::kMillisecond)->Iterations(1);
}
