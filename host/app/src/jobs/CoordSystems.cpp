// The coordinate system of a job, and the store of the device with those to choose from.
#include "app/Helpers.h"
#include "base/Cpi.h"
#include "base/Log.h"
#include "base/Zeta.h"
#include "job/CoordSystem.h"
#include "jobs/JobRoles.h"

namespace ABL {
namespace {
using DefinitionT = CVT::CoordSystemDefC;

DefinitionT MakeSystem(const std::wstring& name, const CVT::EllipsoidC& ellipsoid, int projection,
                       std::vector<double> values) {
  DefinitionT system;
  system.name = name;
  system.kind = DefinitionT::CST_Classic;
  system.ellipsoid = ellipsoid;
  system.projection = CVT::ProjectionC{name, projection, std::move(values)};
  return system;
}

// Systems that are exact by their definition alone, without a grid file of the national survey.
std::vector<DefinitionT> GetShippedSystems() {
  constexpr int utm = 2, national = 4, swiss95 = 8, lambertTwoParallels = 8, helmert3d = 1;
  constexpr double degree = ZETA::PI / 180;
  const CVT::EllipsoidC wgs84{L"WGS84", 6378137, 1 / 298.257223563}, grs80{L"GRS80", 6378137, 1 / 298.257222101},
      bessel{L"Bessel 1841", 6377397.155, 1 / 299.1528128};
  std::vector<DefinitionT> systems;
  for (int zone = 1; zone <= 60; ++zone) {
    for (const int south : {0, 1}) {
      const StringC name = StringC::Formatted(L"UTM %02d %s", zone, StringC(south ? L"S" : L"N"));
      systems.push_back(MakeSystem(name.str(), wgs84, utm, {double(south), double(zone)}));
    }
  }
  systems.push_back(MakeSystem(L"Lambert-93", grs80, lambertTwoParallels,
                               {700000, 6600000, 3 * degree, 46.5 * degree, 44 * degree, 49 * degree}));
  systems.push_back(MakeSystem(L"LV95", bessel, national, {swiss95}));
  systems.back().datum =
      CVT::TransformationC{L"CH1903+", helmert3d, {1, 1, 0, 0, 0, 0, 0, 0, -674.374, -15.056, -405.346, 1}, {}};
  return systems;
}

void FillStore(ODM::DbDatabaseC* store) {
  TransactionManagerC transaction(store);
  transaction.Begin();
  for (const DefinitionT& definition : GetShippedSystems()) {
    store->Create<ODM::DbTransformationSetC>()->SetDefinition(definition);
  }
  transaction.Commit();
}

// Names the parts of a system that the job has no more. They stay there until those of the next one take their places.
constexpr const char* LAST_SYSTEM = "LastCoordSystem";

template <class F>
void ForEachPart(F visit) {
  using SystemT = ODM::DbTransformationSetC;
  visit(&SystemT::GetEllipsoid, &SystemT::SetEllipsoid);
  visit(&SystemT::GetProjection, &SystemT::SetProjection);
  visit(&SystemT::GetGeoidModel, &SystemT::SetGeoidModel);
  visit(&SystemT::GetGridShiftModel, &SystemT::SetGridShiftModel);
  visit(&SystemT::GetDatumTransformation, &SystemT::SetDatumTransformation);
  visit(&SystemT::GetProjectedTransformation, &SystemT::SetProjectedTransformation);
  visit(&SystemT::GetLocalTransformation, &SystemT::SetLocalTransformation);
}

void KeepAsLast(const ODM::DbTransformationSetC& system, ODM::DbDatabaseC& job) {
  std::string text = std::to_string(system.GetSystemType());
  ForEachPart([&](auto get, auto) { text += ' ' + std::to_string((system.*get)().GetUniqueId()); });
  job.SetProperty(LAST_SYSTEM, text.c_str());
}
}

ODM::DbTransformationSetRefC GetCoordSystem(ODM::DbDatabaseC& job) {
  ODM::DbTransformationSetIteratorC systems;
  ODM::DbTransformationSetExtentC(job).Select(systems);
  return systems.First() ? systems.GetCurrent() : ODM::DbTransformationSetRefC();
}

void AttachCoordSystem(const ODM::DbTransformationSetRefC& system, ODM::DbDatabaseC& job) {
  auto own = GetCoordSystem(job);
  if (system.IsNull()) {
    if (!own.IsNull()) KeepAsLast(*own, job);
    for (; !own.IsNull(); own = GetCoordSystem(job)) own.Delete();
    return;
  }
  if (own.IsNull()) own = job.Create<ODM::DbTransformationSetC>();
  ODM::CopyCoordSystem(system, own);
}

void BringBackCoordSystem(ODM::DbDatabaseC& job) {
  std::istringstream text(job.GetProperty(LAST_SYSTEM).ToUtf8());
  int type = 0;
  if (!GetCoordSystem(job).IsNull() || !(text >> type)) return;
  const auto system = job.Create<ODM::DbTransformationSetC>();
  system->SetSystemType(type);
  ForEachPart([&]<class T>(auto, void (ODM::DbTransformationSetC::*set)(const ODM::RefC<T>&)) {
    uint32_t part = 0;
    text >> part;
    ((*system).*set)(job.Get<T>(part));
  });
}

Ptr<ODM::DbDatabaseC> OpenCoordSystemStore() {
  constexpr const char* name = "CoordSys";
  constexpr int folderType = 8;
  StringC folder;
  if (!CPI::SensorC::GetInstance()->GetPath(AppSystemInfoC::GetDefaultDevice(), folderType, folder)) return {};
  try {
    auto info = FindJob(name, folder);
    if (!info) {
      ODM::DbDatabaseInfoC wanted;
      wanted.SetJobName(StringC(name));
      wanted.SetDatabaseName(name);
      info = ODM::DbConnectionC(folder).Create(wanted);
    }
    const Ptr<ODM::DbDatabaseC> store = OpenJob(*info);
    if (store && GetCoordSystem(*store).IsNull()) FillStore(store.p);
    return store;
  } catch (const ODM::DbErrorC& error) {
    LOG::ChannelC::Get("Jobs").Write(LOG::Error, "The store of coordinate systems cannot be made: %s", error.what());
    return {};
  }
}
}
