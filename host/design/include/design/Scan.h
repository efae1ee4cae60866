#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "job/Database.h"
#include "records/Media.h"

namespace SIO {
enum ResultT {
  RC_OK = 0,
  RC_NotFound = 1,
  RC_BadFormat = 2,
  RC_Read = 3,
  RC_Write = 4,
  RC_NotOpen = 5,
  RC_Stopped = 6
};

struct SdbPointC {
  double X = 0, Y = 0, Z = 0;
  uint8_t Red = 0, Green = 0, Blue = 0;
  uint16_t Intensity = 0;
};

// receives one point; setters that a subclass leaves alone do nothing
class SdbPointModifierI {
 public:
  virtual ~SdbPointModifierI();
  virtual void SetCoordinates(double x, double y, double z);
  virtual void SetColour(uint8_t r, uint8_t g, uint8_t b);
  virtual void SetIntensity(uint16_t);
};

class SdbPointModifierC : public SdbPointModifierI {
 public:
  void SetPoint(SdbPointC* point) { m_point = point; }

  void SetCoordinates(double x, double y, double z) override;
  void SetColour(uint8_t r, uint8_t g, uint8_t b) override;
  void SetIntensity(uint16_t) override;

 private:
  SdbPointC* m_point = nullptr;
};

class SdbPointIteratorI {
 public:
  virtual ~SdbPointIteratorI();
  virtual SdbPointModifierI& GetCurrent() = 0;
  virtual void Advance() = 0;
};

// appends a zeroed point when asked at the end
template <class PointT, class ModifierT>
class VectorBasedPointIteratorC : public SdbPointIteratorI {
 public:
  // ModifierT has SetPoint(PointT*)
  VectorBasedPointIteratorC(std::vector<PointT>& points, ModifierT& modifier)
      : m_points(points), m_modifier(modifier) {}

  void Reset() { m_next = 0; }  // for a vector that was emptied

  SdbPointModifierI& GetCurrent() override {
    if (m_next >= m_points.size()) m_points.resize(m_next + 1);
    m_modifier.SetPoint(&m_points[m_next]);
    return m_modifier;
  }

  void Advance() override { ++m_next; }

 private:
  std::vector<PointT>& m_points;
  ModifierT& m_modifier;
  size_t m_next = 0;
};

// Reads the points of a scan, block by block. Of a file that was cut off all that is left can be read; its last block
// answers RC_Read.
class SdbReaderC {
 public:
  ResultT Open(const StringC& path);
  ResultT GetNumberOfPoints(uint64_t&) const;
  void Close();
  // the current block
  ResultT ReadPoints(const class SdbBlockIteratorC&, SdbPointIteratorI&, uint64_t& pointsRead);

 private:
  std::shared_ptr<std::FILE> m_file;
  uint64_t m_count = 0;
  bool m_isCutOff = false;
};

class SdbBlockIteratorC {
 public:
  SdbBlockIteratorC(SdbReaderC&, unsigned blockSize);
  bool IsValid() const;
  void Next();

 private:
  friend class SdbReaderC;
  SdbReaderC& m_reader;
  uint64_t m_size, m_block = 0;
};

class SdbWriterC {
 public:
  ResultT Create(const std::filesystem::path&);
  ResultT Add(const SdbPointC*, size_t);
  ResultT Close();

 private:
  std::shared_ptr<std::FILE> m_file;
  uint64_t m_count = 0;
  std::array<double, 6> m_box{};
  bool m_isGood = false;
};

// ---- The file of a scan

// Where it lies: always below the folder of the job, whatever the names in the record say.
std::filesystem::path GetScanPath(ODM::DbDatabaseC&, const SDI::ScanC&);
// A name for a new one, made from that of the scan; no file has it yet.
StringC MakeScanFileName(ODM::DbDatabaseC&, const StringC& scanName);

// ---- Text clouds, `.pts`: numbers parted by blanks, a point a line; in front of them stands how many follow

// step: false stops; `out` stays as it was
ResultT WritePts(const std::filesystem::path& sdb, const std::filesystem::path& out, int decimals,
                 const std::function<bool(uint64_t written)>& step = {});

// For points that belong to no scan.
class PtsWriterC {
 public:
  PtsWriterC(const std::filesystem::path&, int decimals);
  void Add(double x, double y, double z);
  ResultT Close();

 private:
  std::filesystem::path m_path;
  std::shared_ptr<std::FILE> m_file;
  int m_decimals;
  uint64_t m_count = 0;
  bool m_isGood;
};
}
