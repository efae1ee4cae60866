#pragma once
#include "app/Helpers.h"
#include "app/Registry.h"
#include "base/Std.h"
#include "geometry/Line.h"
#include "geometry/Plane.h"
#include "measure/SurveyModel.h"
#include "stakeout/Config.h"

namespace STO {
// Events on StakeoutModelC::GetSubject(), beside those of the survey model (1 to 9). The controller hands every one to
// OnModelDataChanged. Apps post their own, from 5100 on.
enum StakeModelEventT {
  SME_Layout = 5011,        // the lines of the stake page must be made anew
  SME_StakePosition = 5013  // another stake position. Nothing is computed for it: CalcResults may set one
};

// What is staked out, and how far off the measured position is. The survey model with the measurement comes with the
// form of the sensor (TpsStakeoutModelC, StoGpsStakeoutModelC).
//
// The named values of the ABL::DataExchangeC steer a stake-out from outside. They are set after the controller is made
// and before its OnInitController; one that nobody set leaves it to the settings.
//
//   "ManStake" true               the app gives the stake position: StakeoutControllerC::SetManualStakeout
//   "StkPos" true                 the stake position itself: "StkPosE", "StkPosN", "StkPosH" (double)
//   "StkPosSysK", "StkPosDatK",
//   "StkPosHtK" (int)             its system, datum and kind of height; the local grid without these
//   "StnPos" true                 a station to orient by: "StnPosE", "StnPosN", "StnPosH"
//   "DataJob", "DataDevice"       the stake job by its unique name, and its device
//   "StakeMode", "DtmUse" (int)   in place of the settings
//   "AutoPosUse" false            the telescope is not turned, and the key for it is gone
//   "MapPtSel" false              a tap on the map chooses no stake point
//   "HideFK5", "HideSHFK3" true   no key for the next, for the previous point
//   "MainTitle"                   title of the dialog
//   "ManStore" (bool)             the id of the stored point is typed, or follows the settings
//   "NoResStore" true             points are stored without their differences
//   "StoreClose" true             the controller closes with 1 after a store
//   "StkPntStored"                true once a point is stored: the controller sets it
//   "NextChosen"                  true: the user chose the next one while that point was measured. Likewise
class StakeoutModelC : public ABL::DataExchangeC {
 public:
  StakeoutModelC();
  ~StakeoutModelC() override;
  ConfigModelC* GetConfigModel();  // never null
  virtual ABL::SurveyModelDelegatorC* GetSurveyModel() = 0;
  virtual OBS::SubjectC& GetSubject() = 0;

  // ---- The stake point

  // In the local grid; an empty position is none. Sends SME_StakePosition.
  virtual void SetStakePos(const SDI::PositionC&);
  const SDI::PositionC& GetStakePos() const;
  const SDI::PositionC& GetLastStakePos() const;  // the one before
  // Null when it is no point of a job.
  void SetStakePt(const ODM::DbTechnicalPointRefC&, ODM::DbDatabaseC*);
  ODM::DbTechnicalPointRefC GetStakePt() const;
  ODM::DbDatabaseC* GetStakeJob() const;
  void SetStakePtId(const StringC&);
  StringC GetStakePtId() const;
  void SetStakePtCodeId(const StringC&);
  StringC GetStakePtCodeId() const;

  // ---- References

  void SetTerrainModel(Ptr<GMP::TerrainModelC>);
  const Ptr<GMP::TerrainModelC>& GetTerrainModel() const;  // may be empty
  void SetOriLine(const GMP::LineC&);
  const GMP::LineC& GetOriLine() const;

  // ---- Results: design minus measured. Not valid until there is a measured and a stake position

  ABL::DoubleValueC GetDeltaHt() const;  // below zero cut, else fill
  void SetDeltaHt(const ABL::DoubleValueC&);
  ABL::DoubleValueC GetDelta2D() const;
  void SetDelta2D(const ABL::DoubleValueC&);
  ABL::DoubleValueC GetDelta3D() const;
  void SetDelta3D(const ABL::DoubleValueC&);
  ABL::DoubleValueC GetDeltaEasting() const;
  void SetDeltaEasting(const ABL::DoubleValueC&);
  ABL::DoubleValueC GetDeltaNorthing() const;
  void SetDeltaNorthing(const ABL::DoubleValueC&);
  // Along the reference direction: above zero go forward. Across it: above zero go right.
  ABL::DoubleValueC GetDeltaLength() const;
  void SetDeltaLength(const ABL::DoubleValueC&);
  ABL::DoubleValueC GetDeltaCross() const;
  void SetDeltaCross(const ABL::DoubleValueC&);
  // Seen from the station: above zero turn right; above zero go away from it.
  ABL::DoubleValueC GetDeltaHzAngle() const;
  void SetDeltaHzAngle(const ABL::DoubleValueC&);
  ABL::DoubleValueC GetDeltaDistance() const;
  void SetDeltaDistance(const ABL::DoubleValueC&);
  ABL::DoubleValueC GetAzimuth() const;  // from the measured position to the stake point
  void SetAzimuth(const ABL::DoubleValueC&);
  ABL::DoubleValueC GetMeasAzimuth() const;  // from the station to the measured position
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
  explicit TpsStakeoutModelC(TpsConfigModelC*);  // null: a default one
  TpsConfigModelC* GetConfigModel();
  OBS::SubjectC& GetSubject() override;
  ABL::SurveyModelDelegatorC* GetSurveyModel() override;
};
}

namespace GPS {
class StoGpsStakeoutModelC : public StakeoutModelDelegatorC, public GBL::SurveyModelC {
 public:
  explicit StoGpsStakeoutModelC(StoGpsConfigModelC*);  // null: a default one
  StoGpsConfigModelC* GetConfigModel();
  OBS::SubjectC& GetSubject() override;
  ABL::SurveyModelDelegatorC* GetSurveyModel() override;
};
}
}
