#include <benchmark/benchmark.h>

#include "base/PeakMemory.h"
#include "base/Xsl.h"
#include "job/BenchJob.h"
#include "job/JobXml.h"

namespace {
void ApplyStyle(benchmark::State& state) {  // a list of 100,000 points from a job's XML
  const ODM::BenchFolderC own;
  const std::filesystem::path& folder = own.GetPath();
  BSS::RunApart([&] {
    const Ptr<ODM::DbDatabaseC> job = ODM::DbDatabaseC::Open(own.MakeJob());
    ODM::StoreBenchPoints(*job, 100000);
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
}
BENCHMARK(ApplyStyle)->Unit(benchmark::kMillisecond)->Iterations(1);
}
