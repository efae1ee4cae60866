#include "calculation/SAU_ReferenceSelection.h"

#include "SAU_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/Jobs.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "ifc/SAU_IfcPage.h"
#include "layers/SAU_DesignLayerPage.h"
#include "model/SAU_AppDbSettings.h"
#include "model/SAU_Messages.h"
#include "points/SAU_PointManagement.h"
#include "points/SAU_Scans.h"
#include "primitives/SAU_PrimitiveBuilder.h"
#include "screens/Marks.h"
#include "surfaces/SAU_Surface.h"
#include "surfaces/SAU_SurfaceImporter.h"
#include "surfaces/SAU_TerrainPage.h"

namespace SAU {
namespace {
using InfoT = ABL::AppSystemInfoC;
constexpr int MSG_NoDesignJob = 5207, CTL_JobSpace = 12;
enum SubMenuT { SUB_Primitives = 25, SUB_Design = 200 };
enum ArchiveT { ARCHIVE_Main = 100, ARCHIVE_Primitives = 101, ARCHIVE_Design = 112 };
const std::map<int, InfoT::JobModeT> DESIGN_JOBS{{RS_RoadLayer, InfoT::JM_RoadJob},
                                                 {RS_TunnelLayer, InfoT::JM_TunnelJob},
                                                 {RS_Dtm, InfoT::JM_DtmJob},
                                                 {RS_DtmMesh, InfoT::JM_DtmJob}};

// The pages of the host for the data job and one more.
std::unique_ptr<ABL::JobSpaceControllerC> MakeJobSpace(InfoT::JobModeT mode) {
  constexpr int dialogId = 10;
  auto space = std::make_unique<ABL::JobSpaceControllerC>();
  space->SetTitle(Text(T_SAU_REF_DESIGN_DATA));
  space->OnInitController();
  auto* pages = dynamic_cast<GUI::TabbedDialogC*>(space->GetDialog(dialogId));
  if (!QTN_ASSERT(pages)) return space;
  for (int i = pages->GetPageCount() - 1; i > 0; --i) {
    if (i != mode - InfoT::JM_DataJob) pages->RemovePage(i);
  }
  pages->SetActivePage(1);
  return space;
}
}

ODM::DbDatabaseInfoC GetDesignInUse(const AppModel& model) {
  int source = RS_Undefined;
  model.GetItemVal(MI_ReferenceSource, source);
  const auto mode = DESIGN_JOBS.find(source);
  const auto* job = mode == DESIGN_JOBS.end() ? nullptr : InfoT::Instance()->GetJobInfo(mode->second);
  return job ? *job : ODM::DbDatabaseInfoC();
}

ReferenceSelectionController::ReferenceSelectionController(AppModel& model) : m_model(model) {
  SetTitle(Text(T_SAU_REF));
  std::vector<EntryS> entries{
      {RS_ScanMeas, Text(P_SAU_REF_SRC_SCAN_MEAS)},    {RS_Scans, Text(P_SAU_REF_SRC_SCAN_SELECT)},
      {RS_JobPoints, Text(P_SAU_REF_SRC_QVBPOINTS)},   {RS_File, Text(P_SAU_REF_SRC_FILE)},
      {SUB_Primitives, Text(P_SAU_REF_SRC_PRIMITIVE)}, {SUB_Design, Text(P_SAU_REF_SRC_DESIGN_DATA)}};
  m_menu = AddMenu(DLG_MainMenu, T_SAU_REF, L_SAU_REF_SRC, ARCHIVE_Main, entries);
  AddMenu(DLG_SubMenuPrimitive, T_SAU_REF_PRIMITIVE, L_SAU_REF_SRC_PRIM, ARCHIVE_Primitives,
          {{RS_PlaneHz, Text(P_SAU_REF_SRC_PRIM_PLANEHZ)},
           {RS_PlaneVt, Text(P_SAU_REF_SRC_PRIM_PLANEVT)},
           {RS_Plane, Text(P_SAU_REF_SRC_PRIM_PLANE)},
           {RS_Cylinder, Text(P_SAU_REF_SRC_PRIM_CYLINDER)},
           {RS_Cone, Text(P_SAU_REF_SRC_PRIM_CONE)}});
  std::vector<EntryS> designs{{RS_RoadLayer, Text(P_SAU_REF_SRC_DESIGN_DATA_ROAD)},
                              {RS_TunnelLayer, Text(P_SAU_REF_SRC_DESIGN_DATA_TUNNEL)},
                              {RS_Ifc, Text(P_SAU_REF_SRC_DESIGN_DATA_IFC)},
                              {RS_Dtm, Text(P_SAU_REF_SRC_DESIGN_DATA_DTM)}};
  if (model.GetConfigModel()->IsDebug()) designs.push_back({RS_DtmMesh, L"_Dtm to mesh"});
  AddMenu(DLG_SubMenuDesign, T_SAU_REF_CHOOSE_DESIGN_DATA, L_SAU_REF_SRC_DESIGN, ARCHIVE_Design, designs);
}

// Who has compared with a shape finds the list of shapes again. Escape leads to all other references.
void ReferenceSelectionController::OnControllerActivated() {
  int source = RS_Undefined;
  m_model.GetItemVal(MI_ReferenceSource, source);
  SetActiveDialog(DLG_MainMenu);
  if (!std::exchange(m_staysAtAll, false) && FindPrimitiveKind(source)) SetActiveDialog(DLG_SubMenuPrimitive);
  ControllerC::OnControllerActivated();
}

GUIEx::RadioButtonMenuDialog* ReferenceSelectionController::AddMenu(DialogT id, unsigned title, unsigned question,
                                                                    unsigned archive,
                                                                    const std::vector<EntryS>& entries) {
  auto* menu = AddDialog(id, std::make_unique<GUIEx::RadioButtonMenuDialog>());
  menu->SetTitle({SAU_APP_ID, title});
  menu->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText({SAU_APP_ID, question});
  for (const EntryS& entry : entries) menu->AddItem(entry.text, entry.source);
  menu->RememberChoice(SAU_APP_ID, archive);
  menu->SetFunctionKey(GUI::FK1, HostText(HOST_Continue), menu);
  m_onMenu.Attach(menu->GetSubject());
  return menu;
}

void ReferenceSelectionController::OnMenu(int event, int source) {
  if (event == GUIEx::MENU_Shown) m_menu->ShowItem(RS_ScanMeas, ScanMeasController::IsOffered());
  if (event == GUIEx::MENU_Confirmed) Choose(source);
}

ODM::DbDatabaseC* ReferenceSelectionController::GetJob() const {
  ODM::DbDatabaseC* const data = ABL::AppSystemInfoC::Instance()->GetJobDatabase(ABL::AppSystemInfoC::JM_DataJob);
  return data ? data : m_model.GetJob().GetDatabase();
}

bool ReferenceSelectionController::HasJob(int source) const {
  const auto mode = DESIGN_JOBS.find(source);
  return mode == DESIGN_JOBS.end() || InfoT::Instance()->GetJobDatabase(mode->second);
}
void ReferenceSelectionController::ChooseJob(int source) {
  GUI::ShowMessage(GUI::MessageDialogC::MT_Info, MSG_NoDesignJob, Text(M_SAU_NO_DESIGN_JOB));
  m_waiting = source;
  RemoveController(CTL_JobSpace);
  QTN_ASSERT(Run(CTL_JobSpace, [source] { return MakeJobSpace(DESIGN_JOBS.at(source)); }));
}

void ReferenceSelectionController::Choose(int source) {
  constexpr size_t forSurface = 3;
  if (source == SUB_Primitives) return static_cast<void>(SetActiveDialog(DLG_SubMenuPrimitive));
  if (source == SUB_Design) return static_cast<void>(SetActiveDialog(DLG_SubMenuDesign));
  if (!HasJob(source)) return ChooseJob(source);
  if (!HoldsChoiceOf(GetJob(), GetController(source))) RemoveController(source);
  QTN_ASSERT(Run(source, [&]() -> std::unique_ptr<GUI::ControllerC> {
    if (const PrimitiveKindS* kind = FindPrimitiveKind(source))
      return std::make_unique<PrimitiveBuilderController>(m_model, *kind);
    if (source == RS_ScanMeas) return std::make_unique<ScanMeasController>(m_model.GetJob().GetDatabase());
    if (source == RS_Scans)
      return std::make_unique<ScanManagementController>(GetJob(), AppDbSettings(GetJob()).GetScans(true));
    if (source == RS_Dtm || source == RS_DtmMesh)
      return std::make_unique<TerrainController>(m_model, ReferenceSourceT(source));
    if (source == RS_RoadLayer || source == RS_TunnelLayer)
      return std::make_unique<DesignLayerController>(m_model, ReferenceSourceT(source));
    if (source == RS_Ifc) return std::make_unique<DesignIfcController>(m_model);
    if (source == RS_File) return std::make_unique<SurfaceImporterController>(m_model);
    return std::make_unique<PointManagementController>(GetJob(), forSurface);
  }));
}

bool ReferenceSelectionController::TakePoints(PointListS points, ReferenceSourceT source) {
  m_model.SetReference(std::make_shared<Surface>(std::move(points.points), std::move(points.sources)), points.name,
                       source);
  if (source == RS_JobPoints) GUI::ShowInfo(Text(I_SAU_POINTS_SELECTED, m_model.GetReference()->GetPointCount()));
  return true;
}
bool ReferenceSelectionController::TakeScans(const std::vector<uint32_t>& ids, ReferenceSourceT source) {
  ODM::DbDatabaseC* const job = source == RS_Scans ? GetJob() : m_model.GetJob().GetDatabase();
  PointListS points;
  uint64_t total = 0;
  if (!ReadScans(*job, ids, SIZE_MAX, points, total) || points.points.empty()) return false;
  AppDbSettings(job).StoreScans(true, ids);
  return TakePoints(std::move(points), source);
}

void ReferenceSelectionController::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  if (result != GUI::EC_KEY_CONT) return;
  if (id == CTL_JobSpace) return Choose(m_waiting);
  bool isTaken = true;  // builders have done it themselves
  if (const auto* points = dynamic_cast<PointManagementController*>(GetController(id)))
    isTaken = TakePoints(points->GetSelectedPoints(), RS_JobPoints);
  else if (const auto* chosen = dynamic_cast<ScanManagementController*>(GetController(id)))
    isTaken = TakeScans(chosen->GetScans(), RS_Scans);
  else if (const auto* measured = dynamic_cast<ScanMeasController*>(GetController(id)))
    isTaken = TakeScans(measured->GetScans(), RS_ScanMeas);
  if (!isTaken) return;
  if (const auto mode = DESIGN_JOBS.find(id); mode != DESIGN_JOBS.end())
    ABL::TellOtherSystemOf(InfoT::Instance()->GetJobDatabase(mode->second));
  else if (id == RS_Scans || id == RS_JobPoints || id == RS_Ifc)
    ABL::TellOtherSystemOf(GetJob());
  Close(GUI::EC_KEY_CONT);
}
}
