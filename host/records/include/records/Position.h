#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace SDI {
constexpr double NO_HEIGHT = -9e10;  // whatever is above it is a height

// What the numbers of a position mean: their system, datum and height.
//
// Like all values here it names its fields through Visit: v(name, field) for each number and text, nested values in
// line. The columns of a job, texts for tests and comparison come from that (Visit.h).
class CoordinateReferenceSystemC {
 public:
  enum SystemKindT : int {
    CS_Undefined = 0,
    CS_Cartesian = 1,
    CS_Geodetic = 2,
    CS_Grid = 3,
    CS_Vertical = 4 /* height only */
  };

  enum DatumKindT : int { GD_WGS84 = 0, GD_Local = 1, GD_Local2 = 2 };

  enum HeightKindT : int { HK_Undefined = 0, HK_Ellipsoidal = 1, HK_Orthometric = 2 };

  CoordinateReferenceSystemC() = default;  // 0, 0, 0

  // (3, 1, 2): local grid with heights above the geoid; (4, 1, 2): such a height alone
  CoordinateReferenceSystemC(int system, int datum, int height) : m_system(system), m_datum(datum), m_height(height) {}

  SystemKindT GetSystemKind() const { return SystemKindT(m_system); }
  void SetSystemKind(int v) { m_system = v; }

  DatumKindT GetDatumKind() const { return DatumKindT(m_datum); }
  void SetDatumKind(int v) { m_datum = v; }

  HeightKindT GetHeightKind() const { return HeightKindT(m_height); }
  void SetHeightKind(int v) { m_height = v; }

  bool operator==(const CoordinateReferenceSystemC&) const = default;

  template <class V>
  void Visit(V& v) {
    v("crs_system", m_system);
    v("crs_datum", m_datum);
    v("crs_height", m_height);
  }

 private:
  int m_system = 0, m_datum = 0, m_height = 0;
};

using CrsC = CoordinateReferenceSystemC;

// Three coordinates: northing, easting, height in a grid; latitude, longitude, height; or X, Y, Z.
class CoordinatePointC {
 public:
  CoordinatePointC() = default;  // all 0, height NO_HEIGHT

  CoordinatePointC(double ord1, double ord2, double ord3) : m_ord{ord1, ord2, ord3} {}

  double GetOrd1() const { return m_ord[0]; }

  double GetOrd2() const { return m_ord[1]; }

  double GetOrd3() const { return m_ord[2]; }

  double GetX() const { return m_ord[0]; }

  double GetY() const { return m_ord[1]; }

  double GetZ() const { return m_ord[2]; }

  void Set(double ord1, double ord2, double ord3) { m_ord = {ord1, ord2, ord3}; }

  template <class V>
  void Visit(V& v) {
    v("ord1", m_ord[0]);
    v("ord2", m_ord[1]);
    v("ord3", m_ord[2]);
  }

 private:
  std::array<double, 3> m_ord{0, 0, NO_HEIGHT};
};

// How good a position is: its covariance, as far as it is known.
class QualityC {
 public:
  enum { QV_First = 1, QV_Second = 2, QV_Height = 4 };

  QualityC() = default;  // all 0, mask 0, scale 1

  // order of the six values: xx, xy, xz, yy, yz, zz
  const std::array<double, 6>& GetCovariance() const { return m_covariance; }
  void SetCovariance(const std::array<double, 6>& c, unsigned valid) {
    m_covariance = c;
    m_valid = valid;
  }

  unsigned GetValidFlags() const { return m_valid; }  // QV_ bits

  double GetScale() const { return m_scale; }  // factor on standard deviations (not on variances)
  void SetScale(double v) { m_scale = v; }

  // 1 height, 2 plan, 3 all: scale*sqrt(sum); false when its mask bits are missing
  bool GetCQ(int dimension, double& cq) const;
  bool GetSigma(int component, double&) const;  // 1..3

  template <class V>
  void Visit(V& v) {
    static constexpr const char* names[] = {"q_xx", "q_xy", "q_xz", "q_yy", "q_yz", "q_zz"};
    for (size_t i = 0; i < 6; ++i) v(names[i], m_covariance[i]);
    v("q_valid", m_valid);
    v("q_scale", m_scale);
  }

 private:
  bool Root(unsigned needed, double sum, double& out) const;
  std::array<double, 6> m_covariance{};
  unsigned m_valid = 0;
  double m_scale = 1;
};

// A position with all that a job keeps of it: what its numbers mean, how good they are and where they come from.
class PositionC {
 public:
  enum CoordinateClassT : int {
    CC_Control = 15,
    CC_Adjusted = 20 /* computed */,
    CC_Reference = 25,
    CC_Averaged = 30,
    CC_Measured = 35,
    CC_Navigated = 40,
    CC_Estimated = 45,
    CC_Null = 50
  };

  // the classes as bits, for filters
  enum {
    CCF_Control = 2,
    CCF_Adjusted = 4,
    CCF_Reference = 8,
    CCF_Averaged = 16,
    CCF_Measured = 32,
    CCF_Navigated = 64,
    CCF_Estimated = 128,
    CCF_All = 255
  };

  enum CoordinateSubClassT : int {
    CSC_Null = 0,
    CSC_TPS = 1,
    CSC_GPS = 4,
    CSC_HeightOnly = 5,
    CSC_GPS_HiddenPoint = 6,
    CSC_CombinedSetup = 7,
    CSC_UserHeight = 8,
    CSC_UserPlan = 9,
    CSC_User = 10,
    CSC_TPS_HiddenPoint = 14,
    CSC_GPS_Adjusted = 15
  };  // 90..98: set by the stake-out, kept as given

  enum InstrumentGroupT : int { IG_Null = 0, IG_TPS = 1, IG_GPS = 3 };

  enum CoordinateSourceT : int {
    CSRC_Null = 0,
    CSRC_Resection = 91,
    CSRC_Helmert = 96,
    CSRC_Computed = 130,
    CSRC_Entered = 140
  };

  static unsigned ClassToMask(int coordinateClass);  // 1 << (class/5 - 2); 50 gives 256, outside CCF_All

  PositionC() = default;  // class 50, no coordinates, dimension 0
  // In the grid of the job, with a height above the geoid; NaN is no height.
  static PositionC InGrid(double northing, double easting, double height = NO_HEIGHT);
  // 0 none, 1 height only, 2 plan, 3 all; derived from the CRS and the height
  int GetNumOfDimensions() const;

  const CoordinatePointC& GetCoordinates() const { return m_coordinates; }
  void SetCoordinates(const CoordinatePointC& v) { m_coordinates = v; }

  double GetOrd1() const { return m_coordinates.GetOrd1(); }

  double GetOrd2() const { return m_coordinates.GetOrd2(); }

  double GetOrd3() const { return m_coordinates.GetOrd3(); }

  const CrsC& GetCRS() const { return m_crs; }

  CrsC& GetCRS() { return m_crs; }

  const QualityC& GetQuality() const { return m_quality; }
  void SetQuality(const QualityC& v) { m_quality = v; }

  CoordinateClassT GetCoordinateClass() const { return CoordinateClassT(m_class); }
  void SetCoordinateClass(int v) { m_class = v; }

  CoordinateSubClassT GetCoordinateSubClass() const { return CoordinateSubClassT(m_subClass); }
  void SetCoordinateSubClass(int v) { m_subClass = v; }

  InstrumentGroupT GetInstrumentGroup() const { return InstrumentGroupT(m_group); }
  void SetInstrumentGroup(int v) { m_group = v; }

  // How plan and height were found: CoordinateSourceT; other numbers are kept as they are
  int GetCoordinateSourcePos() const { return m_sourcePos; }
  void SetCoordinateSourcePos(int v) { m_sourcePos = v; }

  int GetCoordinateSourceHgt() const { return m_sourceHgt; }
  void SetCoordinateSourceHgt(int v) { m_sourceHgt = v; }

  int GetSolutionType() const { return m_solution; }  // GNSS: 0 none, 2/3 float, 4/11 fixed
  void SetSolutionType(int v) { m_solution = v; }

  // coordinates and CRS only: "is the stored point still the same place?"
  bool operator==(const PositionC&) const;

  template <class V>
  void Visit(V& v) {
    v("class", m_class);
    v("sub_class", m_subClass);
    v("instrument_group", m_group);
    v("source_pos", m_sourcePos);
    v("source_hgt", m_sourceHgt);
    v("solution", m_solution);
    m_coordinates.Visit(v);
    m_crs.Visit(v);
    m_quality.Visit(v);
  }

 private:
  CoordinatePointC m_coordinates;
  CrsC m_crs;
  QualityC m_quality;
  int m_class = CC_Null, m_subClass = 0, m_group = 0, m_sourcePos = 0, m_sourceHgt = 0, m_solution = 0;
};
}
