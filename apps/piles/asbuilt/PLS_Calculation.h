#pragma once
#include "asbuilt/PLS_Pile.h"
#include "config/PLS_ConfigModel.h"
#include "model/PLS_DesignPile.h"

namespace PLS {
// A point against the design axis; measured minus design, in metres. One without a height has what lies in plan.
struct SectionResultsC {
  double Along = GMP::NaN();                     // in plan from the bottom, in the design direction
  double LongitudinalDisplacement = GMP::NaN();  // from the axis at the point's height
  double TransverseDisplacement = GMP::NaN();    // right is positive
  double HeightDisplacement = GMP::NaN();        // NaN for an upright pile
  GMP::Point3DC FootPoint, AxisPoint;            // both at the point's height
};

struct PileResultsC {
  GMP::Point3DC Base, Top;  // ends of the measured axis
  double Direction = GMP::NaN(), ZenithAngle = GMP::NaN(), Length = GMP::NaN(), HeightDifference = GMP::NaN();
  // NaN: not checked, as the direction of an upright pile.
  double DirectionDifference = GMP::NaN(), InclinationDifference = GMP::NaN();
  SectionResultsC TopSection, BaseSection;
};

// How the bottom of a pile is found.
enum BottomT { BOTTOM_Design /* not measured */, BOTTOM_Point, BOTTOM_Section };
BottomT GetBottom(const PilesConfigModelC::CheckT&, PileMethodT);

// What one as-built check has measured.
struct CheckC {
  PileC Top, Base;
  MeasuredPointC BasePoint;  // BOTTOM_Point: on the pile's surface, below the first point of the top
  PileResultsC Results;

  PileMethodT GetMethod() const;
  void Begin(PileMethodT);  // the next pile
};

bool CalculateAxisDeviation(const GMP::Point3DC&, const DesignPileC&, SectionResultsC&);  // false: not computable

// False: nothing may be stored, and the results are empty.
bool CalculatePileResults(const DesignPileC&, const PilesConfigModelC::CheckT&, CheckC&);

// A difference that is beyond its limit, or that should have been checked and could not.
struct ExceededS {
  enum WhatT { EX_Position, EX_Inclination, EX_Direction } what;
  double difference;
};
std::vector<ExceededS> FindExceeded(const DesignPileC&, const PileResultsC&, const PilesConfigModelC::CheckT&);
}
