// The checks that measure points: the measured one stands in MI_Easting to MI_Height.
#include "brannlib/run/UTLEx_ThisApp.h"
#include "checks/HYB_Check.h"
#include "geometry/Line.h"
#include "job/Features.h"

namespace HYB {
namespace {
using M = AppModel;
using PersistenceT = GUIEx::GModelQvbPersistence;

Point GetMeasured(const AppModel& model) {
  return {model.GetNumber(M::MI_Easting), model.GetNumber(M::MI_Northing), model.GetNumber(M::MI_Height)};
}
Point GetFoot(const AppModel& model) {
  return {model.GetNumber(M::MI_FootEasting), model.GetNumber(M::MI_FootNorthing), model.GetNumber(M::MI_FootHeight)};
}
void SetFoot(AppModel& model, const Point& foot) {
  model.SetNumber(M::MI_FootEasting, foot.x);
  model.SetNumber(M::MI_FootNorthing, foot.y);
  model.SetNumber(M::MI_FootHeight, foot.z);
}
ODM::DbFeatureRefC FindDesignFeature(const AppModel& model) {
  const ODM::FeatureNoteS chosen(model.GetText(M::MI_DesignLine));
  if (chosen.name.IsEmpty() || !model.GetDataJob()) return {};
  return chosen.FindIn(*model.GetDataJob(), FindCheck(model.GetTask())->FeatureKinds);
}
// The curve that is chosen in the design; null: none, or it is gone.
Ptr<GMP::GeometryBaseC> ReadDesignGeometry(const AppModel& model) {
  const auto feature = FindDesignFeature(model);
  return feature.IsValid() ? feature->GetGeometry() : Ptr<GMP::GeometryBaseC>();
}

// ---- level at the base

bool ComputeLevel(const CheckT& check, AppModel& model) {
  const ColumnPtrT column = model.GetTaskColumn(1);
  if (column->IsEmpty()) return false;
  if (model.IsItemEmpty(M::MI_DesignHeight)) model.SetNumber(M::MI_DesignHeight, column->GetCenterDesignPt().z);
  const double plate = model.GetNumber(M::MI_Delta2);
  const double difference =
      model.GetNumber(M::MI_Height) + (std::isnan(plate) ? 0 : plate) - model.GetNumber(M::MI_DesignHeight);
  if (std::isnan(difference)) return false;
  model.SetNumber(M::MI_Delta1, difference);
  model.SetNumber(M::MI_Tolerance1, check.GetToleranceFor(0));
  return true;
}

void DrawLevel(const AppModel& model, GsvCanvas& canvas, bool withResult) {
  const Point measured = GetMeasured(model), design = model.GetTaskColumn(1)->GetCenterDesignPt();
  const double tolerance = model.GetNumber(M::MI_Tolerance1);
  canvas.ShowNavigation({.height = -model.GetNumber(M::MI_Delta1), .measuredHeight = measured.z}, GMP::NaN(),
                        tolerance);
  if (!withResult) return;
  const Point level{measured.x, measured.y, model.GetNumber(M::MI_DesignHeight)};
  canvas.DrawResultDiff(measured, level, IsWithin(model, {M::MI_Delta1, M::MI_Tolerance1}));
  if (HasPlan(design)) canvas.DrawResultLine({design, level}, COLOUR_Construction);
}

// ---- alignment along the perimeter

// The way along a design line where a foot lies, and the segment that it lies on.
Ptr<GMP::SegmentC> FindSegment(const GMP::CurveC& curve, double along) {
  const auto* line = dynamic_cast<const GMP::PolycurveC*>(&curve);
  Ptr<GMP::SegmentC> segment;
  for (int i = 0; line && i < line->GetSegmentCount(); ++i) {
    line->GetSegment(i, segment);
    if (along <= segment->GetLength()) break;
    along -= segment->GetLength();
  }
  return segment;
}

// In plan: neither the height of the point nor those of the columns change offset and distance.
bool ComputePerimeter(const CheckT& check, AppModel& model) {
  const Point measured = GetMeasured(model);
  if (!HasPlan(measured)) return false;
  double along = 0, offset = 0;
  Point foot;
  if (model.IsDesignLineUsed()) {
    const auto geometry = ReadDesignGeometry(model);
    const auto* curve = dynamic_cast<const GMP::CurveC*>(geometry.Get());
    GMP::Point3DC onCurve;
    if (!curve || curve->ProjectPointToCurve(measured.ToGMP(), onCurve, along, offset, GMP::CurveC::eProjAlongCurve,
                                             GMP::CurveC::eExtendBoth) < 0)
      return false;
    foot = ToPoint(onCurve);
    if (const auto segment = FindSegment(*curve, along); segment && segment->GetFromPoint())
      foot.z = segment->GetFromPoint()->GetZ();
  } else {
    const Line line{model.GetTaskColumn(1)->GetCenter(), model.GetTaskColumn(2)->GetCenter()};
    if (!HasPlan(line.from) || !HasPlan(line.to)) return false;
    foot = line.Project2D(measured);
    along = foot.Distance2DTo(line.from);
    offset = foot.Distance2DTo(measured);
    const double dx = line.to.x - line.from.x, dy = line.to.y - line.from.y;
    const double part = ((foot.x - line.from.x) * dx + (foot.y - line.from.y) * dy) / (dx * dx + dy * dy);
    foot.z = line.from.z + (line.to.z - line.from.z) * part;
  }
  SetFoot(model, foot);
  model.SetNumber(M::MI_Delta1, offset);
  model.SetNumber(M::MI_Delta2, along);
  model.SetNumber(M::MI_Tolerance1, check.GetToleranceFor(0));
  return true;
}

void DrawPerimeter(const AppModel& model, GsvCanvas& canvas, bool withResult) {
  if (model.IsDesignLineUsed()) {
    const auto geometry = ReadDesignGeometry(model);
    if (const auto* shape = dynamic_cast<const GMP::GeometryC*>(geometry.Get()))
      canvas.DrawResultGeometry(*shape, model.GetText(M::MI_LineName));
  } else {
    const Line line{model.GetTaskColumn(1)->GetCenter(), model.GetTaskColumn(2)->GetCenter()};
    if (HasPlan(line.from) && HasPlan(line.to))
      canvas.DrawResultLine(Extend(line, line.from.Distance2DTo(line.to) / 5), COLOUR_Reference);
  }
  if (!withResult) return;
  const Point measured = GetMeasured(model), foot = GetFoot(model), beside{foot.x, foot.y, measured.z};
  canvas.DrawResultLine({beside, foot}, COLOUR_Construction);
  canvas.DrawResultDiff(measured, beside, IsWithin(model, {M::MI_Delta1, M::MI_Tolerance1}));
}

void AddPerimeterValues(const AppModel& model, PersistenceT& record) {
  Line line{model.GetTaskColumn(1)->GetCenter(), model.GetTaskColumn(2)->GetCenter()};
  const auto geometry = model.IsDesignLineUsed() ? ReadDesignGeometry(model) : Ptr<GMP::GeometryBaseC>();
  if (const auto* curve = dynamic_cast<const GMP::CurveC*>(geometry.Get()); curve && !curve->IsEmpty()) {
    const auto segment = FindSegment(*curve, model.GetNumber(M::MI_Delta2));
    const GMP::CurveC& part = segment && !segment->IsEmpty() ? *segment : *curve;
    line = {ToPoint(*part.GetFromPoint()), ToPoint(*part.GetToPoint())};
  }
  AddPlace(record, "AlignPtA", line.from);
  AddPlace(record, "AlignPtB", line.to);
}

// ---- distance to a plane

constexpr std::array<const wchar_t*, 3> SIDES{L"a", L"b", L"c"};

ZETA::Vector3T ToVector(const Point& p) { return {p.x, p.y, p.z}; }

// The place on an endless line in space that is nearest to a point.
Point ProjectOnSide(const Point& from, const Point& to, const Point& p) {
  const ZETA::Vector3T way = ToVector(to) - ToVector(from);
  const double t = Dot(way, ToVector(p) - ToVector(from)) / Dot(way, way);
  return {from.x + t * way.x, from.y + t * way.y, from.z + t * way.z};
}

bool ComputePlaneDistance(const CheckT&, AppModel& model) {
  std::array<Point, 3> corners;
  ZETA::Vector3T normal;
  double k = 0;
  const Point measured = GetMeasured(model);
  if (std::isnan(measured.z) || !HasPlan(measured) || !ReadPlane(model, corners) ||
      !ZETA::PlaneThroughPoints(ToVector(corners[0]), ToVector(corners[1]), ToVector(corners[2]), normal, k))
    return false;
  const double distance = Dot(normal, ToVector(measured)) - k;
  const Point foot{measured.x - distance * normal.x, measured.y - distance * normal.y,
                   measured.z - distance * normal.z};
  auto& log = UTLEx::ThisAppC::Log();
  log.Write(LOG::Detail, " Projection  (%.5f;%.5f;%.5f);", foot.x, foot.y, foot.z);
  log.Write(LOG::Detail, " Distance   %.5f", distance);
  SetFoot(model, foot);
  model.SetNumber(M::MI_Delta1, distance);
  for (int i = 0; i < 3; ++i) {
    const double fromSide = foot.Distance3DTo(ProjectOnSide(corners[size_t(i)], corners[size_t(i + 1) % 3], foot));
    log.Write(LOG::Detail, " Distance %s %.5f", SIDES[size_t(i)], fromSide);
    model.SetNumber(M::MI_Delta2 + i, fromSide);
  }
  return true;
}

void DrawPlane(const AppModel& model, GsvCanvas& canvas, bool withResult) {
  std::array<Point, 3> corners;
  if (!ReadPlane(model, corners)) return;
  for (size_t i = 0; i < 3; ++i) canvas.DrawResultLine({corners[i], corners[(i + 1) % 3]}, COLOUR_Reference);
  if (!withResult) return;
  const Point foot = GetFoot(model);
  for (size_t i = 0; i < 3; ++i) {
    const Point onSide = ProjectOnSide(corners[i], corners[(i + 1) % 3], foot);
    canvas.DrawResultLine({foot, onSide}, COLOUR_Construction, SIDES[i]);
    canvas.DrawResultLine({corners[i], onSide}, COLOUR_Construction);
  }
  canvas.DrawResultDiff(GetMeasured(model), foot, true);
}

void AddPlaneValues(const AppModel& model, PersistenceT& record) {
  std::array<Point, 3> corners;
  if (!ReadPlane(model, corners)) return;
  AddPlace(record, "PtA", corners[0]);
  AddPlace(record, "PtB", corners[1]);
  AddPlace(record, "PtC", corners[2]);
}
}

bool ReadPlane(const AppModel& model, std::array<Point, 3>& corners) {
  if (model.IsDesignLineUsed()) {
    const auto geometry = ReadDesignGeometry(model);
    const auto* outline = dynamic_cast<const GMP::PolycurveC*>(geometry.Get());
    if (!outline || outline->IsEmpty()) return false;
    // An area may end before its last side, which closes it.
    const bool endsBefore = FindDesignFeature(model)->IsClosed() && !outline->IsClosed();
    const int sides = outline->GetSegmentCount();
    if (sides + int(endsBefore) != 3) return false;
    Ptr<GMP::SegmentC> side;
    for (int i = 0; i < sides; ++i) {
      if (outline->GetSegment(i, side) < 0 || !side->GetFromPoint()) return false;
      corners[size_t(i)] = ToPoint(*side->GetFromPoint());
    }
    if (endsBefore) corners[2] = ToPoint(*outline->GetToPoint());
  } else {
    for (size_t i = 0; i < 3; ++i) corners[i] = model.GetTaskColumn(i + 1)->GetCenter();
  }
  constexpr double lowest = 0.01;  // of the longest side: a wall may be long and low
  const ZETA::Vector3T a = ToVector(corners[0]), b = ToVector(corners[1]), c = ToVector(corners[2]);
  const double longest = std::max({Length(b - a), Length(c - b), Length(a - c)});
  return Length(Cross(b - a, c - a)) > lowest * longest * longest;  // also false without heights
}

std::vector<CheckT> RowsC::MakeMeasured() {
  return {{.Task = CM_ColumnLevelAtBase,
           .How = HOW_Measure,
           .Title = T_HYB_LEVEL_COLUMN_RES,
           .Help = H_HYB_COLUMN_LEVEL_AT_BASE,
           .ResultTitle = T_HYB_LEVEL_COLUMN_RES,
           .Description = H_HYB_COLUMN_LEVEL_AT_BASE,
           .Columns = {{P_HYB_RES_COL, I_HYB_SELECT_COLUMN}},
           .Source = SRC_Design,
           .Record = L"GirderChkColLevelAtBase",
           .PointRole = "ColLevelAtBase",
           .Fields = {{M::MI_ColumnName1, "ColumnName", 0},
                      {M::MI_Delta1, "DeltaHeight"},
                      {M::MI_Delta2, "PlateThickness"},
                      {M::MI_Height, "MeasHeight"},
                      {M::MI_DesignHeight, "DesignHeight"},
                      {M::MI_Tolerance1, "Tolerance"}},
           .Layout = {{M::MI_ColumnName1, P_HYB_RES_COL},
                      {M::MI_Delta1, P_HYB_HT_DIFF},
                      {},
                      {M::MI_Delta2, P_HYB_PLATE_THICKNESS},
                      {M::MI_DesignHeight, P_HYB_DESIGN_HT},
                      {M::MI_Tolerance1, P_HYB_RES_TOL}},
           .Inputs = {{M::MI_Delta2, false}, {M::MI_DesignHeight, true}},
           .Verdicts = {{M::MI_Delta1, M::MI_Tolerance1}},
           .Warning = M_HYB_WRN_TOLERANCE_EXCEED_POSITION,
           .WarningDetails = {M_HYB_WRN_TOLERANCE_HEIGHT_DIFF},
           .GetToleranceFor = [](double) { return 0.005; },
           .Compute = ComputeLevel,
           .Draw = DrawLevel},
          {.Task = CM_ColumnAlignmentPerimeter,
           .How = HOW_ChooseAndMeasure,
           .Title = T_HYB_CHOOSE_ALIGNMENT_LINE,
           .Help = H_HYB_COL_ALG_PERIMETER,
           .ResultTitle = T_HYB_RES_PERIMETER_ALGN,
           .Description = H_HYB_COL_ALG_PERIMETER_RES,
           .Columns = {{P_HYB_SELECT_COLUMN_1, I_HYB_SELECT_COLUMN_1}, {P_HYB_SELECT_COLUMN_2, I_HYB_SELECT_COLUMN_2}},
           .Source = SRC_DesignAndMeasured,
           .FeatureKinds = ODM::DbFeatureC::LINES,
           .CanBeTapped = true,
           .Record = L"GirderChkColAlignPerimeter",
           .PointRole = "AlgPerim",
           .Fields = {{M::MI_Delta1, "Offset"},
                      {M::MI_Delta2, "DistAlong"},
                      {M::MI_Tolerance1, "Tolerance"},
                      {M::MI_LineName, "AlignName", 0},
                      {M::MI_ColumnName1, "PtA", 0},
                      {M::MI_ColumnName2, "PtB", 0},
                      {M::MI_FootEasting, "Proy_E"},
                      {M::MI_FootNorthing, "Proy_N"}},
           .Choice = {{M::MI_UseDesignLine, "AlgPerimUseLine", 0},
                      {M::MI_LineName, "AlgPerimLine", 0},
                      {M::MI_ColumnName1, "AlgPerimPtA", 0},
                      {M::MI_ColumnName2, "AlgPerimPtB", 0},
                      {M::MI_DesignLine, "AlgPerimNote", 0},
                      {M::MI_Point1, "AlgPerimNoteA", 0},
                      {M::MI_Point2, "AlgPerimNoteB", 0}},
           .Layout = {{M::MI_LineName, {}},
                      {M::MI_ColumnName1, P_HYB_RES_COL_LN_A},
                      {M::MI_ColumnName2, P_HYB_RES_COL_LN_B},
                      {},
                      {M::MI_Delta1, P_HYB_RES_OFFSET},
                      {M::MI_Tolerance1, P_HYB_RES_TOL},
                      {},
                      {M::MI_FootEasting, P_HYB_RES_EASTING_PRJ},
                      {M::MI_FootNorthing, P_HYB_RES_NORTHING_PRJ},
                      {M::MI_FootHeight, P_HYB_RES_HEIGHT_PRJ}},
           .Verdicts = {{M::MI_Delta1, M::MI_Tolerance1}},
           .Warning = M_HYB_WRN_TOLERANCE_EXCEED_POSITION,
           .WarningDetails = {M_HYB_WRN_TOLERANCE_OFFSET},
           .GetToleranceFor = GetTenMillimetres,
           .Compute = ComputePerimeter,
           .Draw = DrawPerimeter,
           .AddValues = AddPerimeterValues},
          {.Task = CM_DistToPlane,
           .How = HOW_ChooseAndMeasure,
           .Title = T_HYB_CHOOSE_PLANE,
           .Help = H_HYB_DIST_PLANE,
           .ResultTitle = T_HYB_RES_DIST_PLANE,
           .Description = H_HYB_DIST_PLANE_RES,
           .Columns = {{P_HYB_SELECT_PT_1, I_HYB_SELECT_PT_1},
                       {P_HYB_SELECT_PT_2, I_HYB_SELECT_PT_2},
                       {P_HYB_SELECT_PT_3, I_HYB_SELECT_PT_3}},
           .Source = SRC_Single,
           .FeatureKinds = ODM::DbFeatureC::LINES | ODM::DbFeatureC::AREAS,
           .CanBeTapped = true,
           .Record = L"GirderChkDistToPlane",
           .PointRole = "DistToPlane",
           .Fields = {{M::MI_Delta1, "Distance"},
                      {M::MI_Delta2, "DistanceA"},
                      {M::MI_Delta3, "DistanceB"},
                      {M::MI_Delta4, "DistanceC"},
                      {M::MI_LineName, "AreaName", 0},
                      {M::MI_ColumnName1, "PtA", 0},
                      {M::MI_ColumnName2, "PtB", 0},
                      {M::MI_ColumnName3, "PtC", 0},
                      {M::MI_FootEasting, "Proy_E"},
                      {M::MI_FootNorthing, "Proy_N"},
                      {M::MI_FootHeight, "Proy_H"}},
           .Choice = {{M::MI_UseDesignLine, "DistPlaneUseLine", 0},
                      {M::MI_LineName, "DistPlaneLine", 0},
                      {M::MI_ColumnName1, "DistPlanePtA", 0},
                      {M::MI_ColumnName2, "DistPlanePtB", 0},
                      {M::MI_ColumnName3, "DistPlanePtC", 0},
                      {M::MI_DesignLine, "DistPlaneNote", 0},
                      {M::MI_Point1, "DistPlaneNoteA", 0},
                      {M::MI_Point2, "DistPlaneNoteB", 0},
                      {M::MI_Point3, "DistPlaneNoteC", 0}},
           .Layout = {{M::MI_LineName, {}},
                      {},
                      {M::MI_Delta1, P_HYB_DISTANCE_TO_PLANE},
                      {M::MI_Delta2, P_HYB_DISTANCE_A},
                      {M::MI_Delta3, P_HYB_DISTANCE_B},
                      {M::MI_Delta4, P_HYB_DISTANCE_C},
                      {},
                      {M::MI_FootEasting, P_HYB_RES_EASTING_PRJ},
                      {M::MI_FootNorthing, P_HYB_RES_NORTHING_PRJ},
                      {M::MI_FootHeight, P_HYB_RES_HEIGHT_PRJ}},
           .GetToleranceFor = [](double) { return 9999999.9; },
           .Compute = ComputePlaneDistance,
           .Draw = DrawPlane,
           .AddValues = AddPlaneValues}};
}
}
