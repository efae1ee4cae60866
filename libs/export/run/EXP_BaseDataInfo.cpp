#include "export/run/EXP_BaseDataInfo.h"

#include "base/Log.h"

namespace EXP {
namespace {
constexpr unsigned CAPTIONS[] = {HOST_Exporting, HOST_CopyingScans, HOST_CopyingPictures};  // by phase
constexpr unsigned LAST_PERCENT = 99;  // the dialog goes when the run has returned
constexpr unsigned VERTEX_WEIGHT = 2;

LOG::ChannelC& Log() { return LOG::ChannelC::Get("BaseDataInfoDataC"); }
}

ExportProgress::ExportProgress(unsigned appId) {
  SetCaption(StringC(appId, CAPTIONS[0]));
  ShowCancelKey();
}

void BaseDataInfoC::Reset(const StringC& outputPath) {
  ProgressI* listener = m_listener;
  *this = BaseDataInfoC();
  m_listener = listener;
  Log().Write(LOG::Detail, "Export to %s\n", outputPath);
  if (m_listener) m_listener->UpdateProgress(0);
}

void BaseDataInfoC::Count(unsigned& counter, unsigned weight) {
  ++counter;
  m_weight += weight;
  if (m_maximum == 0) return;
  const uint64_t done =
      uint64_t(m_points) + m_lines + m_closedLines + m_areas + m_tps + m_gps + m_alignments + m_unknown;
  const unsigned percent = unsigned(std::min<uint64_t>(done * 100 / m_maximum, LAST_PERCENT));
  if (percent <= m_percent) return;
  Log().Write(LOG::Detail,
              "Points: %u; Lines: %u; Closed Lines: %u; Areas: %u; MeasTPS: %u; MeasGPS: %u; Alignments: %u; "
              "Unknown: %u; Progress: %u; MaxElements: %u\n",
              m_points, m_lines, m_closedLines, m_areas, m_tps, m_gps, m_alignments, m_unknown, percent, m_maximum);
  SetProgress(percent, 0);
}
void BaseDataInfoC::AddPoint() { Count(m_points, 1); }
void BaseDataInfoC::AddTpsMeasurement() { Count(m_tps, 1); }
void BaseDataInfoC::AddGpsMeasurement() { Count(m_gps, 1); }
void BaseDataInfoC::AddAlignment() { Count(m_alignments, 1); }
void BaseDataInfoC::AddUnknown() { Count(m_unknown, 1); }
void BaseDataInfoC::AddLine(unsigned vertices) { Count(m_lines, vertices * VERTEX_WEIGHT); }
void BaseDataInfoC::AddClosedLine(unsigned vertices) { Count(m_closedLines, vertices * VERTEX_WEIGHT); }
void BaseDataInfoC::AddArea(unsigned vertices) { Count(m_areas, vertices * VERTEX_WEIGHT); }

unsigned BaseDataInfoC::GetPoints() const { return m_points; }
unsigned BaseDataInfoC::GetLines() const { return m_lines; }
unsigned BaseDataInfoC::GetClosedLines() const { return m_closedLines; }
unsigned BaseDataInfoC::GetAreas() const { return m_areas; }
unsigned BaseDataInfoC::GetSkipped() const { return m_skipped; }
void BaseDataInfoC::IncrementFurtherCount() { ++m_further; }
unsigned BaseDataInfoC::GetFurtherCount() const { return m_further; }
void BaseDataInfoC::SetImageCount(unsigned count) { m_images = count; }
unsigned BaseDataInfoC::GetImageCount() const { return m_images; }
void BaseDataInfoC::SetScansCopied(unsigned count) { Log().Write(LOG::Detail, "Scans: %u\n", count); }
void BaseDataInfoC::SetMaxElements(unsigned count) { m_maximum = count; }
unsigned BaseDataInfoC::GetMaxElements() const { return m_maximum; }
void BaseDataInfoC::SetCountedMeasurements(unsigned gps, unsigned tps) {
  m_gps = gps;
  m_tps = tps;
}

void BaseDataInfoC::SetListener(ProgressI* listener) { m_listener = listener; }
void BaseDataInfoC::SetProgress(unsigned percent, int phase) {
  m_percent = percent;
  if (!m_listener) return;
  const bool isKnown = phase >= 0 && phase < int(std::size(CAPTIONS));
  if (std::exchange(m_phase, phase) != phase && isKnown) m_listener->SetCaption(HostText(CAPTIONS[phase]));
  m_listener->UpdateProgress(float(percent));
}
const GMP::ExtentC& BaseDataInfoC::GetExtent() const { return m_extent; }
}
