#pragma once
#include "base/Std.h"
#include "job/Application.h"
#include "measure/Sensor.h"

namespace TBLEx {
// Face II minus face I, both as face I readings, angles in (-pi, pi]. NaN when a face lacks the value.
struct FaceDifferencesT {
  double Hz, V, HorizontalDist, SlopeDist, Height;  // Height: tan(V) times the slope distance
};

// The two faces of one target, and their mean.
class FacePairC {
 public:
  // Another id, or another station in force, drops the face that is held.
  void SetTarget(const StringC& pointId);
  bool Add(const TPI::MeasDataC&);  // replaces that face; false for a mean or no face
  void Clear();
  bool HasFace(int) const;
  bool IsComplete() const;
  // False: they do not belong together, and nothing changed. Limits: pi / 400 for the angles, 0.01 m for the distance.
  // A distance that only one face has counts for both. checksLeftOut: 1 horizontal, 2 vertical angle, 4 distance.
  bool Calculate(int checksLeftOut = 0);
  const TPI::MeasDataC& GetMean() const;      // with the reflector height of face I
  const SDI::PositionC& GetPosition() const;  // from the station in force; empty without a distance
  FaceDifferencesT GetDifferences() const;    // also when Calculate failed

 private:
  void DropWhenMoved();
  StringC m_id;
  TPI::InstrumentSetupC m_station;
  std::array<std::optional<TPI::MeasDataC>, 2> m_faces;
  TPI::MeasDataC m_mean;
  SDI::PositionC m_position;
};

// Of several measurements in one face: Hz across north, the rest plain means. False for none.
bool MeanMeasurement(std::span<const TPI::MeasDataC>, TPI::MeasDataC& mean);

// The differences, kept with the measurement in the job. A value that was not written reads NaN.
class TwoFaceMeasResultsAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  using DbGenericResultAccessorC::DbGenericResultAccessorC;

  const char* GetAccessorName() const override { return "TwoFaceMeasResults"; }

  void SetDifferences(const FaceDifferencesT&);
  FaceDifferencesT GetDifferences() const;
  double GetDeltaHz() const;
  double GetDeltaV() const;
  void SetDeltaHz(double);
  void SetDeltaV(double);
};
}
