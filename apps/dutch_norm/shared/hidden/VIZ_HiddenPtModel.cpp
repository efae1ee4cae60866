#include "hidden/VIZ_HiddenPtModel.h"

#include "app/AppSystemInfo.h"
#include "app/Dependents.h"
#include "app/Helpers.h"
#include "app/Points.h"
#include "app/SystemState.h"
#include "base/Clock.h"
#include "base/HostTexts.h"
#include "brannlib/jobs/ODMEx_HiddenPoint.h"
#include "brannlib/survey/instrument/TBLEx_TapedDistance.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "gui/Message.h"
#include "job/NewPoint.h"
#include "job/VIZ_QvbCodesHelper.h"
#include "measure/IdGenerator.h"

namespace VIZ {
namespace {
using PositionT = SDI::PositionC;

StringC Describe(MAT::ResultT result) {
  switch (result) {
    case MAT::MAT_Ok:
    case MAT::MAT_2DSolution:
    case MAT::MAT_3DSolution:
      return {};
    case MAT::MAT_SamePoint:
      return Text(M_VIZ_HP_SAME_PLACE);
    case MAT::MAT_NoCoordSystem:
      return GUI::GetHostMessage(MESSAGE_NoCoordinateSystem, 0);
    case MAT::MAT_OutsideProjection:
      return GUI::GetHostMessage(MESSAGE_OutsideProjection, 0);
    case MAT::MAT_OutsideGeoid:
      return GUI::GetHostMessage(MESSAGE_OutsideGeoidModel, 0);
    case MAT::MAT_OutsideGridShift:
      return GUI::GetHostMessage(MESSAGE_OutsideCorrectionModel, 0);
    case MAT::MAT_ConversionFailed:
      return GUI::GetHostMessage(MESSAGE_NotConverted, 0);
    default:
      return GUI::GetHostMessage(MESSAGE_NoUsableCoordinates, 0);
  }
}

// Empty: it has a place in the grid.
StringC Read(const ODM::DbTechnicalPointRefC& point, PositionT& position) {
  if (!point.IsValid()) return GUI::GetHostMessage(MESSAGE_NoSuchPoint, 0);
  if (!ABL::DBCommonFunctionsC::GetPosition(point, position) || position.GetNumOfDimensions() < 2)
    return Describe(MAT::MAT_1DSolution);
  try {
    CVT::ConverterC().ToLocalGrid(position);
    return {};
  } catch (const CVT::ErrorC& error) {
    return GUI::GetHostMessage(CVT::ErrorC::ToMessageNumber(error.GetErrorCode()), 0);
  }
}
}

HiddenPtModelC::HiddenPtModelC(BaseSurveyModelC* common)
    : Method(common->GetConfigModel()->HiddenPtMethod), m_common(common) {}

StringC HiddenPtModelC::ComputePoint(ODM::DbTechnicalPointRefC** culprit) {
  PositionT a, b, found;
  if (culprit) *culprit = &Point;
  if (const StringC problem = Read(Point, a); !problem.IsEmpty()) return problem;
  MAT::ResultT result;
  if (Method == HP_TwoDistances) {
    if (const StringC problem = Read(PointB, b); !problem.IsEmpty()) {
      if (culprit) *culprit = &PointB;
      return problem;
    }
    result = MAT::PointByTwoDistances(found, a, b, TBLEx::GetGridDistance(Distance, a),
                                      TBLEx::GetGridDistance(DistanceB, b), Location);
    if (result == MAT::MAT_NoSolution) return Text(M_VIZ_HP_DISTANCES);
  } else {
    result = MAT::PointByBearing(found, a, Azimuth, TBLEx::GetGridDistance(Distance, a), Method == HP_BackBearing);
  }
  const StringC problem = Describe(result);
  if (!problem.IsEmpty()) return problem;
  Mark(found);
  m_positions = {found, a};
  m_inputs = {Point, PointB};
  if (Method == HP_TwoDistances) m_positions.push_back(b);
  return {};
}

StringC HiddenPtModelC::ComputeAzimuth() { return ComputeAzimuth({Point, AzimuthPoint, Direction}); }
void HiddenPtModelC::FollowAzimuth() {
  if (Azimuth == m_between.azimuth && Point == m_between.from.Find()) ComputeAzimuth(m_between);
}
StringC HiddenPtModelC::ComputeAgain() {
  Point = m_inputs[0].Find();
  PointB = m_inputs[1].Find();
  FollowAzimuth();
  return ComputePoint();
}

StringC HiddenPtModelC::ComputeAzimuth(BetweenS points) {
  PositionT from, to;
  for (const auto& [point, position] : {std::pair(&points.from, &from), std::pair(&points.to, &to)})
    if (const StringC problem = Read(point->Find(), *position); !problem.IsEmpty()) return problem;
  double azimuth, zenith, slope, level, height;
  const StringC problem = Describe(MAT::Inverse(azimuth, zenith, slope, level, height, from, to));
  if (!problem.IsEmpty()) return problem;
  const bool isBack = Method == HP_BackBearing;  // it counts from the hidden point
  if ((points.direction == D_FromHidden) != isBack) azimuth += ZETA::PI;
  MAT::AdjustAngle(azimuth);
  m_between = points;
  m_between.azimuth = Azimuth = azimuth;
  return {};
}

void HiddenPtModelC::Mark(PositionT& position) const {
  constexpr int tpsSources[] = {65, 67, 69}, gpsSources[] = {60, 62, 64};  // by HiddenPtMethodT
  const bool gps = ABL::QuerySystemState();
  position.SetCoordinateClass(PositionT::CC_Measured);
  position.SetCoordinateSubClass(gps ? PositionT::CSC_GPS_HiddenPoint : PositionT::CSC_TPS_HiddenPoint);
  position.SetInstrumentGroup(gps ? PositionT::IG_GPS : PositionT::IG_TPS);
  const int source = (gps ? gpsSources : tpsSources)[Method];
  position.SetCoordinateSourcePos(source);
  position.SetCoordinateSourceHgt(source);
  const double variance = GetConfig().HiddenPtQuality2D * GetConfig().HiddenPtQuality2D / 2;
  SDI::QualityC quality;
  quality.SetCovariance({variance, 0, 0, variance, 0, 0}, SDI::QualityC::QV_First | SDI::QualityC::QV_Second);
  position.SetQuality(quality);
}

ODM::DbApplicationRefC HiddenPtModelC::StoreInputs(ODM::DbDatabaseC& job) const {
  using RecordT = ODMEx::HiddenPointResultAccessorC;
  constexpr RecordT::MethodT methods[] = {RecordT::HP_Bearing, RecordT::HP_TwoDistances, RecordT::HP_BackBearing};
  const auto run = RecordT::CreateApplication(&job, methods[Method], L"HiddenPoint");
  const double now = BSS::ClockC::Instance().Now();
  run->SetTime(now);
  run->SetModificationTime(now);
  RecordT record;
  record.AttachResults(run);
  if (Method == HP_TwoDistances) {
    record.SetAuxPoint1(Point);
    record.SetAuxPoint2(PointB);
    record.SetHorizDist1(Distance);
    record.SetHorizDist2(DistanceB);
    record.SetLocation(Location);
  } else {
    record.SetAuxPoint(Point);
    record.SetBearing(Azimuth);
    record.SetHorizDist(Distance);
  }
  return run;
}

ODM::DbTechnicalPointRefC HiddenPtModelC::Store() {
  ABL::SurveyModelC* survey = m_common->GetActiveSurveyModel();
  if (survey->GetPointId().IsEmpty()) {
    survey->HandleEmptyPointId();
    return {};
  }
  if (!ABL::CheckPointId(survey->GetPointId(), ABL::SI_Any)) return {};  // that point would move to the mean of both
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!QTN_ASSERT(job)) return {};
  ODM::DbTechnicalPointRefC point;
  const bool isStored = ABL::CorrectPoints(job, [&] {
    ABL::CorrectionC correction(job->FindPoint(survey->GetPointId()));
    point = ODM::CreateTechnicalPoint(*job, survey->GetPointId(), m_positions.front());
    point->SetApplication(StoreInputs(*job));
    correction.Follow();
    ODM::DbPointResultC role;
    role.SetRoleName("HiddenPoint");
    role.SetApplication(point->GetApplication());
    role.SetTechnicalPoint(point);
    job->Add(role);
    QvbCodesHelperC codes(m_common.p);
    if (m_common->GetLineCode() == LC_Begin) QvbCodesHelperC::EndQuickLines();  // else they would get this corner
    if (!ABL::LinesAreasManagerC::Instance()->AddPoint(VIZ_APP_ID, point)) return false;
    return (!QvbCodesHelperC::GetPointCode(point).IsEmpty() ||
            codes.StorePointCode(VIZ_CODEGROUP_NAME, m_common->GetClassCode(), m_common->GetLineCode(), point)) &&
           codes.StoreLine(m_common->GetLineCode(), point);
  });
  if (isStored) return point;
  GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(M_VIZ_HP_NOT_STORED));
  return {};
}
}
