#pragma once
#include "base/Std.h"
#include "gui/ListIterator.h"
#include "job/KeptPoint.h"
#include "job/Measurement.h"
#include "records/Tps.h"

namespace WZD {
// What a target counts for. Bits: 2 position, 4 height, 8 without its distance, 16 without its direction.
enum UsageT : unsigned { U_None = 1, U_Position = 2, U_Height = 4, U_Both = 6, U_HzOnly = 10, U_DistOnly = 18 };

// Horizontal distance and height difference, from mark to mark, by slope distance and zenith angle.
void ReduceSight(SDI::TPSMeasDataC&, const SDI::TPSCorrectionDataC&, double instrumentHeight);

// A sight to a point, and the known point that it belongs to.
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

  const SDI::PositionC& GetControlPoint() const { return m_controlPoint; }  // the known point, in the job's grid

  void SetControlPoint(const SDI::PositionC& v) { m_controlPoint = v; }

  unsigned GetUsage() const { return m_usage; }

  void SetUsage(unsigned v) { m_usage = m_wanted = v; }

  // May a direction or a distance count alone?
  enum PartsT {
    PT_None,  // in no Helmert transformation
    PT_Lone,  // where the other one was not measured
    PT_All
  };
  // In the order of UseNext; U_None is always the last.
  std::vector<unsigned> GetPossibleUsages(PartsT) const;
  void AdjustUsage(PartsT);  // to the one that was set; while that is not possible, to the first one that is
  void UseNext(PartsT);

  ODM::DbTechnicalPointRefC GetTechPointSource() const { return m_source.Get(); }  // the record of the known point

  void SetTechPointSource(const ODM::DbTechnicalPointRefC&);
  bool TakeKnownPlace();             // of that record as it is now; false: it has no coordinates in the grid
  bool IsKnownPointDeleted() const;  // from the measuring job
  bool ReadKnownPoint();             // its id, too. False: nothing was corrected

  ODM::DbTechnicalPointRefC GetTechPointComputed() const {  // the point written for the measurement
    return m_computed;
  }

  void SetTechPointComputed(const ODM::DbTechnicalPointRefC& v) { m_computed = v; }

  void SetDbRef(const ODM::DbTPSMeasurementRefC& v) { m_record = v; }

  ODM::DbTPSMeasurementRefC GetDbRef() const { return m_record; }  // the measurement in the job, when there is one

  // False when the place has no coordinates in the grid. A height alone stays as it is.
  static bool ConvertToLocalGrid(SDI::PositionC&);

  class DbImageCollection& GetImages() {  // of this prism; include WZD_Images.h
    return *m_images;
  }

 protected:
  ResectionTarget();

 private:
  StringC m_name;
  SDI::TPSMeasDataC m_measurement;
  SDI::PositionC m_measuredPoint, m_controlPoint;
  unsigned m_usage = U_Both, m_wanted = U_Both;
  ODM::KeptPointC m_source;
  ODM::DbTechnicalPointRefC m_computed;
  const ODM::DbDatabaseC* m_sourceJob = nullptr;  // which one it is in
  ODM::DbTPSMeasurementRefC m_record;
  std::unique_ptr<DbImageCollection> m_images;
};

using Reflector = ResectionTarget;

// The targets of a resection.
class ResectionTargetList {
 public:
  size_t Count() const { return m_targets.size(); }

  std::shared_ptr<ResectionTarget> Get(size_t) const;  // null past the end
  void Add(std::shared_ptr<ResectionTarget>);

  void Clear() { m_targets.clear(); }

  std::shared_ptr<ResectionTarget> Find(const StringC& name) const;  // the first of that name; null when none has it

  bool Exist(const StringC& name) const { return IndexOf(name) >= 0; }

  int IndexOf(const StringC&) const;  // -1: no such name
  bool Remove(const ResectionTarget*);
  std::unique_ptr<GUI::ListIteratorC> CreateIterator() const;  // by name; the list must outlive it
  void ScaleDistances(double factor);                          // the horizontal distances: they carry the ppm

 private:
  mutable std::vector<std::shared_ptr<ResectionTarget>> m_targets;  // lists delete rows through their iterator
};
}
