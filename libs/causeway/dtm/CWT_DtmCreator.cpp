/*
 * Builds a triangle surface from a tunnel design and stores it in a job next to the tunnel job.
 * Create picks the job name, lists the settings as fields and compares them with the record of a
 * job that is already there; if all agree, nothing is built. Otherwise SurfaceC computes the
 * triangles, and only then is a job created or emptied and filled. The record written with the
 * surface is what the next run compares. Database errors end in Create as a status.
 */
#include "causeway/dtm/CWT_DtmCreator.h"

#include "app/JobHelper.h"
#include "app/Jobs.h"
#include "causeway/config/CW_Config.h"
#include "causeway/dtm/CWT_Surface.h"
#include "causeway/task/CWT_TunnelObjectWizardModel.h"
#include "job/Transaction.h"

namespace CWT {
namespace {
using JobsT = ABL::AppSystemInfoC;
using ResultT = TunnelBusinessC::CreationResult;
using VariantT = ODM::DbVariantC;
constexpr wchar_t CREATOR[] = L"Vireo Tunnel app";
constexpr int TERRAIN_JOB = 7;

// What a surface was made of
class DtmJobAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  const char* GetAccessorName() const override { return "TunnelDtmInfo"; }
};

// Over everything that the design says about the surface, the same on each machine
class DigestC {
 public:
  // FNV-1a with 64 bits: XOR first, then multiply, so the order of the bytes counts across all
  // calls.
  void Add(const void* data, size_t size) {
    const auto* bytes = static_cast<const unsigned char*>(data);
    for (size_t i = 0; i < size; ++i) m_value = (m_value ^ bytes[i]) * 0x100000001b3;
  }
  // Takes the bytes without tolerance: 0.0 and -0.0 give different digests, although IsSame takes
  // them as equal. Integers and bools given to Add arrive here too, as doubles.
  void Add(double value) { Add(&value, sizeof value); }
  void Add(const GMP::GeometryBaseC& geometry) {
    const auto bytes = GMP::SaveGeometry(geometry);
    Add(bytes.data(), bytes.size());
  }
  StringC GetText() const { return StringC::Formatted(L"%016llx", static_cast<unsigned long long>(m_value)); }

 private:
  uint64_t m_value = 0xcbf29ce484222325;
};

// Another order here, or one more value, gives other digests for unchanged designs, so stored
// surfaces would be built again.
StringC GetDesignDigest(const TunnelLayerC& layer, const TunnelObjectWizardModelC& task) {
  DigestC digest;
  const std::string name = layer.GetName().ToUtf8();
  digest.Add(name.data(), name.size());
  const auto axis = layer.GetCentreline();
  digest.Add(*axis->GetPolyline());
  RCL::ChainageInfoC chainages;
  RCL::DoubleC from, to;
  axis->GetChainageInfo(chainages);
  for (size_t i = 0; chainages.GetRange(i, from, to); ++i) digest.Add(from.GetDbl()), digest.Add(to.GetDbl());
  for (size_t i = 0; const auto line = layer.GetStringline(i, RCL::LayerC::LS_WithoutCentreline); ++i)
    if (const auto curve = line->GetProfileCurve(); curve && line->IsIncluded()) digest.Add(*curve);
  for (double distance : layer.GetProfileDistances()) digest.Add(distance);
  digest.Add(layer.IsProfileRotationActive());
  for (const auto& record : layer.GetSuperElevations())
    for (double value :
         {record.GetChainage(), record.GetSlopeRight(), record.GetPivotOffset(), record.GetPivotHeight()})
      digest.Add(value);
  // How the task moves it, as far as the record has no field of its own
  const auto pendulum = CW::GetSetting<double>(CW::RoadConfigModelC::MI_PendularLength);
  for (double value : {pendulum, task.GetShiftEndTunnel(), task.GetChainageBeginTunnel().GetValue().GetDbl(),
                       task.GetChainageEndTunnel().GetValue().GetDbl()})
    digest.Add(value);
  for (int value :
       {int(task.GetShiftTunnelMethod()), task.GetChainageBeginTunnel().GetScopeId(),
        task.GetChainageEndTunnel().GetScopeId(), int(task.GetBeforeAfterHoriz()), int(task.GetBeforeAfterVert())})
    digest.Add(value);
  return digest.GetText();
}

// The settings that count, as they stand in the job
std::vector<std::pair<const char*, VariantT>> GetFields(const DtmDefinitionC& definition, const TunnelLayerC& layer,
                                                        const TunnelObjectWizardModelC& task) {
  std::vector<std::pair<const char*, VariantT>> fields;
  const auto addReal = [&](const char* key, double value, int unit = VariantT::U_Length) {
    fields.emplace_back(key, VariantT(VariantT::VT_Real, value, unit));
  };
  // The scope is cut to 16 bits, so an id of -1 would stand in the record as 65535.
  const auto addChainage = [&](const char* key, const char* scopeKey, const RCL::ChainageC& chainage) {
    addReal(key, chainage.GetValue().GetDbl());
    fields.emplace_back(scopeKey, VariantT(VariantT::VT_UShort, chainage.GetScopeId() & 0xFFFF));
  };
  fields.emplace_back("_ProfileType", VariantT(VariantT::VT_Short, int(IsProfileSquare())));
  addReal("_Accuracy", definition.Accuracy, VariantT::U_None);
  // Stored as given: 200 to 100 makes the same surface as 100 to 200, since GetRange orders them,
  // but counts as another setting.
  addReal("_DefChainBegin", definition.Begin, VariantT::U_None);
  addReal("_DefChainEnd", definition.End, VariantT::U_None);
  fields.emplace_back("_ApplyShiftHoriz", VariantT(task.IsApplyShiftHoriz()));
  fields.emplace_back("_ApplyShiftVert", VariantT(task.IsApplyShiftVert()));
  fields.emplace_back("_ApplyShiftTun", VariantT(task.IsApplyShiftTunnel()));
  fields.emplace_back("_ApplyShiftPend", VariantT(task.IsApplyPendularShift()));
  fields.emplace_back("_ShiftHorz", VariantT(VariantT::VT_UChar, int(task.GetShiftHoriz())));
  fields.emplace_back("_ShiftVert", VariantT(VariantT::VT_UChar, int(task.GetShiftVert())));
  addChainage("_ChainageBegHorz", "_ChngBegHzScope", task.GetChainageBeginHoriz());
  addChainage("_ChainageBegVert", "_ChngBegVtScope", task.GetChainageBeginVert());
  addChainage("_ChainageEndHorz", "_ChngEndHzScope", task.GetChainageEndHoriz());
  addChainage("_ChainageEndVert", "_ChngEndVtScope", task.GetChainageEndVert());
  addReal("_ShiftBeginHorz", task.GetShiftBeginHoriz()), addReal("_ShiftBeginVert", task.GetShiftBeginVert());
  addReal("_ShiftEndHorz", task.GetShiftEndHoriz()), addReal("_ShiftEndVert", task.GetShiftEndVert());
  addReal("_ShiftTunnel", task.GetShiftBeginTunnel());
  // Has to stay the last field here, because Create takes it off with pop_back when the surface
  // has gaps.
  fields.emplace_back("_DesignDigest", VariantT(GetDesignDigest(layer, task)));
  return fields;
}

// Reals may differ by less than 1e-6: 0.005 and 0.0050004 are the same, 0.005 and 0.00501 are not.
// Two NaN count as equal, a single one doesn't; the negated >= is true for the NaN that their
// difference gives.
bool IsSame(const VariantT& a, const VariantT& b) {
  if (a.GetValueType() != VariantT::VT_Real || b.GetValueType() != VariantT::VT_Real) return a == b;
  const double x = a.GetReal(), y = b.GetReal();
  return std::isnan(x) == std::isnan(y) && !(std::abs(x - y) >= 1e-6);
}

// ---- The job

std::optional<ODM::DbDatabaseInfoC> FindJob(const StringC& folder, const StringC& name) {
  ODM::DbConnectionC connection(folder);
  ODM::DbDatabaseInfoC info;
  for (bool more = connection.First(info); more; more = connection.Next(info))
    if (info.GetJobName() == name) return info;
  return {};
}

// The name of a job for the surface: one that is free, or that has a former surface. Empty: there is none
StringC ChooseJob(const StringC& tunnel, const StringC& folder, JobsT::eDevicesT device,
                  std::optional<ODM::DbDatabaseInfoC>& present) {
  const auto* active = JobsT::Instance()->GetJobInfo(JobsT::JM_DtmJob);
  const bool isOnDevice = active && JobsT::Instance()->GetJobDevice(JobsT::JM_DtmJob) == device;
  constexpr int ATTEMPTS = 50;
  for (int i = 0; i < ATTEMPTS; ++i) {
    const StringC ending = i == 0 ? StringC(L"_DTM") : StringC::Formatted(L"_DTM_%d", i);
    // The tunnel name is shortened, not the ending, so numbered names stay different. With a limit
    // of 10, Northgate would give Northg_DTM and then Nort_DTM_1.
    const StringC name = tunnel.Left(ODM::DbDatabaseInfoC::MAX_JOB_NAME - ending.GetLength()) + ending;
    present = FindJob(folder, name);
    // A taken name will do only if the job has this creator, because StoreSurface deletes the
    // features in it. The active DTM job on the same device is passed over too.
    if (!present || (present->GetCreator() == StringC(CREATOR) && !(isOnDevice && *present == *active))) return name;
  }
  return {};
}

void StoreSurface(ODM::DbDatabaseC& job, const StringC& name, const Ptr<GMP::TerrainModelC>& terrain,
                  const std::vector<std::pair<const char*, VariantT>>& fields) {
  ODM::DbTransactionC transaction(&job);
  transaction.Begin();
  ODM::DbFeatureIteratorC former;
  ODM::DbFeatureExtentC(job).Select(former);
  // There is no call of Next: the loop counts on Delete to move the iterator on.
  for (bool more = former.First(); more; more = !former.IsAtEnd()) former.Delete();
  auto feature = job.Create<ODM::DbFeatureC>();
  feature->SetName(name), feature->SetFeatureKind(ODM::DbFeatureC::FK_TerrainModel);
  feature->SetGeometry(terrain);
  DtmJobAccessorC record;
  record.Attach(job);
  for (const auto& [key, value] : fields) record.StoreValue(key, value);
  // Create looks for this id before it uses a stored surface again.
  RCL::SelectedLayerAccessorC(&job).StoreSelectedLayerId(feature.GetUniqueId());
  transaction.Commit();
}

// Begin and end in order, as far as the axis goes
bool GetRange(const RCL::StringlineC& axis, const DtmDefinitionC& definition, double& from, double& to) {
  // Starts with the whole axis, which the limits below can only narrow. Equal limits, such as two
  // zeros, keep all of it.
  from = 0, to = axis.GetEndDistance(RCL::ALN_Horizontal).GetDbl();
  RCL::ChainageInfoC info;
  if (!axis.GetChainageInfo(info) || !info.IsValid()) return false;
  if (definition.Begin == definition.End) return true;
  // The smallest and the largest chainage stand for the ends of the tunnel, wherever equations put them
  const auto [lowest, highest] = std::minmax({definition.Begin, definition.End});
  // Only a limit inside the axis is turned into a distance. On chainages 1000 to 1500, a range of
  // 1100 to 2000 starts at 1100 and keeps the end of the axis.
  if (lowest > info.GetMin()) from = CW::FindDistance(axis, lowest);
  if (highest < info.GetMax()) to = CW::FindDistance(axis, highest);
  if (from > to) std::swap(from, to);  // behind an equation the chainages can be smaller
  return true;
}
}

DtmCreatorC::DtmCreatorC(const DtmDefinitionC& definition) : m_definition(definition) {}

// The result keeps its initial status if the task, tunnel job, axis, range, folder or a usable
// name is lacking, if a former job can't be opened, or if no triangle came out.
ResultT DtmCreatorC::Create(const TunnelSetoutMethodI& method, const TunnelLayerC& layer,
                            DtmCreatorProgressI* progress) {
  ResultT result;
  const auto* task =
      dynamic_cast<TunnelObjectWizardModelC*>(CW::ConfigContainerC::Instance()->GetActiveObjectWizardModel());
  const auto axis = layer.GetCentreline();
  ODM::DbDatabaseC* const tunnel = CW::ConfigContainerC::Instance()->GetActiveJob();
  const auto device = CW::ConfigContainerC::Instance()->GetActiveJobDevice();
  StringC folder;
  double from = 0, to = 0;
  if (!task || !tunnel || !axis || !GetRange(*axis, m_definition, from, to) || !JobsT::GetDatabasePath(device, folder))
    return result;
  try {
    std::optional<ODM::DbDatabaseInfoC> present;
    const StringC name = ChooseJob(StringC(tunnel->GetJob()->GetName()), folder, device, present);
    if (name.IsEmpty()) return result;
    auto fields = GetFields(m_definition, layer, *task);
    ABL::JobHelperC job;
    const auto finish = [&](const ODM::DbDatabaseInfoC& info, double chainage) {
      result.Status = TunnelBusinessC::DTM_Made;
      result.Chainage = chainage;
      result.DtmJobName = StringC::FromUtf8(info.GetDatabaseName()), result.DtmJobDevice = device;
      return result;
    };
    // If the job opens but a field differs, it stays open, and the new surface is stored in it
    // further down without opening it again.
    if (present && job.Open(*present, device)) {
      DtmJobAccessorC record;
      uint32_t surface = 0;
      const auto isStored = [&](const auto& field) {
        VariantT value;
        return record.ReadValue(field.first, value) && IsSame(value, field.second);
      };
      if (RCL::SelectedLayerAccessorC(job.GetDatabase()).LoadSelectedLayerId(surface) &&
          record.Attach(*job.GetDatabase(), false) && std::all_of(fields.begin(), fields.end(), isStored)) {
        // Known only after a build, so it isn't among the compared fields and comes from the
        // record.
        return finish(*present, record.GetNumber("_ChainageBegPro"));
      }
    } else if (present) {
      return result;  // damaged, or in use elsewhere
    }

    SurfaceC surface(method, layer, m_definition.Accuracy);
    if (!surface.Build(from, to, progress)) {
      result.Status = TunnelBusinessC::DTM_Stopped;
      return result;
    }
    // No job has been created or changed up to here, so stopping or an empty surface leaves a
    // former one as it was.
    if (surface.GetTerrain()->GetTriangleCount() == 0) return result;
    result.HasGaps = surface.HasGaps();
    if (result.HasGaps) fields.pop_back();  // without the digest it isn't used again
    // These fields must follow pop_back, which would otherwise remove one of them and keep the
    // digest. The surface can begin later than requested, at the first profile.
    RCL::ChainageC begin;
    axis->GetChainage(begin, surface.GetBegin());
    fields.emplace_back("_ChainageBegPro", VariantT(VariantT::VT_Real, begin.GetValue().GetDbl(), VariantT::U_Length));
    fields.emplace_back("_ChngBegProScope", VariantT(VariantT::VT_UShort, begin.GetScopeId() & 0xFFFF));
    fields.emplace_back("_SourceDbName", VariantT(StringC(tunnel->GetJob()->GetName())));

    // Noted before present is filled below, because the error path may delete only a job that was
    // made here.
    const bool isNew = !present;
    if (isNew) {
      ODM::DbDatabaseInfoC info;
      info.SetJobName(name), info.SetCreator(CREATOR), info.SetKind(TERRAIN_JOB);
      present = ODM::DbConnectionC(folder).Create(info);
    }
    try {
      if (!job.IsOpen() && !job.Open(*present, device)) return ResultT();
      StoreSurface(*job.GetDatabase(), layer.GetName(), surface.GetTerrain(), fields);
    } catch (const ODM::DbErrorC&) {
      // Closed first, then deleted if new. The outer handler turns the rethrown error into a
      // status.
      job.Close();
      if (isNew) ABL::JobManagementControllerC::DeleteJob(&*present, device);
      throw;
    }
    return finish(*present, begin.GetValue().GetDbl());
  } catch (const ODM::DbErrorC& error) {
    // Drops what was set so far, such as HasGaps. Other error codes leave the initial status.
    result = ResultT();
    if (error.GetErrorCode() == ODM::DbErrorC::EC_OutOfMemory) result.Status = TunnelBusinessC::DTM_OutOfMemory;
    if (error.GetErrorCode() == ODM::DbErrorC::EC_DiskFull) result.Status = TunnelBusinessC::DTM_DiskFull;
    return result;
  }
}
}
