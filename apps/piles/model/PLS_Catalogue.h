#pragma once
#include "brannlib/survey/points/ABLEx_PointCatalogue.h"
#include "model/PLS_Model.h"

namespace PLS {
// The design piles for the table, the map and the editor of points. Lives with the model.
class PileCatalogueC : public ABLEx::PointCatalogueI {
 public:
  explicit PileCatalogueC(ModelC&);
  ODM::DbDatabaseC* GetDatabase() override;
  std::unique_ptr<ABL::PointListIteratorC> CreateIterator() override;
  ABL::DMPointFilterSettingC& GetFilter() override;
  bool Reload() override;
  void DefineColumns(GUI::ListCtrlBaseC&) override;
  bool FillRow(const ODM::DbTechnicalPointRefC&, GUI::ListRowC&) override;
  std::unique_ptr<GUI::ControllerC> CreateEditor(int mode, const ODM::DbTechnicalPointRefC&,
                                                 ABL::PointListIteratorC*) override;
  std::unique_ptr<GSV::GeospatialViewDialogC> CreateMap() override;
  StringC GetDeleteQuestion(const StringC& id) const override;
  bool OnDelete(const ODM::DbTechnicalPointRefC&) override;
  void OnChanged(int what, uint32_t id) override;

 private:
  ModelC& m_model;
};
}
