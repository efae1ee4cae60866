#include "model/GVM_Model.h"

#include "app/AppSystemInfo.h"
#include "base/Archive.h"
#include "job/Transaction.h"

namespace GVM {
namespace {
enum ArchiveKeyT { KEY_RefLine = 3, KEY_Grid = 5, KEY_GridPoint = 6 };
constexpr unsigned VERSION = 1;

struct StoredPointS {
  int record = 0;
  StringC job;
  bool operator==(const StoredPointS&) const = default;
};
using StoredLineT = std::array<StoredPointS, 2>;

StoredPointS Describe(const ODM::DbTechnicalPointRefC& point) {
  if (!point.IsValid()) return {};
  return {int(point.GetUniqueId()), point->GetDatabase()->GetJob()->GetName()};
}

bool OpenForReading(CPI::ArchiveC& archive) {
  unsigned long version = 0;
  return archive.Open() && archive.GetVersionNumber(&version) && version == VERSION;
}

StoredLineT ReadLine() {
  StoredLineT line;
  CPI::ConfigSetArchiveC archive(GVM_APP_ID, KEY_RefLine);
  if (!OpenForReading(archive)) return line;
  for (StoredPointS& point : line) {
    if (!archive.Read(point.record) || !archive.Read(point.job)) return {};
  }
  return line;
}

void TakeSpacing(double stored, double& spacing) {
  if (stored >= SPACING_MIN && stored <= SPACING_MAX) spacing = stored;
}
}

GroveMarkModelC::GroveMarkModelC() {
  LoadGrid();
  LoadGridPoint();
}
GroveMarkModelC::~GroveMarkModelC() = default;

ODM::DbDatabaseC* GroveMarkModelC::GetStoringDatabase() {
  if (ODM::DbDatabaseC* control = ABL::ControlDataC::Instance()->GetControlJob()) return control;
  return m_oDataJob.Open(ABL::JobHelperC::JUT_DataJob);
}
std::vector<ODM::DbDatabaseC*> GroveMarkModelC::GetDataJobs() {
  if (ABL::ControlDataC::Instance()->IsUsed()) return ABL::ControlDataC::Instance()->GetJobs();
  ODM::DbDatabaseC* job = GetStoringDatabase();
  if (!job) return {};
  return {job};
}

bool GroveMarkModelC::CreateShiftedRefLine() {
  const GMP::LineC line = m_data.m_oRefLine.GetGeometry();
  if (line.IsEmpty() || !m_data.applyShifts) return false;
  const auto shift = [&](double chainage, const GMP::Point3DC& end, GMP::Point3DC& out) {
    if (line.ComputePointAlongCurve(chainage + m_data.shiftAlong, m_data.shiftAcross, out, GMP::CurveC::eProjAlongCurve,
                                    GMP::CurveC::eExtendBoth) < 0)
      return false;
    out.SetZ(end.GetZ());
    return true;
  };
  GMP::Point3DC from, to;
  return shift(0, *line.GetFromPoint(), from) && shift(line.GetLength(), *line.GetToPoint(), to) &&
         m_data.shiftedRefLine.Create(from, to) >= 0;
}

void GroveMarkModelC::LoadGrid() {
  CPI::ConfigSetArchiveC archive(GVM_APP_ID, KEY_Grid);
  int format = 0;
  double length = 0, width = 0, side = 0, along = 0, across = 0;
  bool apply = false;
  if (!OpenForReading(archive) || !archive.Read(format) || !archive.Read(length) || !archive.Read(width) ||
      !archive.Read(side) || !archive.Read(apply) || !archive.Read(along) || !archive.Read(across))
    return;
  if (format == GF_Rectangular || format == GF_Triangular) m_data.gridFormat = GridFormatT(format);
  TakeSpacing(length, m_data.rectangleLength);
  TakeSpacing(width, m_data.rectangleWidth);
  TakeSpacing(side, m_data.triangleSide);
  if (!std::isfinite(along) || !std::isfinite(across)) return;
  m_data.applyShifts = apply;
  m_data.shiftAlong = along;
  m_data.shiftAcross = across;
}

bool GroveMarkModelC::StoreGrid() const {
  CPI::ConfigSetArchiveC archive(GVM_APP_ID, KEY_Grid);
  archive.SetVersionNumber(VERSION);
  archive.Write(int(m_data.gridFormat));
  for (const double spacing : {m_data.rectangleLength, m_data.rectangleWidth, m_data.triangleSide})
    archive.Write(spacing);
  archive.Write(m_data.applyShifts);
  archive.Write(m_data.shiftAlong);
  archive.Write(m_data.shiftAcross);
  const GMP::LineC& line = m_data.m_oRefLine.GetGeometry();
  for (const GMP::Point3DC* end : {line.GetFromPoint(), line.GetToPoint()}) {
    archive.Write(end ? end->GetX() : 0.0);
    archive.Write(end ? end->GetY() : 0.0);
  }
  return archive.Store();
}

void GroveMarkModelC::LoadGridPoint() {
  CPI::ConfigSetArchiveC archive(GVM_APP_ID, KEY_GridPoint);
  int line = 0, point = 0;
  if (!OpenForReading(archive) || !archive.Read(line) || !archive.Read(point)) return;
  m_calculator.SetLineIndex(line);
  m_calculator.SetPointIndex(point);
}

bool GroveMarkModelC::StoreGridPoint() const {
  CPI::ConfigSetArchiveC archive(GVM_APP_ID, KEY_GridPoint);
  archive.SetVersionNumber(VERSION);
  archive.Write(m_calculator.GetLineIndex());
  archive.Write(m_calculator.GetPointIndex());
  return archive.Store();
}

void GroveMarkModelC::LoadRefLine() {
  m_data.m_oRefLine.Init();
  const StoredLineT line = ReadLine();
  try {
    for (int i = 0; i < 2; ++i) {
      for (ODM::DbDatabaseC* job : GetDataJobs()) {
        if (line[size_t(i)].job.IsEmpty() || job->GetJob()->GetName() != line[size_t(i)].job) continue;
        const auto point = job->Get<ODM::DbTechnicalPointC>(uint32_t(line[size_t(i)].record));
        if (point.IsValid()) m_data.m_oRefLine.SetPoint(i, point);
      }
    }
  } catch (const ODM::DbErrorC&) {
    QTN_REPORT("LoadRefLine");
  }
}

bool GroveMarkModelC::StoreRefLine() {
  const StoredLineT line{Describe(m_data.m_oRefLine.GetPoint(0)), Describe(m_data.m_oRefLine.GetPoint(1))};
  if (line != ReadLine()) {
    m_data.applyShifts = false;
    m_calculator.SetLineIndex(0);
    m_calculator.SetPointIndex(0);
    if (!StoreGrid() || !StoreGridPoint()) return false;  // first: a run that ends here must not shift the new line
  }
  CPI::ConfigSetArchiveC archive(GVM_APP_ID, KEY_RefLine);
  archive.SetVersionNumber(VERSION);
  for (const StoredPointS& point : line) {
    archive.Write(point.record);
    archive.Write(point.job);
  }
  return archive.Store();
}

std::unique_ptr<ModelManagerC> ModelManagerC::m_poSingleton;
ModelManagerC* ModelManagerC::Instance() {
  if (!m_poSingleton) m_poSingleton.reset(new ModelManagerC);
  return m_poSingleton.get();
}
void ModelManagerC::Cleanup() { m_poSingleton.reset(); }
}
