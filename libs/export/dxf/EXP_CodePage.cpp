#include "export/dxf/EXP_CodePage.h"

#include <iconv.h>

namespace EXP {
namespace {
constexpr wchar_t LAST_LATIN_1 = 0xFF, LAST_OF_PAGES = 0xFFFF;
// Those that drawing programs know, the single-byte ones first.
constexpr const char* PAGES[] = {"1250", "1251", "1253", "1254", "1255", "1256", "1257",
                                 "1258", "874",  "932",  "936",  "949",  "950"};

class ConverterC {
 public:
  explicit ConverterC(const std::string& page) : m_handle(iconv_open(("CP" + page).c_str(), "WCHAR_T")) {}
  ~ConverterC() {
    if (IsOpen()) iconv_close(m_handle);
  }
  ConverterC(const ConverterC&) = delete;
  ConverterC& operator=(const ConverterC&) = delete;

  std::string Convert(wchar_t letter) const {  // empty: not in the page
    if (!IsOpen()) return {};
    char bytes[8];
    char *in = reinterpret_cast<char*>(&letter), *out = bytes;
    size_t inLeft = sizeof letter, outLeft = sizeof bytes;
    const size_t replaced = iconv(m_handle, &in, &inLeft, &out, &outLeft);
    iconv(m_handle, nullptr, nullptr, &out, &outLeft);  // a letter that waits for an accent
    return replaced == 0 ? std::string(bytes, out) : std::string();
  }

 private:
  bool IsOpen() const { return m_handle != iconv_t(-1); }
  iconv_t m_handle;
};

bool IsControl(wchar_t c) { return c < 0x20 || (c >= 0x7F && c < 0xA0); }
}

CodePageC::CodePageC(const std::set<wchar_t>& letters) {
  if (letters.empty() || *letters.rbegin() <= LAST_LATIN_1) return;
  std::string best;
  size_t most = size_t(std::count_if(letters.begin(), letters.end(), [](wchar_t c) { return c <= LAST_LATIN_1; }));
  for (const std::string page : PAGES) {
    const ConverterC converter(page);
    std::unordered_map<wchar_t, std::string> found;
    for (const wchar_t letter : letters) {
      if (std::string bytes = converter.Convert(letter); !bytes.empty()) found.emplace(letter, std::move(bytes));
    }
    if (found.size() <= most) continue;
    most = found.size();
    m_name = "ANSI_" + page;
    m_letters = std::move(found);
  }
}

const std::string& CodePageC::EncodeLetter(wchar_t letter) const {
  std::string& bytes = m_letters[letter];
  if (!bytes.empty()) return bytes;
  if (IsControl(letter))
    bytes.assign(1, ' ');
  else if (m_name.empty() && letter <= LAST_LATIN_1)
    bytes.assign(1, char(letter));
  else if (!m_name.empty())
    bytes = ConverterC(m_name.substr(m_name.find('_') + 1)).Convert(letter);
  if (bytes.empty()) bytes = letter <= LAST_OF_PAGES ? StrFormatA("\\U+%04X", unsigned(letter)) : "?";
  return bytes;
}

std::string CodePageC::Encode(const StringC& text, size_t maxBytes) const {
  std::string bytes;
  for (const wchar_t c : text.str()) {
    const bool isPlain = c >= 0x20 && c < 0x7F;
    const size_t size = isPlain ? 1 : EncodeLetter(c).size();
    if (bytes.size() + size > maxBytes) break;
    if (isPlain)
      bytes += char(c);
    else
      bytes += EncodeLetter(c);
  }
  return bytes;
}
}
