#pragma once
#include "brannlib/survey/points/ABLEx_PointCatalogue.h"
#include "config/MIG_Restrict.h"
#include "model/MIG_Model.h"

namespace MIG {
// The pegs for the table, the map and the editor of points. Lives with the model.
class PegCatalogueC : public ABLEx::PointCatalogueI {
 public:
  PegCatalogueC(ModelC&, const UserRestrictModelC&);
  ODM::DbDatabaseC* GetDatabase() override;
  std::unique_ptr<ABL::PointListIteratorC> CreateIterator() override;
  ABL::DMPointFilterSettingC& GetFilter() override;
  bool Reload() override;
  void DefineColumns(GUI::ListCtrlBaseC&) override;
  bool FillRow(const ODM::DbTechnicalPointRefC&, GUI::ListRowC&) override;
  std::unique_ptr<GUI::ControllerC> CreateEditor(int mode, const ODM::DbTechnicalPointRefC&,
                                                 ABL::PointListIteratorC*) override;
  std::unique_ptr<GSV::GeospatialViewDialogC> CreateMap() override;
  bool MayCreate() const override;
  bool MayChange() const override;
  StringC GetDeleteQuestion(const StringC& id) const override;
  bool OnDelete(const ODM::DbTechnicalPointRefC&) override;
  void OnChanged(int what, uint32_t id) override;

 private:
  ModelC& m_model;
  const UserRestrictModelC& m_allowed;
};
}
