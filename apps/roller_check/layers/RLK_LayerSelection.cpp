#include "layers/RLK_LayerSelection.h"

#include "RLK_Texts.h"
#include "gui/Message.h"
#include "layers/RLK_LayerNew.h"

namespace RLK {
namespace {
constexpr int DLG_Table = 1, CTL_LayerNew = 1;
enum ColumnT { CI_Name, CI_Points, CI_Pass, CI_CompactionRate, CI_CompactionHgtDiff, CI_Date, CI_Time };
StringC ToText(double heightDiff) {
  if (GMP::IsNAN(heightDiff)) return HostText(HOST_Dashes);
  return GUI::Value2String(heightDiff, GUI::ComboLineCtrlC::IC_Distance, true);
}
}

bool LayersIteratorC::Delete() {
  const size_t index = GetIndex();
  if (!m_model.DeleteLayer(index)) return false;
  SetIndex(index > 0 ? index - 1 : 0);
  return true;
}

LayersDynCtrlC::LayersDynCtrlC(ModelC& model) : m_iterator(model) {
  AddCol({}, CI_Name);
  AddCol(Text(MD_RLK_POINTS_NUMBER), CI_Points);
  AddCol(Text(MD_RLK_LATEST_LEVEL), CI_Pass);
  AddCol(Text(MD_RLK_COMPATION_RATIO), CI_CompactionRate);
  AddCol(Text(MD_RLK_COMPACTION_HGT_DIFF), CI_CompactionHgtDiff);
  AddCol(HostText(HOST_Date), CI_Date);
  AddCol(HostText(HOST_Time), CI_Time);
  AddColSelection(CI_Name, CI_Pass, CI_Points, CI_CompactionRate, CI_CompactionHgtDiff);
  AddColSelection(CI_Name, CI_Pass, CI_Time, CI_Date);
}

bool LayersDynCtrlC::FillRow(GUI::ListIteratorC* iterator, GUI::ListRowC* row) {
  const auto* layers = dynamic_cast<LayersIteratorC*>(iterator);
  if (!layers || !row || layers->IsEmpty()) return false;
  const LayerC& layer = layers->GetElement();
  const int level = layer.GetLastMeasuredLevel();
  const SettlementC mean = level < 0 ? SettlementC() : layer.levels[size_t(level)].mean;
  row->SetItemText(CI_Name, layer.name);
  row->SetItemText(CI_Points, std::to_wstring(layer.families.size()));
  row->SetItemText(CI_Pass, level < 0 ? HostText(HOST_Dashes) : StringC(std::to_wstring(level + 1)));
  row->SetItemText(CI_CompactionRate, FormatRatio(mean));
  row->SetItemText(CI_CompactionHgtDiff, ToText(mean.heightDiff));
  row->SetItemText(CI_Date, GUI::Date2String(layer.timeStamp));
  row->SetItemText(CI_Time, GUI::Time2String(layer.timeStamp));
  return true;
}

LayersTableDlgC::LayersTableDlgC(ModelC* model)
    : m_model(model), m_table(SetTable(std::make_unique<LayersDynCtrlC>(*model))) {}
void LayersTableDlgC::OnShow() {
  m_table->Refresh(true);
  UpdateKeys();
}
void LayersTableDlgC::UpdateKeys() {
  if (m_model->layers.empty())
    RemoveFunctionKey(GUI::FK4);
  else
    SetFunctionKey(GUI::FK4, HostText(HOST_Delete), this);
  RefreshFunctionKeys();
}
void LayersTableDlgC::OnF4Pressed() {
  using enum GUI::MessageDialogC::MessageBoxResultT;
  const int answer = GUI::ShowMessage(GUI::MessageDialogC::MT_Question, 1, Text(M_RLK_DELETE_LAYER_CONFIRMATION),
                                      MBR_Yes | MBR_No, MBR_No);
  if (answer != MBR_Yes) return;
  m_table->DeleteSelectedItem();  // where it fails the user has read why
  UpdateKeys();
}

LayersControllerC::LayersControllerC(ModelC* model) : m_model(model) {
  m_dialog = AddDialog(DLG_Table, std::make_unique<LayersTableDlgC>(model));
  m_onRow.Attach(m_dialog->GetLayers().GetSubject());
  SetTitle(Text(T_RLK_SELECT_EXISTING_LAYER));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK2, HostText(HOST_New), this);
}
void LayersControllerC::OnControllerActivated() {
  SetActiveDialog(DLG_Table);
  ControllerC::OnControllerActivated();
}
void LayersControllerC::OnF1Pressed() {
  const size_t index = m_dialog->GetLayers().GetIndex();
  if (index >= m_model->layers.size()) return;
  m_model->selectedLayer = index;
  Close(GUI::EC_KEY_CONT);
}
void LayersControllerC::OnF2Pressed() {
  AddController(CTL_LayerNew, std::make_unique<LayerNewControllerC>(m_model.Get()));
  QTN_ASSERT(SetActiveController(CTL_LayerNew, true));
}
void LayersControllerC::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  if (id != CTL_LayerNew) return;
  RemoveController(id);
  if (result == GUI::EC_KEY_CONT) m_dialog->GetLayers().Select(m_model->selectedLayer);
}
}
