#include "brannlib/survey/instrument/TBLEx_FacePair.h"

#include "geometry/Mat.h"

namespace TBLEx {
namespace {
using DataT = TPI::MeasDataC;
constexpr double ANGLE_LIMIT = ZETA::PI / 400, DISTANCE_LIMIT = 0.01;

// A sight just past the zenith reads as a vertical angle of the other face. The same sight, written as one of its own.
DataT FoldAtZenith(DataT data) {
  double v = data.GetVAngle(), hz = data.GetHzAngle() + ZETA::PI;
  if (!MAT::AdjustAngle(v) || !MAT::AdjustAngle(hz)) return data;
  if ((v > ZETA::PI) == (data.GetFaceKind() == DataT::FK_Face2)) return data;
  data.SetVAngle(2 * ZETA::PI - v);
  data.SetHzAngle(hz);
  return data;
}

void LendDistance(const DataT& from, DataT& to) {
  constexpr unsigned distances = DataT::V_SlopeDist | DataT::V_HzDist | DataT::V_HeightDiff;
  to.SetSlopeDist(from.GetSlopeDist());
  to.SetHorizontalDist(from.GetHorizontalDist());
  to.SetHeightDiff(from.GetHeightDiff());
  to.SetValidFlags(to.GetValidFlags() | (from.GetValidFlags() & distances));
}

// The middle of the two places, seen from the station. Near the zenith the two horizontal angles may differ by
// anything, and both distances are longer than the one between the places.
void SetPlanFrom(const DataT& face1, const DataT& face2, DataT& mean) {
  if (!mean.IsHorizontalDistValid()) return;
  double north = 0, east = 0;
  for (const DataT* face : {&face1, &face2}) {
    north += face->GetHorizontalDist() * std::cos(face->GetAzimuth()) / 2;
    east += face->GetHorizontalDist() * std::sin(face->GetAzimuth()) / 2;
  }
  double hz = std::atan2(east, north);
  MAT::AdjustAngle(hz);
  mean.SetHzAngle(hz);
  mean.SetHorizontalDist(std::hypot(north, east));
}
}

void FacePairC::SetTarget(const StringC& pointId) {
  if (m_id != pointId) Clear();
  m_id = pointId;
  DropWhenMoved();
}

void FacePairC::DropWhenMoved() {
  TPI::InstrumentSetupC now;
  now.Get();
  if (!now.IsSameStation(m_station)) Clear();
  m_station = now;
}

bool FacePairC::Add(const DataT& data) {
  const int face = data.GetFaceKind();
  if (face != DataT::FK_Face1 && face != DataT::FK_Face2) return false;
  DropWhenMoved();
  m_faces[face - 1] = data;
  if (auto& other = m_faces[2 - face])  // the reflector stands there for both: what was corrected meanwhile was wrong
    TPI::TakeOverReflector(*other, data, m_station.GetInstrumentHeight());
  return true;
}

void FacePairC::Clear() {
  m_faces = {};
  m_mean = {};
  m_position = {};
}
bool FacePairC::HasFace(int face) const { return (face == 1 || face == 2) && m_faces[face - 1]; }
bool FacePairC::IsComplete() const { return m_faces[0] && m_faces[1]; }
const DataT& FacePairC::GetMean() const { return m_mean; }
const SDI::PositionC& FacePairC::GetPosition() const { return m_position; }

bool FacePairC::Calculate(int checksLeftOut) {
  if (!IsComplete()) return false;
  DataT face1 = FoldAtZenith(*m_faces[0]), face2 = FoldAtZenith(*m_faces[1]);
  if (face1.IsSlopeDistValid() != face2.IsSlopeDistValid())
    face1.IsSlopeDistValid() ? LendDistance(face1, face2) : LendDistance(face2, face1);
  DataT mean;
  if (!MAT::TwoFaceMean(face1, face2, mean, checksLeftOut, ANGLE_LIMIT, ANGLE_LIMIT, DISTANCE_LIMIT)) return false;
  SetPlanFrom(face1, face2, mean);
  mean.SetReflectorHeight(m_faces[0]->GetReflectorHeight());
  SDI::PositionC position;
  if (mean.IsSlopeDistValid()) {
    TPI::CorrectionsC corrections;
    corrections.Get();
    const double instrumentHeight = m_station.GetInstrumentHeight();
    mean.SetHeightDiff(MAT::HeightDifference(mean.GetSlopeDist(), mean.GetVAngle(), instrumentHeight,
                                             mean.GetReflectorHeight(), corrections));
    mean.SetValidFlags(mean.GetValidFlags() | DataT::V_HeightDiff);
    MAT::PolarPoint(position, m_station.GetStationPosition(), mean, 0, instrumentHeight);
  }
  m_mean = mean;
  m_position = position;
  return true;
}

FaceDifferencesT FacePairC::GetDifferences() const {
  const double none = std::numeric_limits<double>::quiet_NaN();
  FaceDifferencesT difference{none, none, none, none, none};
  if (!IsComplete()) return difference;
  DataT a = *m_faces[0], b = *m_faces[1];
  MAT::ConvertToFace1(a);
  MAT::ConvertToFace1(b);
  const unsigned valid = a.GetValidFlags() & b.GetValidFlags();
  if (valid & DataT::V_HzAngle) difference.Hz = MAT::AngleDifference(a.GetHzAngle(), b.GetHzAngle());
  if (valid & DataT::V_VAngle) difference.V = MAT::AngleDifference(a.GetVAngle(), b.GetVAngle());
  if (valid & DataT::V_HzDist) difference.HorizontalDist = b.GetHorizontalDist() - a.GetHorizontalDist();
  if (valid & DataT::V_SlopeDist) {
    difference.SlopeDist = b.GetSlopeDist() - a.GetSlopeDist();
    difference.Height = std::tan(difference.V) * (a.GetSlopeDist() + b.GetSlopeDist()) / 2;
  }
  return difference;
}

bool MeanMeasurement(std::span<const DataT> all, DataT& mean) {
  if (all.empty()) return false;
  DataT result = all.front();
  const double count = double(all.size());
  std::vector<double> directions;
  unsigned valid = result.GetValidFlags();
  for (const DataT& one : all) {
    directions.push_back(one.GetHzAngle());
    valid &= one.GetValidFlags();
  }
  result.SetHzAngle(MAT::MeanDirection(directions));
  const auto set = [&](double (DataT::*get)() const, void (DataT::*put)(double)) {
    double sum = 0;
    for (const DataT& one : all) sum += (one.*get)();
    (result.*put)(sum / count);
  };
  set(&DataT::GetVAngle, &DataT::SetVAngle);
  set(&DataT::GetSlopeDist, &DataT::SetSlopeDist);
  set(&DataT::GetHorizontalDist, &DataT::SetHorizontalDist);
  set(&DataT::GetHeightDiff, &DataT::SetHeightDiff);
  result.SetValidFlags(valid);
  mean = result;
  return true;
}

// ---- kept with the measurement

namespace {
using ODM::DbVariantC;
constexpr const char *KEY_Hz = "_DeltaHzI-II", *KEY_V = "_DeltaVI-II", *KEY_HDist = "_DeltaHDistI-II",
                     *KEY_SDist = "_DeltaSDistI-II", *KEY_Height = "_DeltaHgtDifI-II";

void Put(ODM::DbGenericResultAccessorC& record, const char* key, double value, DbVariantC::UnitT unit) {
  if (std::isfinite(value)) QTN_ASSERT(record.StoreValue(key, DbVariantC(DbVariantC::VT_Real, value, unit)));
}
double Read(const ODM::DbGenericResultAccessorC& record, const char* key) {
  DbVariantC value;
  return record.ReadValue(key, value) ? value.GetReal() : std::numeric_limits<double>::quiet_NaN();
}
}

void TwoFaceMeasResultsAccessorC::SetDifferences(const FaceDifferencesT& difference) {
  SetDeltaHz(difference.Hz);
  SetDeltaV(difference.V);
  Put(*this, KEY_HDist, difference.HorizontalDist, DbVariantC::U_Length);
  Put(*this, KEY_SDist, difference.SlopeDist, DbVariantC::U_Length);
  Put(*this, KEY_Height, difference.Height, DbVariantC::U_Length);
}
FaceDifferencesT TwoFaceMeasResultsAccessorC::GetDifferences() const {
  return {GetDeltaHz(), GetDeltaV(), Read(*this, KEY_HDist), Read(*this, KEY_SDist), Read(*this, KEY_Height)};
}
double TwoFaceMeasResultsAccessorC::GetDeltaHz() const { return Read(*this, KEY_Hz); }
double TwoFaceMeasResultsAccessorC::GetDeltaV() const { return Read(*this, KEY_V); }
void TwoFaceMeasResultsAccessorC::SetDeltaHz(double hz) { Put(*this, KEY_Hz, hz, DbVariantC::U_Angle); }
void TwoFaceMeasResultsAccessorC::SetDeltaV(double v) { Put(*this, KEY_V, v, DbVariantC::U_Angle); }
}
