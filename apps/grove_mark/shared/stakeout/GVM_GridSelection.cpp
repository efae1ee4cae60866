#include "stakeout/GVM_GridSelection.h"

#include "app/SystemState.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"

namespace GVM {
namespace {
enum MenuItemT { MI_NextLine = 0, MI_NextPoint = 1, MI_PreviousLine = 2, MI_PreviousPoint = 3, MI_ClosestPoint = 4 };
constexpr int DLG_Menu = 1, EVENT_StakePosition = 5013;

StringC Picture(const wchar_t* name) {
  return GUI::GetAppResourceUrl(GVM_APP_ID, StringC(L"SelectionMenu/") + name + L"_$SCALEFACTOR$.png");
}

class GridSelectionMenuDlgC final : public GUI::GraphMenuDialogC {
 public:
  explicit GridSelectionMenuDlgC(const std::function<bool()>& selectClosest) : m_selectClosest(selectClosest) {
    SetTitle(Text(T_GVM_SELECT));
    Add(EPMT_GVM_NEXT_POINT, MI_NextPoint, L"SelectNextPoint", L"SelectNextPoint");
    Add(EPMT_GVM_NEXT_LINE, MI_NextLine, L"SelectNextLine", L"SelectNextLine");
    Add(EPMT_GVM_CLOSEST_POINT, MI_ClosestPoint, L"SelectClosestPoint", L"SelectClosestPointFocus");
    Add(EPMT_GVM_PREVIOUS_POINT, MI_PreviousPoint, L"SelectPreviousPoint", L"SelectPreviousPoint");
    Add(EPMT_GVM_PREVIOUS_LINE, MI_PreviousLine, L"SelectPreviousLine", L"SelectPreviousLine");
  }

 protected:
  void OnItemSelected(int id) override {
    GroveMarkModelC* pModel = ModelManagerC::Instance()->GetModel();
    if (!QTN_ASSERT(pModel)) return;
    GridCalculatorC& calculator = *pModel->GetGridCalculator();
    bool isChosen = true;
    switch (id) {
      case MI_NextLine:
        calculator.SelectNextLine();
        break;
      case MI_NextPoint:
        calculator.SelectNextPoint();
        break;
      case MI_PreviousLine:
        calculator.SelectPrevLine();
        break;
      case MI_PreviousPoint:
        calculator.SelectPrevPoint();
        break;
      case MI_ClosestPoint:
        isChosen = m_selectClosest();
        break;
    }
    Close(isChosen ? GUI::EC_KEY_CONT : GUI::EC_KEY_ESC);
  }

 private:
  void Add(TextTokenT text, int id, const wchar_t* picture, const wchar_t* focusPicture) {
    AddItem(Picture(picture), Picture(focusPicture), Text(text), {}, nullptr, id);
  }
  const std::function<bool()> m_selectClosest;
};

struct InfoLineS {
  TextTokenT caption;
  double GroveMarkModelDataC::*value;
};
constexpr InfoLineS INFO_LINES[] = {{P_GVM_DEFINED_CHAINAGE, &GroveMarkModelDataC::definedChainage},
                                    {P_GVM_DEFINED_OFFSET, &GroveMarkModelDataC::definedOffset},
                                    {P_GVM_ACT_CHAINAGE, &GroveMarkModelDataC::m_dActDistAlongLine},
                                    {P_GVM_ACT_OFFSET, &GroveMarkModelDataC::m_dActOffFromLine}};
}

void ShowMessageError(GridCalculatorC::CalcErrT error) {
  static const std::map<int, TextTokenT> TEXTS = {
      {GridCalculatorC::CALC_Empty, M_GVM_MEASURED_POINT_EMPTY},
      {GridCalculatorC::CALC_NotConverted, M_GVM_UNABLE_CONVERT_COORD_MESURED_POINT},
      {GridCalculatorC::CALC_NotFound, M_GVM_CLOSEST_POINT_FAILED}};
  const auto text = TEXTS.find(error);
  if (text != TEXTS.end()) GUI::ShowMessage(GUI::MessageDialogC::MT_Info, 0, Text(text->second));
}

GridSelectionControllerC::GridSelectionControllerC(std::function<bool()> selectClosest)
    : m_selectClosest(std::move(selectClosest)) {
  AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>());
}

void GridSelectionControllerC::OnInitController() {
  QTN_ASSERT(AddDialog(DLG_Menu, std::make_unique<GridSelectionMenuDlgC>(m_selectClosest), false));
  SetActiveDialog(DLG_Menu, false);
  ControllerC::OnInitController();
}

StakeoutInfoDialogC::StakeoutInfoDialogC(STO::StakeoutModelC& stakeModel) {
  int id = 0;
  for (const int line : {2, 3, 0, 1}) {  // measured, then defined
    GUI::AddOutput(*this, GUI::ComboLineCtrlC::IC_Distance, Text(INFO_LINES[line].caption))->SetId(line + 1);
    if (++id % 2 == 0) Group(line, line + 1);
  }
  m_onModel.Attach(stakeModel.GetSubject());
}

void StakeoutInfoDialogC::RefreshControls() {
  GroveMarkModelC* pModel = ModelManagerC::Instance()->GetModel();
  if (!QTN_ASSERT(pModel)) return;
  for (int line = 0; line < int(std::size(INFO_LINES)); ++line) {
    const double value = pModel->GetData()->*INFO_LINES[line].value;
    GUI::EditValueCtrlC* input = GetCtrlAs<GUI::ComboLineCtrlC>(line + 1)->GetValueInputCtrl();
    GMP::IsNAN(value) ? input->SetEmpty() : input->SetValue(value);
  }
}

void StakeoutInfoDialogC::OnStakeoutModelChanged(int event, int) {
  if (event == EVENT_StakePosition) RefreshControls();
}
}
