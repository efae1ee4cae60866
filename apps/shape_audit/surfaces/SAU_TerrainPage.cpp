#include "surfaces/SAU_TerrainPage.h"

#include "SAU_Texts.h"
#include "app/AppSystemInfo.h"
#include "brannlib/jobs/GUIEx_GModelPersistence.h"
#include "gui/ComboLine.h"
#include "gui/ListCtrls.h"
#include "model/SAU_Messages.h"
#include "surfaces/SAU_Surface.h"

namespace SAU {
namespace {
constexpr unsigned ARCHIVE_Terrain = 110;
enum MessageT { MSG_NoMesh = 8009 };

ODM::DbDatabaseC* GetTerrainJob() {
  return ABL::AppSystemInfoC::Instance()->GetJobDatabase(ABL::AppSystemInfoC::JM_DtmJob);
}
GUIEx::GModelPersistence GetChoice() {
  GUIEx::GModelPersistence items(SAU_APP_ID, ARCHIVE_Terrain, GUIEx::GModelPersistence::InConfigurationSet);
  items.AddItem(MI_DesignDtmLayerName);
  return items;
}
}

TerrainController::TerrainController(AppModel& model, ReferenceSourceT source) : m_model(model), m_source(source) {
  SetTitle(Text(T_SAU_REF_DESIGN_DATA));
  GetChoice().Load(&model);
  auto page = std::make_unique<GUI::StandardDialogC>();
  auto* kind = GUI::AddOutput(*page, GUI::ComboLineCtrlC::IC_String, Text(P_SAU_REF_DESIGN_TYPE));
  kind->GetStringInputCtrl()->SetString(Text(P_SAU_REF_SRC_DESIGN_DATA_DTM));
  m_line = page->AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_ComboBox));
  m_line->SetId(MI_DesignDtmLayerName);
  m_line->SetCaption(Text(P_SAU_REF_DESIGN_LAYER));
  ShowTerrains();
  m_jobChanged.Attach(ABL::AppSystemInfoC::Instance()->GetSubject());
  AddDialog(1, std::move(page), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}

void TerrainController::ShowTerrains() {
  RCL::LoaderC().LoadDtms(GetTerrainJob(), m_terrains);
  GUI::ComboBoxCtrlC& box = *m_line->GetComboBoxInputCtrl();
  const StringC chosen = box.GetSelectedStr();
  StringC last;
  m_model.GetItemVal(MI_DesignDtmLayerName, last);
  box.RemoveAllItems();
  Ptr<RCL::DtmC> terrain;
  for (size_t i = 0; m_terrains.GetItem(i, terrain); ++i) box.AddItem(terrain->GetDtmName(), int(i));
  if (!box.SetSelectedStr(chosen) && !box.SetSelectedStr(last)) {
    RCL::SelectedLayerAccessorC(GetTerrainJob()).LoadSelectedLayerName(last);  // that of the stake-outs
    box.SetSelectedStr(last);
  }
  m_line->SetCtrlState(m_terrains.GetCount() > 1 ? GUI::BaseCtrlC::CS_ReadWrite : GUI::BaseCtrlC::CS_FocusUnable);
}
void TerrainController::OnJobChanged(int mode, int isBefore) {
  if (mode == ABL::AppSystemInfoC::JM_DtmJob && !isBefore) ShowTerrains();
}

void TerrainController::OnF1Pressed() {
  Ptr<RCL::DtmC> terrain;
  const int chosen = m_line->GetComboBoxInputCtrl()->GetSelectedId();
  const auto mesh = chosen >= 0 && m_terrains.GetItem(size_t(chosen), terrain) ? Mesh::Create(*terrain) : nullptr;
  if (!mesh) {
    Warn(MSG_NoMesh, Text(M_SAU_CALC_SURFACE_EMPTY));
    return;
  }
  m_model.SetReference(mesh, terrain->GetDtmName(), m_source);
  m_model.SetItemVal(MI_DesignDtmLayerName, terrain->GetDtmName());
  GetChoice().Store(&m_model);
  GUI::ShowInfo(Text(I_SAU_TRIANGLE_COUNT, mesh->GetTriangleCount()));
  Close(GUI::EC_KEY_CONT);
}
}
