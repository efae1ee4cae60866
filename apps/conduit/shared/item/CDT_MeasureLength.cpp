#include "CDT_Help.h"
#include "CDT_Messages.h"
#include "base/Rsc.h"
#include "item/CDT_Item.h"
#include "measure/Business.h"

namespace CDT {
struct MeasureLengthControllerC::MeterS {
  ABL::RangeletHelperC laser;
};

bool MeasureLengthControllerC::IsPossible() { return ABL::RangeletHelperC().IsPresent(); }
MeasureLengthControllerC::MeasureLengthControllerC() : m(std::make_unique<MeterS>()) {
  auto* page = AddDialog(1, std::make_unique<ABL::RangeletCameraDlgC>(1), true);
  SetHelp(*page, HELP_MeasureLength);
  page->SetTitle(Text(T_CDT_MEASURE_LENGTH));
  SetFunctionKey(GUI::FK2, HostText(HOST_Distance), this);
  m_onData.Attach(m->laser.GetSubject());
}
MeasureLengthControllerC::~MeasureLengthControllerC() { m->laser.Enable(false); }
double MeasureLengthControllerC::GetLength() const { return m_length; }

void MeasureLengthControllerC::OnControllerActivated() {
  m->laser.Init();
  m->laser.Enable(true);
  ControllerC::OnControllerActivated();
}
void MeasureLengthControllerC::OnF2Pressed() {
  if (!m->laser.PerformMeasurement()) Warn(8527, M_CDT_LASER_NOT_READY);
}

// A pipe is measured with the back of the controller against its end.
void MeasureLengthControllerC::OnData(int error, int) {
  double front = 0, back = 0, frontPole = 0, backPole = 0;
  if (error || !m->laser.IsMeasurementValid() || !m->laser.GetRangeletEDMOffsets(front, back, frontPole, backPole)) {
    Warn(8528, M_CDT_LASER_FAILED);
    return;
  }
  m_length = m->laser.GetSlopeDistance() + back;
  RSC::Announce(6, "MEAS_DIST_END", Text(L_CDT_LENGTH_MEASURED));
  Close(GUI::EC_KEY_CONT);
}
}
