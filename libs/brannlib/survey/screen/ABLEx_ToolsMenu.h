#pragma once
#include "base/Std.h"
#include "gui/Controller.h"
#include "gui/Menu.h"
#include "measure/TblMeasurement.h"

namespace ABLEx {
// The tools menu of a survey screen: entries with pictures and commands.
class ToolsMenuControllerC : public GUI::ControllerC {
 public:
  explicit ToolsMenuControllerC(int appId);
  // Takes the entry out and, when it is offered, adds it at the end.
  bool RefreshItem(int id, const char* picture, const StringC& text, std::shared_ptr<UTL::CommandI>,
                   bool offered = true);
  int GetAppId() const;
  int GetSelectedId() const;  // -1: nothing was chosen

 protected:
  // Base: runs the entry's command and closes with EC_KEY_CONT, also when the command failed.
  virtual void OnMenuItemSelected(int, int itemId);

 private:
  int m_appId;
  GUI::GraphMenuDialogC* m_menu;
  std::map<int, std::shared_ptr<UTL::CommandI>> m_commands;
  OBS::ObserverC m_onChosen{[this](int event, int itemId) { OnMenuItemSelected(event, itemId); }};
};

// Running or individual point ids.
class CmdTogglePointIdMode : public UTL::CommandI {
 public:
  explicit CmdTogglePointIdMode(ABL::IdGeneratorC* ids) : m_ids(ids) {}

  bool Execute() override;

 private:
  ABL::IdGeneratorC* m_ids;
};
}

namespace TBLEx {
// Measures both faces and stores their mean.
class CmdTwoFaceStore : public UTL::CommandI {
 public:
  explicit CmdTwoFaceStore(TBL::MeasurementC* m) : m_measurement(m) {}

  bool Execute() override;

 private:
  TBL::MeasurementC* m_measurement;
};

// Measures both faces; their mean becomes the current measurement.
class CmdTwoFaceDist : public UTL::CommandI {
 public:
  explicit CmdTwoFaceDist(TBL::MeasurementC* m) : m_measurement(m) {}

  bool Execute() override;

 private:
  TBL::MeasurementC* m_measurement;
};

// Turns the station to the backsight again.
class CmdResetBacksight : public UTL::CommandI {
 public:
  bool Execute() override;
};

// Opens the host's check of the backsight. False: there is no such screen.
class CmdCheckPoint : public UTL::CommandI {
 public:
  bool Execute() override;
};

// The menu for the total station.
class SurveyToolsController : public ABLEx::ToolsMenuControllerC {
 public:
  using ToolsMenuControllerC::ToolsMenuControllerC;
  void RefreshTogglePointIdItem(ABL::IdGeneratorC*);
  void RefreshTwoFaceStoreItem(TBL::MeasurementC*);
  void RefreshTwoFaceDistItem(TBL::MeasurementC*);
  void RefreshResetBacksightPointItem();
  void RefreshCheckBacksightPointItem();
};
}

namespace GBLEx {
// The menu for the receiver.
class SurveyToolsController : public ABLEx::ToolsMenuControllerC {
 public:
  using ToolsMenuControllerC::ToolsMenuControllerC;
  void RefreshTogglePointIdItem(ABL::IdGeneratorC*);
};
}
