#include "sun/WHK_SunShotModel.h"

#include "base/Clock.h"

namespace WHK {
namespace {
const StringC SERIES = L"SUN SHOTS", SUN = L"SOL";
}

SunShotModelC::SunShotModelC(ConfigModelC& config) : BaseModelC(config, MM_FreeSets) {
  SetRequired(SHOTS_PER_FACE);
  GetSurveyModel()->SetPointId(SUN);
}

void SunShotModelC::StartSeries(double localTime, double temperature) {
  ClearMeasurements();
  m_bSetupBlockWritten = false;
  m_dateTime = localTime;
  m_clockError = localTime - BSS::ClockC::Instance().Now();
  m_temperature = temperature;
}

// How the station was oriented, then its place.
void SunShotModelC::AddSeries(LabelBlockC& block) const {
  const SetupInfoC& setup = GetConfigModel().setup;
  block.AddText(LB_SeriesTitle, SERIES);
  block.AddTime(LB_SeriesTime, m_dateTime);
  block.AddInt(LB_Temperature, int(m_temperature));
  const auto addFace = [&](const TPI::MeasDataC& shot) {
    AddDirection(block, shot, 0);
    block.AddDistance(LB_SlopeDistance, shot.IsSlopeDistValid() ? shot.GetSlopeDist() : GMP::NaN());
  };
  for (size_t i = 0; i < std::min(setup.face1.size(), setup.face2.size()); ++i) {
    const TPI::MeasDataC& shot = setup.face1[i];
    block.AddDate(shot.GetTime() + m_clockError);
    block.AddTime(LB_Time, shot.GetTime() + m_clockError);
    block.AddText(LB_Station, setup.setup.Name);
    block.AddDistance(LB_InstrumentHeight, setup.instrumentHeight);
    block.AddText(LB_Reference, setup.backsight.Name);
    block.AddDistance(LB_ReflectorHeight, shot.GetReflectorHeight());
    addFace(shot);
    block.AddText(LB_Reference, setup.backsight.Name);
    addFace(setup.face2[i]);
  }
  block.AddDistance(LB_StationEasting, setup.setup.Easting);
  block.AddDistance(LB_StationNorthing, setup.setup.Northing);
}

bool SunShotModelC::StoreSunObservation(const TPI::MeasDataC& shot) {
  const ConfigModelC& config = GetConfigModel();
  const StringC& file = config.files.strSunShots;
  LabelBlockC block = BeginBlock(file, shot.GetTime() + m_clockError);
  if (!m_bSetupBlockWritten) AddSeries(block);
  block.AddText(LB_PointId, SUN);
  block.AddTime(LB_Time, shot.GetTime() + m_clockError);
  const bool isFace2 = shot.GetFaceKind() == TPI::MeasDataC::FK_Face2;  // its direction stands as face I reads it
  block.AddAngle(isFace2 ? LB_HzFace2 : LB_HzFace1, config.CountFromBacksight(shot.GetAzimuth()));
  block.AddAngle(isFace2 ? LB_VFace2 : LB_VFace1, shot.GetVAngle());
  if (!block.AppendTo(file)) {
    TellNotWritten(file);
    return false;
  }
  m_bSetupBlockWritten = true;
  return AddMeasurement(shot);
}
}
