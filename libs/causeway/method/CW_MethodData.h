#pragma once
#include "causeway/method/CW_SetoutMethod.h"

namespace CW {
struct SetoutMethodI::DataS {
  std::unique_ptr<InfoPageConfigC> infoPage;
  std::unique_ptr<MenuConfigC> extras;
  OBS::ObserverC roadObserver;
  bool isCorridorTold = false, isCutTold = false, isShiftTold = false, ignoresMessages = false;
  bool extendsPlan = false, extendsHeights = false;  // what the user accepted
  GSV::GeospatialViewTypeT view{};
  ListT<RCL::Polyline3DInfoI> infos, secondInfos;
  struct BackupS {
    std::array<bool, 3> switches;
    std::array<RCL::DoubleC, 3> lengths;
    bool usesManualHeight;
  };
  std::optional<BackupS> backup;
};
}
