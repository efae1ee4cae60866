#include "sets/WPX_Sets.h"

#include <regex>
#include <unordered_set>

#include "WPX_Texts.h"
#include "app/AppSystemInfo.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "geometry/Cvt.h"
#include "job/KeptPoint.h"

namespace WPX {
namespace {
constexpr int AVERAGED_DISTANCES = 10;

TPI::MeasConfigC MakeMeasConfig() {
  TPI::MeasConfigC config;
  config.Get();  // with the user's own reflectors
  config.SetEDMKind(SDI::TPSMeasDataC::EK_IR);
  config.SetEDMMode(SDI::TPSMeasDataC::EM_Standard);
  config.SetATRMode(SDI::TPSMeasDataC::AM_On);
  config.SetAvgNumber(AVERAGED_DISTANCES);
  config.SetReflectorHeight(0);
  return config;
}

// What a pattern says as a regular expression. Its last group is what tells the prisms of one family apart.
std::wstring GetExpression(const std::wstring& pattern) {
  if (pattern.starts_with(L'/')) return pattern.substr(1);
  const size_t from = pattern.find(L'#');
  if (from == std::wstring::npos) return L"(" + pattern + L")(.+)";
  const size_t to = std::min(pattern.find_first_not_of(L'#', from), pattern.size());
  return L"(" + pattern.substr(0, from) + L")(.{" + std::to_wstring(to - from) + L"})(" + pattern.substr(to) + L")(.+)";
}
}

// ---- Position

Position::Position() : MeasConfig(MakeMeasConfig()) {}

bool Position::SetReflectorByName(const StringC& name) {
  if (MeasConfig.SetReflector(name)) return true;
  UTLEx::ThisAppC::Log().Write(LOG::Detail, "Unknown reflector '%s'", name);
  return false;
}

static bool IsSame(double a, double b) {
  constexpr double same = 1e-6;
  return std::abs(a - b) < same || (std::isnan(a) && std::isnan(b));
}
bool IsSamePlace(const GMPEx::Point& a, const GMPEx::Point& b) {
  return IsSame(a.x, b.x) && IsSame(a.y, b.y) && IsSame(a.z, b.z);
}

bool IsElsewhere(const GMPEx::Point& a, const GMPEx::Point& b) {
  constexpr double elsewhere = 0.1;
  return a.Distance2DTo(b) > elsewhere || std::abs(a.z - b.z) > elsewhere;
}

double GetDistance(const GMPEx::Point& from, const GMPEx::Point& to) {
  return std::isnan(from.z) || std::isnan(to.z) ? from.Distance2DTo(to) : from.Distance3DTo(to);
}

// From a station without a height it was seen without one.
GMPEx::Point Position::GetLastPlace() const {
  return std::isnan(Last.x) ? Design : GMPEx::Point(Last.x, Last.y, std::isnan(Last.z) ? Design.z : Last.z);
}

void Position::SetDesign(const GMPEx::Point& place) {
  if (IsElsewhere(Design, place)) Last = {};
  Design = place;
}

void Position::TakePoint(const ODM::DbTechnicalPointRefC& point) {
  Point = m_taken = point;
  Name = point->GetPointId();
  m_newest = ODM::GetNewestId(*point->GetDatabase());
  m_takenPlace = GMPEx::Point(point->GetPosition());
  SDI::PositionC grid;
  m_takenQuality = CVT::TryToLocalGrid(point->GetPosition(), grid) ? grid.GetQuality() : SDI::QualityC();
  SetDesign(m_takenPlace);
}
SDI::QualityC Position::GetQuality() const {
  return IsSamePlace(Design, m_takenPlace) ? m_takenQuality : SDI::QualityC();
}

bool Position::IsTaken() const { return !Point.IsNull() && Point == m_taken; }

bool Position::IsDeleted() const {
  return IsTaken() && (!Point.IsValid() || (Point->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted));
}

bool Position::FollowPoint() {
  if (!IsTaken()) return false;
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  auto point = Point;
  if (!point.IsValid() && job) point = ODM::FindAnew(*job, Name, m_newest, SDI::PositionC::CCF_Control);
  if (!point.IsValid()) return false;
  const StringC formerName = Name;
  const GMPEx::Point formerPlace = m_takenPlace, own = Design;
  TakePoint(point);
  const bool isMoved = !IsSamePlace(Design, formerPlace);
  for (double GMPEx::Point::*axis : {&GMPEx::Point::x, &GMPEx::Point::y, &GMPEx::Point::z})
    if (!IsSame(own.*axis, formerPlace.*axis)) Design.*axis = own.*axis;  // typed, but not stored yet
  return isMoved || Name != formerName;
}

int PositionCollection::IndexOf(const StringC& name) const {
  const auto found = std::ranges::find_if(*this, [&](const PositionPtr& position) { return position->Name == name; });
  return found == end() ? -1 : int(found - begin());
}

PositionPtr PositionCollection::FindByName(const StringC& name) const {
  const int index = IndexOf(name);
  return index < 0 ? nullptr : (*this)[size_t(index)];
}

PositionPtr PositionCollection::FindByPoint(const ODM::DbTechnicalPointRefC& point) const {
  const auto found = std::ranges::find_if(
      *this, [&](const PositionPtr& position) { return !point.IsNull() && position->Point == point; });
  return found == end() ? nullptr : *found;
}

bool PositionCollection::RemoveByName(const StringC& name) {
  const int index = IndexOf(name);
  if (index >= 0) erase(begin() + index);
  return index >= 0;
}

// ---- Tolerances

std::optional<float> ToleranceCollection::Get(int kind) const {
  const auto found = m_values.find(kind);
  return found == m_values.end() ? std::nullopt : std::optional(found->second);
}

void ToleranceCollection::Set(int kind, std::optional<float> value) {
  if (value)
    m_values[kind] = *value;
  else
    m_values.erase(kind);
}

bool ToleranceCollection::IsExceeded(int kind, double value) const {
  constexpr double slack = 1e-6;  // limits are kept as short numbers
  const auto limit = Get(kind);
  return limit && std::abs(value) > double(*limit) + slack;
}

StringC ToleranceCollection::GetLabel(int kind) {
  static constexpr std::array labels{P_WPX_DISP_2D,   P_WPX_DISP_3D,    P_WPX_DISP_H,
                                     P_WPX_DISP_LONG, P_WPX_DISP_TRANS, P_WPX_VEC3D_L};
  return QTN_ASSERT(kind >= TK_2D && kind <= TK_Length) ? Text(labels[size_t(kind - TK_2D)]) : StringC();
}

const char* ToleranceCollection::GetFieldName(int kind) {
  static constexpr std::array names{"Pos2D", "Pos3D", "Height", "DispLong", "DispTran", "VectorLength"};
  return QTN_ASSERT(kind >= TK_2D && kind <= TK_Length) ? names[size_t(kind - TK_2D)] : "";
}

// ---- Segments

StringC Segment::GetName() const { return A && B ? A->Name + L" - " + B->Name : StringC(); }
double Segment::GetLength() const { return GetDistance(A->Design, B->Design); }

bool SegmentDefinition::Rebuild(const PositionCollection& positions) {
  std::map<StringC, SegmentPtr> segments;
  const auto add = [&](const PositionPtr& a, const PositionPtr& b, bool enabled) {
    if (a->Name.IsEmpty() || b->Name.IsEmpty()) return;
    if (segments.contains(Segment{b, a}.GetName())) return;  // chosen when they stood in the other order
    auto segment = std::make_shared<Segment>(Segment{a, b, enabled});
    segments.try_emplace(segment->GetName(), std::move(segment));
  };
  const auto addAllPairs = [&](bool enabled) {
    for (size_t i = 0; i < positions.size(); ++i)
      for (size_t j = i + 1; j < positions.size(); ++j) add(positions[i], positions[j], enabled);
  };

  bool isReadable = true;
  if (Creation == SC_AllPairs) {
    addAllPairs(true);
  } else if (Creation == SC_Selected) {
    const std::unordered_set<PositionPtr> present(positions.begin(), positions.end());
    const auto find = [&](const PositionPtr& end) {  // or the one that was chosen anew in its place
      return present.contains(end) ? end : positions.FindByName(end->Name);
    };
    for (const SegmentPtr& segment : Segments)
      if (const PositionPtr a = find(segment->A), b = find(segment->B); a && b) add(a, b, segment->Enabled);
    addAllPairs(segments.empty());
  } else if (Creation == SC_Prefix && !Prefix.IsEmpty()) {
    try {
      const std::wregex expression(GetExpression(Prefix.str()));
      std::map<std::wstring, PositionCollection> families;
      for (const PositionPtr& position : positions) {
        std::wsmatch match;
        if (!std::regex_match(position->Name.str(), match, expression)) continue;
        std::wstring family;
        for (size_t group = 1; group + 1 < match.size(); ++group) family += match[group].str() + L'\n';
        for (const PositionPtr& other : families[family]) add(other, position, true);
        families[family].push_back(position);
      }
    } catch (const std::regex_error& error) {
      UTLEx::ThisAppC::Log().Write(LOG::Detail, "Pattern '%s': %s", Prefix, error.what());
      segments.clear();
      isReadable = false;
    }
  }
  Segments.clear();
  for (const auto& [name, segment] : segments) Segments.push_back(segment);
  return isReadable;
}

// ---- Sets

PositionSet::~PositionSet() = default;

bool PositionSet::FollowPoints() try {
  return std::ranges::count_if(Positions, [](const PositionPtr& position) { return position->FollowPoint(); }) > 0;
} catch (const ODM::DbErrorC& error) {
  UTLEx::ThisAppC::Log().Write(LOG::Error, "The points of '%s' stay as they were: %s", Name, error.what());
  return false;
}

bool PositionSet::DropDeleted() {
  std::vector<StringC> deleted;
  std::erase_if(Positions, [&](const PositionPtr& position) {
    if (position->IsDeleted()) deleted.push_back(position->Name);
    return position->IsDeleted();
  });
  if (deleted.empty()) return false;
  Deleted = std::move(deleted);
  return true;
}

MonitoringSet::MonitoringSet() : MeasConfig(MakeMeasConfig()) {}

bool MonitoringSet::FollowPoints() {
  const bool isChanged = PositionSet::FollowPoints();
  if (isChanged) Segments.Rebuild(Positions);
  return isChanged;
}

double MonitoringSet::GetAlignment(const Position& position) const {
  for (const double azimuth : {position.AlignmentAz, AlignmentAz})
    if (!std::signbit(azimuth)) return azimuth;
  return GMP::NaN();
}

ResectionSet::ResectionSet() {
  PositToLast = StoreMeasPoint = false;
  MeasErrorTimeout = 5;
}

bool ResectionSet::SolvesPosition() const { return Method != RM_Orientation; }
bool ResectionSet::SolvesHeight() const { return Method == RM_All || Method == RM_PositionHeight; }
bool ResectionSet::SolvesOrientation() const {
  return Method == RM_All || Method == RM_PositionOrientation || Method == RM_Orientation;
}
}
