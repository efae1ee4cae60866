#pragma once
#include "gui/TabbedController.h"
#include "lists/HVR_LineList.h"

namespace HVR {
struct PointRowDataC : RowC {
  ODM::DbPointResultRefC sight;  // of a station: its backsight
  bool isStation = false;
};

// The sights of the model's line as they were stored; each backsight is followed by its station.
class PointListIteratorC : public GTK::RowDataListIteratorC {
 public:
  explicit PointListIteratorC(ModelC&);
  bool IsLastStationSelected() const;

 protected:
  void Fill() override;
  StringC GetRowStr(const GTK::RowDataC&) const override;
  StringC GetRowUniqueStr(const GTK::RowDataC&) const override;

 private:
  ModelC& m_model;
};

// What was measured on the model's line. The last station can be deleted, and lines written to a file.
class DataControllerC : public GUI::TabbedControllerC {
 public:
  DataControllerC(ModelC&, LineListIteratorC&);
  void OnInitController() override;
  void OnShown() override { Refresh(); }
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF4Pressed() override;
  void OnSHF4Pressed() override;

 private:
  void Refresh();
  ModelC& m_model;
  LineListIteratorC& m_lines;
  PointListIteratorC m_points;
  TableC* m_table = nullptr;
};
}
