#pragma once
#include "base/Std.h"
#include "brannlib/run/GUIEx_Progress.h"
#include "geometry/Types.h"

namespace EXP {
using ProgressI = GUIEx::ProgressI;

// The progress of an export, with a key to cancel it.
class ExportProgress : public GUIEx::ProgressDialog {
 public:
  explicit ExportProgress(unsigned appId);
};

// Counts what a run has done, for the progress and for the message at the end.
class BaseDataInfoC {
 public:
  // All counters to 0; who listens goes on listening. The path is for the log.
  void Reset(const StringC& outputPath);

  // ---- One element is done. Vertices count towards the next look at the free space.

  void AddPoint();
  void AddLine(unsigned vertices);
  void AddClosedLine(unsigned vertices);
  void AddArea(unsigned vertices);
  void AddTpsMeasurement();
  void AddGpsMeasurement();
  void AddAlignment();
  void AddUnknown();  // anything else, also what gives no record: the progress goes on

  // ---- What the user is told

  unsigned GetPoints() const;
  unsigned GetLines() const;
  unsigned GetClosedLines() const;
  unsigned GetAreas() const;
  unsigned GetSkipped() const;  // left out: without a place, refused by the format, or hidden by the filter
  unsigned GetImageCount() const;
  void SetImageCount(unsigned);
  void SetScansCopied(unsigned);

  // For an exporter's own kind of thing.
  unsigned GetFurtherCount() const;
  void IncrementFurtherCount();

  // ---- Progress

  // The elements that make 100 percent; 0: it does not move by itself.
  unsigned GetMaxElements() const;
  void SetMaxElements(unsigned);
  // Measurements that the walk through the points passes: they count as done from the start.
  void SetCountedMeasurements(unsigned gps, unsigned tps);
  void SetListener(ProgressI*);
  // The phase chooses the caption: 0 exporting, 1 copying scans, 2 copying pictures.
  void SetProgress(unsigned percent, int phase);

  // Where the points of the job lie in its grid; x is the easting.
  const GMP::ExtentC& GetExtent() const;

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
