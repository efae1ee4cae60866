#include "stakeout/ScriptStake.h"

#include "gui/AppMgnt.h"
#include "stakeout/Dialog.h"

namespace STO {
ScriptStakeC::ScriptStakeC(GUI::ScriptC& script) : m_script(&script) {}

StakeoutControllerC& ScriptStakeC::Controller() const {
  auto* controller = dynamic_cast<StakeoutControllerC*>(GUI::AppMgntC::Instance()->GetActiveController());
  if (!controller) throw std::runtime_error("stake: no stake-out in front\n" + m_script->Dump());
  return *controller;
}
void ScriptStakeC::Select(const StringC& pointId) {
  StakePageDialogC* page = Controller().GetStakePage();
  if (!page) throw std::runtime_error("stake: this stake-out has no point line\n" + m_script->Dump());
  bool found = false;
  m_script->Invoke([&] {
    page->SelectPointId(pointId);
    page->OnPointIdChanged(1, 0);
    found = page->GetPtIdCtrl() && page->GetPtIdCtrl()->GetPointRef().IsValid();
  });
  if (!found) throw std::runtime_error("stake: no point " + pointId.ToUtf8());
}
std::string ScriptStakeC::Results() const {
  const StakeoutModelC& m = *Controller().GetStakeModel();
  std::string out;
  for (const auto& [name, value] : {std::pair("length", m.GetDeltaLength()), std::pair("cross", m.GetDeltaCross()),
                                    std::pair("height", m.GetDeltaHt()), std::pair("2d", m.GetDelta2D()),
                                    std::pair("3d", m.GetDelta3D()), std::pair("north", m.GetDeltaNorthing()),
                                    std::pair("east", m.GetDeltaEasting()), std::pair("azimuth", m.GetAzimuth())}) {
    std::array<char, 40> text{'-'};
    if (value.Valid) std::snprintf(text.data(), text.size(), "%.4f", value.Value);
    out += std::string(name) + " " + text.data() + "\n";
  }
  return out;
}

namespace {
std::string RunWord(GUI::ScriptC& script, std::string_view line) {
  ScriptStakeC stake(script);
  if (line == "results") {
    std::fputs(stake.Results().c_str(), stdout);
    return {};
  }
  constexpr std::string_view SELECT = "select ";
  if (!line.starts_with(SELECT)) throw std::runtime_error("stake: no such word: " + std::string(line));
  stake.Select(StringC::FromUtf8(line.substr(SELECT.size())));
  return {};
}
const bool registered = (GUI::ScriptC::AddWord("stake", RunWord), true);
}
}
