#pragma once
#include "gui/Controller.h"
#include "gui/StandardDialog.h"
#include "model/RLK_Model.h"

namespace RLK {
class LayerNewDialogC : public GUI::StandardDialogC {
 public:
  explicit LayerNewDialogC(const StringC& proposal);
  StringC GetName() const;
};

class LayerNewControllerC : public GUI::ControllerC {  // closes with 1 when the new layer is the selected one
 public:
  explicit LayerNewControllerC(ModelC*);
  void OnControllerActivated() override;
  void OnF1Pressed() override;

 private:
  Ptr<ModelC> m_model;
  LayerNewDialogC* m_dialog;
};
StringC ProposeLayerName(const ModelC&, const StringC& jobName);
}
