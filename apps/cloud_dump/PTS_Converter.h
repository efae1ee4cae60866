#pragma once
#include "export/run/EXP_BaseConverter.h"

namespace PTS {
// Each scan of the job becomes a text file of its own in the output folder: the number of points, then a line for each
// with its place as scanned, intensity from -2048 to 2047, red, green and blue. A file stands as soon as it is
// complete, so those before a failure stay.
class PTSConverterC : public EXP::BaseConverterC {
 public:
  using BaseConverterC::BaseConverterC;
  // before each run: the user may keep files that exist. Progress would cover the questions
  void ChooseScans();
  void Reset() override;
  StringC GetClosingText() override;

 protected:
  EXP::ResultT CountElements() override;
  EXP::ResultT ExportData() override;
  bool WritePoint(const GMP::Point3DC&, const ODM::DbTechnicalPointRefC&) override;
  bool WriteLine(const ODM::DbFeatureRefC&) override;
  bool WriteArea(const ODM::DbFeatureRefC&) override;

 private:
  struct ScanT {
    StringC name;
    std::filesystem::path source, target;
    uint64_t points;
    bool isKept = false;  // its former file, which is handed over as it is
  };

  std::vector<ScanT> GetAllScans() const;
  bool AskOverwrite(const std::filesystem::path&);
  EXP::ResultT WritePts(const ScanT&);

  std::vector<ScanT> m_scans;
  bool m_overwriteAll = false, m_skipAll = false;  // the user's choice for this run
  uint64_t m_pointsToWrite = 0, m_pointsWritten = 0;
  StringC m_damaged;  // names of scans
};
}
