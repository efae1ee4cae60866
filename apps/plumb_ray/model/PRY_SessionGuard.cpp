#include "model/PRY_SessionGuard.h"

#include "PRY_Texts.h"
#include "geometry/Mat.h"

namespace PRY {
namespace {
constexpr unsigned ARCHIVE_KEY = 5, ARCHIVE_VERSION = 1;
constexpr int MSG_Restore = 999;

double GetOrientation() {
  TPI::InstrumentSetupC station;
  return station.Get() ? station.GetHzOrientationCorr() : GMP::NaN();
}
}

SightT SightT::Of(const SDI::TPSMeasDataC& measured) {
  return {measured.GetHzAngle(), measured.GetVAngle(), GetOrientation(), measured.GetReflectorName(),
          measured.GetReflectorHeight()};
}
double SightT::GetHz() const {
  double now = hz + GetOrientation() - orientation;
  return MAT::AdjustAngle(now) ? now : hz;
}
bool SightT::CanBe(const SDI::TPSMeasDataC& measured) const {  // on the sphere: near the zenith Hz tells little
  constexpr double field = 2 * ZETA::PI / 200;
  const double other = measured.GetVAngle(), turn = measured.GetHzAngle() - GetHz();
  return std::cos(v) * std::cos(other) + std::sin(v) * std::sin(other) * std::cos(turn) > std::cos(field);
}
bool SightT::HasSameReflector(const SightT& other) const {
  return reflector == other.reflector && reflectorHeight == other.reflectorHeight;
}
void SightT::TakeReflector() const {
  TPI::MeasConfigC config;
  if (GMP::IsNAN(reflectorHeight) || !config.Get()) return;
  config.SetReflector(reflector);
  config.SetReflectorHeight(float(reflectorHeight));
  QTN_ASSERT(config.Activate());
}

SessionGuard::SessionGuard()
    : m_record(
          ARCHIVE_KEY, ARCHIVE_VERSION,
          [this](CPI::ArchiveC& archive) {
            const SDI::CoordinatePointC place = m_reference.place.ToSDI();
            archive.Write(int(m_running));
            archive.Write(m_reference.name);
            for (const double v : {place.GetOrd2(), place.GetOrd1(), place.GetOrd3()}) archive.Write(v);
            archive.Write(m_reference.sourceKind);
            archive.Write(int(m_reference.point.Get().GetUniqueId()));
            archive.Write(m_sight.hz);
            archive.Write(m_sight.v);
            archive.Write(m_reference.point.ToText());
            archive.Write(m_sight.orientation);
            archive.Write(m_sight.reflector);
            archive.Write(m_sight.reflectorHeight);
          },
          [this](CPI::ArchiveC& archive) {
            int running = 0, id = 0;
            double east = 0, north = 0, height = 0;
            const bool whole = archive.Read(running) && archive.Read(m_reference.name) && archive.Read(east) &&
                               archive.Read(north) && archive.Read(height) && archive.Read(m_reference.sourceKind) &&
                               archive.Read(id);
            archive.Read(m_sight.hz);
            archive.Read(m_sight.v);
            StringC point;
            if (archive.Read(point)) m_reference.point = FindReferencePoint(m_reference.sourceKind, point);
            archive.Read(m_sight.orientation);
            archive.Read(m_sight.reflector);
            archive.Read(m_sight.reflectorHeight);
            m_reference.place = GMPEx::Point(SDI::CoordinatePointC(north, east, height));
            return m_running = whole && running == 1 && !m_reference.name.IsEmpty();
          }) {}

bool SessionGuard::Begin() { return m_record.Begin(); }

bool SessionGuard::AskRestore() {
  if (m_record.Ask(MSG_Restore, M_RESTORE_APP)) return true;
  Save(false, {}, {});
  return false;
}

void SessionGuard::Save(bool running, const ReferenceT& reference, const SightT& sight) {
  m_running = running;
  m_reference = reference;
  m_sight = sight;
  m_record.RestoreDone();
  QTN_ASSERT(m_record.Save());
}

void SessionGuard::Release() {
  m_running = false;
  QTN_ASSERT(m_record.End());
}
}
