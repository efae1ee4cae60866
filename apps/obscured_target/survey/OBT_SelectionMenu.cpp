#include "survey/OBT_SelectionMenu.h"

#include "OBT_Texts.h"
#include "base/Archive.h"

namespace OBT {
namespace {
constexpr unsigned ARCHIVE_KEY = 100, ARCHIVE_VERSION = 1;
constexpr int DLG_MenuSelection = 1;
}

SelectionMenuDlgC::SelectionMenuDlgC(OBTModelC* model)
    : m_model(*model), m_configEvents(this, &SelectionMenuDlgC::OnConfigEvent) {
  m_configEvents.Attach(m_model.GetConfigModel().GetConfigSubject());
}

void SelectionMenuDlgC::OnInitDialog() {
  SetTitle(Text(T_OBT_HIDDEN_POINT_MODE));
  AddEntry(METHOD_Rod);
  AddEntry(METHOD_AuxiliaryRod);
  LoadSelection();
  GraphMenuDialogC::OnInitDialog();
}

void SelectionMenuDlgC::AddEntry(MethodT method) {
  const bool rod = method == METHOD_Rod;
  const auto url = [&](const wchar_t* end) {
    return GUI::GetAppResourceUrl(
        OBT_APP_ID, StringC(rod ? L"SelectionMenu/HiddenPoint" : L"SelectionMenu/HiddenPointAuxRod") + end);
  };
  AddItem(url(L"_$SCALEFACTOR$.png"), url(L"Focus_$SCALEFACTOR$.png"),
          Text(rod ? EPMT_HIDDEN_POINT : EPMT_HIDDEN_POINT_AUX_ROD), {}, nullptr, method);
}

void SelectionMenuDlgC::OnShow() {
  SetSelection(m_model.method);
  GraphMenuDialogC::OnShow();
}

void SelectionMenuDlgC::OnItemSelected(int id) {
  m_model.method = MethodT(id);
  QTN_ASSERT(SaveSelection());
  QTN_ASSERT(Close(GUI::EC_KEY_CONT));
}

void SelectionMenuDlgC::OnConfigEvent(int event, int) {
  if (event != CFG_AuxiliaryRod) return;
  if (m_model.GetConfigModel().useAuxiliaryRod)
    AddEntry(METHOD_AuxiliaryRod);
  else
    RemoveItem(METHOD_AuxiliaryRod);
}

bool SelectionMenuDlgC::LoadSelection() {
  CPI::ConfigSetArchiveC archive(OBT_APP_ID, ARCHIVE_KEY);
  unsigned long version = 0;
  if (!archive.Open() || !archive.GetVersionNumber(&version) || !QTN_ASSERT(version == ARCHIVE_VERSION)) return false;
  int method = 0;
  if (!archive.Read(method) || (method != METHOD_Rod && method != METHOD_AuxiliaryRod)) return false;
  m_model.method = MethodT(method);
  return true;
}

bool SelectionMenuDlgC::SaveSelection() const {
  CPI::ConfigSetArchiveC archive(OBT_APP_ID, ARCHIVE_KEY);
  return archive.SetVersionNumber(ARCHIVE_VERSION) && archive.Write(int(m_model.method)) && archive.Store();
}

SelectionMenuControllerC::SelectionMenuControllerC(OBTModelC* pModel) { QTN_ASSERT(SetModel(pModel)); }

void SelectionMenuControllerC::OnInitController() {
  QTN_ASSERT(AddDialog(DLG_MenuSelection, std::make_unique<SelectionMenuDlgC>(dynamic_cast<OBTModelC*>(GetModel()))));
  ControllerC::OnInitController();
}

void SelectionMenuControllerC::OnControllerActivated() {
  SetActiveDialog(DLG_MenuSelection, false);
  ControllerC::OnControllerActivated();
}
}
