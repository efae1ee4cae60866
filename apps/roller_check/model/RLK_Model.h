#pragma once
#include "gui/Model.h"
#include "model/RLK_Setout.h"

namespace RLK {
struct CurrentPointC {  // the place that the instrument measures now
  PlaceC position;
  SettlementC settlement;
  uint32_t familyId = 0;  // 0: a new one
};

// The layers of the job. What changes them is in the job when it answers true; the user has read why when it is false.
class ModelC : public GUI::ModelC {
 public:
  explicit ModelC(ConfigModelC* config) : m_config(config), m_setout(*config) {}
  ConfigModelC& GetConfig() const { return *m_config; }
  const SetoutMethodC& GetSetout() const { return m_setout; }

  std::vector<LayerC> layers;  // newest first
  size_t selectedLayer = 0;
  LayerC* GetSelectedLayer() { return selectedLayer < layers.size() ? &layers[selectedLayer] : nullptr; }
  CurrentPointC current;
  bool stakeoutAuto = false;  // the instrument walks the points by itself

  bool LoadFromJob();  // once; later calls keep what is here
  void OnJobEdited();  // by others: reads the layers again
  bool LayerExists(const StringC& name) const;
  bool CreateLayer(const StringC& name);  // with its first level; selected
  bool DeleteLayer(size_t index);         // with the points of all its measurements
  bool AddNewLevel();
  void EndLines();  // those of a level are not gone on with in the next one, nor in another layer
  // Inside the write of the point: its record and the layer's. Memory follows with KeepPoint, after the commit.
  bool StorePointResults(const ODM::DbTechnicalPointRefC&, const PointC&, uint32_t familyId);
  void KeepPoint(const PointC&, uint32_t familyId);
  bool DeletePoint(uint32_t familyId);  // of the selected level; on the first level the place with all its points

 private:
  template <class WriteT>
  bool Write(WriteT);
  Ptr<ConfigModelC> m_config;
  SetoutMethodC m_setout;
  bool m_bLoaded = false;
};
bool ToPlace(const SDI::PositionC&, PlaceC&);  // false: cannot be converted into the grid of the job
}
