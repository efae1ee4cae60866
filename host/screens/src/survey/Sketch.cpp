#include "screens/Sketch.h"

#include "Pictures.h"
#include "SCREENS_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "gui/Layout.h"
#include "gui/Message.h"
#include "measure/Sensor.h"

namespace ABL {
namespace {
using namespace Screens;
constexpr int PEN_RADIUS = 1, ONE_CHILD_FILLS = 5;
constexpr uint32_t WHITE = 0xFFFFFF, INK = 0x000000;
enum { DLG_Sheet = 1 };
const ControllerFactoryC<SketchControllerC, CTL_SKETCH> s_sketch;

bool IsWhite(uint32_t rgb) {  // as JPEG keeps it, too
  constexpr uint32_t least = 240;
  return (rgb >> 16 & 0xFF) >= least && (rgb >> 8 & 0xFF) >= least && (rgb & 0xFF) >= least;
}

// The mean colour of a part of a picture, on white paper.
uint32_t MixOnWhite(const std::vector<uint32_t>& argb, int width, int left, int top, int right, int bottom) {
  std::array<uint64_t, 3> sums{};
  for (int y = top; y < bottom; ++y) {
    for (int x = left; x < right; ++x) {
      const uint32_t pixel = argb[size_t(y) * size_t(width) + size_t(x)], opacity = pixel >> 24;
      for (size_t i = 0; i < 3; ++i) sums[i] += (pixel >> (8 * i) & 0xFF) * opacity + 255 * (255 - opacity);
    }
  }
  const uint64_t whole = uint64_t(right - left) * uint64_t(bottom - top) * 255;
  uint32_t rgb = 0;
  for (size_t i = 0; i < 3; ++i) rgb |= uint32_t((sums[i] + whole / 2) / whole) << (8 * i);
  return rgb;
}
}

const std::vector<uint32_t>& SketchCtrlC::GetPixels() const { return m_pixels; }
bool SketchCtrlC::IsEmpty() const { return !m_drawn; }
void SketchCtrlC::Clear() {
  m_pixels = m_paper;
  m_drawn = false;
  Invalidate();
}
bool SketchCtrlC::SetTemplate(const std::filesystem::path& file) {
  std::fill(m_paper.begin(), m_paper.end(), WHITE);
  int width = 0, height = 0;
  std::vector<uint32_t> picture;
  const bool isRead = TPI::ReadPicture(file, width, height, picture);
  if (isRead) {
    const double scale = std::min(double(WIDTH) / width, double(HEIGHT) / height);
    const int shownWidth = std::clamp(int(std::lround(width * scale)), 1, WIDTH),
              shownHeight = std::clamp(int(std::lround(height * scale)), 1, HEIGHT);
    const auto from = [](int i, int shown, int whole) { return int(int64_t(i) * whole / shown); };
    const auto to = [&](int i, int shown, int whole) {
      return std::max(from(i, shown, whole) + 1, from(i + 1, shown, whole));
    };
    for (int y = 0; y < shownHeight; ++y) {
      uint32_t* row = &m_paper[size_t((HEIGHT - shownHeight) / 2 + y) * WIDTH + size_t((WIDTH - shownWidth) / 2)];
      for (int x = 0; x < shownWidth; ++x) {
        row[x] = MixOnWhite(picture, width, from(x, shownWidth, width), from(y, shownHeight, height),
                            to(x, shownWidth, width), to(y, shownHeight, height));
      }
    }
  }
  Clear();
  return isRead;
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
    for (int py = std::max(0, centreY - PEN_RADIUS); py <= std::min(HEIGHT - 1, centreY + PEN_RADIUS); ++py) {
      for (int px = std::max(0, centreX - PEN_RADIUS); px <= std::min(WIDTH - 1, centreX + PEN_RADIUS); ++px) {
        const size_t pixel = size_t(py) * WIDTH + size_t(px);
        if (!IsWhite(m_paper[pixel])) continue;
        m_pixels[pixel] = INK;
        m_drawn = true;
      }
    }
  }
  m_x = x;
  m_y = y;
  Invalidate();
}

SketchControllerC::SketchControllerC() : m_newSheet(std::make_unique<SketchCtrlC>()), m_sheet(m_newSheet.get()) {
  SetTitle(Text(TXT_Sketch));
}
SketchControllerC::~SketchControllerC() = default;
bool SketchControllerC::SetTemplate(const std::filesystem::path& file) { return m_sheet->SetTemplate(file); }
void SketchControllerC::OnInitController() {
  GUI::ControllerC::OnInitController();
  if (!m_newSheet) return;
  auto layout = std::make_unique<GUI::LayoutC>(ONE_CHILD_FILLS);
  layout->Add(std::move(m_newSheet));
  AddDialog(DLG_Sheet, std::make_unique<GUI::DialogC>())->SetLayout(std::move(layout));
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
  SetFunctionKey(GUI::FK4, HostText(HOST_Clear), this);
}
void SketchControllerC::OnF4Pressed() { m_sheet->Clear(); }

void SketchControllerC::OnF1Pressed() {
  if (!HasJobInUse()) return;
  if (m_sheet->IsEmpty()) return GUI::ShowInfo(HostText(HOST_ValueMissing));
  if (StorePicture("Sketch", {}, SketchCtrlC::WIDTH, SketchCtrlC::HEIGHT, m_sheet->GetPixels()))
    Close(GUI::EC_KEY_CONT);
}
}
