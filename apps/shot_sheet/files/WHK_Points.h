#pragma once
#include "base/Obs.h"
#include "base/StringC.h"
#include "files/WHK_DataFolder.h"
#include "geometry/Types.h"

namespace WHK {
enum PointFileKindT {
  PF_Any = 0,
  PF_Tie = 1,      // *.CAL: known points, only read
  PF_Traverse = 2  // *.STA: the stations
};

// Metres; NaN: not set.
struct CsvPointC {
  StringC Name, Filename;
  double Easting = GMP::NaN(), Northing = GMP::NaN(), Height = GMP::NaN();
  bool IsEmpty() const;  // it has no name, or no place
};

// The known points of a survey and its stations. A tie point stands before a station of its name, and of several
// stations of one name the last counts.
class CsvPointCollectionC {
 public:
  // Both anew, from the data folder. Rows that are not whole are left out. False: a file cannot be read, and the points
  // are as before. An empty name: there is no such file.
  bool ReadFrom(const StringC& tieFile, const StringC& traverseFile);
  int GetSkippedCount(PointFileKindT) const;
  const StringC& GetFilename(PointFileKindT) const;

  // ---- New stations

  // Into the traverse file first, then here. False: neither; also for a point without coordinates, or a name with a
  // separator that no tie point has.
  bool AppendPoint(const CsvPointC&);
  // The same in two steps, for additions that belong together: the second once they are kept.
  bool Write(AdditionsC&, const CsvPointC&) const;
  void Add(CsvPointC);

  const StringC& GetPrefix() const { return m_prefix; }
  void SetPrefix(const StringC& prefix) { m_prefix = prefix; }
  StringC GetNewName() const;  // prefix and number, not in use

  // ---- What there is. Pointers are valid until the files are read again

  const CsvPointC* Find(const StringC& name, int kind = PF_Any) const;  // null: none
  int GetCount(int kind) const;                                         // PF_Any: of different names
  const CsvPointC& GetAt(size_t index) const;                           // of those
  std::optional<size_t> GetIndex(const StringC& name) const;

  OBS::SubjectC& GetNotifier() { return m_notifier; }  // (1, 0): points came

 private:
  struct NameS {
    const CsvPointC *tie = nullptr, *station = nullptr;
    size_t index = 0;
  };
  struct FilesS {
    StringC names[2];
    int skipped[2] = {}, counts[2] = {};
    std::deque<CsvPointC> points;
    std::unordered_map<StringC, NameS> byName;
    std::vector<const NameS*> order;  // as they first came
  };
  static void Add(FilesS&, CsvPointC, PointFileKindT);
  static bool Read(FilesS&, PointFileKindT);
  std::unique_ptr<FilesS> m_files = std::make_unique<FilesS>();
  StringC m_prefix;
  OBS::SubjectC m_notifier;
};

// Not empty, and without letters that separate the fields of a file.
bool IsPointName(const StringC&);
// The number at its end counts up, else its last letter: A99, A100; AB, AC; BZ, BAA. Empty: it would be too long.
StringC GetNextName(const StringC&);
}
