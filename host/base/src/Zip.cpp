#include <zlib.h>

#include <ctime>
#include <fstream>

#include "base/Clock.h"
#include "base/Log.h"
#include "base/Platform.h"
#include "base/SafeFile.h"
#include "base/Zeta.h"

namespace PLT {
namespace {
constexpr std::uint16_t VERSION = 20, VERSION_LARGE = 45;
constexpr std::uint16_t FLAGS = 1 << 3 | 1 << 11;  // sizes follow the data; names are UTF-8
constexpr std::uint32_t IN_EXTRA = 0xFFFFFFFF;     // the value stands in the extra field, where it has 64 bits

struct EntryT {
  std::string name;
  std::uint32_t stamp = 0, checksum = 0;
  std::uint64_t packed = 0, size = 0, offset = 0;
  bool large = false;  // 64 bits for the sizes
};

class ZipFileC {
 public:
  explicit ZipFileC(const std::filesystem::path& path) : m_file(path) {}
  bool IsOpen() const { return m_file.IsOpen(); }

  void AddFolder(const std::string& name, std::uint32_t stamp) {
    m_entries.push_back({name + "/", stamp, 0, 0, 0, m_written, false});
    Header(m_entries.back());
    Sizes(m_entries.back());
  }

  bool AddFile(const std::string& name, std::uint32_t stamp, const std::filesystem::path& path) {
    std::ifstream source(path, std::ios::binary);
    if (!source) return false;
    const bool large = std::filesystem::file_size(path) >= 0xF0000000;  // packing can lengthen it a little
    m_entries.push_back({name, stamp, 0, 0, 0, m_written, large});
    EntryT& entry = m_entries.back();
    Header(entry);
    const std::uint64_t start = m_written;
    const bool read = Deflate(source, entry);
    entry.packed = m_written - start;
    Sizes(entry);
    return read && (large || std::max(entry.size, entry.packed) < IN_EXTRA);
  }

  bool Finish() {
    const std::uint64_t start = m_written;
    for (const EntryT& e : m_entries) Directory(e);
    const std::uint64_t size = m_written - start, end = m_written;
    if (m_entries.size() >= 0xFFFF || end >= IN_EXTRA) {
      Put32(0x06064b50), Put64(44), Put16(VERSION_LARGE), Put16(VERSION_LARGE), Put32(0), Put32(0);
      Put64(m_entries.size()), Put64(m_entries.size()), Put64(size), Put64(start);
      Put32(0x07064b50), Put32(0), Put64(end), Put32(1);
    }
    const auto count = static_cast<std::uint16_t>(std::min<std::size_t>(m_entries.size(), 0xFFFF));
    Put32(0x06054b50), Put16(0), Put16(0), Put16(count), Put16(count);
    Put32(Short(size)), Put32(Short(start)), Put16(0);
    Flush();
    return m_file.Commit();
  }

 private:
  static std::uint32_t Short(std::uint64_t v) {
    return static_cast<std::uint32_t>(std::min<std::uint64_t>(v, IN_EXTRA));
  }

  bool Deflate(std::ifstream& source, EntryT& entry) {
    z_stream stream{};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, -MAX_WBITS, 8, Z_DEFAULT_STRATEGY) != Z_OK)
      return false;
    std::vector<unsigned char> in(1 << 16), out(1 << 16);
    do {
      source.read(reinterpret_cast<char*>(in.data()), static_cast<std::streamsize>(in.size()));
      stream.next_in = in.data();
      stream.avail_in = static_cast<uInt>(source.gcount());
      entry.size += stream.avail_in;
      entry.checksum = static_cast<std::uint32_t>(crc32(entry.checksum, in.data(), stream.avail_in));
      do {
        stream.next_out = out.data();
        stream.avail_out = static_cast<uInt>(out.size());
        deflate(&stream, source ? Z_NO_FLUSH : Z_FINISH);
        Put({reinterpret_cast<const char*>(out.data()), out.size() - stream.avail_out});
      } while (stream.avail_out == 0);
    } while (source);
    deflateEnd(&stream);
    return !source.bad();
  }

  void Common(const EntryT& e, bool large) {
    Put16(large ? VERSION_LARGE : VERSION), Put16(FLAGS), Put16(e.name.ends_with('/') ? 0 : Z_DEFLATED), Put32(e.stamp);
  }
  void Header(const EntryT& e) {
    const std::uint32_t size = e.large ? IN_EXTRA : 0;
    Put32(0x04034b50), Common(e, e.large), Put32(0), Put32(size), Put32(size);
    Put16(static_cast<std::uint16_t>(e.name.size())), Put16(e.large ? 20 : 0), Put(e.name);
    if (e.large) Put16(1), Put16(16), Put64(0), Put64(0);
  }
  void Sizes(const EntryT& e) {
    Put32(0x08074b50), Put32(e.checksum), PutNumber(e.packed, e.large ? 8 : 4), PutNumber(e.size, e.large ? 8 : 4);
  }
  void Directory(const EntryT& e) {
    const bool large = e.large || e.offset >= IN_EXTRA;
    const auto value = [large](std::uint64_t v) { return large ? IN_EXTRA : static_cast<std::uint32_t>(v); };
    Put32(0x02014b50), Put16(3 << 8 | VERSION_LARGE), Common(e, large), Put32(e.checksum), Put32(value(e.packed)),
        Put32(value(e.size));
    Put16(static_cast<std::uint16_t>(e.name.size())), Put16(large ? 28 : 0), Put16(0), Put16(0), Put16(0);
    Put32(e.name.ends_with('/') ? 040755U << 16 | 0x10 : 0100644U << 16), Put32(value(e.offset)), Put(e.name);
    if (large) Put16(1), Put16(24), Put64(e.size), Put64(e.packed), Put64(e.offset);
  }

  void Put16(std::uint16_t v) { PutNumber(v, 2); }
  void Put32(std::uint32_t v) { PutNumber(v, 4); }
  void Put64(std::uint64_t v) { PutNumber(v, 8); }
  void PutNumber(std::uint64_t v, int bytes) {
    std::string text;
    for (; bytes > 0; --bytes, v >>= 8) text += static_cast<char>(v & 0xFF);
    Put(text);
  }
  void Put(std::string_view bytes) {
    m_written += bytes.size();
    m_buffer += bytes;
    if (m_buffer.size() > 1 << 18) Flush();
  }
  void Flush() {
    m_file.Write(m_buffer);
    m_buffer.clear();
  }

  BSS::SafeFileC m_file;
  std::string m_buffer;
  std::uint64_t m_written = 0;
  std::vector<EntryT> m_entries;
};

std::uint32_t Stamp(const std::filesystem::path& path) {
  int year, month, day, hour, minute;
  double second;
  ZETA::MjdToCalendar(ZETA::FromFileTime(std::filesystem::last_write_time(path)), year, month, day, hour, minute,
                      second);
  if (year < 1980) return 1 << 21 | 1 << 16;
  return static_cast<std::uint32_t>(year - 1980) << 25 | month << 21 | day << 16 | hour << 11 | minute << 5 |
         static_cast<int>(second) / 2;
}

// The name inside the archive; empty for what lies outside the base.
std::string NameIn(const std::filesystem::path& base, const std::filesystem::path& path) {
  const std::filesystem::path name = path.lexically_relative(base);
  return name.empty() || *name.begin() == ".." || name == "." ? std::string() : name.string();
}
}

bool ZipFolder(const StringC& archive, const std::vector<StringC>& paths, const StringC& base) {
  namespace fs = std::filesystem;
  const auto clean = [](const StringC& s) {
    const fs::path path = fs::absolute(s.ToPath()).lexically_normal();
    return path.has_filename() ? path : path.parent_path();
  };
  const fs::path target = clean(archive), root = clean(base);
  ZipFileC zip(target);
  if (!zip.IsOpen()) return false;
  const auto add = [&](const fs::path& path) {
    if (path == target || BSS::IsHidden(path)) return true;  // the archive itself
    if (!BSS::LiesIn(path, root) || (fs::is_symlink(path) && fs::is_directory(path))) {
      LOG::ChannelC::Get("Vireo").Write(LOG::Warning, "left out of the archive: %s leads elsewhere", path.string());
      return true;
    }
    const std::string name = NameIn(root, path);
    if (fs::is_directory(path)) {
      if (!name.empty()) zip.AddFolder(name, Stamp(path));
      return true;
    }
    return !name.empty() && fs::is_regular_file(path) && zip.AddFile(name, Stamp(path), path);
  };
  try {
    for (const StringC& each : paths) {
      const fs::path path = clean(each);
      if (path != root && NameIn(root, path).empty()) return false;
      if (!fs::exists(path) || !add(path)) return false;
      if (!fs::is_directory(path)) continue;
      std::vector<fs::path> inside(fs::recursive_directory_iterator{path}, fs::recursive_directory_iterator{});
      std::sort(inside.begin(), inside.end());
      if (!std::all_of(inside.begin(), inside.end(), add)) return false;
    }
  } catch (const fs::filesystem_error&) {
    return false;
  }
  return zip.Finish();
}
}
