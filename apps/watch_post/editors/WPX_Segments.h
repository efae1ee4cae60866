#pragma once
#include "gui/StandardDialog.h"
#include "gui/TabbedController.h"
#include "map/WPX_Canvas.h"
#include "sets/WPX_TablePage.h"

namespace WPX {
// Which lengths of a set are watched.
class SegmentSettingsCtl : public GUI::ControllerC {
 public:
  SegmentSettingsCtl(std::shared_ptr<MonitoringSet>, unsigned key);  // key: the host's text for F1
  void OnActiveControllerClosed(int id, int result) override;
  void OnShown() override;
  void OnF1Pressed() override;
  void OnF4Pressed() override;

 private:
  const std::shared_ptr<MonitoringSet> m_set;
  GUI::StandardDialogC* m_page;
};

// The lengths in a table and on a map. Where the user chooses them himself, ticks say which ones count.
class SegmentsEditorCtl : public GUI::TabbedControllerC {
 public:
  SegmentsEditorCtl(const SegmentDefinition&, std::shared_ptr<MonitoringSet>);
  const SegmentDefinition& GetDefinition() const { return m_definition; }
  void OnTabChange(int newPage, int oldPage) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnSHF4Pressed() override;
  void OnSHF5Pressed() override;
  void TakePressed();     // the length that the map's menu was opened on becomes the current one
  bool IsTicked() const;  // the current one
  void Tick(bool);

 private:
  bool IsByHand() const { return m_definition.Creation == SegmentDefinition::SC_Selected; }
  void Step(int by);
  void TickAll(bool);
  void Draw();
  void ShowKeys();
  void OnTapped(int id, int kind);
  SegmentDefinition m_definition;
  const std::shared_ptr<MonitoringSet> m_set;
  TablePage* m_table;
  GSV::GeospatialViewCtrlC* m_map;
  Canvas m_canvas;
  OBS::ObserverC m_onTapped{this, &SegmentsEditorCtl::OnTapped};
};
}
