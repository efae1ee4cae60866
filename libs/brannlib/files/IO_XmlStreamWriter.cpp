#include "brannlib/files/IO_XmlStreamWriter.h"

namespace IO {
namespace {
// What XML 1.0 can hold at all.
bool IsAllowed(wchar_t c) {
  return c == L'\t' || c == L'\n' || c == L'\r' || (c >= 0x20 && c < 0xD800) || (c >= 0xE000 && c < 0xFFFE) ||
         (c > 0xFFFF && c <= 0x10FFFF);
}
const wchar_t* EntityOf(wchar_t c) {
  switch (c) {
    case L'&':
      return L"&amp;";
    case L'<':
      return L"&lt;";
    case L'>':
      return L"&gt;";
    case L'"':
      return L"&quot;";
    case L'\'':
      return L"&apos;";
    default:
      return nullptr;
  }
}
bool IsNameStart(wchar_t c) { return c == L'_' || (c >= L'a' && c <= L'z') || (c >= L'A' && c <= L'Z'); }
bool IsNameChar(wchar_t c) { return IsNameStart(c) || c == L'-' || c == L'.' || (c >= L'0' && c <= L'9'); }
}

XmlStreamWriterC::XmlStreamWriterC(const StringC& path, StyleT style) : StreamWriterC(path), m_style(style) {
  Create();
}

XmlStreamWriterC& XmlStreamWriterC::WriteHeader() {
  Write("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n");
  return *this;
}

void XmlStreamWriterC::EndStartTag(const char* end) {
  if (std::exchange(m_isTagOpen, false)) Write(end);
}

XmlStreamWriterC& XmlStreamWriterC::StartElement(const char* name) {
  EndStartTag(">\n");
  WriteChar('<').Write(name);
  m_open.emplace_back(name);
  m_isTagOpen = true;
  return *this;
}

XmlStreamWriterC& XmlStreamWriterC::EndElement() {
  if (m_open.empty()) {
    QTN_REPORT("false");
    Flush();
    return *this;
  }
  if (m_isTagOpen)
    EndStartTag(m_style == XS_Page ? " />\n" : "/>\n");
  else
    Write("</").Write(m_open.back().c_str()).Write(">\n");
  m_open.pop_back();
  return *this;
}

void XmlStreamWriterC::EndAllElements() {
  while (!m_open.empty()) EndElement();
}

XmlStreamWriterC& XmlStreamWriterC::PutAttribute(const char* name, std::string_view escaped) {
  if (!m_isTagOpen) {  // written here, it would spoil the whole document
    QTN_REPORT("m_szLastTagEnding[0] == '>'");
    return *this;
  }
  WriteChar(' ').Write(name).Write("=\"").WriteBytes(escaped.data(), escaped.size()).WriteChar('"');
  return *this;
}

XmlStreamWriterC& XmlStreamWriterC::WriteAttribute(const char* name, double value, int decimals) {
  if (!m_isTagOpen) return PutAttribute(name, {});
  WriteChar(' ').Write(name).Write("=\"").WriteReal(value, decimals).WriteChar('"');
  return *this;
}

XmlStreamWriterC& XmlStreamWriterC::WriteText(const StringC& text) {
  EndStartTag(">");
  const std::string escaped = Escape(text, false);
  WriteBytes(escaped.data(), escaped.size());
  return *this;
}

std::string XmlStreamWriterC::Escape(const StringC& text, bool attribute) {
  std::wstring escaped;
  for (const wchar_t c : text.str()) {
    if (const wchar_t* entity = EntityOf(c))
      escaped += entity;
    else if (c == L'\r' || (attribute && (c == L'\n' || c == L'\t')))
      escaped += L"&#" + std::to_wstring(static_cast<int>(c)) + L";";  // else readers make a blank or nothing of it
    else if (IsAllowed(c))
      escaped += c;
  }
  return StringC(std::move(escaped)).ToUtf8();
}

std::string XmlStreamWriterC::TagToClose() const { return m_open.empty() ? std::string() : m_open.back(); }

std::string XmlStreamWriterC::XmlName(const StringC& text) {
  std::string name;
  for (const wchar_t c : text.str()) name += IsNameChar(c) ? static_cast<char>(c) : '_';
  if (name.empty() || !IsNameStart(static_cast<wchar_t>(name.front()))) name.insert(name.begin(), '_');
  return name;
}

void XmlStreamWriterC::Close() {
  if (IsOpen()) EndAllElements();
  StreamWriterC::Close();
}
}
