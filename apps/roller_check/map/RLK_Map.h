#pragma once
#include "map/MapCtrl.h"
#include "model/RLK_Model.h"

namespace RLK {
// The points of the selected layer over the job's own, coloured by how far they are compacted.
class MapCtrlC : public GSV::GeospatialViewCtrlC {
 public:
  using TurnToFn = std::function<bool(const PlaceC&)>;
  MapCtrlC(ModelC*, std::function<void()> changed, TurnToFn turnTo);  // no turnTo: not with this instrument
  void DrawPointFamily(PointFamilyC&);  // the point that was just stored, in strong colours
  void DrawLayer();                     // all anew; places without a point of this pass stand as they were at first
  std::optional<uint32_t> GetSelectedFamily();  // of the pressed symbol, else of the only selected one

 private:
  void Draw(PointFamilyC&, const PointC&, bool pale);
  Ptr<ModelC> m_model;
};
const char* GetPointColour(const ConfigModelC&, const SettlementC&, bool pale);
}
