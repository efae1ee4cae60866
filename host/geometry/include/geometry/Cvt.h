#pragma once
#include "base/Std.h"
#include "records/Position.h"

namespace CVT {
constexpr double CVT_PI = 3.141592653589793;

// f is the flattening itself (1/298.257...)
struct EllipsoidC {
  std::wstring name;
  double a = 6378137, f = 1 / 298.257223563;
};

// Kind and order of the values are those of the job's parameters, the classes Db...PrjParamC of job/CoordSystem.h.
struct ProjectionC {
  std::wstring name;
  int kind = 0;
  std::vector<double> values;
};

// Likewise, the classes Db...TrfParamC. Kind 5 has two parts: one for the place, one for the height.
struct TransformationC {
  std::wstring name;
  int kind = 0;
  std::vector<double> values;
  std::vector<TransformationC> parts;
};

// A geoid model or a grid shift model.
struct GridModelC {
  std::wstring name;
  std::filesystem::path file;
  int kind = 0;    // of a geoid: heights it belongs to, 2 ellipsoidal, 4 vertical; of a grid shift: what it corrects,
                   // 1 cartesian, 2 geodetic, 3 grid coordinates, 4 ellipsoidal heights
  int status = 0;  // of a geoid: 0 when it holds for another kind of height than the job's
};

// A coordinate system with all its parts. A value; copies are cheap.
class CoordSystemDefC {
 public:
  enum KindT { CST_None = 0, CST_Classic = 1, CST_OneStep = 2, CST_TwoStep = 3, CST_WGS84 = 8 };

  std::wstring name;
  KindT kind = CST_None;
  std::optional<EllipsoidC> ellipsoid;
  std::optional<ProjectionC> projection;
  std::optional<TransformationC> datum, projected, local;
  std::optional<GridModelC> geoid, gridShift;
  bool IsEmpty() const;  // kind 0 and no part
};

// The coordinate system in force: that of the working job. Set when the job or its system changes.
void SetActiveDefinition(std::shared_ptr<const CoordSystemDefC>);
std::shared_ptr<const CoordSystemDefC> GetActiveDefinition();  // never null; kind 0 when the job has none
}

namespace GMP {
using TransformationSetC = CVT::CoordSystemDefC;  // as the map view calls it
}

namespace CVT {
// Converts positions between the systems of a job. Cheap to make, one for each point if you like.
class ConverterC {
 public:
  ConverterC();                                  // the active definition
  explicit ConverterC(const SDI::CrsC& source);  // the same; checks at once that this system can be converted
  void SetDefinition(const CoordSystemDefC&);
  const CoordSystemDefC& GetDefinition() const;
  // each in place, quality kept (rotated where the axes turn); throws ErrorC
  void ToLocalGrid(SDI::PositionC&) const;
  void ToLocalGeodetic(SDI::PositionC&) const;
  void ToLocalCartesian(SDI::PositionC&) const;
  void ToWgs84Geodetic(SDI::PositionC&) const;
  void ToWgs84Cartesian(SDI::PositionC&) const;
  // height only. False, position unchanged: not possible. Throws only for a damaged or exceeded model
  bool ToOrthometric(SDI::PositionC&) const;
  bool ToEllipsoidal(SDI::PositionC&) const;
  bool ToLocalHeight(SDI::PositionC&) const;                    // to the height kind of the job: orthometric
  double GetPointScale(double northing, double easting) const;  // grid metres for one on the ellipsoid; throws ErrorC

 private:
  enum TargetT { Grid, LocalGeodetic, LocalCartesian, Wgs84Geodetic, Wgs84Cartesian };

  void Convert(SDI::PositionC&, TargetT) const;
  bool ConvertHeight(SDI::PositionC&, int heightKind) const;
  std::shared_ptr<const CoordSystemDefC> m_definition;
};

bool TryToLocalGrid(const SDI::PositionC& in, SDI::PositionC& out) noexcept;

// Where the file of a geoid or grid shift lies: in the folders of the devices, then with those that PROJ brings. Only
// the last part of the name counts; a folder before it tells the device that comes first. Empty: nowhere.
std::filesystem::path FindGridFile(const std::filesystem::path& name);

// What a conversion throws that is not possible.
class ErrorC : public std::runtime_error {
 public:
  // logs "CvtError: %d - %.240s"
  ErrorC(int code, const std::string& text);
  int GetErrorCode() const;
  void Report() const;
  static int ToMessageNumber(int code);  // the host's message for it

 private:
  int m_code;
};

std::string Describe(const CoordSystemDefC&);
}
