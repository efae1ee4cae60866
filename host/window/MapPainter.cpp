#include "MapPainter.h"

#include "Pictures.h"
#include "Style.h"

namespace WND {
namespace {
constexpr int TEXT_PIXELS = 18;

QPolygonF ToPolygon(const std::vector<GSV::PixelS>& points) {
  QPolygonF polygon;
  for (const auto& [x, y] : points) polygon << QPointF(x, y);
  return polygon;
}
}

MapPainterC::MapPainterC(QPainter& painter) : m_painter(painter), m_letters(Style::Font(TEXT_PIXELS, true)) {}

void MapPainterC::Line(const std::vector<GSV::PixelS>& line, GSV::LineStyleT style, int width, uint32_t colour) {
  static const std::map<int, Qt::PenStyle> styles = {{GSV::LS_Dash, Qt::DashLine},
                                                     {GSV::LS_Dot, Qt::DotLine},
                                                     {GSV::LS_DashDot, Qt::DashDotLine},
                                                     {GSV::LS_DashDotDot, Qt::DashDotDotLine}};
  const auto found = styles.find(style);
  const bool isThin = width <= 2;  // round ends would not be seen, and take as long as the rest
  m_painter.setPen(QPen(QColor::fromRgba(colour), width, found == styles.end() ? Qt::SolidLine : found->second,
                        isThin ? Qt::SquareCap : Qt::RoundCap, isThin ? Qt::BevelJoin : Qt::RoundJoin));
  m_painter.drawPolyline(ToPolygon(line));
}

void MapPainterC::Polygon(const std::vector<GSV::PixelS>& points, uint32_t colour) {
  m_painter.setPen(Qt::NoPen);
  m_painter.setBrush(QColor::fromRgba(colour));
  m_painter.drawPolygon(ToPolygon(points));
  m_painter.setBrush(Qt::NoBrush);
}

void MapPainterC::Text(GSV::PixelS at, const StringC& text, uint32_t colour) { Write(at, text, colour, TEXT_PIXELS); }
void MapPainterC::LargeText(GSV::PixelS at, const StringC& text, uint32_t colour) { Write(at, text, colour, 32); }
double MapPainterC::GetWidth(const StringC& text) {
  return m_letters.horizontalAdvance(QString::fromStdWString(text.str()));
}

void MapPainterC::Write(GSV::PixelS at, const StringC& text, uint32_t colour, int pixels) {
  m_painter.setFont(Style::Font(pixels, true));
  m_painter.setPen(QColor::fromRgba(colour));
  const QString words = QString::fromStdWString(text.str());
  const double width = QFontMetricsF(m_painter.font()).horizontalAdvance(words);
  m_painter.fillRect(QRectF(at.x - 1, at.y - pixels / 2.0, width + 2, pixels), QColor(255, 255, 255, 200));
  m_painter.drawText(QRectF(at.x, at.y - pixels, 2000, 2 * pixels), Qt::AlignLeft | Qt::AlignVCenter, words);
}

void MapPainterC::Image(GSV::PixelS at, const StringC& resource) {
  const QPixmap picture = LoadPicture(resource, {48, 48}, m_painter.device()->devicePixelRatioF());
  m_painter.drawPixmap(QPointF(at.x, at.y) - QRectF(QPointF(), picture.deviceIndependentSize()).center(), picture);
}

void MapPainterC::Picture(int width, int height, const std::vector<uint32_t>& rgb, double scale) {
  if (width <= 0 || height <= 0 || rgb.size() < size_t(width) * size_t(height)) return;
  const QImage image(reinterpret_cast<const uchar*>(rgb.data()), width, height, width * 4, QImage::Format_RGB32);
  m_painter.drawImage(QRectF(0, 0, width * scale, height * scale), image);
}
}
