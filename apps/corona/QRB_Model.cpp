#include "QRB_Model.h"

#include "QRB_Texts.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"

namespace QRB {
namespace {
using BoxT = GUI::MessageDialogC;
using VerdictT = CoronaModelC::VerdictT;
constexpr double MIL = ZETA::PI / 3200, MIN_ANGLE = 900 * MIL, MAX_ANGLE = 1300 * MIL;
constexpr double ROUNDING = 1e-9;  // radians; the limits themselves pass
enum MessageT { MSG_Quality = 8005, MSG_InternalAngle = 8008 };

StringC Distance(double value) { return GUI::Value2String(value, GUI::ComboLineCtrlC::IC_Distance, true); }
StringC Angle(double value) { return GUI::Value2String(value, GUI::ComboLineCtrlC::IC_Angle, true); }

bool ToGrid(SDI::PositionC& position) {  // false: the user knows why
  try {
    CVT::ConverterC().ToLocalGrid(position);
    return true;
  } catch (const CVT::ErrorC& error) {
    error.Report();
    GUI::ShowHostMessage(CVT::ErrorC::ToMessageNumber(error.GetErrorCode()));
    return false;
  }
}

bool LocateFrom(const SDI::PositionC& mic1, MeasuredPointC& point) {
  double zenith = 0, horizontalDistance = 0;
  SDI::PositionC from, to;
  if (!CVT::TryToLocalGrid(mic1, from) || !CVT::TryToLocalGrid(point.position, to)) return false;
  const auto code =
      MAT::Inverse(point.azimuth, zenith, point.slopeDistance, horizontalDistance, point.heightDifference, from, to);
  return code == MAT::MAT_2DSolution || code == MAT::MAT_3DSolution;  // on MIC1 itself there is no direction
}

void LocateAll(CoronaModelDataC& data) {
  const auto& [mic1, mic2, mic3, met] = data.points;
  for (MeasuredPointC* point : {&data.points[MS_Mic2], &data.points[MS_Mic3], &data.points[MS_Met]})
    if (!LocateFrom(mic1.position, *point)) point->azimuth = point->slopeDistance = point->heightDifference = NAN;
  data.internalAngle = std::abs(MAT::AngleDifference(mic2.azimuth, mic3.azimuth));
}
}

CoronaModelC::CoronaModelC() : m_config(new ConfigModelC) {}
CoronaModelC::~CoronaModelC() = default;

void CoronaModelC::Reset() {
  m_data = {};
  m_points = {};
  m_status = m_reached = MS_Mic1;
}

void CoronaModelC::SetStatus(MeasStatusT status) {
  if (std::exchange(m_status, status) != status) Notify(m_status);
}
MeasStatusT CoronaModelC::FindNext(MeasStatusT reached) const {
  int next = MS_Mic1;
  while (next < reached && m_points[size_t(next)].Get().IsValid()) ++next;
  return MeasStatusT(next);
}
bool CoronaModelC::HasPoints() const {
  return std::any_of(m_points.begin(), m_points.begin() + m_reached,
                     [](const ODM::KeptPointC& point) { return point.Get().IsValid(); });
}

bool CoronaModelC::NextMeasStatus() {
  m_reached = std::max(m_reached, MeasStatusT(m_status + 1));
  const MeasStatusT next = FindNext(m_reached);
  if (next == MS_Count) return false;
  SetStatus(next);
  return true;
}
bool CoronaModelC::PrevMeasStatus() {
  if (m_status <= MS_Mic1) return false;
  m_reached = MeasStatusT(m_status - 1);
  SetStatus(m_reached);
  return true;
}
void CoronaModelC::MeasureMissing() {
  if (const MeasStatusT next = FindNext(m_reached); next < m_reached) SetStatus(next);
}

bool CoronaModelC::IsQualityAccepted(double quality) const {
  const double tolerance = m_config->Tolerance;
  if (quality < tolerance || m_status == MS_Met) return true;
  if (m_status != MS_Mic1)
    return GUI::Ask(MSG_Quality, Text(M_QRB_CQ_OUT_OF_TOLERANCE, Distance(tolerance), Distance(quality)));
  GUI::ShowMessage(BoxT::MT_Error, MSG_Quality, QRB_APP_ID, M_QRB_ACCURACY_OUT_OF_TOLERANCE, BoxT::MBR_Ok, -1,
                   Distance(quality), Distance(tolerance));
  return false;
}

VerdictT CoronaModelC::HandleMeasuredPoint(const SDI::PositionC& position) {
  CoronaModelDataC data = m_data;
  MeasuredPointC& point = data.points[m_status] = {.position = position};
  SDI::PositionC grid = position;
  if (!ToGrid(grid)) return VerdictT::Again;
  LocateAll(data);
  const bool hasMic1 = data.points[MS_Mic1].position.GetNumOfDimensions() > 0;  // else it was deleted
  if (m_status != MS_Mic1 && hasMic1 && !std::isfinite(point.azimuth)) {
    GUI::ShowHostMessage(MESSAGE_NoUsableCoordinates);
    return VerdictT::Again;
  }
  if (!position.GetQuality().GetCQ(3, point.quality)) {
    GUI::ShowMessage(BoxT::MT_Error, MSG_Quality, Text(M_QRB_NO_QUALITY));
    return VerdictT::Again;
  }
  if (!IsQualityAccepted(point.quality)) return VerdictT::Again;
  const double angle = data.internalAngle;
  const bool isTested = m_status == MS_Mic3 || (m_status < MS_Mic3 && m_reached > MS_Mic3);
  if (!isTested || !std::isfinite(angle)) return VerdictT::Accepted;
  if (angle >= MIN_ANGLE - ROUNDING && angle <= MAX_ANGLE + ROUNDING) return VerdictT::Accepted;
  if (GUI::Ask(MSG_InternalAngle, Text(M_QRB_INTERNAL_ANGLE_FAILED, Angle(MIN_ANGLE), Angle(MAX_ANGLE), Angle(angle))))
    return VerdictT::Accepted;
  return m_status == MS_Mic3 ? VerdictT::AgainFromMic2 : VerdictT::Again;
}

void CoronaModelC::TakeMeasuredPoint(const ODM::DbTechnicalPointRefC& point) {
  m_points[m_status] = point;
  ReadPoints();
}

void CoronaModelC::ReadPoints() {
  m_data = {};
  for (size_t i = 0; i < MS_Count; ++i) {
    const ODM::DbTechnicalPointRefC& stored = m_points[i].Find();
    if (!stored.IsValid()) continue;
    MeasuredPointC& point = m_data.points[i];
    point.position = stored->GetPosition();
    point.position.GetQuality().GetCQ(3, point.quality);
  }
  LocateAll(m_data);
}
}
