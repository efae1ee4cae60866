#pragma once
#include "base/Std.h"
#include "gui/Controller.h"
#include "gui/SimpleCtrls.h"

namespace ABL {
// a sheet to draw on: a tap sets the pen down, dragging moves it
class SketchCtrlC : public GUI::GeospatialViewCtrlC {
 public:
  static constexpr int WIDTH = 640, HEIGHT = 400;  // pixels; what is drawn beyond is cut
  // 0xRRGGBB, row by row
  const std::vector<uint32_t>& GetPixels() const;
  bool IsEmpty() const;  // nothing is drawn; what lies under the drawing doesn't count
  void Clear();          // the drawing alone
  // A picture under the drawing, as large as fits. Where it isn't white the pen leaves nothing. False: unreadable, the
  // sheet stays white.
  bool SetTemplate(const std::filesystem::path&);

 protected:
  void OnTap(int x, int y, bool longPress) override;
  void OnPan(int dx, int dy) override;

 private:
  void DrawTo(int x, int y);
  std::vector<uint32_t> m_paper = std::vector<uint32_t>(size_t(WIDTH) * HEIGHT, 0xFFFFFF), m_pixels = m_paper;
  int m_x = 0, m_y = 0;
  bool m_drawn = false;
};

// controller 142: F1 stores the sheet as a picture of the measuring job
class SketchControllerC : public GUI::ControllerC {
 public:
  SketchControllerC();
  ~SketchControllerC() override;
  // As SketchCtrlC has it; before or after the first activation.
  bool SetTemplate(const std::filesystem::path&);
  void OnInitController() override;
  void OnF1Pressed() override;
  void OnF4Pressed() override;

 private:
  std::unique_ptr<SketchCtrlC> m_newSheet;  // until the page is made
  SketchCtrlC* m_sheet;
};
}
