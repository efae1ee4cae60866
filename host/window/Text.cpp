#include "Text.h"

#include <QFontMetrics>

namespace WND {
namespace {
constexpr int SMALLEST = 11;
constexpr int ANY_HEIGHT = 100000;
}

void Write(QPainter& painter, const QRect& box, const QString& text, int pixels, const QColor& colour, int align,
           bool bold) {
  const int flags = align | Qt::TextWordWrap;
  for (; pixels > SMALLEST; --pixels) {
    const QRect needed = QFontMetrics(Style::Font(pixels, bold)).boundingRect(box, flags, text);
    if (needed.height() <= box.height() && needed.width() <= box.width()) break;
  }
  painter.setFont(Style::Font(pixels, bold));
  painter.setPen(colour);
  painter.drawText(box, flags, text);
}

int GetTextHeight(const QString& text, int width, int pixels, bool bold) {
  return QFontMetrics(Style::Font(pixels, bold))
      .boundingRect(QRect(0, 0, width, ANY_HEIGHT), Qt::TextWordWrap, text)
      .height();
}

int GetTextWidth(const QString& text, int pixels, bool bold) {
  return QFontMetrics(Style::Font(pixels, bold)).horizontalAdvance(text);
}
}
