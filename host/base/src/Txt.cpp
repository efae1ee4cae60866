#include "base/Txt.h"

#include <dlfcn.h>

#include <charconv>

#include "Catalogue.h"
#include "base/SafeFile.h"
#include "base/TestHost.h"

namespace RSC {
namespace {
std::map<unsigned, CatalogueT>& Catalogues() {
  static auto* catalogues = new std::map<unsigned, CatalogueT>;
  return *catalogues;
}

CatalogueT& Catalogue(unsigned appId) {
  const auto [found, isNew] = Catalogues().try_emplace(appId);
  const std::filesystem::path folder = isNew ? AppResourceFolder(appId) : std::filesystem::path();
  if (!folder.empty()) found->second.Read(folder / "texts.en.txt");
  return found->second;
}

const StringC* Find(unsigned appId, unsigned token) {
  const CatalogueT& catalogue = Catalogue(appId);
  const auto found = catalogue.texts.find(token);
  return found == catalogue.texts.end() ? nullptr : &found->second.words;
}

std::filesystem::path ShareFolder() {
  if (const char* share = std::getenv("VIREO_SHARE"); share && *share) return share;
  Dl_info library{};
  if (!dladdr(reinterpret_cast<const void*>(&ShareFolder), &library)) return {};
  return std::filesystem::absolute(library.dli_fname).parent_path().parent_path() / "share";
}

const bool resetWithTests = (BSS::TestHostC::AtReset([] { Catalogues().clear(); }), true);
}

bool TxtC::Load(unsigned appId, unsigned token, StringC& out) {
  if (token == NIL_TOKEN) {
    out.Empty();
    return true;
  }
  const StringC* words = Find(appId, token);
  if (!words && appId != 0) words = Find(0, token);
  out = words ? *words : StringC::Formatted(L"?%u:%u", appId, token);
  return words;
}

bool TxtC::LoadMessage(unsigned messageNumber, StringC& out) {
  const auto& messages = Catalogue(0).messages;
  const auto found = messages.find(messageNumber);
  out = found == messages.end() ? StringC::Formatted(L"?%u", messageNumber) : found->second.words;
  return found != messages.end();
}

StringC TxtC::NameOf(unsigned appId, unsigned token) {
  const auto& texts = Catalogue(appId).texts;
  const auto found = texts.find(token);
  return found == texts.end() || found->second.name.IsEmpty() ? StringC::Formatted(L"#%u", token) : found->second.name;
}

unsigned TxtC::TokenOf(unsigned appId, const char* name) {
  const StringC wanted(name);
  for (const auto& [token, text] : Catalogue(appId).texts) {
    if (text.name == wanted) return token;
  }
  return NIL_TOKEN;
}

bool TxtC::AddCatalogue(unsigned appId, const std::filesystem::path& path) { return Catalogue(appId).Read(path); }

std::vector<StringC> TxtC::Check(unsigned appId) { return Catalogue(appId).faults; }

std::filesystem::path AppResourceFolder(unsigned appId) {
  const std::filesystem::path folder = ShareFolder() / std::to_string(appId);
  std::error_code error;
  return std::filesystem::is_directory(folder, error) ? folder / "" : std::filesystem::path();
}

bool CatalogueT::Read(const std::filesystem::path& path) {
  const auto content = BSS::ReadFile(path);
  if (!content) return false;
  std::istringstream lines(*content);
  auto* section = &texts;
  int number = 0;
  for (std::string line; std::getline(lines, line);) {
    ++number;
    if (line.ends_with('\r')) line.pop_back();
    if (line.starts_with('#') || line.find_first_not_of(" \t") == line.npos) continue;
    if (line == "[messages]")
      section = &messages;
    else if (!ReadLine(line, *section))
      faults.push_back(StringC::Formatted(L"%s, line %d cannot be read", StringC::FromPath(path.filename()), number));
  }
  return true;
}

bool CatalogueT::ReadLine(std::string_view line, std::map<unsigned, TextT>& section) {
  const std::size_t equals = line.find('=');
  if (equals == line.npos) return false;
  unsigned token = 0;
  const auto [end, error] = std::from_chars(line.data(), line.data() + equals, token);
  if (error != std::errc()) return false;
  StringC name = StringC::FromUtf8({end, line.data() + equals}), words = StringC::FromUtf8(line.substr(equals + 1));
  name.Trim();
  words.Trim();
  if (words.GetLength() >= 2 && words.GetAt(0) == L'"' && words.GetAt(words.GetLength() - 1) == L'"')
    words = words.Mid(1, words.GetLength() - 2);
  section[token] = {name, Unescape(words)};
  return true;
}

StringC CatalogueT::Unescape(const StringC& line) {
  std::wstring text;
  for (std::size_t i = 0; i < line.str().size(); ++i) {
    const wchar_t c = line.str()[i], next = i + 1 < line.str().size() ? line.str()[i + 1] : L'\0';
    if (c == L'\\' && (next == L'n' || next == L't' || next == L'\\')) {
      text += next == L'n' ? L'\n' : next == L't' ? L'\t' : L'\\';
      ++i;
    } else {
      text += c;
    }
  }
  return text;
}
}

StringC::StringC(unsigned appId, unsigned token) { LoadTxt(appId, token); }
bool StringC::LoadTxt(unsigned appId, unsigned token) { return RSC::TxtC::Load(appId, token, *this); }
