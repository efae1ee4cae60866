#include "resection/WZD_ResectionTarget.h"

#include "app/AppSystemInfo.h"
#include "brannlib/lists/GUIEx_VectorListIterator.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "measure/Backsight.h"
#include "measure/Setup.h"
#include "resection/WZD_Images.h"

namespace WZD {
void ReduceSight(SDI::TPSMeasDataC& sight, const SDI::TPSCorrectionDataC& corrections, double instrumentHeight) {
  double distance, rise;
  MAT::ReduceDistance(sight.GetSlopeDist(), sight.GetVAngle(), corrections, distance, rise);
  sight.SetHorizontalDist(distance);
  sight.SetHeightDiff(rise + instrumentHeight - sight.GetReflectorHeight());
}

ResectionTarget::ResectionTarget() : m_images(std::make_unique<DbImageCollection>()) {}
ResectionTarget::~ResectionTarget() = default;

std::shared_ptr<ResectionTarget> ResectionTarget::Create() {
  struct TargetS : ResectionTarget {};
  return std::make_shared<TargetS>();
}

void ResectionTarget::SetObservation(const SDI::TPSMeasDataC& measurement, const SDI::PositionC& measured) {
  m_measurement = measurement;
  m_measuredPoint = measured;
}

std::vector<unsigned> ResectionTarget::GetPossibleUsages(PartsT parts) const {
  using M = SDI::TPSMeasDataC;
  const auto measured = [this](unsigned bits) { return (m_measurement.GetValidFlags() & bits) == bits; };
  const bool slope = measured(M::V_SlopeDist | M::V_VAngle);
  const int dimensions = m_controlPoint.GetNumOfDimensions();
  const bool plan = dimensions >= 2, direction = plan && measured(M::V_HzAngle),
             distance = plan && (slope || measured(M::V_HzDist)),
             height = (dimensions == 1 || dimensions == 3) && (slope || measured(M::V_HeightDiff));

  std::vector<unsigned> usages;
  if (direction && distance && height) usages.push_back(U_Both);
  if (direction && distance) usages.push_back(U_Position);
  if (height) usages.push_back(U_Height);
  if (distance && (parts == PT_All || (parts == PT_Lone && !direction))) usages.push_back(U_DistOnly);
  if (direction && (parts == PT_All || (parts == PT_Lone && !distance))) usages.push_back(U_HzOnly);
  usages.push_back(U_None);
  return usages;
}

void ResectionTarget::AdjustUsage(PartsT parts) {
  const std::vector<unsigned> usages = GetPossibleUsages(parts);
  m_usage = std::find(usages.begin(), usages.end(), m_wanted) == usages.end() ? usages.front() : m_wanted;
}

void ResectionTarget::UseNext(PartsT parts) {
  const std::vector<unsigned> usages = GetPossibleUsages(parts);
  const auto now = std::find(usages.begin(), usages.end(), m_usage);
  SetUsage(now == usages.end() || now + 1 == usages.end() ? usages.front() : now[1]);
}

void ResectionTarget::SetTechPointSource(const ODM::DbTechnicalPointRefC& point) {
  m_source = point;
  m_sourceJob = point.IsValid() ? point->GetDatabase() : nullptr;
}

bool ResectionTarget::TakeKnownPlace() {
  const ODM::DbTechnicalPointRefC& point = m_source.Get();
  SDI::PositionC position;
  if (!point.IsValid() || !ConvertToLocalGrid(position = point->GetPosition())) return false;
  TBL::STP::TakeFromMap(point, position);
  if (point->GetDatabase() != ABL::GetMeasJob()) TBL::STP::SetupHelperC::TakeOwnHeight(point->GetPointId(), position);
  m_controlPoint = position;
  return true;
}

bool ResectionTarget::IsKnownPointDeleted() const {
  return m_sourceJob && m_sourceJob == ABL::GetMeasJob() && !m_source.Get().IsValid();
}

// A point that was deleted meanwhile keeps what it had, unless it was typed or measured anew. Sights to a typed one may
// bear its id as measured points.
bool ResectionTarget::ReadKnownPoint() {
  const bool wasMeasured = m_controlPoint.GetCoordinateClass() >= SDI::PositionC::CC_Averaged;
  const ODM::DbTechnicalPointRefC& point =
      m_source.Find(wasMeasured ? SDI::PositionC::CCF_All : SDI::PositionC::CCF_Control);
  if (!point.IsValid() || (point->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted)) return false;
  const StringC id = point->GetPointId();
  const SDI::PositionC before = m_controlPoint;
  if (!TakeKnownPlace() || (id == m_name && before == m_controlPoint)) return false;
  m_name = id;
  return true;
}

bool ResectionTarget::ConvertToLocalGrid(SDI::PositionC& position) {
  const int dimensions = position.GetNumOfDimensions();
  if (dimensions < 2) return dimensions == 1;
  try {
    CVT::ConverterC().ToLocalGrid(position);
    return position.GetNumOfDimensions() >= 2;
  } catch (const CVT::ErrorC& error) {
    UTLEx::ThisAppC::Log().Write(LOG::Info, "Conversion error: %s", error.what());
    return false;
  }
}

std::unique_ptr<GUI::ListIteratorC> ResectionTargetList::CreateIterator() const {
  struct NameT : StringC {
    explicit NameT(const std::shared_ptr<ResectionTarget>& target) : StringC(target->GetName()) {}
  };
  auto rows = std::make_unique<GUIEx::VectorListIterator<std::shared_ptr<ResectionTarget>, NameT>>(&m_targets);
  if (Count() > 0) rows->Reset();
  return rows;
}

std::shared_ptr<ResectionTarget> ResectionTargetList::Get(size_t index) const {
  return index < m_targets.size() ? m_targets[index] : nullptr;
}

void ResectionTargetList::Add(std::shared_ptr<ResectionTarget> target) {
  if (QTN_ASSERT(target != nullptr)) m_targets.push_back(std::move(target));
}

int ResectionTargetList::IndexOf(const StringC& name) const {
  const auto found =
      std::find_if(m_targets.begin(), m_targets.end(), [&](const auto& t) { return t->GetName() == name; });
  return found == m_targets.end() ? -1 : int(found - m_targets.begin());
}

std::shared_ptr<ResectionTarget> ResectionTargetList::Find(const StringC& name) const {
  const int index = IndexOf(name);
  return index < 0 ? nullptr : m_targets[index];
}

bool ResectionTargetList::Remove(const ResectionTarget* target) {
  return std::erase_if(m_targets, [&](const auto& t) { return t.get() == target; }) > 0;
}

void ResectionTargetList::ScaleDistances(double factor) {
  for (const auto& target : m_targets) {
    SDI::TPSMeasDataC measurement = target->GetMeasurement();
    measurement.SetHorizontalDist(measurement.GetHorizontalDist() * factor);
    target->SetObservation(measurement, SDI::PositionC(target->GetMeasuredPoint()));
  }
}
}
