#include "MMR_MainMenu.h"

#include "MMR_Texts.h"
#include "gui/Menu.h"

namespace MMR {
MainMenuControllerC::MainMenuControllerC(GUI::ModelC* model)
    : m_menuEvents([this](int event, int entry) {
        if (event == GUI::CE_MenuChosen) Close(entry);
      }) {
  QTN_ASSERT(SetModel(model));
  SetTitle(Text(TXT_MainMenu));
  auto menu = std::make_unique<GUI::GraphMenuDialogC>();
  const struct {
    int id;
    StringC text;
    const wchar_t* picture;
  } entries[] = {{MENU_SetupGrid, Text(TXT_SetupKnownPoint), L"SetupGrid"},
                 {MENU_SetupTrueNorth, Text(TXT_SetupTrueNorth), L"SetupTrueN"},
                 {MENU_SetupCompass, Text(TXT_SetupCompass), L"SetupCompass"},
                 {MENU_SetupResection, HostText(HOST_Resection), L"SetupResection"},
                 {MENU_Survey, HostText(HOST_Measure), L"Survey"},
                 {MENU_Inverse, Text(TXT_MenuInverse), L"COGO"},
                 {MENU_Exit, HostText(HOST_Quit), L"Exit"}};
  for (const auto& entry : entries) {
    const auto url = [&](const wchar_t* end) {
      return GUI::GetAppResourceUrl(MMR_APP_ID, StringC(L"GraphMenu/") + entry.picture + end);
    };
    menu->AddItem(url(L"_$SCALEFACTOR$.png"), url(L"Focus_$SCALEFACTOR$.png"), entry.text, {}, nullptr, entry.id);
  }
  m_menuEvents.Attach(menu->GetSubject());
  QTN_ASSERT(AddDialog(1, std::move(menu), true));
}
}
