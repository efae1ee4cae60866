#pragma once
#include "sets/WPX_Sets.h"

namespace WPX {
class MeasurementEngineI;

enum MeasStatusT { MS_Measured = 0, MS_Blunder = 1000 };  // else one more than the error of the instrument

struct PositionMeasReport {
  StringC Name;
  int Status = MS_Measured;
  GMPEx::Point Place;
  double Hz = 0, V = 0, SlopeDist = 0;
  StringC Instrument;  // its serial number
};

struct ResectionReport {
  int Result = 0;  // ResectionResultT
  StringC StationId;
  double Orientation = 0;
  GMPEx::Point Station;
  unsigned Quality = 0;  // bits: 1 orientation, 2 position, 4 height is worse than its tolerance
  double OrientationSigma = GMP::NaN();
  GMPEx::Point Sigma;
  double Scale = 1;
};

struct ResidualReport {
  StringC Name;
  double Hz = 0, Distance = 0, East = 0, North = 0, Height = 0;  // NaN: it has none
  bool IsOutlier = false;
};

// What runs tell somebody outside. It returns at once and never throws.
//
// A run may hold another one, which sets up the station anew: all that is told belongs to the last one that has begun
// and not ended.
class RunReporterI {
 public:
  virtual ~RunReporterI();
  virtual void OnRunBegins(MeasurementEngineI&, const PositionSet&) = 0;
  virtual void OnRunEnds(MeasurementEngineI&) = 0;
  virtual void OnMeasuringState(int engineState) = 0;
  virtual void OnPositionMeas(const PositionMeasReport&) = 0;  // after its store
  virtual void OnResectionResidual(const ResidualReport&) = 0;
  virtual void OnResectionResult(const ResectionReport&) = 0;
};
}
