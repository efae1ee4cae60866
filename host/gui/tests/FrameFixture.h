#pragma once
#include <gtest/gtest.h>

#include "base/Txt.h"
#include "gui/AppMgnt.h"
#include "gui/BaseDialog.h"
#include "gui/Script.h"

// Small applications that write down which of their hooks ran.
namespace GUI {
struct LogT {
  std::vector<std::string> lines;
  void Add(const std::string& line) { lines.push_back(line); }
  std::string Take() {
    std::string all;
    for (const auto& line : std::exchange(lines, {})) all += (all.empty() ? "" : " ") + line;
    return all;
  }
};

struct PageC : BaseDialogC {
  PageC(LogT& log, std::string name) : log(log), name(std::move(name)) { SetFunctionKey(FK1, L"OK", this); }
  ~PageC() override { log.Add("~" + name); }
  void OnInitDialog() override { log.Add(name + ".init"); }
  void OnDialogActivated() override {
    log.Add(name + ".activated");
    BaseDialogC::OnDialogActivated();
  }
  void OnShow() override { log.Add(name + ".show"); }
  void UpdateData() override { log.Add(name + ".update"); }
  void OnDialogClosed(int result) override { log.Add(name + ".closed" + std::to_string(result)); }
  bool ConfirmClose(bool esc) override {
    log.Add(name + (esc ? ".esc?" : ".ok?"));
    return agrees;
  }
  LogT& log;
  std::string name;
  bool agrees = true;
};

struct StepC : ControllerC {
  StepC(LogT& log, std::string name, bool page = true) : log(log), name(std::move(name)) {
    if (page) AddDialog(1, std::make_unique<PageC>(log, this->name + "p"));
  }
  ~StepC() override { log.Add("~" + name); }
  void OnInitController() override { log.Add(name + ".init"); }
  void OnControllerActivated() override {
    log.Add(name + ".activated");
    ControllerC::OnControllerActivated();
    if (onActivated) onActivated(*this);
  }
  void OnReturned() override { log.Add(name + ".returned"); }
  void OnShown() override {
    if (tellsShown) log.Add(name + ".shown");
  }
  void OnControllerClosed(int result) override { log.Add(name + ".closed" + std::to_string(result)); }
  void OnF2Pressed() override { onF2(*this); }
  void OnPageShown() override { log.Add(name + ".pageshown"); }
  void OnPageHidden() override { log.Add(name + ".pagehidden"); }
  PageC& Page() { return *static_cast<PageC*>(GetDialog(1)); }
  LogT& log;
  std::string name;
  std::function<void(StepC&)> onF2 = [](StepC&) {}, onActivated;
  bool tellsShown = false;
};

struct TestAppC : ApplicationC {
  explicit TestAppC(LogT& log, std::function<void(TestAppC&)> init = {}, std::string name = "app")
      : log(log), name(std::move(name)), init(std::move(init)) {}
  ~TestAppC() override { log.Add("~" + name); }
  void OnInitApplication() override {
    if (init) init(*this);
  }
  void OnCovered() override {
    if (tellsCovers) log.Add(name + ".covered");
  }
  void OnReturned() override {
    if (tellsCovers) log.Add(name + ".returned");
  }
  void OnApplicationClosed(int result) override { log.Add(name + ".closed" + std::to_string(result)); }
  void OnActiveControllerClosed(int id, int result) override {
    log.Add("heard" + std::to_string(id) + ":" + std::to_string(result));
    if (onClosed)
      onClosed(*this, id, result);
    else
      ApplicationC::OnActiveControllerClosed(id, result);
  }
  void OnSHF1Pressed() override { AddController(9, std::make_unique<StepC>(log, "config"), true); }
  StepC& AddStep(int id, const std::string& name, bool show = false) {
    return *AddController(id, std::make_unique<StepC>(log, name), show);
  }
  LogT& log;
  std::string name;
  std::function<void(TestAppC&)> init;
  std::function<void(TestAppC&, int, int)> onClosed;
  bool tellsCovers = false;
};

class FrameTestC : public testing::Test {
 protected:
  LogT log;  // outlives the script and what it still destroys
  ScriptC s;
  TestAppC& Start(std::function<void(TestAppC&)> init, int id = 20000, const std::string& name = "app") {
    auto app = std::make_unique<TestAppC>(log, std::move(init), name);
    TestAppC& started = *app;
    s.Start(std::move(app), id);
    return started;
  }
};
}
