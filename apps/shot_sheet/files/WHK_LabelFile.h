#pragma once
#include "base/StringC.h"
#include "files/WHK_Units.h"

namespace WHK {
// The numbers before the equals signs in measures and sun shot files. The office's programs know them.
enum LabelT {
  LB_Info = 1,
  LB_Station = 2,
  LB_InstrumentHeight = 3,
  LB_PointId = 5,
  LB_ReflectorHeight = 6,
  LB_HzFace1 = 7,
  LB_VFace1 = 8,
  LB_SlopeDistance = 9,
  LB_HzFace2 = 17,
  LB_VFace2 = 18,
  LB_StationEasting = 37,
  LB_StationNorthing = 38,
  LB_JobDate = 50,
  LB_Date = 51,
  LB_Time = 52,
  LB_Surveyor = 53,
  LB_JobName = 54,
  LB_Instrument = 55,
  LB_Reference = 62,
  LB_AngleUnit = 80,
  LB_DistanceUnit = 81,
  LB_SeriesTitle = 82,
  LB_SeriesTime = 83,
  LB_Temperature = 84
};

// Records, one a line: "9=12.346". A block goes into its file at once, or not at all.
class LabelBlockC {
 public:
  explicit LabelBlockC(const FileUnitsS& units) : m_units(units) {}

  void AddText(LabelT, const StringC&);
  void AddInt(LabelT, int);
  void AddDistance(LabelT, double metres);  // NaN: what stands in these files for "not measured"
  void AddAngle(LabelT, double rad);

  // ---- Days, as the clock counts them

  void AddJobDate(double day);       // 031507
  void AddDate(double day);          // 3-15-2007
  void AddTime(LabelT, double day);  // 08:05:09

  void AddUnits();
  bool HasUnitsOf(const StringC& fileName) const;  // false also for a file that names none

  const std::string& GetLines() const { return m_lines; }
  bool AppendTo(const StringC& fileName) const;  // in the data folder; false: the file is as before

 private:
  void Add(LabelT, const std::string& value);
  FileUnitsS m_units;
  std::string m_lines;
};
}
