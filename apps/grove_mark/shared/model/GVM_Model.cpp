#include "model/GVM_Model.h"

#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "base/Archive.h"
#include "brannlib/survey/points/ABLEx_PointRecords.h"
#include "job/Application.h"

namespace GVM {
namespace {
// Older builds had one line for all jobs, and kept it under the first three.
enum ArchiveKeyT { KEY_RefLine = 3, KEY_Grid = 5, KEY_GridPoint = 6, KEY_LastGrid = 7 };
constexpr unsigned VERSION = 1;

struct StoredPointS {
  int record = 0;
  StringC job, id;
  // As it counts by now: it may have been measured again since, or deleted and typed anew.
  ODM::DbTechnicalPointRefC Find(ODM::DbDatabaseC& in) const {
    if (job.IsEmpty() || in.GetJob()->GetName() != job) return {};
    const auto point = in.Get<ODM::DbTechnicalPointC>(uint32_t(record));
    return point.IsValid() ? ODM::KeptPointC(point).Get() : in.FindTechnicalPoint(id, SDI::PositionC::CCF_All);
  }
};
using StoredLineT = std::array<StoredPointS, 2>;

struct SettingsC : ODM::DbGenericResultAccessorC {
  const char* GetAccessorName() const override { return "ApplSettings"; }
  bool Find(ODM::DbDatabaseC* job) {
    const auto application = job ? job->FindApplication(NAME, GVM_APP_ID) : ODM::DbApplicationRefC();
    return application.IsValid() && AttachSettings(application, false);
  }
  static bool Write(ODM::DbDatabaseC* job, const std::function<void(SettingsC&)>& write) {
    return job && ABL::WriteToJob(job, [&] {
             auto application = job->FindApplication(NAME, GVM_APP_ID);
             if (application.IsNull()) application = ABLEx::CreateApplicationEntry(*job, NAME);
             SettingsC settings;
             if (!settings.AttachSettings(application)) return false;
             write(settings);
             return true;
           });
  }
  static constexpr const wchar_t* NAME = L"GroveMarkSettings";
};
constexpr const char *RECORDS[] = {"FirstPoint", "SecondPoint"}, *JOBS[] = {"FirstPointJob", "SecondPointJob"},
                     *IDS[] = {"FirstPointId", "SecondPointId"},
                     *GRID[] = {"GridFormat", "GridLength", "GridWidth",  "GridSide",
                                "IsShifted",  "ShiftAlong", "ShiftAcross"},
                     *TREE[] = {"TreeLine", "TreePoint"};

bool OpenForReading(CPI::ArchiveC& archive) {
  unsigned long version = 0;
  return archive.Open() && archive.GetVersionNumber(&version) && version == VERSION;
}

StoredLineT ReadLine(ODM::DbDatabaseC* job) {
  StoredLineT line;
  if (SettingsC settings; settings.Find(job)) {
    for (size_t i = 0; i < line.size(); ++i)
      if (const StringC name = settings.GetText(JOBS[i]); !name.IsEmpty())
        line[i] = {int(settings.GetNumber(RECORDS[i])), name, settings.GetText(IDS[i])};
    return line;
  }
  CPI::ConfigSetArchiveC archive(GVM_APP_ID, KEY_RefLine);
  if (!OpenForReading(archive)) return line;
  for (StoredPointS& point : line) {
    if (!archive.Read(point.record) || !archive.Read(point.job)) return {};
  }
  return line;
}

// In the order of GRID.
using GridT = std::array<double, std::size(GRID)>;
bool ReadGrid(unsigned key, GridT& grid) {
  CPI::ConfigSetArchiveC archive(GVM_APP_ID, key);
  int format = 0;
  bool isShifted = false;
  const bool isRead = OpenForReading(archive) && archive.Read(format) && archive.Read(grid[1]) &&
                      archive.Read(grid[2]) && archive.Read(grid[3]) && archive.Read(isShifted) &&
                      archive.Read(grid[5]) && archive.Read(grid[6]);
  grid[0] = format, grid[4] = isShifted;
  return isRead;
}

void TakeSpacing(double stored, double& spacing) {
  if (stored >= SPACING_MIN && stored <= SPACING_MAX) spacing = stored;
}
}

GroveMarkModelC::GroveMarkModelC() = default;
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

void GroveMarkModelC::TakeGrid(std::span<const double> grid) {
  for (const GridFormatT format : {GF_Rectangular, GF_Triangular})
    if (grid[0] == int(format)) m_data.gridFormat = format;
  TakeSpacing(grid[1], m_data.rectangleLength);
  TakeSpacing(grid[2], m_data.rectangleWidth);
  TakeSpacing(grid[3], m_data.triangleSide);
  const bool isUsable = std::isfinite(grid[5]) && std::isfinite(grid[6]);
  m_data.applyShifts = isUsable && grid[4] == 1;
  m_data.shiftAlong = isUsable ? grid[5] : 0;
  m_data.shiftAcross = isUsable ? grid[6] : 0;
}

bool GroveMarkModelC::StoreGrid() {
  const GroveMarkModelDataC& d = m_data;
  const GridT grid{double(d.gridFormat),  d.rectangleLength, d.rectangleWidth, d.triangleSide,
                   double(d.applyShifts), d.shiftAlong,      d.shiftAcross};
  CPI::ConfigSetArchiveC archive(GVM_APP_ID, KEY_LastGrid);
  archive.SetVersionNumber(VERSION);
  archive.Write(int(d.gridFormat));
  for (const double spacing : {d.rectangleLength, d.rectangleWidth, d.triangleSide}) archive.Write(spacing);
  archive.Write(d.applyShifts);
  archive.Write(d.shiftAlong);
  archive.Write(d.shiftAcross);
  return archive.Store() && SettingsC::Write(m_settingsJob.p, [&](SettingsC& settings) {
           for (size_t i = 0; i < grid.size(); ++i) settings.SetNumber(GRID[i], grid[i]);
         });
}

bool GroveMarkModelC::StoreGridPoint() {
  return SettingsC::Write(m_settingsJob.p, [this](SettingsC& settings) {
    settings.SetNumber(TREE[0], m_calculator.GetLineIndex());
    settings.SetNumber(TREE[1], m_calculator.GetPointIndex());
  });
}

void GroveMarkModelC::LoadRefLine() {
  m_data.m_oRefLine.Init();
  ODM::DbDatabaseC* storing = GetStoringDatabase();
  const StoredLineT line = ReadLine(storing);
  std::vector<ODM::DbDatabaseC*> jobs = GetDataJobs();
  if (ODM::DbDatabaseC* measuring = ABL::GetMeasJob()) jobs.push_back(measuring);  // the map offers its points, too
  try {
    for (int i = 0; i < 2; ++i) {
      for (ODM::DbDatabaseC* job : jobs)
        if (const auto point = line[size_t(i)].Find(*job); point.IsValid()) m_data.m_oRefLine.SetPoint(i, point);
    }
  } catch (const ODM::DbErrorC&) {
    QTN_REPORT("LoadRefLine");
  }
  if (std::exchange(m_settingsJob, Ptr(storing)) != storing) LoadSettings();
}

void GroveMarkModelC::LoadSettings() {
  GridT grid{};
  std::array<int, 2> tree{};
  if (SettingsC settings; settings.Find(m_settingsJob.p)) {
    for (size_t i = 0; i < grid.size(); ++i) grid[i] = settings.GetNumber(GRID[i]);
    for (size_t i = 0; i < tree.size(); ++i)
      if (const double index = settings.GetNumber(TREE[i]); std::isfinite(index)) tree[i] = int(index);
    TakeGrid(grid);
  } else {
    const ReferenceLineC& line = m_data.m_oRefLine;
    const bool isOfOlderBuild = line.GetPoint(0).IsValid() || line.GetPoint(1).IsValid();
    if ((!isOfOlderBuild && ReadGrid(KEY_LastGrid, grid)) || ReadGrid(KEY_Grid, grid)) TakeGrid(grid);
    CPI::ConfigSetArchiveC archive(GVM_APP_ID, KEY_GridPoint);
    if (!isOfOlderBuild || !OpenForReading(archive) || !archive.Read(tree[0]) || !archive.Read(tree[1])) tree = {};
  }
  m_calculator.SetLineIndex(tree[0]);
  m_calculator.SetPointIndex(tree[1]);
}

bool GroveMarkModelC::StoreRefLine() {
  const std::array points{m_data.m_oRefLine.GetPoint(0), m_data.m_oRefLine.GetPoint(1)};
  ODM::DbDatabaseC* job = GetStoringDatabase();
  m_settingsJob = job;
  const StoredLineT former = ReadLine(job);
  const auto isFormer = [&](size_t i) { return former[i].Find(*points[i]->GetDatabase()) == points[i]; };
  if (!isFormer(0) || !isFormer(1)) {
    m_data.applyShifts = false;
    m_calculator.SetLineIndex(0);
    m_calculator.SetPointIndex(0);
  }
  // All at once: a run that ends here must not shift the new line.
  return job && ABL::WriteToJob(job, [&] {
           return StoreGrid() && StoreGridPoint() && SettingsC::Write(job, [&](SettingsC& settings) {
                    for (size_t i = 0; i < points.size(); ++i) {
                      settings.SetNumber(RECORDS[i], points[i].GetUniqueId());
                      settings.SetText(JOBS[i], points[i]->GetDatabase()->GetJob()->GetName());
                      settings.SetText(IDS[i], points[i]->GetPointId());
                    }
                  });
         });
}

std::unique_ptr<ModelManagerC> ModelManagerC::m_poSingleton;
ModelManagerC* ModelManagerC::Instance() {
  if (!m_poSingleton) m_poSingleton.reset(new ModelManagerC);
  return m_poSingleton.get();
}
void ModelManagerC::Cleanup() { m_poSingleton.reset(); }
}
