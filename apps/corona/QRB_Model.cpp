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
  SDI::PositionC from = mic1, to = point.position;
  if (!ToGrid(from) || !ToGrid(to)) return false;
  const auto code =
      MAT::Inverse(point.azimuth, zenith, point.slopeDistance, horizontalDistance, point.heightDifference, from, to);
  if (code == MAT::MAT_2DSolution || code == MAT::MAT_3DSolution) return true;
  GUI::ShowHostMessage(MESSAGE_NoUsableCoordinates);  // on MIC1 itself there is no direction
  return false;
}
}

CoronaModelC::CoronaModelC() : m_config(new ConfigModelC) {}
CoronaModelC::~CoronaModelC() = default;

void CoronaModelC::Reset() {
  m_data = {};
  m_status = MS_Mic1;
}

bool CoronaModelC::NextMeasStatus() {
  if (m_status >= MS_Met) return false;
  m_status = MeasStatusT(m_status + 1);
  Notify(m_status);
  return true;
}
bool CoronaModelC::PrevMeasStatus() {
  if (m_status <= MS_Mic1) return false;
  m_status = MeasStatusT(m_status - 1);
  Notify(m_status);
  return true;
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
  m_candidate = m_data;
  MeasuredPointC& point = m_candidate.points[m_status] = {.position = position};
  SDI::PositionC mic1 = position;
  if (m_status == MS_Mic1 ? !ToGrid(mic1) : !LocateFrom(m_data.points[MS_Mic1].position, point)) return VerdictT::Again;
  if (!position.GetQuality().GetCQ(3, point.quality)) {
    GUI::ShowMessage(BoxT::MT_Error, MSG_Quality, Text(M_QRB_NO_QUALITY));
    return VerdictT::Again;
  }
  if (!IsQualityAccepted(point.quality)) return VerdictT::Again;
  if (m_status != MS_Mic3) return VerdictT::Accepted;

  const double angle = std::abs(MAT::AngleDifference(m_candidate.points[MS_Mic2].azimuth, point.azimuth));
  m_candidate.internalAngle = angle;
  if (angle >= MIN_ANGLE - ROUNDING && angle <= MAX_ANGLE + ROUNDING) return VerdictT::Accepted;
  return GUI::Ask(MSG_InternalAngle,
                  Text(M_QRB_INTERNAL_ANGLE_FAILED, Angle(MIN_ANGLE), Angle(MAX_ANGLE), Angle(angle)))
             ? VerdictT::Accepted
             : VerdictT::AgainFromMic2;
}

void CoronaModelC::TakeMeasuredPoint() { m_data = m_candidate; }
}
