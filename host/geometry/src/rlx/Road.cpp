// Road design: each line is the place at which an element begins; it ends where the next one begins.
#include "rlx/Units.h"

namespace RLX {
namespace {
enum ElementT { Straight, Curve, SpiralIn, SpiralOut, CurveIn, CurveOut, Parabola, End };
struct KeywordT {
  const wchar_t* text;
  ElementT element;
  bool inPlan, inProfile;
};
constexpr KeywordT KEYWORDS[] = {{L"STRAIGHT", Straight, true, true},  {L"CURVE", Curve, true, true},
                                 {L"SPIRIN", SpiralIn, true, false},   {L"SPIROUT", SpiralOut, true, false},
                                 {L"CURVEIN", CurveIn, true, false},   {L"CURVEOUT", CurveOut, true, false},
                                 {L"PARABOLA", Parabola, false, true}, {L"EOP", End, true, true}};

struct BeginT {
  ElementT element = End;
  double chainage = 0, x = 0, y = 0, first = 0, second = 0;
};

// False: a word is missing or can't be read.
bool ReadBegin(const LineC& line, bool isProfile, BeginT& b) {
  // The unit of the line's first coordinate word holds for all its lengths, chainage and radii
  // included. If there is none, 0 makes GetLength use the unit of each word itself.
  const char unit = line.GetUnit();
  const auto length = [&](int index, double& value) {
    const WordC* word = line.Find(index);
    const auto read = word ? word->GetLength(unit) : std::nullopt;
    if (read) value = *read;
    return read.has_value();
  };
  const WordC* keyword = line.Find(71);
  if (!keyword || !length(11, b.chainage)) return false;
  const auto* known = std::find_if(std::begin(KEYWORDS), std::end(KEYWORDS), [&](const KeywordT& k) {
    // The same keyword table serves both kinds of file, so a PARABOLA in a plan or a SPIRIN in a
    // profile counts as unknown.
    return (isProfile ? k.inProfile : k.inPlan) && keyword->GetText() == StringC(k.text);
  });
  if (known == std::end(KEYWORDS)) return false;
  b.element = known->element;
  // Word 72 is read if present, but only CURVE and PARABOLA can't do without it. x stays 0 here,
  // because Read derives it from the chainage.
  if (isProfile) return length(83, b.y) && (length(72, b.first) || b.element == Straight || b.element == End);
  const bool hasSecond = b.element == CurveIn || b.element == CurveOut;
  // Word 73 must be there, though its value isn't used. CURVEIN and CURVEOUT need a second radius
  // from word 74.
  return line.Find(73) && length(81, b.x) && length(82, b.y) && length(72, b.first) &&
         (!hasSecond || length(74, b.second));
}

// Positive radii turn right. The arc whose length is that of the chainages may be more than half a circle.
bool AddArc(const BeginT& b, const GMP::Point3DC& from, const GMP::Point3DC& to, double length,
            GMP::Polyline2DC& line) {
  GMP::CircularArcC arc;
  const bool clockwise = b.first > 0;
  if (arc.Create(from, to, b.first, clockwise) != 0) return false;
  const double circle = 2 * std::numbers::pi * std::abs(b.first);
  // Two arcs with the same radius and sense join the points, and together they make a full circle;
  // the one closer to the chainages is taken. With radius 100 the circle is 628.32. If the first
  // arc is 157.08 and the chainages are 471 apart, the other one misses by 0.24 against 313.92 and
  // wins.
  if (std::abs(circle - arc.GetLength() - length) < std::abs(arc.GetLength() - length)) {
    const GMP::Point3DC& minor = arc.GetCentrePoint();  // the other centre lies on the other side of the chord
    // Mirrors the centre in the middle of the chord: for (0, 0) and (100, 100) with centre (100,
    // 0) this gives (0, 100).
    const GMP::Point3DC centre(from.GetX() + to.GetX() - minor.GetX(), from.GetY() + to.GetY() - minor.GetY());
    if (arc.Create(from, to, centre, clockwise) != 0) return false;
  }
  return line.AddSegment(arc) == 0;
}

bool AddElement(const BeginT& b, const BeginT& next, bool isProfile, GMP::Polyline2DC& line) {
  const GMP::Point3DC from(b.x, b.y), to(next.x, next.y);
  // For a spiral, first is the clothoid parameter A, and A² / L is the radius at its curved end:
  // 200 and a length of 100 give 400. With length 0 the quotient is meaningless, but the next test
  // returns before it is used.
  const double length = next.chainage - b.chainage, spiral = b.first * b.first / length;
  // An arc between two transitions may have no length.
  if (!(length > 0)) return length == 0 && b.x == next.x && b.y == next.y && b.element != End;
  if (b.element == Straight) return line.AddSegment(GMP::LineC(from, to)) == 0;
  if (b.element == Parabola) {
    GMP::Parabola2C parabola;
    return parabola.Create(from, to, b.first) == 0 && line.AddSegment(parabola) == 0;
  }
  if (b.element == Curve && isProfile) {  // a crest has a negative value
    GMP::CircularArcC arc;
    // The sense is the reverse of that in plan: here a negative radius runs clockwise.
    return arc.Create(from, to, b.first, b.first < 0) == 0 && line.AddSegment(arc) == 0;
  }
  if (b.element == Curve) return AddArc(b, from, to, length, line);
  // NaN stands for the end without a radius. SPIRIN with A = 200 over 100 m goes from NaN to 400,
  // SPIROUT from 400 to NaN, while CURVEIN and CURVEOUT take both radii from the line.
  const double none = GMP::NaN(), start = b.element == SpiralIn ? none : b.element == SpiralOut ? spiral : b.first;
  const double end = b.element == SpiralIn ? spiral : b.element == SpiralOut ? none : b.second;
  GMP::TransitionCurveC curve;
  // Squaring lost the sign of A, so the turn is taken from first itself. An EOP followed by a
  // further line fails here.
  return b.element != End && curve.Create(from, to, start, end, length, b.first > 0) == 0 &&
         line.AddSegment(curve) == 0;
}

ReadResultT Read(const std::filesystem::path& path, bool isProfile, std::optional<double> startChainage, RoadLineC& out,
                 int* badLine) {
  out = RoadLineC();
  if (badLine) *badLine = 0;
  const auto lines = ReadLines(path);
  if (!lines) return RR_NoFile;
  RoadLineC road;
  std::optional<BeginT> last;
  bool hasHead = false;
  for (size_t i = 0; i < lines->size(); ++i) {
    // Stores the place of the line, counted from 1, if the caller wants it, and passes the result
    // through.
    const auto fail = [&](ReadResultT result) { return badLine ? *badLine = int(i) + 1 : 0, result; };
    StringC text = (*lines)[i];
    text.Trim();
    if (text.IsEmpty()) continue;
    const auto line = LineC::Parse((*lines)[i]);
    // The first line that isn't blank must be the head, with name, kind and coordinate type; what
    // follows is elements.
    if (!hasHead) {
      const WordC *kind = line ? line->Find(42) : nullptr, *coordinates = line ? line->Find(43) : nullptr,
                  *name = line ? line->Find(41) : nullptr;
      const bool isMine = kind && coordinates && name &&
                          kind->GetText() == StringC(isProfile ? L"VALIGNM" : L"HZALIGNM") &&
                          coordinates->GetText() == StringC(L"STACOORD");
      if (!isMine) return fail(RR_OtherKind);
      road.name = name->GetText();
      hasHead = true;
      continue;
    }
    BeginT begin;
    if (!line || !ReadBegin(*line, isProfile, begin)) return fail(RR_BadLine);
    if (!last) road.startChainage = begin.chainage;
    // Profile points are placed by their distance from the start: chainage 1250 with a start of
    // 1000 gives x = 250. road.startChainage keeps the unshifted value.
    if (isProfile) begin.x = begin.chainage - startChainage.value_or(0);
    // An element can be added only once the next line tells where it ends, so the last line
    // contributes just its point.
    if (last && !AddElement(*last, begin, isProfile, road.line)) return fail(RR_BadElement);
    last = begin;
  }
  if (!hasHead) return RR_OtherKind;
  // Reached with a head alone or a single element line, for instance; badLine stays 0, as no one
  // line is to blame.
  if (road.line.IsEmpty()) return RR_BadElement;
  out = road;
  // The road is handed out even when EOP is missing, so RR_NoEnd comes with a filled result,
  // unlike the other failures.
  return last->element == End ? RR_Ok : RR_NoEnd;
}
}

ReadResultT ReadAlignment(const std::filesystem::path& path, RoadLineC& out, int* badLine) {
  return Read(path, false, {}, out, badLine);
}
ReadResultT ReadProfile(const std::filesystem::path& path, double startChainage, RoadLineC& out, int* badLine) {
  return Read(path, true, startChainage, out, badLine);
}
}
