#include "resection/WZD_ResectionResultsModel.h"

#include "brannlib/run/UTLEx_ThisApp.h"
#include "geometry/Mat.h"
#include "measure/Setup.h"

namespace WZD {
namespace {
constexpr double NOT_COMPUTED = std::numeric_limits<double>::quiet_NaN();

double Sigma(const SDI::PositionC& station, int component) {
  double sigma = NOT_COMPUTED;
  station.GetQuality().GetSigma(component, sigma);
  return sigma;
}

struct PlanHeightS {  // where each of the two comes from
  const SDI::PositionC *plan, *height;
};
SDI::PositionC Join(PlanHeightS from) {
  SDI::PositionC joined = *from.plan;
  const auto &plan = from.plan->GetQuality().GetCovariance(), &height = from.height->GetQuality().GetCovariance();
  const bool isOne = from.plan == from.height, hasHeight = from.height->GetOrd3() > SDI::NO_HEIGHT;
  enum { Plan = SDI::QualityC::QV_First | SDI::QualityC::QV_Second, Height = SDI::QualityC::QV_Height };
  SDI::QualityC quality;
  quality.SetCovariance(
      {plan[0], plan[1], isOne ? plan[2] : 0, plan[3], isOne ? plan[4] : 0, hasHeight ? height[5] : 0},
      (from.plan->GetQuality().GetValidFlags() & Plan) |
          (hasHeight ? from.height->GetQuality().GetValidFlags() & Height : 0u));
  joined.SetQuality(quality);
  joined.SetCoordinateSourceHgt(from.height->GetCoordinateSourceHgt());
  joined.SetCoordinates({from.plan->GetOrd1(), from.plan->GetOrd2(), from.height->GetOrd3()});
  joined.GetCRS() = SDI::CrsC(SDI::CrsC::CS_Grid, SDI::CrsC::GD_Local,
                              hasHeight ? SDI::CrsC::HK_Orthometric : SDI::CrsC::HK_Undefined);
  return joined;
}
}

ResectionResultsModel::ResectionResultsModel() {
  for (int id = MI_Easting; id <= MI_NewOrientationSigma; ++id) {
    const bool isText = id == MI_StationId || id == MI_PointCode;
    const bool isChoice =
        id == MI_ApplyComputedHeight || id == MI_ApplyComputedScale || id == MI_WeightingRobust || id == MI_DisplayPpm;
    QTN_ASSERT(AddItem(id, isText ? VT_WString : isChoice ? VT_Boolean : VT_Real));
  }
  SetItemVal(MI_StationId, StringC());
  SetItemVal(MI_ApplyComputedHeight, true);
  SetItemVal(MI_ApplyComputedScale, false);
  UpdateCurrentScale();
  if (TPI::InstrumentSetupC station; station.Get())  // else there is no instrument yet
    SetItemVal(MI_InstrumentHeight, station.GetInstrumentHeight());
}
ResectionResultsModel::~ResectionResultsModel() = default;

void ResectionResultsModel::SetSurveyModel(TBL::SurveyModelC* model) { QTN_ASSERT(model && SetModel(model)); }
TBL::SurveyModelC* ResectionResultsModel::GetSurveyModel() const {
  return dynamic_cast<TBL::SurveyModelC*>(GetModel());
}

void ResectionResultsModel::SetResection(Resection* resection) {
  if (!QTN_ASSERT(resection != nullptr)) return;
  m_resection = resection;
  SetItemVal(MI_WeightingRobust, resection->GetRobustWeighting());
}

void ResectionResultsModel::SetTolerances(double orientation, double position, double height) {
  m_tolerances = {orientation, position, height};
}
void ResectionResultsModel::GetTolerances(double& orientation, double& position, double& height) const {
  std::tie(orientation, position, height) = std::tuple_cat(m_tolerances);
}

StringC ResectionResultsModel::GetStationId() const { return Item<StringC>(MI_StationId); }
StringC ResectionResultsModel::GetPointCode() const { return Item<StringC>(MI_PointCode); }
void ResectionResultsModel::SetPointCode(const StringC& code, bool fromList) {
  SetItemVal(MI_PointCode, code);
  m_isPointCodeSet = fromList;
}

bool ResectionResultsModel::GetWeightingRobust() const { return Item<bool>(MI_WeightingRobust); }
bool ResectionResultsModel::GetDisplayPpm() const { return Item<bool>(MI_DisplayPpm); }
bool ResectionResultsModel::GetApplyComputedHeight() const { return Item<bool>(MI_ApplyComputedHeight); }
bool ResectionResultsModel::TakesComputedHeight() const {
  return GetApplyComputedHeight() && m_resection->Results()->IsHeightValid();
}
bool ResectionResultsModel::WantApplyComputedScale() const { return Item<bool>(MI_ApplyComputedScale); }
void ResectionResultsModel::SetDisplayPpm(bool ppm) { SetItemVal(MI_DisplayPpm, ppm); }
void ResectionResultsModel::SetApplyComputedHeight(bool apply) { SetItemVal(MI_ApplyComputedHeight, apply); }
void ResectionResultsModel::SetWeightingRobust(bool robust) {
  SetItemVal(MI_WeightingRobust, robust);
  if (m_resection) m_resection->SetRobustWeighting(robust);
}

double ResectionResultsModel::GetInstrumentHeight() const { return Item<double>(MI_InstrumentHeight); }

void ResectionResultsModel::SetInstrumentHeight(double height) {
  SetItemVal(MI_InstrumentHeight, height);
  if (m_resection) m_resection->SetInstrumentHeight(height);  // first: it may have to read the height before
  if (auto* survey = GetSurveyModel()) {
    TPI::InstrumentSetupC station = survey->GetSetup();
    station.SetInstrumentHeight(float(height));
    station.SetInstrHeightSource(SDI::TPSMeasDataC::DS_UserSpecified);
    survey->SetSetup(station);
  }
  if (m_resection) CalculateResection();
}

// ---- results

const SDI::PositionC& ResectionResultsModel::GetStation() const {
  const ResectionResults& results = *m_resection->Results();
  return m_resection->IsSecondSolutionSelected() ? *results.Station2() : *results.Station1();
}

bool ResectionResultsModel::IsComputed() const {
  const ResectionResults& results = *m_resection->Results();
  const unsigned wanted = m_resection->GetComponents();
  if (wanted & Resection::C_Position) return results.IsPositionValid();
  return (wanted & Resection::C_Orientation) && results.GetPositionStatus() == ResectionResults::RS_Ok;
}

void ResectionResultsModel::CalculateResection() {
  if (!QTN_ASSERT(m_resection != nullptr)) return;
  UTLEx::ThisAppC::Log().Write(LOG::Info,
                               m_useHelmert ? "Calculating resection helmert..." : "Calculating resection...");
  if (double scale; !GetItemVal(MI_CurrentScale, scale)) UpdateCurrentScale();  // the instrument was connected since
  m_resection->Calculate(m_useHelmert);
  UpdateResultItems();
}

void ResectionResultsModel::SetOrEmpty(ItemT id, double value) {
  QTN_ASSERT(std::isnan(value) ? SetItemEmpty(id) : SetItemVal(id, value));
}

void ResectionResultsModel::UpdateResultItems() {
  if (!QTN_ASSERT(m_resection != nullptr)) return;
  const ResectionResults& results = *m_resection->Results();
  const SDI::PositionC& station = GetStation();
  const bool hasPosition = results.IsPositionValid(), hasHeight = results.IsHeightValid();
  SetOrEmpty(MI_Easting, hasPosition ? station.GetOrd2() : NOT_COMPUTED);
  SetOrEmpty(MI_Northing, hasPosition ? station.GetOrd1() : NOT_COMPUTED);
  SetOrEmpty(MI_EastingSigma, hasPosition ? Sigma(station, 2) : NOT_COMPUTED);
  SetOrEmpty(MI_NorthingSigma, hasPosition ? Sigma(station, 1) : NOT_COMPUTED);
  SetOrEmpty(MI_Height, hasHeight ? station.GetOrd3() : NOT_COMPUTED);
  SetOrEmpty(MI_HeightSigma, hasHeight ? Sigma(station, 3) : NOT_COMPUTED);
  const bool turns = IsComputed() && (m_resection->GetComponents() & Resection::C_Orientation);
  SetOrEmpty(MI_NewOrientationSigma, turns ? m_resection->GetSetupComputed().GetStdDevOrientationCorr() : NOT_COMPUTED);
  SetItemVal(MI_InstrumentHeight, m_resection->GetSetupOld().GetInstrumentHeight());
  double hz = NOT_COMPUTED, v;
  if (TPI::Sensor()->GetAngles(hz, v)) TPI::SensorC::ConvertToFace(1, hz, v);
  UpdateOrientationItem(hz);
  UpdateScaleItems();
  m_resultsSubject.Notify(1, 0);
}

void ResectionResultsModel::UpdateOrientationItem(double hz) {
  double direction = m_resection && IsComputed() ? hz + m_resection->GetOrientationCorrection() : NOT_COMPUTED;
  MAT::AdjustAngle(direction);
  SetOrEmpty(MI_NewOrientation, direction);
}

double ResectionResultsModel::GetNewDirection(double hz) const {
  hz += m_resection->GetOrientationCorrection();
  QTN_ASSERT(MAT::AdjustAngle(hz));
  return hz;
}
SDI::TPSMeasDataC ResectionResultsModel::GetNewSight(const ResectionTarget& target) const {
  SDI::TPSMeasDataC sight = target.GetMeasurement();
  sight.SetHzAngle(GetNewDirection(sight.GetHzAngle()));
  sight.SetHorizontalDist(sight.GetHorizontalDist() * GetScaleChange());
  return sight;
}
double ResectionResultsModel::GetScaleChange() const {
  return GetNewCorrections() ? Item<double>(MI_NewScale, 1) / Item<double>(MI_CurrentScale, 1)
                             : m_resection->GetScaleChange();
}

void ResectionResultsModel::UpdateCurrentScale() {
  TPI::CorrectionsC corrections;
  if (!corrections.Get()) return;
  const double ppm =
      double(corrections.GetPpmProjection()) + corrections.GetPpmHeight() + corrections.GetPpmIndividual();
  SetItemVal(MI_CurrentScalePpm, ppm);
  SetItemVal(MI_CurrentScale, TPI::CorrectionsC::ConvertPPMToScaleFactor(ppm));
}

void ResectionResultsModel::UpdateScaleItems() {
  const ResectionResults& results = *m_resection->Results();
  const double computed = results.IsScaleComputed() ? results.GetScale() : NOT_COMPUTED;
  const double ppm = TPI::CorrectionsC::ConvertScaleFactorToPPM(computed), sum = ppm + Item<double>(MI_CurrentScalePpm);
  SetOrEmpty(MI_ComputedScale, computed);
  SetOrEmpty(MI_ComputedScalePpm, ppm);
  SetOrEmpty(MI_NewScale, TPI::CorrectionsC::ConvertPPMToScaleFactor(sum));
  SetOrEmpty(MI_NewScalePpm, sum);
}

bool ResectionResultsModel::RefreshScale() {
  const double before = Item<double>(MI_CurrentScale, 1);
  UpdateCurrentScale();
  const double now = Item<double>(MI_CurrentScale, 1);
  if (std::abs(now - before) <= 1e-12 || !QTN_ASSERT(m_resection != nullptr)) return false;
  if (TPI::CorrectionsC corrections; corrections.Get()) m_resection->SetTpsCorrection(corrections);
  m_resection->Targets()->ScaleDistances(now / before);
  CalculateResection();
  return true;
}

// ---- the new station

bool ResectionResultsModel::CreateNewSetup() {
  if (!QTN_ASSERT(m_resection != nullptr) || !IsComputed()) return false;
  if (m_resection->IsSecondSolutionSelected())  // afresh: an earlier try may have changed it
    m_resection->SelectSecondSolution();
  else
    m_resection->SelectFirstSolution();

  const ResectionResults& results = *m_resection->Results();
  const TPI::InstrumentSetupC& old = m_resection->GetSetupOld();
  SDI::PositionC before = old.GetStationPosition();
  if (!ResectionTarget::ConvertToLocalGrid(before) && !results.IsPositionValid()) return false;
  if (old.GetStationId().IsEmpty()) {  // never set up: its height says nothing
    before.SetCoordinates({before.GetOrd1(), before.GetOrd2(), SDI::NO_HEIGHT});
  }
  const SDI::PositionC& computed = GetStation();
  const bool takesHeight = TakesComputedHeight();
  if (!takesHeight) UTLEx::ThisAppC::Log().Write(LOG::Detail, "The height of the station in force stays");
  SDI::PositionC station = Join({results.IsPositionValid() ? &computed : &before, takesHeight ? &computed : &before});
  station.SetCoordinateClass(SDI::PositionC::CC_Reference);
  station.SetCoordinateSubClass(SDI::PositionC::CSC_TPS);
  station.SetInstrumentGroup(SDI::PositionC::IG_TPS);
  station.SetSolutionType(0);  // the former station may be a point of satellites

  TPI::InstrumentSetupC& setup = m_resection->GetSetupComputed();
  setup.SetStationPosition(station);
  setup.SetStationId(GetStationId());
  setup.SetInstrumentHeight(float(GetInstrumentHeight()));
  setup.SetSetupStatus(SDI::TPSSetupDataC::ISS_Active);
  UTLEx::ThisAppC::Log().Write(LOG::Info, "Setup");
  m_resection->LogSetup(&setup);
  return true;
}

std::optional<TPI::CorrectionsC> ResectionResultsModel::GetNewCorrections() const {
  TPI::CorrectionsC corrections;
  double scale;
  if (!WantApplyComputedScale() || !GetItemVal(MI_NewScale, scale) || !corrections.Get()) return {};
  enum { SeaLevel = 1, Projection = 4, Individual = 8 };
  corrections.UpdateFlags(Individual, SeaLevel | Projection);  // the new factor holds all three
  corrections.SetScaleFactor(scale);
  return corrections;
}

ResectionResultsModel::AcceptT ResectionResultsModel::Accept(DbManager& records) {
  if (!CreateNewSetup()) return AC_NotComputed;
  if (!TPI::Sensor()->IsConnected()) return AC_NotInForce;  // the job would have it twice once the battery is changed
  const auto newCorrections = GetNewCorrections();
  if (!records.Store()) return AC_NotStored;

  if (!m_resection->GetSetupComputed().Activate()) return AC_NotInForce;
  if (newCorrections) {
    newCorrections->Activate();
    UTLEx::ThisAppC::Log().Write(LOG::Detail, "PPM changed to: %.1f", newCorrections->GetPpmIndividual());
  }
  TBL::STP::CurrentRecordsC::SetSetup(records.m_setup);
  return AC_Done;
}
}
