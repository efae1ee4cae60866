// Run by hand from a release build: bin/bench_base.
#include <benchmark/benchmark.h>

#include "base/PeakMemory.h"
#include "base/Xsl.h"
#include "job/JobXml.h"
#include "job/Points.h"
#include "job/Transaction.h"

namespace {
void ApplyStyle(benchmark::State& state) {  // a list of 100,000 points from a job's XML
  const auto folder = std::filesystem::temp_directory_path() / ("bench_base_" + std::to_string(getpid()));
  std::filesystem::create_directories(folder);
  BSS::RunApart([&] {
    ODM::DbDatabaseInfoC info;
    info.SetJobName(L"Bench");
    const Ptr<ODM::DbDatabaseC> job =
        ODM::DbDatabaseC::Open(ODM::DbConnectionC(StringC::FromPath(folder)).Create(info));
    ODM::DbTransactionC guard;
    guard.Begin();
    for (int i = 0; i < 100000; ++i) {
      ODM::MeasuredPointS point;
      point.pointId = L"P" + std::to_wstring(i);
      point.time = 60000 + i / 86400.0;
      point.position = SDI::PositionC::InGrid(200000 + i * 0.1, 100000 + i * 0.2, 50);
      point.position.SetCoordinateClass(35);
      job->StoreMeasuredPoint(point);
      if (i % 1000 == 999) guard.Save();
    }
    guard.Commit();
    QVB::WriteJobXml({job.Get(), folder / "job.xml"});
  });
  std::ofstream(folder / "list.xsl")
      << "<xsl:stylesheet version='1.0' xmlns:xsl='http://www.w3.org/1999/XSL/Transform'><xsl:output method='html'/>"
         "<xsl:template match='/'><table><xsl:for-each select=\"//*[local-name()='CgPoint']\"><tr><td>"
         "<xsl:value-of select='@name'/></td><td><xsl:value-of select='.'/></td></tr></xsl:for-each></table>"
         "</xsl:template></xsl:stylesheet>";
  const BSS::PeakMemoryC peak;
  const double before = peak.GetMegabytes();
  for (auto _ : state) {
    StringC error;
    const auto source = XML::DomC::Load(StringC::FromPath(folder / "job.xml"), error),
               style = XML::DomC::Load(StringC::FromPath(folder / "list.xsl"), error);
    if (!source || !style || !source->Transform(*style, StringC::FromPath(folder / "list.html"), error))
      state.SkipWithError(error.ToUtf8().c_str());
  }
  state.counters["peak_MB"] = peak.GetMegabytes() - before;
  state.counters["file_MB"] = double(std::filesystem::file_size(folder / "job.xml")) / 1048576;
  std::filesystem::remove_all(folder);
}
BENCHMARK(ApplyStyle)->Unit(benchmark::kMillisecond)->Iterations(1);
}
BENCHMARK_MAIN();
