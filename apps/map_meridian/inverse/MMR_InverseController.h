#pragma once
#include "MMR_Model.h"
#include "app/JobHelper.h"
#include "gui/TabbedController.h"
#include "inverse/MMR_InverseModel.h"
#include "map/MapCtrl.h"
#include "screens/PointLines.h"

namespace MMR {
class CogoInverseDialogC : public GUI::StandardDialogC {  // two points and what lies between them
 public:
  CogoInverseDialogC(InverseModelC&, ODM::DbDatabaseC* job);
  void OnInitDialog() override;
  void RefreshControls() override;  // points and results
  void UpdateData() override;
  void OnChildFocusGot(int ctrlId) override;
  void ShowResults();
  void SetFocusLine(int id);
  OBS::SubjectC& GetPointsSubject() { return m_pointsSubject; }  // (0, line): the user changed a point
  bool IsFromActive() const { return m_active == ID_From; }      // a point picked in the map goes there
  enum { ID_From = 100, ID_To = 101 };

 private:
  void OnSettings(int, int);
  ABL::PointSelectionCtrlC* GetPointLine(int id) const;

  InverseModelC& m_model;
  ODM::DbDatabaseC* m_job;
  int m_active = ID_From, m_coordinateOrder = -1;
  OBS::SubjectC m_pointsSubject;
  OBS::ObserverC m_lineEvents, m_settings;
};

class CogoInverseControllerC : public GUI::TabbedControllerC {  // F1 stores the inverse in the job
 public:
  explicit CogoInverseControllerC(MmrModelC*);
  ~CogoInverseControllerC() override;
  void OnControllerActivated() override;
  void OnShown() override;
  void OnF1Pressed() override;
  void OnF3Pressed() override;  // From and To change places

 private:
  void ProposePoints();
  void OnPointsChanged();
  void OnMapSelection(int, int type);
  void DrawLine();
  void Refuse(int focus, int message);

  MmrModelC& m_mmrModel;
  Ptr<InverseModelC> m_inverse;
  ABL::JobHelperC m_jobHelper;
  ODM::DbDatabaseC* m_job;
  CogoInverseDialogC* m_page = nullptr;
  GSV::GeospatialViewCtrlC* m_map = nullptr;
  OBS::ObserverC m_pointEvents, m_mapEvents;
};
}
