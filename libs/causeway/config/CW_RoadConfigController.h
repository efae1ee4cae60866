#pragma once
#include "app/AppConfig.h"
#include "base/Std.h"
#include "causeway/config/CW_ConfigModels.h"

namespace CW {
// The settings screen of roads, over the active RoadConfigModelC. F1 takes and stores all pages, and the model tells
// (EventT, new value) for each kind of change, EV_SettingsClosed last. Going back changes nothing.
class RoadConfigControllerC : public ABL::AppConfigControllerC {
 public:
  enum OptionT { OPT_None = 0, OPT_Chords = 1 };  // chainages along chords can be chosen
  explicit RoadConfigControllerC(unsigned options = OPT_None);
  void OnF1Pressed() override;

 protected:
  bool LoadConfigData() override;  // the model has done it
  void ReadModel(unsigned key, CPI::ArchiveC*) override;
  void OnUserEvent(int event, int ctrlId) override;

 private:
  std::set<int> m_changes;
};
}
