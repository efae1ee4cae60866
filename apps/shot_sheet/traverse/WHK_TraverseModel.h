#pragma once
#include "survey/WHK_BaseModel.h"

namespace WHK {
// The way from station to station. A setup is prepared on a copy; it comes into force as a whole, or not at all.
class TraverseModelC : public BaseModelC {
 public:
  explicit TraverseModelC(ConfigModelC&);

  // ---- The station that is being set up

  const SetupInfoC& GetSetupInfoTemp() const { return m_setup; }
  // Goes on from the last foresight, also after a restart: the tripods have stayed.
  void PrepareSetup();
  // False: station and backsight are one place.
  bool SetSetup(const CsvPointC& station, double instrumentHeight, const CsvPointC& backsight, double targetHeight);
  bool SetSetup(const CsvPointC& station, double instrumentHeight, const StringC& backsight, double azimuth);
  // Files, instrument, then the survey. False: all is as before, and the user knows why.
  bool CompleteSetup();

  // ---- The next station

  void SetForesight(const StringC& name, double targetHeight);
  const CsvPointC& GetForesight() const { return m_foresight; }
  double GetForesightHeight() const { return m_foresightHeight; }
  bool CompleteForesight(const StringC& info);  // the same way

  // From station to point. False: without a place, or the same one.
  static bool ComputeBearing(const CsvPointC& station, const CsvPointC& point, double& azimuth, double& distance);

 private:
  void Start(const CsvPointC& station, double instrumentHeight);
  bool ActivateStation(double turn);
  CsvPointC ComputeBacksight(const TPI::MeasDataC& mean) const;
  double GetTargetHeight() const;  // that of the shots: it may have been corrected since it was typed
  bool StoreCfgSetData() const;
  bool LoadCfgSetData();
  SetupInfoC m_setup;
  CsvPointC m_foresight;
  double m_foresightHeight = GMP::NaN();
};

// From mark to mark, with the curvature of the earth and refraction. In either face.
double GetHeightDifference(const TPI::MeasDataC&, double instrumentHeight);
}
