#pragma once
#include "base/StringC.h"
#include "geometry/Vector.h"

namespace DXF {
struct RecordS {  // what stands between two codes 0
  std::string section, type;
  std::vector<std::pair<int, std::string>> values;
  bool isSound = true;                      // false: a value that must be a number is none
  std::string codePage;                     // "CP1250"; empty: the drawing names none
  double unit = 1;                          // of the drawing's lengths, in metres
  std::vector<RecordS> vertices;            // of a POLYLINE
  const std::string* Find(int code) const;  // null: missing
  double GetNumber(int code, double missing = std::numeric_limits<double>::quiet_NaN()) const;
  int GetInteger(int code, int missing = 0) const;
  StringC GetText(int code) const;
  // In metres; the missing height is in the drawing's unit, as all other numbers. NaN without plan coordinates
  ZETA::Vector3T GetPoint(int code, double missingHeight = 0) const;
};
using ReportT = std::function<bool(double part)>;  // false stops
// Gives the records of a drawing in text form, in their order, without what lies on its sheets. False: no such drawing,
// damaged, or cut off before its end. Foot: what one is in metres where the header says feet.
bool Read(const std::filesystem::path&, const std::function<void(const RecordS&)>& take, const ReportT& report = {},
          double foot = 1);
// A header doesn't say which feet it means: the user's. 1: he works in metres and so has drawings in metres, whatever
// they say.
double GetUserFoot();

using FacesT = std::vector<std::array<ZETA::Vector3T, 3>>;
void AddFace(const RecordS&, FacesT&);  // a 3DFACE: one triangle, or two when it has four corners

struct ShapesS {
  FacesT faces;                        // also of meshes
  std::vector<ZETA::Vector3T> points;  // POINT entities
};
// What a drawing shows in space. Blocks stand where they are inserted, also those within others.
bool ReadShapes(const std::filesystem::path&, ShapesS&, const ReportT& = {});
bool WriteFaces(const std::filesystem::path&, const FacesT&);  // the file is there when it is complete
}
