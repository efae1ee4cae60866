#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace IO {
struct LineRulesS {
  char begin = '%', end = '\r';  // begin 0: a line begins with any character
  size_t limit = 256;            // of a line, with its begin, without its end
};

// Cuts bytes, in whatever pieces they come, into whole lines. Their end may be followed by a line feed.
//
// What stands before the begin is skipped. A line with control characters is dropped without a word; a line feed inside
// drops only what stands before it.
class LineBufferC {
 public:
  enum ResultT { LR_None, LR_Line, LR_TooLong };

  explicit LineBufferC(const LineRulesS& = {});
  void Append(std::string_view);
  // The next line without begin and end; call it until LR_None. LR_TooLong comes once for such a line and gives its
  // beginning; the rest is dropped as it comes, so that memory stays bounded.
  ResultT Next(std::string& line);
  bool IsEmpty() const { return m_at >= m_received.size(); }
  void Clear();  // for a new peer, which must not go on with the half line of the old one

 private:
  bool SkipToBegin();
  LineRulesS m_rules;
  std::string m_received;
  size_t m_at = 0;  // what stands before it has been dealt with
  bool m_skips = false;
};

// ---- What stands in a line

std::string ToDecimals(double, int decimals, int width = 0);  // rounded, with zeros in front up to the width; NaN: ""
// A text as one field: cut to so many characters, and a blank where a comma or a control character stood.
std::string ToField(const StringC&, int longest);

uint8_t XorChecksum(std::string_view, uint8_t start = 0);
std::string HexByte(uint8_t, bool upper = true);  // two digits
}
