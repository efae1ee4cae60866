#include "causeway/tunnel/CWT_TunnelLayer.h"

#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/task/CWT_TunnelObjectWizardModel.h"
#include "job/Filters.h"
#include "job/Transaction.h"

namespace CWT {
namespace {
constexpr double SAME_PLACE = 1e-4, STRAIGHT = 1e5;  // from this radius on an arc counts as straight

TunnelObjectWizardModelC* GetTask() {
  return dynamic_cast<TunnelObjectWizardModelC*>(CW::ConfigContainerC::Instance()->GetActiveObjectWizardModel());
}

// The elements of a stored curve, checked: what comes from a job can be damaged
int ReadProfile(const GMP::PolycurveC& curve, ProfileT& profile) {
  profile.clear();
  Ptr<GMP::SegmentC> segment;
  for (int i = 0; i < curve.GetSegmentCount(); ++i) {
    if (curve.GetSegment(i, segment) != 0 || segment->IsEmpty()) return TS_BadElement;
    const GMP::Point3DC &from = *segment->GetFromPoint(), &to = *segment->GetToPoint();
    ProfileElementS element{from.GetX(), from.GetY(), to.GetX(), to.GetY(), {}};
    if (!std::isfinite(element.fromX + element.fromY + element.toX + element.toY)) return TS_BadElement;
    if (const auto* arc = dynamic_cast<const GMP::CircularArcC*>(segment.Get())) {
      if (arc->GetCentralAngle() > std::numbers::pi + 1e-6) return TS_BadElement;  // ends and radius mean the short arc
      if (std::abs(arc->GetRadius()) < STRAIGHT) element.radius = arc->GetRadius();
    } else if (!dynamic_cast<const GMP::LineC*>(segment.Get())) {
      return TS_UnknownElement;
    }
    profile.push_back(element);
  }
  return profile.empty() ? TS_EmptyProfile : TS_Ok;
}

// Between two profiles: ends and radii change evenly; from a straight to an arc the square of the curvature does
int Interpolate(const ProfileT& a, const ProfileT& b, double t, ProfileT& profile) {
  if (a.size() != b.size()) return TS_CountsDiffer;
  const auto between = [t](double from, double to) { return from + (to - from) * t; };
  profile.clear();
  for (size_t i = 0; i < a.size(); ++i) {
    const ProfileElementS &p = a[i], &q = b[i];
    ProfileElementS element{
        between(p.fromX, q.fromX), between(p.fromY, q.fromY), between(p.toX, q.toX), between(p.toY, q.toY), {}};
    const bool isArc = p.radius.IsValid(), becomesArc = q.radius.IsValid();
    if (isArc && becomesArc) {
      element.radius =
          std::copysign(between(std::abs(p.radius.GetDbl()), std::abs(q.radius.GetDbl())), p.radius.GetDbl());
    } else if (isArc || becomesArc) {
      const double radius = (isArc ? p : q).radius.GetDbl();
      element.radius = std::copysign(std::abs(radius) / std::sqrt(std::max(isArc ? 1 - t : t, 1e-10)), radius);
    }
    if (element.radius.Abs() >= STRAIGHT) element.radius.SetInvalid();
    if (!element.Make()) return TS_BadElement;
    profile.push_back(element);
  }
  return TS_Ok;
}

void Turn(ProfileT& profile, double angle, const GMP::Point3DC& pivot) {  // clockwise
  const double c = std::cos(angle), s = std::sin(angle);
  const auto turn = [&](double& x, double& y) {
    const double dx = x - pivot.GetX(), dy = y - pivot.GetY();
    x = pivot.GetX() + dx * c + dy * s, y = pivot.GetY() - dx * s + dy * c;
  };
  for (ProfileElementS& element : profile) turn(element.fromX, element.fromY), turn(element.toX, element.toY);
}

bool IsClockwise(const ProfileT& profile) {
  std::vector<GMP::Point3DC> outline;
  for (const ProfileElementS& element : profile) {
    const auto segment = element.Make();
    GMP::Point3DC middle;
    outline.emplace_back(element.fromX, element.fromY);
    if (segment && segment->ComputePointAlongCurve(segment->GetLength() / 2, 0, middle) == 0) outline.push_back(middle);
    outline.emplace_back(element.toX, element.toY);
  }
  double doubleArea = 0;
  for (size_t i = 0; i < outline.size(); ++i) {
    const GMP::Point3DC &a = outline[i], &b = outline[(i + 1) % outline.size()];
    doubleArea += a.GetX() * b.GetY() - b.GetX() * a.GetY();
  }
  return doubleArea < 0;
}

void AddEdges(const ProfileT& profile, double height, CW::CrossSectionC& section, double offset = 0) {
  const auto node = [&](double x, double y) {
    return MakePtr<CW::CrossSectionNodeC>(x + offset, y + height, CW::USE_NotCut);
  };
  for (const ProfileElementS& element : profile) {
    section.AddEdge(MakePtr<CW::CrossSectionEdgeC>(node(element.fromX, element.fromY), node(element.toX, element.toY),
                                                   CW::USE_Profile, element.radius));
  }
}
bool GetElements(const CW::CrossSectionC& section, ProfileT& profile) {
  profile.clear();
  Ptr<RCL::SectionEdgeC> edge;
  for (size_t i = 0; section.GetEdge(i, edge); ++i) {
    const GMP::Point3DC from = edge->GetFromNode()->GetSectionPt(), to = edge->GetToNode()->GetSectionPt();
    const auto* made = dynamic_cast<const CW::CrossSectionEdgeC*>(edge.Get());
    profile.push_back({from.GetX(), from.GetY(), to.GetX(), to.GetY(), made ? made->GetRadius() : RCL::DoubleC()});
  }
  return !profile.empty();
}
}

bool IsProfileSquare() { return CW::GetSetting<short>(TunnelConfigModelC::MI_nTunnelProfileType) == 1; }

RCL::DoubleC GetTunnelShift(const RCL::ChainageC& chainage) {
  const TunnelObjectWizardModelC* task = GetTask();
  if (!QTN_ASSERT(task) || !task->IsApplyShiftTunnel()) return 0.0;
  const double begin = task->GetShiftBeginTunnel(), end = task->GetShiftEndTunnel();
  if (task->GetShiftTunnelMethod() == TSHIFT_Constant) return begin;
  const auto layer = task->GetSelectedLayer();
  const auto axis = layer ? layer->GetCentreline() : nullptr;
  RCL::DoubleC at, from, to;
  if (!axis || !axis->GetDistance(chainage, at) || !axis->GetDistance(task->GetChainageBeginTunnel(), from) ||
      !axis->GetDistance(task->GetChainageEndTunnel(), to)) {
    return {};
  }
  const RCL::DoubleC part = to > from ? (at - from) / (to - from) : 0.0;
  return begin + (end - begin) * std::clamp(part.GetDbl(), 0.0, 1.0);
}

Ptr<GMP::SegmentC> ProfileElementS::Make() const {
  const GMP::Point3DC from(fromX, fromY), to(toX, toY);
  if (!radius.IsValid()) {
    auto line = MakePtr<GMP::LineC>();
    return line->Create(from, to) == 0 ? line : nullptr;
  }
  auto arc = MakePtr<GMP::CircularArcC>();
  return arc->Create(from, to, radius.GetDbl(), radius > 0.0) == 0 ? arc : nullptr;
}

bool IsClosed(const ProfileT& profile) {
  return profile.size() > 1 &&
         std::hypot(profile.front().fromX - profile.back().toX, profile.front().fromY - profile.back().toY) < 0.01;
}

// ---- The design along the axis

struct TunnelLayerC::DesignS {
  struct PlaceS {
    double distance;
    int status;
    ProfileT profile;
  };
  std::vector<PlaceS> profiles;
  std::vector<ODM::DbRoadSuperElevationC> turns;  // with distances for chainages
  std::vector<ODM::DbRoadSuperElevationC*> turnPointers;
  int direction = 0;  // of the first profile
};

TunnelLayerC::TunnelLayerC() = default;
TunnelLayerC::~TunnelLayerC() = default;
void TunnelLayerC::ResetCache() {
  m_design.reset();
  m_cutStatus = TS_Ok;
}

// Profiles count from the start of the design, without its equations; the axis may count from elsewhere now
bool TunnelLayerC::GetDistance(const RCL::DoubleC& chainage, double& distance) const {
  const auto axis = GetCentreline();
  RCL::DoubleC found;
  if (!axis || !axis->Convert(RCL::MVK_StaInternal, chainage + axis->GetChainageShift(), RCL::MVK_DistHz, found))
    return false;
  distance = found.GetDbl();
  return true;
}

const TunnelLayerC::DesignS& TunnelLayerC::GetDesign() const {
  if (m_design) return *m_design;
  auto design = std::make_unique<DesignS>();
  for (size_t i = 0; const auto line = GetStringline(i, LS_WithoutCentreline); ++i) {
    RCL::ChainageInfoC info;
    const auto curve = line->GetProfileCurve();
    double distance = 0;
    if (!line->IsIncluded() || !curve || !line->GetChainageInfo(info) || !GetDistance(info.GetStart(), distance))
      continue;
    DesignS::PlaceS place{distance, TS_Ok, {}};
    place.status = ReadProfile(*curve, place.profile);
    design->profiles.push_back(std::move(place));
  }
  std::stable_sort(design->profiles.begin(), design->profiles.end(),
                   [](const auto& a, const auto& b) { return a.distance < b.distance; });
  const auto axis = GetCentreline();
  for (const auto& record : m_superElevations) {
    double distance = 0;
    if (!axis || !GetDistance(record.GetChainage() - axis->GetChainageShift(), distance)) continue;
    design->turns.push_back(record);
    design->turns.back().SetChainage(distance);
  }
  for (auto& turn : design->turns) design->turnPointers.push_back(&turn);
  if (!design->profiles.empty() && design->profiles.front().status == TS_Ok)
    design->direction = IsClockwise(design->profiles.front().profile) ? 1 : 2;
  m_design = std::move(design);
  return *m_design;
}

bool TunnelLayerC::HasProfiles() const {
  const TunnelObjectWizardModelC* task = GetTask();
  return (task && task->IsProfileFreeMode()) || GetDesign().profiles.size() >= 2;
}
std::vector<double> TunnelLayerC::GetProfileDistances() const {
  std::vector<double> distances;
  for (const auto& place : GetDesign().profiles) distances.push_back(place.distance);
  return distances;
}

int TunnelLayerC::GetProfile(double distance, ProfileT& profile) const {
  const int status = GetDesignedProfile(distance, profile);
  GMP::Point3DC pivot;
  if (const RCL::DoubleC angle = GetRotation(distance, &pivot); status == TS_Ok && angle.IsValid())
    Turn(profile, angle.GetDbl(), pivot);
  return status;
}
int TunnelLayerC::GetDesignedProfile(double distance, ProfileT& profile) const {
  const auto& profiles = GetDesign().profiles;
  const auto next = std::upper_bound(profiles.begin(), profiles.end(), distance + SAME_PLACE,
                                     [](double d, const auto& place) { return d < place.distance; });
  if (next == profiles.begin()) return TS_NoProfile;
  const auto& before = *std::prev(next);
  if (before.status != TS_Ok) return before.status;
  if (next == profiles.end() || distance - before.distance < SAME_PLACE) {
    profile = before.profile;
    return TS_Ok;
  }
  if (next->status != TS_Ok) return next->status;
  return Interpolate(before.profile, next->profile, (distance - before.distance) / (next->distance - before.distance),
                     profile);
}

// ---- Which way profiles are drawn

int TunnelLayerC::GetProfileDirection() const { return m_direction; }
void TunnelLayerC::SetProfileDirection(int direction) { m_direction = direction; }
bool TunnelLayerC::IsProfileClockwise() const { return (m_direction != 0 ? m_direction : GetDesign().direction) == 1; }
void TunnelLayerC::DetermineProfileDirection() { m_direction = GetDesign().direction; }

// ---- Cross slopes

bool TunnelLayerC::IsProfileRotationActive() const {
  const TunnelObjectWizardModelC* task = GetTask();
  return m_appliesRotation && !(task && task->IsProfileFreeMode());
}
RCL::DoubleC TunnelLayerC::GetRotation(double distance, GMP::Point3DC* pivot) const {
  if (!IsProfileRotationActive()) return {};
  RCL::DoubleC angle;
  GMP::Point3DC about;
  RCL::ComputeRotation(distance, GetDesign().turnPointers, angle, about);
  if (pivot) *pivot = about;
  return angle;
}
const std::vector<ODM::DbRoadSuperElevationC>& TunnelLayerC::GetSuperElevations() const { return m_superElevations; }
std::vector<double> TunnelLayerC::GetSuperElevationDistances() const {
  std::vector<double> distances;
  if (IsProfileRotationActive())
    for (const auto& turn : GetDesign().turns) distances.push_back(turn.GetChainage());
  return distances;
}

// ---- Sections

void TunnelLayerC::CutLayer(const GMP::LineC& plan, const RCL::ChainageC& chainage, CW::CrossSectionC& section) {
  section.SetEmpty();
  const auto axis = PtrCast<CW::RoadStringlineC>(GetCentreline());
  const TunnelObjectWizardModelC* task = GetTask();
  m_cutStatus = TS_NoChainage;
  RCL::DoubleC distance, offset = 0.0;
  Ptr<RCL::Polyline3DInfoI> info;
  Ptr<RCL::Compute3DResultC> place;
  Ptr<RCL::SectionNodeC> met;
  if (!axis) return;
  if (chainage.IsValid())
    axis->GetDistance(chainage, distance);
  else if (axis->CutStringline(plan, met) > 0)
    distance = met->GetDistance(RCL::ALN_Horizontal), offset = met->GetOffset();
  if (!axis->Compute3D(distance, 0.0, 0.0, info, place)) return;
  const RCL::DoubleC height = place->GetPoint().GetZ();
  section.AddNode(MakePtr<CW::CrossSectionNodeC>(*axis, offset, height, CW::USE_Plain));
  ProfileT profile;
  m_cutStatus = task && task->IsProfileFreeMode() ? int(TS_NoPlace) : GetProfile(distance.GetDbl(), profile);
  if (m_cutStatus == TS_Ok && !height.IsValid()) m_cutStatus = TS_NoHeight;
  if (m_cutStatus == TS_Ok) AddEdges(profile, height.GetDbl(), section, offset.GetDbl());
}
int TunnelLayerC::GetCutStatus() const { return m_cutStatus; }

bool TunnelLayerC::CutLayerScaled(const RCL::ChainageC& chainage, CW::CrossSectionC& section,
                                  CW::CrossSectionC& scaled) {
  return CutLayerWithShift(chainage, GetTunnelShift(chainage), section, scaled);
}
bool TunnelLayerC::CutLayerWithShift(const RCL::ChainageC& chainage, const RCL::DoubleC& shift,
                                     CW::CrossSectionC& section, CW::CrossSectionC& scaled) {
  scaled.SetEmpty();
  CutLayer({}, chainage, section);
  return m_cutStatus == TS_Ok && (shift == 0.0 || ScaleSection(section, shift, scaled));
}

bool TunnelLayerC::ScaleSection(const CW::CrossSectionC& section, const RCL::DoubleC& shift,
                                CW::CrossSectionC& scaled) const {
  scaled.SetEmpty();
  ProfileT profile;
  if (!shift.IsValid() || !GetElements(section, profile)) return false;
  if (!MoveProfile(profile, shift.GetDbl())) return false;
  Ptr<RCL::SectionNodeC> node;
  for (size_t i = 0; section.GetNode(i, node); ++i) scaled.AddNode(node);
  AddEdges(profile, 0, scaled);
  return true;
}

int TunnelLayerC::GetSectionReferenceHeight(const CW::CrossSectionC& section, RCL::DoubleC& height) const {
  height.SetInvalid();
  const auto axis = GetCentreline();
  Ptr<RCL::SectionNodeC> node;
  for (size_t i = 0; axis && section.GetNode(i, node); ++i)
    if (node->GetId() == axis->GetUniqueId()) height = node->GetHeight();
  return height.IsValid() ? TS_Ok : TS_BadInput;
}

// ---- The plane of a profile

bool ProfileFrameC::Create(const TunnelLayerC& layer, const RCL::ChainageC& chainage, ProfileFrameC& frame,
                           const GMP::Point3DC& point) {
  const auto axis = layer.GetCentreline();
  RCL::DoubleC along;
  if (!axis || !axis->GetDistance(chainage, along) || !Create(layer, along.GetDbl(), frame)) return false;
  const double distance = along.GetDbl(), end = axis->GetEndDistance(RCL::ALN_Horizontal).GetDbl(),
               former = distance > SAME_PLACE ? distance - SAME_PLACE : end;  // a closed axis goes on where it ends
  ProfileFrameC before, behind;
  if (!(std::abs(frame.ToSection(point).GetZ()) > SAME_PLACE) || !Create(layer, former, before) ||
      !Create(layer, distance + SAME_PLACE, behind)) {
    return true;
  }
  // As in a curve that is very short
  const double turn = std::remainder(behind.m_azimuth - before.m_azimuth, 2 * std::numbers::pi),
               bend = std::remainder(behind.m_grade - before.m_grade, 2 * std::numbers::pi);
  for (double t = 0.5, step = 0.25; step > 1e-9; step /= 2) {
    frame.m_azimuth = before.m_azimuth + t * turn, frame.m_grade = before.m_grade + t * bend;
    t += frame.ToSection(point).GetZ() > 0 ? step : -step;
  }
  return true;
}
bool ProfileFrameC::Create(const TunnelLayerC& layer, double distance, ProfileFrameC& frame) {
  const auto axis = layer.GetCentreline();
  Ptr<RCL::Polyline3DInfoI> info;
  Ptr<RCL::Compute3DResultC> place;
  if (!axis || !axis->Compute3D(distance, 0.0, 0.0, info, place)) return false;
  const RCL::DoubleC azimuth = place->GetDirection(RCL::ALN_Horizontal),
                     grade = IsProfileSquare() ? place->GetDirection(RCL::ALN_Vertical) : 0.0;
  frame.m_axis = place->GetPoint(), frame.m_azimuth = azimuth.GetDbl(), frame.m_grade = grade.GetDbl();
  return frame.m_axis.HasPlan() && std::isfinite(frame.m_axis.GetZ()) && azimuth.IsValid() && grade.IsValid();
}
void ProfileFrameC::Move(double across, double up) {
  m_axis = GMP::Point3DC(m_axis.GetX() + across * std::sin(m_azimuth), m_axis.GetY() - across * std::cos(m_azimuth),
                         m_axis.GetZ() + up);
}
GMP::Point3DC ProfileFrameC::ToSpace(double offset, double height, double before) const {
  const double c = std::cos(m_azimuth), s = std::sin(m_azimuth);
  const double level = before * std::cos(m_grade) - height * std::sin(m_grade);
  return {m_axis.GetX() + offset * s + level * c, m_axis.GetY() - offset * c + level * s,
          m_axis.GetZ() + before * std::sin(m_grade) + height * std::cos(m_grade)};
}
GMP::Point3DC ProfileFrameC::ToSection(const GMP::Point3DC& point) const {
  const double x = point.GetX() - m_axis.GetX(), y = point.GetY() - m_axis.GetY(), z = point.GetZ() - m_axis.GetZ();
  const double c = std::cos(m_azimuth), s = std::sin(m_azimuth), level = x * c + y * s;
  return {x * s - y * c, z * std::cos(m_grade) - level * std::sin(m_grade),
          level * std::cos(m_grade) + z * std::sin(m_grade)};
}

// ---- From and to the job

namespace {
constexpr char DIRECTION_KEY[] = "_ProfileDir";

// The fields that several programs keep beside a feature
class FeatureDataC : public ODM::DbGenericResultAccessorC {};

// The part of the tunnel to which the terrain counts, into the task
void LoadDtmFilter(const RCL::StringlineC& axis, const ODM::DbFeatureRefC& feature) {
  TunnelObjectWizardModelC* task = GetTask();
  FeatureDataC data;
  ODM::DbVariantC isUsed;
  if (!task || !feature.IsInDB() || !data.Attach(feature, false)) return;
  if (data.ReadValue("_UseDtmFilter", isUsed)) task->SetUseDtmFilter(isUsed.GetBoolean());
  const auto read = [&](const char* key, RCL::ChainageC& chainage) {
    const RCL::DoubleC distance = data.GetNumber(key);
    return distance >= 0.0 && distance <= axis.GetEndDistance(RCL::ALN_Horizontal) &&
           axis.GetChainage(chainage, distance);
  };
  RCL::ChainageC chainage;
  if (read("_DtmFilChainBeg", chainage)) task->SetDtmFilterChainageBegin(chainage);
  if (read("_DtmFilChainEnd", chainage)) task->SetDtmFilterChainageEnd(chainage);
}
}

bool TunnelLayerC::StoreProfileDirection() const {
  ODM::DbDatabaseC* job = CW::ConfigContainerC::Instance()->GetActiveJob();
  if (!job) return false;
  try {
    ODM::DbTransactionC transaction(job);
    transaction.Begin();
    FeatureDataC data;
    const auto feature = job->Get<ODM::DbFeatureC>(GetUniqueId());
    if (!feature.IsInDB() || feature->GetFeatureKind() != ODM::DbFeatureC::FK_RoadLayer || !data.Attach(feature))
      return false;
    data.StoreValue(DIRECTION_KEY, ODM::DbVariantC(ODM::DbVariantC::VT_Long, m_direction));
    transaction.Commit();
    return true;
  } catch (const ODM::DbErrorC&) {
    return false;  // a full card: it is found out again the next time
  }
}

void TunnelLayerC::LoadFeatureData(ODM::DbDatabaseC& job, const ODM::DbFeatureRefC& feature) {
  ResetCache();
  m_superElevations.clear();
  const auto axis = GetCentreline();
  if (!axis || !feature.IsInDB() || feature->GetFeatureKind() != ODM::DbFeatureC::FK_RoadLayer) return;
  ODM::DbRoadSuperElevationFeatureFilterC isOfLayer(feature);
  const ODM::DbRoadSuperElevationFilterListC filters{&isOfLayer};
  for (const auto& stored : ODM::DbRoadSuperElevationExtentC(job).Select(&filters)) {
    ODM::DbRoadSuperElevationC record(stored);
    record.SetChainage(record.GetChainage() + axis->GetChainageShift().GetDbl());
    const std::array values{record.GetChainage(), record.GetSlopeRight(), record.GetPivotOffset(),
                            record.GetPivotHeight()};
    if (std::all_of(values.begin(), values.end(), [](double value) { return std::isfinite(value); }))
      m_superElevations.push_back(record);
  }
  LoadDtmFilter(*axis, job.Get<ODM::DbFeatureC>(axis->GetUniqueId()));
  RCL::LayerDataAccessorC layerData;
  if (layerData.Attach(feature, false)) m_appliesRotation = layerData.GetUseSuperElevation();
  FeatureDataC data;
  ODM::DbVariantC direction;
  if (data.Attach(feature, false) && data.ReadValue(DIRECTION_KEY, direction))
    m_direction = direction.GetLong() == 1 || direction.GetLong() == 2 ? int(direction.GetLong()) : 0;
}

RCL::LayerC* TunnelLoaderC::CreateLayer() const { return new TunnelLayerC; }
Ptr<RCL::LayerC> TunnelLoaderC::LoadLayer(ODM::DbDatabaseC* job, const ODM::DbFeatureRefC& feature) const {
  const auto layer = RoadLoaderC::LoadLayer(job, feature);
  if (auto* tunnel = dynamic_cast<TunnelLayerC*>(layer.Get())) tunnel->LoadFeatureData(*job, feature);
  return layer;
}
}
