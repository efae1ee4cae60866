#pragma once
#include "base/Std.h"
#include "gui/Controller.h"
#include "gui/Menu.h"
#include "measure/TblMeasurement.h"

namespace ABLEx {
// base of both menus; dialog 1 is a GUI::GraphMenuDialogC, title 8722
class ToolsMenuControllerC : public GUI::ControllerC {
 public:
  explicit ToolsMenuControllerC(int appId);
  // takes the entry out; adds it at the end when offered
  bool RefreshItem(int id, const char* picture, const StringC& text, std::shared_ptr<UTL::CommandI>,
                   bool offered = true);
  // -1: nothing chosen
  int GetAppId() const;
  int GetSelectedId() const;

 protected:
  // base: runs the entry's command, closes with 1, also when the command failed
  virtual void OnMenuItemSelected(int, int itemId);

 private:
  int m_appId;
  GUI::GraphMenuDialogC* m_menu;
  std::map<int, std::shared_ptr<UTL::CommandI>> m_commands;
  OBS::ObserverC m_onChosen{[this](int event, int itemId) { OnMenuItemSelected(event, itemId); }};
};

// running or individual point ids
class CmdTogglePointIdMode : public UTL::CommandI {
 public:
  explicit CmdTogglePointIdMode(ABL::IdGeneratorC* ids) : m_ids(ids) {}

  bool Execute() override;

 private:
  ABL::IdGeneratorC* m_ids;
};
}

namespace TBLEx {
class CmdTwoFaceStore : public UTL::CommandI {
 public:
  explicit CmdTwoFaceStore(TBL::MeasurementC* m) : m_measurement(m) {}

  bool Execute() override;

 private:
  TBL::MeasurementC* m_measurement;
};

class CmdTwoFaceDist : public UTL::CommandI {
 public:
  explicit CmdTwoFaceDist(TBL::MeasurementC* m) : m_measurement(m) {}

  bool Execute() override;

 private:
  TBL::MeasurementC* m_measurement;
};

class CmdResetBacksight : public UTL::CommandI {
 public:
  bool Execute() override;
};

// false: there is no such screen
class CmdCheckPoint : public UTL::CommandI {
 public:
  bool Execute() override;
};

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
class SurveyToolsController : public ABLEx::ToolsMenuControllerC {
 public:
  using ToolsMenuControllerC::ToolsMenuControllerC;
  void RefreshTogglePointIdItem(ABL::IdGeneratorC*);
};
}
