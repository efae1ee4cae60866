#pragma once
#include "KNM_Config.h"
#include "app/Registry.h"
#include "geometry/Types.h"
#include "job/KeptPoint.h"
#include "measure/SurveyModel.h"

namespace KNM {
enum RunningModeT { RM_Standalone = 0, RM_External = 1 };

// Other apps hand values over by name before they activate the setup: "dDefInstHgt", "eRunningMode",
// "strPointCodeName".
class FastSetupModelC : public GUI::ModelC, public ABL::DataExchangeC {
 public:
  FastSetupModelC();
  TBL::SurveyModelC& GetSurveyModel() const { return *m_survey; }
  ConfigModelC& GetConfigModel() const { return *m_config; }
  void ReadDataExchange();
  bool ReadSetup();  // true: another one; what the user has not changed since is taken from it

  StringC m_strStationId, m_strOrientationId;
  double m_dAzimuth = 0;                  // as entered; counts when it is forced
  bool m_bAzimuthForced = false;          // else it is that of the job, or the direction stays as it reads
  std::optional<float> m_fInstrumentHgt;  // once the user has seen it
  double m_dDefInstHgt = GMP::NaN();
  int m_eRunningMode = RM_Standalone;
  ODM::KeptPointC m_station;   // that has the entered id
  StringC m_strPointCodeName;  // caption of the code line, from the other app

 private:
  TPI::InstrumentSetupC m_setup;
  StringC m_stationId;  // of it
  Ptr<TBL::SurveyModelC> m_survey;
  Ptr<ConfigModelC> m_config;
};
}
