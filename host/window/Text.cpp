#include "Text.h"

#include <QFontMetrics>
#include <QRegularExpression>

namespace WND {
namespace {
constexpr int SMALLEST = 11;
constexpr int ANY_HEIGHT = 100000;

// No line ends between a number and its unit.
QString KeepUnits(QString text) {
  static const QRegularExpression gap(QStringLiteral("(?<=\\d) (?=[^\\s\\d]{1,4}(\\W|$))"));
  return text.replace(gap, QString(QChar::Nbsp));
}
}

void Write(QPainter& painter, const QRect& box, const QString& words, int pixels, const QColor& colour, int align,
           bool bold) {
  const QString text = KeepUnits(words);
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
      .boundingRect(QRect(0, 0, width, ANY_HEIGHT), Qt::TextWordWrap, KeepUnits(text))
      .height();
}

int GetTextWidth(const QString& text, int pixels, bool bold) {
  return QFontMetrics(Style::Font(pixels, bold)).horizontalAdvance(text);
}
}
