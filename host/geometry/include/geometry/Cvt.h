#pragma once
#include "base/Std.h"
#include "records/Position.h"

namespace CVT {
constexpr double CVT_PI = 3.141592653589793;

struct EllipsoidC      { std::wstring name; double a, f; };               // f is the flattening itself (1/298.257...)
struct ProjectionC     { std::wstring name; int kind; std::vector<double> values; };    // in the order of the parameters of the job's record
struct TransformationC { std::wstring name; int kind; std::vector<double> values; std::vector<TransformationC> parts; };   // likewise; kind 5 has two parts
struct GridModelC      { std::wstring name; std::filesystem::path file; int kind; int status; };   // geoid model, grid shift model
class CoordSystemDefC {                        // a value; copies share their PROJ objects
 public:
  enum KindT { CST_None=0, CST_Classic=1, CST_OneStep=2, CST_TwoStep=3, CST_WGS84=8 };
  std::wstring name;  KindT kind;
  std::optional<EllipsoidC> ellipsoid;  std::optional<ProjectionC> projection;
  std::optional<TransformationC> datum, projected, local;  std::optional<GridModelC> geoid, gridShift;
  bool IsEmpty() const;
};
void SetActiveDefinition(std::shared_ptr<const CoordSystemDefC>);         // called on every change of the working job or of its system
std::shared_ptr<const CoordSystemDefC> GetActiveDefinition();             // never null; kind 0 when the job has none
}   // GMP::TransformationSetC, as the map view calls it, is an alias of CVT::CoordSystemDefC

namespace CVT {
class ConverterC {                             // cheap to make; apps create one per point
 public:
  ConverterC();                                // the active definition
  explicit ConverterC(const SDI::CrsC& source);// the same; checks at once that this system can be converted
  void SetDefinition(const CoordSystemDefC&);  const CoordSystemDefC& GetDefinition() const;   // apps log or compare the names of its parts
  void ToLocalGrid(SDI::PositionC&) const;     // each in place, quality kept (rotated where the axes turn); throws ErrorC
  void ToLocalGeodetic(SDI::PositionC&) const, ToLocalCartesian(SDI::PositionC&) const;
  void ToWgs84Geodetic(SDI::PositionC&) const, ToWgs84Cartesian(SDI::PositionC&) const;
  bool ToOrthometric(SDI::PositionC&) const;   // height only. False, position unchanged: not possible. Throws only for a damaged or exceeded model
  bool ToEllipsoidal(SDI::PositionC&) const;
  bool ToLocalHeight(SDI::PositionC&) const;   // to the height kind of the job: orthometric
  double GetPointScale(double northing, double easting) const;   // of the projection
};
bool TryToLocalGrid(const SDI::PositionC& in, SDI::PositionC& out) noexcept;

class ErrorC : public std::runtime_error {
 public:
  ErrorC(int code, const std::string& text);  int GetErrorCode() const;  void Report() const;          // logs "CvtError: %d - %.240s"
  static int ToMessageNumber(int code);
};
}

namespace CVT { std::string Describe(const CoordSystemDefC&); }
