#pragma once
#include "data/KRY_TableDlg.h"
#include "gui/ComboLine.h"
#include "gui/StandardDialog.h"
#include "gui/TabbedController.h"
#include "model/KRY_Model.h"

namespace KRY {
class CoordinatesDlgC : public GUI::StandardDialogC {  // the current point; its id can be changed
 public:
  explicit CoordinatesDlgC(TwoRayFixModelC&);
  void RefreshControls() override;
  bool Rename();  // to the id on the page; false: the user stays and knows why

 private:
  void SetNumber(int line, double value);
  TwoRayFixModelC& m_model;
};

class ObservationsTableDlgC : public TableDlgC {  // what the stations measured to the current point
 public:
  explicit ObservationsTableDlgC(TwoRayFixModelC&);
  void RefreshControls() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnSHF4Pressed() override { SwitchUse(&ObservationDataC::useHz); }
  void OnSHF5Pressed() override { SwitchUse(&ObservationDataC::useVt); }

 private:
  void FillRow(const ObservationDataC&, int rowId);
  const ObservationDataC* GetSelected();
  void SwitchUse(bool ObservationDataC::*angle);

  TwoRayFixModelC& m_model;
};

class EditObservationDlgC : public GUI::StandardDialogC {  // moves an observation to the point that it belongs to
 public:
  EditObservationDlgC(TwoRayFixModelC&, size_t observation);
  void OnF1Pressed() override;

 private:
  TwoRayFixModelC& m_model;
  const StringC m_pointId;
  const size_t m_observation;
  GUI::EditStringCtrlC* m_newId = nullptr;
};

class EditDataManagmentTabbedControllerC : public GUI::TabbedControllerC {  // ends with the point that it shows
 public:
  explicit EditDataManagmentTabbedControllerC(TwoRayFixModelC&);
  void OnActiveDialogClosed(int id, int result) override;
  void OnF1Pressed() override;

 private:
  void OnModelEvent(int event, int);

  TwoRayFixModelC& m_model;
  CoordinatesDlgC* m_coordinates;
  OBS::ObserverC m_modelEvents;
};
}
