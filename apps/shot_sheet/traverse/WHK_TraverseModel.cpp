#include "traverse/WHK_TraverseModel.h"

#include "base/Clock.h"
#include "brannlib/survey/points/ABLEx_PointRecords.h"
#include "config/WHK_KeptValues.h"
#include "geometry/Mat.h"
#include "gui/Message.h"

namespace WHK {
namespace {
using SetupT = TPI::InstrumentSetupC;
constexpr unsigned KEY_Traverse = 7, VERSION = 2;
constexpr int MSG_StationRefused = 8682;

SDI::PositionC GetPosition(const CsvPointC& point) {
  SDI::PositionC position = ABLEx::MakeEnteredPosition(point.Easting, point.Northing, point.Height);
  position.SetInstrumentGroup(SDI::PositionC::IG_TPS);
  return position;
}

// With the time, so that each setup on a point has an id of its own.
StringC GetStationId(const StringC& point) {
  const long second = std::lround(std::fmod(BSS::ClockC::Instance().Now(), 1) * 86400) % 86400;
  const StringC time = StringC::Formatted(L"-%02ld%02ld%02ld", second / 3600, second / 60 % 60, second % 60);
  return point.Left(SetupT::MAX_POINT_ID_SIZE - time.GetLength()) + time;
}
}

double GetHeightDifference(const TPI::MeasDataC& data, double instrumentHeight) {
  TPI::CorrectionsC corrections;
  corrections.Get();
  double hz = data.GetHzAngle(), v = data.GetVAngle();
  TPI::SensorC::ConvertToFace(1, hz, v);
  return MAT::HeightDifference(data.GetSlopeDist(), v, instrumentHeight, data.GetReflectorHeight(), corrections);
}

TraverseModelC::TraverseModelC(ConfigModelC& config) : BaseModelC(config, MM_FacePairs) {}

bool TraverseModelC::ComputeBearing(const CsvPointC& station, const CsvPointC& point, double& azimuth,
                                    double& distance) {
  GetDirectionAndDistance({point.Easting, point.Northing}, {station.Easting, station.Northing}, &azimuth, &distance);
  return std::isfinite(azimuth) && distance > 0;
}

// ---- the station

void TraverseModelC::PrepareSetup() {
  const SetupInfoC& old = GetConfigModel().setup;
  const StringC prefix = GetConfigModel().parameters.stationPrefix;
  m_setup = {};
  if (!old.isDone) {
    LoadCfgSetData();
    if (m_setup.setup.Name.IsEmpty()) m_setup.setup.Name = prefix + L"1";
    if (m_setup.backsight.Name.IsEmpty()) m_setup.backsight.Name = prefix + L"0";
  } else if (old.foresight.Filename.IsEmpty()) {  // the same station once more
    m_setup = old;
  } else {
    m_setup.setup = old.foresight;
    m_setup.backsight = old.setup;
    m_setup.instrumentHeight = old.targetHeight;
    m_setup.targetHeight = old.instrumentHeight;
  }
}

void TraverseModelC::Start(const CsvPointC& station, double instrumentHeight) {
  ClearMeasurements();
  m_setup = {};
  m_setup.setup = station;
  m_setup.instrumentHeight = instrumentHeight;
}

bool TraverseModelC::SetSetup(const CsvPointC& station, double instrumentHeight, const CsvPointC& backsight,
                              double targetHeight) {
  Start(station, instrumentHeight);
  m_setup.orientation = OT_Point;
  m_setup.backsight = backsight;
  m_setup.targetHeight = targetHeight;
  GetSurveyModel()->SetPointId(backsight.Name);
  return ComputeBearing(station, backsight, m_setup.backsightAzimuth, m_setup.backsightDistance);
}

bool TraverseModelC::SetSetup(const CsvPointC& station, double instrumentHeight, const StringC& backsight,
                              double azimuth) {
  Start(station, instrumentHeight);
  m_setup.orientation = OT_Bearing;
  m_setup.backsight.Name = backsight;
  m_setup.backsightAzimuth = azimuth;
  m_setup.targetHeight = 0;
  GetSurveyModel()->SetPointId(backsight);
  return !(station.Name == backsight);
}

// turn: of the circle, so that the backsight reads its azimuth.
bool TraverseModelC::ActivateStation(double turn) {
  SetupT station;
  if (!station.Get()) return false;
  double orientation = station.GetHzOrientationCorr() + turn;
  MAT::AdjustAngle(orientation);
  m_setup.stationId = GetStationId(m_setup.setup.Name);
  station.SetStationId(m_setup.stationId);
  station.SetStationPosition(GetPosition(m_setup.setup));
  station.SetInstrumentHeight(float(m_setup.instrumentHeight));
  station.SetInstrHeightSource(TPI::MeasDataC::DS_UserSpecified);
  station.SetHzOrientationCorr(orientation);
  station.SetSetupMethod(m_setup.orientation == OT_Point ? SetupT::SM_KnownBacksight : SetupT::SM_KnownAzimuth);
  station.SetBacksightId(m_setup.backsight.Name.Left(SetupT::MAX_POINT_ID_SIZE));
  station.SetTime(BSS::ClockC::Instance().Now());
  return station.Activate();
}

CsvPointC TraverseModelC::ComputeBacksight(const TPI::MeasDataC& mean) const {
  const GMP::Point3DC place =
      MovePoint({m_setup.setup.Easting, m_setup.setup.Northing}, m_setup.backsightAzimuth, mean.GetHorizontalDist(), 0);
  const double height = m_setup.setup.Height + GetHeightDifference(mean, m_setup.instrumentHeight);
  return {m_setup.backsight.Name, {}, place.GetX(), place.GetY(), height};
}

double TraverseModelC::GetTargetHeight() const {
  return std::round(double(GetMeasurements(1).front().GetReflectorHeight()) * 10000) / 10000;
}

bool TraverseModelC::CompleteSetup() {
  ConfigModelC& config = GetConfigModel();
  TPI::MeasDataC mean;
  SDI::PositionC unused;
  if (!CalculateAverage(mean, unused)) return false;
  const double zero = mean.GetAzimuth();

  LabelBlockC block(config.parameters.units);
  AddHeader(block, BSS::ClockC::Instance().Now());
  if (m_setup.orientation == OT_Bearing)
    block.AddText(LB_Info, StringC("AZ:" + FormatAngle(m_setup.backsightAzimuth, config.parameters.units.angle)));
  for (size_t i = 0; i < GetMeasurements(1).size(); ++i) {
    block.AddDate(GetMeasurements(1)[i].GetTime());
    AddShot(block, GetMeasurements(1)[i], zero, &m_setup, {});
    AddShot(block, GetMeasurements(2)[i], zero, nullptr, {});
  }
  std::vector<CsvPointC> points;  // a traverse begins with its first two stations
  if (config.points.GetCount(PF_Traverse) == 0) {
    if (m_setup.orientation == OT_Point) points.push_back(ComputeBacksight(mean));
    points.push_back(m_setup.setup);
  }

  AdditionsC files;
  if (!files.Append(config.files.strMeasures, block.GetLines())) {
    TellNotWritten(config.files.strMeasures);
    return false;
  }
  for (const CsvPointC& point : points) {
    if (config.points.Write(files, point)) continue;
    TellNotWritten(config.files.strTraversePoints);
    return false;
  }
  if (!ActivateStation(m_setup.backsightAzimuth - zero)) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, MSG_StationRefused, Text(M_WHK_STATION_REFUSED));
    return false;
  }
  files.Keep();
  for (const CsvPointC& point : points) config.points.Add(point);
  m_setup.targetHeight = GetTargetHeight();
  m_setup.face1 = GetMeasurements(1);
  m_setup.face2 = GetMeasurements(2);
  for (auto* face : {&m_setup.face1, &m_setup.face2})
    for (TPI::MeasDataC& shot : *face) shot.SetHzAngle(shot.GetHzAngle() - zero);
  m_setup.isDone = true;
  config.setup = std::exchange(m_setup, {});
  ClearMeasurements();
  return true;
}

// ---- the next station

void TraverseModelC::SetForesight(const StringC& name, double targetHeight) {
  ClearMeasurements();
  m_foresight = {name};
  m_foresightHeight = targetHeight;
  GetSurveyModel()->SetPointId(name);
}

bool TraverseModelC::CompleteForesight(const StringC& info) {
  ConfigModelC& config = GetConfigModel();
  TPI::MeasDataC mean;
  SDI::PositionC place;
  if (!CalculateAverage(mean, place) || place.GetNumOfDimensions() != 3) return false;
  const CsvPointC point{m_foresight.Name, config.files.strTraversePoints, place.GetOrd2(), place.GetOrd1(),
                        place.GetOrd3()};
  LabelBlockC block(config.parameters.units);
  AddHeader(block, BSS::ClockC::Instance().Now());
  for (size_t i = 0; i < GetMeasurements(1).size(); ++i) {
    block.AddDate(GetMeasurements(1)[i].GetTime());
    for (const int face : {1, 2})
      AddShot(block, GetMeasurements(face)[i], config.setup.backsightAzimuth, nullptr, info);
  }
  AdditionsC files;
  if (!files.Append(config.files.strMeasures, block.GetLines())) {
    TellNotWritten(config.files.strMeasures);
    return false;
  }
  if (!config.points.Write(files, point)) {
    TellNotWritten(config.files.strTraversePoints);
    return false;
  }
  files.Keep();
  config.points.Add(point);
  m_foresight = config.setup.foresight = point;
  config.setup.targetHeight = GetTargetHeight();
  ClearMeasurements();
  QTN_ASSERT(StoreCfgSetData());
  return true;
}

// ---- kept for the next start

bool TraverseModelC::StoreCfgSetData() const {
  const SetupInfoC& setup = GetConfigModel().setup;
  return StoreValues(KEY_Traverse, VERSION, GetConfigModel().files.strMeasures, setup.instrumentHeight,
                     setup.targetHeight, setup.setup.Name, setup.foresight.Name);
}

bool TraverseModelC::LoadCfgSetData() {
  StringC survey, station, foresight;
  double instrumentHeight = 0, targetHeight = 0;
  if (!LoadValues(KEY_Traverse, VERSION, survey, instrumentHeight, targetHeight, station, foresight) ||
      !(survey == GetConfigModel().files.strMeasures))
    return false;
  m_setup.instrumentHeight = targetHeight;
  m_setup.targetHeight = instrumentHeight;
  const CsvPointCollectionC& points = GetConfigModel().points;
  if (const CsvPointC* point = points.Find(station)) m_setup.backsight = *point;
  if (const CsvPointC* point = points.Find(foresight)) m_setup.setup = *point;
  return true;
}
}
