#include "config/VIZ_Config.h"

#include "gui/TabbedDialog.h"
#include "measure/Business.h"

namespace VIZ {
ConfigModelC::ConfigModelC() {
  SetApplicationId(VIZ_APP_ID);
  SetArchiveKey(1);
  SetArchiveVersion(4);
  Keep(ClassCode);
  Keep(HiddenPtMethod, HP_Bearing, HP_BackBearing);
  Keep(HiddenPtQuality2D, 0.001, 100);
  Keep(UsesLaserMeter);
  Keep(DistanceOrigin, DO_ControllerFront, DO_PoleBack);
  Keep(IsMeterOnTheLeft);
  Keep(UsesCompass);
  Keep(NationalGrid, NG_RdNap2008, NG_RdNap2018);
  for (StringC* text : {&OwnerName, &OwnerStreet, &OwnerHouseNumber, &OwnerPostcode, &OwnerTown}) Keep(*text);
}

StringC ConfigModelC::GetNationalGridName() const {
  return NationalGrid == NG_RdNap2018 ? L"RDNAPTRANS2018" : L"RDNAPTrans2008";
}

std::unique_ptr<ABL::SettingsPageC> CreateHiddenPtPage(ConfigModelC& config) {
  auto page = std::make_unique<ABL::SettingsPageC>();
  GUI::CtrlC* const method = page->AddChoice(Text(P_VIZ_HIDDENPT_METHOD),
                                             {{HP_Bearing, Text(V_VIZ_BEARING_DIST)},
                                              {HP_TwoDistances, Text(V_VIZ_DOUBLE_DIST)},
                                              {HP_BackBearing, Text(V_VIZ_BACKBEARING_DIST)}},
                                             config.HiddenPtMethod);
  page->Group(method, page->AddLength(Text(P_VIZ_HDDENPT_2DQUALITY), 0.001, 100, config.HiddenPtQuality2D));

  const bool hasMeter = ABL::RangeletHelperC().IsPresent();
  GUI::CheckBoxCtrlC* const meter = page->AddCheck(Text(P_VIZ_USE_INTERNAL_RANGELET), config.UsesLaserMeter);
  GUI::ComboLineCtrlC* const origin = page->AddChoice(HostText(HOST_DistanceFrom),
                                                      {{DO_ControllerFront, HostText(HOST_FrontOfTheController)},
                                                       {DO_ControllerBack, HostText(HOST_BackOfTheController)},
                                                       {DO_PoleFront, HostText(HOST_FrontOfThePole)},
                                                       {DO_PoleBack, HostText(HOST_BackOfThePole)}},
                                                      config.DistanceOrigin);
  GUI::CheckBoxCtrlC* const side = page->AddCheck(Text(P_VIZ_METER_LEFT), config.IsMeterOnTheLeft);
  const auto isUsed = [=] { return hasMeter && meter->IsChecked(); };
  page->ShowWhile(meter, [=] { return hasMeter; });
  page->ShowWhile(origin, isUsed);
  page->ShowWhile(side, [=] { return isUsed() && origin->GetComboBoxInputCtrl()->GetSelectedId() >= DO_PoleFront; });
  page->AddCheck(HostText(HOST_UseTheCompass), config.UsesCompass);
  return page;
}

namespace {
std::unique_ptr<ABL::SettingsPageC> CreateGridPage(ConfigModelC& config) {
  auto page = std::make_unique<ABL::SettingsPageC>();
  page->AddChoice(Text(P_VIZ_NATIONAL_GRID), {{NG_RdNap2008, L"RDNAPTrans2008"}, {NG_RdNap2018, L"RDNAPTRANS2018"}},
                  config.NationalGrid);
  return page;
}

// As many characters as the records of the file have room for.
std::unique_ptr<ABL::SettingsPageC> CreateOwnerPage(ConfigModelC& config) {
  auto page = std::make_unique<ABL::SettingsPageC>();
  page->AddRemark(Text(L_VIZ_OWNER));
  page->AddText(Text(P_VIZ_OWNER_NAME), 59, config.OwnerName);
  page->AddText(Text(P_VIZ_OWNER_STREET), 27, config.OwnerStreet);
  page->AddText(Text(P_VIZ_OWNER_NUMBER), 22, config.OwnerHouseNumber);
  page->AddText(Text(P_VIZ_OWNER_POSTCODE), 9, config.OwnerPostcode);
  page->AddText(Text(P_VIZ_OWNER_TOWN), 59, config.OwnerTown);
  return page;
}
}

SettingsPageControllerC::SettingsPageControllerC(ABL::AppConfigModelC* model, const StringC& title,
                                                 std::unique_ptr<ABL::SettingsPageC> page)
    : AppConfigControllerC(VIZ_APP_ID) {
  if (Open(model, title)) GetTabbedDialog()->AddPage(std::move(page), title);
}

ConfigControllerC::ConfigControllerC(ConfigModelC* config)
    : AppConfigControllerC(VIZ_APP_ID), m_tolerances(new ToleranceModelC) {
  if (!Open(config, Text(T_VIZ_CONFIGURATION))) return;
  m_tolerances->Load();
  GUI::TabbedDialogC& pages = *GetTabbedDialog();
  pages.AddPage(CreateHiddenPtPage(*config), Text(TT_VIZ_HIDDEN_POINT));
  pages.AddPage(CreateTolerancePage(*m_tolerances), Text(TT_VIZ_CFG_CQ_TOLERANCES));
  pages.AddPage(CreateGridPage(*config), HostText(HOST_CoordinateSystem));
  pages.AddPage(CreateOwnerPage(*config), Text(TT_VIZ_OWNER));
}

bool ConfigControllerC::StoreConfigData() { return AppConfigControllerC::StoreConfigData() && m_tolerances->Store(); }
}
