#pragma once
#include "calculation/SAU_ReferenceI.h"
#include "map/MapCtrl.h"

namespace SAU {
struct DrawOptions {
  bool meshContour = false, meshFaces = false, faceNormals = false, primitives = true;
  double normalsSize = 0.2;
  int pointSize = 5;
  // of the deviations that are shown
  bool invert = false;
  double offset = 0;
};

constexpr const char* COLOUR_Reference = "#f7931e";

// Draws the app's coordinates into a map, in layers. A layer that is drawn again keeps its items and updates them: a
// position that moves costs no more than that.
class Canvas {
 public:
  explicit Canvas(GSV::GeospatialViewCtrlC*);
  ~Canvas();
  DrawOptions Options;
  GSV::GeospatialViewCtrlC* GetGsvCtrl() const;

  void AddLayer(const char* name, int view, unsigned flags = GSV::ADF_None);
  void Clear();  // all layers; they stay
  // Such views open where something is drawn: the rest of the job may be far larger.
  void FitViews(std::function<bool(int view)>);
  // What is drawn in between belongs to the layer. End takes away what was not drawn this time.
  void BeginLayer(const char* name);
  void EndLayer();

  // Into which frame points are turned before they are drawn; null: the job's grid. The frames of sections make every
  // drawer serve the section view.
  void SetFrame(const ZETA::Matrix4C* fromJob);
  void SetStyle(GSV::LineStyleT, const char* colour);

  // ---- Each answers the id of its item. -1: not drawn

  int DrawLine(std::span<const Point>, bool closed = false);
  int DrawArrow(const Point& from, const Point& to);
  int DrawCircle(const Point& centre, const Point& normal, double radius);
  int DrawShape(const GMP::GeometryC&);  // of the job; without frame
  int DrawSymbol(const Point&, GSV::SymbolT, const StringC& name = {});
  int DrawLabel(const Point&, const StringC&);
  int DrawMany(int corners, std::span<const Point>,
               std::vector<uint32_t> argb);  // dots, lines or triangles in one item
  void SelectItem(int id);

 private:
  enum KindT { K_Line, K_Arrow, K_Shape, K_Symbol, K_Many };
  struct ItemS {
    int id;
    KindT kind;
  };
  struct LayerS {
    std::string name;
    int view;
    unsigned flags;
    std::vector<ItemS> items;
    size_t drawn = 0;  // of them, this time
  };
  LayerS* Find(const std::string& name);
  GSV::AppDataManagerI* GetManager(const LayerS&) const;
  GSV::CoordPntC ToMap(const Point&) const;
  int Draw(KindT, const std::function<bool(GSV::AppDataManagerI&, int id)>& update,
           const std::function<int(GSV::AppDataManagerI&, unsigned flags)>& add);
  GSV::GeospatialViewCtrlC* m_map;
  std::vector<LayerS> m_layers;
  size_t m_active = SIZE_MAX;
  std::optional<ZETA::Matrix4C> m_frame;
  GSV::LineStyleT m_style = GSV::LS_Solid;
  std::string m_colour = COLOUR_Reference;
  std::function<bool(int view)> m_isToFit;
  std::set<int> m_fitted;
  OBS::ObserverC m_shown{[this](int, int view) {
    if (m_isToFit(view) && m_fitted.insert(view).second) m_map->ZoomToAppData();
  }};
};

// A layer that is drawn as long as this lives, in a frame of its own if one is given.
class CanvasLayerC {
 public:
  CanvasLayerC(Canvas&, const char* name, const ZETA::Matrix4C* fromJob = nullptr);
  ~CanvasLayerC();
  CanvasLayerC(const CanvasLayerC&) = delete;
  CanvasLayerC& operator=(const CanvasLayerC&) = delete;

 private:
  Canvas& m_canvas;
};

// How one kind of reference looks. It has no state. Base: nothing for the whole, a line to the foot for a point.
class ReferenceDrawer {
 public:
  virtual ~ReferenceDrawer();
  virtual void DrawModel(Canvas&, const ReferenceI&) const;                                           // all of it
  virtual void Draw(Canvas&, const ReferenceI&, const ProjectionData&, const Point& measured) const;  // where it falls
};

// By its class.
const ReferenceDrawer& GetDrawer(const ReferenceI&);
}
