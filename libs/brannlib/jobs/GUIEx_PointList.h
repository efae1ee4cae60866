#pragma once
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "map/MapCtrl.h"
#include "screens/DataManagement.h"

namespace GUIEx {
// keeps the ticks by record id
class PointListIterator : public ABL::PointListIteratorC {
 public:
  using PointListIteratorC::PointListIteratorC;
};

// the job's points with ticks; F2 makes one, F3 measures one, SHIFT+F5 ticks all or none. Null: the measuring
// job
class PointListController : public GUI::TabbedControllerC {
 public:
  PointListController(ODM::DbDatabaseC*, const ABL::DMSettingsC&);
  // the second: the ticked points only
  ~PointListController() override;
  PointListIterator* GetIterator() const;
  std::unique_ptr<PointListIterator> CreateCheckedIterator() const;
  void OnInitController() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnSHF5Pressed() override;

 private:
  void ShowKeys();
  bool IsAnyChecked() const;
  void OnJob(int event, int id);
  void OnList(int event, int);
  Ptr<ODM::DbDatabaseC> m_job;
  ABL::DMSettingsC m_settings;
  std::unique_ptr<PointListIterator> m_points;
  ABL::PointListCtrlC* m_list = nullptr;
  uint32_t m_newPoint = ODM::NULL_ID;
  OBS::ObserverC m_jobObserver{this, &PointListController::OnJob}, m_listObserver{this, &PointListController::OnList};
};

class TechnicalPointRefCtrlI {
 public:
  virtual ~TechnicalPointRefCtrlI();
  virtual ODM::DbTechnicalPointRefC GetTechPointRef() const = 0;
  virtual ODM::DbDatabaseC* GetDatabase() const = 0;
  // for the rows of a point line that are no ABL::PointListIteratorC
  virtual StringC GetUniqueStrOf(const GSV::ItemT&) const = 0;
};

// lines that choose a point, line or area follow taps in the map, and it shows what they hold. Option 1:
// without a focus the first active line takes the tap
class GsvDataManagementBinding {
 public:
  void AddCtrl(GUI::ComboLineCtrlC*, const StringC& prompt);
  void AttachGsv(GSV::GeospatialViewCtrlC*);
  void SetOption(int);

 private:
  struct EntryT {
    GUI::ComboLineCtrlC* ctrl;
    StringC prompt;
  };

  void OnGsvEvent(int id, int kind);
  void OnCtrlEvent(int event, int);
  void Refresh();
  EntryT* GetTarget();
  void FocusNext(const EntryT&);
  std::vector<EntryT> m_ctrls;
  GSV::GeospatialViewCtrlC* m_gsv = nullptr;
  unsigned m_flags = 0;
  OBS::ObserverC m_selection{this, &GsvDataManagementBinding::OnGsvEvent}, m_shown{[this](int, int) { Refresh(); }},
      m_changed{this, &GsvDataManagementBinding::OnCtrlEvent};
};
}
