#pragma once
#include "brannlib/survey/points/ABLEx_PointEditor.h"
#include "model/PLS_Model.h"

namespace PLS {
// Makes a design pile, or edits one after the other.
class PileEditorControllerC : public ABLEx::PointEditorControllerC {
 public:
  PileEditorControllerC(ABLEx::PointCatalogueI&, ModelC&, int mode, const ODM::DbTechnicalPointRefC&,
                        ABL::PointListIteratorC*);

  void OnInitController() override;

 protected:
  bool WriteRecords(const ODM::DbTechnicalPointRefC&, bool isNew) override;

 private:
  ModelC& m_model;
};
}
