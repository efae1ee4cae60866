#pragma once
// The transformations between and inside grids, and the one between two datums.
#include "coordinates/System.h"

namespace CVT {
void CheckTransformation(const TransformationC&);  // throws 50 for a kind that can't be computed, 11 for missing values
CartesianT TurnDatum(const TransformationC&, const CartesianT&, bool forward);  // kind 1
GridT MovePlan(const TransformationC&, const GridT&,
               bool forward);  // kinds 2, 3 and the location part of 5; others leave it
double LiftHeight(const TransformationC&, const GridT& before,
                  double height);  // kind 4 and the height part of 5; others leave it
bool ChangesHeight(const TransformationC&);
}
