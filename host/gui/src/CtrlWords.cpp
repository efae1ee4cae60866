// What a script says to the controls of the page in front.
#include <charconv>

#include "Focus.h"
#include "Frame.h"
#include "gui/ComboLine.h"
#include "gui/CtrlInput.h"
#include "gui/ListCtrls.h"
#include "gui/Script.h"

namespace GUI {
namespace {
using PartsT = std::vector<std::string>;

BaseDialogC* FrontPage() {
  BaseDialogC* dialog = Screen().dialog;
  return dialog ? FrameC::Get().GetActivePage(*dialog) : nullptr;
}

CtrlInfoT Describe(const CtrlC& ctrl) {
  CtrlInfoT info;
  ctrl.Describe(info);
  return info;
}

template <class F>
CtrlC* FindCtrl(const std::string& name, F&& fits) {
  // The walk stops at the first visible match; a hidden one is only remembered in case no visible
  // one follows. The result is never null, as finding neither throws.
  CtrlC *shown = nullptr, *hidden = nullptr;
  if (const BaseDialogC* page = FrontPage()) {
    FocusC::Walk(*page, [&](CtrlC& ctrl) {
      const CtrlInfoT info = Describe(ctrl);
      if (!fits(info)) return false;
      (info.hidden ? hidden : shown) = &ctrl;
      return shown != nullptr;
    });
  }
  if (!shown && !hidden) throw std::invalid_argument("there is no " + name);
  return shown ? shown : hidden;
}

// By id, or by label; visible ones first.
CtrlC* FindCtrl(const std::string& name) {
  int id = 0;
  const auto read = std::from_chars(name.data(), name.data() + name.size(), id);
  // The whole name must be a number to count as an id: "12" is one, "12a" is a label.
  if (read.ec == std::errc() && read.ptr == name.data() + name.size())
    return FindCtrl("control " + name, [id](const CtrlInfoT& info) { return info.id == id; });
  const StringC label = ScriptC::Text(name);
  return FindCtrl("control " + name, [&](const CtrlInfoT& info) { return info.label == label; });
}

CtrlC* FindList() {
  return FindCtrl("table", [](const CtrlInfoT& info) { return info.kind == CtrlInfoT::List; });
}

const std::string& Part(const PartsT& parts, std::size_t index) {
  if (index >= parts.size()) throw std::invalid_argument("something is missing");
  return parts[index];
}

void Do(ScriptC& script, CtrlC* ctrl, const ActionT& action) {
  // Described before the action, because afterwards the control may look different or be gone. The
  // dump ends in a line break, which is cut off for the message.
  std::string line = DumpCtrl(Describe(*ctrl));
  line.pop_back();
  script.Input("The user cannot do this with " + line, [ctrl, action] { return ctrl->Perform(action); });
}

void Type(ScriptC& script, const PartsT& parts) {  // each handler may have put other lines there
  const std::string& name = Part(parts, 0);
  // Both parts are read before the first action, so a missing text throws before the focus has
  // moved.
  const StringC text = ScriptC::Text(Part(parts, 1));
  Do(script, FindCtrl(name), {ActionT::Focus});
  const int kind = Describe(*FindCtrl(name)).inputKind;
  if (kind == ComboLineCtrlC::IC_ComboBox || kind == ComboLineCtrlC::IC_ComboBoxDyn)  // typing searches the choice
    return Do(script, FindCtrl(name), {ActionT::SetEditText, text});
  Do(script, FindCtrl(name), {ActionT::BeginEdit});
  Do(script, FindCtrl(name), {ActionT::SetEditText, text});
  Do(script, FindCtrl(name), {ActionT::EndEdit});
}

void Choose(ScriptC& script, const PartsT& parts) {
  // Reading the second part first also proves that parts[0] exists.
  const StringC text = ScriptC::Text(Part(parts, 1));
  const BaseDialogC* page = FrontPage();
  Do(script, FindCtrl(parts[0]), {ActionT::OpenList});
  // The same page in front means that the list opened in place and the control can choose by
  // itself.
  if (FrontPage() == page) return Do(script, FindCtrl(parts[0]), {ActionT::Choose, text});
  Do(script, FindList(), {ActionT::MoveTo, text});  // the choice has a page of its own
  Do(script, FindList(), {ActionT::Confirm});
}

void ShowView(ScriptC& script, const PartsT& parts) {
  const int view = std::stoi(Part(parts, 0));
  // The bound ends the search if stepping on never meets the view. The test stands before each
  // step, so a match is found after 19 steps at most.
  for (int i = 0; i < 20; ++i) {
    const auto* list = dynamic_cast<const ListCtrlBaseC*>(FindList());
    if (list->GetColSelection() == view) return;
    Do(script, FindList(), {ActionT::NextView, {}, 1});
  }
  throw std::invalid_argument("there is no such view");
}

std::string See(ScriptC&, std::string_view rest) {
  const PartsT parts = ScriptC::Split(rest);
  // An empty answer means that the check holds; any other text says what is wrong.
  if (Part(parts, 0) == "hidden") return Describe(*FindCtrl(Part(parts, 1))).hidden ? "" : "it is shown";
  if (parts[0] == "row") {
    std::vector<StringC> wanted{ScriptC::Text(Part(parts, 1))};  // the first cell, then any others
    for (std::size_t i = 2; i < parts.size(); ++i) wanted.push_back(ScriptC::Text(parts[i]));
    const CtrlInfoT info = Describe(*FindList());
    for (const auto& row : info.rows) {  // the titles, too
      const auto has = [&](const StringC& text) { return std::find(row.begin(), row.end(), text) != row.end(); };
      // The first wanted text must be the first cell; the others may stand anywhere in the row.
      // Wanting A and 5 matches the row A, x, 5.
      if (!row.empty() && row.front() == wanted.front() && std::all_of(wanted.begin(), wanted.end(), has)) return "";
    }
    return "no such row on the screen";
  }
  const CtrlInfoT info = Describe(*FindCtrl(parts[0]));
  const StringC wanted = ScriptC::Text(Part(parts, 1));
  StringC shown = info.text;
  if (info.kind == CtrlInfoT::Check || info.kind == CtrlInfoT::Radio) shown = StringC(info.checked ? L"yes" : L"no");
  // The unit belongs to the expected text: 1.5 with unit m has to be written as "1.5 m". An empty
  // value gets no unit.
  if (!info.unit.IsEmpty() && !shown.IsEmpty()) shown += StringC(L" ") + info.unit;
  if (info.hidden) return "it is hidden";
  return shown == wanted ? "" : "it shows \"" + shown.ToUtf8() + '"';
}

// Runs when the static objects are set up, so the words are known without a call from elsewhere;
// the value itself is not used.
[[maybe_unused]] const bool s_words = [] {
  const auto add = [](const char* word, std::function<void(ScriptC&, const PartsT&)> run) {
    // These words report trouble by throwing or through Input, so the wrapper returns an empty
    // text. "see" is added directly because its answer is the result.
    ScriptC::AddWord(word, [run](ScriptC& script, std::string_view rest) {
      run(script, ScriptC::Split(rest));
      return std::string();
    });
  };
  add("type", Type);
  add("choose", Choose);
  add("open", [](ScriptC& s, const PartsT& p) { Do(s, FindCtrl(Part(p, 0)), {ActionT::OpenList}); });
  add("tick", [](ScriptC& s, const PartsT& p) { Do(s, FindCtrl(Part(p, 0)), {ActionT::Toggle}); });
  add("radio", [](ScriptC& s, const PartsT& p) { Do(s, FindCtrl(Part(p, 0)), {ActionT::Toggle}); });
  add("row", [](ScriptC& s, const PartsT& p) { Do(s, FindList(), {ActionT::MoveTo, ScriptC::Text(Part(p, 0))}); });
  add("confirm", [](ScriptC& s, const PartsT&) { Do(s, FindList(), {ActionT::Confirm}); });
  add("check", [](ScriptC& s, const PartsT& p) { Do(s, FindList(), {ActionT::CheckRow, ScriptC::Text(Part(p, 0))}); });
  add("view", ShowView);
  add("ctrls", [](ScriptC&, const PartsT&) {
    std::fputs(FrontPage() ? DumpDialog(*FrontPage()).c_str() : "no dialog\n", stdout);
  });
  ScriptC::AddWord("see", See);
  return true;
}();
}
}
