#include "VSC_GroundSystem.h"

#include "job/Transaction.h"

namespace VSC {
namespace {
using SetRefT = ODM::DbTransformationSetRefC;
using TrafoRefT = ODM::DbTransformationRefC;

template <class T>
ODM::RefC<T> Find(ODM::DbDatabaseC& store, const StringC& name) {
  for (const auto& record : ODM::ExtentC<T>(store).Select())
    if (record->GetName() == name) return record;
  return {};
}

bool IsUsed(ODM::DbDatabaseC& store, const TrafoRefT& transformation) {
  for (const auto& record : ODM::DbTransformationSetExtentC(store).Select())
    for (const TrafoRefT& used :
         {record->GetDatumTransformation(), record->GetProjectedTransformation(), record->GetLocalTransformation()})
      if (used == transformation) return true;
  return false;
}

// The steps that the former system of that name had for itself.
void DeleteSteps(ODM::DbDatabaseC& store, const SetRefT& system) {
  const TrafoRefT whole = system->GetProjectedTransformation();
  if (whole.IsNull()) return;
  system->SetProjectedTransformation({});
  if (IsUsed(store, whole)) return;
  std::vector<TrafoRefT> steps;
  if (const auto* hybrid = dynamic_cast<const ODM::DbHybrid3dTrfParamC*>(whole->GetParameter()))
    steps = {hybrid->GetLocationTransformation(), hybrid->GetHeightTransformation()};
  TrafoRefT(whole).Delete();
  for (const TrafoRefT& step : steps)
    if (!step.IsNull() && !IsUsed(store, step)) TrafoRefT(step).Delete();
}

TrafoRefT Create(ODM::DbDatabaseC& store, const StringC& name, const ODM::DbTransformationParamC& parameter) {
  const TrafoRefT made = store.Create<ODM::DbTransformationC>();
  made->SetName(name);
  made->SetParameter(parameter);
  return made;
}

TrafoRefT GetIdentity(ODM::DbDatabaseC& store) {  // shared by all systems without a datum transformation
  const StringC name(L"_NULL");
  if (const TrafoRefT present = Find<ODM::DbTransformationC>(store, name); !present.IsNull()) return present;
  ODM::DbHelmert3dTrfParamC identity;
  identity.SetModel(1);
  identity.SetHeightKind(SDI::CrsC::HK_Ellipsoidal);
  identity.SetScale(1);
  return Create(store, name, identity);
}
}

SetRefT FindSystem(ODM::DbDatabaseC& store, const StringC& name) {
  return Find<ODM::DbTransformationSetC>(store, name);
}

SetRefT StoreGroundSystem(ODM::DbDatabaseC& store, const SetRefT& grid, const StringC& name, double groundFactor,
                          const GroundShiftT& shift, bool withGeoid) {
  ODM::DbTransactionC transaction(&store);
  transaction.Begin();
  const TrafoRefT datum = grid->GetDatumTransformation().IsNull() ? GetIdentity(store) : grid->GetDatumTransformation();
  const auto* helmert = dynamic_cast<const ODM::DbHelmert3dTrfParamC*>(datum->GetParameter());
  const int heightKind = helmert ? helmert->GetHeightKind() : SDI::CrsC::HK_Ellipsoidal;

  SetRefT system = FindSystem(store, name);
  if (system.IsNull()) {
    system = store.Create<ODM::DbTransformationSetC>();
    system->SetName(name);
  } else {
    DeleteSteps(store, system);
    system->SetResidualDistribution(0);
  }
  const StringC planName = name + L"~2d", heightName = name + L"~1d";
  for (const StringC& taken : {name, planName, heightName})
    if (!Find<ODM::DbTransformationC>(store, taken).IsNull()) return {};

  ODM::DbHelmert2dTrfParamC plan;
  plan.SetModel(1);
  plan.SetShiftX(shift.easting);
  plan.SetShiftY(shift.northing);
  plan.SetScale(groundFactor);
  ODM::DbApprox1dTrfParamC height;
  height.SetHeightKind(heightKind);
  height.SetA(shift.height);
  ODM::DbHybrid3dTrfParamC both;
  both.SetHeightKind(heightKind);
  both.SetLocationTransformation(Create(store, planName, plan));
  both.SetHeightTransformation(Create(store, heightName, height));

  system->SetSystemType(CVT::CoordSystemDefC::CST_TwoStep);
  system->SetEllipsoid(grid->GetEllipsoid());
  system->SetProjection(grid->GetProjection());
  system->SetDatumTransformation(datum);
  system->SetProjectedTransformation(Create(store, name, both));
  system->SetLocalTransformation({});
  system->SetGeoidModel(withGeoid ? grid->GetGeoidModel() : ODM::DbGeoidModelRefC());
  system->SetGridShiftModel({});
  transaction.Commit();
  return system;
}
}
