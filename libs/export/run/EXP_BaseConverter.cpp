#include "export/run/EXP_BaseConverter.h"

#include "app/Points.h"
#include "base/SafeFile.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "design/Scan.h"
#include "export/content/EXP_CommonFunctions.h"
#include "export/run/EXP_Failure.h"
#include "export/run/EXP_Images.h"
#include "geometry/Cvt.h"
#include "job/CoordSystem.h"
#include "job/Filters.h"
#include "job/Measurement.h"
#include "job/Media.h"
#include "job/PointList.h"
#include "job/Transaction.h"

namespace EXP {
namespace {
constexpr uint64_t WEIGHT_BETWEEN_CHECKS = 500;  // of the free space
constexpr unsigned ELEMENTS_PER_TRANSACTION = 51;
constexpr unsigned LINES_AND_AREAS = ODM::DbFeatureC::LINES | ODM::DbFeatureC::AREAS;
enum PhaseT { PH_Scans = 1, PH_Pictures = 2 };
constexpr int ANY_CLASS = 0x1FF, GNSS = 3;

// The numbers of a job are read in its own coordinate system; the survey goes on in that of the job in work.
class JobSystemC {
 public:
  JobSystemC() : m_former(CVT::GetActiveDefinition()) {}
  ~JobSystemC() { CVT::SetActiveDefinition(m_former); }
  JobSystemC(const JobSystemC&) = delete;
  JobSystemC& operator=(const JobSystemC&) = delete;

  static void Activate(ODM::DbDatabaseC& job) {
    CVT::SetActiveDefinition(std::make_shared<CVT::CoordSystemDefC>(ODM::ReadCoordSystem(job)));
  }

 private:
  std::shared_ptr<const CVT::CoordSystemDefC> m_former;
};

FileCopyC ListScans(ODM::DbDatabaseC& job) {
  const std::filesystem::path folder = (job.GetPath() + job.GetJob()->GetSubFolder()).ToPath();
  FileCopyC files;
  for (const auto& scan : ODM::DbScanExtentC(job).Select()) {
    if (scan->GetScanDataFileName().IsEmpty()) continue;  // defined, not measured
    const auto path = SIO::GetScanPath(job, *scan);
    if (BSS::LiesIn(path, folder)) files.Add(path, path.filename());
  }
  return files;
}
}

BaseConverterC::BaseConverterC(BaseConfigC& config) : m_roExportConfig(config) {}
BaseConverterC::~BaseConverterC() = default;

void BaseConverterC::Reset() {
  m_output.Drop();
  m_output.m_committed.clear();
  m_points.reset();
  m_sinceRenewal = 0;
  m_roExportConfig.GetDataInfo().Reset(m_roExportConfig.GetOutputPath());
}
void BaseConverterC::SetPointFilter(const ABL::DMPointFilterSettingC& filter) { m_filter = filter; }
void BaseConverterC::SetProgressListener(ProgressI* listener) { m_roExportConfig.GetDataInfo().SetListener(listener); }
void BaseConverterC::SetProgress(unsigned percent, int phase) {
  m_roExportConfig.GetDataInfo().SetProgress(percent, phase);
}
StringC BaseConverterC::GetClosingText() { return {}; }

// ---------------------------------------------------------------- the run

ResultT BaseConverterC::Convert() {
  Reset();
  const StringC folder = m_roExportConfig.GetOutputPath();
  ODM::DbDatabaseC* job = m_roExportConfig.GetJobDataBase();
  if (!job || !job->IsOpen()) return RC_NoJob;
  std::error_code error;
  if (!std::filesystem::is_directory(folder.ToPath(), error)) return RC_File;
  if (CheckSpace(0) != RC_Ok) return RC_NoSpace;

  const JobSystemC system;
  struct DropT {
    OutputSetC& output;
    ~DropT() { output.Drop(); }
  } const drop{m_output};
  try {
    JobSystemC::Activate(*job);
    return RunSteps();
  } catch (...) {
    return ToResult(folder);
  }
}

ResultT BaseConverterC::RunSteps() {
  for (const auto step :
       {&BaseConverterC::CountElements, &BaseConverterC::SetupGeometryUnits, &BaseConverterC::ExportData}) {
    if (const ResultT result = (this->*step)(); result != RC_Ok) return result;
  }
  if (!m_output.Commit()) return GetFileFailure(m_roExportConfig.GetOutputPath());
  return CopyMedia();
}

ResultT BaseConverterC::CountElements() {
  ODM::DbDatabaseC& job = *m_roExportConfig.GetJobDataBase();
  const auto isOn = [this](int item) { return m_roExportConfig.IsExportItemOn(item); };
  ODM::DbFeatureStatusFilterC present(0, ODM::DbFeatureC::DELETED);
  ODM::DbFeatureKindFilterC drawn(LINES_AND_AREAS);
  const ODM::DbFeatureFilterListC features{&present, &drawn};
  ODM::DbTechPointSensorFilterC gnss(GNSS);
  const ODM::DbTechnicalPointFilterListC measuredByGnss{&gnss};

  unsigned count = 0;
  if (isOn(E_EXP_Points)) count += unsigned(GetPoints().GetItemCount());
  if (isOn(E_EXP_Lines) || isOn(E_EXP_Areas)) count += ODM::DbFeatureExtentC(job).Count(&features);
  if (isOn(E_EXP_Images)) count += ODM::DbImgImageInstanceExtentC(job).Count();
  if (isOn(E_EXP_ImageGroups)) count += ODM::DbImgImageGroupExtentC(job).Count();
  if (isOn(E_EXP_FreeCodes)) count += ODM::DbFreeCodeExtentC(job).Count();
  if (isOn(E_EXP_ApplicationResults)) count += ODM::DbApplicationExtentC(job).Count();
  const unsigned tps = isOn(E_EXP_TpsMeasurements) ? ODM::DbTPSMeasurementExtentC(job).Count() : 0;
  const unsigned gps = isOn(E_EXP_GpsMeasurements) ? ODM::DbTechnicalPointExtentC(job).Count(&measuredByGnss) : 0;
  BaseDataInfoC& info = m_roExportConfig.GetDataInfo();
  info.SetMaxElements(count + tps + gps);
  info.SetCountedMeasurements(gps, tps);
  return RC_Ok;
}

ResultT BaseConverterC::SetupGeometryUnits() {
  ODM::DbDatabaseC& job = *m_roExportConfig.GetJobDataBase();
  GMP::ExtentC& extent = m_roExportConfig.GetDataInfo().m_extent;
  SDI::CoordinatePointC low, high;
  if (job.GetJob()->GetMeasSettings()->GetExtent(low, high)) {
    for (const auto& corner : {low, high})
      extent.Add(GMP::ToPoint(SDI::PositionC::InGrid(corner.GetOrd1(), corner.GetOrd2(), corner.GetOrd3())));
  }
  // The job knows where its places in the grid lie. Those in other systems, as a receiver measures them, are converted.
  ODM::DbTransactionC transaction(&job);
  transaction.Begin(false);
  ODM::DbTechPointStatusFilterC present(0, ODM::DbTechnicalPointC::TS_Deleted);
  ODM::DbTechPointOtherSystemFilterC outsideGrid(SDI::CrsC::CS_Grid);
  const ODM::DbTechnicalPointFilterListC filter{&present, &outsideGrid};
  for (const auto& point : ODM::DbTechnicalPointExtentC(job).Select(&filter)) {
    if (const ResultT result = CheckProgress(); result != RC_Ok) return result;
    GMP::Point3DC place;
    if (CommonFunctionsC::GetPoint3dFromTechPointRef(point, place)) extent.Add(place);
  }
  return RC_Ok;
}

ResultT BaseConverterC::ExportData() {
  static constexpr struct {
    int item;
    ResultT (BaseConverterC::*walk)();
  } walks[] = {{E_EXP_Points, &BaseConverterC::ExportPoints},
               {E_EXP_Lines, &BaseConverterC::ExportLines},
               {E_EXP_Areas, &BaseConverterC::ExportAreas},
               {E_EXP_TpsMeasurements, &BaseConverterC::ExportTpsMeasurements},
               {E_EXP_GpsMeasurements, &BaseConverterC::ExportGpsMeasurements},
               {E_EXP_FreeCodes, &BaseConverterC::ExportFreeCodes},
               {E_EXP_ApplicationResults, &BaseConverterC::ExportApplicationResults}};
  if (const ResultT result = WriteHeader(); result != RC_Ok) return result;
  for (const auto& [item, walk] : walks) {
    if (!m_roExportConfig.IsExportItemOn(item)) continue;
    if (const ResultT result = (this->*walk)(); result != RC_Ok) return result;
  }
  const int kind = m_roExportConfig.GetJobDataBase()->GetInfo().GetKind();
  if (kind >= ODM::DbJobC::SK_Road && kind <= ODM::DbJobC::SK_Tunnel) {
    if (const ResultT result = ExportJobKindData(); result != RC_Ok) return result;
  }
  return WriteFooter() ? RC_Ok : RC_File;
}

ResultT BaseConverterC::ExportTpsMeasurements() { return RC_Ok; }
ResultT BaseConverterC::ExportGpsMeasurements() { return RC_Ok; }
ResultT BaseConverterC::ExportFreeCodes() { return RC_Ok; }
ResultT BaseConverterC::ExportApplicationResults() { return RC_Ok; }
ResultT BaseConverterC::ExportJobKindData() { return RC_Ok; }
ResultT BaseConverterC::WriteHeader() { return RC_Ok; }
bool BaseConverterC::WritePointsHeader() { return true; }
bool BaseConverterC::WritePointsFooter() { return true; }
bool BaseConverterC::WriteLinesHeader() { return true; }
bool BaseConverterC::WriteLinesFooter() { return true; }
bool BaseConverterC::WriteAreasHeader() { return true; }
bool BaseConverterC::WriteAreasFooter() { return true; }
bool BaseConverterC::WriteFooter() { return true; }
void BaseConverterC::OnNoLineWritten() {}
bool BaseConverterC::ExportPointsWithoutPosition(const ODM::DbTechnicalPointRefC&) { return false; }

// ---------------------------------------------------------------- walks

ABL::PointListIteratorC& BaseConverterC::GetPoints() {
  if (!m_points) {
    ABL::DMPointFilterSettingC everything;
    everything.SetPointMode(ABL::PM_All);
    everything.SetSort(ABL::PS_OldestFirst);
    everything.SetClassMask(ANY_CLASS);
    auto points = std::make_unique<ABL::PointListIteratorC>(nullptr, m_filter.value_or(everything));
    if (!points->SetDatabase(m_roExportConfig.GetJobDataBase()))  // it would be empty, and the export with it
      throw ODM::DbErrorC(ODM::DbErrorC::EC_Io, "The points cannot be read");
    m_points = std::move(points);
  }
  return *m_points;
}

const StringC& BaseConverterC::GetPresentPointId() { return GetPoints().GetElementStr(); }

unsigned BaseConverterC::CountEveryPoint(unsigned classes, int16_t mode) const {
  std::set<uint32_t> found;
  ODM::ForEachPointRow(*m_roExportConfig.GetJobDataBase(), [&](const ODM::PointRowS& row) {
    if (!(row.status & ODM::DbTechnicalPointC::TS_Deleted) &&
        SDI::PositionC::ClassToMask(row.coordinateClass) & classes)
      found.insert(mode == ABL::PM_All ? row.id : row.pointId);
  });
  return unsigned(found.size());
}

// A filter stays set until the user thinks of it, that of the job, too: what they hide is told as left out.
unsigned BaseConverterC::CountFilteredOut() {
  constexpr unsigned KNOWN_CLASSES = 254;
  if (!m_filter) return 0;
  const unsigned every = CountEveryPoint(KNOWN_CLASSES, m_filter->GetPointMode());
  return every - std::min(every, unsigned(GetPoints().GetItemCount()));
}

bool BaseConverterC::IsWanted(const ODM::DbTechnicalPointRefC& point) const {
  const auto& only = m_roExportConfig.m_onlyPoints;
  return point.IsInDB() && !m_roExportConfig.IsPointExcluded(point.GetUniqueId()) &&
         (!only || only->contains(point.GetUniqueId()));
}

ResultT BaseConverterC::ExportPoints() {
  ABL::PointListIteratorC& points = GetPoints();
  ODM::DbTransactionC transaction(m_roExportConfig.GetJobDataBase());
  transaction.Begin(false);
  bool hasHeader = false;
  m_roExportConfig.GetDataInfo().m_skipped += CountFilteredOut();
  points.Reset();
  for (bool more = points.GetItemCount() > 0; more; more = points.Advance()) {
    if (const ResultT result = CheckProgress(); result != RC_Ok) return result;
    const ODM::DbTechnicalPointRefC point = points.GetPointRef();
    if (!IsWanted(point)) continue;
    GMP::Point3DC place;
    if (!CommonFunctionsC::GetPoint3dFromTechPointRef(point, place) && !ExportPointsWithoutPosition(point)) {
      ++m_roExportConfig.GetDataInfo().m_skipped;
      continue;
    }
    if (!std::exchange(hasHeader, true) && !WritePointsHeader()) return RC_File;
    if (!WritePoint(place, point)) ++m_roExportConfig.GetDataInfo().m_skipped;
  }
  return !hasHeader || WritePointsFooter() ? RC_Ok : RC_File;
}

ResultT BaseConverterC::ExportLines() { return ExportFeatures(false); }
ResultT BaseConverterC::ExportAreas() { return ExportFeatures(true); }

ResultT BaseConverterC::ExportFeatures(bool closed) {
  const bool asAreas = closed && m_roExportConfig.IsAreasAsAreas();
  const HooksT hooks = asAreas ? HooksT{&BaseConverterC::WriteAreasHeader, &BaseConverterC::WriteAreasFooter}
                               : HooksT{&BaseConverterC::WriteLinesHeader, &BaseConverterC::WriteLinesFooter};
  ODM::DbDatabaseC& job = *m_roExportConfig.GetJobDataBase();
  ODM::DbTransactionC transaction(&job);
  transaction.Begin(false);
  ODM::DbFeatureStatusFilterC present(0, ODM::DbFeatureC::DELETED);
  ODM::DbFeatureKindFilterC kinds(closed ? LINES_AND_AREAS : ODM::DbFeatureC::LINES);
  const ODM::DbFeatureFilterListC filter{&present, &kinds};
  bool hasHeader = false;
  unsigned written = 0;
  for (const auto& feature : ODM::DbFeatureExtentC(job).Select(&filter)) {
    if (const ResultT result = CheckProgress(); result != RC_Ok) return result;
    if (feature.IsNull() || feature->IsClosed() != closed) continue;
    if (!std::exchange(hasHeader, true) && !(this->*hooks.header)()) return RC_File;
    if (ABL::LinesAreasManagerC::HasAllCorners(feature) && (asAreas ? WriteArea(feature) : WriteLine(feature)))
      ++written;
    else
      ++m_roExportConfig.GetDataInfo().m_skipped;
  }
  if (!hasHeader) return RC_Ok;
  if (!closed && written == 0) OnNoLineWritten();
  return (this->*hooks.footer)() ? RC_Ok : RC_File;
}

ResultT BaseConverterC::CheckProgress() {
  BaseDataInfoC& info = m_roExportConfig.GetDataInfo();
  if (info.m_listener && info.m_listener->IsAborted()) return RC_Cancelled;
  if (info.m_weight > WEIGHT_BETWEEN_CHECKS) {
    info.m_weight = 0;
    if (CheckSpace(0) != RC_Ok) return RC_NoSpace;
  }
  ODM::DbTransactionC* transaction = ODM::DbTransactionC::Current();
  if (!QTN_ASSERT(transaction && transaction->Is_active()) || ++m_sinceRenewal < ELEMENTS_PER_TRANSACTION) return RC_Ok;
  m_sinceRenewal = 0;
  if (!transaction->IsReadOnly()) return RC_Ok;  // the caller's own: what it wrote would be lost
  transaction->End();
  transaction->Begin(false);
  return RC_Ok;
}

// ---------------------------------------------------------------- files

ResultT BaseConverterC::CheckSpace(uint64_t bytes) {
  m_bytesToWrite = bytes;
  return GetFreeSpace(m_roExportConfig.GetOutputPath()) < SPACE_MARGIN + bytes ? RC_NoSpace : RC_Ok;
}

std::filesystem::path BaseConverterC::NewFile(const std::filesystem::path& target) {
  return m_output.NewFile(target.empty() ? m_roExportConfig.GetOutputPathPlusFileName().ToPath() : target);
}
OutputSetC& BaseConverterC::GetOutput() { return m_output; }
bool BaseConverterC::IsWithImages() const {
  return m_roExportConfig.IsExportItemOn(E_EXP_Images) && m_roExportConfig.IsCopyImages();
}

ResultT BaseConverterC::CopyFiles(const FileCopyC& files, const std::filesystem::path& target, int phase,
                                  unsigned& copied) {
  const uint64_t size = files.GetTotalSize();
  if (size == 0) return RC_Ok;
  if (CheckSpace(size) != RC_Ok) return RC_NoSpace;
  BaseDataInfoC& info = m_roExportConfig.GetDataInfo();
  info.SetProgress(0, phase);
  const int count = files.Copy(target, info.m_listener);
  copied += unsigned(std::max(count, 0));
  for (const auto& name : files.GetNames()) m_output.AddFinished(target / name);
  return count < 0 ? RC_Cancelled : RC_Ok;
}

ResultT BaseConverterC::CopyPictures(ImageHandleBaseC& images, const std::filesystem::path& folder) {
  unsigned copied = 0;
  const ResultT result = CopyFiles(images, folder, PH_Pictures, copied);
  m_roExportConfig.GetDataInfo().SetImageCount(copied);
  return result;
}

ResultT BaseConverterC::CopyMedia() {
  const std::filesystem::path target =
      m_roExportConfig.GetOutputPath().ToPath() / m_roExportConfig.GetTargetFolderName().ToPath();
  unsigned pictures = 0, scans = 0;
  ResultT result = RC_Ok;
  if (IsWithImages()) {
    ImageHandleC images;
    if (images.Init(m_roExportConfig.GetJobDataBase())) result = CopyFiles(images, target, PH_Pictures, pictures);
  }
  if (result == RC_Ok && m_roExportConfig.IsExportItemOn(E_EXP_ImageGroups) && m_roExportConfig.IsCopyImages()) {
    ImageGroupHandleC groups;
    if (groups.Init(m_roExportConfig.GetJobDataBase())) result = CopyFiles(groups, target, PH_Pictures, pictures);
  }
  m_roExportConfig.GetDataInfo().SetImageCount(pictures);
  if (result == RC_Ok && m_roExportConfig.IsExportItemOn(E_EXP_Scans) && m_roExportConfig.IsCopyScans())
    result = CopyFiles(ListScans(*m_roExportConfig.GetJobDataBase()), target, PH_Scans, scans);
  m_roExportConfig.GetDataInfo().SetScansCopied(scans);
  return result;
}
}
