#include "report/SAU_ToolsController.h"

#include "SAU_Texts.h"
#include "brannlib/files/IO_Files.h"
#include "design/Scan.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "job/Media.h"
#include "points/SAU_Scans.h"
#include "report/SAU_ExportMesh.h"
#include "report/SAU_ReportController.h"
#include "report/SAU_StatisticsController.h"
#include "sections/SAU_SectionsBuilder.h"
#include "surfaces/SAU_Surface.h"

namespace SAU {
namespace {
constexpr int DLG_Menu = 1, MSG_Unreadable = 8020;
}

bool ToolsController::IsOffered(const AppModel& model) { return model.IsCalculated() || GetMeshToExport(model); }

ToolsController::ToolsController(AppModel& model)
    : m_model(model), m_chosen([this](int event, int tool) {
        if (event == GUI::CE_MenuChosen) Start(tool);
      }) {
  SetTitle(HostText(HOST_Tools));
  auto menu = std::make_unique<GUI::GraphMenuDialogC>();
  const auto add = [&](ToolT tool, const StringC& picture, TextTokenT text, TextTokenT help) {
    const auto url = [&](const wchar_t* end) {
      return GUI::GetAppResourceUrl(SAU_APP_ID, L"ToolsMenu/" + picture + end);
    };
    menu->AddItem(url(L"_$SCALEFACTOR$.png"), url(L"Focus_$SCALEFACTOR$.png"), Text(text), Text(help), nullptr, tool);
  };
  const bool areSectionsOpen = model.GetSectionsModel() != nullptr;
  if (model.IsCalculated()) {
    if (!areSectionsOpen) add(TL_Statistics, L"Statistics", MT_SAU_TOOLS_STATISTICS, H_SAU_TOOLS_STATISTICS);
    add(TL_Report, L"Report", MT_SAU_TOOLS_CREATE_REPORT, H_SAU_TOOLS_CREATE_REPORT);
  }
  if (GetMeshToExport(model)) add(TL_ExportMesh, L"ExportMesh", MT_SAU_TOOLS_EXPORT_MESH, H_SAU_TOOLS_EXPORT_MESH);
  if (!areSectionsOpen && model.IsCalculated() && model.GetReference()->HasSections())
    add(TL_Sections, L"CutSurface", MT_SAU_TOOLS_SECTIONS, H_SAU_TOOLS_SECTIONS);
  m_chosen.Attach(menu->GetSubject());
  AddDialog(DLG_Menu, std::move(menu), true);
  SetFunctionKey(GUI::SHFK6, L" ", this);
}

void ToolsController::Start(int tool) {
  QTN_ASSERT(Run(tool, [&]() -> std::unique_ptr<GUI::ControllerC> {
    if (tool == TL_Statistics) return std::make_unique<StatisticsController>(m_model);
    if (tool == TL_Report) return std::make_unique<ReportController>(m_model);
    if (tool == TL_Sections) return std::make_unique<SectionsBuilderController>(m_model);
    return std::make_unique<ExportMeshController>(m_model);
  }));
}

void ToolsController::OnSHF6Pressed() {
  QTN_ASSERT(Run(TL_Scans, [this] {
    return std::make_unique<ScanManagementController>(m_model.GetJob().GetDatabase(), std::vector<uint32_t>{});
  }));
}

void ToolsController::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  const bool isDone = result == GUI::EC_KEY_CONT;
  if (isDone && id == TL_Scans) WriteScans(dynamic_cast<ScanManagementController*>(GetController(id))->GetScans());
  RemoveController(id);  // as long as there are sections, the other tools write those
  if (isDone) Close(GUI::EC_KEY_CONT);
}

void ToolsController::WriteScans(const std::vector<uint32_t>& ids) const {
  constexpr int decimals = 3;
  ODM::DbDatabaseC& job = *m_model.GetJob().GetDatabase();
  const unsigned device = ABL::AppSystemInfoC::Instance()->GetJobDevice(ABL::AppSystemInfoC::JM_MeasJob);
  for (const uint32_t id : ids) {
    const auto scan = job.Get<ODM::DbScanC>(id);
    if (!scan.IsValid()) continue;
    const StringC file = IO::Path::NormalizeFileName(scan->GetName()) + L".txt";
    const StringC path = IO::Path::Combine(IO::Utils::GetFolderPath(device, IO::F_Data), file);
    if (IO::File::Exists(path) && !GUI::Ask(HOST_AskOverwrite, HostText(HOST_AskOverwrite, file))) continue;
    const bool isDone = SIO::WritePts(SIO::GetScanPath(job, *scan), path.ToPath(), decimals) == SIO::RC_OK;
    GUI::ShowMessage(
        isDone ? GUI::MessageDialogC::MT_Info : GUI::MessageDialogC::MT_Warning, MSG_Unreadable,
        StringC::Formatted(isDone ? Text(M_SAU_FILE_WRITTEN).c_str() : HostText(HOST_ExportFailed).c_str(), file));
  }
}
}
