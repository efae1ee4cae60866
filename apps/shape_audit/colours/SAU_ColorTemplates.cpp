#include "colours/SAU_ColorTemplates.h"

#include <charconv>

#include "SAU_Texts.h"
#include "base/SafeFile.h"
#include "base/Xml.h"

namespace SAU {
namespace {
constexpr unsigned ARCHIVE_Templates = 2, VERSION = 1;

int Pack(Rgb c) { return c.red | c.green << 8 | c.blue << 16; }
Rgb Unpack(int packed) { return {uint8_t(packed), uint8_t(packed >> 8), uint8_t(packed >> 16)}; }
}

void WriteColorScale(CPI::ArchiveC& archive, const ColorScale& scale) {
  archive.Write(scale.GetName());
  archive.Write(int(scale.GetStops().size()));
  for (const auto& stop : scale.GetStops()) archive.Write(stop.value), archive.Write(Pack(stop.color));
}

std::shared_ptr<ColorScale> ReadColorScale(CPI::ArchiveC& archive) {
  StringC name;
  int count = 0;
  if (!archive.Read(name) || !archive.Read(count)) return {};
  std::vector<ColorScale::Stop> stops;
  for (int i = 0; i < count; ++i) {
    double value = 0;
    int color = 0;
    if (!archive.Read(value) || !archive.Read(color)) return {};
    if (stops.size() <= ColorScale::MAX_STOPS) stops.push_back({Unpack(color), value});
  }
  auto scale = std::make_shared<ColorScale>();
  return scale->SetStops(name, std::move(stops)) ? scale : nullptr;
}

void ColorTemplates::Load() {
  m_scales.clear();
  CPI::ConfigSetArchiveC archive(SAU_APP_ID, ARCHIVE_Templates);
  unsigned long version = 0;
  int count = 0;
  if (!archive.Open() || !archive.GetVersionNumber(&version) || version != VERSION || !archive.Read(count)) return;
  for (int i = 0; i < count && !archive.IsAtEnd(); ++i) {
    if (const auto scale = ReadColorScale(archive)) Save(*scale);
  }
}

bool ColorTemplates::Store() const {
  CPI::ConfigSetArchiveC archive(SAU_APP_ID, ARCHIVE_Templates);
  archive.SetVersionNumber(VERSION);
  archive.Write(int(m_scales.size()));
  for (const auto& scale : m_scales) WriteColorScale(archive, *scale);
  return archive.Store();
}

std::shared_ptr<const ColorScale> ColorTemplates::Find(const StringC& name) const {
  const auto found =
      std::find_if(m_scales.begin(), m_scales.end(), [&](const auto& s) { return s->GetName() == name; });
  return found == m_scales.end() ? nullptr : *found;
}

bool ColorTemplates::Save(const ColorScale& scale) {
  if (scale.GetName().IsEmpty()) return false;
  auto copy = std::make_shared<const ColorScale>(scale);
  for (auto& known : m_scales) {
    if (known->GetName() == scale.GetName()) return known = std::move(copy), true;
  }
  if (m_scales.size() >= MAX_TEMPLATES) return false;
  m_scales.push_back(std::move(copy));
  return true;
}

bool ColorTemplates::Remove(const StringC& name) {
  return std::erase_if(m_scales, [&](const auto& scale) { return scale->GetName() == name; }) > 0;
}

// --- the file that carries templates to another controller

bool ColorTemplates::Export(const std::filesystem::path& file) const {
  std::string text = "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<ColorScales>\n";
  for (const auto& scale : m_scales) {
    text += " <ColorScale id=\"" + XML::EscapeUtf8(scale->GetName().str()) + "\">\n";
    for (const auto& stop : scale->GetStops()) {
      std::array<char, 32> value;
      const auto end = std::to_chars(value.begin(), value.end(), stop.value).ptr;  // whatever the system's language
      text += "  <Stop value=\"" + std::string(value.begin(), end) + "\" color=\"" + std::to_string(Pack(stop.color)) +
              "\"/>\n";
    }
    text += " </ColorScale>\n";
  }
  return BSS::WriteFileSafely(file, text + "</ColorScales>\n");
}

bool ColorTemplates::Read(const std::filesystem::path& file, ScalesT& scales) {
  constexpr uintmax_t largest = 1 << 20;
  std::error_code error;
  if (std::filesystem::file_size(file, error) > largest || error) return false;
  XML::ReaderC reader(StringC::FromPath(file));
  const auto root = reader.ReadRoot();
  if (!root || root->GetTag() != "ColorScales") return false;
  const auto read = [](const XML::XMLDocObjectC& element, const char* name, auto& value) {
    const StringC* const text = element.GetAttribute(name);
    const std::string digits = text ? text->ToUtf8() : "";
    const auto end = std::from_chars(digits.data(), digits.data() + digits.size(), value);
    return end.ec == std::errc() && end.ptr == digits.data() + digits.size();
  };
  for (auto element = reader.FirstChild(*root); element; element = reader.NextChild(*root)) {
    const StringC* const name = element->GetAttribute("id");
    if (element->GetTag() != "ColorScale" || !name || name->IsEmpty()) continue;
    std::vector<ColorScale::Stop> stops;
    bool isGood = true;
    for (auto child = reader.FirstChild(*element); child; child = reader.NextChild(*element)) {
      if (child->GetTag() != "Stop") continue;
      double value = 0;
      int color = 0;
      isGood = isGood && read(*child, "value", value) && read(*child, "color", color);
      stops.push_back({Unpack(color), value});
    }
    auto scale = std::make_shared<ColorScale>();
    if (isGood && scale->SetStops(*name, std::move(stops))) scales.push_back(std::move(scale));
  }
  return reader.GetError().IsEmpty();
}
}
