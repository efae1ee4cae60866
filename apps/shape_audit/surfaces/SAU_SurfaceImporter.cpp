#include "surfaces/SAU_SurfaceImporter.h"

#include "SAU_Texts.h"
#include "brannlib/files/IO_Files.h"
#include "calculation/SAU_CalculationCommand.h"
#include "model/SAU_Messages.h"
#include "points/SAU_PointCloud.h"
#include "surfaces/SAU_Surface.h"

namespace SAU {
namespace {
enum MessageT { MSG_NoData = 8011, MSG_Unreadable = 8010, MSG_NoMemory = 8006, MSG_Done = 8021 };
enum KeyT { KEY_Choice = 105, KEY_File = 108 };
using CalculationT = QTN::Calculation3D;

// The mesh in metres.
std::shared_ptr<CalculationT::Surface> Scale(const CalculationT::Surface& from, double factor) {
  uint32_t count = 0;
  from.GetNumberTriangles(count);
  std::vector<Point> corners;
  std::array<Point, 3> triangle;
  for (uint32_t i = 0; i < count; ++i) {
    from.GetTriangle(i, triangle);
    for (const Point& corner : triangle) corners.push_back(factor * corner);
  }
  std::vector<uint32_t> indices(corners.size());
  std::iota(indices.begin(), indices.end(), 0);
  auto scaled = std::make_shared<CalculationT::Surface>();
  scaled->SetTriangles(corners, indices);
  return scaled;
}

ImportResultT LoadMesh(const StringC& path, CalculationT::FileKindT kind, double factor,
                       std::shared_ptr<ReferenceI>& mesh) {
  GUIEx::ProgressDialog progress;
  progress.ShowCancelKey();
  ProgressStateC state(&progress);
  auto surface = std::make_shared<CalculationT::Surface>();
  uint32_t errors = 0, count = 0;
  const QTN::ResultT result = CalculationT().LoadSurface(kind, path, *surface, errors, &state);
  if (result == QTN::RC3_Cancelled) return IR_Cancelled;
  if (result == QTN::RC3_OutOfMemory) throw std::bad_alloc();
  if (!QTN::isSuccess(result)) return IR_Failed;
  if (factor != 1) surface = Scale(*surface, factor);
  surface->GetNumberTriangles(count);
  if (count == 0) return IR_NoData;
  mesh = std::make_shared<Mesh>(std::move(surface));
  return IR_Done;
}
}

ImportResultT SurfaceImporterController::ImportFile(const StringC& path, int kind, double factor,
                                                    std::shared_ptr<ReferenceI>& reference, size_t* leftOut) {
  constexpr size_t forSurface = 3;
  if (kind == RS_FromDxf3DFace) return LoadMesh(path, CalculationT::FK_Dxf, factor, reference);
  if (kind == RS_FromStl) return LoadMesh(path, CalculationT::FK_Stl, factor, reference);
  std::vector<Point> points;
  if (kind == RS_FromDxfCorners || kind == RS_FromDxfPoints) {
    if (!QTN::ReadDxfPoints(path.ToPath(), kind == RS_FromDxfCorners, points)) return IR_Failed;
    std::erase_if(points, [](const Point& point) { return !IsFinite(point); });
    for (Point& point : points) point = factor * point;
  } else {
    GUIEx::ProgressDialog progress;
    progress.ShowCancelKey();
    const ImportResultT result = ReadPointFile(path, kind, factor, points, &progress, leftOut);
    if (result != IR_Done) return result;
  }
  if (points.size() < forSurface) return IR_NoData;
  reference = std::make_shared<Surface>(std::move(points));
  return IR_Done;
}

SurfaceImporterController::SurfaceImporterController(AppModel& model) : m_model(model) {
  SetTitle(Text(T_SAU_REF_IMP));
  auto page = std::make_unique<GUI::StandardDialogC>();
  m_lines = std::make_unique<FileLinesC>(
      *page, model, MI_ImpFileType,
      std::vector<FileLinesC::FormS>{{RS_FromDxf,
                                      V_SAU_REF_IMP_FILETYPE_DXF,
                                      L"*.dxf",
                                      {{RS_FromDxf3DFace, V_SAU_REF_IMP_DXF_3DFACE},
                                       {RS_FromDxfCorners, V_SAU_REF_IMP_DXF_3DFACE_VERTEX},
                                       {RS_FromDxfPoints, V_SAU_REF_IMP_DXF_POINT}}},
                                     {RS_FromPts, V_SAU_REF_IMP_FILETYPE_PTS, L"*.pts", {}},
                                     {RS_FromXy, V_SAU_REF_IMP_FILETYPE_ASCII_XY, L"*.*", {}},
                                     {RS_FromYx, V_SAU_REF_IMP_FILETYPE_ASCII_YX, L"*.*", {}}},
      KEY_Choice, KEY_File);
  m_hint = page->AddCtrl(std::make_unique<GUI::TextCtrlC>());
  ShowHint();
  for (const int line : {MI_ImpFileType, MI_ImpDataType}) m_choices.Attach(page->GetCtrl(line)->GetSubject());
  AddDialog(1, std::move(page), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}

void SurfaceImporterController::ShowHint() {
  const bool isMesh = m_lines->GetKind() == RS_FromDxf3DFace;
  m_hint->SetText(Text(isMesh ? H_SAU_SURFACE_CREATING_INFO2 : H_SAU_SURFACE_CREATING_INFO));
}

void SurfaceImporterController::OnF1Pressed() {
  const StringC path = m_lines->GetPath();
  if (!dynamic_cast<GUI::StandardDialogC*>(GetDialog(1))->ConfirmInput() || path.IsEmpty()) return;
  const auto warn = [](int number, TextTokenT text) { Warn(number, Text(text)); };
  std::shared_ptr<ReferenceI> reference;
  size_t leftOut = 0;
  try {
    switch (ImportFile(path, m_lines->GetKind(), m_lines->GetFactor(), reference, &leftOut)) {
      case IR_Done:
        break;
      case IR_Cancelled:
        return;
      case IR_NoData:
        return warn(MSG_NoData, M_SAU_REF_IMP_NO_DATA);
      case IR_CutOff:
        return warn(MSG_Unreadable, M_SAU_FILE_CUT_OFF);
      default:
        return warn(MSG_Unreadable, M_SAU_REF_IMP_SURFACE_ERROR);
    }
  } catch (const std::bad_alloc&) {
    return warn(MSG_NoMemory, M_SAU_ERR_NO_ENOUGH_RAM_FOR_CLOUD);
  }
  TellLeftOut(leftOut);
  const uint32_t triangles = reference->GetTriangleCount(), points = reference->GetPointCount();
  m_model.SetReference(std::move(reference), IO::Path::GetFileNameWithoutExtension(path), RS_File);
  m_lines->StoreChoice();
  GUI::ShowMessage(GUI::MessageDialogC::MT_Info, MSG_Done,
                   Text(triangles > 0 ? M_SAU_REF_IMP_MESH_OK : M_SAU_REF_IMP_OK, triangles > 0 ? triangles : points));
  Close(GUI::EC_KEY_CONT);
}
}
