#include "ifc/Step.h"

#include <fstream>

#include "files/Numbers.h"

namespace IFC {
namespace {
const ValueS NONE;
constexpr int DEEPEST = 50;  // lists in lists

class ParserC {
 public:
  explicit ParserC(std::string_view text) : m_text(text) {}
  std::vector<ValueS> ReadList(int depth = 0) {  // behind its opening bracket
    std::vector<ValueS> values;
    while (depth < DEEPEST && Peek() != 0 && Peek() != ')') {
      if (Peek() == ',') {
        ++m_at;
        continue;
      }
      const size_t before = m_at;
      values.push_back(ReadValue(depth));
      if (m_at == before) break;
    }
    if (Peek() == ')') ++m_at;
    return values;
  }

 private:
  char Peek() {
    while (m_at < m_text.size()) {
      if (m_text.substr(m_at, 2) == "/*")
        m_at = std::min(m_text.find("*/", m_at), m_text.size() - 2) + 2;
      else if (std::isspace(static_cast<unsigned char>(m_text[m_at])))
        ++m_at;
      else
        return m_text[m_at];
    }
    return 0;
  }
  std::string ReadWord() {
    const size_t from = m_at;
    while (m_at < m_text.size() && !std::strchr(",()' \t\r\n", m_text[m_at])) ++m_at;
    return std::string(m_text.substr(from, m_at - from));
  }
  ValueS ReadValue(int depth) {
    ValueS value;
    const char first = Peek();
    if (first == '(') {
      ++m_at;
      value.kind = ValueS::List;
      value.items = ReadList(depth + 1);
    } else if (first == '\'') {
      value.kind = ValueS::Text;
      for (++m_at; m_at < m_text.size(); ++m_at) {
        if (m_text[m_at] == '\'' && (m_at + 1 >= m_text.size() || m_text[++m_at] != '\'')) break;
        value.text += m_text[m_at];
      }
    } else {
      value.text = ReadWord();
      if (first == '#')
        value.kind = RCL::ReadNumber(std::string_view(value.text).substr(1), value.ref) ? ValueS::Ref : ValueS::None;
      else if (first == '.')
        value.kind = ValueS::Enum,
        value.text = value.text.substr(1, value.text.size() - std::min<size_t>(2, value.text.size()));
      else if (RCL::ReadNumber(value.text, value.number) && std::isfinite(value.number))
        value.kind = ValueS::Number;
      else if (Peek() == '(')
        ++m_at, value.kind = ValueS::Typed, value.items = ReadList(depth + 1);
    }
    return value;
  }
  std::string_view m_text;
  size_t m_at = 0;
};
}

const ValueS& ValueS::operator[](size_t i) const& { return i < items.size() ? items[i] : NONE; }
ValueS ValueS::operator[](size_t i) && { return i < items.size() ? std::move(items[i]) : ValueS(); }
ValueS EntityS::operator[](size_t i) && { return i < values.size() ? std::move(values[i]) : ValueS(); }
const ValueS& EntityS::operator[](size_t i) const& { return i < values.size() ? values[i] : NONE; }

bool StepC::Read(const std::filesystem::path& path, std::string& reason, const std::function<bool(double)>& report) {
  std::ifstream file(path, std::ios::binary);
  m_text.assign(std::istreambuf_iterator<char>(file), {});
  if (m_text.starts_with("\xEF\xBB\xBF")) m_text.erase(0, 3);
  const auto refuse = [&](const char* why) { return reason = why, false; };
  if (!RCL::Trim(m_text).starts_with("ISO-10303-21;")) return refuse("no building model");
  if (!RCL::Trim(m_text).ends_with("END-ISO-10303-21;")) return refuse("cut off");
  const std::string_view text = m_text;
  size_t start = 0;
  for (size_t at = 0; at < text.size(); ++at) {
    if (text[at] == '\'') {
      at = text.find('\'', at + 1);
      if (at == text.npos) return refuse("a text without end");
    } else if (text.substr(at, 2) == "/*") {
      at = text.find("*/", at);
      if (at == text.npos) return refuse("a comment without end");
      ++at;
    } else if (at > 0 && std::strchr("(,", text[at - 1]) && std::strchr("+-.0123456789", text[at]) &&
               !(text[at] == '.' && at + 1 < text.size() && std::isalpha(static_cast<unsigned char>(text[at + 1])))) {
      const size_t end = std::min(text.find_first_of(",() \t\r\n/;", at), text.size());
      double number = 0;
      if (!RCL::ReadNumber(text.substr(at, end - at), number) || !std::isfinite(number))
        return refuse(("a damaged number: " + std::string(text.substr(at, std::min<size_t>(end - at, 30)))).c_str());
      at = end - 1;
    } else if (text[at] == ';') {
      auto statement = RCL::Trim(text.substr(start, at - start));
      start = at + 1;
      while (statement.starts_with("/*")) statement = RCL::Trim(statement.substr(statement.find("*/") + 2));
      if (!statement.starts_with('#')) continue;
      const size_t equals = statement.find('='), open = statement.find('(');
      uint32_t id = 0;
      if (equals == statement.npos || open == statement.npos || open < equals || !statement.ends_with(')') ||
          !RCL::ReadNumber(statement.substr(1, equals - 1), id) || id == 0) {
        return refuse("a damaged line");
      }
      const RecordS record{RCL::Trim(statement.substr(equals + 1, open - equals - 1)), statement.substr(open + 1)};
      if (!m_records.emplace(id, record).second) return refuse("a number that stands twice");
      m_order.push_back(id);
      auto type = m_types.find(record.type);
      if (type == m_types.end()) type = m_types.emplace(record.type, std::vector<uint32_t>()).first;
      type->second.push_back(id);
      constexpr size_t often = 1000;
      if (report && m_order.size() % often == 0 && !report(double(at) / double(text.size())))
        return refuse("cancelled");
    }
  }
  return true;
}

EntityS StepC::Get(uint32_t id) const {
  const auto record = m_records.find(id);
  if (record == m_records.end()) return {};
  return {id, std::string(record->second.type), ParserC(record->second.values).ReadList()};
}
const std::vector<uint32_t>& StepC::GetAll(const std::string& type) const {
  static const std::vector<uint32_t> none;
  const auto found = m_types.find(type);
  return found == m_types.end() ? none : found->second;
}
std::string_view StepC::GetType(uint32_t id) const {
  const auto record = m_records.find(id);
  return record == m_records.end() ? std::string_view() : record->second.type;
}

// \X2\00E4\X0\ and \X4\...: letters by their numbers; \X\E4 one byte of Latin-1; \S\d: the letter 128 places on
StringC DecodeText(const std::string& text) {
  std::wstring out;
  const auto hex = [&text](size_t at, size_t digits) {
    uint32_t letter = 0;
    std::from_chars(text.data() + std::min(at, text.size()), text.data() + std::min(at + digits, text.size()), letter,
                    16);
    return wchar_t(letter < 0x110000 ? letter : 0xFFFD);
  };
  const std::string_view view = text;
  for (size_t at = 0; at < text.size(); ++at) {
    const bool isWide = view.substr(at, 4) == "\\X4\\";
    if (isWide || view.substr(at, 4) == "\\X2\\") {
      const size_t end = std::min(view.find("\\X0\\", at), text.size()), digits = isWide ? 8 : 4;
      for (at += 4; at + digits <= end; at += digits) out += hex(at, digits);
      at = end + 3;
    } else if (view.substr(at, 3) == "\\X\\") {
      out += hex(at + 3, 2);
      at += 4;
    } else if (view.substr(at, 3) == "\\S\\" && at + 3 < text.size()) {
      out += wchar_t(static_cast<unsigned char>(text[at += 3]) + 128);
    } else if (view.substr(at, 2) == "\\\\") {
      out += L'\\';
      ++at;
    } else {
      const size_t from = at;  // letters beyond ASCII should not stand here, but do
      while (at + 1 < text.size() && text[at + 1] != '\\') ++at;
      const std::string letters = text.substr(from, at + 1 - from);
      const StringC utf8 = StringC::FromUtf8(letters);
      out += (utf8.Find(wchar_t(0xFFFD)) < 0 ? utf8 : StringC(letters)).str();  // not UTF-8: Windows-1252
    }
  }
  return out;
}
}
