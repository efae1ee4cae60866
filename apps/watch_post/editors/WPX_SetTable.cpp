#include "editors/WPX_SetTable.h"

#include "WPX_Texts.h"
#include "editors/WPX_NewSet.h"
#include "editors/WPX_SetEditor.h"
#include "gui/Message.h"

namespace WPX {
namespace {
enum { CTL_New = 3, CTL_Editor = 4, DLG_PositionSetTable = 51 };
constexpr int MSG_Delete = 9999;
}

MonitoringSetTableCtl::MonitoringSetTableCtl(MonitoringModel* model)
    : m_model(model), m_list(AddDialog(DLG_PositionSetTable, std::make_unique<SetListPage>(*model), true)) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_POINTS_SETS));
  QTN_ASSERT(SetModel(model));
}

void MonitoringSetTableCtl::OnControllerActivated() {
  ControllerC::OnControllerActivated();
  ShowKeys();
  if (m_model->GetRecords().empty()) OnF2Pressed();
}

void MonitoringSetTableCtl::ShowKeys() {
  const bool hasSets = !m_model->GetRecords().empty();
  SetFunctionKey(GUI::FK2, HostText(HOST_New), this);
  const std::pair<int, unsigned> keys[] = {{GUI::FK1, HOST_Continue}, {GUI::FK3, HOST_Edit}, {GUI::FK4, HOST_Delete}};
  for (const auto& [key, text] : keys) {
    if (hasSets)
      SetFunctionKey(key, HostText(text), this);
    else
      RemoveFunctionKey(key);
  }
  RefreshFunctionKeys();
}

bool MonitoringSetTableCtl::LoadSelected() {
  return m_model->LoadFromApplication(m_list->GetSelectedSet()) == PositionSetModel::E_Ok;
}

void MonitoringSetTableCtl::OnF1Pressed() {
  if (!LoadSelected()) return;
  TellDeleted(*m_model->GetSet());
  if (m_model->GetSet()->Positions.empty())
    OpenEditor();
  else
    Close(GUI::EC_KEY_CONT);
}

void MonitoringSetTableCtl::OnF2Pressed() {
  LoadSelected();  // the new set may start as its copy
  QTN_ASSERT(Run(CTL_New, [this] { return std::make_unique<PositionSetNewCtl>(m_model.Get()); }));
}

void MonitoringSetTableCtl::OnF3Pressed() {
  if (!LoadSelected()) return;
  TellDeleted(*m_model->GetSet());
  m_isNew = false;
  OpenEditor();
}

void MonitoringSetTableCtl::OpenEditor() {
  QTN_ASSERT(Run(CTL_Editor, [this] { return std::make_unique<MonitoringSetEditorCtl>(m_model.Get()); }));
}

void MonitoringSetTableCtl::OnF4Pressed() {
  if (!LoadSelected()) return;
  if (!GUI::Ask(MSG_Delete, Text(M_WPX_WARNING_DELETE_POSITION_SET, m_model->GetSet()->Name))) return;
  if (m_model->Delete()) m_model->SetSet(nullptr);
  m_list->Reload();
  ShowKeys();
}

void MonitoringSetTableCtl::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  if (result == GUI::EC_KEY_QUIT) return;
  const bool isDone = result == GUI::EC_KEY_CONT;
  if (id == CTL_New && isDone) {
    m_isNew = true;
    return OpenEditor();
  }
  m_list->Reload();
  ShowKeys();
  if (id == CTL_Editor && isDone) {
    m_list->SelectSet(m_model->GetSet()->Record);
    if (m_isNew) Close(GUI::EC_KEY_CONT);
  } else if (m_list->IsEmpty()) {
    id == CTL_New ? void(Close(GUI::EC_KEY_ESC)) : OnF2Pressed();
  }
}
}
