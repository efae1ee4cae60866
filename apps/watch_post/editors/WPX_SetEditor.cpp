#include "editors/WPX_SetEditor.h"

#include "WPX_Texts.h"
#include "editors/WPX_NewPositions.h"
#include "editors/WPX_PositionTable.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"

namespace WPX {
SetEditorCtl::SetEditorCtl(PositionSetModel* model) : m_model(model), m_isNew(model->GetSet()->Positions.empty()) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_POINTGRP_EDIT));
  QTN_ASSERT(SetModel(model));
  SetFunctionKey(GUI::FK1, HostText(m_isNew ? HOST_Continue : HOST_Store), this);
  if (!m_isNew) SetFunctionKey(GUI::FK3, Text(K_WPX_POINTS), this);
}

void SetEditorCtl::ShowKeys() { RefreshFunctionKeys(); }

void SetEditorCtl::OnShown() { FollowAndTell(GetSet()); }

bool SetEditorCtl::TakePages() {
  GUI::TabbedDialogC& tabs = *GetTabbedDialog();
  if (!tabs.ConfirmInput()) return false;
  tabs.UpdateData();
  const StringC& name = GetSet().Name;
  if (!name.IsEmpty() && !m_model->ExistsSet(name)) return true;
  tabs.SetActivePage(0);
  if (name.IsEmpty())
    GUI::ShowHostMessage(MESSAGE_MustNotBeEmpty, 0, Text(P_WPX_SET_ID));
  else
    GUI::ShowHostMessage(MESSAGE_ExistsAlready, 0, name);
  return false;
}

bool SetEditorCtl::Store() {
  PrepareStore();
  if (!m_model->Save()) return false;
  OnStored();
  return true;
}

void SetEditorCtl::Finish() {
  if (Store()) Close(GUI::EC_KEY_CONT);
}

// ---- The way through the steps

void SetEditorCtl::OnF1Pressed() {
  if (!TakePages()) return;
  if (!m_isNew) {
    if (CheckPositions()) Finish();
  } else if (GetSet().Positions.empty()) {
    OpenNewPositions();
  } else {
    OpenPositions();
  }
}

void SetEditorCtl::OnF3Pressed() {
  if (TakePages()) OpenPositions();
}

// With a new set its prisms go, too.
bool SetEditorCtl::ConfirmClose(bool esc) {
  return TabbedControllerC::ConfirmClose(esc) && (!esc || !m_isNew || GetSet().Positions.empty() || AskToDrop());
}
bool SetEditorCtl::AskToDrop() const { return GUI::Ask(0, Text(M_WPX_WARNING_DELETE_POSITION_SET, GetSet().Name)); }

void SetEditorCtl::OpenNewPositions() {
  QTN_ASSERT(Run(CTL_AddNewPoints, [this] { return std::make_unique<PositionNewCtl>(m_model.Get()); }));
}

void SetEditorCtl::OpenPositions() {
  QTN_ASSERT(Run(CTL_Positions, [this] {
    const bool stores = m_isNew && !HasFurtherStep();
    return std::make_unique<PositionTableCtl>(m_model.Get(), GetPositionsTitle(), stores ? HOST_Store : HOST_Continue,
                                              [this] { return CheckPositions(); });
  }));
}

void SetEditorCtl::OnActiveControllerClosed(int id, int result) {
  TabbedControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  ShowKeys();
  if (result == GUI::EC_KEY_QUIT || !m_isNew) return;
  const bool isDone = result == GUI::EC_KEY_CONT;
  if (id == CTL_AddNewPoints && isDone) {
    OpenPositions();
  } else if (id == CTL_Positions && isDone) {
    HasFurtherStep() ? OpenFurtherStep() : Finish();
  } else if (id == CTL_Segments) {
    isDone ? Finish() : OpenPositions();
  }
}
}
