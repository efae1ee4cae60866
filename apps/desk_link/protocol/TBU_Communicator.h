#pragma once
#include "protocol/TBU_DriverGps.h"
#include "protocol/TBU_DriverTas.h"
#include "protocol/TBU_DriverTps.h"

namespace TBU {
// The three links. Those of the instruments are open only while Tabuloplan is registered.
class CommunicatorC {
 public:
  explicit CommunicatorC(DeskLinkModelC&);
  DriverTasC& GetDriverTas() { return m_tas; }
  DriverTpsC& GetDriverTps() { return m_tps; }
  DriverGpsC& GetDriverGps() { return m_gps; }
  void SendCurrentBatteryStatus();

 private:
  void OnProject(int event, int);
  DriverTpsC m_tps;
  DriverGpsC m_gps;
  DriverTasC m_tas;
  OBS::ObserverC m_onProject{this, &CommunicatorC::OnProject};
};

// The screen of this device takes turns with that of Tabuloplan, which runs on it too.
void RestoreHostWindow(DeskLinkModelC&);
void MinimizeHostWindow();
void ActivateDeskLinkApp(DeskLinkModelC&);  // Tabuloplan to the front, or a message that it doesn't run
bool MayLeaveSurvey(DeskLinkModelC&);       // False: Tabuloplan still measures and comes to the front, the user knows
// Tells the user of a survey that the link is lost or back, or leads to the project of another job. Brings the map to
// the front when Tabuloplan shows a point there, or wants one.
void ShowLinkNotice(DeskLinkModelC&, GUI::TabbedDialogC& survey, int event);
}
