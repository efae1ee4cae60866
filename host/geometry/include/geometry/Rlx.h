#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "geometry/Line.h"

namespace RLX {
enum UnitT {
  RU_None = 0,
  RU_Millimetre = 1,
  RU_TenthMillimetre = 2,
  RU_HundredthMillimetre = 3,
  RU_MilliFoot = 4,
  RU_TenThousandthFoot = 5,
  RU_Gon = 6,
  RU_Degree = 7,
  RU_Sexagesimal = 8,
  RU_Mil = 9
};

struct WordC {
  int index = 0;
  char info[4] = {'.', '.', '.', '.'};
  bool negative = false;
  StringC data;
  static std::optional<WordC> Parse(const StringC&);  // nothing: no word
  StringC GetText() const;                            // without leading zeros; empty when there is nothing else
  std::optional<double> GetNumber() const;            // signed whole number; nothing when a character is no digit
  // metres; 0: the word's own digit. Nothing for a digit that is no length
  std::optional<double> GetLength(char unit = 0) const;
  std::optional<double> GetAngle() const;  // radians
};

class LineC {
 public:
  static std::optional<LineC> Parse(const StringC&);
  const std::vector<WordC>& GetWords() const;
  // the first with that index; firstInfo tells 831 (second height) from 83
  const WordC* Find(int index, char firstInfo = 0) const;
  // digit of the first word among 81, 82, 83, 35, 36: counts for the whole line of a road file. 0: none
  char GetUnit() const;

 private:
  std::vector<WordC> m_words;
};

// Puts a line together, word for word.
class LineWriterC {
 public:
  explicit LineWriterC(bool wide = false);
  LineWriterC& AddWord(int index, const StringC& value, const char* info = "....", bool positive = true);
  LineWriterC& AddValue(int index, double value, UnitT, int inputMode = 0, int indexInfo = 0);
  // flags of the measurement: 0x400 index corrected, 0x800 read by the instrument
  LineWriterC& AddAngle(int index, double rad, UnitT, unsigned flags);
  bool IsGood() const;  // false: something did not fit or was no number. Nothing is cut
  StringC TakeLine();   // without line end; the writer is empty and good again

 private:
  LineWriterC& Add(int index, const std::string& info, bool positive, const StringC& data);
  LineWriterC& AddCount(int index, std::string info, double count);  // rounded, with its sign
  bool m_wide, m_good = true;
  StringC m_line;
};

// displayUnit as GUI::ConfigC numbers them: 0, 5 and 21 metric, others feet; up to 3, 4, more decimals
UnitT LengthUnit(int displayUnit, int decimals);
bool SameName(const StringC&, const StringC&);  // leading zeros don't count: 0012 comes back as 12
// for input lines: no blank, quotation mark or control character, not too long
bool FitsName(const StringC&, bool wide = false);

// Failures have the number of their message.
enum ReadResultT {
  RR_Ok = 0,
  RR_NoEnd = 1,
  RR_BadElement = 8131,
  RR_NoFile = 8133,
  RR_OtherKind = 8134,
  RR_BadLine = 8135
};

struct RoadLineC {
  StringC name;
  double startChainage = 0;
  GMP::Polyline2DC line;
};

ReadResultT ReadAlignment(const std::filesystem::path&, RoadLineC&, int* badLine = nullptr);
// x = chainage - startChainage, y = height
ReadResultT ReadProfile(const std::filesystem::path&, double startChainage, RoadLineC&, int* badLine = nullptr);

// NaN: not there
struct MeasurementS {
  StringC point;
  double hz = GMP::NaN(), v = hz, slope = hz, easting = hz, northing = hz, height = hz, reflectorHeight = hz, ppm = hz;
  int constantMm = 0;
  unsigned flags = 0, number = 0;
};

// counted: the number stands in word 11. foot: the user's, a peer reads what the screen shows
struct StreamFormatS {
  std::vector<int> words;
  bool wide = false;
  UnitT length = RU_TenthMillimetre, angle = RU_Gon;
  bool counted = false;
  double foot = 0.3048006096015289;
};

// false: a value is missing or does not fit
bool FormatMeasurement(const MeasurementS&, const StreamFormatS&, StringC& line);
bool ParseMeasurement(const LineC&, MeasurementS&);

struct PointS {
  StringC id, backsight;
  double easting = GMP::NaN(), northing = easting, height = easting, gradeHeight = easting;
};

// words 11, 71, 81, 82, 83, 831; false without id or one of the coordinates
bool ParsePoint(const LineC&, PointS&);

struct StationBlockS {
  StringC station;
  double instrumentHeight = 0, elevation = 0;

  struct TargetS {
    StringC name;
    double reflectorHeight = 0, height = 0;
  };

  std::vector<TargetS> targets;
  std::vector<MeasurementS> measurements;
  int badLines = 0;  // of the target list
};

struct BlockHeadS {
  double date = 0, temperature = 0, pressure = 0, humidity = 0;
};

// empty when a name does not fit
std::vector<StringC> FormatStationBlock(const BlockHeadS&, const StationBlockS&);
// all blocks in file order, each with its measurements. A target list without its end is left out; RR_NoEnd: it was the
// only one. A bad line costs itself alone
std::vector<StationBlockS> ReadSetFile(const std::filesystem::path&, ReadResultT&);
}
