#pragma once
#include "gui/ListCtrls.h"
#include "gui/TabbedController.h"
#include "job/Points.h"
#include "map/MapCtrl.h"
#include "quality/VIZ_Tolerances.h"

namespace VIZ {
// A point that is the mean of several measurements, and how far its quality can be trusted.
struct AveragedPointS {
  enum GradeT { G_Good, G_Warning, G_Error, G_Unknown };

  ODM::DbTechnicalPointRefC point;
  StringC id;
  GMP::Point3DC place;              // in the grid; empty: satellites measured it, and the job has none
  double plan = NAN, height = NAN;  // quality in metres; NaN: unknown
  GradeT planGrade = G_Good, heightGrade = G_Good;
  bool IsGood() const { return planGrade == G_Good && heightGrade == G_Good; }
};
// All of the job, by id.
std::vector<AveragedPointS> ReadAveragedPoints(ODM::DbDatabaseC&, const ToleranceModelC&);

// Shows them in a table and on a map. From the table the user edits and deletes them.
class CheckQualityControllerC : public GUI::TabbedControllerC {
 public:
  explicit CheckQualityControllerC(ODM::DbDatabaseC*);
  void OnActiveControllerClosed(int id, int result) override;
  void OnShown() override;
  void OnF3Pressed() override;  // edits the point
  void OnF4Pressed() override;  // deletes it
  void OnSHF5Pressed() override;

 private:
  void AddTable();
  void Load();
  void FillRow(const AveragedPointS&);
  void Draw();
  const AveragedPointS* GetSelected() const;
  void OnTable(int event, int);

  ODM::DbDatabaseC* m_job;
  const Ptr<ToleranceModelC> m_limits;
  std::vector<AveragedPointS> m_points;
  GUI::ListMultiColCtrlC* m_table = nullptr;
  GSV::GeospatialViewCtrlC* m_map = nullptr;
  std::map<uint32_t, int> m_items;  // on the map, by the record of the point
  OBS::ObserverC m_onTable{this, &CheckQualityControllerC::OnTable};
};
}
