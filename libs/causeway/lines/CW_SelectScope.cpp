#include "causeway/lines/CW_SelectScope.h"

#include "CW_Texts.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"

namespace CW {
bool SelectScope(const RCL::StringlineC& line, RCL::ChainageC& chainage) {
  using BoxT = GUI::MessageDialogC;
  ListT<RCL::ScopeC> scopes;
  if (!line.GetScopes(chainage, scopes)) return true;
  if (scopes.GetCount() == 0) {
    GenericMessageBox(6612, M_CW_ERROR_6612_TOK, BoxT::MBR_Ok, BoxT::MT_Error);
    return false;
  }
  Ptr<RCL::ScopeC> scope;
  bool isKnown = false;
  for (size_t i = 0; scopes.GetItem(i, scope); ++i) isKnown |= scope->GetId() == chainage.GetScopeId();
  if (scopes.GetCount() == 1) {
    scopes.GetItem(0, scope);
    chainage.SetScopeId(scope->GetId());
    return true;
  }

  BoxT box;
  box.SetType(isKnown ? BoxT::MT_Question : BoxT::MT_Info, 6613);
  box.SetText(Text(isKnown ? M_CW_MULTIPLE_CHAINAGE_SCOPE_TOK : M_CW_MULT_CHAIN_SCOPE_FOUND_NO_LAST_TOK));
  if (isKnown) box.SetFunctionKey(GUI::FK1, HostText(HOST_Last), nullptr);
  box.SetFunctionKey(GUI::FK4, Text(K_CW_SELECT_TOK), nullptr);
  box.SetFunctionKey(GUI::FK6, HostText(HOST_Cancel), nullptr);
  const int answer = box.DoModal();
  if (answer == GUI::FK1) return true;
  if (answer != GUI::FK4) return false;
  RCL::ChainageInfoC info;
  line.GetChainageInfo(info);
  SelectScopeDialogC choice(scopes, info.GetStart(), chainage.GetScopeId());
  if (choice.DoModal() != GUI::EC_KEY_CONT || choice.GetSelectedScope() < 0) return false;
  chainage.SetScopeId(choice.GetSelectedScope());
  return true;
}

SelectScopeDialogC::SelectScopeDialogC(const ListT<RCL::ScopeC>& scopes, const RCL::DoubleC& lineStart, int selected)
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
    const auto show = [&](int column, const RCL::DoubleC& chainage) {
      m_list->SetCellText(column, scope->GetId(),
                          chainage.IsValid() ? GUI::Value2String(GridChainToGround(chainage, lineStart).GetDbl(),
                                                                 GUI::ComboLineCtrlC::IC_Chainage)
                                             : StringC(L"----"));
    };
    m_list->AddRow(scope->GetId());
    m_list->SetCellText(COL_Number, scope->GetId(), StringC(std::to_wstring(i + 1).c_str()));
    show(COL_Ahead, scope->GetStart()), show(COL_End, scope->GetEnd()), show(COL_Back, scope->GetBack());
  }
  m_list->SetSelectedId(selected);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}
int SelectScopeDialogC::GetSelectedScope() const { return m_list->GetSelectedId(); }
}
