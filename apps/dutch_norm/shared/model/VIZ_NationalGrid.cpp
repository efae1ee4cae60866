#include "model/VIZ_NationalGrid.h"

#include "VIZ_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "gui/Message.h"
#include "job/CoordSystem.h"

namespace VIZ {
namespace {
constexpr int MSG_NoCoordSystem = 8006;
using DefinitionT = CVT::CoordSystemDefC;

// From the national datum to the European one: metres, microradians (the frame turns), parts per million. The files
// hold what is missing to the millimetre.
struct NationalGridS {
  const wchar_t* name;
  std::array<double, 3> shift, turn;
  double scale;
  const char *gridFile, *geoidFile;
};
constexpr NationalGridS GRIDS[] = {{L"RDNAPTrans2008",
                                    {565.4171, 50.3319, 465.5524},
                                    {1.9342, -1.6677, 9.1019},
                                    4.0725,
                                    "rdtrans2008.gsb",
                                    "naptrans2008.gtx"},
                                   {L"RDNAPTRANS2018",
                                    {565.7381, 50.4018, 465.2904},
                                    {1.91514, -1.60363, 9.09546},
                                    4.07244,
                                    "nl_nsgi_rdtrans2018.tif",
                                    "nl_nsgi_nlgeo2018.tif"}};

const NationalGridS* FindGrid(const StringC& name) {
  const auto grid = std::find_if(std::begin(GRIDS), std::end(GRIDS), [&](const auto& g) { return name == g.name; });
  return grid == std::end(GRIDS) ? nullptr : grid;
}

bool HasFiles(const NationalGridS& grid) {
  return !CVT::FindGridFile(grid.gridFile).empty() && !CVT::FindGridFile(grid.geoidFile).empty();
}

// The host turns towards the national datum, so the published step is inverted. Angles are that small that their
// products don't count.
CVT::TransformationC MakeDatum(const NationalGridS& grid) {
  constexpr int helmert3d = 1;
  const double scale = 1 / (1 + grid.scale * 1e-6);
  const double x = grid.turn[0] * 1e-6, y = grid.turn[1] * 1e-6, z = grid.turn[2] * 1e-6;
  const auto& t = grid.shift;
  return {L"Amersfoort",
          helmert3d,
          {1, 1, x, y, z, 0, 0, 0, -scale * (t[0] - z * t[1] + y * t[2]), -scale * (z * t[0] + t[1] - x * t[2]),
           -scale * (-y * t[0] + x * t[1] + t[2]), scale},
          {}};
}

DefinitionT MakeDefinition(const NationalGridS& grid) {
  constexpr int national = 4, dutch = 6, geodetic = 2, ellipsoidal = 2;
  DefinitionT system;
  system.name = grid.name;
  system.kind = DefinitionT::CST_Classic;
  system.ellipsoid = CVT::EllipsoidC{L"Bessel 1841", 6377397.155, 1 / 299.1528128};
  system.projection = CVT::ProjectionC{L"RD", national, {dutch}};
  if (HasFiles(grid)) {
    system.gridShift = CVT::GridModelC{L"RD grid", grid.gridFile, geodetic, 1};
    system.geoid = CVT::GridModelC{L"NAP geoid", grid.geoidFile, ellipsoidal, 1};
  } else {
    system.datum = MakeDatum(grid);
  }
  return system;
}

// One that stands in the store already may be better than what can be made here.
ODM::DbTransformationSetRefC GetFromStore(const NationalGridS& grid) {
  ODM::DbDatabaseC* store = ABL::AppSystemInfoC::Instance()->GetCoordSystemStore();
  if (!store) return {};
  ODM::DbTransformationSetIteratorC systems;
  ODM::DbTransformationSetExtentC(*store).Select(systems);
  ODM::DbTransformationSetRefC found;
  for (bool more = systems.First(); more && found.IsNull(); more = systems.Next())
    if (systems.GetCurrent()->GetName() == grid.name) found = systems.GetCurrent();
  if (found.IsValid() && (!found->GetGeoidModel().IsNull() || !HasFiles(grid))) return found;
  const bool isMade = ABL::WriteToJob(store, [&] {
    if (found.IsNull()) found = store->Create<ODM::DbTransformationSetC>();
    found->SetDefinition(MakeDefinition(grid));
    return true;
  });
  return isMade ? found : ODM::DbTransformationSetRefC();
}

void TellWhatIsMissing(const NationalGridS& grid) {
  const auto tell = [](const char* file, TextTokenT text) {
    if (CVT::FindGridFile(file).empty())
      GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, VIZ_APP_ID, text, GUI::MessageDialogC::MBR_Ok, -1, file);
  };
  tell(grid.gridFile, M_VIZ_GRID_SHIFT_UNABLE);
  tell(grid.geoidFile, M_VIZ_GEOIDMODEL_UNABLE);
}
}

void UseNationalGrid(const StringC& name, bool ask) {
  auto* system = ABL::AppSystemInfoC::Instance();
  const NationalGridS* grid = FindGrid(name);
  const StringC former = system->GetCoordSystemName();
  if (!QTN_ASSERT(grid) || !system->IsJobUsed(ABL::AppSystemInfoC::JM_MeasJob)) return;
  using BoxT = GUI::MessageDialogC;
  if (former == name) {  // its files may have come since the job began
    if (!HasFiles(*grid) || !IsNationalGridRough() || !GUI::Ask(0, Text(M_VIZ_ASK_GRID_FILES))) return;
  } else if (!former.IsEmpty()) {
    if (!ask) return GUI::ShowInfo(Text(I_VIZ_SYSTEM_KEPT, former));
    if (!GUI::Ask(0, Text(M_VIZ_ASK_NATIONAL_GRID, former, name))) return;
  }
  const auto record = GetFromStore(*grid);
  if (record.IsValid() && system->SetCoordSystem(record, true))
    TellWhatIsMissing(*grid);
  else
    GUI::ShowMessage(BoxT::MT_Warning, MSG_NoCoordSystem, VIZ_APP_ID, M_VIZ_NO_DEF_COORDSYSTEM, BoxT::MBR_Ok, -1, name);
}

bool IsNationalGridRough() {
  const auto definition = CVT::GetActiveDefinition();
  return FindGrid(StringC(definition->name)) && !definition->geoid;
}
}
