#pragma once
#include <QColor>
#include <QFont>

// Strong contrast for the sun, one accent. Sizes are pixels of the screen at 800 x 480; the window scales them.
namespace WND::Style {
inline const QColor Paper(255, 255, 255), Ink(12, 16, 20), Pale(232, 236, 240), Edge(120, 130, 140),
    Grey(130, 138, 146), Accent(0, 84, 160), AccentPale(214, 230, 246), Bar(16, 38, 60), Alarm(180, 30, 20);
constexpr int Width = 800, Height = 480;
constexpr int TitleHeight = 44, TabHeight = 42, KeyHeight = 56, LineHeight = 46, LeastLineHeight = 36,
              LeastValueHeight = 25, LeastMenuHeight = 46, ListRowHeight = 38, Gap = 8;

inline QFont Font(int pixels, bool bold = false) {
  QFont font("DejaVu Sans");
  font.setPixelSize(pixels);
  font.setBold(bold);
  return font;
}
}
