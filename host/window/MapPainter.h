#pragma once
#include <QFontMetricsF>
#include <QPainter>

#include "map/Scene.h"

namespace WND {
class MapPainterC : public GSV::PainterI {
 public:
  explicit MapPainterC(QPainter&);
  void Line(const std::vector<GSV::PixelS>&, GSV::LineStyleT, int width, uint32_t colour) override;
  void Polygon(const std::vector<GSV::PixelS>&, uint32_t colour) override;
  void Text(GSV::PixelS, const StringC&, uint32_t colour) override;
  void LargeText(GSV::PixelS, const StringC&, uint32_t colour) override;
  double GetWidth(const StringC&) override;
  void Image(GSV::PixelS, const StringC& resource) override;
  void Picture(int width, int height, const std::vector<uint32_t>& rgb, double scale) override;

 private:
  void Write(GSV::PixelS, const StringC&, uint32_t colour, int pixels);
  QPainter& m_painter;
  const QFontMetricsF m_letters;
};
}
