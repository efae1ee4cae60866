#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace SDI {
constexpr double NO_HEIGHT = -9e10;

class CoordinateReferenceSystemC {            // CrsC is the same class under its short name
 public:
  enum SystemKindT { CS_Undefined=0, CS_Cartesian=1, CS_Geodetic=2, CS_Grid=3, CS_Vertical=4 /* height only */ };
  enum DatumKindT  { GD_WGS84=0, GD_Local=1, GD_Local2=2 };
  enum HeightKindT { HK_Undefined=0, HK_Ellipsoidal=1, HK_Orthometric=2 };
  CoordinateReferenceSystemC();                                  // 0, 0, 0
  CoordinateReferenceSystemC(int system, int datum, int height); // apps pass (3,1,2) local grid, (4,1,2) height only, (2,1,0)
  SystemKindT GetSystemKind() const;  DatumKindT GetDatumKind() const;  HeightKindT GetHeightKind() const;
  void SetSystemKind(int);  void SetDatumKind(int);  void SetHeightKind(int);
  bool operator==(const CoordinateReferenceSystemC&) const;
};
using CrsC = CoordinateReferenceSystemC;

class CoordinatePointC {                       // northing, easting, height
 public:
  CoordinatePointC();                          // all 0, height NO_HEIGHT
  CoordinatePointC(double ord1, double ord2, double ord3);
  double GetOrd1() const, GetOrd2() const, GetOrd3() const;      // GetX, GetY, GetZ: the same three
  void   Set(double ord1, double ord2, double ord3);
};

class QualityC {                               // covariance with a mask that says which part is known
 public:
  enum { QV_First=1, QV_Second=2, QV_Height=4 };
  QualityC();                                  // all 0, mask 0, scale 1
  // order of the six values: xx, xy, xz, yy, yz, zz
  const std::array<double,6>& GetCovariance() const;  void SetCovariance(const std::array<double,6>&, unsigned valid);
  unsigned GetValidFlags() const;              // QV_ bits
  double GetScale() const;                     // factor on standard deviations (not on variances)
  bool GetCQ(int dimension, double& cq) const; // 1 height, 2 plan, 3 all: scale*sqrt(sum); false when its mask bits are missing
  bool GetSigma(int component, double&) const; // 1..3
};
}

namespace SDI {
class PositionC {
 public:
  enum CoordinateClassT { CC_Control=15, CC_Adjusted=20 /* computed */, CC_Reference=25, CC_Averaged=30,
                          CC_Measured=35, CC_Navigated=40, CC_Estimated=45, CC_Null=50 };
  enum { CCF_Control=2, CCF_Adjusted=4, CCF_Reference=8, CCF_Averaged=16, CCF_Measured=32, CCF_Navigated=64,
         CCF_Estimated=128, CCF_All=255 };
  enum CoordinateSubClassT { CSC_Null=0, CSC_TPS=1, CSC_GPS=4, CSC_HeightOnly=5, CSC_GPS_HiddenPoint=6,
         CSC_CombinedSetup=7, CSC_UserHeight=8, CSC_UserPlan=9, CSC_User=10, CSC_TPS_HiddenPoint=14,
         CSC_GPS_Adjusted=15 };                // 90..98: set by the stake-out, kept as given
  enum InstrumentGroupT { IG_Null=0, IG_TPS=1, IG_GPS=3 };
  enum CoordinateSourceT { CSRC_Null=0, CSRC_Resection=91, CSRC_Helmert=96, CSRC_Computed=130, CSRC_Entered=140 };
  static unsigned ClassToMask(int coordinateClass);   // 1 << (class/5 - 2); 50 gives 256, outside CCF_All

  PositionC();                                 // class 50, no coordinates, dimension 0
  int  GetNumOfDimensions() const;             // 0 none, 1 height only, 2 plan, 3 all; derived from the CRS and the height
  const CoordinatePointC& GetCoordinates() const;     void SetCoordinates(const CoordinatePointC&);
  double GetOrd1() const, GetOrd2() const, GetOrd3() const;
  const CrsC& GetCRS() const;                  CrsC& GetCRS();        // apps set single kinds through it
  const QualityC& GetQuality() const;          void SetQuality(const QualityC&);
  CoordinateClassT GetCoordinateClass() const; CoordinateSubClassT GetCoordinateSubClass() const;  InstrumentGroupT GetInstrumentGroup() const;
  void SetCoordinateClass(int);  void SetCoordinateSubClass(int);  void SetInstrumentGroup(int);
  int  GetCoordinateSourcePos() const;         int GetCoordinateSourceHgt() const;  // Any int survives
  void SetCoordinateSourcePos(int);  void SetCoordinateSourceHgt(int);
  int  GetSolutionType() const;  // GNSS: 0 none, 2/3 float, 4/11 fixed
  void SetSolutionType(int);
  bool operator==(const PositionC&) const;     // coordinates and CRS only: "is the stored point still the same place?"
};
}
