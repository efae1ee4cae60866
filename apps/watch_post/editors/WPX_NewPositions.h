#pragma once
#include "app/Jobs.h"
#include "brannlib/jobs/GUIEx_PointList.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "brannlib/pages/GUIEx_Menus.h"
#include "brannlib/pickers/GUIEx_FileCombo.h"
#include "sets/WPX_PositionSetModel.h"

namespace WPX {
// Points of a job to tick. Points that no prism can have are refused.
class PointManagementController : public GUIEx::PointListController {
 public:
  PointManagementController(ODM::DbDatabaseC*, const ABL::DMSettingsC&);
  void OnF1Pressed() override;
};

// No prism can stand there. Each automatic setup leaves another point at that place.
bool IsAtStation(const GMPEx::Point&);

// For a prism from elsewhere: where the measuring job has a point of its id, it asks whether that gets the new
// coordinates. True: it keeps its own, and the prism takes these.
bool TakeOwnPoint(GUIEx::OverwriteQuestionC&, Position&);

// Adds prisms to the model's set: points of this job or of another one, or those of a text file. Closes with
// EC_KEY_CONT when there were any.
class PositionNewCtl : public GUI::ControllerC {
 public:
  explicit PositionNewCtl(PositionSetModel*);
  void OnActiveControllerClosed(int id, int result) override;
  void OnSHF1Pressed() override;

 private:
  void OnMenu(int event, int entry);
  void OpenPoints(ODM::DbDatabaseC*);
  void OpenFile();
  void ShowLines(int entry);
  void TakePoints(const PointManagementController&);
  void TakeFile(const class PointTableCtl&);

  const Ptr<PositionSetModel> m_model;
  ABL::JobHelperC m_source;
  GUIEx::RadioButtonMenuDialog* m_menu;
  ABL::JobComboLineC* m_job;
  GUIEx::FileComboLineCtrlC* m_file;
  OBS::ObserverC m_onMenu{this, &PositionNewCtl::OnMenu};
};
}
