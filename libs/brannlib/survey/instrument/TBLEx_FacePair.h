#pragma once
#include "base/Std.h"
#include "job/Application.h"
#include "measure/Sensor.h"

namespace TBLEx {
// face II minus face I, both as face I readings, angles in (-pi, pi]; NaN when a face lacks the value.
// Height: tan(V) times the slope distance
struct FaceDifferencesT {
  double Hz, V, HorizontalDist, SlopeDist, Height;
};

// the two faces of one target
class FacePairC {
 public:
  void SetTarget(const StringC& pointId);  // another id, or another station in force: the held face is dropped
  bool Add(const TPI::MeasDataC&);         // by its face, replaces; false for face 0 or 3
  void Clear();
  bool HasFace(int) const;
  bool IsComplete() const;
  // MAT::TwoFaceMean with pi/400, pi/400, 0.01. A distance that only one face has counts for both. False: they do not
  // belong together, nothing changed
  bool Calculate(int checksLeftOut = 0);
  // reflector height of face I; height difference by MAT::HeightDifference
  const TPI::MeasDataC& GetMean() const;
  // by MAT::PolarPoint from the station in force; empty without a distance
  const SDI::PositionC& GetPosition() const;
  FaceDifferencesT GetDifferences() const;  // also when Calculate failed: the message can name them

 private:
  void DropWhenMoved();
  StringC m_id;
  TPI::InstrumentSetupC m_station;
  std::array<std::optional<TPI::MeasDataC>, 2> m_faces;
  TPI::MeasDataC m_mean;
  SDI::PositionC m_position;
};

// of one face: Hz across north, the rest plain means. False for none
bool MeanMeasurement(std::span<const TPI::MeasDataC>, TPI::MeasDataC& mean);

// record "TwoFaceMeasResults" of a measurement
class TwoFaceMeasResultsAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  using DbGenericResultAccessorC::DbGenericResultAccessorC;

  const char* GetAccessorName() const override { return "TwoFaceMeasResults"; }

  // a value that was not written reads NaN
  void SetDifferences(const FaceDifferencesT&);
  FaceDifferencesT GetDifferences() const;
  double GetDeltaHz() const;
  double GetDeltaV() const;
  void SetDeltaHz(double);
  void SetDeltaV(double);
};
}
