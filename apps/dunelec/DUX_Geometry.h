#pragma once
#include "geometry/Line.h"

// The shapes of lines and areas. An area is stored without its last side: it closes by itself.
namespace DUX {
bool HasClosingSide(const GMP::PolycurveC&);  // the last segment is straight and ends where the first one began

// Whether enough is left for a shape of its own: for a line without the closing side, for an area with one.
bool CanBecomeLine(const GMP::PolycurveC&);
bool CanBecomeArea(const GMP::PolycurveC&);

// Without the closing side, if there is one. All other segments stay, arcs that end at the start too.
Ptr<GMP::PolycurveC> MakeLine(const GMP::PolycurveC&);
Ptr<GMP::PolycurveC> MakeArea(const GMP::PolycurveC&);
}
