#include "report/SAU_ExportMesh.h"

#include "SAU_Texts.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/files/IO_ReplaceFile.h"
#include "brannlib/run/UTLEx_Space.h"
#include "gui/Message.h"
#include "gui/SimpleCtrls.h"
#include "sections/SAU_Section.h"
#include "surfaces/SAU_Surface.h"

namespace SAU {
namespace {
enum MessageT { MSG_Failed = 8007, MSG_Done = 8015 };
}

const Mesh* GetMeshToExport(const AppModel& model) {
  const SectionsModel* const sections = model.GetSectionsModel();
  const auto reference = model.GetReference();
  const Mesh* const mesh = sections ? sections->Compared.get() : reference ? reference->GetMesh() : nullptr;
  return mesh && mesh->GetTriangleCount() > 0 ? mesh : nullptr;
}

ExportMeshController::ExportMeshController(AppModel& model) : m_model(model) {
  SetTitle(Text(T_SAU_EXPORT_MESH));
  auto page = std::make_unique<GUI::StandardDialogC>();
  m_output = std::make_unique<OutputLinesC>(*page, model, L"*.dxf");
  page->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(H_SAU_EXPORT_MESH));
  StringC name;
  model.GetItemVal(MI_ReferenceName, name);
  m_output->GetFileLine().SetFileName(IO::Path::NormalizeFileName(name) + L".dxf");
  AddDialog(1, std::move(page), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}

void ExportMeshController::OnF1Pressed() {
  constexpr uint64_t frame = 51200, perTriangle = 234;
  const Mesh* const mesh = GetMeshToExport(m_model);
  if (!QTN_ASSERT(mesh) || !m_output->Confirm()) return;
  const StringC path = m_output->GetPath();
  if (!UTLEx::CmdCheckFreeSpace(path, frame + perTriangle * mesh->GetTriangleCount(), true).Execute()) return;
  IO::ReplaceFileC file(path);
  QTN::Calculation3D calculation;
  const auto result = calculation.SaveSurface(QTN::Calculation3D::FK_Dxf, file.GetPath(), *mesh->GetSurface());
  if (result != QTN::RC3_Ok || !file.Commit()) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, MSG_Failed,
                     StringC::Formatted(HostText(HOST_ExportFailed).c_str(), IO::Path::GetFileName(path)));
    return;
  }
  GUI::ShowMessage(GUI::MessageDialogC::MT_Info, MSG_Done,
                   StringC::Formatted(Text(M_SAU_EXPORT_MESH_COMPLETED).c_str(), IO::Path::GetFileName(path)));
  Close(GUI::EC_KEY_CONT);
}
}
