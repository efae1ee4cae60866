#include "gtk/reference/GTK_DesignPointsManager.h"

#include "GTK_Texts.h"
#include "geometry/Mat.h"
#include "gtk/reference/GTK_Corner.h"
#include "gui/Config.h"
#include "gui/Message.h"

namespace GTK {
using GMP::CircularArcC, GMP::CurveC, GMP::GeometryBaseC, GMP::LineC, GMP::Point3DC, GMP::SegmentC;

namespace {
constexpr int WINDOW = 50, NewPoint = 5103;
constexpr double ENDLESS = std::numeric_limits<double>::infinity();
constexpr unsigned Begin = DPT_BOP | DPT_BOPOnExtension | DPT_BOP_BPF, End = DPT_EOP | DPT_EOPOnExtension | DPT_EOP_BPB;

bool IsSame(double a, double b) { return std::abs(a - b) <= TOLERANCE; }
double AlongTangent(const Point3DC& joint, double direction, const Point3DC& point, double& offset) {
  const double dx = point.GetX() - joint.GetX(), dy = point.GetY() - joint.GetY(), c = std::cos(direction),
               s = std::sin(direction);
  offset = dx * s - dy * c;
  return dx * c + dy * s;
}
const CircularArcC* AsArc(const SegmentC& segment) { return dynamic_cast<const CircularArcC*>(&segment); }
}

GtkDesignPointsManagerC::GtkDesignPointsManagerC(GtkReferenceGeometryC* reference, double offset,
                                                 double chainageIncrement, unsigned typeFilter,
                                                 unsigned verticalTypeFilter, bool useCurveIncrement,
                                                 double curveSmallRadius, double curveIncrement, bool useForwardTangent)
    : m_reference(reference),
      m_offset(offset),
      m_increment(chainageIncrement),
      m_curveSmallRadius(curveSmallRadius),
      m_curveIncrement(curveIncrement),
      m_typeFilter(typeFilter),
      m_verticalTypeFilter(verticalTypeFilter),
      m_useCurveIncrement(useCurveIncrement),
      m_useForwardTangent(useForwardTangent) {
  if (!QTN_ASSERT(reference)) return;
  const double start = reference->GetStartChainage();
  ComputeKeyPoints();
  ComputeIncrements(start);
  Select(start);
}

// --- the list

// Base points where two parallels meet, and what becomes of the joint itself. False: the joint stays one point.
bool GtkDesignPointsManagerC::AddCorner(const GtkDesignPointC& joint, size_t behindIndex, size_t aheadIndex,
                                        std::vector<ListedS>& points) {
  const auto& behind = m_reference->m_elements[behindIndex];
  const auto& ahead = m_reference->m_elements[aheadIndex];
  const double start = m_reference->GetStartChainage(), place = joint.m_dChainage;
  const bool isBegin = joint.m_eType == DPT_BOP, isEnd = joint.m_eType == DPT_EOP;
  const CornerS corner = FindCorner(*behind.segment, *ahead.segment, m_offset);
  const auto add = [&](TYPE_DesignPointT type, bool isBehind, double chainage, const Point3DC& where, double own) {
    ListedS listed{joint, place, own};
    listed.point.m_eType = type;
    listed.point.m_dChainage = chainage;
    listed.point.m_oGmpPoint = where;
    listed.point.m_poSegment = (isBehind ? behind : ahead).segment;
    listed.point.m_usSegmentIndex = int(isBehind ? behindIndex : aheadIndex);
    listed.point.m_dSegmentStartChainage = start + (isBehind ? behind : ahead).start;
    m_reference->TakeHeight(place - start, listed.point.m_oGmpPoint);
    points.push_back(listed);
  };
  if (corner.error != DPE_None) {
    points.push_back({joint, place, 0});
    points.back().point.m_eError = corner.error;
    return true;
  }
  const double gap = m_offset * MAT::AngleDifference(corner.directionBehind, corner.directionAhead);
  if (corner.hasMeeting && joint.m_eType != DPT_AnglePoint && std::abs(gap) < 0.001) return false;  // nobody sees it
  const bool isBend = joint.m_eType == DPT_AnglePoint && IsBend(*behind.segment, *ahead.segment);
  if (!corner.hasMeeting || isBend) {
    if (isBegin || isEnd || (corner.isTangential && joint.m_eType != DPT_AnglePoint)) return false;
    const bool takeBehind = joint.m_eType == DPT_AnglePoint && !m_useForwardTangent;
    add(takeBehind ? DPT_APB : DPT_APF, takeBehind, place, corner.hasMeeting ? corner.meeting : joint.m_oGmpPoint, 0);
    return true;
  }

  const Point3DC& end = *behind.segment->GetToPoint();
  if (!isBegin) {
    Point3DC beside = end;
    beside.SetID(0);
    beside.SetX(end.GetX() + m_offset * std::sin(corner.directionBehind));
    beside.SetY(end.GetY() - m_offset * std::cos(corner.directionBehind));
    add(DPT_APB, true, place, beside, 0);
  }
  const bool isForward = isBegin || (!isEnd && m_useForwardTangent);
  double own;
  const double along = isForward
                           ? AlongTangent(*ahead.segment->GetFromPoint(), corner.directionAhead, corner.meeting, own)
                           : AlongTangent(end, corner.directionBehind, corner.meeting, own);
  const TYPE_DesignPointT type = isBegin ? DPT_BOP_BPF : isEnd ? DPT_EOP_BPB : isForward ? DPT_BPF : DPT_BPB;
  add(type, !isForward, place + along, corner.meeting, own);
  if (!isEnd) add(DPT_APF, false, place, joint.m_oGmpPoint, 0);
  return true;
}

void GtkDesignPointsManagerC::AddJoint(size_t joint, std::vector<ListedS>& points) {
  const auto& elements = m_reference->m_elements;
  const size_t count = elements.size();
  const double chainage =
      m_reference->GetStartChainage() + (joint < count ? elements[joint].start : m_reference->GetLength());
  Point3DC place;
  if (m_reference->ComputeDesignPoint(chainage, m_offset, place) != 0) return;
  GtkDesignPointC point = m_reference->GetDesignPoint();
  if (point.m_eType == DPT_EndOfCurve && !IsOffsetPossible(*elements[joint - 1].segment, m_offset))
    point.m_eType = DPT_PTF;
  const bool isJoint = point.m_eType & (DPT_BeginOfCurve | DPT_EndOfCurve | DPT_AnglePoint);
  const bool isClosing = m_reference->IsArea() && (point.m_eType & (DPT_BOP | DPT_EOP));
  if (isJoint && AddCorner(point, joint - 1, joint, points)) return;
  if (isClosing && AddCorner(point, count - 1, 0, points)) return;
  points.push_back({point, chainage, 0});
}

void GtkDesignPointsManagerC::AddArcPoints(size_t index, std::vector<ListedS>& points) {
  const auto& element = m_reference->m_elements[index];
  const CircularArcC* arc = AsArc(*element.segment);
  if (!arc) return;
  GtkDesignPointC point;
  point.m_poSegment = element.segment;
  point.m_usSegmentIndex = int(index);
  point.m_dChainage = point.m_dSegmentStartChainage = m_reference->GetStartChainage() + element.start;
  point.m_eType = DPT_RP;
  point.m_oGmpPoint = arc->GetCentrePoint();
  points.push_back({point, point.m_dChainage, arc->GetRadius()});
  point.m_dChainage += element.length / 2;
  point.m_eType = DPT_MidOfCurve;
  if (!IsOffsetPossible(*arc, m_offset) ||
      arc->ComputePointAlongCurve(element.length / 2, m_offset, point.m_oGmpPoint) != 0)
    return;
  m_reference->TakeHeight(element.start + element.length / 2, point.m_oGmpPoint);
  points.push_back({point, point.m_dChainage, 0});
}

void GtkDesignPointsManagerC::ComputeKeyPoints() {
  m_keyPoints.clear();
  const size_t count = m_reference->m_elements.size();
  if (m_typeFilter != 0 && count > 0) {
    m_keyPoints.reserve(3 * (count + 1));
    for (size_t joint = 0; joint <= count; ++joint) {
      if (joint == count || !m_reference->m_elements[joint].isInBend) AddJoint(joint, m_keyPoints);
      if (joint < count) AddArcPoints(joint, m_keyPoints);
    }
    std::erase_if(m_keyPoints, [this](const ListedS& p) { return !(p.point.m_eType & m_typeFilter); });
  }
  AddVerticalPoints();
}

void GtkDesignPointsManagerC::AddVerticalPoints() {
  std::vector<ListedS> vertical;
  const auto* withProfile = dynamic_cast<const GtkReference3DC*>(m_reference.Get());
  if (!withProfile || m_verticalTypeFilter == 0) return;
  const auto add = [&](double chainage, TYPE_DesignPointT type) {
    Point3DC place;
    const double distance = chainage - m_reference->GetStartChainage();
    if (!(type & m_verticalTypeFilter) || distance < -TOLERANCE || distance > m_reference->GetLength() + TOLERANCE)
      return;
    const auto on = m_reference->Locate(distance);
    if (on.where == GtkReferenceGeometryC::PlaceS::Joint && m_reference->m_elements[on.index].isInBend) return;
    if (m_reference->ComputeDesignPoint(chainage, m_offset, place) != 0) return;
    ListedS listed{m_reference->GetDesignPoint(), chainage, 0};
    listed.point.m_eVerticalType = type;
    vertical.push_back(listed);
  };
  const GtkReference2DC& profile = *withProfile->GetVerticalAlignment();
  double chainage = profile.GetStartChainage();
  for (int i = 0; i < profile.GetSegmentCount(); ++i) {
    add(chainage, withProfile->GetVerticalPointType(chainage));
    const Ptr<SegmentC> segment = profile.GetSegment(i);
    const double length = segment->GetToPoint()->GetX() - segment->GetFromPoint()->GetX();
    double extreme = 0;
    bool isHigh = false;
    if (const CircularArcC* arc = AsArc(*segment)) {
      extreme = arc->GetCentrePoint().GetX() - segment->GetFromPoint()->GetX();
      isHigh = arc->IsClockwise();
    } else if (const auto* parabola = dynamic_cast<const GMP::Parabola2C*>(segment.Get())) {
      const double from = parabola->GetStartSlope(), to = parabola->GetEndSlope();
      extreme = from * length / (from - to);
      isHigh = from > to;
    }
    if (extreme >= TOLERANCE && length - extreme >= TOLERANCE)
      add(chainage + extreme, isHigh ? DPT_HighPoint : DPT_LowPoint);
    chainage += length;
  }
  add(chainage, withProfile->GetVerticalPointType(chainage));

  std::vector<ListedS> merged;
  merged.reserve(m_keyPoints.size() + vertical.size());
  size_t i = 0;
  for (const ListedS& v : vertical) {
    while (i < m_keyPoints.size() && m_keyPoints[i].place < v.place - TOLERANCE) merged.push_back(m_keyPoints[i++]);
    const size_t same = i;
    for (; i < m_keyPoints.size() && IsSame(m_keyPoints[i].place, v.place); ++i) {
      merged.push_back(m_keyPoints[i]);
      merged.back().point.m_eVerticalType = v.point.m_eVerticalType;
    }
    const bool isListed = i > same || (!merged.empty() && IsSame(merged.back().place, v.place));
    if (!isListed) merged.push_back(v);
  }
  merged.insert(merged.end(), m_keyPoints.begin() + std::ptrdiff_t(i), m_keyPoints.end());
  m_keyPoints = std::move(merged);
}

double GtkDesignPointsManagerC::GetIncrement(int index) const {
  const Ptr<SegmentC> segment = m_reference->GetSegment(index);
  const CircularArcC* arc = m_useCurveIncrement && segment ? AsArc(*segment) : nullptr;
  return arc && std::abs(arc->GetRadius()) <= m_curveSmallRadius + 1e-8 ? m_curveIncrement : m_increment;
}

bool GtkDesignPointsManagerC::AddIncrement(double chainage) {
  Point3DC place;
  if (m_reference->ComputeDesignPoint(chainage, m_offset, place) != 0) return false;
  m_increments.push_back({m_reference->GetDesignPoint(), chainage, 0});
  return true;
}

// Each element holds the multiples from its start to just before its end; -1 and the number of elements are the
// extensions.
void GtkDesignPointsManagerC::ComputeIncrements(double around) {
  m_increments.clear();
  m_low = -ENDLESS;
  m_high = ENDLESS;
  const int count = m_reference->GetSegmentCount();
  if (count == 0 || !std::isfinite(around)) return Merge();
  const double start = m_reference->GetStartChainage();
  const auto startOf = [&](int i) {
    return i < 0 ? -ENDLESS : start + (i < count ? m_reference->m_elements[size_t(i)].start : m_reference->GetLength());
  };
  using PlaceT = GtkReferenceGeometryC::PlaceS;
  const PlaceT place = m_reference->Locate(around - start);
  const int first = place.where == PlaceT::Before ? -1 : place.where >= PlaceT::End ? count : int(place.index);
  const int lowest = m_reference->IsArea() ? 0 : -1, highest = m_reference->IsArea() ? count - 1 : count;

  // An offset that an arc does not allow leaves that arc without points.
  int left = WINDOW;
  double from = around;
  for (int i = first; i >= lowest && left > 0; from = startOf(i--)) {
    const double increment = GetIncrement(i);
    double n = i <= highest && increment > 0 ? std::ceil((from - TOLERANCE) / increment) - 1 : -ENDLESS;
    for (; left > 0 && n * increment > startOf(i) - TOLERANCE && AddIncrement(n * increment); --n, --left) {
    }
  }
  if (left == 0) m_low = m_increments.back().place;
  std::reverse(m_increments.begin(), m_increments.end());

  left = WINDOW;
  from = around;
  for (int i = std::max(first, lowest); i <= highest && left > 0; ++i) {
    const double increment = GetIncrement(i), end = i == count ? ENDLESS : startOf(i + 1);
    double n = increment > 0 ? std::ceil((std::max(from, startOf(i)) - TOLERANCE) / increment) : ENDLESS;
    for (; left > 0 && n * increment < end - TOLERANCE && AddIncrement(n * increment); ++n, --left) {
    }
    from = end;
  }
  if (left == 0) m_high = m_increments.back().place;
  std::erase_if(m_increments, [this](const ListedS& p) { return !(p.point.m_eType & m_typeFilter); });
  Merge();
}

void GtkDesignPointsManagerC::Merge() {
  m_list.clear();
  m_list.reserve(m_keyPoints.size() + m_increments.size());
  size_t key = 0;
  for (size_t i = 0; i < m_increments.size(); ++i) {
    const double place = m_increments[i].place;
    while (key < m_keyPoints.size() && m_keyPoints[key].place <= place + TOLERANCE) m_list.push_back(int(key++));
    const bool isListed = key > 0 && IsSame(m_keyPoints[key - 1].place, place);
    if (!isListed) m_list.push_back(-1 - int(i));
  }
  while (key < m_keyPoints.size()) m_list.push_back(int(key++));
}
const GtkDesignPointsManagerC::ListedS& GtkDesignPointsManagerC::At(size_t listed) const {
  const int n = m_list[listed];
  return n >= 0 ? m_keyPoints[size_t(n)] : m_increments[size_t(-1 - n)];
}
size_t GtkDesignPointsManagerC::CountBefore(double place) const {
  size_t from = 0, to = m_list.size();
  while (from < to) {
    const size_t middle = (from + to) / 2;
    if (At(middle).place < place)
      from = middle + 1;
    else
      to = middle;
  }
  return from;
}
std::optional<size_t> GtkDesignPointsManagerC::FindListed(double chainage) const {
  const size_t found = CountBefore(chainage - TOLERANCE);
  return found < m_list.size() && IsSame(At(found).place, chainage) ? std::optional(found) : std::nullopt;
}

// --- the current point

void GtkDesignPointsManagerC::MakeCurrent(const ListedS& listed) {
  m_current = ListedS(listed);
  m_subject.Notify(NewPoint);
}
std::optional<size_t> GtkDesignPointsManagerC::FindAgain(const ListedS& former) const {
  const std::optional<size_t> first = FindListed(former.place);
  for (size_t i = first.value_or(m_list.size()); i < m_list.size() && IsSame(At(i).place, former.place); ++i)
    if (At(i).point.m_eType == former.point.m_eType) return i;
  return first;
}
void GtkDesignPointsManagerC::SelectFree(double chainage) {
  Point3DC place;
  m_reference->ComputeDesignPoint(chainage, m_offset, place);
  m_isFree = true;
  MakeCurrent({m_reference->GetDesignPoint(), chainage, 0});
}
void GtkDesignPointsManagerC::Select(double chainage) {
  if (chainage < m_low || chainage > m_high) ComputeIncrements(chainage);
  const std::optional<size_t> listed = FindListed(chainage);
  if (!listed) return SelectFree(chainage);
  m_isFree = false;
  m_index = *listed;
  MakeCurrent(At(m_index));
}
void GtkDesignPointsManagerC::SetCurrentChainage(double chainage) {
  if (!QTN_ASSERT(m_reference)) return;
  // Plans have millimetres or hundredths of a foot. Whoever reads centimetres types them.
  const double rounded = GUI::ConfigC::Instance()->GetDecimalPlacesDistance() > 2 ? 0.0016 : 0.0051;
  const size_t near = CountBefore(chainage - rounded);
  if (near < m_list.size() && At(near).place < chainage + rounded) chainage = At(near).place;
  Select(chainage);
  m_toldError = DPE_None;
  TellError();
}

void GtkDesignPointsManagerC::SetDynamicStakingChainage(double chainage) {
  if (!QTN_ASSERT(m_reference)) return;
  if (m_reference->IsArea()) chainage = std::max(chainage, m_reference->GetStartChainage());
  const std::optional<size_t> listed = FindListed(chainage);
  if (listed) {
    m_index = *listed;
    const bool isCorner = At(m_index).point.m_eType == DPT_APB && m_index + 1 < m_list.size();
    if (isCorner && std::abs(m_offset) >= TOLERANCE && (At(m_index + 1).point.m_eType & (DPT_BPF | DPT_BPB))) ++m_index;
    m_isFree = false;
    MakeCurrent(At(m_index));
  } else {
    SelectFree(chainage);
  }
  TellError();
}

void GtkDesignPointsManagerC::TellError() {
  const TYPE_DesignPointErrorT error = m_current.point.m_eError;
  if (std::exchange(m_toldError, error) == error || error == DPE_None) return;
  if (error == DPE_CurveOffsetRadius) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 8054, GTK_APP_ID, GTK_NoPointAtCentre,
                     GUI::MessageDialogC::MBR_Ok, -1);
    return;
  }
  const TextTokenT title = error == DPE_NoIntersection    ? GTK_Corner
                           : error == DPE_NearlyCollinear ? GTK_Joint
                                                          : GTK_DesignPoint;
  const TextTokenT text = error == DPE_NoIntersection    ? GTK_CornerNotMet
                          : error == DPE_NearlyCollinear ? GTK_PointAtShortElement
                                                         : GTK_PointNotComputed;
  GUI::MessageDialogC box;
  box.SetType(GUI::MessageDialogC::MT_Error, title);
  box.SetTitle(Text(title));
  box.SetText(Text(text));
  box.SetButtons(GUI::MessageDialogC::MBR_Ok);
  box.DoModal();
}

void GtkDesignPointsManagerC::Renew(bool keyPointsToo) {
  if (!m_reference) return;
  const ListedS former = m_current;
  if (keyPointsToo) ComputeKeyPoints();
  ComputeIncrements(former.place);
  if (const std::optional<size_t> again = FindAgain(former)) {
    m_isFree = false;
    m_index = *again;
    MakeCurrent(At(m_index));
  } else {
    SelectFree(former.place);
  }
  m_toldError = DPE_None;
  TellError();
}

void GtkDesignPointsManagerC::UpdateOffset(double offset) {
  if (std::abs(m_offset - offset) < TOLERANCE) return;
  m_offset = offset;
  Renew(true);
}
void GtkDesignPointsManagerC::UpdatePointTypeFilters(unsigned typeFilter, unsigned verticalTypeFilter) {
  if (m_typeFilter == typeFilter && m_verticalTypeFilter == verticalTypeFilter) return;
  m_typeFilter = typeFilter;
  m_verticalTypeFilter = verticalTypeFilter;
  Renew(true);
}
void GtkDesignPointsManagerC::UpdateIncrement(double increment, bool useCurveIncrement, double curveSmallRadius,
                                              double curveIncrement) {
  const auto isSame = [](double a, double b) { return std::abs(a - b) < TOLERANCE; };
  if (isSame(m_increment, increment) && m_useCurveIncrement == useCurveIncrement &&
      isSame(m_curveSmallRadius, curveSmallRadius) && isSame(m_curveIncrement, curveIncrement))
    return;
  m_increment = increment;
  m_useCurveIncrement = useCurveIncrement;
  m_curveSmallRadius = curveSmallRadius;
  m_curveIncrement = curveIncrement;
  Renew(false);
}
void GtkDesignPointsManagerC::SetUseForwardTangent(bool use) {
  if (std::exchange(m_useForwardTangent, use) != use) Renew(true);
}
bool GtkDesignPointsManagerC::GetUseForwardTangent() const { return m_useForwardTangent; }

const GtkDesignPointC& GtkDesignPointsManagerC::GetCurrentPoint() const { return m_current.point; }

const GtkDesignPointC& GtkDesignPointsManagerC::Step(int way, bool makeCurrent) {
  if (!m_reference || m_list.empty()) return m_current.point;
  const double place = m_current.place;
  const auto find = [&]() -> std::optional<size_t> {  // nothing behind the last point
    const size_t at = m_isFree ? CountBefore(place + way * TOLERANCE) : m_index + (way > 0);
    if (at == (way > 0 ? m_list.size() : 0)) return {};
    return way > 0 ? at : at - 1;
  };
  std::optional<size_t> next = find();
  if (!next || At(*next).place > m_high || At(*next).place < m_low) {  // increments are missing in between
    ComputeIncrements(place);
    if (!m_isFree) m_index = FindAgain(m_current).value_or(0);
    next = find();
  }
  if (!next) return m_current.point;
  if (!makeCurrent) return At(*next).point;
  m_isFree = false;
  m_index = *next;
  MakeCurrent(At(m_index));
  return m_current.point;
}
const GtkDesignPointC& GtkDesignPointsManagerC::GetNextPoint(bool makeCurrent) { return Step(1, makeCurrent); }
const GtkDesignPointC& GtkDesignPointsManagerC::GetPreviousPoint(bool makeCurrent) { return Step(-1, makeCurrent); }

const GtkDesignPointC& GtkDesignPointsManagerC::GoTo(unsigned types, bool fromEnd, bool makeCurrent) {
  const auto find = [&] {
    for (size_t i = 0; i < m_list.size(); ++i)
      if (const size_t at = fromEnd ? m_list.size() - 1 - i : i; At(at).point.m_eType & types) return at;
    return m_list.size();
  };
  size_t index = find();
  if (index == m_list.size()) return m_current.point;
  if (!makeCurrent) return At(index).point;
  ComputeIncrements(At(index).place);
  m_index = find();
  m_isFree = false;
  MakeCurrent(At(m_index));
  return m_current.point;
}
const GtkDesignPointC& GtkDesignPointsManagerC::GetBeginPoint(bool makeCurrent) {
  return GoTo(Begin, false, makeCurrent);
}
const GtkDesignPointC& GtkDesignPointsManagerC::GetEndPoint(bool makeCurrent) { return GoTo(End, true, makeCurrent); }

double GtkDesignPointsManagerC::GetOffset() const { return m_current.ownOffset != 0 ? m_current.ownOffset : m_offset; }
double GtkDesignPointsManagerC::GetSpecificOffset() const { return m_current.ownOffset; }
Ptr<GMP::SpatialReferenceC> GtkDesignPointsManagerC::GetSpatialReference() const {
  return m_reference ? m_reference->GetSpatialReference() : nullptr;
}
OBS::SubjectC* GtkDesignPointsManagerC::GetNewCurrentPointSubject() { return &m_subject; }
}
