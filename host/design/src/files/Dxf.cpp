#include "files/Dxf.h"

#include <iconv.h>

#include <fstream>

#include "files/Numbers.h"
#include "gui/ComboLine.h"
#include "gui/ValueText.h"
#include "surface/Vectors.h"

namespace DXF {
namespace {
// Empty: there is no such code page, or the text has letters that it lacks.
StringC FromCodePage(std::string text, const std::string& codePage) {
  const iconv_t converter = iconv_open("UTF-8", codePage.c_str());
  if (converter == iconv_t(-1)) return {};
  std::string utf8(4 * text.size(), '\0');
  char *in = text.data(), *out = utf8.data();
  size_t inLeft = text.size(), outLeft = utf8.size();
  const bool isWhole = iconv(converter, &in, &inLeft, &out, &outLeft) == 0;
  iconv_close(converter);
  return isWhole ? StringC::FromUtf8({utf8.data(), out}) : StringC();
}

// A letter that the code page lacks stands there as \U+0141.
StringC DecodeLetters(const StringC& text) {
  constexpr size_t mark = 3, digits = 4;
  std::wstring letters = text.str();
  for (size_t at = 0; (at = letters.find(L"\\U+", at)) != letters.npos; ++at) {
    const std::wstring hex = letters.substr(at + mark, digits);
    const bool isHex = hex.size() == digits && hex.find_first_not_of(L"0123456789ABCDEFabcdef") == hex.npos;
    const auto letter = isHex ? std::stoul(hex, nullptr, 16) : 0;
    const bool isLetter = letter >= L' ' && (letter < 0xD800 || letter >= 0xE000);
    if (isLetter) letters.replace(at, mark + digits, 1, wchar_t(letter));
  }
  return letters;
}
}

const std::string* RecordS::Find(int code) const {
  for (const auto& [own, text] : values) {
    if (own == code) return &text;
  }
  return nullptr;
}
double RecordS::GetNumber(int code, double missing) const {
  const auto* text = Find(code);
  double value = 0;
  if (!text) return missing;
  return RCL::ReadNumber(*text, value) && std::isfinite(value) ? value : std::numeric_limits<double>::quiet_NaN();
}
int RecordS::GetInteger(int code, int missing) const {
  const auto* text = Find(code);
  int value = 0;
  return text && RCL::ReadNumber(*text, value) ? value : missing;
}
StringC RecordS::GetText(int code) const {
  const auto* text = Find(code);
  if (!text) return {};
  const StringC utf8 = StringC::FromUtf8(*text);  // drawings before 2007 have the code page of their country
  if (utf8.Find(wchar_t(0xFFFD)) < 0) return DecodeLetters(utf8);
  const StringC local = FromCodePage(*text, codePage);
  return DecodeLetters(local.IsEmpty() ? StringC(*text) : local);
}
ZETA::Vector3T RecordS::GetPoint(int code, double missingHeight) const {
  return {unit * GetNumber(code), unit * GetNumber(code + 10), unit * GetNumber(code + 20, missingHeight)};
}

namespace {
// Whether a value can be used, as far as it must be a number: in the drawing itself coordinates, lengths, angles and
// flags.
bool IsSound(const RecordS& record, int code, const std::string& text) {
  double value = 0;
  const bool isNumber = (code >= 10 && code < 80) && (record.section == "ENTITIES" || record.section == "BLOCKS");
  return !isNumber || (RCL::ReadNumber(text, value) && std::isfinite(value));
}
}

bool Read(const std::filesystem::path& path, const std::function<void(const RecordS&)>& take, const ReportT& report,
          double foot) {
  std::error_code error;
  const auto size = double(std::filesystem::file_size(path, error));
  std::ifstream file(path, std::ios::binary);
  if (!file || error) return false;
  RecordS record;
  std::optional<RecordS> polyline;  // whose vertices come
  const auto finish = [&] {
    constexpr std::string_view marks[] = {"", "SECTION", "ENDSEC", "SEQEND"};
    const bool isOnPaper = record.section == "ENTITIES" && record.GetInteger(67) == 1;  // a sheet's frame, in its mm
    if (polyline && record.type != "VERTEX") take(*std::exchange(polyline, {}));
    if (isOnPaper || std::ranges::find(marks, record.type) != std::end(marks)) return;
    if (record.type == "POLYLINE")
      polyline = record;
    else if (record.type != "VERTEX")
      take(record);
    else if (polyline)
      polyline->vertices.push_back(record);
  };
  std::string code, value;
  double done = 0, reported = 0;
  while (std::getline(file, code) && std::getline(file, value)) {
    int number = 0;
    if (done == 0 && code.starts_with("\xEF\xBB\xBF")) code.erase(0, 3);
    if (!RCL::ReadNumber(code, number)) return false;
    done += double(code.size() + value.size() + 2);
    if (report && done >= reported + size / 100) {
      reported = done;
      if (!report(std::min(1.0, done / size))) return false;
    }
    if (number != 0) {
      if (value.ends_with('\r')) value.pop_back();
      if (record.type == "SECTION" && number == 2) record.section = RCL::Trim(value);
      if (number == 3 && !record.values.empty() && record.values.back().second == "$DWGCODEPAGE")
        record.codePage = "CP" + value.substr(std::min(value.find_first_of("0123456789"), value.size()));
      if (number == 70 && !record.values.empty() && record.values.back().second == "$INSUNITS")
        record.unit = RCL::Trim(value) == "2" || RCL::Trim(value) == "21" ? foot : 1;
      record.isSound = record.isSound && IsSound(record, number, value);
      if (number != 999) record.values.emplace_back(number, value);
      continue;
    }
    finish();
    record.type = RCL::Trim(value);
    record.values.clear();
    record.isSound = true;
    if (record.type == "EOF") return true;
  }
  return false;
}

double GetUserFoot() {
  constexpr double foot = 0.3048, otherFoot = 1e-5;
  double unit = 1;
  const bool isLength = GUI::String2Value(L"1", GUI::ComboLineCtrlC::IC_Chainage, unit);
  return isLength && std::abs(unit - foot) < otherFoot ? unit : 1;
}

void AddFace(const RecordS& record, FacesT& faces) {
  std::array<ZETA::Vector3T, 4> p{record.GetPoint(10), record.GetPoint(11), record.GetPoint(12), record.GetPoint(13)};
  if (std::isnan(p[3].x)) p[3] = p[2];
  const auto isSame = [](const auto& a, const auto& b) { return a.x == b.x && a.y == b.y && a.z == b.z; };
  faces.push_back({p[0], p[1], p[2]});
  if (!isSame(p[3], p[2]) && !isSame(p[3], p[0])) faces.push_back({p[0], p[2], p[3]});
}

namespace {
using PointT = ZETA::Vector3T;
using MatrixT = ZETA::Matrix4C;
constexpr int DEEPEST = 16;              // blocks in blocks; a block may even hold itself
constexpr size_t MOST_SHAPES = 1 << 25;  // a few small blocks can be inserted without end

struct InsertS {
  StringC block;
  MatrixT place;  // without the step of rows and columns
  int columns = 1, rows = 1;
  PointT column, row;  // from one to the next
};
struct ContentS : ShapesS {
  PointT base;
  std::vector<InsertS> inserts;
};

MatrixT Move(const PointT& by) {
  MatrixT m;
  m.m[0][3] = by.x, m.m[1][3] = by.y, m.m[2][3] = by.z;
  return m;
}
// From the own system of flat entities, which their normal defines.
MatrixT GetOwnSystem(const RecordS& r) {
  using QTN::Get, QTN::Unit;
  const PointT z = Unit({r.GetNumber(210, 0), r.GetNumber(220, 0), r.GetNumber(230, 1)});
  constexpr double nearVertical = 1.0 / 64;
  const PointT side = std::abs(z.x) < nearVertical && std::abs(z.y) < nearVertical ? PointT{0, 1, 0} : PointT{0, 0, 1};
  const PointT x = Unit(Cross(side, z)), y = Cross(z, x);
  MatrixT m;
  for (int axis = 0; axis < 3; ++axis)
    m.m[axis][0] = Get(x, axis), m.m[axis][1] = Get(y, axis), m.m[axis][2] = Get(z, axis);
  return m;
}
InsertS MakeInsert(const RecordS& r) {
  InsertS insert;
  const double angle = r.GetNumber(50, 0) * std::numbers::pi / 180;
  const MatrixT own = GetOwnSystem(r);
  MatrixT turn, scale;
  turn.m[0][0] = turn.m[1][1] = std::cos(angle);
  turn.m[1][0] = std::sin(angle), turn.m[0][1] = -turn.m[1][0];
  for (int axis = 0; axis < 3; ++axis) scale.m[axis][axis] = r.GetNumber(41 + axis, 1);
  insert.block = r.GetText(2);
  insert.place = own * Move(r.GetPoint(10)) * turn * scale;
  insert.columns = std::clamp(r.GetInteger(70, 1), 1, 32767), insert.rows = std::clamp(r.GetInteger(71, 1), 1, 32767);
  insert.column = (own * turn).Apply({r.GetNumber(44, 0), 0, 0});
  insert.row = (own * turn).Apply({0, r.GetNumber(45, 0), 0});
  return insert;
}

class ShapeReaderC {
 public:
  bool Take(const RecordS& r) {
    const bool isBlock = r.section == "BLOCKS";
    if (!isBlock && r.section != "ENTITIES") return true;
    if (r.type == "BLOCK") m_name = r.GetText(2), m_blocks[m_name].base = r.GetPoint(10);
    ContentS& content = isBlock ? m_blocks[m_name] : m_drawing;
    if (r.type == "3DFACE") AddFace(r, content.faces);
    if (r.type == "POINT") content.points.push_back(r.GetPoint(10));
    if (r.type == "INSERT") content.inserts.push_back(MakeInsert(r));
    if (r.type == "POLYLINE" && !AddMesh(r, content.faces)) return false;
    const bool isPlaced =
        r.type == "3DFACE" || r.type == "POINT" || r.type == "INSERT" || r.type == "BLOCK" || r.type == "POLYLINE";
    return r.isSound || !isPlaced;
  }
  // False: more than anybody draws.
  bool Expand(ShapesS& out) const { return Expand(m_drawing, MatrixT(), 0, out); }

 private:
  enum FlagT { F_ClosedM = 1, F_Grid = 16, F_ClosedN = 32, F_Polyface = 64 };
  static bool AddMesh(const RecordS& r, FacesT& faces) {  // true also for a line; false: a vertex can't be read
    constexpr int place = 64, part = 128, splineFrame = 16;
    const int flags = r.GetInteger(70);
    if (!(flags & (F_Grid | F_Polyface))) return true;
    std::vector<PointT> places;
    const auto addQuad = [&](std::array<int, 4> corners) {  // from 1; 0: none; negative: an edge is hidden
      std::vector<PointT> points;
      for (const int corner : corners) {
        const auto index = size_t(std::abs(corner));
        if (index > 0 && index <= places.size()) points.push_back(places[index - 1]);
      }
      for (size_t i = 2; i < points.size(); ++i) faces.push_back({points[0], points[i - 1], points[i]});
    };
    for (const RecordS& vertex : r.vertices) {
      const int kind = vertex.GetInteger(70);
      if ((flags & F_Polyface) && (kind & part) && !(kind & place))
        addQuad({vertex.GetInteger(71), vertex.GetInteger(72), vertex.GetInteger(73), vertex.GetInteger(74)});
      else if (!(kind & splineFrame))
        places.push_back(vertex.GetPoint(10));
    }
    const int columns = r.GetInteger(72), rows = columns > 0 ? int(places.size()) / columns : 0;
    for (int m = 0; (flags & F_Grid) && m < rows - !(flags & F_ClosedM); ++m) {
      for (int n = 0; n < columns - !(flags & F_ClosedN); ++n) {
        const auto at = [&](int row, int column) { return row % rows * columns + column % columns + 1; };
        addQuad({at(m, n), at(m + 1, n), at(m + 1, n + 1), at(m, n + 1)});
      }
    }
    return std::ranges::all_of(r.vertices, &RecordS::isSound);
  }

  bool Expand(const ContentS& content, const MatrixT& place, int depth, ShapesS& out) const {
    if (out.faces.size() + out.points.size() + content.faces.size() + content.points.size() > MOST_SHAPES) return false;
    for (const auto& face : content.faces)
      out.faces.push_back({place.Apply(face[0]), place.Apply(face[1]), place.Apply(face[2])});
    for (const auto& point : content.points) out.points.push_back(place.Apply(point));
    for (const InsertS& insert : content.inserts) {
      const auto block = m_blocks.find(insert.block);
      if (block == m_blocks.end() || depth == DEEPEST) continue;
      const MatrixT inner = insert.place * Move(-1 * block->second.base);
      for (int row = 0; row < insert.rows; ++row) {
        for (int column = 0; column < insert.columns; ++column) {
          const MatrixT at = place * Move(double(column) * insert.column + double(row) * insert.row) * inner;
          if (++m_steps > MOST_SHAPES || !Expand(block->second, at, depth + 1, out)) return false;
        }
      }
    }
    return true;
  }

  ContentS m_drawing;
  std::map<StringC, ContentS> m_blocks;
  StringC m_name;  // of the block that is being read
  mutable size_t m_steps = 0;
};
}

bool ReadShapes(const std::filesystem::path& path, ShapesS& shapes, const ReportT& report) {
  ShapeReaderC reader;
  bool isGood = true;
  const auto take = [&](const RecordS& record) { isGood = reader.Take(record) && isGood; };
  return Read(path, take, report) && isGood && reader.Expand(shapes);
}

bool WriteFaces(const std::filesystem::path& path, const FacesT& faces) {
  auto unfinished = path;
  unfinished += ".part";
  std::error_code error;
  std::filesystem::remove(unfinished, error);  // a link of that name leads elsewhere
  {
    std::ofstream file(unfinished, std::ios::binary);
    file << "0\r\nSECTION\r\n2\r\nENTITIES\r\n";
    char text[64];
    for (const auto& face : faces) {
      file << "0\r\n3DFACE\r\n8\r\n0\r\n";
      for (int corner = 0; corner < 4; ++corner) {
        const auto& p = face[size_t(std::min(corner, 2))];
        for (const auto& [code, value] : {std::pair(10, p.x), std::pair(20, p.y), std::pair(30, p.z)}) {
          const auto end = std::to_chars(text, text + sizeof text, value, std::chars_format::fixed, 3).ptr;
          file << code + corner << "\r\n" << std::string_view(text, size_t(end - text)) << "\r\n";
        }
      }
    }
    file << "0\r\nENDSEC\r\n0\r\nEOF\r\n";
    file.close();
    if (!file) return std::filesystem::remove(unfinished, error), false;
  }
  std::filesystem::rename(unfinished, path, error);
  return !error;
}
}
