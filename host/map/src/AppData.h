#pragma once
#include "geometry/Types.h"
#include "map/AppData.h"
#include "map/Scene.h"

namespace GSV {
struct DrawItemS : SceneItemS {  // a scene item with what only the painter needs
  bool closed;                   // the outline of a filled shape
  bool newest;                   // the point that was measured last
  bool headOnly;                 // a direction arrow on another line
  double headSize;               // factor on the default head
  int headOffset;                // pixels from the end of the line inwards
  int lineWidth;
  bool staked;
  int corners;  // of each element when the item is many dots (1), lines (2) or triangles (3); else 0
  std::shared_ptr<const std::vector<uint32_t>> colours;  // of the elements
};

class AppDataManagerC final : public AppDataManagerI {
 public:
  AppDataManagerC(class MapStateC&, std::vector<ViewParamC> views);
  ~AppDataManagerC() override;

  const ViewParamC* FindView(GeospatialViewTypeT) const;  // null when the view is not of this set
  const std::vector<ViewParamC>& GetViews() const { return m_views; }
  const DrawItemS* Find(int id) const;
  // In drawing order; `sagitta` is the chord error in metres for curves.
  void Visit(double sagitta, const std::function<void(const DrawItemS&)>&) const;
  bool IsDecluttered() const { return m_declutter; }
  double GetHeightScale() const { return m_heightScale; }

  int AddPoint(const CoordPntC&, SymbolT, const StringC& name, unsigned flags) override;
  int AddPoint(const CoordPntC&, int size, const char* colour, const StringC& name, unsigned flags) override;
  int AddLine(const CoordPntVecT&, LineStyleT, const char* colour, unsigned flags) override;
  int AddArrow(const CoordPntVecT&, LineStyleT, ArrowHeadPosT, const char* colour, unsigned flags) override;
  int AddRay(const CoordPntVecT&, LineStyleT, const char* colour) override;
  int AddGeometry(const GMP::GeometryC&, LineStyleT, const char* colour, const StringC& name, unsigned flags) override;
  int AddArrowOnItem(int itemId, ArrowHeadPosT, int offset, double size) override;
  int AddArrowOnObject(const UniqueObjectIdT&, ArrowHeadPosT, int offset, double size) override;
  int AddMany(int corners, std::vector<CoordPntC>, std::vector<uint32_t> argb, int size, unsigned flags) override;
  int GetTappedElement(int itemId) const override;
  bool UpdateAppData(int id, const CoordPntC&) override;
  bool UpdateAppData(int id, const CoordPntC&, SymbolT, const StringC& name) override;
  bool UpdateAppData(int id, const CoordPntC&, int size, const char* colour, const StringC& name) override;
  bool UpdateAppData(int id, const CoordPntVecT&) override;
  bool UpdateAppData(int id, const CoordPntVecT&, LineStyleT, const char* colour) override;
  bool UpdateAppData(int id, const GMP::GeometryC&) override;
  bool UpdateAppData(int id, const GMP::GeometryC&, LineStyleT, const char* colour) override;
  bool UpdateAppData(int id, const GMP::GeometryC&, const StringC& name) override;
  bool UpdateAppData(int id, LineStyleT, const char* colour) override;
  bool UpdateAppData(int id, const char* colour) override;
  bool RemoveAppData(int id) override;
  void RemoveAll() override;
  void BeginUpdate() override;
  void EndUpdate() override;
  void SetDeclutter(bool) override;
  void SetShowSymbols(bool) override;
  void SetShowLines(bool) override;
  void SetShowLabels(bool) override;
  void SetHeightScale(float) override;

 private:
  struct AppItemS {
    mutable DrawItemS drawn;
    Ptr<GMP::GeometryBaseC> shape;  // of curves, which are split anew for each scale
    mutable double sagitta = 0;     // at which `drawn` was split
    std::vector<int> heads;         // arrows on it, which go with it
    int onItem = 0;                 // an arrow on this item ...
    UniqueObjectIdT onObject;       // ... or on this line of a job
  };
  AppItemS MakeItem(SceneItemS::KindT, unsigned flags) const;
  AppItemS MakeHead(ArrowHeadPosT, int offset, double size) const;  // on another line
  int Add(AppItemS);
  bool Change(int id, const std::function<void(AppItemS&)>&);
  void Place(const AppItemS&, double sagitta) const;
  static void SetShape(AppItemS&, const GMP::GeometryC&);

  class MapStateC& m_map;
  const std::vector<ViewParamC> m_views;
  std::map<int, AppItemS> m_items;
  bool m_declutter = true, m_symbols = true, m_lines = true, m_labels = true;
  double m_heightScale = 1;
};
}
