#pragma once
#include "map/AppData.h"
#include "map/MapCtrl.h"
#include "results/ATH_AppModel.h"

namespace ATH {
// The foul line, circle or uprights of an event, and how the mark was measured.
class GsvCtrlC : public GSV::GeospatialViewCtrlC {
 public:
  explicit GsvCtrlC(AppModelC*);

 private:
  void OnModelStateChanged(int, int state);
  void DrawSetup();
  void DrawMark(const AppModelC::MarkData&, const char* colour, const StringC& label);
  void RemoveDrawnItems();
  void AddLine(const GMPEx::Point& from, const GMPEx::Point& to, const char* colour, const StringC& label = {});

  Ptr<AppModelC> m_model;
  GSV::AppDataManagerI* m_pAppDataManager;
  std::vector<int> m_drawn;
  OBS::ObserverC m_onState{this, &GsvCtrlC::OnModelStateChanged};
};
}
