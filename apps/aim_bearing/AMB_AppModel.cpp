#include "AMB_AppModel.h"

#include "AMB_Texts.h"
#include "app/Dependents.h"
#include "app/Helpers.h"
#include "brannlib/jobs/GUIEx_GModelQvbPersistence.h"
#include "gui/Message.h"
#include "job/Filters.h"
#include "job/KeptPoint.h"
#include "job/PointList.h"
#include "measure/Backsight.h"

namespace AMB {
namespace {
constexpr const char* ROLE = "AimBearing";
constexpr int POINT_RESULTS = 3;
constexpr int SURVEYED = 254 & ~SDI::PositionC::CCF_Reference;  // the base of a receiver is nobody's target
using PersistenceT = GUIEx::GModelQvbPersistence;
using PointT = ODM::DbTechnicalPointC;
// The user gave the direction to the thing, and it is the same at any height.
const bool s_isKnown = ABL::AddPointResultKind({.role = ROLE, .isOfThing = true});
}

AppModelC::AppModelC() {
  m_config->Load();
  QTN_ASSERT(AddItem(MI_PointId, VT_WString));
  QTN_ASSERT(AddItem(MI_Azimuth, VT_Real));
  QTN_ASSERT(m_measJobHelper.Open(ABL::JobHelperC::JUT_MeasJob));
}
AppModelC::~AppModelC() = default;

double AppModelC::GetAzimuth() const {
  double azimuth = -1;
  if (!IsItemEmpty(MI_Azimuth)) QTN_ASSERT(GetItemVal(MI_Azimuth, azimuth));
  return azimuth;
}

void AppModelC::PreselectPoint() {
  ODM::DbTechnicalPointRefC newest;
  if (ODM::DbDatabaseC* job = m_measJobHelper.GetDatabase()) {
    ODM::DbTechPointStatusFilterC visible(0, PointT::TS_Deleted | PointT::TS_Filtered);
    ODM::DbTechPointCoordinateClassFilterC surveyed(SURVEYED);
    const ODM::DbTechnicalPointFilterListC filters{&visible, &surveyed};
    ODM::DbTechnicalPointIteratorC points;
    const ODM::DbTechnicalPointSortCriterionC newestFirst(true, 2);
    ODM::DbTechnicalPointExtentC(*job).Select(points, &filters, &newestFirst);
    if (points.First()) newest = ODM::GetMeanOrSelf(points.GetCurrent());
  }
  SetTargetPoint(newest);
}

void AppModelC::TakePlace(const ODM::DbTechnicalPointRefC& point) {
  m_refTP = point.IsValid() ? point : ODM::DbTechnicalPointRefC();
  m_point = m_refTP.IsNull() ? GMPEx::Point() : GMPEx::Point(m_refTP->GetPosition());
}

void AppModelC::SetTargetPoint(ODM::DbTechnicalPointRefC point) {
  m_refAuxTP.Reset();
  TakePlace(point);
  SetItemVal(MI_PointId, m_refTP.IsNull() ? StringC() : m_refTP->GetPointId());
  SetItemEmpty(MI_Azimuth);
  if (m_refTP.IsNull()) return;
  if (const double azimuth = GetStoredAzimuth(); azimuth >= 0) SetItemVal(MI_Azimuth, azimuth);
}

void AppModelC::MoveTargetPoint(ODM::DbTechnicalPointRefC point) {
  TakePlace(point);
  if (m_refAuxTP.IsValid()) TakeAuxAzimuth();
}

ODM::DbApplicationRefC AppModelC::FindApplication() const {
  return m_measJobHelper.GetDatabase()->FindApplication(L"AimBearing", AMB_APP_ID);
}

std::vector<ODM::DbPointResultRefC> AppModelC::FindResults() const {
  std::vector<ODM::DbPointResultRefC> results;
  const auto application = FindApplication();
  for (const auto& position : m_refTP->GetAbstractPoint()->GetTechnicalPoints().Select()) {
    const auto result = PersistenceT::FindPointResult(ROLE, position, application);
    if (!result.IsNull()) results.push_back(result);
  }
  return results;
}

double AppModelC::GetStoredAzimuth() const {
  const auto results = FindResults();
  GModelC stored;
  QTN_ASSERT(stored.AddItem(MI_Azimuth, VT_Real));
  if (!results.empty()) PersistenceT(POINT_RESULTS).AddItem(MI_Azimuth, "Azimuth").Load(&stored, results.back());
  double azimuth = -1;
  stored.GetItemVal(MI_Azimuth, azimuth);
  return azimuth;
}

void AppModelC::BeginAuxPoint() {
  ReleaseAuxPoint();
  m_surveyed.clear();
  ODM::ForEachPointRow(*m_measJobHelper.GetDatabase(), [this](const ODM::PointRowS& row) {
    if (!(row.status & (PointT::TS_Deleted | PointT::TS_Filtered))) m_surveyed.insert(row.pointId);
  });
}

void AppModelC::SetAuxPoint(const ODM::DbTechnicalPointRefC& point) {
  ReleaseAuxPoint();
  if (!QTN_ASSERT(point.IsValid())) return;
  m_refAuxTP = point;
  const auto known = point->GetAbstractPoint();  // overwritten when nothing else is left of it
  m_isAuxSurveyed = m_surveyed.contains(known.GetUniqueId()) && known->GetTechnicalPoints().Count() == 1;
  if (!m_isAuxSurveyed) {
    Write([&] {  // it helps with a direction and is no point of the survey
      m_refAuxTP->SetStatus(PointT::TS_Filtered);
      return true;
    });
  }
  if (TakeAuxAzimuth()) return;
  GUI::ShowHostMessage(MESSAGE_NoUsableCoordinates);
  ReleaseAuxPoint();
}

// Other stations may have measured the target in coordinates of their own.
bool AppModelC::TakeAuxAzimuth() {
  const GMPEx::Point from(TBL::STP::FindBacksight(m_refAuxTP, m_refTP));
  const double azimuth = from.AzimuthTo(GMPEx::Point(m_refAuxTP->GetPosition()));
  return std::isfinite(azimuth) && QTN_ASSERT(SetItemVal(MI_Azimuth, azimuth));
}

void AppModelC::SetAzimuthTo(const GMPEx::Point& point) {
  const double azimuth = m_point.AzimuthTo(point);
  if (std::isfinite(azimuth)) QTN_ASSERT(SetItemVal(MI_Azimuth, azimuth));
}

void AppModelC::ReleaseAuxPoint() {
  const auto point = std::exchange(m_refAuxTP, {});
  if (!point.IsValid() || m_isAuxSurveyed || !m_config->DeleteAuxPt) return;
  ABL::DBCommonFunctionsC::DeleteTechPoint(m_measJobHelper.GetDatabase(), point.GetUniqueId(), false);
}

bool AppModelC::Write(const std::function<bool()>& changes) const {
  bool isRefused = false;
  const bool isWritten = ABL::WriteToJob(m_measJobHelper.GetDatabase(), [&] {
    isRefused = !changes();
    return !isRefused;
  });
  if (isRefused) GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(M_AMB_NOT_STORED));
  return isWritten;
}

bool AppModelC::StoreResult() {
  if (!QTN_ASSERT(!m_refTP.IsNull())) return false;
  if (m_refAuxTP.IsNull() && GetAzimuth() == GetStoredAzimuth()) return true;  // it keeps its orientation point
  return Write([&] {
    auto application = FindApplication();
    if (application.IsNull()) application = PersistenceT::CreateDbApplication(AMB_APP_ID, StringC(ROLE));
    for (auto& former : FindResults()) former.Delete();  // so that no former orientation point stays in it
    const auto result = PersistenceT::CreatePointResult(ROLE, m_refTP, application);
    PersistenceT record(POINT_RESULTS);
    record.AddItem(MI_Azimuth, "Azimuth");
    if (!m_refAuxTP.IsNull() && !m_config->DeleteAuxPt) record.AddValue("OrientationPoint", m_refAuxTP);
    return QTN_ASSERT(!result.IsNull()) && record.SavePointResult(this, result);
  });
}

bool AppModelC::DeleteResult() {
  if (!QTN_ASSERT(!m_refTP.IsNull())) return false;
  auto results = FindResults();
  return results.empty() || Write([&] {
           for (auto& result : results) result.Delete();
           return true;
         });
}
}
