#include "brannlib/survey/instrument/TBLEx_Station.h"

#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "base/HostTexts.h"
#include "geometry/Mat.h"
#include "gui/Message.h"
#include "measure/Setup.h"

namespace TBLEx {
bool IsBacksight(const StringC& id) {
  return id != BACKSIGHT_None && id != BACKSIGHT_AzimuthFix && id != BACKSIGHT_Tabuloplan;
}

bool SetStationFromMeasurement(const StationT& station, const TPI::MeasDataC& data) {
  if (data.GetFaceKind() == TPI::MeasDataC::FK_Face2) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, HostText(HOST_FaceOneOnly));
    return false;
  }
  if (!station.Station.IsValid()) {
    GUI::ShowHostMessage(MESSAGE_NoSuchPoint);
    return false;
  }
  TBL::STP::StationSetupC setup;
  setup.station = station.Station;
  setup.instrumentHeight = station.InstrumentHeight;
  setup.backsightId = station.BacksightId;
  setup.sight = data;
  setup.azimuth = std::isnan(station.Azimuth) ? data.GetAzimuth() : station.Azimuth;

  TPI::InstrumentSetupC before;
  before.Get();
  ABL::TransactionManagerC guard(ABL::GetMeasJob());
  try {
    guard.Begin();
    if (setup.Apply()) {
      guard.Commit();
      return true;
    }
    guard.Abort();
    TBL::STP::StationSetupC::ShowLastError();
  } catch (const ODM::DbErrorC& error) {
    before.Activate();
    guard.HandleError(error);
  }
  return false;
}

bool TurnOrientation(double azimuth, double hz) {
  TPI::InstrumentSetupC setup;
  double v = 0;
  if (std::isnan(hz)) {
    if (!TPI::Sensor()->GetAngles(hz, v)) return false;
    TPI::SensorC::ConvertToFace(1, hz, v);
  }
  if (!std::isfinite(azimuth) || !setup.Get()) return false;
  double orientation = setup.GetHzOrientationCorr() + azimuth - hz;
  MAT::AdjustAngle(orientation);
  setup.SetHzOrientationCorr(orientation);
  return setup.Activate();
}
}
