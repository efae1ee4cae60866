#pragma once
#include <QPainter>

#include "Style.h"
#include "WND_Texts.h"
#include "base/StringC.h"

namespace WND {
inline QString ToQt(const StringC& text) { return QString::fromStdWString(text.str()); }
inline QString Words(TextTokenT text) { return ToQt(Text(text)); }

// Writes the whole text into the box: in lines, and smaller when it does not fit as it is.
void Write(QPainter&, const QRect& box, const QString&, int pixels, const QColor&, int align, bool bold = false);
int GetTextHeight(const QString&, int width, int pixels, bool bold = false);
int GetTextWidth(const QString&, int pixels, bool bold = false);
}
