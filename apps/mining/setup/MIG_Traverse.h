#pragma once
#include "brannlib/survey/instrument/TBLEx_FacePair.h"
#include "brannlib/survey/instrument/TBLEx_SetTarget.h"
#include "brannlib/survey/instrument/TBLEx_SetWalk.h"
#include "config/MIG_ConfigModel.h"
#include "setup/MIG_SetupModel.h"

// What a setup below a peg measures, and what comes out of it. Plain values: no screen, no job.
namespace MIG {
constexpr TBLEx::FaceDifferencesT NO_DIFFERENCES{NAN, NAN, NAN, NAN, NAN};

// One peg in one set.
struct TraversePointC {
  std::array<std::optional<TPI::MeasDataC>, 2> Faces;    // as read in face I and face II
  std::optional<TPI::MeasDataC> Mean;                    // of both; where one face is enough, that one
  TBLEx::FaceDifferencesT Differences = NO_DIFFERENCES;  // between the faces, without signs
  unsigned Exceeded = 0;                                 // ConfigTolerancesC::ExceededT: the user accepted them
};

// A peg with its measurements in all sets.
struct TraversePegC {
  TBLEx::SetTargetT Aim;
  double GradeAngle = 0, GradeShift = 0;  // of the drive towards it
  bool IsGradeEntered = false;            // else it goes on as from the backsight
  std::vector<TraversePointC> Sets;

  bool IsMeasured() const;  // at all

  // ---- From all sets; NaN: not known

  TPI::MeasDataC Mean;
  TBLEx::FaceDifferencesT Differences = NO_DIFFERENCES;
  double HzAngle = GMP::NaN();  // clockwise from the backsight, [0, 2 pi)
  double GradeHeight = GMP::NaN();
  SDI::PositionC Position;  // empty: only its direction was measured
};

// From one peg to another, by their coordinates. The height difference is that of the pegs.
struct ExpectedSightT {
  double Azimuth = GMP::NaN(), HorizontalDist = GMP::NaN(), HeightDiff = GMP::NaN();
};
// False: a peg lacks plan coordinates, or both are at the same place.
bool GetExpectedSight(const PegPointC& from, const PegPointC& to, ExpectedSightT&);

// A sight to the backsight against the coordinates: distance and height, without signs.
TBLEx::FaceDifferencesT CompareWithCoordinates(const TPI::MeasDataC&, const ExpectedSightT&);

// The pegs of a setup, the backsight first.
class TraverseC {
 public:
  std::vector<TraversePegC> Pegs;

  // Takes a sight in its place, with the mean of both faces when there are two. False, and nothing changed: the faces
  // do not belong to one target.
  static bool Take(const TPI::MeasDataC&, bool bothFaces, const ConfigTolerancesC&, TraversePointC&);
  // Over all sets: means, angles, grade heights, positions. False: a peg has no mean in any set, or the backsight no
  // azimuth.
  bool CalculateAveraged(const SetupT&);
  // What turns the circle's readings into azimuths.
  double GetHzCorrection() const { return m_hzCorrection; }

 private:
  double m_hzCorrection = 0;
};
}
