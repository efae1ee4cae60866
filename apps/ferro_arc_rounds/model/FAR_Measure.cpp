#include "model/FAR_Measure.h"

#include "geometry/Mat.h"

namespace FAR {
namespace {
double MeanOfThoseThere(std::initializer_list<double> values) {
  double sum = 0;
  int count = 0;
  for (const double value : values)
    if (!std::isnan(value)) sum += value, ++count;
  return count == 0 ? NAN : sum / count;
}
double MeanDirection(double a, double b) {
  const double both[] = {a, b};
  return MAT::MeanDirection(both);
}
}

Measure ToFaceI(Measure m) {
  if (m.IsEmpty() || m.IsFaceI()) return m;
  m.Hz += ZETA::PI;
  MAT::AdjustAngle(m.Hz);
  m.Vt = 2 * ZETA::PI - m.Vt;
  return m;
}

Measure GetDifference(const Measure& a, const Measure& b) {
  const Measure first = ToFaceI(a), second = ToFaceI(b);
  return {MAT::AngleDifference(second.Hz, first.Hz), first.Vt - second.Vt, first.Sd - second.Sd};
}

double GetOrientation(const Measure& first, const Measure& closing) { return MeanDirection(first.Hz, closing.Hz); }

Measure GetPairMean(const Measure& a, const Measure& b) {
  if (a.IsEmpty() || b.IsEmpty()) return {};
  const Measure first = ToFaceI(a), second = ToFaceI(b);
  return {MeanDirection(first.Hz, second.Hz), (first.Vt + second.Vt) / 2, MeanOfThoseThere({a.Sd, b.Sd}),
          MeanDirection(a.HzRed, b.HzRed)};
}

Measure GetMean(const std::vector<Measure>& pairs) {
  std::vector<double> directions, reduced;
  double zenith = 0, distance = 0;
  int distances = 0;
  for (const Measure& pair : pairs) {
    if (pair.IsEmpty()) continue;
    directions.push_back(pair.Hz);
    reduced.push_back(pair.HzRed);
    zenith += pair.Vt;
    if (!std::isnan(pair.Sd)) distance += pair.Sd, ++distances;
  }
  if (directions.empty()) return {};
  return {MAT::MeanDirection(directions), zenith / double(directions.size()),
          distances == 0 ? NAN : distance / distances, MAT::MeanDirection(reduced)};
}
}
