#pragma once
#include "base/Std.h"
#include "map/Values.h"

namespace GSV {
class AppDataManagerI {
 public:
  virtual ~AppDataManagerI();
  // points: a symbol with a label, or a coloured dot of a size in pixels with a label
  virtual int AddPoint(const CoordPntC&, SymbolT, const StringC& name, unsigned flags) = 0;
  virtual int AddPoint(const CoordPntC&, int size, const char* colour, const StringC& name, unsigned flags) = 0;
  // lines through the given points; AddArrow with AHP_None is a plain line
  virtual int AddLine(const CoordPntVecT&, LineStyleT, const char* colour, unsigned flags) = 0;
  virtual int AddArrow(const CoordPntVecT&, LineStyleT, ArrowHeadPosT, const char* colour, unsigned flags = 0) = 0;
  // from the first point on, to the edge of the view
  virtual int AddRay(const CoordPntVecT&, LineStyleT, const char* colour) = 0;
  // one item for any GMP segment, line, arc, path, polycurve or polyline (2-D or 3-D); the geometry is copied
  virtual int AddGeometry(const GMP::GeometryC&, LineStyleT, const char* colour, const StringC& name,
                          unsigned flags) = 0;
  // a direction arrow on an existing line item or on a job line; size is a factor on the default head
  virtual int AddArrowOnItem(int itemId, ArrowHeadPosT, int offset, double size) = 0;
  virtual int AddArrowOnObject(const UniqueObjectIdT&, ArrowHeadPosT, int offset, double size) = 0;
  // One item of many dots (1 corner each), lines (2) or triangle outlines (3), as measured surfaces have them. Each
  // element has its corners in `points` and its own colour, 0xAARRGGBB. size: pixels of a dot, width of a line. -1: the
  // numbers don't fit together. A million elements stay usable: small ones that would cover each other are left out.
  // Such an item can be removed, not updated.
  virtual int AddMany(int corners, std::vector<CoordPntC> points, std::vector<uint32_t> argb, int size,
                      unsigned flags) = 0;
  // Which element of that item the user tapped, from 0. -1: none, or something else was tapped since.
  virtual int GetTappedElement(int itemId) const = 0;
  // replace geometry and/or look, keep id, flags, order and everything not given; false for an unknown id
  virtual bool UpdateAppData(int id, const CoordPntC&) = 0;
  virtual bool UpdateAppData(int id, const CoordPntC&, SymbolT, const StringC& name) = 0;
  virtual bool UpdateAppData(int id, const CoordPntC&, int size, const char* colour, const StringC& name = {}) = 0;
  virtual bool UpdateAppData(int id, const CoordPntVecT&) = 0;
  virtual bool UpdateAppData(int id, const CoordPntVecT&, LineStyleT, const char* colour) = 0;
  virtual bool UpdateAppData(int id, const GMP::GeometryC&) = 0;
  virtual bool UpdateAppData(int id, const GMP::GeometryC&, LineStyleT, const char* colour) = 0;
  virtual bool UpdateAppData(int id, const GMP::GeometryC&, const StringC& name) = 0;
  virtual bool UpdateAppData(int id, LineStyleT, const char* colour) = 0;
  virtual bool UpdateAppData(int id, const char* colour) = 0;  // ShotLayout: red while inside a zone
  virtual bool RemoveAppData(int id) = 0;                      // also leaves the selection; arrows on the item go too
  virtual void RemoveAll() = 0;
  virtual void BeginUpdate() = 0, EndUpdate() = 0;  // one repaint for many changes; nest
  virtual void SetDeclutter(bool) = 0;              // thin out overlapping symbols and labels
  // all four settings are on at start
  virtual void SetShowSymbols(bool) = 0, SetShowLines(bool) = 0, SetShowLabels(bool) = 0;
  virtual void SetHeightScale(float) = 0;  // exaggeration of heights in views 4 and 5
};
}
