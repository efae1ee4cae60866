#include "KNM_GpsStakeout.h"

namespace KNM::GPS {
namespace {
constexpr int RECORD_VERSION = 1;
}

ODM::DbApplicationRefC GpsStakeoutControllerC::MakeApplication() {
  return CreateApplication(L"SwiftMark", ODM::DbApplicationC::AK_GPS, ODM::DbApplicationC::AT_SwiftMark,
                           RECORD_VERSION);
}

// It leads to the point; whoever has measured there needs it no more.
void GpsStakeoutControllerC::HandleBeepNearPoint() {
  GetMeasState() == GBL::SS_Measured ? BeepNearPoint(false, 0) : GpsStakeoutBaseC::HandleBeepNearPoint();
}

void GpsStakeoutControllerC::SetMeasFunctionKeys(GBL::SurveyStateT state) {
  GpsStakeoutBaseC::SetMeasFunctionKeys(state);
  if (state == GBL::SS_Measured) {
    SetFunctionKey(GUI::FK1, Text(K_KNM_STORE), this);
    HandleBeepNearPoint();
  }
  OfferSettings(state != GBL::SS_Measuring);
  SetNeighbourKeys(state == GBL::SS_Ready);
  GetKeyHandler()->SetKey(GUI::SHFK3, nullptr);
  for (const int key : {GUI::SHFK3, GUI::SHFK5}) RemoveFunctionKey(key);  // the ids follow the settings
  RefreshFunctionKeys();
}
}
