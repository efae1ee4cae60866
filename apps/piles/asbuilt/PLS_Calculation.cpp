#include "asbuilt/PLS_Calculation.h"

#include "geometry/Mat.h"

namespace PLS {
namespace {
constexpr double UPRIGHT = 0.0001;  // ends so close in plan have no direction, metres

GMP::Point3DC Shifted(const GMP::Point3DC& point, const GMP::Point3DC& from, const GMP::Point3DC& to) {
  return {point.GetX() + to.GetX() - from.GetX(), point.GetY() + to.GetY() - from.GetY(),
          point.GetZ() + to.GetZ() - from.GetZ()};
}
}

BottomT GetBottom(const PilesConfigModelC::CheckT& settings, PileMethodT method) {
  if (!settings.DesignPosKnown) return BOTTOM_Section;
  if (!settings.MeasureBottomPos) return BOTTOM_Design;
  return settings.MeasureOnePointBottomPos && method != PM_NoCorners ? BOTTOM_Point : BOTTOM_Section;
}

PileMethodT CheckC::GetMethod() const { return Top.GetMethod(); }
void CheckC::Begin(PileMethodT method) {
  *this = {};
  Top.SetMethod(method);
  Base.SetMethod(method);
}

bool CalculateAxisDeviation(const GMP::Point3DC& point, const DesignPileC& design, SectionResultsC& results) {
  results = {};
  const double east = point.GetX() - design.X, north = point.GetY() - design.Y, up = point.GetZ() - design.Z;
  if (!std::isfinite(east + north)) return false;
  const double alongEast = std::sin(design.Direction), alongNorth = std::cos(design.Direction);
  results.Along = east * alongEast + north * alongNorth;
  results.TransverseDisplacement = east * alongNorth - north * alongEast;
  results.FootPoint = {design.X + results.Along * alongEast, design.Y + results.Along * alongNorth, point.GetZ()};
  if (design.GetAxisPointAt(point.GetZ(), results.AxisPoint))
    results.LongitudinalDisplacement =
        (point.GetX() - results.AxisPoint.GetX()) * alongEast + (point.GetY() - results.AxisPoint.GetY()) * alongNorth;
  if (!design.IsVertical()) results.HeightDisplacement = up - results.Along / std::tan(design.ZenithAngle);
  return true;
}

bool CalculatePileResults(const DesignPileC& design, const PilesConfigModelC::CheckT& settings, CheckC& check) {
  check.Results = {};
  const GMP::Point3DC &top = check.Top.GetCentrePt(), &base = check.Base.GetCentrePt();
  const BottomT bottom = GetBottom(settings, check.GetMethod());
  PileResultsC results;
  if (!design.Has3DPosition() || !CalculateAxisDeviation(top, design, results.TopSection)) return false;
  if (bottom == BOTTOM_Section && !CalculateAxisDeviation(base, design, results.BaseSection)) return false;

  results.Top = top;
  results.Base = bottom == BOTTOM_Section ? base
                 : bottom == BOTTOM_Design
                     ? design.GetBottom()
                     : Shifted(check.BasePoint.Position, check.Top.GetPoints().front().Position, top);
  const double east = results.Top.GetX() - results.Base.GetX(), north = results.Top.GetY() - results.Base.GetY();
  const double up = results.Top.GetZ() - results.Base.GetZ(), plan = std::hypot(east, north);
  results.HeightDifference = up;
  results.Length = std::hypot(plan, up);
  if (!(results.Length > 0)) return false;  // neither for an undefined one
  results.ZenithAngle = std::atan2(plan, up);
  const bool leansBack = std::sin(design.ZenithAngle) < 0;  // the same as forwards in the opposite direction
  results.InclinationDifference =
      MAT::AngleDifference(leansBack ? -design.ZenithAngle : design.ZenithAngle, results.ZenithAngle);
  if (plan > UPRIGHT) {
    results.Direction = MAT::SwitchMathSurveyAngle(std::atan2(north, east));
    if (!design.IsVertical())
      results.DirectionDifference =
          MAT::AngleDifference(design.Direction + (leansBack ? std::numbers::pi : 0), results.Direction);
  }
  check.Results = results;
  return true;
}

std::vector<ExceededS> FindExceeded(const DesignPileC& design, const PileResultsC& results,
                                    const PilesConfigModelC::CheckT& settings) {
  std::vector<ExceededS> found;
  if (!settings.CheckQuality) return found;
  const auto test = [&](ExceededS::WhatT what, double difference, double limit) {
    if (!(std::abs(difference) <= limit)) found.push_back({what, difference});
  };
  if (settings.DiffToCheck == PilesConfigModelC::DTC_Position) {
    const SectionResultsC& top = results.TopSection;
    test(ExceededS::EX_Position, std::hypot(top.LongitudinalDisplacement, top.TransverseDisplacement),
         settings.PositionLimit);
  } else {
    test(ExceededS::EX_Inclination, results.InclinationDifference, settings.InclinationLimit);
    if (!design.IsVertical()) test(ExceededS::EX_Direction, results.DirectionDifference, settings.DirectionLimit);
  }
  return found;
}
}
