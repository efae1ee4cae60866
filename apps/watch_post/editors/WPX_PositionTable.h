#pragma once
#include "editors/WPX_MeasConfigPage.h"
#include "gui/TabbedController.h"
#include "sets/WPX_PositionSetModel.h"
#include "sets/WPX_ReflectorNames.h"
#include "sets/WPX_TablePage.h"

namespace WPX {
// The prisms of a set: adds, changes and removes them. What it does is in the model's set at once.
class PositionTableCtl : public GUI::ControllerC {
 public:
  // key: the host's text for F1, which closes with EC_KEY_CONT when confirm says yes.
  PositionTableCtl(PositionSetModel*, const StringC& title, unsigned key, std::function<bool()> confirm);
  void OnActiveControllerClosed(int id, int result) override;
  void OnShown() override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnSHF4Pressed() override;

 private:
  void Refresh();
  TablePage::RowT MakeRow(const Position&) const;
  PositionCollection& GetPositions() const { return m_model->GetSet()->Positions; }
  const Ptr<PositionSetModel> m_model;
  const std::function<bool()> m_confirm;
  const ReflectorNames m_reflectors;
  TablePage* m_table;
  OBS::ObserverC m_onRow{[this](int event, int) {
    if (event == GUI::CE_RowConfirmed) OnF3Pressed();
  }};
};

// One prism after the other: F3 and F4 step through the set.
class PositionController : public GUI::TabbedControllerC {
 public:
  PositionController(const std::shared_ptr<PositionSet>&, size_t index);
  size_t GetIndex() const { return m_index; }
  void OnReturned() override;
  void OnF1Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;

 private:
  bool Take();
  void Show(size_t index);
  const std::shared_ptr<PositionSet> m_set;
  size_t m_index;
  Position m_edited;  // becomes the set's when it is confirmed
  GUI::ComboLineCtrlC* m_height;
  MeasConfigPage* m_measPage;
};
}
