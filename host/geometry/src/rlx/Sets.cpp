// Measurements, points, and the blocks in which a station lists its targets.
#include "base/Zeta.h"
#include "rlx/Units.h"

namespace RLX {
namespace {
constexpr int SET_WORD = 41, SET_END = 11111111;
enum RecordT { Head = 10, Station = 20, Target = 30 };
constexpr double TENTHS = 1e4;  // of a millimetre in a metre

// whole ppm with sign and four digits, the rest cut off; prism constant in millimetres with sign and three
bool AddPpm(LineWriterC& writer, const MeasurementS& m, bool counted) {
  const double ppm = std::floor(std::abs(m.ppm));
  // Written as a negated comparison so that a NaN fails too; larger values would not fit their
  // four digits.
  if (!(ppm <= 9999) || std::abs(m.constantMm) > 999) return false;
  // The sign of the ppm goes to the sign of the word, that of the constant into the data: -12.7
  // ppm and -34 mm give a minus and 0012-034. A value such as -0.4 is cut to 0 and gets a plus.
  writer.AddWord(51, StringC::Formatted(L"%04d%+04d", int(ppm), m.constantMm), counted ? "...." : "..1.",
                 m.ppm >= 0 || ppm == 0);
  return true;
}
bool ReadPpm(const WordC& word, MeasurementS& m) {
  constexpr int digits = 8, ppmDigits = 4;
  // Counts from the right, because wide words have eight more zeros in front. GetNumber can't be
  // used here, as the sign inside the data isn't a digit.
  const int first = word.data.GetLength() - digits;
  long ppm, constant;
  if (first < 0 || !word.data.Mid(first, ppmDigits).ToLong(ppm) || !word.data.Mid(first + ppmDigits).ToLong(constant))
    return false;
  m.ppm = double(word.negative ? -ppm : ppm);
  m.constantMm = int(constant);
  return true;
}

// Ties a word index to the field it fills, so that writing and reading go by the same table.
struct LengthWordT {
  int index, inputMode;
  double MeasurementS::*value;
};
constexpr LengthWordT LENGTHS[] = {{31, 1, &MeasurementS::slope},
                                   {81, 2, &MeasurementS::easting},
                                   {82, 2, &MeasurementS::northing},
                                   {83, 2, &MeasurementS::height},
                                   {87, 2, &MeasurementS::reflectorHeight}};
}

bool FormatMeasurement(const MeasurementS& m, const StreamFormatS& format, StringC& line) {
  LineWriterC writer(format.wide);
  const bool isFeet = format.length == RU_MilliFoot || format.length == RU_TenThousandthFoot;
  // With a foot of 0.3048 m, a length of 0.3048 m is stretched to US_FOOT metres, and the writer's
  // 1000 / US_FOOT turns that into 1000 thousandths.
  const double stretch = isFeet ? US_FOOT / format.foot : 1;  // the writer counts in US survey feet
  bool good = !format.words.empty();
  for (int index : format.words) {
    const auto* length =
        std::find_if(std::begin(LENGTHS), std::end(LENGTHS), [&](const LengthWordT& l) { return l.index == index; });
    if (length != std::end(LENGTHS))
      writer.AddValue(index, m.*length->value * stretch, format.length,
                      format.counted && index < 87 ? 1 : length->inputMode);  // a stream has no typed coordinates
    else if (index == 11)
      writer.AddWord(index, m.point, format.counted ? StrFormatA("%04u", m.number % 10000).c_str() : "....");
    else if (index == 21)
      writer.AddAngle(index, m.hz, format.angle, m.flags);
    else if (index == 22)
      writer.AddAngle(index, m.v, format.angle, m.flags);
    else
      good = good && index == 51 && AddPpm(writer, m, format.counted);
  }
  good = good && writer.IsGood();
  line = good ? writer.TakeLine() : StringC();
  return good;
}

// Only the point is required; other words that are missing leave their defaults. A word that is
// present but can't be read fails the line, and out then stays at its defaults.
bool ParseMeasurement(const LineC& line, MeasurementS& out) {
  out = MeasurementS();
  MeasurementS m;
  const WordC* point = line.Find(11);
  // GetText drops leading zeros, so a name made up of zeros counts as empty.
  if (!point || point->GetText().IsEmpty()) return false;
  m.point = point->GetText();
  // Four digits are the running number of a counted line. With dots in their place the number
  // keeps its default.
  if (std::all_of(point->info, point->info + 4, [](char c) { return c >= '0' && c <= '9'; }))
    m.number = unsigned(std::stoi(std::string(point->info, 4)));
  for (const auto& [index, inputMode, value] : LENGTHS)
    if (const WordC* word = line.Find(index)) {
      const auto length = word->GetLength();
      if (!length) return false;
      m.*value = *length;
    }
  for (const auto& [index, value] : {std::pair(21, &MeasurementS::hz), std::pair(22, &MeasurementS::v)})
    if (const WordC* word = line.Find(index)) {
      const auto angle = word->GetAngle();
      if (!angle) return false;
      m.*value = *angle;
      // Reads back the two codes that AddAngle writes. If both angles are there, the flags of word
      // 22 replace those of word 21.
      m.flags = (word->info[1] == '3' ? 0x400 : 0) | (word->info[2] == '2' ? 0x800 : 0);
    }
  if (const WordC* word = line.Find(51); word && !ReadPpm(*word, m)) return false;
  out = m;
  return true;
}

bool ParsePoint(const LineC& line, PointS& out) {
  out = PointS();
  PointS p;
  constexpr char second = '1';  // 831: the height of the grade
  for (const WordC& word : line.GetWords()) {
    double* value = nullptr;
    switch (word.index) {
      case 11:
        p.id = word.GetText();
        break;
      case 71:
        p.backsight = word.GetText();
        break;
      case 81:
        value = &p.easting;
        break;
      case 82:
        value = &p.northing;
        break;
      case 83:
        value = word.info[0] == second ? &p.gradeHeight : &p.height;
        break;
    }
    // A value that can't be read becomes NaN, and the sum below is NaN as soon as one of its three
    // terms is. The grade height isn't part of that test and may be NaN in an accepted point.
    if (value) *value = word.GetLength().value_or(GMP::NaN());
  }
  if (p.id.IsEmpty() || std::isnan(p.easting + p.northing + p.height)) return false;
  out = p;
  return true;
}

// Writes the head, the station, one line for each target and the end mark, each beginning with
// word 41 that tells its kind. One line that can't be written makes the whole block come back
// empty.
std::vector<StringC> FormatStationBlock(const BlockHeadS& head, const StationBlockS& block) {
  std::vector<StringC> lines;
  bool good = true;
  LineWriterC writer;
  const auto take = [&] {
    // Has to be asked before TakeLine, which sets the writer back to good for the next line.
    good = good && writer.IsGood();
    lines.push_back(writer.TakeLine());
  };
  const auto begin = [&](RecordT record, const StringC& text) {
    good = good && FitsName(text);
    return &writer.AddWord(SET_WORD, StringC(std::to_wstring(int(record)))).AddWord(42, text);
  };
  int year = 0, month = 0, day = 0, hour, minute;
  double second;
  ZETA::MjdToCalendar(head.date, year, month, day, hour, minute, second);
  // Day, month and year fill the eight digits: 5 March 2024 becomes 05032024.
  begin(Head, StringC::Formatted(L"%02d%02d%04d", day, month, year))
      ->AddWord(43, StringC::Formatted(L"%02.0f00%04.0f", std::abs(head.temperature), head.pressure), "....",
                head.temperature >= 0)
      .AddWord(44, StringC::Formatted(L"%04.0f", head.humidity));
  take();
  begin(Station, block.station)
      ->AddValue(43, block.instrumentHeight * TENTHS, RU_None)
      .AddValue(44, block.elevation * TENTHS, RU_None);
  take();
  for (const auto& target : block.targets) {
    begin(Target, target.name)
        ->AddValue(43, target.reflectorHeight * TENTHS, RU_None)
        .AddValue(44, std::isnan(target.height) ? 0 : target.height * TENTHS, RU_None);
    take();
  }
  writer.AddWord(SET_WORD, StringC(std::to_wstring(SET_END)));
  take();
  return good ? lines : std::vector<StringC>();
}

// A small state machine: a station line opens a block, target lines fill it, and the end mark
// closes its list. Measurements after that belong to the last block; those before the first block
// are passed over.
std::vector<StationBlockS> ReadSetFile(const std::filesystem::path& path, ReadResultT& result) {
  const auto lines = ReadLines(path);
  result = lines ? RR_OtherKind : RR_NoFile;
  if (!lines) return {};
  std::vector<StationBlockS> blocks;
  bool inTargets = false;
  const auto begin = [&](const StringC& station) {
    blocks.push_back({station, GMP::NaN(), GMP::NaN(), {}, {}});
    inTargets = true;
  };
  // A block whose end mark never came is taken out again. The RR_NoEnd set here survives only if
  // no finished block is left at the end, since RR_Ok replaces it otherwise.
  const auto dropUnfinished = [&] {
    if (!std::exchange(inTargets, false)) return;
    blocks.pop_back();
    result = RR_NoEnd;
  };
  for (const StringC& text : *lines) {
    const auto line = LineC::Parse(text);
    const WordC* set = line ? line->Find(SET_WORD) : nullptr;
    if (!set) {  // a measurement; what can't be read is passed over
      MeasurementS m;
      if (inTargets)
        blocks.back().badLines += !text.IsEmpty();
      else if (!blocks.empty() && line && ParseMeasurement(*line, m))
        blocks.back().measurements.push_back(m);
      continue;
    }
    // A number that can't be read counts as 0, which is no known record. Clamping comes before the
    // cast, because a wide word can hold more than an int.
    const int record = int(std::clamp(set->GetNumber().value_or(0), 0.0, double(SET_END)));
    const WordC *name = line->Find(42), *first = line->Find(43), *second = line->Find(44);
    const auto metres = [](const WordC* word) {
      return word ? word->GetNumber().value_or(GMP::NaN()) / TENTHS : GMP::NaN();
    };
    const double reading = metres(first), height = metres(second);
    // The sum is NaN if either value is missing or unreadable, so one test covers both.
    const bool isGood = name && !std::isnan(reading + height);
    if (record >= SET_END) {
      inTargets = false;
    } else if (record == Head) {
      dropUnfinished();
    } else if (record == Station) {
      dropUnfinished();
      begin(name ? name->GetText() : StringC());
      blocks.back().instrumentHeight = reading;
      blocks.back().elevation = height;
      // A faulty station line still opens its block, so that its targets aren't added to another
      // one; the block starts with one bad line.
      blocks.back().badLines = !isGood;
    } else if (inTargets || record == Target) {
      if (!inTargets) begin({});  // the line of its station is lost: these targets belong to no other
      if (record == Target && isGood)
        blocks.back().targets.push_back({name->GetText(), reading, height});
      else
        ++blocks.back().badLines;
    }
  }
  dropUnfinished();
  if (!blocks.empty()) result = RR_Ok;
  return blocks;
}
}
