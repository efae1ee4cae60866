#pragma once
#include "brannlib/survey/points/ABLEx_PointEditor.h"
#include "config/MIG_Restrict.h"
#include "measure/SurveyModel.h"
#include "model/MIG_Model.h"

namespace MIG {
// Makes a peg, or edits one after the other. A measured one shows how it was measured; its id and code alone can
// change.
class PegEditorControllerC : public ABLEx::PointEditorControllerC {
 public:
  PegEditorControllerC(ABLEx::PointCatalogueI&, ModelC&, const UserRestrictModelC&, int mode,
                       const ODM::DbTechnicalPointRefC&, ABL::PointListIteratorC*);
  void OnInitController() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF5Pressed() override;
  void OnF6Pressed() override;

 protected:
  bool Validate() override;
  bool WriteRecords(const ODM::DbTechnicalPointRefC&, bool isNew) override;

 private:
  bool IsMeasured() const, IsLocked() const;
  void OnLoaded();
  ModelC& m_model;
  const UserRestrictModelC& m_allowed;
  const Ptr<ABL::CommonSurveyModelC> m_code{new ABL::CommonSurveyModelC};
  PegPointC m_loaded;  // as the pages showed it at first
  ODM::DbCodeDescriptorRefC m_storedCode;
  OBS::ObserverC m_onCode;
};
}
