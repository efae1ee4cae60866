#pragma once
#include "inventory/list/ATY_Items.h"
#include "model/CDT_Pipe.h"

namespace CDT {
// The items of a pipeline: a bend goes with its points.
class ItemCatalogueC : public ATY::ItemCatalogueC {
 public:
  explicit ItemCatalogueC(PipelineModelC& model) : ATY::ItemCatalogueC(model), m_model(model) {}
  std::unique_ptr<GUI::ControllerC> CreateEditor(int mode, const PointT&, ABL::PointListIteratorC*) override;
  std::unique_ptr<GSV::GeospatialViewDialogC> CreateMap() override;
  StringC GetDeleteQuestion(const StringC& pointId) const override;
  bool OnDelete(const PointT&) override;

 protected:
  std::unique_ptr<GUI::ControllerC> CreateExport() override;
  PipelineModelC& GetPipelineModel() const { return m_model; }

 private:
  bool IsBend(const PointT&, StringC& itemId) const;
  PipelineModelC& m_model;
};

// The welds and loose ends along the pipe.
class WeldCatalogueC : public ItemCatalogueC {
 public:
  using ItemCatalogueC::ItemCatalogueC;
  bool IsMapped() const;  // else there is nothing to show
  StringC GetTitle() override;
  StringC GetTableCaption() override;
  void TellProblem();  // what is not mapped, or that the welds don't form one chain; nothing when all is well
  std::unique_ptr<GUI::ControllerC> CreateEditor(int mode, const PointT&, ABL::PointListIteratorC*) override;
  void OnChanged(int what, uint32_t id) override;  // tells a chain that has fallen apart, or joined in part
  std::unique_ptr<ABL::PointListIteratorC> CreateIterator() override;
  void DefineColumns(GUI::ListCtrlBaseC&) override;
  bool FillRow(const PointT&, GUI::ListRowC&) override;
  std::vector<KeyS> GetKeys() override;
  std::unique_ptr<GUI::ControllerC> CreateFilter() override;

 private:
  int CountSections() const;
  ATY::CodeFilterS m_filter;
  int m_sections = 0;  // that the user knows of
};
}
