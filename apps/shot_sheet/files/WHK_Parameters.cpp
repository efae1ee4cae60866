#include "files/WHK_Parameters.h"

#include "base/SafeFile.h"
#include "brannlib/files/Encoding.h"
#include "geometry/WHK_Grid3D.h"
#include "geometry/WHK_Line2D.h"

namespace WHK {
namespace {
constexpr int LONGEST_PREFIX = 5;
constexpr double HEIGHT_SLACK = 0.0001;

// The values before the blocks, one after another.
class HeaderC {
 public:
  HeaderC(std::istream& in, const FileUnitsS& units) : m_in(in), m_units(units) {}
  std::string Word() {
    std::string word;
    m_isWhole = m_in >> word && m_isWhole;
    return word;
  }
  double Number() {
    double value = 0;
    m_isWhole = IO::ToNumber(Word(), value) && m_isWhole;
    return value;
  }
  double Angle() { return ToRadians(Number(), m_units.angle); }
  double Length() { return ToMetres(Number(), m_units.distance); }
  bool IsWhole() const { return m_isWhole; }

 private:
  std::istream& m_in;
  const FileUnitsS& m_units;
  bool m_isWhole = true;
};

bool IsLetter(const std::string& word, char letter) {
  return !word.empty() && std::toupper(static_cast<unsigned char>(word.front())) == letter;
}

// The rows between "BEGIN name" and "END name". False: take has refused one.
bool ReadBlock(std::istream& in, const std::string& name, const std::function<bool(const LayoutRowT&)>& take) {
  in.clear();
  in.seekg(0);
  bool isInside = false;
  for (std::string line; std::getline(in, line);) {
    if (!line.empty() && line.back() == '\r') line.pop_back();
    if (line.starts_with("END " + name)) break;
    const bool isRow = isInside && line.find_first_not_of(" \t") != line.npos;
    if (isRow && !take(LayoutRowT(line, {.joinRuns = true, .minFields = LAYOUT_FIELDS}))) return false;
    isInside = isInside || line.starts_with("BEGIN " + name);
  }
  return isInside;
}
}

bool ParametersC::Read(const StringC& fileName) {
  const StringC path = GetDataPath(fileName);
  auto text = path.IsEmpty() ? std::nullopt : BSS::ReadFile(path.ToPath());
  if (!text) return false;
  if (text->starts_with(IO::UTF8_MARK)) text->erase(0, IO::UTF8_MARK.size());  // it would hide the unit of angles
  std::istringstream in(*text);
  ParametersC fresh;
  fresh.foot = foot;
  bool isGrid = false;
  if (!fresh.ReadHeader(in, isGrid) || !fresh.ReadLayout(in, isGrid)) return false;
  *this = std::move(fresh);
  return true;
}

bool ParametersC::ReadHeader(std::istream& in, bool& isGrid) {
  HeaderC header(in, units);
  if (IsLetter(header.Word(), 'D')) units.angle = AU_Degrees;
  if (IsLetter(header.Word(), 'F')) units.distance = foot;
  hzFaceTolerance = header.Angle();
  header.Word();  // reserved
  vFaceTolerance = header.Angle();
  header.Word();  // reserved
  backsightTolerance = header.Angle();
  reciprocalDistanceTolerance = header.Length();
  reciprocalHeightTolerance = header.Length();
  instrumentHeightMin = header.Length();
  instrumentHeightMax = header.Length();
  reflectorHeightMin = header.Length();
  reflectorHeightMax = header.Length();
  maxDistance = header.Length();
  minDistance = header.Length();
  crossLineTolerance = header.Length();
  inLineTolerance = header.Length();
  isGrid = header.Word().starts_with("3D");
  pointInterval = header.Length();
  slalomTolerance = header.Length();
  sunMaxVerticalAngle = header.Angle();
  stationPrefix = StringC(header.Word()).Left(LONGEST_PREFIX);
  foresightDistanceTolerance = header.Length();
  scaleFactor = header.Number();
  if (!(scaleFactor > 0)) scaleFactor = 1;  // 0 stands for none
  return header.IsWhole();
}

bool ParametersC::ReadLayout(std::istream& in, bool isGrid) {
  if (!isGrid) {
    auto line = std::make_shared<Line2D>();
    layout = line;
    return ReadBlock(in, "WAYPOINTS", [&](const LayoutRowT& row) { return line->AddWaypoint(row, units); }) &&
           !line->IsEmpty();
  }
  auto grid = std::make_shared<Grid3D>();
  layout = grid;
  const auto read = [&](const char* block, int kind) {
    return ReadBlock(in, block, [&](const LayoutRowT& row) { return grid->SetGrid(kind, row, units); });
  };
  return read("GRID_TR", GK_Receiver) && read("GRID_PT", GK_Source) && grid->IsComplete();
}

bool ParametersC::IsReflectorHeight(double height) const {
  return height >= reflectorHeightMin - HEIGHT_SLACK && height <= reflectorHeightMax + HEIGHT_SLACK;
}
}
