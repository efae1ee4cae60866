#include "survey/RLK_Results.h"

#include "RLK_Texts.h"
#include "survey/RLK_Survey.h"

namespace RLK {
void ShowText(const GUI::DialogC& dialog, int id, const StringC& text) {
  dialog.GetCtrlAs<GUI::ComboLineCtrlC>(id)->GetStringInputCtrl()->SetString(text);
}
void ShowNumber(const GUI::DialogC& dialog, int id, double value) {
  auto* input = dialog.GetCtrlAs<GUI::ComboLineCtrlC>(id)->GetValueInputCtrl();
  GMP::IsNAN(value) ? input->SetEmpty() : input->SetValue(value);
}

namespace {
using LineC = GUI::ComboLineCtrlC;

void AddShownLine(GUI::StandardDialogC& dialog, int id, int kind, const StringC& caption) {
  LineC* line = GUI::AddOutput(dialog, kind, caption);
  line->SetId(id);
  if (kind != LineC::IC_Value) return;
  line->GetValueInputCtrl()->SetDecimalPlaces(1);
  line->GetValueInputCtrl()->SetUnitText(L"%");
}

class ResultsDialogC : public GUI::StandardDialogC {
 public:
  explicit ResultsDialogC(ModelC* model) : m_model(model) {
    SetTitle(Text(T_RLK_COMPACTION_RESULTS));
    AddShownLine(*this, CTRL_LayerName, LineC::IC_String, Text(P_RLK_LAYER_NAME));
    AddShownLine(*this, CTRL_LevelCount, LineC::IC_Int, Text(P_RLK_LEVEL_COUNT));
    AddShownLine(*this, CTRL_LevelRate, LineC::IC_Value, Text(P_RLK_LEVEL_RATE));
    AddShownLine(*this, CTRL_LevelHgtDiff, LineC::IC_Distance, Text(P_RLK_LEVEL_HGT_DIFF));
    QTN_ASSERT(Group(CTRL_LevelCount, CTRL_LevelHgtDiff));
  }
  void RefreshControls() override {
    StandardDialogC::RefreshControls();
    const LayerC* layer = m_model->GetSelectedLayer();
    if (!QTN_ASSERT(layer)) return;
    ShowText(*this, CTRL_LayerName, layer->name);
    ShowNumber(*this, CTRL_LevelCount, double(layer->levels.size()));
    ShowNumber(*this, CTRL_LevelRate, GetShownRatio(layer->levels.back().mean));
    ShowNumber(*this, CTRL_LevelHgtDiff, layer->levels.back().mean.heightDiff);
  }

 private:
  enum { CTRL_LayerName = 1, CTRL_LevelCount, CTRL_LevelRate, CTRL_LevelHgtDiff };
  Ptr<ModelC> m_model;
};

enum InfoT {
  CTRL_Layer = 1,
  CTRL_PassCount,
  CTRL_PassHgtDiff,
  CTRL_PassRate,
  CTRL_PointCount,
  CTRL_PointRate,
  CTRL_PointHgtDiff
};
}

ResultsControllerC::ResultsControllerC(ModelC* model) {
  AddDialog(1, std::make_unique<ResultsDialogC>(model));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}
void ResultsControllerC::OnControllerActivated() {
  SetActiveDialog(1);
  ControllerC::OnControllerActivated();
}

InfoDialogDlgC::InfoDialogDlgC(ModelC* model) : m_model(model) {
  AddShownLine(*this, CTRL_PassRate, LineC::IC_Value, Text(P_RLK_LEVEL_RATE));
  AddShownLine(*this, CTRL_PassHgtDiff, LineC::IC_Distance, Text(P_RLK_LEVEL_HGT_DIFF));
  AddShownLine(*this, CTRL_PointRate, LineC::IC_Value, Text(P_RLK_POINT_RATE));
  AddShownLine(*this, CTRL_PointHgtDiff, LineC::IC_Distance, Text(P_RLK_POINT_HGT_DIFF));
  AddShownLine(*this, CTRL_PassCount, LineC::IC_Int, Text(P_RLK_LEVEL));
  AddShownLine(*this, CTRL_PointCount, LineC::IC_String, Text(P_RLK_POINT_COUNT));
  AddShownLine(*this, CTRL_Layer, LineC::IC_String, Text(P_RLK_LAYER_NAME));
  QTN_ASSERT(Group(CTRL_PassRate, CTRL_PassHgtDiff));
  QTN_ASSERT(Group(CTRL_PointRate, CTRL_PointHgtDiff));
  QTN_ASSERT(Group(CTRL_PassCount, CTRL_PointCount));
}

void InfoDialogDlgC::RefreshControls() {
  StandardDialogC::RefreshControls();
  const LayerC* layer = m_model->GetSelectedLayer();
  if (!layer) return;
  const int level = layer->GetSelectedLevelIndex();
  for (const int id : {CTRL_PassRate, CTRL_PassHgtDiff, CTRL_PointRate, CTRL_PointHgtDiff})
    GetCtrl(id)->SetHidden(level == 0);
  const SettlementC mean = layer->levels.back().mean, point = m_model->current.settlement;
  ShowNumber(*this, CTRL_PassRate, GetShownRatio(mean));
  ShowNumber(*this, CTRL_PassHgtDiff, mean.heightDiff);
  ShowNumber(*this, CTRL_PointRate, GetShownRatio(point));
  ShowNumber(*this, CTRL_PointHgtDiff, point.heightDiff);
  ShowNumber(*this, CTRL_PassCount, level + 1);
  StringC count;
  if (level == 0)
    count.Format(L"%d", int(layer->GetNextNumber()));
  else
    count.Format(L"%d of %d", int(layer->GetNextNumber()), int(layer->families.size()));
  ShowText(*this, CTRL_PointCount, count);
  ShowText(*this, CTRL_Layer, layer->name);
}
}
