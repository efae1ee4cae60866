#pragma once
#include "base/Std.h"
#include "gui/Controller.h"
#include "gui/SimpleCtrls.h"

namespace ABL {
// A sheet to draw on: a tap sets the pen down, dragging moves it.
class SketchCtrlC : public GUI::GeospatialViewCtrlC {
 public:
  // Pixels. What is drawn beyond is cut.
  static constexpr int WIDTH = 640, HEIGHT = 400;
  // 0xRRGGBB, row by row from the top: the drawing with what lies under it.
  const std::vector<uint32_t>& GetPixels() const;
  // Nothing is drawn. What lies under the drawing doesn't count, and Clear leaves it there.
  bool IsEmpty() const;
  void Clear();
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

// Lets the user draw and stores the sheet as a picture of the measuring job. Controller 142.
class SketchControllerC : public GUI::ControllerC {
 public:
  SketchControllerC();
  ~SketchControllerC() override;
  // As SketchCtrlC has it; before or after the first activation.
  bool SetTemplate(const std::filesystem::path&);
  void OnInitController() override;
  void OnF1Pressed() override;  // stores; closes with EC_KEY_CONT
  void OnF4Pressed() override;  // clears

 private:
  std::unique_ptr<SketchCtrlC> m_newSheet;  // until the page is made
  SketchCtrlC* m_sheet;
};
}
