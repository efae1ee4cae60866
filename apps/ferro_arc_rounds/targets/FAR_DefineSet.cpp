#include "targets/FAR_DefineSet.h"

#include "FAR_Texts.h"
#include "app/HostNumbers.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "geometry/Rlx.h"
#include "gui/Config.h"
#include "gui/Message.h"
#include "measure/IdGenerator.h"

namespace FAR {
namespace {
using LineC = GUI::ComboLineCtrlC;
using BoxC = GUI::MessageDialogC;
constexpr int LONGEST_NAME = 8;
}

DefineSetController::DefineSetController(AppModel& model) : m_model(model) {}

void DefineSetController::OnInitController() {
  SetTitle(Text(T_FAR_DEFINE_SET));
  m_page = AddDialog(1, std::make_unique<GUI::StandardDialogC>());
  const auto add = [this](int kind, const StringC& caption) {
    LineC* line = m_page->AddCtrl(std::make_unique<LineC>(kind));
    line->SetCaption(caption);
    return line;
  };
  m_count = GUI::AddOutput(*m_page, LineC::IC_String, Text(P_FAR_TARGET_COUNT));
  m_id = add(LineC::IC_String, HostText(HOST_PointId));
  m_id->GetStringInputCtrl()->SetCharsCountMax(LONGEST_NAME);
  std::vector<LineC*> reflector;
  for (const int kind : {ABL::LINE_REFLECTOR_HEIGHT, ABL::LINE_REFLECTOR, ABL::LINE_REFLECTOR_CONSTANT})
    reflector.push_back(GUIEx::AddHostLine(*m_page, kind, &m_model.GetSurveyModel()));
  static constexpr std::array captions = {HOST_Easting, HOST_Northing, HOST_Height};
  const auto [first, second] = GUI::InPlanOrder<size_t>(0, 1);
  for (const size_t i : {first, second, size_t(2)}) {
    m_place[i] = add(LineC::IC_Distance, HostText(captions[i]));
    m_place[i]->SetEmptyAllowed(true);
  }
  QTN_ASSERT(m_page->Group(reflector.front(), reflector.back()) && m_page->Group(m_place[first], m_place.back()));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK3, L"<<", this);
  SetFunctionKey(GUI::FK4, L">>", this);
  SetFunctionKey(GUI::SHFK5, HostText(HOST_Delete), this);
  QTN_ASSERT(SetActiveDialog(1, false));
  ControllerC::OnInitController();
}

void DefineSetController::OnControllerActivated() {
  ControllerC::OnControllerActivated();
  m_targets = m_model.GetTargets();
  const auto unfit = m_model.FindUnfitName() - m_model.GetTargets().begin();
  m_index = std::min(int(unfit), int(m_targets.size()) - 1);
  m_targets.empty() ? AddTarget() : ShowTarget();
}

// With the reflector of the one before.
void DefineSetController::AddTarget() {
  auto target = std::make_shared<Position>();
  if (m_targets.empty() || !ABL::IdGeneratorC::Increment(m_targets.back()->aim.Id, target->aim.Id) ||
      !RLX::FitsName(target->aim.Id))
    target->aim.Id = L"1";
  target->aim.Config = m_model.GetSurveyModel().GetMeasConfig();
  m_targets.push_back(std::move(target));
  m_model.SetTargets(m_targets);
  m_index = int(m_targets.size()) - 1;
  ShowTarget();
}

void DefineSetController::ShowTarget() {
  const Position& target = *m_targets[size_t(m_index)];
  m_model.GetSurveyModel().SetMeasConfig(target.aim.Config, false, true);
  m_count->GetStringInputCtrl()->SetString(StringC::Formatted(L"%d/%d", m_index + 1, int(m_targets.size())));
  m_id->GetStringInputCtrl()->SetString(target.aim.Id);
  const SDI::PositionC& place = target.PositPoint;
  m_place[0]->GetValueInputCtrl()->SetValue(target.IsKnown() ? place.GetOrd2() : NAN);
  m_place[1]->GetValueInputCtrl()->SetValue(target.IsKnown() ? place.GetOrd1() : NAN);
  m_place[2]->GetValueInputCtrl()->SetValue(place.GetOrd3() > SDI::NO_HEIGHT ? place.GetOrd3() : NAN);
  m_page->RefreshControls();
}

bool DefineSetController::TakePage() {
  if (!m_page->ConfirmInput()) return false;
  const StringC id = m_id->GetStringInputCtrl()->GetString();
  Position& target = *m_targets[size_t(m_index)];
  const bool isTaken = std::any_of(m_targets.begin(), m_targets.end(), [&](const TargetT& other) {
    return other.get() != &target && RLX::SameName(other->aim.Id, id);
  });
  if (isTaken || !RLX::FitsName(id)) {
    isTaken ? GUI::ShowHostMessage(MESSAGE_ExistsAlready, 0, id)
            : GUI::ShowMessage(BoxC::MT_Warning, 0, Text(M_FAR_ERR_TARGET_NAME));
    m_id->SetFocus();
    return false;
  }
  target.aim.Id = id;
  target.aim.Config = m_model.GetSurveyModel().GetMeasConfig();
  const auto value = [this](size_t i) {
    return m_place[i]->IsEmpty() ? NAN : m_place[i]->GetValueInputCtrl()->GetValue();
  };
  target.PositPoint = SDI::PositionC::InGrid(value(1), value(0), value(2));
  return true;
}

void DefineSetController::GoTo(int index) {
  if (!TakePage() || index < 0 || index >= int(m_targets.size())) return;
  m_index = index;
  ShowTarget();
}

void DefineSetController::OnF1Pressed() {
  if (!TakePage()) return;
  if (m_targets.size() < 2 || GUI::Ask(0, Text(M_FAR_ANOTHER_TARGET))) return AddTarget();
  Close(GUI::EC_KEY_CONT);
}

void DefineSetController::OnSHF5Pressed() {
  m_targets.erase(m_targets.begin() + m_index);
  m_model.SetTargets(m_targets);
  m_index = std::min(m_index, int(m_targets.size()) - 1);
  m_targets.empty() ? AddTarget() : ShowTarget();
}
}
