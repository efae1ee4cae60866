#include "files/Dxf.h"

#include <fstream>

#include "files/Numbers.h"

namespace DXF {
const std::string* RecordS::Find(int code) const {
  for (const auto& [own, text] : values) {
    if (own == code) return &text;
  }
  return nullptr;
}
double RecordS::GetNumber(int code, double missing) const {
  const auto* text = Find(code);
  double value = 0;
  if (!text) return missing;
  return RCL::ReadNumber(*text, value) && std::isfinite(value) ? value : std::numeric_limits<double>::quiet_NaN();
}
int RecordS::GetInteger(int code, int missing) const {
  const auto* text = Find(code);
  int value = 0;
  return text && RCL::ReadNumber(*text, value) ? value : missing;
}
StringC RecordS::GetText(int code) const {
  const auto* text = Find(code);
  if (!text) return {};
  const StringC utf8 = StringC::FromUtf8(*text);  // drawings before 2007 have the code page of their country
  return utf8.Find(wchar_t(0xFFFD)) < 0 ? utf8 : StringC(*text);
}
ZETA::Vector3T RecordS::GetPoint(int code, double missingHeight) const {
  return {GetNumber(code), GetNumber(code + 10), GetNumber(code + 20, missingHeight)};
}

namespace {
// Whether a value can be used, as far as it must be a number: in the drawing itself coordinates, lengths, angles and
// flags.
bool IsSound(const RecordS& record, int code, const std::string& text) {
  double value = 0;
  const bool isNumber = (code >= 10 && code < 80) && (record.section == "ENTITIES" || record.section == "BLOCKS");
  return !isNumber || (RCL::ReadNumber(text, value) && std::isfinite(value));
}
}

bool Read(const std::filesystem::path& path, const std::function<void(const RecordS&)>& take, const ReportT& report) {
  std::error_code error;
  const auto size = double(std::filesystem::file_size(path, error));
  std::ifstream file(path, std::ios::binary);
  if (!file || error) return false;
  RecordS record;
  std::string code, value;
  double done = 0, reported = 0;
  while (std::getline(file, code) && std::getline(file, value)) {
    int number = 0;
    if (!RCL::ReadNumber(code, number)) return false;
    done += double(code.size() + value.size() + 2);
    if (report && done >= reported + size / 100) {
      reported = done;
      if (!report(std::min(1.0, done / size))) return false;
    }
    if (number != 0) {
      if (value.ends_with('\r')) value.pop_back();
      if (record.type == "SECTION" && number == 2) record.section = RCL::Trim(value);
      record.isSound = record.isSound && IsSound(record, number, value);
      if (number != 999) record.values.emplace_back(number, value);
      continue;
    }
    if (!record.type.empty() && record.type != "SECTION" && record.type != "ENDSEC") take(record);
    record.type = RCL::Trim(value);
    record.values.clear();
    record.isSound = true;
    if (record.type == "EOF") return true;
  }
  return false;
}

void AddFace(const RecordS& record, FacesT& faces) {
  std::array<ZETA::Vector3T, 4> p{record.GetPoint(10), record.GetPoint(11), record.GetPoint(12), record.GetPoint(13)};
  if (std::isnan(p[3].x)) p[3] = p[2];
  const auto isSame = [](const auto& a, const auto& b) { return a.x == b.x && a.y == b.y && a.z == b.z; };
  faces.push_back({p[0], p[1], p[2]});
  if (!isSame(p[3], p[2]) && !isSame(p[3], p[0])) faces.push_back({p[0], p[2], p[3]});
}

bool ReadFaces(const std::filesystem::path& path, FacesT& faces, const ReportT& report) {
  bool isGood = true;
  const auto take = [&](const RecordS& record) {
    if (record.type != "3DFACE" || record.section == "BLOCKS") return;
    isGood = isGood && record.isSound;
    AddFace(record, faces);
  };
  return Read(path, take, report) && isGood;
}

bool WriteFaces(const std::filesystem::path& path, const FacesT& faces) {
  auto unfinished = path;
  unfinished += ".part";
  std::error_code error;
  std::filesystem::remove(unfinished, error);  // a link of that name leads elsewhere
  {
    std::ofstream file(unfinished, std::ios::binary);
    file << "0\r\nSECTION\r\n2\r\nENTITIES\r\n";
    char text[64];
    for (const auto& face : faces) {
      file << "0\r\n3DFACE\r\n8\r\n0\r\n";
      for (int corner = 0; corner < 4; ++corner) {
        const auto& p = face[size_t(std::min(corner, 2))];
        for (const auto& [code, value] : {std::pair(10, p.x), std::pair(20, p.y), std::pair(30, p.z)}) {
          const auto end = std::to_chars(text, text + sizeof text, value, std::chars_format::fixed, 3).ptr;
          file << code + corner << "\r\n" << std::string_view(text, size_t(end - text)) << "\r\n";
        }
      }
    }
    file << "0\r\nENDSEC\r\n0\r\nEOF\r\n";
    file.close();
    if (!file) return std::filesystem::remove(unfinished, error), false;
  }
  std::filesystem::rename(unfinished, path, error);
  return !error;
}
}
