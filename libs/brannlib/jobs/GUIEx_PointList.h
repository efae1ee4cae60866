#pragma once
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "map/MapCtrl.h"
#include "screens/DataManagement.h"

namespace GUIEx {
// Points of a job with ticks, which are kept by record id.
class PointListIterator : public ABL::PointListIteratorC {
 public:
  using PointListIteratorC::PointListIteratorC;
};

// The points of a job with ticks. F2 makes one, F3 measures one, SHIFT+F5 ticks all or none.
class PointListController : public GUI::TabbedControllerC {
 public:
  PointListController(ODM::DbDatabaseC*, const ABL::DMSettingsC&);  // null: the measuring job
  ~PointListController() override;
  PointListIterator* GetIterator() const;
  std::unique_ptr<PointListIterator> CreateCheckedIterator() const;  // over the ticked points only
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

// For a line that chooses a point and whose rows are no ABL::PointListIteratorC.
class TechnicalPointRefCtrlI {
 public:
  virtual ~TechnicalPointRefCtrlI();
  virtual ODM::DbTechnicalPointRefC GetTechPointRef() const = 0;
  virtual ODM::DbDatabaseC* GetDatabase() const = 0;
  virtual StringC GetUniqueStrOf(const GSV::ItemT&) const = 0;
};

// Binds lines that choose a point, line or area to a map: they follow taps there, and it shows what they hold.
class GsvDataManagementBinding {
 public:
  // prompt: shown when the next tap is for this line
  void AddCtrl(GUI::ComboLineCtrlC*, const StringC& prompt);
  void AttachGsv(GSV::GeospatialViewCtrlC*);
  // 1: without a focus the first active line takes the tap. 2: behind the last line the first one takes the next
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
