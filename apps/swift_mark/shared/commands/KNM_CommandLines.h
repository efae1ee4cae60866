#pragma once
#include "app/JobHelper.h"
#include "commands/KNM_TypedCommand.h"
#include "gui/ComboLine.h"
#include "gui/FunctionKeys.h"

namespace KNM {
// How a form builds a command.
enum TYPE_CommandDefinitionMethodT {
  CDM_TwoPoints,
  CDM_ThreePoints,
  CDM_ArcCentre,
  CDM_ArcRadius,
  CDM_PointAzimuth,
  CDM_Polyline,
  CDM_PointList,
  CDM_SelectionWindow,
  CDM_Command
};
constexpr int CE_COMMAND_DEFINED = 2100;  // on the line's subject: its form replaced the text

// A typed command. It borrows F3 of the page while it has the focus, for its form. Without the focus it shows the
// result.
class CommandParserCtrlC : public GUI::ComboLineCtrlC, public GUI::FunctionKeyI {
 public:
  ~CommandParserCtrlC() override;

  void InitializeCommand(const StringC&);
  StringC GetCommand() const;  // as typed
  CommandKindT GetKind() const;
  void ResetValidity();  // units, points or distance kind changed: it is read anew
  // Reads the command unless that was done since the last edit. silent: the user is not told what is wrong.
  ResultT Validate(bool silent);
  bool IsProcessedAndValid() const;
  double GetComputedValue() const;  // metres, radians, or per cent for a slope
  StringC GetResult() const;        // in words, also while the user edits the command
  virtual TYPE_CommandDefinitionMethodT GetMethod() const = 0;
  const ArgumentsT& GetArguments() const;             // of the last Validate
  const std::vector<FoundPointS>& GetPoints() const;  // that it named

  ODM::DbDatabaseC* GetDatabase() const;
  MAT::DistanceKindT GetDistanceKind() const;

  void OnF3Pressed() override;

 protected:
  CommandParserCtrlC(CommandKindT, const ABL::JobHelperRefC&, GUI::FunctionKeyEventI* page, unsigned maxArguments);
  void SetDistanceKind(MAT::DistanceKindT);
  std::vector<StringC> GetIds(size_t least = 2) const;  // of the first argument

  // Result: what the line shows without the focus; empty: the command.
  virtual bool Process(CommandReaderC&, const ArgumentsT&, double& value, StringC& result) = 0;
  virtual std::unique_ptr<GUI::ControllerC> CreateForm() = 0;

  void OnFocusGot() override;
  void OnFocusLost() override;
  void OnOwnEvent(int event) override;

 private:
  void Show(const StringC&);
  void ShowCommand();
  void ReturnKey();

  ABL::JobHelperRefC m_job;
  GUI::FunctionKeyEventI* m_page;
  std::optional<GUI::FKDef> m_formerKey;
  bool m_hasKey = false;
  unsigned m_maxArguments;
  MAT::DistanceKindT m_distanceKind = MAT::DK_Grid;
  TypedCommandS m_command;
  StringC m_result;
  ArgumentsT m_arguments;
  std::vector<FoundPointS> m_points;
  double m_value = 0;
  bool m_isValid = false;
};

#define KNM_COMMAND(Name)                                                                    \
 public:                                                                                     \
  Name(const ABL::JobHelperRefC&, GUI::FunctionKeyEventI* page);                             \
  TYPE_CommandDefinitionMethodT GetMethod() const override;                                  \
                                                                                             \
 protected:                                                                                  \
  bool Process(CommandReaderC&, const ArgumentsT&, double& value, StringC& result) override; \
  std::unique_ptr<GUI::ControllerC> CreateForm() override

class AzimuthCommandCtrlC : public CommandParserCtrlC {
  KNM_COMMAND(AzimuthCommandCtrlC);
};
class SlopeCommandCtrlC : public CommandParserCtrlC {
  KNM_COMMAND(SlopeCommandCtrlC);
};
class DistanceCommandCtrlC : public CommandParserCtrlC {
  KNM_COMMAND(DistanceCommandCtrlC);

 public:
  void UpdateGroundDistance(bool);
};

class PointRangeCommandCtrlC : public CommandParserCtrlC {
  KNM_COMMAND(PointRangeCommandCtrlC);

 public:
  std::vector<uint32_t> GetPointUniqueIds() const;    // in the order typed
  const std::vector<StringC>& GetMissingIds() const;  // that were typed and that no point has

 private:
  std::vector<uint32_t> m_ids;
  std::vector<StringC> m_missing;
};

// What lines and arcs have in common: the reference that they make.
class ReferenceCommandCtrlC : public CommandParserCtrlC {
 public:
  Ptr<GMP::GeometryC> GetGeometry() const { return m_line.geometry; }
  double GetLength() const { return m_line.length; }
  StringC GetStartPointId() const { return m_line.startId; }
  StringC GetEndPointId() const { return m_line.endId; }
  const ReferenceLineS& GetReference() const { return m_line; }

 protected:
  using CommandParserCtrlC::CommandParserCtrlC;
  ReferenceLineS m_line;
};

class LineCommandCtrlC : public ReferenceCommandCtrlC {
  KNM_COMMAND(LineCommandCtrlC);

 public:
  bool IsInfiniteLine() const { return m_line.isInfinite; }
};
class ArcCommandCtrlC : public ReferenceCommandCtrlC {
  KNM_COMMAND(ArcCommandCtrlC);

 public:
  bool IsClockwise() const { return m_line.isClockwise; }
  StringC GetMidPointId() const { return m_line.midId; }
};
#undef KNM_COMMAND
}
