#include "targets/FAR_ReadTargets.h"

#include <fstream>

#include "brannlib/files/IO_TextRecord.h"
#include "geometry/Rlx.h"

namespace FAR {
namespace {
constexpr double GON = ZETA::PI / 200, HIGHEST_POLE = 100;
constexpr int LONGEST_NAME = 32;

TargetT MakeTarget(const StringC& name, const TPI::MeasConfigC& config) {
  auto target = std::make_shared<Position>();
  target->aim.Id = name;
  target->aim.Config = config;
  return target;
}
void SetReflectorHeight(TPI::MeasConfigC& config, double metres) {
  config.SetReflectorHeight(std::abs(metres) <= HIGHEST_POLE ? float(metres) : 0);
}

// Words between blanks; what stands in quotation marks is one.
std::vector<std::string> Split(const std::string& line) {
  std::vector<std::string> words;
  for (size_t at = 0; (at = line.find_first_not_of(" \t\r", at)) != std::string::npos;) {
    const bool isQuoted = line[at] == '"';
    const size_t begin = at + isQuoted,
                 end = std::min(line.find_first_of(isQuoted ? "\"" : " \t\r", begin), line.size());
    words.push_back(line.substr(begin, end - begin));
    at = std::min(end + isQuoted, line.size());
  }
  return words;
}

// Each day at a station adds its block to the files: the newest one counts.
FileTargetsS ReadMeo(const StringC& path, const StringC& station, const TPI::MeasConfigC& standard) {
  enum FieldT {
    F_Station,
    F_Name,
    F_Hz,
    F_V,
    F_ReflectorHeight = 7,
    F_Reflector,
    F_Easting,
    F_Northing,
    F_Height,
    F_End
  };
  FileTargetsS result;
  TPI::MeasConfigC config;
  std::ifstream file(path.ToPath(), std::ios::binary);
  bool isInBlock = false;
  for (std::string line; std::getline(file, line);) {
    if (line.starts_with("\xEF\xBB\xBF")) line.erase(0, 3);
    const std::vector<std::string> words = Split(line);
    if (words.size() > 2 && words[0] == "STATION" && words[1] == ":") {
      isInBlock = StringC::FromUtf8(words[2]) == station;
      if (isInBlock) {
        result = {};
        config = standard;
      }
      continue;
    }
    isInBlock = isInBlock && !words.empty() && StringC::FromUtf8(words[F_Station]) == station;
    if (!isInBlock) continue;
    std::array<double, F_End> numbers;
    numbers.fill(NAN);
    for (size_t i = F_Hz; i < std::min<size_t>(words.size(), F_End); ++i)
      if (i != F_Reflector && !IO::ToNumber(words[i], numbers[i])) numbers[i] = NAN;
    if (std::isnan(numbers[F_Hz] + numbers[F_V] + numbers[F_ReflectorHeight]) ||
        StringC::FromUtf8(words[F_Name]).GetLength() > LONGEST_NAME) {
      ++result.badLines;
      continue;
    }
    if (words.size() > F_Reflector) config.SetReflector(StringC::FromUtf8(words[F_Reflector]));  // else the one before
    SetReflectorHeight(config, numbers[F_ReflectorHeight]);
    const TargetT target = MakeTarget(StringC::FromUtf8(words[F_Name]), config);
    target->aim.Hz = numbers[F_Hz] * GON;
    target->aim.V = numbers[F_V] * GON;
    if (!std::isnan(numbers[F_Easting] + numbers[F_Northing] + numbers[F_Height]))
      target->PositPoint = SDI::PositionC::InGrid(numbers[F_Northing], numbers[F_Easting], numbers[F_Height]);
    result.targets.push_back(target);
  }
  return result;
}

FileTargetsS ReadText(const StringC& path, const TPI::MeasConfigC& config) {
  FileTargetsS result;
  std::vector<int> rejected;
  IO::TextFormatS format;
  format.separators = L"\t;, ";
  format.joinRuns = true;
  format.minFields = 4;
  const auto take = [&](const IO::TextRecordC& record, int) {
    const StringC name = record.GetText(0);
    const bool isName = !name.IsEmpty() && name.GetLength() <= LONGEST_NAME &&
                        std::all_of(name.str().begin(), name.str().end(), [](wchar_t c) {
                          return (c >= L'0' && c <= L'9') || (c >= L'A' && c <= L'Z') || (c >= L'a' && c <= L'z');
                        });
    std::array<double, 3> place;
    for (int i = 0; i < 3; ++i)
      if (!isName || record.GetNumber(i + 1, place[size_t(i)]) != IO::TextRecordC::FT_Ok) return false;
    result.targets.push_back(MakeTarget(name, config));
    result.targets.back()->PositPoint = SDI::PositionC::InGrid(place[1], place[0], place[2]);
    return true;
  };
  IO::ReadRecords(path, format, take, nullptr, &rejected);
  result.badLines = int(rejected.size());
  return result;
}

FileTargetsS ReadRlx(const StringC& path, const StringC& station, TPI::MeasConfigC config) {
  RLX::ReadResultT unused;
  const std::vector<RLX::StationBlockS> blocks = RLX::ReadSetFile(path.ToPath(), unused);
  const RLX::StationBlockS* block = nullptr;
  for (const RLX::StationBlockS& b : blocks)  // one that was begun and left has no measurements
    if (RLX::SameName(b.station, station) && (!block || !b.measurements.empty() || block->measurements.empty()))
      block = &b;
  FileTargetsS result;
  if (!block) return result;
  result.badLines = block->badLines;
  for (const auto& known : block->targets) {
    SetReflectorHeight(config, known.reflectorHeight);
    const TargetT target = MakeTarget(known.name, config);
    result.targets.push_back(target);
    const auto isOfTarget = [&](const RLX::MeasurementS& m) { return RLX::SameName(m.point, known.name); };
    const auto sight = std::ranges::find_if(block->measurements, isOfTarget);
    if (sight == block->measurements.end() || std::isnan(sight->hz + sight->v)) {
      result.badLines += !block->measurements.empty();  // a set has a line for each target
      continue;
    }
    for (const TPI::ReflectorC& reflector : config.GetReflectors()) {
      if (std::lround(reflector.GetConstant() * 1000) != sight->constantMm) continue;
      config.SetReflector(reflector.GetName());
      break;
    }
    // Corrected in a later set, it counts for all.
    const double pole =
        std::find_if(block->measurements.rbegin(), block->measurements.rend(), isOfTarget)->reflectorHeight;
    SetReflectorHeight(config, std::isnan(pole) ? known.reflectorHeight : pole);
    target->aim.Config = config;
    target->aim.Hz = sight->hz;
    target->aim.V = sight->v;
    TPI::SensorC::ConvertToFace(1, target->aim.Hz, target->aim.V);  // a block may begin with the second set of a pair
  }
  return result;
}
}

FileTargetsS ReadTargets(const StringC& path, AppModel::TargetsFileT type, const StringC& station,
                         const TPI::MeasConfigC& config) {
  switch (type) {
    case AppModel::TFT_Meo:
      return ReadMeo(path, station, config);
    case AppModel::TFT_IdXyz:
      return ReadText(path, config);
    case AppModel::TFT_Rlx:
      return ReadRlx(path, station, config);
  }
  return {};
}
}
