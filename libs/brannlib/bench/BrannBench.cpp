// Run by hand, in a release build: ninja bench_brannlib && bin/bench_brannlib
#include <benchmark/benchmark.h>

#include <sstream>

#include "../tests/TlsServer.h"
#include "base/TestHost.h"
#include "brannlib/files/IO_TextRecord.h"
#include "brannlib/files/IO_XmlStreamWriter.h"
#include "brannlib/run/Net_HttpClient.h"

namespace {
StringC PathOf(const BSS::TestHostC& host, const char* name) { return StringC::FromPath(host.Root() / name); }

void Upload(benchmark::State& state) {  // MB, to an HTTPS server on this machine
  BSS::TestHostC host;
  TlsServerC server(host.Root() / "server", [](const auto&) { return "HTTP/1.1 200 x\r\nContent-Length: 0\r\n\r\n"; });
  setenv("SSL_CERT_FILE", server.certificate.c_str(), 1);
  std::istringstream file(std::string(size_t(state.range(0)) * 1'000'000, 'x'));
  Net::HttpClient client("bench");
  client.connect("localhost", server.port, "", "");
  std::string answer;
  for (auto _ : state) {
    client.sendFile("/", "", file, "PUT");
    if (client.getStatusCode() != 200) state.SkipWithError("not sent");
    client.readResponse(answer);
  }
  state.SetBytesProcessed(int64_t(state.iterations()) * state.range(0) * 1'000'000);
}

void WriteReport(benchmark::State& state) {
  BSS::TestHostC host;
  const StringC name = L"Point & \u00e4";
  for (auto _ : state) {
    IO::XmlStreamWriterC xml(PathOf(host, "report.xml"));
    xml.WriteHeader().StartElement("Points");
    for (int64_t i = 0; i < state.range(0); ++i)
      xml.StartElement("Point")
          .WriteAttribute("name", name)
          .WriteAttribute("e", double(i) * 1.001, 4)
          .WriteAttribute("n", double(i) * 0.999, 4)
          .EndElement();
    xml.Close();
  }
}

void ReadRecords(benchmark::State& state) {
  BSS::TestHostC host;
  const StringC path = PathOf(host, "points.csv");
  {
    IO::StreamWriterC writer(path);
    for (int64_t i = 0; i < state.range(0); ++i)
      writer.Format("P%d,%.3f,%.3f,%.3f\n", int(i), i * 1.001, i * 0.999, 50.0);
    writer.Close();
  }
  for (auto _ : state) {
    double sum = 0, value = 0;
    const auto take = [&](const IO::TextRecordC& record, int) {
      for (int field = 1; field <= 3; ++field)
        if (record.GetNumber(field, value) == IO::TextRecordC::FT_Ok) sum += value;
      return true;
    };
    if (IO::ReadRecords(path, {}, take) != IO::RR_Done) state.SkipWithError("not read");
    benchmark::DoNotOptimize(sum);
  }
}
}

BENCHMARK(Upload)->Arg(10)->Arg(100)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(WriteReport)->Arg(900'000)->Unit(benchmark::kMillisecond);
BENCHMARK(ReadRecords)->Arg(100'000)->Unit(benchmark::kMillisecond);
BENCHMARK_MAIN();
