#pragma once
#include "base/Std.h"
#include "brannlib/run/GUIEx_Progress.h"
#include "geometry/Types.h"

namespace EXP {
using ProgressI = GUIEx::ProgressI;  // UpdateProgress, SetCaption, IsAborted

// with the cancel key : else nobody could stop a run
class ExportProgress : public GUIEx::ProgressDialog {
 public:
  explicit ExportProgress(unsigned appId);
};

class BaseDataInfoC {
 public:
  void Reset(const StringC& outputPath);  // all to 0; the listener hears 0
  void AddPoint();
  void AddTpsMeasurement();
  void AddGpsMeasurement();
  void AddAlignment();
  void AddUnknown();
  // weight 2 a vertex for the space test
  void AddLine(unsigned vertices);
  void AddClosedLine(unsigned vertices);
  void AddArea(unsigned vertices);
  // skipped: left out by the format
  unsigned GetPoints() const;
  unsigned GetLines() const;
  unsigned GetClosedLines() const;
  unsigned GetAreas() const;
  unsigned GetSkipped() const;
  // CloudDump: files written
  void IncrementFurtherCount();
  unsigned GetFurtherCount() const;
  // also SetImagesCopied
  void SetImageCount(unsigned);
  unsigned GetImageCount() const;
  void SetScansCopied(unsigned);
  void SetMaxElements(unsigned);
  unsigned GetMaxElements() const;
  void SetCountedMeasurements(unsigned gps, unsigned tps);
  // phase 0 exporting, 1 copying scans, 2 copying pictures: captions 7330, 8530, 8489
  void SetListener(ProgressI*);
  void SetProgress(unsigned percent, int phase);
  const GMP::ExtentC& GetExtent() const;  // of the job, x easting: drawing limits

 private:
  friend class BaseConverterC;
  void Count(unsigned& counter, unsigned weight);
  unsigned m_points = 0, m_lines = 0, m_closedLines = 0, m_areas = 0, m_skipped = 0, m_further = 0, m_images = 0;
  unsigned m_tps = 0, m_gps = 0, m_alignments = 0, m_unknown = 0, m_maximum = 0, m_percent = 0;
  int m_phase = 0;
  uint64_t m_weight = 0;  // written since the free space was asked
  ProgressI* m_listener = nullptr;
  GMP::ExtentC m_extent;
};
}
