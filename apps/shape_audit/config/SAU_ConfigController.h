#pragma once
#include "base/HostTexts.h"
#include "model/SAU_AppConfigModel.h"

namespace SAU {
enum ConfigPageT {
  PG_Map = 1,
  PG_Limits = 2,
  PG_Meshing = 4,
  PG_Colours = 8,
  PG_Report = 16,
  PG_Design = 32,
  PG_Standard = PG_Map | PG_Limits | PG_Meshing | PG_Colours | PG_Design
};

// The settings, as many pages as the moment calls for. What F1 has changed is among the model's changed items until the
// app has applied it.
class AppConfigController : public ABL::AppConfigControllerC {
 public:
  AppConfigController(AppConfigModel*, unsigned pages, const StringC& title = HostText(HOST_Settings));
  void OnF1Pressed() override;
  void OnF6Pressed() override;
  void OnTabChange(int newPage, int oldPage) override;

 private:
  void AddPages(unsigned pages);
  int FindTab(int page) const;  // -1: it has none
  bool CheckLimits();
  void OnKey(GUI::Key);
  AppConfigModel& m_config;
  class ColorScaleTemplatesController* m_colours = nullptr;
  std::vector<int> m_pages;  // ConfigPageT, as the tabs have them
  int m_debugKeys = 0;
};
}
