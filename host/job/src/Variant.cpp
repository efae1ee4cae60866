#include "Core.h"

namespace ODM {
// ---------------------------------------------------------------- DbErrorC

DbErrorC::DbErrorC(int code, const char* text, const char* source, const char* function, const char* file, int line)
    : std::runtime_error(text ? text : ""), m_code(code) {
  for (const char* part : {source, function, file})
    if (part && *part) m_place += (m_place.empty() ? "" : ", ") + std::string(part);
  if (line) m_place += ":" + std::to_string(line);
}
const char* DbErrorC::what() const noexcept { return std::runtime_error::what(); }
StringC DbErrorC::GetText() const { return StringC::FromUtf8(what()); }
std::string DbErrorC::GetPlace() const { return m_place; }

// ---------------------------------------------------------------- DbVariantC

DbVariantC::DbVariantC(ValueTypeT type, const wchar_t* text, int length) : m_type(type) {
  const StringC whole(text ? length < 0 ? std::wstring(text) : std::wstring(text, wcsnlen(text, size_t(length)))
                           : std::wstring());
  m_text = type == VT_ASCIIString ? whole.ToAscii() : whole.ToUtf8();
}
DbVariantC::DbVariantC(const StringC& text) : m_type(VT_WString), m_text(text.ToUtf8()) {}
DbVariantC::DbVariantC(const char* text) : m_type(VT_ASCIIString), m_text(text ? text : "") {}
DbVariantC::DbVariantC(const DbTechnicalPointRefC& point) : m_type(VT_TechPointRef), m_slot(point.m_slot) {
  if (m_slot) m_integer = m_slot->id;
}

void DbVariantC::SetInteger(int64_t v) {
  if (IsReal()) return SetReal(double(v));
  switch (m_type) {
    case VT_Char:
      m_integer = int8_t(v);
      break;
    case VT_UChar:
      m_integer = uint8_t(v);
      break;
    case VT_Short:
      m_integer = int16_t(v);
      break;
    case VT_UShort:
      m_integer = uint16_t(v);
      break;
    case VT_ULong:
      m_integer = v < 0 ? uint32_t(v) : v;
      break;
    case VT_Boolean:
      m_integer = v != 0;
      break;
    default:
      m_integer = v;
  }
}

namespace {
int64_t Whole(double v) {  // towards zero; no number: 0
  constexpr double limit = 9.2e18;
  return std::isnan(v) ? 0 : int64_t(std::clamp(v, -limit, limit));
}
}

void DbVariantC::SetReal(double v) {
  if (!IsReal()) return SetInteger(Whole(v));
  m_real = m_type == VT_Float ? double(float(v)) : v;
}

long DbVariantC::GetLong() const { return IsReal() ? Whole(m_real) : m_integer; }
unsigned long DbVariantC::GetULong() const { return (unsigned long)(GetLong()); }
double DbVariantC::GetReal() const { return IsReal() ? m_real : double(m_integer); }
bool DbVariantC::GetBoolean() const { return GetReal() != 0; }

StringC DbVariantC::GetString() const {
  if (m_type == VT_ASCIIString) return StringC(m_text);
  return m_type == VT_WString ? StringC::FromUtf8(m_text) : StringC();
}
std::string DbVariantC::GetASCIIString() const {
  if (m_type == VT_ASCIIString) return m_text;
  return m_type == VT_WString ? StringC::FromUtf8(m_text).ToAscii() : "";
}
DbTechnicalPointRefC DbVariantC::GetTechPointRef() const {
  return m_type == VT_TechPointRef && m_slot && m_slot->core->Exists(*m_slot) ? DbTechnicalPointRefC(m_slot)
                                                                              : DbTechnicalPointRefC();
}

bool DbVariantC::operator==(const DbVariantC& other) const {
  const bool sameReal = m_real == other.m_real || (std::isnan(m_real) && std::isnan(other.m_real));
  return m_type == other.m_type && m_integer == other.m_integer && sameReal && m_text == other.m_text;
}
}
