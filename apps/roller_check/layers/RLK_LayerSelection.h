#pragma once
#include "brannlib/lists/GUIEx_VectorListIterator.h"
#include "gui/Controller.h"
#include "gui/TableDialog.h"
#include "model/RLK_Model.h"

namespace RLK {
struct LayerNameC : StringC {
  explicit LayerNameC(const LayerC& layer) : StringC(layer.name) {}
};
class LayersIteratorC : public GUIEx::VectorListIterator<LayerC, LayerNameC> {
 public:
  explicit LayersIteratorC(ModelC& model) : VectorListIterator(&model.layers), m_model(model) {}
  bool Delete() override;  // in the job, too

 private:
  ModelC& m_model;
};

class LayersDynCtrlC : public GUI::ListDynCtrlC {  // the layers with their progress, newest first
 public:
  explicit LayersDynCtrlC(ModelC&);
  bool FillRow(GUI::ListIteratorC*, GUI::ListRowC*) override;
  GUI::ListIteratorC* GetIterator() override { return &m_iterator; }
  size_t GetIndex() const { return m_iterator.GetIndex(); }
  void Select(size_t index) { m_iterator.SetIndex(index); }

 private:
  LayersIteratorC m_iterator;
};

class LayersTableDlgC : public GUI::TableDialogC {
 public:
  explicit LayersTableDlgC(ModelC*);
  void OnShow() override;
  void OnF4Pressed() override;
  LayersDynCtrlC& GetLayers() { return *m_table; }

 private:
  void UpdateKeys();
  Ptr<ModelC> m_model;
  LayersDynCtrlC* m_table;
};

class LayersControllerC : public GUI::ControllerC {  // closes with 1 when a layer was chosen
 public:
  explicit LayersControllerC(ModelC*);
  void OnControllerActivated() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;

 private:
  Ptr<ModelC> m_model;
  LayersTableDlgC* m_dialog;
  OBS::ObserverC m_onRow{[this](int event, int) {
    if (event == GUI::CE_RowConfirmed) OnF1Pressed();
  }};
};
}
