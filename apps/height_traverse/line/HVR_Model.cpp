#include "line/HVR_Model.h"

#include "HVR_Texts.h"
#include "app/Average.h"
#include "app/Dependents.h"
#include "app/GivenPoints.h"
#include "app/Helpers.h"
#include "base/Clock.h"
#include "base/Ctt.h"
#include "brannlib/survey/points/ABLEx_ItemId.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"
#include "gui/ValueText.h"
#include "job/NewPoint.h"
#include "line/HVR_Sights.h"
#include "measure/Setup.h"

namespace HVR {
namespace {
using BoxC = GUI::MessageDialogC;
using PositionT = SDI::PositionC;
using SettingsT = ACS::DbApplSettingsAccessorC;
using SightT = ACS::DbPointResultAccessorC;
enum MessageT {
  MSG_PointWithoutHeight = 8207,
  MSG_OtherPosition = 8208,
  MSG_OtherHeight = 8209,
  MSG_NoStationId = 8210,
  MSG_FacesDiffer = 8215,
  MSG_LastPointGone = 8221
};

double ValueOr0(double value) { return std::isnan(value) ? 0 : value; }

PositionT MakeHeightPosition(double height, int coordinateClass, int subClass) {
  PositionT position;
  position.SetCoordinates({0, 0, height});
  position.GetCRS() = SDI::CrsC(SDI::CrsC::CS_Vertical, SDI::CrsC::GD_Local, SDI::CrsC::HK_Orthometric);
  position.SetCoordinateClass(coordinateClass);
  position.SetCoordinateSubClass(subClass);
  position.SetCoordinateSourcePos(PositionT::CSRC_Computed);
  position.SetCoordinateSourceHgt(PositionT::CSRC_Computed);
  position.SetInstrumentGroup(PositionT::IG_TPS);
  return position;
}

bool IsFreeStation(const PositionT& place) {
  const int kind = place.GetCoordinateClass(), source = place.GetCoordinateSourcePos();
  return (kind == PositionT::CC_Adjusted || kind == PositionT::CC_Reference) &&
         (source == PositionT::CSRC_Resection || source == PositionT::CSRC_Helmert);
}

ODM::DbTechnicalPointRefC CreatePoint(ODM::DbDatabaseC& job, const ODM::DbApplicationRefC& line, const StringC& id,
                                      const PositionT& position, double time) {
  const auto point = ODM::CreateTechnicalPoint(job, id, position, time);
  point->SetApplication(line);
  return point;
}

// What a line begins at is known from now on. What was measured there stays as it was, beside it.
ODM::DbTechnicalPointRefC SetKnown(ODM::DbDatabaseC& job, const ODM::DbApplicationRefC& line, const StringC& id,
                                   const ODM::DbTechnicalPointRefC& former, PositionT position) {
  const PositionT before = former.IsValid() ? former->GetPosition() : PositionT();
  const bool isGiven = before.GetCoordinateClass() == PositionT::CC_Control &&
                       before.GetCoordinateSubClass() != PositionT::CSC_HeightOnly;
  position.SetCoordinateClass(PositionT::CC_Control);
  if (position.GetCoordinateSubClass() == PositionT::CSC_HeightOnly)
    position.SetCoordinateSubClass(PositionT::CSC_UserHeight);
  const auto point = isGiven ? former : CreatePoint(job, line, id, {}, BSS::ClockC::Instance().Now());
  ABL::MovePoint(point, position);
  return point;
}

void Hide(const ODM::DbTechnicalPointRefC& point) {
  if (point.IsValid()) point->SetStatus(ODM::DbTechnicalPointC::TS_Deleted);
}
// The measurement stays in the job, and counts no more.
void Discard(const ODM::DbTPSMeasurementRefC& measurement) {
  if (!measurement.IsValid()) return;
  Hide(measurement->GetResultTechPoint());
  ACS::DbMeasurementResultsAccessorC record(measurement);
  if (!record.GetResult()) return;
  record.SetStatisticsUsed(false);
  Discard(record.GetFace2Measurement());
}
}

double ReadPointHeight(const ODM::DbTechnicalPointRefC& point) {
  if (!point.IsValid()) return NAN;
  PositionT position = point->GetPosition();
  if (position.GetNumOfDimensions() == 3 && !CVT::TryToLocalGrid(point->GetPosition(), position)) return NAN;
  const int dimensions = position.GetNumOfDimensions();
  return dimensions == 1 || dimensions == 3 ? position.GetOrd3() : NAN;
}

double GetPointHeight(const ODM::DbTechnicalPointRefC& point) {
  const double height = ReadPointHeight(point);
  if (!std::isnan(height) || !point.IsValid()) return height;
  if (point->GetPosition().GetNumOfDimensions() == 3) {
    GUI::ShowHostMessage(MESSAGE_NotConverted);
    return height;
  }
  GUI::ShowMessage(BoxC::MT_Warning, MSG_PointWithoutHeight, Text(M_HVR_POINT_WITHOUT_HEIGHT, point->GetPointId()));
  return height;
}

ModelC::ModelC(Ptr<ConfigModelC> config, Ptr<StateC> state) : m_config(std::move(config)), m_state(std::move(state)) {}

// ---- the line

void ModelC::SetApplication(const ODM::DbApplicationRefC& line) {
  if (line != m_line) m_firstBacksight = {};
  m_line = line;
}
void ModelC::Propose() {
  if (m_line.IsValid()) m_state->CurrentLineId = SettingsT(m_line).GetLineID();
}

ODM::DbApplicationRefC ModelC::CreateLine(const StringC& id, const StringC& description, const StringC& operatorName) {
  SDI::VersionC version;
  QTN_ASSERT(ABL::AppConfigModelC::ReadAppVersion(HVR_APP_ID, version));
  ODM::DbApplicationRefC line;
  const bool isWritten = ABL::WriteToJob(GetJob(), [&] {
    line = GetJob()->Add(
        ODM::DbApplicationC(L"HeightTraverse", ODM::DbApplicationC::AK_TPS, HVR_APP_ID, uint32_t(version.GetNumber())));
    const double now = BSS::ClockC::Instance().Now();
    line->SetTime(now);
    line->SetModificationTime(now);
    SettingsT(line, true).SetHeader(id, description, operatorName);
    return true;
  });
  return isWritten ? line : ODM::DbApplicationRefC();
}

bool ModelC::IsLineEmpty() const { return !m_line.IsValid() || m_line->GetPointResults().IsEmpty(); }

bool ModelC::EndLine() {
  return ABL::WriteToJob(GetJob(), [this] {
    SettingsT(m_line, true).SetStatus(SettingsT::LS_Ended);
    return true;
  });
}

// ---- where it begins

ODM::DbDatabaseC* ModelC::OpenDataJob() {
  ODM::DbDatabaseC* control = ABL::ControlDataC::Instance()->GetControlJob();
  if (!control || !m_dataJob.AttachDatabase(control)) m_dataJob.Open(ABL::JobHelperC::JUT_DataJob);
  return m_dataJob.GetDatabase();
}

ODM::DbTechnicalPointRefC ModelC::GetFirstBacksight() const {
  if (m_firstBacksight.IsValid() || !m_line.IsValid()) return m_firstBacksight;
  return SettingsT(m_line).GetFirstBacksight();
}

bool ModelC::SetFirstBacksight(const ODM::DbTechnicalPointRefC& known) {
  if (std::isnan(GetPointHeight(known))) return false;
  if (known->GetDatabase() == GetJob()) {
    m_firstBacksight = known;
    return true;
  }
  StringC id = known->GetPointId();
  PositionT position = known->GetPosition();
  ODM::DbTechnicalPointRefC copy = GetJob()->FindTechnicalPoint(id, PositionT::CCF_All);
  // A list of heights doesn't say where the point lies.
  if (copy.IsValid() && position.GetNumOfDimensions() == 1) return SetFirstBacksight(id, position.GetOrd3());
  // A detail point of that name stays in the lists, and in its lines.
  PositionT place;
  if (copy.IsValid() && copy->GetPosition().GetCoordinateClass() >= PositionT::CC_Averaged &&
      CVT::TryToLocalGrid(position, place))
    copy = ABL::FindAt(*GetJob(), place, id);
  const bool isThere = copy.IsValid() && copy->GetPosition() == position;
  if (copy.IsValid() && !isThere &&
      !GUI::Ask(MSG_OtherPosition, Text(M_HVR_OTHER_POSITION, id, m_dataJob.GetJobName()), BoxC::MT_Warning))
    return false;
  position.SetCoordinateSourcePos(PositionT::CSRC_Entered);
  position.SetInstrumentGroup(PositionT::IG_TPS);
  const bool isWritten = ABL::CorrectPoints(GetJob(), [&] {
    if (isThere) return true;
    copy = SetKnown(*GetJob(), m_line, id, copy, position);
    return ABL::PutGiven(*GetJob(), {m_dataJob.GetJobName(), known->GetPointId(), position}, copy).IsValid();
  });
  if (isWritten) m_firstBacksight = copy;
  return isWritten;
}

bool ModelC::SetFirstBacksight(const StringC& id, double elevation) {
  constexpr double sameHeight = 0.00001;
  ODM::DbTechnicalPointRefC known = GetJob()->FindTechnicalPoint(id, PositionT::CCF_All);
  // Without a coordinate system satellites give no height: the typed one stands beside their measurement.
  if (known.IsValid() && known->GetCoordinateClass() != PositionT::CC_Control &&
      known->GetPosition().GetNumOfDimensions() == 3 && std::isnan(ReadPointHeight(known)))
    known = {};
  if (known.IsValid() && known->GetPosition().GetNumOfDimensions() != 2) {  // to its place alone a height is added
    const double height = GetPointHeight(known);
    if (std::isnan(height)) return false;
    if (std::abs(height - elevation) < sameHeight) {
      m_firstBacksight = known;
      return true;
    }
    if (!GUI::Ask(MSG_OtherHeight, Text(M_HVR_OTHER_HEIGHT, id), BoxC::MT_Warning)) return false;
  }
  const bool isWritten = ABL::CorrectPoints(GetJob(), [&] {
    PositionT position = MakeHeightPosition(elevation, PositionT::CC_Control, PositionT::CSC_UserHeight);
    if (known.IsValid()) position = known->GetPosition();
    if (position.GetNumOfDimensions() == 3) QTN_ASSERT(CVT::TryToLocalGrid(known->GetPosition(), position));
    position.SetCoordinates({position.GetOrd1(), position.GetOrd2(), elevation});
    position.SetCoordinateSourcePos(PositionT::CSRC_Entered);
    position.SetCoordinateSourceHgt(PositionT::CSRC_Computed);
    known = SetKnown(*GetJob(), m_line, id, known, position);
    return true;
  });
  if (isWritten) m_firstBacksight = known;
  return isWritten;
}

// ---- a station begins

bool ModelC::FindLastSight(ODM::DbPointResultIteratorC& it) const {
  if (m_line.IsValid()) m_line->GetPointResults().Select(it);
  bool more = it.Last();
  while (more && HVR::GetSightType(it.GetCurrent()) == ST_Intermediate) more = it.Previous();
  return more;
}

bool ModelC::CanGoOn() const {
  ODM::DbPointResultIteratorC it;
  if (!FindLastSight(it) || !std::isnan(ReadPointHeight(it.GetCurrent()->GetTechnicalPoint()))) return true;
  GUI::ShowMessage(BoxC::MT_Warning, MSG_LastPointGone, Text(M_HVR_LAST_POINT_GONE));
  return false;
}

void ModelC::InitNewStation() {
  m_points = {};
  m_station.reset();
  m_lastStationId.Empty();
  m_backsight = {};
  m_sightType = ST_Backsight;
  LevelPointC& backsight = GetPoint(ST_Backsight);
  ODM::DbPointResultIteratorC it;
  const bool more = FindLastSight(it);
  const ODM::DbTechnicalPointRefC start = more ? it.GetCurrent()->GetTechnicalPoint() : GetFirstBacksight();
  if (!start.IsValid()) return;
  backsight.m_strPointId = start->GetPointId();
  backsight.m_dElevation = ReadPointHeight(start);
  m_backsight = start;
  if (!more) return;

  const SightT record(it.GetCurrent());
  const ODM::DbTPSMeasurementRefC measurement = record.GetFace1Measurement();
  if (!measurement.IsValid()) return;
  backsight.SetReflectorHeight(measurement->GetMeasData().GetReflectorHeight());
  const ODM::DbTPSInstrumentSetupRefC setup = measurement->GetInstrumentSetup();
  if (setup.IsValid()) m_lastStationId = setup->GetSetupData().GetStationId();
  if (HVR::GetSightType(it.GetCurrent()) != ST_Backsight) return;
  m_station = StationS{m_lastStationId, record.GetInstrElevation(), setup, it.GetCurrent()};
  m_sightType = ST_Foresight;
}

bool ModelC::ReadBacksight() {
  if (m_station && m_station->backsight.IsValid()) {  // it follows its line
    m_station->elevation = SightT(m_station->backsight).GetInstrElevation();
    m_backsight = m_station->backsight->GetTechnicalPoint();
  } else if (!m_backsight.IsNull() && !m_backsight.IsValid()) {  // deleted, and perhaps typed anew
    const auto typed = GetJob()->FindTechnicalPoint(GetPoint(ST_Backsight).m_strPointId, PositionT::CCF_Control);
    if (!typed.IsValid()) return false;
    m_backsight = typed;
    if (IsLineEmpty()) m_firstBacksight = typed;
  }
  const double elevation = ReadPointHeight(m_backsight);
  if (std::isnan(elevation)) return false;
  GetPoint(ST_Backsight).m_strPointId = m_backsight->GetPointId();
  GetPoint(ST_Backsight).m_dElevation = elevation;
  return true;
}

bool ModelC::HasNewSights() const {
  const auto& [backsight, foresight, intermediate] = m_points;
  return (!m_station && backsight.IsMeasured()) || foresight.IsMeasured() || intermediate.IsMeasured();
}
double ModelC::GetInstrumentElevation() const {
  const LevelPointC& backsight = m_points[ST_Backsight - 1];
  return m_station ? m_station->elevation : backsight.m_dElevation + backsight.GetHeightDiff();
}
double ModelC::GetElevation(SightTypeT type) const {
  const LevelPointC& point = m_points[size_t(type) - 1];
  return type == ST_Backsight ? point.m_dElevation : GetInstrumentElevation() - point.GetHeightDiff();
}

// An id whose points were all deleted is free again.
bool ModelC::FindStationId(StringC& id) const {
  const StringC& prefix = m_config->StationIdPrefix;
  StringC last = m_lastStationId.IsEmpty() ? prefix + L"0" : m_lastStationId;
  do {
    id = ABLEx::ItemIdGeneratorC::GetNextIncreasing(last, ODM::DbAbstractPointC::MAX_POINT_ID_SIZE, prefix);
    if (id.IsEmpty()) {
      GUI::ShowMessage(BoxC::MT_Warning, MSG_NoStationId, Text(M_HVR_NO_STATION_ID, last));
      return false;
    }
    last = id;
  } while (!GetJob()->FindTechnicalPoint(id, PositionT::CCF_All).IsNull());
  return true;
}

bool ModelC::CheckHeightDifference(SightTypeT type) {
  const LevelPointC& point = GetPoint(type);
  if (!m_config->CheckHeightDifference || !point.IsComplete()) return true;
  const double difference = std::abs(point.GetHeightDiff(1) - point.GetHeightDiff(2));
  const double limit = m_config->HeightDifferenceLimit;
  if (CTT::IsLessEqual(difference, limit)) return true;
  constexpr int kind = GUI::ComboLineCtrlC::IC_Distance;
  return GUI::Ask(MSG_FacesDiffer,
                  Text(M_HVR_FACES_DIFFER, point.m_strPointId, GUI::Value2String(difference, kind, true),
                       GUI::Value2String(limit, kind, true)),
                  BoxC::MT_Warning);
}

// ---- its records

// Of the positions of a measured point the newest is the one that others see: it keeps the place that is known. So it
// does where just the place was typed, and on the mark below a free station.
ODM::DbTechnicalPointRefC ModelC::CreateHeightPoint(const StringC& id, double elevation, double time) {
  PositionT position = MakeHeightPosition(elevation, PositionT::CC_Measured, PositionT::CSC_HeightOnly);
  const ODM::DbTechnicalPointRefC known = GetJob()->FindTechnicalPoint(id, PositionT::CCF_All);
  const PositionT former = known.IsValid() ? known->GetPosition() : PositionT();
  const bool isLevelled = former.GetCoordinateSubClass() == PositionT::CSC_HeightOnly;
  const bool lacksHeight =
      former.GetCoordinateClass() == PositionT::CC_Control && (former.GetNumOfDimensions() == 2 || isLevelled);
  const bool keepsClass = lacksHeight || IsFreeStation(former);
  PositionT place;
  if ((keepsClass || former.GetCoordinateClass() >= PositionT::CC_Measured) && former.GetNumOfDimensions() > 1 &&
      CVT::TryToLocalGrid(former, place)) {
    position.GetCRS() = SDI::CrsC(SDI::CrsC::CS_Grid, SDI::CrsC::GD_Local, SDI::CrsC::HK_Orthometric);
    position.SetCoordinates({place.GetOrd1(), place.GetOrd2(), elevation});
    position.SetCoordinateSourcePos(former.GetCoordinateSourcePos());
    if (keepsClass) {
      position.SetCoordinateClass(former.GetCoordinateClass());
      position.SetInstrumentGroup(former.GetInstrumentGroup());
    }
  }
  return CreatePoint(*GetJob(), m_line, id, position, time);
}

// It stands on the line as on a map of its own: east is the way from the start.
ModelC::StationS ModelC::CreateStation(const StringC& id, double now) {
  const double way = ValueOr0(SettingsT(m_line).GetTotalDistance()) + GetPoint(ST_Backsight).GetHzDist();
  StationS station{id, GetInstrumentElevation(), {}, {}};
  auto position = PositionT::InGrid(0, way, station.elevation);
  position.SetCoordinateClass(PositionT::CC_Adjusted);
  position.SetCoordinateSubClass(PositionT::CSC_User);
  position.SetCoordinateSourcePos(PositionT::CSRC_Computed);
  position.SetCoordinateSourceHgt(PositionT::CSRC_Computed);
  position.SetInstrumentGroup(PositionT::IG_TPS);

  SDI::TPSSetupDataC data;
  data.SetStationId(id);
  data.SetStationPosition(position);
  data.SetSetupMethod(SDI::TPSSetupDataC::SM_KnownAzimuth);
  data.SetSetupStatus(SDI::TPSSetupDataC::ISS_Active);
  data.SetTime(now);
  station.setup = GetJob()->Create<ODM::DbTPSInstrumentSetupC>();
  station.setup->SetSetupData(data);
  station.setup->SetTime(now);
  station.setup->SetStationPoint(CreatePoint(*GetJob(), m_line, id, position, now));
  station.setup->SetInstrument(TBL::STP::CurrentRecordsC::GetInstrument());
  return station;
}

ODM::DbTPSMeasurementRefC ModelC::CreateMeasurement(const LevelPointC& point, int face, const StationS& station) {
  if (!point.HasFace(face)) return {};
  TPI::MeasDataC data = point.GetMeasData(face);
  const double difference = point.GetHeightDiff(face);
  data.SetHorizontalDist(point.GetHzDist(face));
  data.SetHeightDiff(-difference);
  data.SetValidFlags(data.GetValidFlags() | TPI::MeasDataC::V_HzDist | TPI::MeasDataC::V_HeightDiff);
  if (!point.IsComplete()) MAT::ConvertToFace1(data);
  const auto measurement = GetJob()->Create<ODM::DbTPSMeasurementC>();
  measurement->SetMeasData(data);
  measurement->SetTime(data.GetTime());
  measurement->SetApplication(m_line);
  measurement->SetInstrumentSetup(station.setup);
  measurement->SetCorrection(TBL::STP::CurrentRecordsC::GetCorrection());
  measurement->SetCalibration(TBL::STP::CurrentRecordsC::GetCalibration());
  measurement->SetResultTechPoint(
      CreateHeightPoint(point.m_strPointId, station.elevation - difference, data.GetTime()));
  return measurement;
}

// The mean comes first: files name a point after its first record. As the latest in time it is also the one that others
// find.
ODM::DbPointResultRefC ModelC::StoreSight(SightTypeT type, const StationS& station, double now) {
  const LevelPointC& point = GetPoint(type);
  const double difference = point.GetHeightDiff(), distance = point.GetHzDist();
  const auto mean = CreateHeightPoint(point.m_strPointId, station.elevation - difference, now);
  auto face1 = CreateMeasurement(point, 1, station);
  auto face2 = CreateMeasurement(point, 2, station);
  if (face1.IsNull()) std::swap(face1, face2);

  ABL::RenewMean(*GetJob(), point.m_strPointId);

  const auto sight = GetJob()->Create<ODM::DbPointResultC>();
  sight->SetRoleName(GetRoleName(type));
  sight->SetApplication(m_line);
  sight->SetTechnicalPoint(mean);
  sight->SetTime(now);
  using VariantT = ODM::DbVariantC;
  SightT record(sight, true);
  record.StoreValue("#ptResultRole", VariantT(GetRoleName(type)));
  record.StoreValue("#ptResultTP", VariantT(face1->GetResultTechPoint()));
  record.SetLength("_HeightDiffAvg", difference);
  record.SetLength("_HzDistanceAvg", distance);
  record.StoreValue("_F1MeasId0", VariantT(VariantT::VT_ULong, face1.GetUniqueId()));
  record.StoreValue("_NumberOfSets", VariantT(VariantT::VT_Short, 1));

  ACS::DbMeasurementResultsAccessorC reduced(face1, true);
  reduced.SetNumber("_HeightDiffAvg", difference, VariantT::U_Length);
  reduced.SetNumber("_HzDistanceAvg", distance, VariantT::U_Length);
  reduced.SetStatisticsUsed(true);
  if (face2.IsValid()) reduced.StoreValue("_F2MeasId", VariantT(VariantT::VT_ULong, face2.GetUniqueId()));
  return sight;
}

bool ModelC::StoreSights(SightTypeT type) {
  StringC stationId;
  if (!m_station && !(CheckHeightDifference(ST_Backsight) && FindStationId(stationId))) return false;
  if (!CheckHeightDifference(type)) return false;
  std::optional<StationS> station = m_station;
  ODM::DbPointResultRefC sight;
  const bool isWritten = ABL::WriteToJob(GetJob(), [&] {
    const double now = BSS::ClockC::Instance().Now();
    SettingsT line(m_line, true);
    if (!station) {
      const bool isFirst = IsLineEmpty();
      station = CreateStation(stationId, now);
      station->backsight = StoreSight(ST_Backsight, *station, now);
      station->setup->SetBacksightPoint(station->backsight->GetTechnicalPoint());
      SightT(station->backsight, true).SetLength("_InstrElevation", station->elevation);
      if (isFirst) line.SetFirstBacksight(GetFirstBacksight());
    }
    sight = StoreSight(type, *station, now);
    if (type != ST_Foresight) return true;

    SightT backsight(station->backsight, true);
    const double back = backsight.GetNumber("_HzDistanceAvg"), fore = GetPoint(ST_Foresight).GetHzDist();
    const double height = backsight.GetHeightDiffAvg() - GetPoint(ST_Foresight).GetHeightDiff();
    line.AddToTotals(fore + back, fore - back, height);
    backsight.SetLength("_StnDistance", fore + back);
    backsight.SetLength("_StnDistBalance", fore - back);
    backsight.SetLength("_StnDeltaHeight", height);
    backsight.SetLength("_TotalDistance", line.GetTotalDistance());
    backsight.SetLength("_DistanceBalance", line.GetDistanceBalance());
    return true;
  });
  if (!isWritten) return false;
  if (!m_station) TBL::STP::SetupHelperC::DoubtStation();
  m_storedPoint = sight->GetTechnicalPoint();
  m_station = type == ST_Foresight ? std::nullopt : station;
  GetPoint(type).ForgetMeasurement();
  if (!m_station) GetPoint(ST_Backsight).ForgetMeasurement();
  return true;
}
bool ModelC::StoreIntermediateSight() { return StoreSights(ST_Intermediate); }
bool ModelC::StoreForesight() { return StoreSights(ST_Foresight); }

bool ModelC::DiscardLastStation() {
  return ABL::WriteToJob(GetJob(), [this] {
    ODM::DbPointResultIteratorC it;
    m_line->GetPointResults().Select(it);
    bool isBacksight = false;
    for (bool more = it.Last(); more && !isBacksight; more = it.Previous()) {
      ODM::DbPointResultRefC sight = it.GetCurrent();
      const SightT record(sight);
      const ODM::DbTPSMeasurementRefC measurement = record.GetFace1Measurement();
      isBacksight = HVR::GetSightType(sight) == ST_Backsight;
      if (isBacksight) {
        SettingsT line(m_line, true);
        line.AddToTotals(-ValueOr0(record.GetStnDistance()), -ValueOr0(record.GetStnDistBalance()),
                         -ValueOr0(record.GetStnDeltaHeight()));
        line.SetStatus(SettingsT::LS_Open);
        if (measurement.IsValid() && measurement->GetInstrumentSetup().IsValid())
          Hide(measurement->GetInstrumentSetup()->GetStationPoint());
      }
      Discard(measurement);
      Hide(sight->GetTechnicalPoint());
      if (sight->GetTechnicalPoint().IsValid()) ABL::RenewMean(*GetJob(), sight->GetTechnicalPoint()->GetPointId());
      sight.Delete();
    }
    return true;
  });
}
}
