#include "link/IO_Lines.h"

#include <charconv>

namespace IO {
LineBufferC::LineBufferC(const LineRulesS& rules) : m_rules(rules) {}

void LineBufferC::Append(std::string_view bytes) {
  m_received.erase(0, std::exchange(m_at, 0));
  m_received += bytes;
}

void LineBufferC::Clear() {
  m_received.clear();
  m_at = 0;
  m_skips = false;
}

// False: all that is there was skipped.
bool LineBufferC::SkipToBegin() {
  if (m_skips) {
    m_at = m_received.find_first_of(std::string{m_rules.end, '\n'}, m_at);
    if (m_at == std::string::npos) return false;
    m_skips = false;
  }
  m_at = m_rules.begin != 0 ? m_received.find(m_rules.begin, m_at)
                            : m_received.find_first_not_of(std::string{m_rules.end, '\n'}, m_at);
  return m_at != std::string::npos;
}

LineBufferC::ResultT LineBufferC::Next(std::string& line) {
  const size_t begin = m_rules.begin != 0 ? 1 : 0;
  const auto isControl = [](unsigned char c) { return c < 32 || c == 127; };
  while (SkipToBegin()) {
    const size_t stop = m_received.find_first_of(std::string{m_rules.end, '\n'}, m_at);
    const size_t length = std::min(stop, m_received.size()) - m_at;
    if (length > m_rules.limit) {
      line = m_received.substr(m_at + begin, m_rules.limit - begin);
      m_at += length;
      m_skips = true;
      return LR_TooLong;
    }
    if (stop == std::string::npos) return LR_None;
    line = m_received.substr(m_at + begin, length - begin);
    m_at = stop + 1;
    if (m_received[stop] == m_rules.end && std::none_of(line.begin(), line.end(), isControl)) return LR_Line;
  }
  m_received.clear();
  m_at = 0;
  return LR_None;
}

std::string ToDecimals(double value, int decimals, int width) {
  if (!std::isfinite(value)) return {};
  std::array<char, 400> digits;  // the largest number has 309
  const auto end = std::to_chars(digits.begin(), digits.end(), std::abs(value), std::chars_format::fixed, decimals).ptr;
  std::string text(digits.begin(), end);
  const bool isNegative = value < 0 && text.find_first_not_of("0.") != std::string::npos;
  const size_t length = text.size() + (isNegative ? 1 : 0);
  if (length < size_t(width)) text.insert(0, size_t(width) - length, '0');
  return isNegative ? "-" + text : text;
}

std::string ToField(const StringC& value, int longest) {
  std::string text = value.Left(longest).ToUtf8();
  std::replace_if(
      text.begin(), text.end(), [](unsigned char c) { return c < 32 || c == 127 || c == ','; }, ' ');
  return text;
}

uint8_t XorChecksum(std::string_view text, uint8_t start) {
  for (const char c : text) start ^= static_cast<uint8_t>(c);
  return start;
}

std::string HexByte(uint8_t byte, bool upper) {
  const char* digits = upper ? "0123456789ABCDEF" : "0123456789abcdef";
  return {digits[byte >> 4], digits[byte & 15]};
}
}
