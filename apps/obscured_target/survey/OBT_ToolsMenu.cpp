#include "survey/OBT_ToolsMenu.h"

#include "OBT_Texts.h"
#include "gui/Menu.h"

namespace OBT {
namespace {
constexpr int DLG_Tools = 1;
}

ToolsMenuControllerC::ToolsMenuControllerC(OBTModelC* model) : m_selection(this, &ToolsMenuControllerC::OnSelected) {
  QTN_ASSERT(SetModel(model));
  auto menu = std::make_unique<GUI::GraphMenuDialogC>();
  menu->SetTitle(HostText(HOST_Tools));
  const auto add = [&](int id, unsigned text, const StringC& picture) {
    const auto url = [&](const wchar_t* end) {
      return GUI::GetAppResourceUrl(OBT_APP_ID, L"ToolsMenu/" + picture + end);
    };
    menu->AddItem(url(L"_$SCALEFACTOR$.png"), url(L"Focus_$SCALEFACTOR$.png"), HostText(text), {}, nullptr, id);
  };
  TPI::InstrumentSetupC setup;
  if (setup.Get() && !setup.GetBacksightId().IsEmpty())
    add(TOOL_ResetBacksight, HOST_ResetBacksight, L"ResetBacksightPoint");
  add(TOOL_PointIdMode,
      model->GetPointIdMode() == ABL::PointIdModelC::PI_Individual ? HOST_RunningPointId : HOST_IndividualPointId,
      L"IndividualPointIdRun");
  m_selection.Attach(menu->GetSubject());
  QTN_ASSERT(AddDialog(DLG_Tools, std::move(menu), true));
  SetFunctionKey(GUI::SHFK1, HostText(NO_TEXT), nullptr, false);
}

void ToolsMenuControllerC::OnSelected(int event, int id) {
  if (event != GUI::CE_MenuChosen) return;
  m_chosen = id;
  Close(GUI::EC_KEY_CONT);
}
}
