#include "screens/Sketch.h"

#include "Texts.h"
#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "app/Registry.h"
#include "base/Clock.h"
#include "base/HostTexts.h"
#include "gui/Layout.h"
#include "gui/Message.h"
#include "job/Media.h"

namespace TPI {
bool WriteJpeg(const std::filesystem::path&, int width, int height, const std::vector<uint32_t>& rgb);
}

namespace ABL {
namespace {
using namespace Screens;
constexpr int c_PenRadius = 1, c_OneChildFills = 5;
constexpr uint32_t c_Paper = 0xFFFFFF, c_Ink = 0x000000;
enum { DLG_Sheet = 1 };
const ControllerFactoryC<SketchControllerC, 142> s_sketch;
}

const std::vector<uint32_t>& SketchCtrlC::GetPixels() const { return m_pixels; }
bool SketchCtrlC::IsEmpty() const { return !m_drawn; }
void SketchCtrlC::Clear() {
  std::fill(m_pixels.begin(), m_pixels.end(), c_Paper);
  m_drawn = false;
  Invalidate();
}
void SketchCtrlC::OnTap(int x, int y, bool) {
  m_x = x;
  m_y = y;
  DrawTo(x, y);
}
void SketchCtrlC::OnPan(int dx, int dy) { DrawTo(m_x + dx, m_y + dy); }
void SketchCtrlC::DrawTo(int x, int y) {
  const int steps = std::max({std::abs(x - m_x), std::abs(y - m_y), 1});
  for (int i = 0; i <= steps; ++i) {
    const int centreX = m_x + (x - m_x) * i / steps, centreY = m_y + (y - m_y) * i / steps;
    for (int py = std::max(0, centreY - c_PenRadius); py <= std::min(HEIGHT - 1, centreY + c_PenRadius); ++py) {
      for (int px = std::max(0, centreX - c_PenRadius); px <= std::min(WIDTH - 1, centreX + c_PenRadius); ++px) {
        m_pixels[size_t(py) * WIDTH + size_t(px)] = c_Ink;
      }
    }
  }
  m_x = x;
  m_y = y;
  m_drawn = true;
  Invalidate();
}

SketchControllerC::SketchControllerC() { SetTitle(Text(TXT_Sketch)); }
void SketchControllerC::OnInitController() {
  GUI::ControllerC::OnInitController();
  if (m_sheet) return;
  auto layout = std::make_unique<GUI::LayoutC>(c_OneChildFills);
  m_sheet = layout->Add(std::make_unique<SketchCtrlC>());
  AddDialog(DLG_Sheet, std::make_unique<GUI::DialogC>())->SetLayout(std::move(layout));
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
  SetFunctionKey(GUI::FK4, HostText(HOST_Clear), this);
}
void SketchControllerC::OnF4Pressed() { m_sheet->Clear(); }

void SketchControllerC::OnF1Pressed() {
  ODM::DbDatabaseC* job = AppSystemInfoC::Instance()->GetJobDatabase(AppSystemInfoC::JM_MeasJob);
  if (!job || m_sheet->IsEmpty()) return;
  const auto folder = (job->GetPath() + job->GetJob()->GetSubFolder()).ToPath() / "Images";
  std::error_code error;
  std::filesystem::create_directories(folder, error);
  std::filesystem::path file;
  for (int number = 1; file.empty() || std::filesystem::exists(file); ++number) {
    file = folder / ("Sketch" + std::to_string(number) + ".jpg");
  }
  if (!TPI::WriteJpeg(file, SketchCtrlC::WIDTH, SketchCtrlC::HEIGHT, m_sheet->GetPixels())) {
    std::filesystem::remove(file, error);
    GUI::ShowInfo(HostText(HOST_FileNotWritten));
    return;
  }
  TransactionManagerC transaction(job);
  try {
    transaction.Begin();
    auto image = job->Create<ODM::DbImgImageC>();
    image->SetFileName(StringC::FromPath(file.stem()));
    image->SetFileKind(SDI::ImgImageC::FK_Jpg);
    image->SetTime(BSS::ClockC::Instance().Now());
    transaction.Commit();
    Close(GUI::EC_KEY_CONT);
  } catch (const ODM::DbErrorC& databaseError) {
    transaction.HandleError(databaseError);
  }
}
}
