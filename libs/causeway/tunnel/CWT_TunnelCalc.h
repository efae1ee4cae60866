#pragma once
#include "base/Std.h"
#include "causeway/tunnel/CWT_TunnelLayer.h"

namespace CWT {
// Two ends joined, within a centimetre.
bool IsProfileClosed(const CW::CrossSectionC&);

// A place of a run along the profile. Which of the definitions it has depends on the run
struct ProfilePointData {
  double x = 0, y = 0;
  int element = -1;  // from 0
  RCL::DoubleC percent, distanceAlong, distanceFromTop;
  double profileOffset = 0;
};

// Answers one question, or a few, about the profile of a section. Offsets count to the right of the axis, heights from
// it. An offset from the profile is positive outside. All answer with StatusT, 0 for success; what fails leaves its
// results.
class TunnelCalcC {
 public:
  // The rotation of the profile counts for its top; undefined: none
  TunnelCalcC(const CW::CrossSectionC&, const TunnelLayerC&, const RCL::DoubleC& rotation);
  bool IsProfileValid() const;
  bool IsClosed() const;
  double GetLength() const;
  size_t GetElementCount() const;

  // ---- A place on the profile, or at a distance from it. The percentage is that of an element from 0

  int CalcPointByDistAlong(double distance, double profileOffset, double& x, double& y) const;
  int CalcPointByElementPercent(size_t element, double percent, double profileOffset, double& x, double& y) const;
  int CalcPointOnElement(size_t element, double distance, double profileOffset, double& x, double& y) const;
  // Positive in the way the profile is drawn if that is clockwise, else against it
  int CalcPointByDistFromTop(double distance, double profileOffset, double& x, double& y) const;
  bool IsDistanceFromTopOutOfRange(double distance, double& limit) const;
  int GetDistAlongForElement(size_t element, double percent, double& distance) const;

  // ---- A point beside the profile

  struct FootS {
    double x = 0, y = 0;   // the nearest place
    double offset = 0;     // of the point from it
    double along = 0;      // distance of the place from the profile's beginning
    size_t element = 0;    // from 0
    double onElement = 0;  // distance within it
  };
  struct ActualS : FootS {
    double percent = 0;  // of the element
    RCL::DoubleC distanceFromTop;
  };
  // `element`: the nearest place of this one alone
  int ProjectPoint(double x, double y, FootS&, std::optional<size_t> element = {}) const;
  // The same beside a profile that was moved; so is the nearest place
  int ProjectShiftedPoint(double shiftX, double shiftY, double x, double y, FootS&) const;
  int CalcActualValues(double x, double y, ActualS&, std::optional<size_t> element = {}) const;
  // In the turned profile: across its upright and along it, from the axis
  int ProjectOnAxis(double x, double y, double& across, double& along) const;
  // Distance of the top along the profile, and how far the profile goes before and behind it
  int GetTopPosition(double& top, double& before, double& behind) const;

  // ---- Runs of places at equal intervals. Both ends belong to them; where a closed profile meets itself there is one
  // place. An interval that isn't positive, or gives more than ten thousand places, is refused

  using RunT = std::vector<ProfilePointData>;
  int GetPointsByDistAlong(double from, double to, double interval, double profileOffset, RunT&) const;
  int GetPointsWholeProfile(double interval, double profileOffset, RunT&) const;
  // A closed profile can be passed through its beginning
  int GetPointsByElements(size_t startElement, size_t endElement, double startPercent, double endPercent,
                          double interval, double profileOffset, RunT&) const;
  int GetPointsByDistFromTop(double from, double to, double interval, double profileOffset, RunT&) const;
  int GetPointsAboveHeight(double height, double interval, double profileOffset, RunT&) const;

 private:
  template <class AddT>
  int Run(double from, double to, double interval, const AddT& add) const;
  bool IntersectAxis(GMP::Point3DC& upper, std::optional<GMP::Point3DC>& lower) const;
  int ToPlace(const GMP::Point3DC& found, HRESULT result, double& x, double& y) const;
  double GetRightOffset(double profileOffset) const { return m_isClockwise ? -profileOffset : profileOffset; }
  std::vector<Ptr<GMP::SegmentC>> m_elements;
  std::vector<double> m_starts;  // distances along the profile; the last one is its length
  RCL::DoubleC m_rotation, m_height;
  bool m_isClockwise, m_isClosed;
};
}
