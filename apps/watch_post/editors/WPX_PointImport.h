#pragma once
#include "gui/Controller.h"
#include "gui/Model.h"
#include "sets/WPX_Sets.h"
#include "sets/WPX_TablePage.h"

namespace WPX {
// Where a text file has its values. Columns are numbered from 1; 0: it has none.
class CfgImportAsciiModel : public GUI::GModelC {
 public:
  enum ItemT {
    MI_HeaderLines = 1,
    MI_Delimiter = 2,
    MI_PositionId = 4,
    MI_Easting,
    MI_Northing,
    MI_Height,
    MI_ReflectorHeight,
    MI_ReflectorName,
    MI_LineNrPerPoint = 11,
    MI_Multispaces,
    MI_Example
  };
  enum DelimiterT { DT_Comma, DT_Space, DT_Tab, DT_Semicolon, DT_LineFeed };

  CfgImportAsciiModel();  // as it was stored
  bool Store();
  void UpdateExample();
  int GetNumber(int item) const;
};

// The page for it.
class CfgImportAsciiCtl : public GUI::GControllerC {
 public:
  CfgImportAsciiCtl();
  void OnUserEvent(int event, int ctrlId) override;
  void OnF1Pressed() override;

 private:
  void ShowLines();
  CfgImportAsciiModel& GetLayout() const { return dynamic_cast<CfgImportAsciiModel&>(*GetModel()); }
  GUI::BaseCtrlC *m_linesPerPoint, *m_joinSpaces;
};

// A prism as the file has it; what it lacks comes from the set.
struct FilePositionT {
  PositionPtr Position;
  bool HasReflector = false, HasHeight = false;
  bool IsIncomplete = false;  // one of them has a column, and nothing usable in it
};

struct PointFileT {
  std::vector<FilePositionT> Positions;
  int Rejected = 0;  // lines without an id or a coordinate
  int CountIncomplete() const;
};

PointFileT ReadPointFile(const StringC& path, const CfgImportAsciiModel& = CfgImportAsciiModel());

// What was read, to tick.
class PointTableCtl : public GUI::ControllerC {
 public:
  PointTableCtl(const StringC& path, const std::vector<FilePositionT>&);
  std::vector<FilePositionT> GetTicked() const;
  void OnF1Pressed() override;
  void OnF3Pressed() override;
  void OnSHF5Pressed() override;

 private:
  void ShowKeys();
  const StringC m_path;
  const std::vector<FilePositionT> m_positions;
  TablePage* m_table;
  OBS::ObserverC m_onTable{[this](int, int) { ShowKeys(); }};
};
}
