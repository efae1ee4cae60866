#pragma once
#include "base/Std.h"
#include "measure/Sensor.h"
#include "resection/WZD_ResectionTarget.h"

namespace WZD {
// What a resection found. It belongs to its Resection.
class ResectionResults {
 public:
  // Failed: bad data. NotComputable: too few targets, or badly placed. Refused: no conversion into the grid.
  enum StatusT { RS_Ok = 1, RS_Failed = 2, RS_NotComputable = 3, RS_Refused = 4 };

  StatusT GetPositionStatus() const {  // of the orientation when only that is wanted
    return ClassifyResultCode(m_positionCode);
  }

  StatusT GetHeightStatus() const { return ClassifyResultCode(m_heightCode); }

  static StatusT ClassifyResultCode(int hostCode);

  bool IsPositionValid() const { return m_hasPosition; }

  bool IsHeightValid() const { return m_hasHeight; }

  bool IsHelmert() const { return m_isHelmert; }

  bool FoundTwoSolutions() const { return m_hasTwo; }

  // Never null; only the computed parts are filled.
  const SDI::PositionC* Station1() const { return &m_solutions[0].station; }

  const SDI::PositionC* Station2() const { return &m_solutions[1].station; }

  bool IsScaleComputed() const { return m_hasScale; }

  double GetScale() const { return m_scale; }

  bool IsScaleValid() const;  // 0.999 to 1.001

  // NaN: the target had no part in it.
  struct ResidualsS {
    double direction, distance, height, east, north;
    bool outlier, heightOutlier;
  };

  // BY TARGET, used or not; east and north of the chosen solution.
  const ResidualsS& GetResiduals(size_t target) const;
  // Is there a mark on any direction, distance, height?
  bool HasOrientationWarnings() const;
  bool HasPositionWarnings() const;
  bool HasHeightWarnings() const;
  // The standard deviation lies below factor x tolerance. False when it was not computed.
  bool IsOrientationInTolerance(double) const;
  bool IsPositionInTolerance(double) const;
  bool IsHeightInTolerance(double) const;

  void SetToleranceFactor(double v) { m_toleranceFactor = v; }  // 2 at first

  int GetPositionObservationCount() const { return m_positionCount; }

  int GetHeightObservationCount() const { return m_heightCount; }

 private:
  friend class Resection;

  struct SolutionS {
    SDI::PositionC station;
    double orientation = 0, orientationSigma = 0;
    std::vector<double> east, north;  // by target
  };

  const SolutionS& GetChosen() const { return m_solutions[m_isSecond]; }

  void Reset(size_t targets, bool helmert);
  void Choose(bool second);
  std::array<SolutionS, 2> m_solutions;
  std::vector<ResidualsS> m_residuals;
  bool m_hasPosition = false, m_hasOrientation = false, m_hasHeight = false, m_hasScale = false, m_hasTwo = false,
       m_isSecond = false, m_isHelmert = false;
  int m_positionCode, m_heightCode, m_positionCount = 0, m_heightCount = 0;
  double m_scale = 1, m_toleranceFactor = 2;
  ResectionResults();
};

// Computes a station from sights to known points: as a free station or by a Helmert transformation.
class Resection {
 public:
  // What the new station takes from the computation.
  enum ComponentT : unsigned { C_Position = 1, C_Orientation = 2, C_Scale = 4, C_Height = 8 };

  ResectionTargetList* Targets() { return &m_targets; }  // never null

  const ResectionResults* Results() const { return &m_results; }

  ResectionResults* Results() { return &m_results; }

  void SetComponents(unsigned v) { m_components = v; }  // at first position, orientation and height

  unsigned GetComponents() const { return m_components; }

  void SetCalculateScale(bool);  // adds C_Scale

  bool GetCalculateScale() const { return m_components & C_Scale; }

  // With direction and distance. At first 0: whatever suffices.
  void SetFullTargetsNeeded(int v) { m_fullTargetsNeeded = v; }

  void SetCenteringAccuracy(double position, double height);  // limits for marks; 0.005 both at first

  void SetRobustWeighting(bool v) { m_isRobust = v; }  // free station only, from three whole targets on

  bool GetRobustWeighting() const { return m_isRobust; }

  void SetHeightWeighting(int v) { m_heightWeighting = v; }  // Helmert: 0 by 1 / distance, 1 by its square

  int GetHeightWeighting() const { return m_heightWeighting; }

  // The station in force while the targets were measured. Read from the instrument, once, when it is not set.
  void SetSetupOld(const SDI::TPSSetupDataC&);
  const TPI::InstrumentSetupC& GetSetupOld() const;

  void SetTpsCorrection(const SDI::TPSCorrectionDataC& v) { m_correction = v; }  // likewise

  // Adds the difference to the height BEFORE to every height difference; not twice for the same value.
  void SetInstrumentHeight(double);
  void Calculate(bool helmert);  // position, then height
  void Calculate();              // by the method of last time
  void CalculateFreeStation();   // the steps; heights after positions
  void CalculateTransferHeight();
  void CalculateHelmert();
  void CalculateHelmertHeight();
  // False, and nothing changed: there is none, or it was a Helmert transformation.
  bool SelectFirstSolution();
  bool SelectSecondSolution();

  bool IsSecondSolutionSelected() const { return m_results.m_isSecond; }

  // The chosen solution as a station that is not in force. The app may set its id.
  TPI::InstrumentSetupC& GetSetupComputed() { return m_setupComputed; }

  const TPI::InstrumentSetupC& GetSetupComputed() const { return m_setupComputed; }

  double GetOrientationCorrection() const;  // new - old orientation, -pi to pi

  // Of the distances to the targets: they were reduced for the station in force.
  double GetScaleChange() const { return m_scaleChange; }

  void LogSetup(const SDI::TPSSetupDataC*) const;

 private:
  struct ObservationsS {
    std::vector<size_t> targets;
    std::vector<SDI::TPSMeasDataC> sights;
    std::vector<SDI::PositionC> control;
  };

  ObservationsS Collect(UsageT part) const;
  void CalculateOnce(bool helmert);
  void Begin(bool helmert);
  SDI::PositionC MakeStation() const;
  bool IsEnough(const ObservationsS&) const;
  void SolvePosition();
  void SolveHeight();
  void Solve(const ObservationsS&, unsigned mask);
  static void TakeHeight(const SDI::PositionC& from, SDI::PositionC& station);
  void ChooseNearest();
  void Choose(bool second);
  void LogObservations(const ObservationsS&) const;
  void LogResiduals() const;
  ResectionTargetList m_targets;
  ResectionResults m_results;
  unsigned m_components = C_Position | C_Orientation | C_Height;
  double m_positionAccuracy = 0.005, m_heightAccuracy = 0.005;
  int m_fullTargetsNeeded = 0;
  bool m_isRobust = false;
  int m_heightWeighting = 0;
  double m_scaleChange = 1;
  mutable TPI::InstrumentSetupC m_setupOld;
  std::optional<SDI::TPSCorrectionDataC> m_correction;
  TPI::InstrumentSetupC m_setupComputed;
  std::optional<SDI::PositionC> m_lastPlace;  // of the solution chosen last
};
}
