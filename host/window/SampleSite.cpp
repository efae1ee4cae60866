#include "SampleSite.h"

#include <fstream>

#include "app/AppSystemInfo.h"
#include "app/Jobs.h"
#include "app/Registry.h"
#include "base/Cpi.h"
#include "base/Zeta.h"
#include "geometry/Line.h"
#include "gui/Menu.h"
#include "job/CoordSystem.h"
#include "job/Database.h"
#include "job/Features.h"
#include "job/JobText.h"
#include "job/Points.h"
#include "job/Transaction.h"
#include "measure/Setup.h"
#include "measure/Sim.h"

namespace WND {
namespace {
constexpr const char* JOB_NAME = "Sample site";
constexpr int WINDOW = 9002;

// Easting, northing, height. The hidden corner stands behind the building; a rod with two prisms leans there.
constexpr std::array SITE = {"station 1000 2000 50 h=1.600",
                             "ground 50",
                             "wall 1015 2010 1030 2010 50 56",
                             "wall 1030 2010 1030 2022 50 56",
                             "wall 1030 2022 1015 2022 50 56",
                             "wall 1015 2022 1015 2010 50 56",
                             "prism CP1 985 2030 50.400 pole=1.500",
                             "prism CP2 1042 1985 49.800 pole=1.500",
                             "prism CP3 960 1978 50.100 pole=1.500",
                             "prism Pole 1008 2018 50 pole=2.000",
                             "prism R1 1010 2008 52.000",
                             "prism R2 1010 2008 51.200",
                             "rover 1008 2018 50 pole=2.000"};

void StoreControl(ODM::DbDatabaseC& job, const wchar_t* id, double easting, double northing, double height) {
  ODM::MeasuredPointS point;
  point.pointId = id;
  point.position = SDI::PositionC::InGrid(northing, easting, height);
  point.position.SetCoordinateClass(SDI::PositionC::CC_Control);
  job.StoreMeasuredPoint(point);
}

void StoreShape(ODM::DbDatabaseC& job, const wchar_t* name, int kind, const std::vector<GMP::Point3DC>& corners) {
  Ptr<GMP::Polyline3DC> shape = new GMP::Polyline3DC;
  for (size_t i = 1; i < corners.size(); ++i) shape->AddSegment(GMP::LineC(corners[i - 1], corners[i]));
  const auto feature = job.Create<ODM::DbFeatureC>();
  feature->SetName(name);
  feature->SetFeatureKind(kind);
  feature->SetGeometry(Ptr<GMP::GeometryBaseC>(shape.p));
}

// So that the rover finds the same coordinates as the total station: metres about 47 degrees north, 9 degrees east.
CVT::CoordSystemDefC GetGrid() {
  constexpr double degree = ZETA::PI / 180;
  CVT::CoordSystemDefC grid;
  grid.name = L"Sample grid";
  grid.kind = CVT::CoordSystemDefC::CST_Classic;
  grid.ellipsoid = CVT::EllipsoidC{L"WGS84", 6378137.0, 1 / 298.257223563};
  grid.projection = CVT::ProjectionC{L"TM", 1, {0, 0, 9 * degree, 47 * degree, 0, 1}};
  return grid;
}

// Among the systems of the device, where apps offer it; the job gets a copy.
ODM::DbTransformationSetRefC StoreGrid(ODM::DbDatabaseC& systems) {
  const CVT::CoordSystemDefC grid = GetGrid();
  for (const auto& system : ODM::DbTransformationSetExtentC(systems).Select()) {
    if (system->GetName() == StringC(grid.name)) return system;
  }
  ODM::DbTransactionC writing(&systems);
  writing.Begin();
  const auto system = systems.Create<ODM::DbTransformationSetC>();
  system->SetDefinition(grid);
  writing.Commit();
  return system;
}

bool MakeJob() {
  ABL::JobModelC model(ABL::AppSystemInfoC::GetDefaultDevice());
  model.SetName(StringC(JOB_NAME));
  if (!ABL::JobManagementControllerC::CreateNewJob(&model, false) ||
      !ABL::JobComboBoxC::ActivateJob(&model.GetDBInfo(), model.GetDevice()))
    return false;
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!job) return false;
  ODM::DbTransactionC writing(job);
  writing.Begin();
  StoreControl(*job, L"CP1", 985, 2030, 50.4);
  StoreControl(*job, L"CP2", 1042, 1985, 49.8);
  StoreControl(*job, L"CP3", 960, 1978, 50.1);
  StoreShape(*job, L"Building", ODM::DbFeatureC::FK_Area3D,
             {{1015, 2010, 50}, {1030, 2010, 50}, {1030, 2022, 50}, {1015, 2022, 50}, {1015, 2010, 50}});
  StoreShape(*job, L"Road edge", ODM::DbFeatureC::FK_Line3D,
             {{955, 1990, 50}, {985, 1988, 50}, {1010, 1984, 49.9}, {1045, 1974, 49.7}});
  writing.Commit();
  std::ifstream codes(GUI::GetAppResourceUrl(WINDOW, L"Sample/Codes/Town.txt").ToPath());
  ODM::FillJob(*job, codes);
  ODM::DbDatabaseC* systems = ABL::AppSystemInfoC::Instance()->GetCoordSystemStore();
  return systems && ABL::AppSystemInfoC::Instance()->SetCoordSystem(StoreGrid(*systems), true);
}

// What the apps and this program have in their folders "Sample" lies on the device afterwards. Files of the user stay
// as they are.
void CopySampleFiles() {
  StringC device;
  if (!CPI::SensorC::GetInstance()->GetPath(ABL::AppSystemInfoC::GetDefaultDevice(), CPI::ftRoot, device)) return;
  std::vector<int> ids{WINDOW};
  for (const auto& app : ABL::AppLibrariesC::GetApps()) ids.push_back(app.Id);
  for (const int id : ids) {
    const auto sample = GUI::GetAppResourceUrl(id, L"Sample").ToPath();
    std::error_code error;
    if (!std::filesystem::is_directory(sample, error)) continue;
    constexpr auto how = std::filesystem::copy_options::recursive | std::filesystem::copy_options::skip_existing;
    std::filesystem::copy(sample, device.ToPath(), how, error);
    QTN_ASSERT(!error);
  }
}

bool SetReflectorHeight(float height) {
  TPI::MeasConfigC config;
  if (!config.Get()) return false;
  config.SetReflectorHeight(height);
  return config.Activate();
}
}

bool OpenSampleSite() {
  std::string answer;
  CopySampleFiles();
  SIM::WorldC& world = SIM::WorldC::Instance();
  for (const char* word : SITE) QTN_ASSERT(world.Command(word, answer));
  if (!ABL::GetMeasJob() && !MakeJob()) return false;
  world.Command("crs job", answer);  // a job without a system leaves the site with its own
  TPI::InstrumentSetupC setup;
  if ((!setup.Get() || setup.GetStationId().IsEmpty()) && !world.Command("setup ST1", answer)) return false;
  return world.Command("aim CP1", answer) && SetReflectorHeight(1.5);
}
}
