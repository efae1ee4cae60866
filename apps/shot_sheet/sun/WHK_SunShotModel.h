#pragma once
#include "survey/WHK_BaseModel.h"

namespace WHK {
// Observations of the sun from the station in force, for the office to compare the orientation with. Each goes into the
// sun shot file at once; what is held here only counts them.
class SunShotModelC : public BaseModelC {
 public:
  static constexpr int SHOTS_PER_FACE = 4;
  explicit SunShotModelC(ConfigModelC&);

  // A series begins. The time is the right one at this moment: it corrects the clock for all its shots.
  void StartSeries(double localTime, double temperature);
  // False: nothing is written, and the user knows.
  bool StoreSunObservation(const TPI::MeasDataC&);

 private:
  void AddSeries(LabelBlockC&) const;
  bool m_bSetupBlockWritten = false;
  double m_dateTime = 0, m_clockError = 0, m_temperature = 0;  // days, degrees Celsius
};
}
