#pragma once
#include "geometry/Types.h"
#include "job/Measurement.h"

namespace FKB {
enum ValueT { V_Hz, V_Vertical, V_Dist, VALUE_COUNT };
enum TestT { TE_None, TE_Succeeded, TE_Failed };
using ValuesT = std::array<double, VALUE_COUNT>;  // radians, metres; NaN: none
constexpr ValuesT NO_VALUES{std::numeric_limits<double>::quiet_NaN(), std::numeric_limits<double>::quiet_NaN(),
                            std::numeric_limits<double>::quiet_NaN()};

// One target in one set.
struct SetS {
  int number = 0;              // from 1
  ValuesT mean = NO_VALUES;    // of its faces, as face I; the distance is the slope distance
  ValuesT spread = NO_VALUES;  // how far the faces differ; NaN: one face
  std::array<bool, VALUE_COUNT> isOutlier{};
  bool isUsed = true;
  bool isLeftOut = false;                            // by the checks, not by the surveyor
  ODM::DbTPSMeasurementRefC face1 = {}, face2 = {};  // null: this face was not measured

  bool IsMeasured() const { return face1.IsValid() || face2.IsValid(); }
  const ODM::DbTPSMeasurementRefC& GetFirst() const { return face1.IsValid() ? face1 : face2; }
};

// Over the sets that are used and have the value.
struct StatisticsS {
  double mean = GMP::NaN(), sigma = GMP::NaN(), spread = GMP::NaN();  // spread: the largest one
  TestT test = TE_None;
};
using TargetStatisticsT = std::array<StatisticsS, VALUE_COUNT>;

struct ChecksS {
  ValuesT sigma;                  // a priori
  bool isOn = true;               // tests, and marks sets that do not fit
  bool disablesOutliers = false;  // and leaves them out
};

// Never uses a set again that is switched off.
TargetStatisticsT Evaluate(std::vector<SetS>&, const ChecksS&);

// ---- The tests

// Whether a standard deviation from dof + 1 values can come from sigma0, at 95 %. True for fewer than two.
bool TestVariance95(double sigma0, double sigma, size_t dof);
// Values that stand out from the others, one after the other: modified Thompson tau at 5 %. It ends when the rest
// passes the test above. Nothing is marked among fewer than three.
std::vector<bool> FindOutliers(double sigma0, std::span<const double>);
}
