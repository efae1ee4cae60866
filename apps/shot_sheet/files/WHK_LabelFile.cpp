#include "files/WHK_LabelFile.h"

#include <fstream>

#include "base/Zeta.h"
#include "files/WHK_DataFolder.h"

namespace WHK {
namespace {
constexpr double NOT_MEASURED = -999.999;  // metres

struct DateS {
  int year, month, day, hour, minute, second;
};
DateS Split(double days) {
  constexpr double secondsADay = 86400;
  DateS date{};
  double second = 0;
  const double whole = std::round(days * secondsADay) / secondsADay;
  ZETA::MjdToCalendar(whole + 0.25 / secondsADay, date.year, date.month, date.day, date.hour, date.minute, second);
  date.second = int(second);
  return date;
}
}

void LabelBlockC::Add(LabelT label, const std::string& value) {
  m_lines += std::to_string(int(label)) + '=' + value + "\r\n";
}

void LabelBlockC::AddText(LabelT label, const StringC& value) {
  std::string text = EncodeText(value);
  std::replace_if(
      text.begin(), text.end(), [](char c) { return c == '\r' || c == '\n'; }, ' ');
  Add(label, text);
}
void LabelBlockC::AddInt(LabelT label, int value) { Add(label, std::to_string(value)); }
void LabelBlockC::AddDistance(LabelT label, double metres) {
  Add(label, FormatDistance(std::isfinite(metres) ? metres : NOT_MEASURED, m_units.distance));
}
void LabelBlockC::AddAngle(LabelT label, double rad) { Add(label, FormatAngle(rad, m_units.angle)); }

void LabelBlockC::AddJobDate(double day) {
  const DateS date = Split(day);
  Add(LB_JobDate, StrFormatA("%02d%02d%02d", date.month, date.day, date.year % 100));
}
void LabelBlockC::AddDate(double day) {
  const DateS date = Split(day);
  Add(LB_Date, StrFormatA("%d-%d-%d", date.month, date.day, date.year));
}
void LabelBlockC::AddTime(LabelT label, double day) {
  const DateS date = Split(day);
  Add(label, StrFormatA("%02d:%02d:%02d", date.hour, date.minute, date.second));
}

void LabelBlockC::AddUnits() {
  Add(LB_AngleUnit, m_units.angle == AU_Gon ? "G" : "D");
  Add(LB_DistanceUnit, m_units.distance == DU_Metre ? "M" : "F");
}

bool LabelBlockC::HasUnitsOf(const StringC& fileName) const {
  LabelBlockC units(m_units);
  units.AddUnits();
  std::ifstream file(GetDataPath(fileName).ToPath(), std::ios::binary);
  const std::string lines{std::istreambuf_iterator<char>(file), {}};
  const size_t last = lines.rfind("\n80=");
  return last != lines.npos && lines.compare(last + 1, units.m_lines.size(), units.m_lines) == 0;
}

bool LabelBlockC::AppendTo(const StringC& fileName) const {
  AdditionsC file;
  if (!file.Append(fileName, m_lines)) return false;
  file.Keep();
  return true;
}
}
