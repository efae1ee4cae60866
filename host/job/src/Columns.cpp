#include "Columns.h"

namespace ODM {
void ColumnsC::operator()(const std::string& prefix, DbVariantC& v) {
  int type = v.m_type;
  (*this)((prefix + "_type").c_str(), type);
  v.m_type = DbVariantC::ValueTypeT(std::clamp(type, 0, int(DbVariantC::VT_ObjectRef)));
  (*this)((prefix + "_unit").c_str(), v.m_unit);
  (*this)((prefix + "_integer").c_str(), v.m_integer);
  (*this)((prefix + "_real").c_str(), v.m_real);
  (*this)((prefix + "_text").c_str(), v.m_text);
}

namespace {
class WriterC : public ColumnsC {
 public:
  std::vector<std::byte> bytes;

 private:
  void Put(const void* data, size_t size) {
    const auto* from = static_cast<const std::byte*>(data);
    bytes.insert(bytes.end(), from, from + size);
  }
  void PutText(std::string_view text) {
    const uint32_t size = uint32_t(text.size());
    Put(&size, sizeof size);
    Put(text.data(), text.size());
  }
  void Integer(const char*, int64_t& v) override { Put(&v, sizeof v); }
  void Real(const char*, double& v) override { Put(&v, sizeof v); }
  void Text(const char*, StringC& v) override { PutText(v.ToUtf8()); }
  void Narrow(const char*, std::string& v) override { PutText(v); }
  void Bytes(const char*, std::vector<std::byte>& v) override {
    PutText({reinterpret_cast<const char*>(v.data()), v.size()});
  }
};

class ReaderC : public ColumnsC {
 public:
  explicit ReaderC(std::span<const std::byte> bytes) : m_left(bytes) {}

 private:
  bool Take(void* to, size_t size) {
    if (size > m_left.size()) {
      m_left = {};
      return false;
    }
    std::memcpy(to, m_left.data(), size);
    m_left = m_left.subspan(size);
    return true;
  }
  bool TakeText(std::string& text) {
    uint32_t size = 0;
    if (!Take(&size, sizeof size) || size > m_left.size()) return false;
    text.resize(size);
    return Take(text.data(), size);
  }
  void Integer(const char*, int64_t& v) override { Take(&v, sizeof v); }
  void Real(const char*, double& v) override { Take(&v, sizeof v); }
  void Text(const char*, StringC& v) override {
    if (std::string text; TakeText(text)) v = StringC::FromUtf8(text);
  }
  void Narrow(const char*, std::string& v) override { TakeText(v); }
  void Bytes(const char*, std::vector<std::byte>& v) override {
    if (std::string text; TakeText(text)) {
      v.resize(text.size());
      std::memcpy(v.data(), text.data(), text.size());
    }
  }
  std::span<const std::byte> m_left;
};
}

std::vector<std::byte> ToBytes(const std::function<void(ColumnsC&)>& visit) {
  WriterC writer;
  visit(writer);
  return std::move(writer.bytes);
}

void FromBytes(std::span<const std::byte> bytes, const std::function<void(ColumnsC&)>& visit) {
  ReaderC reader(bytes);
  visit(reader);
}
}
