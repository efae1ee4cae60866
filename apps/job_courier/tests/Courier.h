#pragma once
#include "app/AppSystemInfo.h"
#include "gui/AppMgnt.h"
#include "gui/CtrlInput.h"
#include "measure/Sim.h"
#include "screens/Sketch.h"
#include "tests/TaskService.h"

// A surveyor on the site of the plots. His login and the service stand in the settings, and the app is open at its
// menu.
class CourierC : public testing::Test, protected SIM::SiteC {
 protected:
  using SystemT = ABL::AppSystemInfoC;

  CourierC() : SiteC("site", {"prism P1 1000.01 2050 51.6", "prism P2 1030 2050 51.6", "prism P3 1030 2080 51.6"}) {
    service.tasks = {{.number = "T-1"}};
    Do({"always 0 3", "start 15051"});  // the instrument stays where it is, whatever the job
    LogIn("anna");
  }
  void Do(const std::vector<std::string>& lines) {
    for (const std::string& line : lines) s.Do(line);
  }
  void LogIn(const std::string& user) {  // on the page of the settings
    Do({"type 1 \"" + user + "\"", "type 2 \"secret\"", "f5",
        "type \"Server\" \"127.0.0.1:" + std::to_string(service.GetPort()) + "\"", "type \"Security token\" \"abc\""});
    if (m_isSecure) s.Do("tick \"Use https protocol\"");
    m_isSecure = false;
    Do({"f1", "f1"});
  }
  void Fetch() { Do({"menu 5", "answer 29 4", "answer 8001 2"}); }
  void StakeOut(const std::vector<std::string>& prisms) {
    for (const std::string& prism : prisms) Do({"sim aim " + prism, "f1"});
  }
  void Sign(const std::vector<std::string>& above = {}) {  // a stroke on the sheet, stored
    s.Do("f5");
    auto* page = dynamic_cast<GUI::DialogC*>(GUI::AppMgntC::Instance()->GetCurrentDialog());
    auto* sheet = page->GetCtrlAs<ABL::SketchCtrlC>(0);
    sheet->Perform({.kind = GUI::ActionT::Tap, .x = 100, .y = 100});
    sheet->Perform({.kind = GUI::ActionT::Pan, .x = 300});
    Do(above);
    s.Do("f1");
  }
  ODM::DbDatabaseC* GetJob() const { return SystemT::Instance()->GetJobDatabase(SystemT::JM_MeasJob); }

  TaskServiceC service{s.Host().Root()};

 private:
  bool m_isSecure = true;
};
