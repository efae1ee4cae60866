#include "report/JBC_Signature.h"

#include "app/Helpers.h"
#include "base/Cpi.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/files/IO_ReplaceFile.h"
#include "job/Media.h"
#include "measure/Sensor.h"
#include "screens/Sketch.h"

namespace JBC {
namespace {
constexpr int EDGE = 2, FIELD_WIDTH = 186, FIELD_HEIGHT = 57, FIELD_EDGE = 3;
constexpr uint32_t WHITE = 0xFFFFFFFF, MARK = 0xFFC8CCD2;

void Fill(int width, int height, std::vector<uint32_t>& argb, int left, int top, int right, int bottom,
          uint32_t colour) {
  for (int y = std::max(top, 0); y < std::min(bottom, height); ++y)
    for (int x = std::max(left, 0); x < std::min(right, width); ++x)
      argb[size_t(y) * size_t(width) + size_t(x)] = colour;
}

// The edge, and the field where the sheet of other devices has a print.
void FillReserved(int width, int height, std::vector<uint32_t>& argb, uint32_t colour) {
  if (width <= FIELD_WIDTH) return;
  const auto fill = [&](int left, int top, int right, int bottom) {
    Fill(width, height, argb, left, top, right, bottom, colour);
  };
  fill(width - FIELD_WIDTH, height - FIELD_HEIGHT, width - FIELD_EDGE, height - FIELD_EDGE);
  fill(0, 0, width, EDGE);
  fill(0, height - EDGE, width, height);
  fill(0, 0, EDGE, height);
  fill(width - EDGE, 0, width, height);
}

ODM::DbImgImageRefC FindNewest(ODM::DbDatabaseC& job) {
  const ODM::DbImgImageSortCriterionC newestFirst(true);
  ODM::DbImgImageIteratorC images;
  ODM::DbImgImageExtentC(job).Select(images, nullptr, &newestFirst);
  return images.First() ? images.GetCurrent() : ODM::DbImgImageRefC();
}
}

bool SetSignatureTemplate(ABL::SketchControllerC& sheet) {
  constexpr int width = ABL::SketchCtrlC::WIDTH, height = ABL::SketchCtrlC::HEIGHT;
  std::vector<uint32_t> paper(size_t(width) * height, WHITE);
  FillReserved(width, height, paper, MARK);
  StringC folder;
  if (!CPI::Sensor()->GetPath(CPI::deviceLocalMemory, CPI::ftTemp, folder)) return false;
  const std::filesystem::path file = folder.ToPath() / "JobCourier_Signature.png";
  return TPI::WritePng(file, width, height, paper) && sheet.SetTemplate(file);
}

void ClearPaper(int width, int height, std::vector<uint32_t>& argb) {
  FillReserved(width, height, argb, WHITE);
  for (uint32_t& pixel : argb) {
    const auto raise = [&](int shift) { return std::min((pixel >> shift & 0xFF) * 3, 255u); };
    const uint32_t red = raise(0), green = raise(8), blue = raise(16);
    const bool isPaper = int(0.587 * green + 0.299 * red + 0.114 * blue) > 200;
    pixel = (isPaper ? 0 : pixel & 0xFF000000) | red << 16 | green << 8 | blue;
  }
}

uint32_t FindNewestImage(ODM::DbDatabaseC& job) {
  const auto image = FindNewest(job);
  return image.IsValid() ? image.GetUniqueId() : 0;
}

bool StoreSignature(ODM::DbDatabaseC& job, uint32_t after, Attachment& signature) {
  const ODM::DbImgImageRefC image = FindNewest(job);
  if (!image.IsValid() || image.GetUniqueId() <= after) return false;
  const StringC base = GetAttachmentName(signature.kind);
  signature.name = base + L".png";
  signature.path = GetAttachmentFolder(job, true) / signature.name.ToPath();
  int width = 0, height = 0;
  std::vector<uint32_t> argb;
  if (!TPI::ReadPicture(image->GetFile(), width, height, argb)) return false;
  ClearPaper(width, height, argb);
  IO::ReplaceFileC file(StringC::FromPath(signature.path));
  return TPI::WritePng(file.GetPath().ToPath(), width, height, argb) && ABL::WriteToJob(&job, [&] {
           image->SetName(base);  // from now on this one counts
           return file.Commit();
         });
}
}
