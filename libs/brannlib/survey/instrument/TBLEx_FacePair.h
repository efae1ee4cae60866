#pragma once
#include "base/Std.h"
#include "measure/Sensor.h"
#include "job/Application.h"

namespace TBLEx {
struct FaceDifferencesT { double Hz, V, HorizontalDist, SlopeDist, Height; };    // face II minus face I, both as face I readings, angles in (-pi, pi]; NaN when a face lacks the value. Height: tan(V) times the slope distance
class FacePairC {                              // the two faces of one target
 public:
  void SetTarget(const StringC& pointId);                      // another id, or another station in force: the held face is dropped
  bool Add(const TPI::MeasDataC&);                             // by its face, replaces; false for face 0 or 3
  void Clear();  bool HasFace(int) const;  bool IsComplete() const;
  bool Calculate(int checksLeftOut = 0);                       // MAT::TwoFaceMean with pi/400, pi/400, 0.01. False: they do not belong together, nothing changed
  const TPI::MeasDataC& GetMean() const;                       // reflector height of face I; height difference by MAT::HeightDifference
  const SDI::PositionC& GetPosition() const;                   // by MAT::PolarPoint from the station in force; empty without a distance
  FaceDifferencesT GetDifferences() const;                     // also when Calculate failed: the message can name them
 private:
  void DropWhenMoved();
  StringC m_id;  TPI::InstrumentSetupC m_station;  std::array<std::optional<TPI::MeasDataC>, 2> m_faces;  TPI::MeasDataC m_mean;  SDI::PositionC m_position;
};
bool MeanMeasurement(std::span<const TPI::MeasDataC>, TPI::MeasDataC& mean);     // of one face: Hz across north, the rest plain means. False for none
class TwoFaceMeasResultsAccessorC : public ODM::DbGenericResultAccessorC {       // record "TwoFaceMeasResults" of a measurement
 public: using DbGenericResultAccessorC::DbGenericResultAccessorC;  const char* GetAccessorName() const override { return "TwoFaceMeasResults"; }
  void SetDifferences(const FaceDifferencesT&);  FaceDifferencesT GetDifferences() const;  double GetDeltaHz() const, GetDeltaV() const;      // a value that was not written reads NaN
  void SetDeltaHz(double);  void SetDeltaV(double);
};
}
