#pragma once
#include "AMB_Config.h"
#include "app/JobHelper.h"
#include "brannlib/math/GMPEx_Point.h"
#include "job/Application.h"
#include "job/Points.h"

namespace AMB {
// A point of the job, the point that gives it its direction, and the azimuth between them.
class AppModelC : public GUI::GModelC {
 public:
  enum ItemT { MI_PointId = 3, MI_Azimuth = 4 };
  AppModelC();
  ~AppModelC() override;

  AppConfigModelC& GetConfig() const { return *m_config; }
  const ABL::JobHelperC& GetMeasJobHelper() const { return m_measJobHelper; }
  const ODM::DbTechnicalPointRefC& GetTargetPoint() const { return m_refTP; }
  const GMPEx::Point& GetPoint() const { return m_point; }  // the target's place; undefined without one
  double GetAzimuth() const;                                // radians; -1: none yet

  void PreselectPoint();                               // the job's newest point
  void SetTargetPoint(ODM::DbTechnicalPointRefC);      // with its stored direction. Null: no target
  void MoveTargetPoint(ODM::DbTechnicalPointRefC);     // to where it lies now; an azimuth that was typed stays
  void BeginAuxPoint();                                // before each measurement of an orientation point
  void SetAuxPoint(const ODM::DbTechnicalPointRefC&);  // the direction now goes to that point
  void SetAzimuthTo(const GMPEx::Point&);
  bool HasAuxPoint() const { return m_refAuxTP.IsValid(); }
  void ReleaseAuxPoint();  // forgets the orientation point, and deletes it when the settings say so
  bool StoreResult();
  bool DeleteResult();

 private:
  void TakePlace(const ODM::DbTechnicalPointRefC&);
  bool TakeAuxAzimuth();  // false: there is none between the two points
  ODM::DbApplicationRefC FindApplication() const;
  // Of the target's name: measured again, a point has another position than when its direction was stored.
  std::vector<ODM::DbPointResultRefC> FindResults() const;
  double GetStoredAzimuth() const;                         // -1: none
  bool Write(const std::function<bool()>& changes) const;  // false: nothing is written, and the user knows

  const Ptr<AppConfigModelC> m_config{new AppConfigModelC};
  ABL::JobHelperC m_measJobHelper;
  ODM::DbTechnicalPointRefC m_refTP, m_refAuxTP;
  std::unordered_set<uint32_t> m_surveyed;  // ids that were points of the survey before it was measured
  bool m_isAuxSurveyed = false;             // it has overwritten one of them, and stays
  GMPEx::Point m_point;
};
}
