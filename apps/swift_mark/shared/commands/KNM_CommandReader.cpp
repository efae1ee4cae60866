#include "commands/KNM_CommandReader.h"

#include "base/HostTexts.h"
#include "base/Zeta.h"
#include "geometry/Cvt.h"
#include "gtk/model/GTK_Model.h"
#include "gui/ComboLine.h"
#include "gui/Config.h"
#include "gui/ValueText.h"
#include "job/Filters.h"
#include "job/KeptPoint.h"

namespace KNM {
namespace {
constexpr wchar_t QUOTE = L'"';
constexpr wchar_t JOINT[] = L" - ";
constexpr double PI = ZETA::PI;

// Where it stands next outside quotation marks; the length of the text when it doesn't.
int FindOutside(const StringC& text, int from, const StringC& what) {
  bool isQuoted = false;
  for (int i = from; i < text.GetLength(); ++i) {
    if (text.GetAt(i) == QUOTE) isQuoted = !isQuoted;
    if (!isQuoted && text.Mid(i, what.GetLength()) == what) return i;
  }
  return text.GetLength();
}
StringC Unquote(StringC word) {
  word.Trim();
  const int n = word.GetLength();
  return n >= 2 && word.GetAt(0) == QUOTE && word.GetAt(n - 1) == QUOTE ? word.Mid(1, n - 2) : word;
}

bool AreDigits(const StringC& text) {
  return !text.IsEmpty() &&
         std::all_of(text.str().begin(), text.str().end(), [](wchar_t c) { return c >= L'0' && c <= L'9'; });
}
bool ToNumber(StringC text, double& value) {
  const bool isNegative = text.Left(1) == L"-";
  if (isNegative || text.Left(1) == L"+") text = text.Mid(1);
  const int point = text.Find(L'.');
  const StringC whole = point < 0 ? text : text.Left(point), part = point < 0 ? StringC() : text.Mid(point + 1);
  if ((whole.IsEmpty() && part.IsEmpty()) || (!whole.IsEmpty() && !AreDigits(whole)) ||
      (!part.IsEmpty() && !AreDigits(part)))
    return false;
  double read = 0;
  if (!(StringC(L"0") + whole + StringC(L".") + part + StringC(L"0")).ToDouble(read)) return false;
  value = isNegative ? -read : read;
  return true;
}

// In the length unit of the user. Feet and inches are typed as feet.inches, with two digits for the inches.
bool ToMetres(const StringC& text, double& metres) {
  struct UnitS {
    int code;
    bool hasInches;
  };
  static const std::map<int, UnitS> OTHERS = {{0, {0, false}}, {1, {4, false}},  {3, {3, false}},  {5, {1, false}},
                                              {6, {2, false}}, {19, {5, false}}, {20, {6, false}}, {21, {7, false}},
                                              {4, {3, true}},  {12, {3, true}},  {13, {3, true}},  {14, {3, true}},
                                              {15, {3, true}}, {16, {3, true}},  {18, {3, true}}};
  const auto known = OTHERS.find(GUI::ConfigC::Instance()->GetDistanceUnit());
  const UnitS unit = known == OTHERS.end() ? UnitS{4, true} : known->second;
  double value = 0;
  const int slash = text.Find(L'/');
  if (slash > 0) {
    const StringC above = text.Left(slash), below = text.Mid(slash + 1);
    double divisor = 0;
    if (!AreDigits(above) || !AreDigits(below) || !above.ToDouble(value) || !below.ToDouble(divisor) || divisor == 0)
      return false;
    value /= unit.hasInches ? divisor * 12 : divisor;
  } else {
    if (!ToNumber(text, value)) return false;
    if (unit.hasInches) {
      const double feet = std::trunc(value), inches = (value - feet) * 100;
      if (std::abs(inches) >= 12 - 1e-6) return false;
      value = feet + inches / 12;
    }
  }
  metres = ZETA::ConvertLength(value, unit.code, 0);
  return true;
}
bool ToAngle(const StringC& text, double& radians) {  // 45.75 has too many minutes in degrees, minutes, seconds
  double number = 0;
  return ToNumber(text, number) && GUI::String2Value(text, GUI::ComboLineCtrlC::IC_Angle, radians);
}
bool ToBearing(const StringC& text, double& azimuth) {
  const struct {
    unsigned prefix;
    double start, sign;
  } quadrants[] = {
      {HOST_NorthEast, 0, 1}, {HOST_NorthWest, 2 * PI, -1}, {HOST_SouthWest, PI, 1}, {HOST_SouthEast, PI, -1}};
  for (const auto& quadrant : quadrants) {
    const StringC prefix = HostText(quadrant.prefix);
    double angle = 0;
    if (text.Left(prefix.GetLength()).Compare(prefix, false) != 0 || !ToAngle(text.Mid(prefix.GetLength()), angle))
      continue;
    azimuth = quadrant.start + quadrant.sign * angle;
    return true;
  }
  return false;
}

GMP::Point3DC ToPoint(const FoundPointS& point) {
  GMP::Point3DC at = GMP::ToPoint(point.place);
  at.SetID(int(point.uniqueId));
  return at;
}
bool HasHeight(const GMP::Point3DC& p) { return !std::isnan(p.GetZ()); }

// What stands around the last number of an id: "A-12b" gives "A-#b". Without a number: "".
std::wstring GetStem(const StringC& id) {
  constexpr std::wstring_view digits = L"0123456789";
  const std::wstring& text = id.str();
  const size_t last = text.find_last_of(digits);
  if (last == std::wstring::npos) return {};
  const size_t before = text.find_last_not_of(digits, last);
  return text.substr(0, before == std::wstring::npos ? 0 : before + 1) + L"#" + text.substr(last + 1);
}

bool MatchesStar(std::wstring_view text, std::wstring_view pattern) {
  size_t t = 0, p = 0, star = std::wstring_view::npos, resume = 0;
  while (t < text.size()) {
    if (p < pattern.size() && pattern[p] == L'*') {
      star = p++;
      resume = t;
    } else if (p < pattern.size() && pattern[p] == text[t]) {
      ++p, ++t;
    } else if (star != std::wstring_view::npos) {
      p = star + 1;
      t = ++resume;
    } else {
      return false;
    }
  }
  return pattern.find_first_not_of(L'*', p) == std::wstring_view::npos;
}

// Shorter ids first, so 9 before 10.
bool IsPointIdBefore(const StringC& a, const StringC& b) {
  return a.GetLength() != b.GetLength() ? a.GetLength() < b.GetLength() : a < b;
}

// A reference has heights when all points of its profile have one: distance from the start, height.
bool SetGeometry(ReferenceLineS& line, const Ptr<GMP::Polyline3DC>& plan, std::span<const GMP::Point3DC> profile) {
  if (std::ranges::any_of(profile, [](const GMP::Point3DC& at) { return std::isnan(at.GetY()); })) {
    line.geometry = new GMP::Polyline2DC(*plan);
    return true;
  }
  for (size_t i = 1; i < profile.size(); ++i)
    if (plan->GetProfile()->AddSegment(GMP::LineC(profile[i - 1], profile[i])) < 0) return false;
  line.geometry = plan;
  return true;
}
}

// ---- texts

StringC JoinArguments(std::span<const ArgumentS> arguments) {
  static constexpr const wchar_t* SIGNS[] = {L"", L"+", L"-", L"*", L"/"};
  StringC text;
  for (const ArgumentS& argument : arguments) {
    if (!text.IsEmpty()) text += L' ';
    text += StringC(SIGNS[argument.op]) + argument.text;
  }
  return text;
}

StringC QuoteId(const StringC& id) {
  const bool isPlain =
      id.FindOneOf(L" -*") < 0 && id.Find(L"..") < 0 && id.Right(1) != L"." && StringC(L"+/").Find(id.Left(1)) != 0;
  return isPlain || id.IsEmpty() ? id : StringC(L"\"") + id + StringC(L"\"");
}

StringC JoinCorners(std::span<const CornerS> corners, bool isClosed) {
  StringC word;
  for (const CornerS& corner : corners) {
    if (!word.IsEmpty()) word += corner.isRange ? L".." : L"-";
    word += QuoteId(corner.id);
  }
  return isClosed ? word + StringC(L".") : word;
}

// ---- points

CommandReaderC::CommandReaderC(ODM::DbDatabaseC* job, MAT::DistanceKindT kind) : m_job(job), m_distanceKind(kind) {}

bool CommandReaderC::Fail(int number, const StringC& text) {
  if (!m_problem.number) m_problem = {number, text};
  return false;
}

void CommandReaderC::SetKnownPoints(const std::vector<NamedPointS>& points) {
  m_known = points;
  std::erase_if(m_known, [this](const NamedPointS& point) {
    return !m_job || !m_job->Get<ODM::DbTechnicalPointC>(point.uniqueId).IsValid();
  });
  m_all.reset();
}

ODM::DbTechnicalPointRefC CommandReaderC::GetPoint(const StringC& id) const {
  if (!m_job || id.IsEmpty()) return {};
  const auto known = std::ranges::find(m_known, id, &NamedPointS::id);
  if (known != m_known.end()) return ODM::KeptPointC(m_job->Get<ODM::DbTechnicalPointC>(known->uniqueId)).Get();
  return m_job->FindTechnicalPoint(id, SDI::PositionC::CCF_All);
}

StringC CommandReaderC::GetJoint(const StringC& word) const {
  for (int at = 0; at <= word.GetLength();) {
    const int end = FindOutside(word, at, JOINT);
    const StringC id = word.Mid(at, end - at);
    if (id != word && id.Find(L'-') >= 0 && HasPoint(id)) return JOINT;
    at = end + int(std::size(JOINT)) - 1;
  }
  return L"-";
}

std::vector<StringC> CommandReaderC::SplitIds(const StringC& word, size_t least) const {
  if (least < 2 && HasPoint(word)) return {word};
  const StringC joint = GetJoint(word);
  std::vector<StringC> ids;
  for (int at = 0; at <= word.GetLength();) {
    const int end = FindOutside(word, at, joint);
    ids.push_back(Unquote(word.Mid(at, end - at)));
    if (ids.back().IsEmpty()) return {};
    at = end + joint.GetLength();
  }
  return ids;
}

// Behind 1-2 comes the centre of an arc, or its radius. A-1 is an id, unless the job has A and 1, too.
bool CommandReaderC::HasEnds(const StringC& word) const {
  const std::vector<StringC> ids = SplitIds(word, 2);
  return ids.size() > 1 &&
         (!HasPoint(word) || std::ranges::all_of(ids, [this](const StringC& id) { return HasPoint(id); }));
}

ArgumentsT CommandReaderC::Split(const StringC& command, CommandKindT kind) const {
  const StringC signs = kind == CK_PointRange ? L"+-" : L"+-*/";  // a star is part of a pattern there
  const bool isSum = kind != CK_PointRange && kind != CK_Line && kind != CK_Arc;
  ArgumentsT arguments;
  TYPE_ArgumentOperatorT before = AO_None;  // with a blank behind it
  bool joinsIds = false;                    // what a sign between blanks does next
  for (int at = 0; at < command.GetLength();) {
    const int end = FindOutside(command, at, L" ");
    StringC word = command.Mid(at, end - at);
    at = end + 1;
    if (word.IsEmpty()) continue;
    auto op = std::exchange(before, AO_None);
    const bool isJoined = op == AO_Subtract && joinsIds && (!isSum || HasPoint(Unquote(word)));
    if (op == AO_None) {
      op = TYPE_ArgumentOperatorT(signs.Find(word.GetAt(0)) + 1);
      if (op != AO_None) word = word.Mid(1);
    }
    if (word.IsEmpty()) {
      before = op;
    } else if (isJoined) {
      arguments.back().text += StringC(JOINT) + word;
      joinsIds = !isSum;
    } else {
      arguments.push_back({op, word});
      const bool isFirst = arguments.size() == 1;
      const StringC id = Unquote(word);
      if (isSum)  // of A-1 - S the first can be nothing but an id
        joinsIds = id.Find(L'-') > 0 && HasPoint(id) && !HasEnds(word);
      else
        joinsIds = kind == CK_PointRange || (isFirst && (kind == CK_Line || !HasEnds(word)));
    }
  }
  return arguments;
}

bool CommandReaderC::FindPoint(const StringC& id, FoundPointS& found) {
  const ODM::DbTechnicalPointRefC point = GetPoint(id);
  if (!point.IsValid()) return Fail(9303, Text(M_KNM_NO_SUCH_POINT, id));
  m_names.push_back({id, point.GetUniqueId()});
  found = {id, point.GetUniqueId(), {}};
  if (!GTK::GtkModelC::TransformToLocalGrid(point, found.place, false)) return Fail(9327, HostText(HOST_NotConverted));
  if (found.place.GetNumOfDimensions() < 2) return Fail(9327, Text(M_KNM_POINT_WITHOUT_PLACE));
  return true;
}

bool CommandReaderC::FindPoints(const std::vector<StringC>& ids, std::vector<FoundPointS>& found) {
  for (size_t i = 0; i < ids.size(); ++i) {
    if (std::find(ids.begin(), ids.begin() + ptrdiff_t(i), ids[i]) != ids.begin() + ptrdiff_t(i))
      return Fail(9330, Text(M_KNM_SAME_IDS));
  }
  for (const StringC& id : ids) {
    FoundPointS point;
    if (!FindPoint(id, point)) return false;
    found.push_back(point);
    m_points.push_back(point);
  }
  return true;
}

bool CommandReaderC::GetWay(const FoundPointS& from, const FoundPointS& to, double& azimuth, double& distance) {
  if (m_distanceKind == MAT::DK_Ground && !CVT::GetActiveDefinition()->projection)
    return Fail(9328, Text(M_KNM_NO_GROUND_DISTANCE));
  double zenith = 0, slope = 0, height = 0;
  const MAT::ResultT result =
      MAT::Inverse(azimuth, zenith, slope, distance, height, from.place, to.place, m_distanceKind);
  if (result == MAT::MAT_2DSolution || result == MAT::MAT_3DSolution) return true;
  return Fail(9311, Text(M_KNM_NO_WAY, from.id, to.id));
}

// ---- terms

bool CommandReaderC::Sum(std::span<const ArgumentS> arguments, ConvertT convert, double& sum) {
  std::vector<double> terms;
  for (const ArgumentS& argument : arguments) {
    double value = 0;
    if (argument.op == AO_Multiply || argument.op == AO_Divide) {
      if (terms.empty() || !ToNumber(argument.text, value) || (argument.op == AO_Divide && value == 0)) return false;
      terms.back() = argument.op == AO_Multiply ? terms.back() * value : terms.back() / value;
    } else {
      if (!(this->*convert)(argument.text, value)) return false;
      terms.push_back(argument.op == AO_Subtract ? -value : value);
    }
  }
  sum = std::accumulate(terms.begin(), terms.end(), 0.0);
  return !terms.empty() && std::isfinite(sum);
}

bool CommandReaderC::ToDistance(const StringC& text, double& metres) {
  if (ToMetres(text, metres)) return true;
  const std::vector<StringC> ids = SplitIds(text, 2);
  std::vector<FoundPointS> points;
  double azimuth = 0;
  return ids.size() == 2 && FindPoints(ids, points) && GetWay(points[0], points[1], azimuth, metres);
}

bool CommandReaderC::ToAzimuth(const StringC& text, double& azimuth) {
  if (ToAngle(text, azimuth)) return true;
  const std::vector<StringC> ids = SplitIds(text, 2);
  std::vector<FoundPointS> points;
  double distance = 0, back = 0;
  if (ids.size() == 1) return ToBearing(text, azimuth);
  if (ids.size() != 2 && ids.size() != 3) return false;
  if (!FindPoints(ids, points)) return false;
  if (ids.size() == 2) return GetWay(points[0], points[1], azimuth, distance);
  if (!GetWay(points[1], points[2], azimuth, distance) || !GetWay(points[1], points[0], back, distance)) return false;
  azimuth -= back;
  MAT::AdjustAngle(azimuth);
  return true;
}

bool CommandReaderC::ToSlope(const StringC& text, double& percent) {
  if (ToNumber(text, percent)) return true;
  const std::vector<StringC> ids = SplitIds(text, 2);
  std::vector<FoundPointS> points;
  if (ids.size() != 2 || !FindPoints(ids, points)) return false;
  for (const FoundPointS& point : points) {
    if (point.place.GetNumOfDimensions() < 3) return Fail(9335, Text(M_KNM_POINT_HAS_NO_HEIGHT, point.id));
  }
  const GMP::Point3DC from = ToPoint(points[0]), to = ToPoint(points[1]);
  const double distance = MAT::GetPlanDistance(from, to);
  if (distance < 1e-4) return Fail(9336, Text(M_KNM_NO_SLOPE, points[0].id, points[1].id));
  percent = (to.GetZ() - from.GetZ()) / distance * 100;
  return true;
}

bool CommandReaderC::SumDistance(std::span<const ArgumentS> arguments, double& metres) {
  return Sum(arguments, &CommandReaderC::ToDistance, metres);
}
bool CommandReaderC::SumAzimuth(std::span<const ArgumentS> arguments, double& radians) {
  if (!Sum(arguments, &CommandReaderC::ToAzimuth, radians)) return false;
  MAT::AdjustAngle(radians);
  return true;
}
bool CommandReaderC::SumSlope(std::span<const ArgumentS> arguments, double& percent) {
  return Sum(arguments, &CommandReaderC::ToSlope, percent);
}

// ---- lines

bool CommandReaderC::SplitCorners(const StringC& word, std::vector<CornerS>& corners, bool& isClosed) const {
  corners.clear();
  isClosed = word.Right(1) == L"." && word.Right(2) != L"..";
  const StringC text = isClosed ? word.Left(word.GetLength() - 1) : word, joint = GetJoint(text);
  bool isRange = false;
  for (int at = 0; at <= text.GetLength();) {
    const int dash = FindOutside(text, at, joint), dots = FindOutside(text, at, L"..");
    const int end = std::min(dash, dots);
    const StringC id = Unquote(text.Mid(at, end - at));
    if (id.IsEmpty()) return false;
    corners.push_back({id, isRange});
    isRange = end < text.GetLength() && dots < dash;
    at = end + (isRange ? 2 : joint.GetLength());
  }
  return !isRange;
}

bool CommandReaderC::ExpandLine(const StringC& word, std::vector<StringC>& ids) {
  std::vector<CornerS> corners;
  bool isClosed = false;
  if (!SplitCorners(word, corners, isClosed)) return false;
  for (const CornerS& corner : corners) {
    if (!corner.isRange) {
      ids.push_back(corner.id);
      continue;
    }
    for (const StringC& end : {StringC(ids.back()), corner.id}) {
      if (!HasPoint(end)) return Fail(9303, Text(M_KNM_NO_SUCH_POINT, end));
    }
    const auto range = GetRange(ids.back(), corner.id);
    for (size_t i = 1; i < range.size(); ++i) ids.push_back(range[i]->id);
  }
  if (isClosed && ids.size() > 2) ids.push_back(ids.front());
  if (ids.size() > MAX_CORNERS) return Fail(9333, Text(M_KNM_TOO_MANY_CORNERS, MAX_CORNERS));
  return ids.size() > 1;
}

bool CommandReaderC::BuildLine(const std::vector<StringC>& ids, ReferenceLineS& line) {
  std::vector<GMP::Point3DC> corners;
  for (size_t i = 0; i < ids.size(); ++i) {
    if (i > 0 && ids[i] == ids[i - 1]) return Fail(9330, Text(M_KNM_SAME_IDS));
    FoundPointS point;
    if (!FindPoint(ids[i], point)) return false;
    GMP::Point3DC corner = ToPoint(point);
    if (!HasHeight(corner) && !corners.empty()) corner.SetZ(corners.back().GetZ());
    if (!corners.empty() && MAT::GetPlanDistance(corners.back(), corner) < 1e-4)
      return Fail(9320, Text(M_KNM_SAME_PLACE, ids[i - 1], ids[i]));
    corners.push_back(corner);
    line.points.push_back(point.uniqueId);
    m_points.push_back(std::move(point));
  }
  auto plan = MakePtr<GMP::Polyline3DC>();
  std::vector<GMP::Point3DC> profile{{0, corners[0].GetZ()}};
  for (size_t i = 1; i < corners.size(); ++i) {
    const GMP::LineC side(corners[i - 1], corners[i]);
    if (plan->AddSegment(side) < 0) return false;
    line.length += side.GetLength();
    profile.emplace_back(line.length, corners[i].GetZ());
  }
  line.startId = ids.front();
  line.endId = ids.back();
  return SetGeometry(line, plan, profile);
}

bool CommandReaderC::ReadLine(std::span<const ArgumentS> arguments, ReferenceLineS& line) {
  line = {};
  if (arguments.empty() || arguments[0].op == AO_Multiply || arguments[0].op == AO_Divide) return false;
  if (arguments.size() == 1) {
    std::vector<StringC> ids;
    return ExpandLine(arguments[0].text, ids) && BuildLine(ids, line);
  }
  FoundPointS from, to;
  double azimuth = 0;
  if (!FindPoint(Unquote(arguments[0].text), from) || !SumAzimuth(arguments.subspan(1), azimuth)) return false;
  const MAT::ResultT result = MAT::PolarPoint(to.place, from.place, INFINITE_LENGTH, azimuth);
  if (result != MAT::MAT_Ok && result != MAT::MAT_2DSolution && result != MAT::MAT_3DSolution)
    return Fail(9316, Text(M_KNM_NO_LINE_FROM, from.id));
  const GMP::Point3DC start = ToPoint(from);
  GMP::Point3DC end = ToPoint(to);
  end.SetID(0);
  end.SetZ(start.GetZ());
  const GMP::LineC side(start, end);
  auto plan = MakePtr<GMP::Polyline3DC>();
  line.length = side.GetLength();
  line.isInfinite = true;
  line.startId = from.id;
  line.points = {from.uniqueId};
  const GMP::Point3DC profile[] = {{0, start.GetZ()}, {line.length, start.GetZ()}};
  return plan->AddSegment(side) >= 0 && SetGeometry(line, plan, profile);
}

// ---- arcs

bool CommandReaderC::BuildArc(const GMP::CircularArcC& arc, const std::vector<FoundPointS>& on, ReferenceLineS& line) {
  line.length = arc.GetLength();
  line.isClockwise = arc.IsClockwise();
  line.radius = std::abs(arc.GetRadius());
  for (const FoundPointS& point : on) line.points.push_back(point.uniqueId);
  std::vector<GMP::Point3DC> profile;
  for (const FoundPointS& point : on) {
    const GMP::Point3DC at = ToPoint(point);
    GMP::Point3DC foot;
    double along = 0, offset = 0;
    if (&point == &on.back())
      along = line.length;
    else if (&point != &on.front() && arc.ProjectPointToCurve(at, foot, along, offset) < 0)
      return false;
    profile.emplace_back(along, at.GetZ());
  }
  auto plan = MakePtr<GMP::Polyline3DC>();
  return plan->AddSegment(arc) >= 0 && SetGeometry(line, plan, profile);
}

bool CommandReaderC::ReadArc(std::span<const ArgumentS> arguments, ReferenceLineS& line) {
  line = {};
  if (arguments.empty() || arguments.size() > 3 || arguments[0].op == AO_Multiply || arguments[0].op == AO_Divide)
    return false;
  const std::vector<StringC> ends = SplitIds(arguments[0].text, 2);
  std::vector<FoundPointS> on;
  GMP::CircularArcC arc;
  if (arguments.size() == 1) {  // start, middle, end
    if (ends.size() != 3 || !FindPoints(ends, on)) return false;
    if (arc.Create(ToPoint(on[0]), ToPoint(on[1]), ToPoint(on[2])) < 0)
      return Fail(9317, Text(M_KNM_NO_ARC_THROUGH, ends[0], ends[1], ends[2]));
    line.midId = ends[1];
  } else {
    if (ends.size() != 2) return false;
    const ArgumentS& second = arguments[1];
    if (second.op == AO_Multiply || second.op == AO_Divide) return false;
    const std::vector<StringC> centre = SplitIds(second.text);
    const bool isCentre = arguments.size() == 2 && centre.size() == 1 &&
                          (second.text.FindOneOf(L"./") < 0 || HasPoint(centre[0]) || second.text.GetAt(0) == QUOTE);
    if (isCentre) {
      if (!FindPoints({ends[0], ends[1], centre[0]}, on)) return false;
      const FoundPointS middle = on.back();
      on.pop_back();
      if (arc.Create(ToPoint(on[0]), ToPoint(on[1]), ToPoint(middle), second.op != AO_Subtract, 0.001) < 0)
        return Fail(9318, Text(M_KNM_NO_ARC_AROUND, ends[0], ends[1], centre[0]));
      line.centreId = centre[0];
    } else {  // the sign of the first term is the sense of the whole
      ArgumentsT terms(arguments.begin() + 1, arguments.end());
      terms[0].op = AO_None;
      double radius = 0;
      if (!FindPoints(ends, on) || !SumDistance(terms, radius)) return false;
      const bool isClockwise = (radius >= 0) == (second.op != AO_Subtract);
      const GMP::Point3DC from = ToPoint(on[0]), to = ToPoint(on[1]);
      if (MAT::GetPlanDistance(from, to) < 1e-4) return Fail(9329, Text(M_KNM_SAME_PLACE, ends[0], ends[1]));
      if (arc.Create(from, to, std::abs(radius), isClockwise) < 0)
        return Fail(9319, Text(M_KNM_NO_ARC_RADIUS, ends[0], ends[1],
                               GUI::Value2String(std::abs(radius), GUI::ComboLineCtrlC::IC_Distance, true)));
    }
  }
  line.startId = ends.front();
  line.endId = ends.back();
  return BuildArc(arc, on, line);
}

// ---- ranges

const std::vector<CommandReaderC::NamedPointS>& CommandReaderC::GetAllPoints() {
  if (m_all) return *m_all;
  m_all = m_job ? ODM::ReadPointIds(*m_job) : std::vector<NamedPointS>();
  std::erase_if(*m_all, [this](const NamedPointS& point) {
    return std::ranges::find(m_known, point.uniqueId, &NamedPointS::uniqueId) != m_known.end();
  });
  m_all->insert(m_all->begin(), m_known.begin(), m_known.end());
  std::stable_sort(m_all->begin(), m_all->end(),
                   [](const NamedPointS& a, const NamedPointS& b) { return IsPointIdBefore(a.id, b.id); });
  m_all->erase(std::unique(m_all->begin(), m_all->end(),
                           [](const NamedPointS& a, const NamedPointS& b) { return a.id == b.id; }),
               m_all->end());
  return *m_all;
}

std::vector<const CommandReaderC::NamedPointS*> CommandReaderC::GetRange(const StringC& from, const StringC& to) {
  const bool isDown = IsPointIdBefore(to, from);
  const StringC &low = isDown ? to : from, &high = isDown ? from : to;
  // Between A1 and A11 lie A2 and A10, not B1: it is the number that is counted on.
  const std::wstring stem = GetStem(low) == GetStem(high) ? GetStem(low) : std::wstring();
  std::vector<const NamedPointS*> range;
  for (const NamedPointS& point : GetAllPoints()) {
    const bool isBetween = !IsPointIdBefore(point.id, low) && !IsPointIdBefore(high, point.id);
    if (isBetween && (stem.empty() || GetStem(point.id) == stem)) range.push_back(&point);
  }
  if (isDown) std::reverse(range.begin(), range.end());
  return range;
}

bool CommandReaderC::ReadPoints(std::span<const ArgumentS> arguments, std::vector<uint32_t>& ids,
                                std::vector<StringC>& missing) {
  ids.clear();
  missing.clear();
  for (const ArgumentS& argument : arguments) {
    const std::vector<StringC> ends = SplitIds(argument.text);
    std::vector<const NamedPointS*> found;
    const bool areKnown = std::ranges::all_of(ends, [this](const StringC& id) { return HasPoint(id); });
    if (!areKnown && FindOutside(argument.text, 0, L"*") < argument.text.GetLength()) {  // also P-*
      for (const NamedPointS& point : GetAllPoints())
        if (MatchesStar(point.id.str(), argument.text.str())) found.push_back(&point);
      if (found.empty()) missing.push_back(argument.text);
    } else if (ends.size() == 1) {
      const auto point = GetPoint(ends[0]);
      if (point.IsValid())
        ids.push_back(point.GetUniqueId()), m_names.push_back({ends[0], ids.back()});
      else
        missing.push_back(ends[0]);
    } else if (ends.size() == 2) {
      std::ranges::copy_if(ends, std::back_inserter(missing), [this](const StringC& end) { return !HasPoint(end); });
      found = GetRange(ends[0], ends[1]);
      for (const NamedPointS* point : found) m_names.push_back(*point);
    } else {
      missing.push_back(argument.text);
    }
    if (argument.op == AO_Subtract) std::ranges::reverse(found);
    for (const NamedPointS* point : found) ids.push_back(point->uniqueId);
  }
  if (ids.empty()) return Fail(9312, Text(M_KNM_NO_POINTS_IN_JOB, m_job ? m_job->GetJob()->GetName() : StringC()));
  if (ids.size() > MAX_RANGE) return Fail(9337, Text(M_KNM_TOO_MANY_POINTS, ids.size(), MAX_RANGE));
  return true;
}
}
