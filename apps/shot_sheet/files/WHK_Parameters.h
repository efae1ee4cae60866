#pragma once
#include "base/Zeta.h"
#include "files/WHK_Points.h"
#include "geometry/WHK_Layout.h"

namespace WHK {
// What the office has set for a survey, read from the parameter file. Metres and radians, whatever the file uses; at
// first what holds without a file.
struct ParametersC {
  static constexpr double GON = ZETA::PI / 200;

  FileUnitsS units;
  DistanceUnitT foot = DU_Foot;  // what the file's F means

  // ---- How far two values may lie apart

  double hzFaceTolerance = 0.003 * GON, vFaceTolerance = 0.003 * GON, backsightTolerance = 0.003 * GON;
  // of the reverse sight
  double reciprocalDistanceTolerance = 0.02, reciprocalHeightTolerance = 0.02;
  double foresightDistanceTolerance = 0.1, slalomTolerance = 0.1;
  double crossLineTolerance = 0.1, inLineTolerance = 0.1;

  // ---- Limits

  double instrumentHeightMin = 0, instrumentHeightMax = 10, reflectorHeightMin = 0, reflectorHeightMax = 10;
  double minDistance = 0, maxDistance = 100000;
  double sunMaxVerticalAngle = 95 * GON;

  double pointInterval = 20;
  double scaleFactor = 1;
  StringC stationPrefix = L"ST";
  std::shared_ptr<const LayoutI> layout;  // null: none

  // From the data folder. False: it is missing or not whole, and all is as before.
  bool Read(const StringC& fileName);
  bool IsReflectorHeight(double) const;  // within the limits; a tenth of a millimetre is none

 private:
  bool ReadHeader(std::istream&, bool& isGrid);
  bool ReadLayout(std::istream&, bool isGrid);
};
}
