#include "causeway/lines/CW_SelectScope.h"

#include "CW_Texts.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"

namespace CW {
bool SelectScope(const RCL::StringlineC& line, const RCL::DoubleC& typed, RCL::ChainageC& chainage) {
  using BoxT = GUI::MessageDialogC;
  RCL::ChainageInfoC info;
  RCL::DoubleC from, to;
  line.GetChainageInfo(info);
  const auto take = [&](int range) {
    info.GetRange(size_t(range), from, to);
    return RCL::ChainageC(GroundChainToGrid(typed, from).GetDbl(), range);
  };
  if (info.GetRangeCount() < 2) {
    chainage.SetValue(GroundChainToGrid(typed, info.GetStart()));
    return true;
  }
  ListT<RCL::ScopeC> scopes, found;
  Ptr<RCL::ScopeC> scope;
  for (int range = 0; range < int(info.GetRangeCount()); ++range) {
    line.GetScopes(take(range), found);
    for (size_t i = 0; found.GetItem(i, scope); ++i)
      if (scope->GetId() == range) scopes.Add(scope);
  }
  if (scopes.GetCount() == 0) {
    GenericMessageBox(6612, M_CW_ERROR_6612_TOK, BoxT::MBR_Ok, BoxT::MT_Error);
    return false;
  }
  bool isKnown = false;
  for (size_t i = 0; scopes.GetItem(i, scope); ++i) isKnown |= scope->GetId() == chainage.GetScopeId();
  if (scopes.GetCount() == 1) {
    scopes.GetItem(0, scope);
    chainage = take(scope->GetId());
    return true;
  }

  BoxT box;
  box.SetType(isKnown ? BoxT::MT_Question : BoxT::MT_Info, 6613);
  box.SetText(Text(isKnown ? M_CW_MULTIPLE_CHAINAGE_SCOPE_TOK : M_CW_MULT_CHAIN_SCOPE_FOUND_NO_LAST_TOK,
                   int(scopes.GetCount())));
  if (isKnown) box.SetFunctionKey(GUI::FK1, HostText(HOST_Last), nullptr);
  box.SetFunctionKey(GUI::FK4, Text(K_CW_SELECT_TOK), nullptr);
  box.SetFunctionKey(GUI::FK6, HostText(HOST_Cancel), nullptr);
  const int answer = box.DoModal();
  int range = chainage.GetScopeId();
  if (answer == GUI::FK4) {
    SelectScopeDialogC choice(line, scopes, range);
    range = choice.DoModal() == GUI::EC_KEY_CONT ? choice.GetSelectedScope() : -1;
  } else if (answer != GUI::FK1) {
    return false;
  }
  if (range >= 0) chainage = take(range);
  return range >= 0;
}

SelectScopeDialogC::SelectScopeDialogC(const RCL::StringlineC& line, const ListT<RCL::ScopeC>& scopes, int selected)
    : m_list(SetTable(std::make_unique<GUI::ListMultiColCtrlC>())) {
  constexpr int PANEL = 17;
  enum { COL_Number, COL_Ahead, COL_End, COL_Back };
  SetTitle(GetDialogTitleStr(PANEL));
  m_list->AddCol(Text(MD_CW_NR_TOK), COL_Number);
  m_list->AddCol(Text(MD_CW_EQN_AHEAD_TOK), COL_Ahead);
  m_list->AddCol(Text(MD_CW_EQN_END_TOK), COL_End);
  m_list->AddCol(Text(MD_CW_EQN_BACK_TOK), COL_Back);
  m_list->AddColSelection(COL_Number, COL_Ahead, COL_End, COL_Back);
  Ptr<RCL::ScopeC> scope;
  for (size_t i = 0; scopes.GetItem(i, scope); ++i) {
    const auto show = [&](int column, const RCL::DoubleC& chainage, int range) {
      const RCL::DoubleC ground = ChainageToGround(&line, RCL::ChainageC(chainage.GetDbl(), range));
      m_list->SetCellText(
          column, scope->GetId(),
          ground.IsValid() ? GUI::Value2String(ground.GetDbl(), GUI::ComboLineCtrlC::IC_Chainage) : StringC(L"----"));
    };
    m_list->AddRow(scope->GetId());
    m_list->SetCellText(COL_Number, scope->GetId(), StringC(std::to_wstring(i + 1).c_str()));
    show(COL_Ahead, scope->GetStart(), scope->GetId());
    show(COL_End, scope->GetEnd(), scope->GetId());
    show(COL_Back, scope->GetBack(), scope->GetId() - 1);
  }
  m_list->SetSelectedId(selected);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}
int SelectScopeDialogC::GetSelectedScope() const { return m_list->GetSelectedId(); }
}
