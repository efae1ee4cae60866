#pragma once
#include "base/Archive.h"
#include "colours/SAU_ColorScale.h"

namespace SAU {
// A scale among other values of an archive. A record that is no scale is read to its end and answers null, so that what
// follows it stays readable.
void WriteColorScale(CPI::ArchiveC&, const ColorScale&);
std::shared_ptr<ColorScale> ReadColorScale(CPI::ArchiveC&);

// The scales that the user has named, in the order in which they came.
class ColorTemplates {
 public:
  using ScalesT = std::vector<std::shared_ptr<const ColorScale>>;
  static constexpr size_t MAX_TEMPLATES = 50;
  static constexpr const wchar_t* FILE_NAME = L"ShapeAuditColorScales.xml";

  void Load();
  bool Store() const;
  const ScalesT& GetScales() const { return m_scales; }
  std::shared_ptr<const ColorScale> Find(const StringC& name) const;  // null: none
  // Takes the place of one with the same name. False: no name, or there are fifty already.
  bool Save(const ColorScale&);
  bool Remove(const StringC& name);

  bool Export(const std::filesystem::path&) const;
  // False: the file cannot be read, or is none with templates. Scales that are none are left out.
  static bool Read(const std::filesystem::path&, ScalesT&);

 private:
  ScalesT m_scales;
};
}
