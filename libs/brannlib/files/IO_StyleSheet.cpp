#include "brannlib/files/IO_StyleSheet.h"

#include "base/Platform.h"
#include "base/Xsl.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "gui/Progress.h"

namespace IO {
namespace {
constexpr unsigned MEMORY_PER_BYTE = 20;  // of the XML: the document and the result

bool IsPlainExtension(const StringC& text) {
  return std::all_of(text.str().begin(), text.str().end(),
                     [](wchar_t c) { return c < 128 && std::isalnum(static_cast<int>(c)); });
}

// ".../schema/LandXML-1.2"
bool ReadVersion(const StringC& uri, const char* format, int& major, int& minor) {
  const std::string text = uri.ToUtf8(), path = std::string("/schema/") + format;
  const std::size_t found = text.find(path);
  int a, b;
  if (found == text.npos || std::sscanf(text.c_str() + found + path.size(), "-%9d.%9d", &a, &b) != 2) return false;
  major = a;
  minor = b;
  return true;
}

StringC Transform(const StringC& xml, const StringC& xsl, const StringC& out) {
  PLT::MemoryStatusT memory{};
  if (PLT::GetMemoryStatus(memory) && memory.availPhys / MEMORY_PER_BYTE < File::GetSize(xml))
    return L"Not enough memory";
  StringC error;
  const auto source = XML::DomC::Load(xml, error);
  if (!source) return L"Load XML document fail";
  const auto sheet = XML::DomC::Load(xsl, error);
  if (!sheet) return L"Load XSL document fail";
  if (StringC script;
      sheet->SelectVariable("//*[local-name()='script' and namespace-uri()='urn:schemas-microsoft-com:xslt']", script))
    return L"The stylesheet contains a script. Scripts cannot run here.";
  const StringC folder = Path::GetDirectoryName(out);
  if (out.IsEmpty() || (!folder.IsEmpty() && !Directory::Exists(folder)) || (File::GetAttributes(out) & 0x11))
    return L"Create stream fail";
  if (source->Transform(*sheet, out, error, GUI::AskUserToGoOn())) return {};
  return error == L"The file cannot be written: " + out ? StringC(L"Create stream fail") : error;
}
}

StringC ReadStyleSheetInfo(const StringC& xsl, StyleSheetInfo& info) {
  info = {};
  StringC reason;
  const auto sheet = XML::DomC::Load(xsl, reason);
  if (!sheet) {
    UTLEx::ThisAppC::Log().Write(4, "ReadStyleSheetInfo Error: %s", reason);
    return L"Load XSL document fail";
  }
  info.fileExt = sheet->GetText("fileExt");
  if (!IsPlainExtension(info.fileExt)) info.fileExt.Empty();
  info.fileDesc = sheet->GetText("fileDesc");
  info.xmlVersion = sheet->GetText("xmlVersion");
  for (const auto& [name, value] : sheet->GetRootAttributes()) {
    if (ReadVersion(value, "TesXML", info.tesXmlMajor, info.tesXmlMinor)) break;
    ReadVersion(value, "LandXML", info.landXmlMajor, info.landXmlMinor);
  }
  return {};
}

StringC TransformXml(const StringC& xml, const StringC& xsl, const StringC& out) {
  const StringC error = Transform(xml, xsl, out);
  if (!error.IsEmpty()) UTLEx::ThisAppC::Log().Write(4, "%s", error);
  return error;
}

bool CheckStyleSheetNamespace(const StringC& xsl, const char* ns) {
  StringC error;
  const auto sheet = XML::DomC::Load(xsl, error);
  if (!sheet) return false;
  const auto attributes = sheet->GetRootAttributes();
  return std::any_of(attributes.begin(), attributes.end(),
                     [&](const auto& a) { return a.first.starts_with("xmlns") && a.second == StringC(ns); });
}
}
