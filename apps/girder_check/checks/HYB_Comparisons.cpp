// The checks that compare columns which have been measured.
#include "checks/HYB_Check.h"

namespace HYB {
namespace {
using M = AppModel;
using PersistenceT = GUIEx::GModelQvbPersistence;

Point At(const Point& plan, double height) { return {plan.x, plan.y, height}; }
bool IsInTolerance(const AppModel& model, int delta, int tolerance) { return IsWithin(model, {delta, tolerance}); }
const char* GetColour(const AppModel& model, int delta, int tolerance) {
  return std::isnan(model.GetNumber(delta))       ? COLOUR_Construction
         : IsInTolerance(model, delta, tolerance) ? COLOUR_In
                                                  : COLOUR_Out;
}

// ---- position at the base

bool ComputePosition(const CheckT& check, AppModel& model) {
  const ColumnPtrT column = model.GetTaskColumn(1);
  const Point measured = column->GetCenter(), design = column->GetCenterDesignPt();
  if (!HasPlan(measured) || !HasPlan(design)) return false;
  model.SetNumber(M::MI_Delta1, design.x - measured.x);
  model.SetNumber(M::MI_Delta2, design.y - measured.y);
  model.SetNumber(M::MI_Easting, design.x);
  model.SetNumber(M::MI_Northing, design.y);
  model.SetNumber(M::MI_Height, design.z);
  model.SetNumber(M::MI_Tolerance1, check.GetToleranceFor(0));
  return true;
}

void DrawPosition(const AppModel& model, GsvCanvas& canvas, bool withResult) {
  if (!withResult) return canvas.ResetNavigation();
  const ColumnPtrT column = model.GetTaskColumn(1);
  const Point measured = column->GetCenter(), design = At(column->GetCenterDesignPt(), measured.z);
  const Point besideNorth{measured.x, design.y, measured.z}, besideEast{design.x, measured.y, measured.z};
  const bool isEastingIn = IsInTolerance(model, M::MI_Delta1, M::MI_Tolerance1);
  const bool isNorthingIn = IsInTolerance(model, M::MI_Delta2, M::MI_Tolerance1);
  canvas.DrawResultLine({measured, besideNorth}, COLOUR_Construction);
  canvas.DrawResultLine({measured, besideEast}, COLOUR_Construction);
  canvas.DrawResultDiff(besideNorth, design, isEastingIn);
  canvas.DrawResultDiff(besideEast, design, isNorthingIn);
  canvas.DrawResultColumn(*column, isEastingIn && isNorthingIn ? COLOUR_In : COLOUR_Out);
  canvas.ShowNavigation({.easting = model.GetNumber(M::MI_Delta1),
                         .northing = model.GetNumber(M::MI_Delta2),
                         .measuredHeight = measured.z},
                        model.GetNumber(M::MI_Tolerance1), GMP::NaN());
}

void AddPositionValues(const AppModel& model, PersistenceT& record) {
  const ColumnPtrT column = model.GetTaskColumn(1);
  if (column->CenterDesign.IsValid()) record.AddValue("DesignName", column->CenterDesign->GetPointId());
  record.AddValue("ColumnId", column->CenterMeasured);
}

// ---- spacing and length. A building that lies diagonally to the grid shows its length only from A to B

bool ComputeDistances(const CheckT& check, AppModel& model) {
  const ColumnPtrT a = model.GetTaskColumn(1), b = model.GetTaskColumn(2);
  const Point from = a->GetCenter(), to = b->GetCenter();
  if (!HasPlan(from) || !HasPlan(to)) return false;
  const Point designFrom = a->GetCenterDesignPt(), designTo = b->GetCenterDesignPt();
  const bool hasDesign = HasPlan(designFrom) && HasPlan(designTo);
  const auto judge = [&](int delta, int tolerance, double measured, double design) {
    model.SetNumber(delta, hasDesign ? design - measured : GMP::NaN());
    model.SetNumber(tolerance, check.GetToleranceFor(hasDesign ? design : measured));
  };
  const double easting = std::abs(to.x - from.x), northing = std::abs(to.y - from.y);
  model.SetNumber(M::MI_Easting, easting);
  model.SetNumber(M::MI_Northing, northing);
  judge(M::MI_Delta1, M::MI_Tolerance1, easting, std::abs(designTo.x - designFrom.x));
  judge(M::MI_Delta2, M::MI_Tolerance2, northing, std::abs(designTo.y - designFrom.y));
  judge(M::MI_Delta3, M::MI_Tolerance3, from.Distance2DTo(to), designFrom.Distance2DTo(designTo));
  return true;
}

void DrawDistances(const AppModel& model, GsvCanvas& canvas, bool withResult) {
  if (!withResult) return;
  const Point from = model.GetTaskColumn(1)->GetCenter(), to = model.GetTaskColumn(2)->GetCenter();
  const Point corner{from.x, to.y, from.z}, levelTo = At(to, from.z);
  canvas.DrawResultLine({levelTo, to}, COLOUR_Construction);
  canvas.DrawResultDistance(from, corner, GetColour(model, M::MI_Delta2, M::MI_Tolerance2));
  canvas.DrawResultDistance(levelTo, corner, GetColour(model, M::MI_Delta1, M::MI_Tolerance1));
  canvas.DrawResultDistance(from, levelTo, GetColour(model, M::MI_Delta3, M::MI_Tolerance3));
}

void AddDistanceValues(const AppModel& model, PersistenceT& record) {
  const ColumnPtrT a = model.GetTaskColumn(1), b = model.GetTaskColumn(2);
  if (a->CenterDesign.IsValid()) record.AddValue("DesignName1", a->CenterDesign->GetPointId());
  if (b->CenterDesign.IsValid()) record.AddValue("DesignName2", b->CenterDesign->GetPointId());
  AddPoint(model, record, "ColumnId1", *a);
  AddPoint(model, record, "ColumnId2", *b);
}

// Functional tolerances of EN 1090-2.
double GetSpacingTolerance(double spacing) { return spacing <= 5 ? 0.01 : 0.0002 * (spacing + 45); }
double GetLengthTolerance(double length) {
  return length <= 30 ? 0.02 : length < 250 ? 0.00025 * (length + 50) : 0.0001 * (length + 500);
}

CheckT MakeDistanceCheck(TaskT task, TextTokenT title, TextTokenT description, const wchar_t* record,
                         double (*tolerance)(double)) {
  return {.Task = task,
          .How = HOW_Compare,
          .Title = T_HYB_CHOOSE_COLUMN,
          .Help = H_HYB_CHOOSE_OR_MEAS_COLUMNS,
          .ResultTitle = title,
          .Description = description,
          .Columns = {{P_HYB_SELECT_COLUMN_1, I_HYB_SELECT_COLUMN_1}, {P_HYB_SELECT_COLUMN_2, I_HYB_SELECT_COLUMN_2}},
          .Source = SRC_Measured,
          .SelectionMode = task == CM_ColumnSpacing ? 1 : 2,
          .Record = record,
          .Fields = {{M::MI_Easting, "MeasSpacingE"},
                     {M::MI_Northing, "MeasSpacingN"},
                     {M::MI_Delta1, "DeltaSpacingE"},
                     {M::MI_Delta2, "DeltaSpacingN"},
                     {M::MI_Tolerance1, "ToleranceE"},
                     {M::MI_Tolerance2, "ToleranceN"}},
          .Layout = {{M::MI_ColumnName1, P_HYB_RES_COL_1},
                     {M::MI_ColumnName2, P_HYB_RES_COL_2},
                     {},
                     {M::MI_Delta3, P_HYB_RES_DELTA_LENGTH},
                     {M::MI_Tolerance3, P_HYB_RES_TOL_LENGTH},
                     {},
                     {M::MI_Delta1, P_HYB_RES_DELTA_SPACING_E},
                     {M::MI_Delta2, P_HYB_RES_DELTA_SPACING_N},
                     {},
                     {M::MI_Easting, P_HYB_RES_SPACING_E},
                     {M::MI_Northing, P_HYB_RES_SPACING_N},
                     {},
                     {M::MI_Tolerance1, P_HYB_RES_TOL_E},
                     {M::MI_Tolerance2, P_HYB_RES_TOL_N}},
          .Verdicts = {{M::MI_Delta1, M::MI_Tolerance1},
                       {M::MI_Delta2, M::MI_Tolerance2},
                       {M::MI_Delta3, M::MI_Tolerance3}},
          .Warning = M_HYB_WRN_TOLERANCE_EXCEED_DELTAE_DELTAN,
          .WarningDetails = {M_HYB_WRN_TOLERANCE_DELTAE_DELTAN, M_HYB_WRN_TOLERANCE_LENGTH},
          .GetToleranceFor = tolerance,
          .Compute = ComputeDistances,
          .Draw = DrawDistances,
          .AddValues = AddDistanceValues};
}

// ---- alignment with two other columns

bool ComputeAlignment(const CheckT& check, AppModel& model) {
  const Line line{model.GetTaskColumn(1)->GetCenter(), model.GetTaskColumn(2)->GetCenter()};
  const Point column = model.GetTaskColumn(3)->GetCenter();
  if (!HasPlan(line.from) || !HasPlan(line.to) || !HasPlan(column)) return false;
  model.SetNumber(M::MI_Delta1, column.Distance2DTo(line.Project2D(column)));
  model.SetNumber(M::MI_Tolerance1, check.GetToleranceFor(0));
  return true;
}

void DrawAlignment(const AppModel& model, GsvCanvas& canvas, bool withResult) {
  const Point a = model.GetTaskColumn(1)->GetCenter(), b = model.GetTaskColumn(2)->GetCenter();
  const Point c = model.GetTaskColumn(3)->GetCenter();
  if (!HasPlan(a) || !HasPlan(b)) return;
  const double height = !std::isnan(c.z) ? c.z : !std::isnan(a.z) ? a.z : !std::isnan(b.z) ? b.z : 0;
  const Line line{At(a, height), At(b, height)};
  canvas.DrawResultLine(Extend(line, line.from.Distance2DTo(line.to) / 5), COLOUR_Reference);
  canvas.DrawResultLine({line.from, a}, COLOUR_Construction);
  canvas.DrawResultLine({line.to, b}, COLOUR_Construction);
  if (withResult)
    canvas.DrawResultDiff(At(c, height), At(line.Project2D(c), height),
                          IsInTolerance(model, M::MI_Delta1, M::MI_Tolerance1));
}

void AddAlignmentValues(const AppModel& model, PersistenceT& record) {
  AddPlace(record, "AlignPtA", model.GetTaskColumn(1)->GetCenter());
  AddPlace(record, "AlignPtB", model.GetTaskColumn(2)->GetCenter());
  AddPlace(record, "Pt", model.GetTaskColumn(3)->GetCenter(), false);
}

// ---- inclination: the tolerance is a part of the height

bool ComputeInclination(const CheckT& check, AppModel& model) {
  const Point base = model.GetTaskColumn(1)->GetCenter(), top = model.GetTaskColumn(2)->GetCenter();
  const double height = top.z - base.z;
  if (!HasPlan(base) || !HasPlan(top) || std::isnan(height)) return false;
  model.SetNumber(M::MI_Delta1, top.x - base.x);
  model.SetNumber(M::MI_Delta2, top.y - base.y);
  model.SetNumber(M::MI_Delta3, height);
  model.SetNumber(M::MI_Tolerance1, check.GetToleranceFor(height));
  return true;
}

void DrawInclination(const AppModel& model, GsvCanvas& canvas, bool withResult) {
  if (!withResult) return canvas.ResetNavigation();
  const Point base = model.GetTaskColumn(1)->GetCenter(), top = model.GetTaskColumn(2)->GetCenter();
  const Point besideNorth{top.x, base.y, top.z}, besideEast{base.x, top.y, top.z}, upright = At(base, top.z);
  canvas.DrawResultLine({top, besideNorth}, COLOUR_Construction);
  canvas.DrawResultLine({top, besideEast}, COLOUR_Construction);
  canvas.DrawResultLine({base, top}, COLOUR_Construction);
  canvas.DrawResultDiff(upright, besideNorth, IsInTolerance(model, M::MI_Delta1, M::MI_Tolerance1));
  canvas.DrawResultDiff(upright, besideEast, IsInTolerance(model, M::MI_Delta2, M::MI_Tolerance1));
  canvas.ShowNavigation({.easting = -model.GetNumber(M::MI_Delta1),  // where the top has to go
                         .northing = -model.GetNumber(M::MI_Delta2),
                         .measuredHeight = model.GetNumber(M::MI_Delta3)},
                        model.GetNumber(M::MI_Tolerance1), GMP::NaN());
}

void AddInclinationValues(const AppModel& model, PersistenceT& record) {
  AddPoint(model, record, "Base", *model.GetTaskColumn(1));
  AddPoint(model, record, "Top", *model.GetTaskColumn(2));
}

double GetColumnTolerance(double height) { return std::abs(height) / 300; }
double GetPortalTolerance(double height) { return std::abs(height) / 150; }

CheckT MakeInclinationCheck(TaskT task, TextTokenT description, const wchar_t* record, double (*tolerance)(double)) {
  return {.Task = task,
          .How = HOW_Compare,
          .Title = T_HYB_CHOOSE_COLUMN,
          .Help = H_HYB_CHOOSE_OR_MEAS_POINTS,
          .ResultTitle = T_HYB_COLUMN_INCLINATION,
          .Description = description,
          .Columns = {{P_HYB_PT_BASE, I_HYB_SELECT_COLUMN}, {P_HYB_PT_TOP, I_HYB_SELECT_COLUMN}},
          .Source = SRC_Single,
          .Record = record,
          .Fields = {{M::MI_Delta1, "DeltaE"},
                     {M::MI_Delta2, "DeltaN"},
                     {M::MI_Delta3, "ColumnHeight"},
                     {M::MI_Tolerance1, "Tolerance"}},
          .Layout = {{M::MI_ColumnName1, P_HYB_PT_BASE},
                     {M::MI_ColumnName2, P_HYB_PT_TOP},
                     {},
                     {M::MI_Delta1, P_HYB_RES_INCLI_E},
                     {M::MI_Delta2, P_HYB_RES_INCLI_N},
                     {},
                     {M::MI_Delta3, P_HYB_RES_COL_HEIGHT},
                     {},
                     {M::MI_Tolerance1, P_HYB_RES_TOL}},
          .Verdicts = {{M::MI_Delta1, M::MI_Tolerance1}, {M::MI_Delta2, M::MI_Tolerance1}},
          .Warning = M_HYB_WRN_TOLERANCE_EXCEED_INCLE_INCLN,
          .WarningDetails = {M_HYB_WRN_TOLERANCE_INCLE_INCLN},
          .GetToleranceFor = tolerance,
          .Compute = ComputeInclination,
          .Draw = DrawInclination,
          .AddValues = AddInclinationValues};
}
}

std::vector<CheckT> RowsC::MakeComparisons() {
  return {{.Task = CM_ColumnPositionAtBase,
           .How = HOW_Compare,
           .Title = T_HYB_CHOOSE_COLUMN,
           .Help = H_HYB_CHOOSE_OR_MEAS_COLUMNS,
           .ResultTitle = T_HYB_POSITION_COLUMN_AT_BASE_RES,
           .Description = H_HYB_POSITION_COLUMN_AT_BASE_RES,
           .Columns = {{P_HYB_SELECT_COLUMN, I_HYB_SELECT_COLUMN}},
           .Source = SRC_Measured,
           .Record = L"GirderChkColPositionAtBase",
           .Fields = {{M::MI_Easting, "DesignE"},
                      {M::MI_Northing, "DesignN"},
                      {M::MI_Height, "DesignH"},
                      {M::MI_Delta1, "DeltaE"},
                      {M::MI_Delta2, "DeltaN"},
                      {M::MI_Tolerance1, "Tolerance"}},
           .Layout = {{M::MI_ColumnName1, P_HYB_RES_COL},
                      {},
                      {M::MI_Delta1, P_HYB_RES_DELTA_E},
                      {M::MI_Delta2, P_HYB_RES_DELTA_N},
                      {},
                      {M::MI_Tolerance1, P_HYB_RES_TOL},
                      {},
                      {M::MI_Easting, P_HYB_RES_EASTING},
                      {M::MI_Northing, P_HYB_RES_NORTHING},
                      {M::MI_Height, P_HYB_RES_HEIGHT}},
           .Verdicts = {{M::MI_Delta1, M::MI_Tolerance1}, {M::MI_Delta2, M::MI_Tolerance1}},
           .Warning = M_HYB_WRN_TOLERANCE_EXCEED_DELTAE_DELTAN,
           .WarningDetails = {M_HYB_WRN_TOLERANCE_DELTAE_DELTAN},
           .GetToleranceFor = GetTenMillimetres,
           .Compute = ComputePosition,
           .Draw = DrawPosition,
           .AddValues = AddPositionValues},
          MakeDistanceCheck(CM_ColumnSpacing, T_HYB_COLUMN_SPACING_RES, H_HYB_COLUMN_SPACING_RES,
                            L"GirderChkColSpacing", GetSpacingTolerance),
          MakeDistanceCheck(CM_BuildingLength, T_HYB_BUILDING_LENGTH_RES, H_HYB_BUILDING_LENGTH_RES,
                            L"GirderChkOverallLength", GetLengthTolerance),
          {.Task = CM_ColumnAlignmentGenerally,
           .How = HOW_Compare,
           .Title = T_HYB_CHOOSE_COLUMN,
           .Help = H_HYB_CHOOSE_OR_MEAS_COLUMNS,
           .ResultTitle = T_HYB_COLUMN_ALIGNENT_RES,
           .Description = H_HYB_COL_ALG_GENERALLY,
           .Columns = {{P_HYB_SELECT_COLUMN_1, I_HYB_SELECT_COLUMN_1},
                       {P_HYB_SELECT_COLUMN_2, I_HYB_SELECT_COLUMN_2},
                       {P_HYB_SELECT_COLUMN, I_HYB_SELECT_COLUMN}},
           .Source = SRC_DesignAndMeasured,
           .SelectionMode = 2,
           .Record = L"GirderChkColAlignGenerally",
           .Fields = {{M::MI_Delta1, "Offset"},
                      {M::MI_Tolerance1, "Tolerance"},
                      {M::MI_ColumnName1, "ColumnNameA", 0},
                      {M::MI_ColumnName2, "ColumnNameB", 0},
                      {M::MI_ColumnName3, "ColumnName", 0}},
           .Layout = {{M::MI_ColumnName1, P_HYB_RES_COL_LN_A},
                      {M::MI_ColumnName2, P_HYB_RES_COL_LN_B},
                      {M::MI_ColumnName3, P_HYB_RES_COL},
                      {},
                      {M::MI_Delta1, P_HYB_RES_DELTA_OFFSET},
                      {},
                      {M::MI_Tolerance1, P_HYB_RES_TOL}},
           .Verdicts = {{M::MI_Delta1, M::MI_Tolerance1}},
           .Warning = M_HYB_WRN_TOLERANCE_EXCEED_POSITION,
           .WarningDetails = {M_HYB_WRN_TOLERANCE_OFFSET},
           .GetToleranceFor = GetTenMillimetres,
           .Compute = ComputeAlignment,
           .Draw = DrawAlignment,
           .AddValues = AddAlignmentValues},
          MakeInclinationCheck(CM_ColumnInclinationGenerallyE, H_HYB_COL_INCLINATION_STOREY_GEN_E,
                               L"GirderChkColInclGenE", GetColumnTolerance),
          MakeInclinationCheck(CM_ColumnInclinationPortalFrame, H_HYB_COL_INCLINATION_STOREY_PORTAL_FRAME,
                               L"GirderChkColInclPortalFrame", GetPortalTolerance)};
}
}
