#include "surfaces/SAU_MeshTests.h"

#include "app/AppSystemInfo.h"
#include "brannlib/files/IO_Files.h"
#include "calculation/SAU_CalculationCommand.h"
#include "points/SAU_PointFile.h"
#include "surfaces/SAU_Surface.h"

namespace SAU {
namespace {
bool TestFile(const std::filesystem::path& file, const std::filesystem::path& meshes) {
  constexpr int methods[] = {1, 3, 5};
  std::vector<Point> points;
  GUIEx::ProgressDialog progress;
  progress.ShowCancelKey();
  if (ReadPointFile(StringC::FromPath(file), RS_FromPts, 1, points, &progress) != IR_Done) return !progress.IsAborted();
  for (const int method : methods) {
    const StringC name = StringC::FromPath(file.stem());
    progress.SetCaption(StringC::Formatted(L"%s Method %d", name, method));
    Surface surface(points);
    const PrepareResultT result = surface.Prepare({.MeshMethod = method}, &progress);
    if (result == PR_Cancelled) return false;
    if (result != PR_Ready) continue;
    const auto drawing = meshes / StringC::Formatted(L"%s_PREC_%d.dxf", name, method).ToPath();
    QTN::Calculation3D().SaveSurface(QTN::Calculation3D::FK_Dxf, StringC::FromPath(drawing), *surface.GetSurface());
    ProgressStateC state(&progress);
    if (QTN::ComputeDeviations(
            surface, points, {}, [](size_t, const ProjectionData&) {}, &state) == QTN::RC3_Cancelled)
      return false;
  }
  return true;
}
}

void RunMeshTests() {
  const StringC root = IO::Utils::GetFolderPath(ABL::AppSystemInfoC::eSDCard, IO::F_Root);
  const auto folder = (root + L"SA_MeshTests").ToPath();
  std::error_code error;
  if (root.IsEmpty() || !std::filesystem::is_directory(folder, error)) return;
  std::filesystem::create_directory(folder / "meshes", error);
  for (const auto& entry : std::filesystem::directory_iterator(folder, error)) {
    if (entry.path().extension() == ".pts" && !TestFile(entry.path(), folder / "meshes")) return;
  }
}
}
