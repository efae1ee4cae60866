#include "model/KRY_Intersection.h"

#include "geometry/Mat.h"

namespace KRY {
bool ObservationDataC::CountsForPosition() const {
  return useHz && measurement.IsHorizontalAngleValid() && station.GetNumOfDimensions() >= 2;
}
bool ObservationDataC::CountsForHeight() const {
  return useVt && measurement.IsVerticalAngleValid() && station.GetNumOfDimensions() == 3;
}

ObservationDataC MakeObservation(const TPI::InstrumentSetupC& setup, const TPI::MeasDataC& measured,
                                 const ODM::DbTechnicalPointRefC& sight) {
  ObservationDataC observation;
  observation.setupId = setup.GetStationId();
  observation.instrumentHeight = setup.GetInstrumentHeight();
  observation.station = setup.GetStationPosition();
  observation.measurement = measured;
  MAT::ConvertToFace1(observation.measurement);
  observation.sight = sight;
  if (TPI::CorrectionsC corrections; corrections.Get()) observation.corrections = corrections;
  return observation;
}

namespace {
bool IsInaccurate(const SDI::PositionC& position, int dimension, double tolerance) {
  double deviation = 0;
  return position.GetQuality().GetCQ(dimension, deviation) && deviation > tolerance;
}
}

void IntersectInfoC::CheckAccuracy(double positionTolerance, double heightTolerance) {
  status &= ~uint32_t(ST_PositionInaccurate | ST_HeightInaccurate);
  if (IsInaccurate(position, 2, positionTolerance)) status |= ST_PositionInaccurate;
  if (IsInaccurate(position, 1, heightTolerance)) status |= ST_HeightInaccurate;
}

bool IntersectInfoC::HasObservation(const StringC& setupId) const {
  return std::any_of(observations.begin(), observations.end(), [&](const auto& o) { return o.setupId == setupId; });
}

std::vector<IntersectInfoC>::iterator IntersectionContainerC::Seek(const StringC& pointId) {
  return std::find_if(m_points.begin(), m_points.end(), [&](const auto& point) { return point.pointId == pointId; });
}
const IntersectInfoC* IntersectionContainerC::Find(const StringC& pointId) const {
  const auto it = const_cast<IntersectionContainerC*>(this)->Seek(pointId);
  return it == m_points.end() ? nullptr : &*it;
}

void IntersectionContainerC::Put(const IntersectInfoC& point) {
  if (const auto it = Seek(point.pointId); it != m_points.end())
    *it = point;
  else
    m_points.push_back(point);
}

void IntersectionContainerC::Remove(const StringC& pointId) {
  if (const auto it = Seek(pointId); it != m_points.end()) m_points.erase(it);
}

void IntersectionContainerC::Rename(const StringC& pointId, const StringC& newId) {
  const auto it = Seek(pointId);
  if (it == m_points.end()) return;
  if (m_current == pointId) m_current = newId;
  it->pointId = newId;
}

void IntersectionContainerC::CheckAccuracies(double positionTolerance, double heightTolerance) {
  for (IntersectInfoC& point : m_points) point.CheckAccuracy(positionTolerance, heightTolerance);
}
}
