#pragma once
#include "base/Std.h"
#include "causeway/method/CW_SetoutMethod.h"

namespace CW {
class LayerModelC : public SetoutModelC {
 public:
  LayerModelC();
  bool StorePointResult(const ODM::DbPointResultRefC&) override;
  bool StoreApplSettings() override;

 protected:
  void GetSetoutTypeName(ACS::DbHeaderAccessorC&) const override;
};

// A point against the surface between the lines of the selected layer; when staking also the point to stake.
class LayerSetoutMethodC : public SetoutMethodI {
 public:
  explicit LayerSetoutMethodC(std::unique_ptr<InfoPageConfigC>, std::unique_ptr<MenuConfigC> = nullptr);
  void Init() override;
  int CalcDesignPoint(bool dropLineInfo) override;
  void ModifyPlot() override;

 protected:
  enum EdgeResultT { ER_Found = 0, ER_None = 2, ER_Left = 4 /* the point lies beside the layer */, ER_Right = 5 };
  struct EdgeS {
    EdgeResultT result = ER_None;
    Ptr<RCL::SectionNodeC> left, right;  // null: there is no edge to compare with
  };
  // The edge of the surface at a place of its section. Beside the layer: the outermost one, if the task extends it
  EdgeS FindLayerEdge(const CrossSectionC&, const RCL::DoubleC& offset, const RCL::DoubleC& height,
                      RCL::SectionC::SearchT = RCL::SectionC::SS_Vertical) const;
  // The same for the measured point, whose lines the task then has as slope lines
  EdgeS SelectLayerEdge(const CrossSectionC&, RCL::SectionC::SearchT = RCL::SectionC::SS_Vertical);
  void CalcMethodResults() override;
  void HandleCutLayerResult() override;
  RCL::DoubleC GetLayerHeight(const CrossSectionC&, const RCL::DoubleC& offset) const;

 private:
  EdgeS m_edge;
};

// For callers without a screen: how far a point lies from a layer, and where on it. It asks and tells nothing.
class ShapeAuditSetoutMethod : public LayerSetoutMethodC {
 public:
  ShapeAuditSetoutMethod();
  void SetPerpendicular(bool);  // the shortest way to the surface, not the vertical one
  bool IsPerpendicular() const;
  void ModifyPlot() override;

 protected:
  void CalcMethodResults() override;
  void HandleCutLayerResult() override;
  void HandleProjToCtlResult(const Ptr<RCL::Project3DResultC>&) override;
  bool IsCheckLineExtensions() const override;

 private:
  void CalcShortestWay(SetoutModelC&, const CrossSectionC&, const EdgeS&) const;
  bool m_isPerpendicular = false;
};
}
