// Run by hand, in a release build: ninja bench_gui && bin/bench_gui
#include <benchmark/benchmark.h>

#include "gui/ComboLine.h"
#include "gui/Script.h"
#include "gui/StandardDialog.h"

namespace {
constexpr int LINES = 60;

struct PageC : GUI::StandardDialogC {
  PageC() {
    for (int id = 1; id <= LINES; ++id) {
      auto* line = AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_Distance));
      line->SetId(id);
      line->SetCaption(StringC::Formatted(L"Length %d", id));
      line->GetDistanceInputCtrl()->SetValue(id * 1.25);
    }
  }
};

struct AppC : GUI::ApplicationC {
  void OnInitApplication() override {
    auto controller = std::make_unique<GUI::ControllerC>();
    controller->AddDialog(1, std::make_unique<PageC>());
    AddController(1, std::move(controller));
    SetActiveController(1, false);
  }
};

// From the key to the settled screen, as the window reads it.
void KeyOnAPageOf60Lines(benchmark::State& state) {
  GUI::ScriptC script;
  script.Start(std::make_unique<AppC>());
  int digit = 0;
  for (auto _ : state) {
    script.Key('0' + digit++ % 10);
    benchmark::DoNotOptimize(script.Dump());
  }
}
BENCHMARK(KeyOnAPageOf60Lines)->Unit(benchmark::kMillisecond)->Iterations(500);
}
BENCHMARK_MAIN();
