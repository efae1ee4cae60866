#pragma once
#include <QPixmap>

#include "base/StringC.h"

namespace WND {
// The picture that an app names, drawn to fit into the size. An SVG beside the named file goes before it, without the
// part for the scale factor: "Pole_$SCALEFACTOR$.png" is "Pole.svg". Null when there is none.
QPixmap LoadPicture(const StringC& url, QSize size, double scale);
// The icon of an entry of the main menu, an app or a part of the host: Icon.svg of its resources, else a neutral one.
QPixmap LoadIcon(int entry, QSize size, double scale);
}
