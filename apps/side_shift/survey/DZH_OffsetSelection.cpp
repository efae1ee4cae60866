#include "survey/DZH_OffsetSelection.h"

#include "DZH_Texts.h"
#include "gui/Message.h"

namespace DZH {
using enum MeasMethodC::MeasModeT;
using enum MeasMethodC::OffsetKindT;

namespace {
constexpr int DID_OffsetMethodMenuSelection = 1;
struct EntryT {
  TextTokenT text;
  const wchar_t* picture;
  MeasMethodC::MeasModeT mode;  // none: as it is
  MeasMethodC::OffsetKindT kind;
  int key;  // -1: none
};
constexpr EntryT ENTRIES[] = {{L_DZH_ALL_LENGTH, L"MeasOffsetLength", MM_All, OFF_Length, GUI::FK2},
                              {L_DZH_ALL_LEFT, L"MeasOffsetLeft", MM_All, OFF_Left, GUI::FK3},
                              {L_DZH_ALL_RIGHT, L"MeasOffsetRight", MM_All, OFF_Right, GUI::FK4},
                              {L_DZH_DIST_LENGTH, L"MeasOffsetLength", MM_Dist, OFF_Length, -1},
                              {L_DZH_DIST_LEFT, L"MeasOffsetLeft", MM_Dist, OFF_Left, -1},
                              {L_DZH_DIST_RIGHT, L"MeasOffsetRight", MM_Dist, OFF_Right, -1},
                              {L_DZH_PROLO_DIST, L"ProlongationOffset", MM_None, OFF_Prolo, GUI::FK5},
                              {L_DZH_ORTHO_DIST, L"OrthogonalOffset", MM_None, OFF_Ortho, GUI::FK6}};

bool IsOffered(const EntryT& entry, const PointOffModelC& model) {
  if (entry.mode == MM_None) return true;
  return !model.restrictedMode && (entry.mode == MM_Dist || model.GetMeasState() != 2);
}
StringC Picture(const wchar_t* name, const wchar_t* end) {
  return GUI::GetAppResourceUrl(DZH_APP_ID, StringC(L"OffsetMenu/") + name + end);
}
}

OffsetSelectionMenuDlgC::OffsetSelectionMenuDlgC(PointOffModelC* model) : m_model(model) {
  SetTitle(Text(T_DZH_OFFSETS_SELECTION));
  for (int id = 0; id < int(std::size(ENTRIES)); ++id) {
    const EntryT& entry = ENTRIES[id];
    if (!IsOffered(entry, *model)) continue;
    AddItem(Picture(entry.picture, L"_$SCALEFACTOR$.png"), Picture(entry.picture, L"Focus_$SCALEFACTOR$.png"),
            Text(entry.text), {}, nullptr, id);
    if (entry.key >= 0) SetFunctionKey(entry.key, Text(entry.text), this);
  }
}

void OffsetSelectionMenuDlgC::OnF2Pressed() { Choose(0); }
void OffsetSelectionMenuDlgC::OnF3Pressed() { Choose(1); }
void OffsetSelectionMenuDlgC::OnF4Pressed() { Choose(2); }
void OffsetSelectionMenuDlgC::OnF5Pressed() { Choose(6); }
void OffsetSelectionMenuDlgC::OnF6Pressed() { Choose(7); }

void OffsetSelectionMenuDlgC::OnItemSelected(int id) {
  const EntryT& entry = ENTRIES[id];
  const auto kind = entry.kind;
  if (kind == OFF_Length) GUI::ShowInfo(Text(I_DZH_LENGTH_OFF_ACTIVATED));
  if (kind == OFF_Left) GUI::ShowInfo(Text(I_DZH_LEFT_OFF_ACTIVATED));
  if (kind == OFF_Right) GUI::ShowInfo(Text(I_DZH_RIGTH_OFF_ACTIVATED));
  m_model->SetMeasMethod({entry.mode == MM_None ? m_model->GetMeasMethod().GetMode() : entry.mode, kind});
  QTN_ASSERT(Close(GUI::EC_KEY_CONT));
}

OffsetSelectionControllerC::OffsetSelectionControllerC(PointOffModelC* model) {
  QTN_ASSERT(AddDialog(DID_OffsetMethodMenuSelection, std::make_unique<OffsetSelectionMenuDlgC>(model)));
}
void OffsetSelectionControllerC::OnControllerActivated() {
  SetActiveDialog(DID_OffsetMethodMenuSelection, false);
  ControllerC::OnControllerActivated();
}
}
