#pragma once
#include "app/Helpers.h"
#include "app/Registry.h"
#include "base/Std.h"
#include "geometry/Line.h"
#include "geometry/Plane.h"
#include "measure/SurveyModel.h"
#include "stakeout/Config.h"

namespace STO {
class StakeoutModelC : public ABL::DataExchangeC {
 public:
  StakeoutModelC();
  ~StakeoutModelC() override;
  ConfigModelC* GetConfigModel();
  virtual ABL::SurveyModelDelegatorC* GetSurveyModel() = 0;
  virtual OBS::SubjectC& GetSubject() = 0;
  // design point
  virtual void SetStakePos(const SDI::PositionC&);  // sends 5013. MarkSeries overrides it
  // last: position staked before this one
  const SDI::PositionC& GetStakePos() const;
  const SDI::PositionC& GetLastStakePos() const;
  void SetStakePt(const ODM::DbTechnicalPointRefC&, ODM::DbDatabaseC*);
  void SetStakePtId(const StringC&);
  void SetStakePtCodeId(const StringC&);
  // job of the point
  StringC GetStakePtId() const;
  StringC GetStakePtCodeId() const;
  ODM::DbTechnicalPointRefC GetStakePt() const;
  ODM::DbDatabaseC* GetStakeJob() const;
  // may be empty
  void SetTerrainModel(Ptr<GMP::TerrainModelC>);
  const Ptr<GMP::TerrainModelC>& GetTerrainModel() const;
  const GMP::LineC& GetOriLine() const;
  void SetOriLine(const GMP::LineC&);
  // results: {valid, value}, all invalid until computed
  ABL::DoubleValueC GetDeltaHt() const;
  ABL::DoubleValueC GetDelta2D() const;
  ABL::DoubleValueC GetDelta3D() const;
  ABL::DoubleValueC GetDeltaEasting() const;
  ABL::DoubleValueC GetDeltaNorthing() const;
  ABL::DoubleValueC GetDeltaLength() const;
  void SetDeltaHt(const ABL::DoubleValueC&);
  void SetDelta2D(const ABL::DoubleValueC&);
  void SetDelta3D(const ABL::DoubleValueC&);
  void SetDeltaEasting(const ABL::DoubleValueC&);
  void SetDeltaNorthing(const ABL::DoubleValueC&);
  void SetDeltaLength(const ABL::DoubleValueC&);
  ABL::DoubleValueC GetDeltaCross() const;
  ABL::DoubleValueC GetDeltaHzAngle() const;
  ABL::DoubleValueC GetDeltaDistance() const;
  ABL::DoubleValueC GetAzimuth() const;
  ABL::DoubleValueC GetMeasAzimuth() const;
  void SetDeltaCross(const ABL::DoubleValueC&);
  void SetDeltaHzAngle(const ABL::DoubleValueC&);
  void SetDeltaDistance(const ABL::DoubleValueC&);
  void SetAzimuth(const ABL::DoubleValueC&);
  void SetMeasAzimuth(const ABL::DoubleValueC&);
  void ClearResults();

 protected:
  void SetConfigModel(ConfigModelC*);  // null: a default one

 private:
  Ptr<ConfigModelC> m_config;
  SDI::PositionC m_stakePos, m_lastStakePos;
  ODM::DbTechnicalPointRefC m_stakePt;
  Ptr<ODM::DbDatabaseC> m_stakeJob;
  StringC m_stakePtId, m_stakePtCodeId;
  Ptr<GMP::TerrainModelC> m_terrainModel;
  GMP::LineC m_oriLine;

  enum ResultT {
    R_DeltaHt,
    R_Delta2D,
    R_Delta3D,
    R_DeltaEasting,
    R_DeltaNorthing,
    R_DeltaLength,
    R_DeltaCross,
    R_DeltaHzAngle,
    R_DeltaDistance,
    R_Azimuth,
    R_MeasAzimuth,
    R_COUNT
  };

  std::array<ABL::DoubleValueC, R_COUNT> m_results;
};

class StakeoutModelDelegatorC : public StakeoutModelC {};

namespace TPS {
class TpsStakeoutModelC : public StakeoutModelDelegatorC, public TBL::SurveyModelC {
 public:
  explicit TpsStakeoutModelC(TpsConfigModelC*);
  TpsConfigModelC* GetConfigModel();
  OBS::SubjectC& GetSubject() override;
  ABL::SurveyModelDelegatorC* GetSurveyModel() override;
};
}

namespace GPS {
class StoGpsStakeoutModelC : public StakeoutModelDelegatorC, public GBL::SurveyModelC {
 public:
  explicit StoGpsStakeoutModelC(StoGpsConfigModelC*);
  StoGpsConfigModelC* GetConfigModel();
  OBS::SubjectC& GetSubject() override;
  ABL::SurveyModelDelegatorC* GetSurveyModel() override;
};
}
}
