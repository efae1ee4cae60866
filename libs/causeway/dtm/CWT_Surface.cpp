/*
 * Covers a range of the tunnel axis with triangles. Build splits the range at stations where the
 * surface can bend or jump, cuts a section at both ends of each band and lets FillBand divide the
 * band until its measured deviations fit. ShareAccuracy has to run before that, since it fixes the
 * allowed share and the number of chords that all bands use. A band that can't be cut or matched
 * sets m_hasGaps and the work goes on, while m_isStopped ends it. Nothing resets the triangles,
 * parts or flags, so each Build needs a new object.
 */
#include "causeway/dtm/CWT_Surface.h"

#include "causeway/config/CW_Config.h"
#include "causeway/task/CWT_TunnelObjectWizardModel.h"

namespace CWT {
namespace {
// BESIDE_STEP has to exceed SAME_PLACE: steps at 50 and 50.00008 merge into one station at 50, and
// cuts at 49.9998 and 50.0002 still clear both. Bands no longer than SHORTEST aren't divided,
// which ends the recursion in FillBand.
constexpr double SAME_PLACE = 1e-4, BESIDE_STEP = 2 * SAME_PLACE, SHORTEST = 0.01;
constexpr double FLAT = 1e-4;  // what deviates by less needs no share of the accuracy

GMP::Point3DC Between(const GMP::Point3DC& a, const GMP::Point3DC& b, double t) {
  return {std::lerp(a.GetX(), b.GetX(), t), std::lerp(a.GetY(), b.GetY(), t), std::lerp(a.GetZ(), b.GetZ(), t)};
}
ZETA::Vector3T GetWay(const GMP::Point3DC& from, const GMP::Point3DC& to) {
  return {to.GetX() - from.GetX(), to.GetY() - from.GetY(), to.GetZ() - from.GetZ()};
}
}

// Method and layer are held by reference and must outlive this object. The share starts as the
// whole accuracy, which ShareAccuracy needs for its first look.
SurfaceC::SurfaceC(const TunnelSetoutMethodI& method, const TunnelLayerC& layer, double accuracy)
    : m_method(method),
      m_layer(layer),
      m_axis(layer.GetCentreline()),
      m_accuracy(accuracy),
      m_share(accuracy),
      m_terrain(MakePtr<GMP::TerrainModelC>()) {}

// ---- Sections

GMP::Point3DC SurfaceC::SectionS::At(size_t element, double part) const {
  const GMP::SegmentC& segment = *elements[element];
  // The ends come straight from the segment, so they don't depend on the rounding of a computed
  // point.
  GMP::Point3DC place = part <= 0 ? *segment.GetFromPoint() : *segment.GetToPoint();
  if (part > 0 && part < 1) segment.ComputePointAlongCurve(part * segment.GetLength(), 0, place);
  return frame.ToSpace(place.GetX(), place.GetY());
}

SurfaceC::CutT SurfaceC::Cut(double distance) const {
  SectionS section;
  RCL::ChainageC chainage;
  ProfileT profile;
  section.distance = distance;
  if (!m_axis->GetChainage(chainage, distance) || m_layer.GetProfile(distance, profile) != TS_Ok ||
      !m_method.GetShiftedFrame(chainage, section.frame)) {
    return {};
  }
  const RCL::DoubleC shift = GetTunnelShift(chainage);
  if (!shift.IsValid() || (shift != 0.0 && !MoveProfile(profile, shift.GetDbl()))) return {};
  for (const ProfileElementS& element : profile) {
    section.elements.push_back(element.Make());
    // At dereferences the elements unchecked, so one that can't be made voids the section.
    if (!section.elements.back()) return {};
  }
  return section;
}

// Where the surface can bend or change its way of changing
std::vector<SurfaceC::StationS> SurfaceC::GetStations(double from, double to) const {
  std::vector<StationS> stations{{from, false}, {to, false}};
  const auto add = [&](double distance, bool isStep = false) {
    // A step at the very end or just behind it counts too: with an end of 100, one at 100.00005
    // merges with it and marks it as a step.
    if (distance > from && distance < to + SAME_PLACE) stations.push_back({distance, isStep});
  };
  // NaN makes the first comparison false, so the first profile is never a step.
  double former = GMP::NaN();
  for (double distance : m_layer.GetProfileDistances()) {  // where the tunnel widens at once there are two
    add(distance, distance - former < SAME_PLACE);
    former = distance;
  }
  for (double distance : m_layer.GetSuperElevationDistances()) add(distance);
  for (double distance = from; distance < to;) {  // elements of the axis, in plan and in profile
    Ptr<RCL::Polyline3DInfoI> info;
    Ptr<RCL::Compute3DResultC> place;
    // Looks slightly ahead to land in the next element instead of on the joint. An end counts only
    // beyond twice that offset, so each pass moves on or reaches the end of the range.
    if (!m_axis->Compute3D(distance + 1e-6, 0.0, 0.0, info, place) || !info) break;
    double next = to;
    for (auto alignment : {RCL::ALN_Horizontal, RCL::ALN_Vertical}) {
      const RCL::DoubleC end = info->GetStart(alignment) + info->GetLength(alignment);
      if (end > distance + 2e-6) next = std::min(next, end.GetDbl());
    }
    add(next);
    distance = next;
  }
  const auto* task =
      dynamic_cast<TunnelObjectWizardModelC*>(CW::ConfigContainerC::Instance()->GetActiveObjectWizardModel());
  const auto addChainage = [&](bool applies, const RCL::ChainageC& chainage) {
    RCL::DoubleC distance;
    if (applies && m_axis->GetDistance(chainage, distance)) add(distance.GetDbl(), true);
  };
  if (QTN_ASSERT(task)) {
    addChainage(task->IsApplyShiftHoriz(), task->GetChainageBeginHoriz());
    addChainage(task->IsApplyShiftHoriz(), task->GetChainageEndHoriz());
    addChainage(task->IsApplyShiftVert(), task->GetChainageBeginVert());
    addChainage(task->IsApplyShiftVert(), task->GetChainageEndVert());
    addChainage(task->IsApplyShiftTunnel(), task->GetChainageBeginTunnel());
    addChainage(task->IsApplyShiftTunnel(), task->GetChainageEndTunnel());
  }
  std::sort(stations.begin(), stations.end(), [](const auto& a, const auto& b) { return a.distance < b.distance; });
  std::vector<StationS> unique;
  for (const StationS& station : stations) {
    // Compares with the station that was kept, not the one before, so a row of close stations
    // can't merge without limit.
    if (unique.empty() || station.distance - unique.back().distance > SAME_PLACE)
      unique.push_back(station);
    else
      unique.back().isStep |= station.isStep;
  }
  return unique;
}

// ---- Deviations

double SurfaceC::GetBend(const SectionS& a, const SectionS& b) const {
  double largest = 0;
  for (const double t : {0.25, 0.5, 0.75}) {
    const CutT section = Cut(std::lerp(a.distance, b.distance, t));
    if (!section || section->elements.size() != a.elements.size()) return GMP::NaN();
    for (size_t i = 0; i < a.elements.size(); ++i) {
      for (const double part : {0.0, 0.5, 1.0}) {
        const double bend = Length(GetWay(section->At(i, part), Between(a.At(i, part), b.At(i, part), t)));
        // Scales each sample to the middle of a parabola: one 0.004 high is off by 0.003 at a
        // quarter, and 0.003 / 0.75 gives 0.004 again.
        largest = std::max(largest, bend / (4 * t * (1 - t)));
      }
    }
  }
  return largest;
}
// How far the faces between two sections lie beside their two triangles
double SurfaceC::GetTwist(const SectionS& a, const SectionS& b, size_t element, int parts) const {
  double largest = 0;
  for (int i = 0; i < parts; ++i) {
    const double from = double(i) / parts, to = double(i + 1) / parts;
    const GMP::Point3DC p = a.At(element, from), q = b.At(element, from), r = b.At(element, to), s = a.At(element, to);
    // u and v are the diagonals of the face, w joins their middles. The part of w along the normal
    // is the distance between the diagonals, and the middle of the twisted face lies halfway. A
    // square with one corner raised by 0.008 has middles 0.004 apart, so the twist is 0.002.
    const ZETA::Vector3T u = GetWay(p, r), v = GetWay(q, s), w = GetWay(Between(p, r, 0.5), Between(q, s, 0.5));
    const ZETA::Vector3T normal{u.y * v.z - u.z * v.y, u.z * v.x - u.x * v.z, u.x * v.y - u.y * v.x};
    const double length = Length(normal);
    if (length > 0)
      largest = std::max(largest, std::abs(w.x * normal.x + w.y * normal.y + w.z * normal.z) / length / 2);
  }
  return largest;
}
// Chords that stay close enough to an arc
int SurfaceC::CountParts(const SectionS& section, size_t element) const {
  const auto* arc = dynamic_cast<const GMP::CircularArcC*>(section.elements[element].Get());
  if (!arc) return 1;
  // A chord over twice the angle h lies r * (1 - cos h) off its arc. With radius 5 and a share of
  // 0.005 the cosine is 0.999, a chord spans about 0.0895, and a half circle takes 36. The limit
  // of 0 allows half a circle at most.
  const double cosine = std::max(1 - m_share / std::abs(arc->GetRadius()), 0.0);
  return std::max(1, int(std::ceil(arc->GetCentralAngle() / (2 * std::acos(cosine)) - 1e-9)));
}

// Chords of arcs, bands along a bent axis and twisted faces add up where they come together
void SurfaceC::ShareAccuracy(const std::vector<std::pair<CutT, CutT>>& bands) {
  bool hasArcs = false, isBent = false, isTwisted = false;
  for (const auto& [a, b] : bands) {
    if (!a || !b || a->elements.size() != b->elements.size()) continue;
    isBent = isBent || GetBend(*a, *b) > FLAT;
    for (size_t i = 0; i < a->elements.size(); ++i) {
      hasArcs = hasArcs || CountParts(*a, i) > 1;
      isTwisted = isTwisted || GetTwist(*a, *b, i, CountParts(*a, i)) > FLAT;
    }
  }
  // Divides by the kinds of deviation found: 0.006 with arcs and a bend leaves 0.003 for each.
  // Chords are counted only afterwards, as a smaller share needs more of them.
  m_share = m_accuracy / std::max(hasArcs + isBent + isTwisted, 1);
  for (const auto& [a, b] : bands) {
    for (const CutT* section : {&a, &b}) {
      if (!*section) continue;
      m_parts.resize(std::max(m_parts.size(), (*section)->elements.size()), 1);
      for (size_t i = 0; i < (*section)->elements.size(); ++i)
        m_parts[i] = std::max(m_parts[i], CountParts(**section, i));
    }
  }
}

// ---- Triangles

void SurfaceC::Report(double distance) {
  const double percent = 100 * (distance - m_begin) / (m_end - m_begin);
  // Reports in steps of at least half a percent. A stop is noticed only here, so it takes effect
  // after a finished band.
  if (!m_progress || percent - m_reported < 0.5) return;
  m_reported = percent;
  m_isStopped = !m_progress->ReportProgress(float(std::min(percent, 99.9)), uint32_t(m_terrain->GetTriangleCount()));
}

// Splits each face along the diagonal from p to nextQ, the one GetTwist assumes. Equal parts on
// both sides make neighbouring strips meet at their corners.
void SurfaceC::AddStrip(const SectionS& a, const SectionS& b, size_t element, int parts) {
  GMP::Point3DC p = a.At(element, 0), q = b.At(element, 0);
  for (int i = 1; i <= parts; ++i) {
    const GMP::Point3DC nextP = a.At(element, double(i) / parts), nextQ = b.At(element, double(i) / parts);
    m_terrain->AddTriangle({p, q, nextQ});
    m_terrain->AddTriangle({p, nextQ, nextP});
    p = nextP, q = nextQ;
  }
}

void SurfaceC::FillBand(const SectionS& a, const SectionS& b) {
  const double bend = a.elements.size() == b.elements.size() ? GetBend(a, b) : GMP::NaN();
  if (std::isnan(bend)) {
    m_hasGaps = true;
    return;
  }
  // Bend shrinks with the square of the number of bands, hence the root; twist shrinks in
  // proportion. With a share of 0.005, a deviation of 0.019 takes 2 bands as bend or 4 as twist,
  // each then at 0.00475.
  const auto countBands = [this](double deviation) { return deviation > m_share ? deviation / (0.95 * m_share) : 1; };
  double bands = std::sqrt(countBands(bend));
  // More parts of a twisted face would do, too, but the next band has to meet their corners
  for (size_t i = 0; i < a.elements.size(); ++i) bands = std::max(bands, countBands(GetTwist(a, b, i, m_parts[i])));
  if (bands > 1 && b.distance - a.distance > SHORTEST) {
    // How many it takes is well known only where the axis turns little, so long bands fall into shorter ones first
    const int count = int(std::ceil(bands > 24 ? bands / 16 : bands));
    SectionS former = a;
    for (int i = 1; i <= count && !m_isStopped; ++i) {
      const CutT next = i < count ? Cut(std::lerp(a.distance, b.distance, double(i) / count)) : CutT(b);
      if (!next) {
        m_hasGaps = true;
        return;
      }
      FillBand(former, *next);
      former = *next;
    }
    return;
  }
  for (size_t i = 0; i < a.elements.size(); ++i) AddStrip(a, b, i, m_parts[i]);
  Report(b.distance);
}

bool SurfaceC::Build(double from, double to, DtmCreatorProgressI* progress) {
  const std::vector<double> profiles = m_layer.GetProfileDistances();
  m_progress = progress;
  if (progress && !progress->ReportProgress(0, 0)) return false;
  if (profiles.empty() || !(from < to)) return true;
  // The surface can't start before the first profile. Create reads this begin through GetBegin.
  m_begin = std::max(from, profiles.front()), m_end = to;
  if (!(m_begin < m_end)) return true;
  const std::vector<StationS> stations = GetStations(m_begin, m_end);
  std::vector<std::pair<CutT, CutT>> bands;
  for (size_t i = 1; i < stations.size(); ++i) {
    const StationS &a = stations[i - 1], &b = stations[i];
    // Between steps at 20 and 50 the band runs from 20.0002 to 49.9998, so each section belongs
    // clearly to one side of a step.
    bands.emplace_back(Cut(a.distance + (a.isStep ? BESIDE_STEP : 0)), Cut(b.distance - (b.isStep ? BESIDE_STEP : 0)));
  }
  ShareAccuracy(bands);
  for (const auto& [a, b] : bands) {
    if (m_isStopped) break;
    if (a && b)
      FillBand(*a, *b);
    else
      m_hasGaps = true;
  }
  return !m_isStopped;
}
}
