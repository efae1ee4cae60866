#include "points/SAU_PointCloudBuilder.h"

#include "SAU_Texts.h"
#include "app/SystemState.h"
#include "measure/TblMeasurement.h"
#include "model/SAU_AppDbSettings.h"
#include "model/SAU_Messages.h"
#include "points/SAU_PointCloud.h"
#include "points/SAU_PointFile.h"
#include "points/SAU_PointManagement.h"
#include "points/SAU_Scans.h"

namespace SAU {
namespace {
constexpr int DLG_Menu = 1, MSG_NoMemory = 8006, MSG_Thinned = 8018;
constexpr unsigned ARCHIVE_Menu = 102;
constexpr size_t MOST_POINTS = 900000;
}

PointCloudBuilderController::PointCloudBuilderController(AppModel& model)
    : m_model(model), m_menu(AddDialog(DLG_Menu, std::make_unique<GUIEx::RadioButtonMenuDialog>(), true)) {
  SetTitle(Text(T_SAU_CLOUD_SRC));
  m_menu->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_SAU_CLOUD_SRC));
  m_menu->AddItem(Text(P_SAU_CLOUD_SRC_SCAN_MEAS), PCS_ScanMeas);
  m_menu->AddItem(Text(P_SAU_CLOUD_SRC_SCAN_SELECT), PCS_Scans);
  m_menu->AddItem(Text(P_SAU_CLOUD_SRC_QVBPOINTS), PCS_JobPoints);
  m_menu->AddItem(Text(P_SAU_CLOUD_SRC_SURVEY), PCS_Survey);
  if (model.GetConfigModel()->IsDebug()) {
    m_menu->AddItem(L"_grid_", PCS_Grid);
    m_menu->AddItem(L"_Import points from file_", PCS_File);
  }
  m_menu->RememberChoice(SAU_APP_ID, ARCHIVE_Menu);
  m_onMenu.Attach(m_menu->GetSubject());
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), m_menu);
}

void PointCloudBuilderController::OnMenu(int event, int source) {
  if (event == GUIEx::MENU_Shown) m_menu->ShowItem(PCS_ScanMeas, ScanMeasController::IsOffered());
  if (event == GUIEx::MENU_Confirmed) Choose(source);
}

void PointCloudBuilderController::Choose(int source) {
  if (source == PCS_Survey) {  // none yet
    if (ABL::SystemStateC::Instance()->Query(ABL::SystemStateC::MS_Tps) && !TBL::MeasurementC::CheckSensor(true))
      return;
    m_model.SetComparedCloud({}, m_model.GetJob().GetJobName(), PCS_Survey);
    return static_cast<void>(Close(GUI::EC_KEY_CONT));
  }
  ODM::DbDatabaseC* const job = m_model.GetJob().GetDatabase();  // what was measured lies there
  if (!HoldsChoiceOf(job, GetController(source))) RemoveController(source);
  QTN_ASSERT(Run(source, [&]() -> std::unique_ptr<GUI::ControllerC> {
    if (source == PCS_ScanMeas) return std::make_unique<ScanMeasController>(job);
    if (source == PCS_Scans) return std::make_unique<ScanManagementController>(job, AppDbSettings(job).GetScans(false));
    if (source == PCS_File) return std::make_unique<PointsImporterController>(m_model);
    return std::make_unique<PointManagementController>(job, source == PCS_Grid ? 0 : 1);
  }));
}

void PointCloudBuilderController::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  if (result != GUI::EC_KEY_CONT) return;
  bool isTaken = false;
  if (id == PCS_Grid)
    isTaken = TakeGrid(dynamic_cast<PointManagementController*>(GetController(id))->GetSelectedPoints().points);
  else if (const auto* points = dynamic_cast<PointManagementController*>(GetController(id)))
    isTaken = Take(points->GetSelectedPoints(), points->GetSelectedPoints().points.size(), PCS_JobPoints);
  else if (const auto* chosen = dynamic_cast<ScanManagementController*>(GetController(id)))
    isTaken = TakeScans(chosen->GetScans(), PCS_Scans);
  else if (const auto* measured = dynamic_cast<ScanMeasController*>(GetController(id)))
    isTaken = TakeScans(measured->GetScans(), PCS_ScanMeas);
  else if (const auto* file = dynamic_cast<PointsImporterController*>(GetController(id)))
    isTaken = Take(file->GetPoints(), file->GetPoints().points.size(), PCS_File);
  if (isTaken) Close(GUI::EC_KEY_CONT);
}

bool PointCloudBuilderController::TakeScans(const std::vector<uint32_t>& ids, PointCloudSourceT source) {
  ODM::DbDatabaseC* const job = m_model.GetJob().GetDatabase();
  PointListS points;
  uint64_t total = 0;
  if (!ReadScans(*job, ids, MOST_POINTS, points, total) || points.points.empty()) return false;
  AppDbSettings(job).StoreScans(false, ids);
  return Take(std::move(points), total, source);
}

// Invented points that fill the box of two points, or that of the reference and a little more.
bool PointCloudBuilderController::TakeGrid(const std::vector<Point>& corners) {
  constexpr int steps[] = {40, 36, 38};
  constexpr double margin = 0.01;
  QTN::BoxS box;
  if (corners.size() > 1) {
    box.Add(corners.front());
    box.Add(corners.back());
  } else {
    box = m_model.GetReference()->GetBox();
    const Point more = margin * (box.high - box.low);
    box = {box.low - more, box.high + more};
  }
  const Point size = box.high - box.low;
  if (!IsFinite(size)) return false;  // an endless plane
  PointListS grid{L"Grid", {}, {}};
  for (int x = 0; x <= steps[0]; ++x) {
    for (int y = 0; y <= steps[1]; ++y) {
      for (int z = 0; z <= steps[2]; ++z)
        grid.points.push_back(box.low + Point{size.x * x / steps[0], size.y * y / steps[1], size.z * z / steps[2]});
    }
  }
  const size_t count = grid.points.size();
  return Take(std::move(grid), count, PCS_Grid);
}

bool PointCloudBuilderController::Take(PointListS points, uint64_t total, PointCloudSourceT source) try {
  const size_t given = points.points.size(), count = std::min(given, MOST_POINTS);
  VectorPointCloud cloud;
  cloud.Reserve(count);
  for (size_t i = 0; i < count; ++i) {
    const size_t at = i * given / count;
    cloud.AddPoint(points.points[at], points.sources.empty() ? ODM::KeptPointC() : points.sources[at]);
  }
  m_model.SetComparedCloud(std::move(cloud), points.name, source);
  if (count < total)
    GUI::ShowMessage(GUI::MessageDialogC::MT_Info, MSG_Thinned, Text(M_SAU_POINTS_THINNED, uint32_t(count), total));
  return true;
} catch (const std::bad_alloc&) {
  Warn(MSG_NoMemory, Text(M_SAU_ERR_NO_ENOUGH_RAM_FOR_CLOUD));
  return false;
}
}
