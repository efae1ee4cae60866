#include "cloud/WPX_QrCode.h"

#include "brannlib/files/IO_StreamWriter.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "results/WPX_ActivityLog.h"

namespace WPX {
namespace {
using BytesT = std::vector<uint8_t>;

// Sizes from 21 to 53 modules, with error correction of level M.
struct VersionS {
  int codewords, blocks, corrections;  // corrections: of each block
};
constexpr VersionS VERSIONS[] = {{26, 1, 10},  {44, 1, 16},  {70, 1, 26},  {100, 2, 18}, {134, 2, 24},
                                 {172, 4, 16}, {196, 4, 18}, {242, 4, 22}, {292, 5, 22}};

// ---- Error correction: Reed and Solomon, in the field of 256 elements with the polynomial 0x11D

uint8_t Multiply(uint8_t a, uint8_t b) {
  unsigned product = 0;
  for (int bit = 7; bit >= 0; --bit) {
    product = (product << 1) ^ (product & 0x80 ? 0x11D : 0);
    if (b >> bit & 1) product ^= a;
  }
  return uint8_t(product);
}

BytesT MakeCorrections(const BytesT& data, int count) {
  BytesT generator(size_t(count), 0);  // without its first coefficient, which is 1
  generator.back() = 1;
  uint8_t root = 1;
  for (int i = 0; i < count; ++i, root = Multiply(root, 2))
    for (size_t j = 0; j < generator.size(); ++j)
      generator[j] = Multiply(generator[j], root) ^ (j + 1 < generator.size() ? generator[j + 1] : 0);
  BytesT rest(size_t(count), 0);
  for (const uint8_t byte : data) {
    const uint8_t factor = byte ^ rest.front();
    std::rotate(rest.begin(), rest.begin() + 1, rest.end());
    rest.back() = 0;
    for (size_t j = 0; j < rest.size(); ++j) rest[j] ^= Multiply(generator[j], factor);
  }
  return rest;
}

// The bytes as they stand: first the data of all blocks by turns, then their corrections.
BytesT Interleave(const BytesT& data, const VersionS& version) {
  const size_t blocks = size_t(version.blocks), shortLength = data.size() / blocks,
               firstLong = blocks - data.size() % blocks;
  std::vector<BytesT> parts, corrections;
  auto from = data.begin();
  for (size_t i = 0; i < blocks; ++i) {
    const auto to = from + std::ptrdiff_t(shortLength + (i >= firstLong));
    parts.emplace_back(from, to);
    corrections.push_back(MakeCorrections(parts.back(), version.corrections));
    from = to;
  }
  BytesT all;
  for (const auto* kind : {&parts, &corrections})
    for (size_t i = 0; i < kind->back().size(); ++i)
      for (const BytesT& part : *kind)
        if (i < part.size()) all.push_back(part[i]);
  return all;
}

// ---- The picture

class CodeC {
 public:
  explicit CodeC(int version)
      : m_version(version),
        m_size(17 + 4 * version),
        m_dark(size_t(m_size), std::vector<bool>(size_t(m_size))),
        m_isFixed(m_dark) {
    for (int i = 0; i < m_size; ++i) {
      Fix(i, 6, i % 2 == 0);
      Fix(6, i, i % 2 == 0);
    }
    for (const auto& [x, y] : {std::pair(3, 3), {m_size - 4, 3}, {3, m_size - 4}}) FixSquares(x, y, 4);
    const std::vector<int> centres = GetAlignments();
    for (const int x : centres)
      for (const int y : centres)
        if (!(x == 6 && y == 6) && !(x == 6 && y == centres.back()) && !(y == 6 && x == centres.back()))
          FixSquares(x, y, 2);
    FixFormat(0);
    FixVersion();
  }

  // From the lower right corner upwards and downwards, in columns of two.
  void Place(const BytesT& bytes) {
    size_t bit = 0;
    for (int right = m_size - 1; right > 0; right -= 2) {
      if (right == 6) --right;
      const bool goesUp = ((right + 1) & 2) == 0;
      for (int step = 0; step < m_size; ++step)
        for (int x = right; x >= right - 1; --x) {
          const int y = goesUp ? m_size - 1 - step : step;
          if (IsFixed(x, y)) continue;
          if (bit < bytes.size() * 8) Set(x, y, bytes[bit / 8] >> (7 - bit % 8) & 1);
          ++bit;
        }
    }
  }

  // Twice the same mask takes it away.
  void Mask(int mask) {
    for (int y = 0; y < m_size; ++y)
      for (int x = 0; x < m_size; ++x)
        if (!IsFixed(x, y) && IsMasked(mask, x, y)) Set(x, y, !m_dark[size_t(y)][size_t(x)]);
    FixFormat(mask);
  }

  // How much a reader may be disturbed: runs of one colour, and squares.
  int GetPenalty() const {
    const auto at = [this](int x, int y) { return bool(m_dark[size_t(y)][size_t(x)]); };
    int penalty = 0;
    for (const bool isRow : {true, false})
      for (int line = 0; line < m_size; ++line)
        for (int i = 1, run = 1; i <= m_size; ++i) {
          const auto module = [&](int place) { return isRow ? at(place, line) : at(line, place); };
          if (i < m_size && module(i) == module(i - 1)) {
            ++run;
            continue;
          }
          if (run >= 5) penalty += run - 2;
          run = 1;
        }
    for (int y = 1; y < m_size; ++y)
      for (int x = 1; x < m_size; ++x)
        if (at(x, y) == at(x - 1, y) && at(x, y) == at(x, y - 1) && at(x, y) == at(x - 1, y - 1)) penalty += 3;
    return penalty;
  }

  const std::vector<std::vector<bool>>& GetRows() const { return m_dark; }

 private:
  static bool IsMasked(int mask, int x, int y) {
    switch (mask) {
      case 0:
        return (x + y) % 2 == 0;
      case 1:
        return y % 2 == 0;
      case 2:
        return x % 3 == 0;
      case 3:
        return (x + y) % 3 == 0;
      case 4:
        return (x / 3 + y / 2) % 2 == 0;
      case 5:
        return x * y % 2 + x * y % 3 == 0;
      case 6:
        return (x * y % 2 + x * y % 3) % 2 == 0;
      default:
        return ((x + y) % 2 + x * y % 3) % 2 == 0;
    }
  }
  std::vector<int> GetAlignments() const {
    if (m_version == 1) return {};
    if (m_version < 7) return {6, m_size - 7};
    return {6, 2 * m_version + 8, m_size - 7};
  }

  bool IsFixed(int x, int y) const { return m_isFixed[size_t(y)][size_t(x)]; }
  void Set(int x, int y, bool dark) { m_dark[size_t(y)][size_t(x)] = dark; }
  void Fix(int x, int y, bool dark) {
    Set(x, y, dark);
    m_isFixed[size_t(y)][size_t(x)] = true;
  }
  // Squares one inside the other, as far as they lie in the picture.
  void FixSquares(int centreX, int centreY, int radius) {
    for (int y = std::max(centreY - radius, 0); y <= std::min(centreY + radius, m_size - 1); ++y)
      for (int x = std::max(centreX - radius, 0); x <= std::min(centreX + radius, m_size - 1); ++x) {
        const int ring = std::max(std::abs(x - centreX), std::abs(y - centreY));
        Fix(x, y, radius == 4 ? ring != 2 && ring != 4 : ring != 1);
      }
  }
  static unsigned AppendRemainder(unsigned value, unsigned polynomial, int bits) {
    unsigned rest = value << bits;
    for (int i = std::bit_width(rest) - 1; i >= bits; --i)
      if (rest >> i & 1) rest ^= polynomial << (i - bits);
    return value << bits | rest;
  }
  void FixFormat(int mask) {  // level M is 0
    const unsigned format = AppendRemainder(unsigned(mask), 0x537, 10) ^ 0x5412;
    for (int i = 0; i < 15; ++i) {
      const bool dark = format >> i & 1;
      if (i < 8)
        Fix(8, i + (i >= 6), dark);
      else
        Fix(i == 8 ? 7 : 14 - i, 8, dark);
      if (i < 8)
        Fix(m_size - 1 - i, 8, dark);
      else
        Fix(8, m_size - 15 + i, dark);
    }
    Fix(8, m_size - 8, true);
  }
  void FixVersion() {
    if (m_version < 7) return;
    const unsigned version = AppendRemainder(unsigned(m_version), 0x1F25, 12);
    for (int i = 0; i < 18; ++i) {
      const int far = m_size - 11 + i % 3, near = i / 3;
      Fix(far, near, version >> i & 1);
      Fix(near, far, version >> i & 1);
    }
  }

  const int m_version, m_size;
  std::vector<std::vector<bool>> m_dark, m_isFixed;
};
}

std::vector<std::vector<bool>> MakeQrCode(std::string_view text) {
  const auto getRoom = [](const VersionS& v) { return size_t(v.codewords - v.blocks * v.corrections); };
  const auto* version = std::ranges::find_if(VERSIONS, [&](const auto& v) { return text.size() + 2 <= getRoom(v); });
  if (version == std::end(VERSIONS)) return {};
  // Four bits say that bytes follow, eight how many; four bits at the end, then filling.
  BytesT data{uint8_t(0x40 | text.size() >> 4)};
  for (size_t i = 0; i <= text.size(); ++i) {
    const unsigned before = i == 0 ? unsigned(text.size()) : uint8_t(text[i - 1]);
    const unsigned next = i < text.size() ? uint8_t(text[i]) : 0;
    data.push_back(uint8_t(before << 4 | next >> 4));
  }
  for (uint8_t filling = 0xEC; data.size() < getRoom(*version); filling ^= 0xEC ^ 0x11) data.push_back(filling);

  CodeC code(int(version - VERSIONS) + 1);
  code.Place(Interleave(data, *version));
  const auto getPenalty = [&](int mask) {
    CodeC masked = code;
    masked.Mask(mask);
    return masked.GetPenalty();
  };
  constexpr std::array masks{0, 1, 2, 3, 4, 5, 6, 7};
  code.Mask(std::ranges::min(masks, {}, getPenalty));
  return code.GetRows();
}

StringC MakeQrPicture(std::string_view text) {
  const auto rows = MakeQrCode(text);
  if (rows.empty()) return {};
  constexpr size_t margin = 4;
  const size_t size = rows.size() + 2 * margin;
  std::string path;
  for (size_t y = 0; y < rows.size(); ++y)
    for (size_t x = 0; x < rows.size(); ++x)
      if (rows[y][x]) path += StrFormatA("M%u %uh1v1h-1z", x + margin, y + margin);
  // The name belongs to the text: pictures are kept by their name.
  const StringC file = IO::Path::Combine(
      ActivityLog::GetFolder(), StringC::Formatted(L"address_%08x.svg", uint32_t(std::hash<std::string_view>()(text))));
  try {
    IO::StreamWriterC picture(file, false);
    picture.Write(StrFormatA("<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"%u\" height=\"%u\" viewBox=\"0 0 %u "
                             "%u\"><path fill=\"#fff\" d=\"M0 0h%uv%uh-%uz\"/><path d=\"%s\"/></svg>",
                             size, size, size, size, size, size, size, path)
                      .c_str());
    picture.Close();
    return file;
  } catch (const std::exception& error) {
    UTLEx::ThisAppC::Log().Write(LOG::Error, "%s: %s", file, error.what());
    return {};
  }
}
}
