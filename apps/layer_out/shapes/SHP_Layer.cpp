#include "shapes/SHP_Layer.h"

#include <shapefil.h>

#include "brannlib/run/UTLEx_ThisApp.h"

namespace SHP {
namespace {
constexpr size_t WIDTHS[] = {1, 8, 15, 254};  // of fields, by type; numbers that are longer get their room
constexpr size_t LONGEST_RECORD = 65535;
constexpr int DECIMALS = 4;

// The library closes its files without a word about a full device, so its writing goes through here.
bool s_isBroken = false;

// It goes back to the end mark before each record. What it writes gathers here, or each record would be written alone.
class StreamC {
 public:
  explicit StreamC(std::FILE* file) : m_file(file) {}
  SAOffset Write(const void* data, size_t size) {
    constexpr size_t most = 1 << 20;
    if (m_at < m_start || m_at > m_start + m_waiting.size() || m_waiting.size() > most) {
      if (!Flush()) return 0;
      m_start = m_at;
    }
    const size_t offset = m_at - m_start;
    m_waiting.resize(std::max(m_waiting.size(), offset + size));
    std::memcpy(m_waiting.data() + offset, data, size);
    m_at += size;
    return size;
  }
  SAOffset Read(void* to, size_t size) {
    if (!Flush() || fseeko(m_file, off_t(m_at), SEEK_SET) != 0) return 0;
    const size_t read = std::fread(to, 1, size, m_file);
    m_at += read;
    return read;
  }
  SAOffset Seek(SAOffset to, int from) {
    if (from == SEEK_END && (!Flush() || fseeko(m_file, 0, SEEK_END) != 0)) return SAOffset(-1);
    m_at = to + (from == SEEK_END ? SAOffset(ftello(m_file)) : from == SEEK_CUR ? m_at : 0);
    return 0;
  }
  SAOffset Tell() const { return m_at; }
  bool Flush() {
    const bool isWritten = m_waiting.empty() || (fseeko(m_file, off_t(m_start), SEEK_SET) == 0 &&
                                                 std::fwrite(m_waiting.data(), m_waiting.size(), 1, m_file) == 1);
    if (!isWritten || std::fflush(m_file) != 0) s_isBroken = true;
    m_waiting.clear();
    return !s_isBroken;
  }
  void Close() {
    Flush();
    if (std::fclose(m_file) != 0) s_isBroken = true;
  }

 private:
  std::FILE* m_file;
  SAOffset m_at = 0, m_start = 0;  // where the library is, and where the first of `m_waiting` belongs
  std::string m_waiting;
};
StreamC& Of(SAFile file) { return *reinterpret_cast<StreamC*>(file); }

SAFile OpenFile(const char* name, const char* access) {
  std::FILE* file = std::fopen(name, access);
  return file ? reinterpret_cast<SAFile>(new StreamC(file)) : nullptr;
}
int CloseFile(SAFile file) {
  if (!file) return s_isBroken = true, EOF;
  Of(file).Close();
  delete &Of(file);
  return s_isBroken ? EOF : 0;
}
void ReportError(const char* message) {
  UTLEx::ThisAppC::Log().Write(LOG::Error, "Shapefile: %s", message);
  s_isBroken = true;
}

struct FilesT {
  explicit FilesT(const std::filesystem::path& path, ShapeTypeT type) {
    s_isBroken = false;
    SAHooks hooks;
    SASetupDefaultHooks(&hooks);
    hooks.FOpen = &OpenFile;
    hooks.FClose = &CloseFile;
    hooks.FRead = [](void* to, SAOffset size, SAOffset count, SAFile file) {
      return Of(file).Read(to, size * count) == size * count ? count : 0;
    };
    hooks.FWrite = [](void* data, SAOffset size, SAOffset count, SAFile file) {
      if (file && Of(file).Write(data, size * count) == size * count) return count;
      s_isBroken = true;
      return SAOffset(0);
    };
    hooks.FSeek = [](SAFile file, SAOffset to, int from) { return Of(file).Seek(to, from); };
    hooks.FTell = [](SAFile file) { return Of(file).Tell(); };
    hooks.FFlush = [](SAFile file) { return Of(file).Flush() ? 0 : EOF; };
    hooks.Error = &ReportError;
    shapes = SHPCreateLL(path.c_str(), type, &hooks);
    if (shapes) table = DBFCreateLL(std::filesystem::path(path).replace_extension(".dbf").c_str(), "UTF-8", &hooks);
  }
  ~FilesT() { Close(); }
  FilesT(const FilesT&) = delete;
  FilesT& operator=(const FilesT&) = delete;

  bool Close() {
    if (shapes) SHPClose(std::exchange(shapes, nullptr));
    if (table) DBFClose(std::exchange(table, nullptr));
    return !s_isBroken;
  }
  SHPHandle shapes = nullptr;
  DBFHandle table = nullptr;
};
}

void ShpEntityC::AddVertex(double x, double y, double z) {
  xs.push_back(x);
  ys.push_back(y);
  zs.push_back(std::isfinite(z) ? z : 0);
}
void ShpEntityC::BeginPart() { parts.push_back(int(xs.size())); }

size_t ShpLayerC::GetField(const std::string& name, int type, size_t expected) {
  const size_t count = m_fields.size();
  for (size_t i = 0; i < count; ++i) {  // records are much alike: the first look finds nearly all
    FieldT& field = m_fields[(expected + i) % count];
    if (!IsSameName(field.name, name)) continue;
    field.type = std::max(field.type, type);  // whole numbers fit into real ones, both into texts
    return (expected + i) % count;
  }
  m_fields.push_back({name, type});
  return count;
}

void ShpLayerC::Add(const ShpEntityC& entity) {
  m_xs.insert(m_xs.end(), entity.xs.begin(), entity.xs.end());
  m_ys.insert(m_ys.end(), entity.ys.begin(), entity.ys.end());
  m_zs.insert(m_zs.end(), entity.zs.begin(), entity.zs.end());
  m_parts.insert(m_parts.end(), entity.parts.begin(), entity.parts.end());
  if (entity.GetItems().empty()) GetField("NULL", 0, 0);  // a table without fields is none
  size_t field = 0;
  for (const AttributesC::ItemT& item : entity.GetItems()) {
    field = GetField(item.name, item.type, field);
    if (!item.text.empty()) {
      m_fields[field].longest = std::max(m_fields[field].longest, item.text.size());
      m_values += {char(field & 0xFF), char(field >> 8), char(item.text.size())};
      m_values += item.text;
    }
    ++field;
  }
  m_shapes.push_back({m_xs.size(), m_parts.size(), m_values.size()});
}

std::vector<ShpLayerC::ColumnT> ShpLayerC::GetColumns() const {
  std::vector<ColumnT> columns;
  for (const bool isNarrow : {false, true}) {
    size_t place = 1;  // behind the mark of deleted records
    columns.clear();
    for (const FieldT& field : m_fields) {
      const size_t width = std::max(isNarrow ? 1 : WIDTHS[field.type], field.longest);
      columns.push_back({place, width});
      place += width;
    }
    columns.push_back({place, 0});
    if (place <= LONGEST_RECORD) break;
  }
  return columns;
}

uint64_t ShpLayerC::GetSize() const {
  constexpr uint64_t HEADERS = 300, FIELD = 32, SHAPE = 100, VERTEX = 32;
  return HEADERS + m_fields.size() * FIELD + m_shapes.size() * (GetColumns().back().place + SHAPE) +
         m_xs.size() * VERTEX + m_parts.size() * sizeof(int);
}

void ShpLayerC::FillRecord(size_t shape, const std::vector<ColumnT>& columns, std::string& record) const {
  record.assign(columns.back().place, ' ');
  for (size_t at = m_shapes[shape].value; at < m_shapes[shape + 1].value;) {
    const auto byte = [&] { return size_t(uint8_t(m_values[at++])); };
    const size_t low = byte(), field = low + (byte() << 8), length = byte();
    const bool isText = m_fields[field].type == AttributesC::AT_Text;
    const size_t indent = isText ? 0 : columns[field].width - length;
    m_values.copy(&record[columns[field].place + indent], length, at);
    at += length;
  }
}

EXP::ResultT ShpLayerC::Write(const std::filesystem::path& shp, bool withHeights,
                              const std::function<EXP::ResultT()>& step) const {
  const std::vector<ColumnT> columns = GetColumns();
  if (columns.back().place > LONGEST_RECORD) return EXP::RC_Data;
  FilesT files(shp, m_type);
  if (!files.shapes || !files.table) return EXP::RC_File;
  for (size_t i = 0; i < m_fields.size(); ++i) {
    const int type = m_fields[i].type, decimals = type == AttributesC::AT_Double ? DECIMALS : 0;
    const DBFFieldType kind = type == AttributesC::AT_Integer  ? FTInteger
                              : type == AttributesC::AT_Double ? FTDouble
                                                               : FTString;
    if (DBFAddField(files.table, m_fields[i].name.c_str(), kind, int(columns[i].width), decimals) < 0)
      return EXP::RC_Data;
  }

  std::string record;
  for (size_t i = 0; i + 1 < m_shapes.size(); ++i) {
    if (const EXP::ResultT result = step(); result != EXP::RC_Ok) return result;
    const ShapeT &from = m_shapes[i], &to = m_shapes[i + 1];
    const std::unique_ptr<SHPObject, decltype(&SHPDestroyObject)> shape(
        SHPCreateObject(m_type, -1, int(to.part - from.part), m_parts.data() + from.part, nullptr,
                        int(to.vertex - from.vertex), m_xs.data() + from.vertex, m_ys.data() + from.vertex,
                        withHeights ? m_zs.data() + from.vertex : nullptr, nullptr),
        &SHPDestroyObject);
    if (m_type == ST_PolygonZ) SHPRewindObject(files.shapes, shape.get());  // outer rings run clockwise
    FillRecord(i, columns, record);
    if (SHPWriteObject(files.shapes, -1, shape.get()) < 0 || !DBFWriteTuple(files.table, int(i), record.data()) ||
        s_isBroken)
      return EXP::RC_File;
  }
  return files.Close() ? EXP::RC_Ok : EXP::RC_File;
}
}
