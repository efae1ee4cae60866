#pragma once
#include "base/Std.h"
#include "map/Values.h"

namespace GSV {
// What an app draws into the views of a map. GeospatialViewCtrlC owns it, and the items go with the map, not with the
// app's objects.
//
// Each item has an id, from 1 on, rising over all managers of a map and never used again: items added in a row have ids
// in a row. -1: the item has no place and was not added. 0 and -1 are no items.
//
// Colours are names of the X11 list in any case ("black", "grey40", "LawnGreen"), #RRGGBB or #AARRGGBB; an unknown one
// draws black. Flags: AppDataFlagT.
class AppDataManagerI {
 public:
  virtual ~AppDataManagerI();

  // ---- Add

  virtual int AddPoint(const CoordPntC&, SymbolT, const StringC& name, unsigned flags) = 0;
  virtual int AddPoint(const CoordPntC&, int pixels, const char* colour, const StringC& name, unsigned flags) = 0;
  virtual int AddLine(const CoordPntVecT&, LineStyleT, const char* colour, unsigned flags) = 0;
  virtual int AddArrow(const CoordPntVecT&, LineStyleT, ArrowHeadPosT, const char* colour, unsigned flags = 0) = 0;
  // From the first point through the second to the edge of the view.
  virtual int AddRay(const CoordPntVecT&, LineStyleT, const char* colour) = 0;
  // Any point or curve; it is copied.
  virtual int AddGeometry(const GMP::GeometryC&, LineStyleT, const char* colour, const StringC& name,
                          unsigned flags) = 0;
  // An arrow head on a line item, on a line of a job: it follows that line. offset: pixels from the end inwards; size:
  // a factor on the usual head.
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

  // ---- Change: place, look or both. Id, flags, order and what is not given stay. False: no such item

  virtual bool UpdateAppData(int id, const CoordPntC&) = 0;
  virtual bool UpdateAppData(int id, const CoordPntC&, SymbolT, const StringC& name) = 0;
  virtual bool UpdateAppData(int id, const CoordPntC&, int pixels, const char* colour, const StringC& name = {}) = 0;
  virtual bool UpdateAppData(int id, const CoordPntVecT&) = 0;
  virtual bool UpdateAppData(int id, const CoordPntVecT&, LineStyleT, const char* colour) = 0;
  virtual bool UpdateAppData(int id, const GMP::GeometryC&) = 0;
  virtual bool UpdateAppData(int id, const GMP::GeometryC&, LineStyleT, const char* colour) = 0;
  virtual bool UpdateAppData(int id, const GMP::GeometryC&, const StringC& name) = 0;
  virtual bool UpdateAppData(int id, LineStyleT, const char* colour) = 0;
  virtual bool UpdateAppData(int id, const char* colour) = 0;

  // ---- Remove. The item leaves the selection too, and arrows on it go with it

  virtual bool RemoveAppData(int id) = 0;
  virtual void RemoveAll() = 0;

  // ---- Many changes between these two repaint the map once. They nest

  virtual void BeginUpdate() = 0;
  virtual void EndUpdate() = 0;

  // ---- What is drawn; all on at start

  virtual void SetDeclutter(bool) = 0;  // labels that would cover each other are left out
  virtual void SetShowSymbols(bool) = 0;
  virtual void SetShowLines(bool) = 0;
  virtual void SetShowLabels(bool) = 0;
  virtual void SetHeightScale(float) = 0;  // exaggerates heights in sections; 1 at start
};
}
