#include "stakeout/Model.h"

namespace STO {
StakeoutModelC::StakeoutModelC() = default;
StakeoutModelC::~StakeoutModelC() = default;

ConfigModelC* StakeoutModelC::GetConfigModel() { return m_config.p; }
void StakeoutModelC::SetConfigModel(ConfigModelC* config) { m_config = config ? config : new ConfigModelC; }

void StakeoutModelC::SetStakePos(const SDI::PositionC& position) {
  if (!(position == m_stakePos)) m_lastStakePos = m_stakePos;
  m_stakePos = position;
  if (auto* model = dynamic_cast<GUI::ModelC*>(this)) model->Notify(SME_StakePosition);
}
const SDI::PositionC& StakeoutModelC::GetStakePos() const { return m_stakePos; }
const SDI::PositionC& StakeoutModelC::GetLastStakePos() const { return m_lastStakePos; }
void StakeoutModelC::SetStakePt(const ODM::DbTechnicalPointRefC& point, ODM::DbDatabaseC* job) {
  m_stakePt = point, m_stakeJob = job;
}
void StakeoutModelC::SetStakePtId(const StringC& id) { m_stakePtId = id; }
void StakeoutModelC::SetStakePtCodeId(const StringC& code) { m_stakePtCodeId = code; }
StringC StakeoutModelC::GetStakePtId() const { return m_stakePtId; }
StringC StakeoutModelC::GetStakePtCodeId() const { return m_stakePtCodeId; }
ODM::DbTechnicalPointRefC StakeoutModelC::GetStakePt() const { return m_stakePt; }
ODM::DbDatabaseC* StakeoutModelC::GetStakeJob() const { return m_stakeJob.p; }
void StakeoutModelC::SetTerrainModel(Ptr<GMP::TerrainModelC> terrain) { m_terrainModel = std::move(terrain); }
const Ptr<GMP::TerrainModelC>& StakeoutModelC::GetTerrainModel() const { return m_terrainModel; }
const GMP::LineC& StakeoutModelC::GetOriLine() const { return m_oriLine; }
void StakeoutModelC::SetOriLine(const GMP::LineC& line) { m_oriLine = line; }
void StakeoutModelC::ClearResults() { m_results = {}; }

ABL::DoubleValueC StakeoutModelC::GetDeltaHt() const { return m_results[R_DeltaHt]; }
void StakeoutModelC::SetDeltaHt(const ABL::DoubleValueC& value) { m_results[R_DeltaHt] = value; }
ABL::DoubleValueC StakeoutModelC::GetDelta2D() const { return m_results[R_Delta2D]; }
void StakeoutModelC::SetDelta2D(const ABL::DoubleValueC& value) { m_results[R_Delta2D] = value; }
ABL::DoubleValueC StakeoutModelC::GetDelta3D() const { return m_results[R_Delta3D]; }
void StakeoutModelC::SetDelta3D(const ABL::DoubleValueC& value) { m_results[R_Delta3D] = value; }
ABL::DoubleValueC StakeoutModelC::GetDeltaEasting() const { return m_results[R_DeltaEasting]; }
void StakeoutModelC::SetDeltaEasting(const ABL::DoubleValueC& value) { m_results[R_DeltaEasting] = value; }
ABL::DoubleValueC StakeoutModelC::GetDeltaNorthing() const { return m_results[R_DeltaNorthing]; }
void StakeoutModelC::SetDeltaNorthing(const ABL::DoubleValueC& value) { m_results[R_DeltaNorthing] = value; }
ABL::DoubleValueC StakeoutModelC::GetDeltaLength() const { return m_results[R_DeltaLength]; }
void StakeoutModelC::SetDeltaLength(const ABL::DoubleValueC& value) { m_results[R_DeltaLength] = value; }
ABL::DoubleValueC StakeoutModelC::GetDeltaCross() const { return m_results[R_DeltaCross]; }
void StakeoutModelC::SetDeltaCross(const ABL::DoubleValueC& value) { m_results[R_DeltaCross] = value; }
ABL::DoubleValueC StakeoutModelC::GetDeltaHzAngle() const { return m_results[R_DeltaHzAngle]; }
void StakeoutModelC::SetDeltaHzAngle(const ABL::DoubleValueC& value) { m_results[R_DeltaHzAngle] = value; }
ABL::DoubleValueC StakeoutModelC::GetDeltaDistance() const { return m_results[R_DeltaDistance]; }
void StakeoutModelC::SetDeltaDistance(const ABL::DoubleValueC& value) { m_results[R_DeltaDistance] = value; }
ABL::DoubleValueC StakeoutModelC::GetAzimuth() const { return m_results[R_Azimuth]; }
void StakeoutModelC::SetAzimuth(const ABL::DoubleValueC& value) { m_results[R_Azimuth] = value; }
ABL::DoubleValueC StakeoutModelC::GetMeasAzimuth() const { return m_results[R_MeasAzimuth]; }
void StakeoutModelC::SetMeasAzimuth(const ABL::DoubleValueC& value) { m_results[R_MeasAzimuth] = value; }

namespace TPS {
TpsStakeoutModelC::TpsStakeoutModelC(TpsConfigModelC* config) { SetConfigModel(config ? config : new TpsConfigModelC); }
TpsConfigModelC* TpsStakeoutModelC::GetConfigModel() {
  return static_cast<TpsConfigModelC*>(StakeoutModelC::GetConfigModel());
}
OBS::SubjectC& TpsStakeoutModelC::GetSubject() { return TBL::SurveyModelC::GetSubject(); }
ABL::SurveyModelDelegatorC* TpsStakeoutModelC::GetSurveyModel() { return this; }
}

namespace GPS {
StoGpsStakeoutModelC::StoGpsStakeoutModelC(StoGpsConfigModelC* config) {
  SetConfigModel(config ? config : new StoGpsConfigModelC);
}
StoGpsConfigModelC* StoGpsStakeoutModelC::GetConfigModel() {
  return static_cast<StoGpsConfigModelC*>(StakeoutModelC::GetConfigModel());
}
OBS::SubjectC& StoGpsStakeoutModelC::GetSubject() { return GBL::SurveyModelC::GetSubject(); }
ABL::SurveyModelDelegatorC* StoGpsStakeoutModelC::GetSurveyModel() { return this; }
}
}
