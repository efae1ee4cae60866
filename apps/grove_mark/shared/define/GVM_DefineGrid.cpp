#include "define/GVM_DefineGrid.h"

#include "app/SettingsPage.h"
#include "base/HostTexts.h"
#include "gui/Message.h"
#include "gui/ValueText.h"

namespace GVM {
namespace {
constexpr int DLG_Values = 1, CTL_DefineShift = 1;
constexpr double SHIFT_MAX = 1e7;

StringC Length(double metres) { return GUI::Value2String(metres, GUI::ComboLineCtrlC::IC_Distance, true); }

std::unique_ptr<ABL::SettingsPageC> MakeGridPage(GroveMarkModelDataC& data) {
  auto page = std::make_unique<ABL::SettingsPageC>();
  GUI::ComboLineCtrlC* type = page->AddChoice(
      Text(P_GVM_GRID_TYPE),
      {{GF_Rectangular, Text(V_GVM_GRID_RECTANGULAR)}, {GF_Triangular, Text(V_GVM_GRID_TRIANGULAR)}}, data.gridFormat);
  const auto showFor = [&](GUI::ComboLineCtrlC* line, GridFormatT format) {
    page->ShowWhile(line, [=] { return type->GetComboBoxInputCtrl()->GetSelectedId() == format; });
    return line;
  };
  const auto addSpacing = [&](TextTokenT caption, double& value) {
    return page->AddLength(Text(caption), SPACING_MIN, SPACING_MAX, value);
  };
  showFor(addSpacing(P_GVM_RECTANGLE_LENGTH, data.rectangleLength), GF_Rectangular);
  showFor(addSpacing(P_GVM_RECTANGLE_WIDTH, data.rectangleWidth), GF_Rectangular);
  page->Group(type, showFor(addSpacing(P_GVM_TRIANGLE_LENGTH, data.triangleSide), GF_Triangular));
  return page;
}

std::unique_ptr<ABL::SettingsPageC> MakeShiftPage(GroveMarkModelDataC& data) {
  auto page = std::make_unique<ABL::SettingsPageC>();
  GUI::CheckBoxCtrlC* apply = page->AddCheck(Text(P_GVM_APPLY_SHIFTS), data.applyShifts);
  GUI::ComboLineCtrlC* along = page->AddLength(Text(P_GVM_SHIFT_CHAINAGE), -SHIFT_MAX, SHIFT_MAX, data.shiftAlong);
  GUI::ComboLineCtrlC* across = page->AddLength(Text(P_GVM_SHIFT_HORIZONTAL), -SHIFT_MAX, SHIFT_MAX, data.shiftAcross);
  for (GUI::ComboLineCtrlC* line : {along, across}) page->ShowWhile(line, [=] { return apply->IsChecked(); });
  page->Group(apply, across);
  return page;
}

// False: a line holds no value that can be used; it has the focus then.
bool TakeValues(GUI::ControllerC& controller) {
  auto* page = dynamic_cast<ABL::SettingsPageC*>(controller.GetDialog(DLG_Values));
  GUI::BaseCtrlC* wrong = nullptr;
  if (!QTN_ASSERT(page)) return false;
  if (page->ValidateInput(wrong) != GUI::InputValidationC::VR_Ok) {
    if (wrong) wrong->SetFocus();
    return false;
  }
  page->UpdateData();
  return true;
}
}

DefineGridControllerC::DefineGridControllerC(GroveMarkModelC* model) : m_model(*model) { QTN_ASSERT(SetModel(model)); }

void DefineGridControllerC::OnInitController() {
  SetTitle(Text(T_GVM_DEFINE_GRID));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK3, Text(K_GVM_SHIFTS), this);
  QTN_ASSERT(AddDialog(DLG_Values, MakeGridPage(*m_model.GetData()), true));
  ControllerC::OnInitController();
}

void DefineGridControllerC::OnF1Pressed() {
  if (!TakeValues(*this)) return;
  GroveMarkModelDataC& data = *m_model.GetData();
  // Its points may have been corrected meanwhile. Without them the former line holds.
  const bool isAnew = data.m_oRefLine.Create() == ReferenceLineC::RL_Ok;
  if (data.m_oRefLine.GetGeometry().IsEmpty()) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Info, 0, Text(M_GVM_CREATE_REFLINE_FAILS));
    return;
  }
  if (!isAnew) GUI::ShowInfo(Text(M_GVM_CREATE_REFLINE_FAILS));
  if (data.applyShifts) {
    if (!QTN_ASSERT(m_model.CreateShiftedRefLine())) return;
    GUI::ShowMessage(GUI::MessageDialogC::MT_Info, 0, GVM_APP_ID, M_GVM_GRID_SHIFTED_INFO, GUI::MessageDialogC::MBR_Ok,
                     -1, Length(data.shiftAlong), Length(data.shiftAcross));
  }
  QTN_ASSERT(m_model.StoreGrid());
  Close(GUI::EC_KEY_CONT);
}

void DefineGridControllerC::OnF3Pressed() {
  QTN_ASSERT(AddController(CTL_DefineShift, std::make_unique<DefineShiftControllerC>(&m_model), false));
  QTN_ASSERT(SetActiveController(CTL_DefineShift, true));
}

DefineShiftControllerC::DefineShiftControllerC(GroveMarkModelC* model) : m_model(*model) {
  QTN_ASSERT(SetModel(model));
}

void DefineShiftControllerC::OnInitController() {
  SetTitle(Text(T_GVM_DEFINE_SHIFTS));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  QTN_ASSERT(AddDialog(DLG_Values, MakeShiftPage(*m_model.GetData()), true));
  ControllerC::OnInitController();
}

void DefineShiftControllerC::OnF1Pressed() {
  if (TakeValues(*this)) Close(GUI::EC_KEY_CONT);
}
}
