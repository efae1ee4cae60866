#pragma once
#include "base/Std.h"
#include "gui/ListIterator.h"
#include "job/Measurement.h"
#include "job/Points.h"
#include "records/Tps.h"

namespace WZD {
// bits: 2 position, 4 height, 8 without distance, 16 without direction
enum UsageT : unsigned { U_None = 1, U_Position = 2, U_Height = 4, U_Both = 6, U_HzOnly = 10, U_DistOnly = 18 };

// held by std::shared_ptr
class ResectionTarget {
 public:
  static std::shared_ptr<ResectionTarget> Create();
  virtual ~ResectionTarget();
  ResectionTarget(const ResectionTarget&) = delete;
  ResectionTarget& operator=(const ResectionTarget&) = delete;

  const StringC& GetName() const { return m_name; }

  void SetName(const StringC& v) { m_name = v; }

  const SDI::TPSMeasDataC& GetMeasurement() const { return m_measurement; }

  const SDI::PositionC& GetMeasuredPoint() const { return m_measuredPoint; }

  void SetObservation(const SDI::TPSMeasDataC&, const SDI::PositionC& measured);

  // in the job's grid
  const SDI::PositionC& GetControlPoint() const { return m_controlPoint; }

  void SetControlPoint(const SDI::PositionC& v) { m_controlPoint = v; }

  unsigned GetUsage() const { return m_usage; }

  void SetUsage(unsigned v) { m_usage = v; }  // start: U_Both

  // in the order in which a key walks them; U_None is always the last
  std::vector<unsigned> GetPossibleUsages(bool parts) const;

  // known point
  ODM::DbTechnicalPointRefC GetTechPointSource() const { return m_source; }

  void SetTechPointSource(const ODM::DbTechnicalPointRefC& v) { m_source = v; }

  // point written for the measurement
  ODM::DbTechnicalPointRefC GetTechPointComputed() const { return m_computed; }

  void SetTechPointComputed(const ODM::DbTechnicalPointRefC& v) { m_computed = v; }

  // the measurement in the job, when there is one
  void SetDbRef(const ODM::DbTPSMeasurementRefC& v) { m_record = v; }

  ODM::DbTPSMeasurementRefC GetDbRef() const { return m_record; }

  // also HasGridCoordinates: false when the place has none. A height alone stays as it is
  static bool ConvertToLocalGrid(SDI::PositionC&);

  // of this prism; include WZD_Images.h
  class DbImageCollection& GetImages() {
    return *m_images;
  }

 protected:
  ResectionTarget();

 private:
  StringC m_name;
  SDI::TPSMeasDataC m_measurement;
  SDI::PositionC m_measuredPoint, m_controlPoint;
  unsigned m_usage = U_Both;
  ODM::DbTechnicalPointRefC m_source, m_computed;
  ODM::DbTPSMeasurementRefC m_record;
  std::unique_ptr<DbImageCollection> m_images;
};

using Reflector = ResectionTarget;

// what Resection::Targets() answers
class ResectionTargetList {
 public:
  // Get: null past the end
  size_t Count() const { return m_targets.size(); }

  std::shared_ptr<ResectionTarget> Get(size_t) const;
  void Add(std::shared_ptr<ResectionTarget>);

  void Clear() { m_targets.clear(); }

  // the first of that name; null when none has it
  std::shared_ptr<ResectionTarget> Find(const StringC& name) const;

  // -1: no such name
  bool Exist(const StringC& name) const { return IndexOf(name) >= 0; }

  int IndexOf(const StringC&) const;
  bool Remove(const ResectionTarget*);
  std::unique_ptr<GUI::ListIteratorC> CreateIterator() const;  // by name; the list must outlive it
  void ScaleDistances(double factor);                          // the horizontal distances: they carry the ppm

 private:
  mutable std::vector<std::shared_ptr<ResectionTarget>> m_targets;  // lists delete rows through their iterator
};
}
