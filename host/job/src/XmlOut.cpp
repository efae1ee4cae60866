#include <charconv>

#include "base/Xml.h"
#include "base/Zeta.h"
#include "job/Lxml.h"

namespace QVB {
namespace {
std::string Escape(const StringC& text, bool isAttribute) {
  std::wstring clean = text.str();
  for (wchar_t& c : clean) {
    const bool isAllowed =
        c >= 0x20 ? c != 0xFFFE && c != 0xFFFF && (c < 0xD800 || c > 0xDFFF) && c <= 0x10FFFF : c == '\n' || c == '\t';
    if (!isAllowed) c = ' ';
  }
  std::string escaped = XML::EscapeUtf8(clean);
  for (size_t at = 0; isAttribute && (at = escaped.find('\n', at)) != std::string::npos;)
    escaped.replace(at, 1, "&#10;");
  return escaped;
}

std::string NumberText(double value, int decimals) {
  if (std::isnan(value)) return "NaN";
  if (std::isinf(value)) return value > 0 ? "INF" : "-INF";
  char buffer[400];
  const auto end = std::to_chars(buffer, std::end(buffer), value, std::chars_format::fixed, decimals);
  std::string text(buffer, end.ptr);
  return text.find_first_not_of("-0.") == std::string::npos && text[0] == '-' ? text.substr(1)
                                                                              : text;  // no negative zero
}
}

void XmlOutC::Begin() {
  if (!std::exchange(m_isBegun, true)) m_out << "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n";
}

void XmlOutC::EndTag() {
  if (std::exchange(m_isInTag, false)) m_out << '>';
}

XmlOutC& XmlOutC::Instruction(const char* target, const char* text) {
  Begin();
  m_out << "<?" << target << ' ' << text << "?>\n";
  return *this;
}

XmlOutC& XmlOutC::Open(const char* element) {
  Begin();
  EndTag();
  if (!m_open.empty()) {
    if (!m_open.back().hasText) m_out << '\n';
    m_open.back().hasElements = true;
  }
  m_out << '<' << element;
  m_open.push_back({element});
  m_isInTag = true;
  return *this;
}

XmlOutC& XmlOutC::Close() {
  if (!QTN_ASSERT(!m_open.empty())) return *this;
  const ElementS element = m_open.back();
  m_open.pop_back();
  if (std::exchange(m_isInTag, false))
    m_out << "/>";
  else
    m_out << (element.hasElements && !element.hasText ? "\n</" : "</") << element.name << '>';
  if (m_open.empty()) m_out << '\n';
  return *this;
}

void XmlOutC::CloseTo(size_t depth) {
  while (m_open.size() > depth) Close();
}

XmlOutC& XmlOutC::Attr(const char* name, const StringC& value) {
  if (QTN_ASSERT(m_isInTag)) m_out << ' ' << name << "=\"" << Escape(value, true) << '"';
  return *this;
}
XmlOutC& XmlOutC::Attr(const char* name, const char* ascii) { return Attr(name, StringC(ascii)); }
XmlOutC& XmlOutC::Attr(const char* name, double value, int decimals) {
  return Attr(name, NumberText(value, decimals).c_str());
}

XmlOutC& XmlOutC::Time(const char* name, double day) {
  if (!(day > 0) || day >= ZETA::MaxOleDateTimeAsMjd()) return *this;
  int y, mo, d, h, mi;
  double s;
  ZETA::MjdToCalendar(day + 0.5 / 86400, y, mo, d, h, mi, s);
  return Attr(name, StrFormatA("%04d-%02d-%02dT%02d:%02d:%02d", y, mo, d, h, mi, int(s)).c_str());
}

XmlOutC& XmlOutC::Text(const StringC& text) {
  if (!QTN_ASSERT(!m_open.empty())) return *this;
  EndTag();
  m_open.back().hasText = true;
  m_out << Escape(text, false);
  return *this;
}

XmlOutC& XmlOutC::Text(double value, int decimals) {
  const bool isFurther = !m_open.empty() && m_open.back().hasText;
  return Text(StringC((isFurther ? " " : "") + NumberText(value, decimals)));
}
}
