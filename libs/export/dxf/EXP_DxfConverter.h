#pragma once
#include "export/dxf/EXP_DxfConfig.h"
#include "export/dxf/EXP_DxfEntities.h"
#include "export/run/EXP_BaseConverter.h"
#include "export/run/EXP_Images.h"
#include "job/Application.h"
#include "job/Values.h"

namespace EXP {
// The direction that AimBearing stores at a point.
class AimBearingAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  const char* GetAccessorName() const override;
  bool GetAzimuth(double& azimuth) const;  // radians, clockwise from north
};

// Draws a job: each point as a symbol, a point or a block of its own, with its labels; lines and areas as polylines or
// segment by segment. With pictures, the entities lead to pages that show them.
class DxfConverterC : public BaseConverterC {
 public:
  explicit DxfConverterC(DxfExportConfigC&);
  void Reset() override;

 protected:
  ResultT ExportData() override;
  ResultT WriteHeader() override;
  bool WritePoint(const GMP::Point3DC&, const ODM::DbTechnicalPointRefC&) override;
  bool WriteLine(const ODM::DbFeatureRefC&) override;
  bool WriteArea(const ODM::DbFeatureRefC&) override;
  bool WriteFooter() override;

 private:
  struct PointT {  // what is drawn of a point
    ODM::DbTechnicalPointRefC ref;
    GMP::VertexC place;
    double height;
    std::vector<QVB::CodeT> codes;
    DxfAttributesC attributes;
  };

  // the frame
  ResultT ChooseCodePage();
  void WriteVariables(), WriteTables(), WriteSymbols();
  template <class T>
  ResultT Visit(const std::function<void(T&)>&);

  // points
  ResultT WritePointBlocks(), ReadDirections();
  bool HasPointBlocks() const;
  PointT ReadPoint(const GMP::Point3DC&, const ODM::DbTechnicalPointRefC&) const;
  std::unique_ptr<DxfEntityC> CreateSymbol(const PointT&, double rotation) const;
  DxfEntitiesT CreateLabels(const LabelDefinitionC&, const PointT&) const;
  StringC GetPointLayerName(const std::vector<QVB::CodeT>&, bool withAttributes = true) const;
  StringC AddPointBlockName(const ODM::DbTechnicalPointRefC&, const QVB::PointNamesC&);
  double GetRotation(const ODM::DbTechnicalPointRefC&) const;

  // lines and areas
  bool WriteFeature(const ODM::DbFeatureRefC&);
  bool WritePolyline(const GMP::PolycurveC&, bool isArea, const DxfAttributesC&);
  bool WriteSegments(const GMP::PolycurveC&, bool isArea, const DxfAttributesC&);
  std::unique_ptr<DxfEntityC> CreateSegment(const GMP::SegmentC&,
                                            const DxfAttributesC&) const;  // null: it has no shape
  StringC GetFeatureLayerName(const ODM::DbFeatureC&, const GMP::PolycurveC&) const;
  std::vector<VertexT> Mirror(std::vector<VertexT>) const;
  GMP::VertexC Mirror(const GMP::VertexC&) const;
  bool IsWithHeights() const;

  DxfExportConfigC& m_config;
  // during a run
  DxfFileC* m_pFile = nullptr;
  AxisT m_axes{1, 1};
  double m_displayUnit = 1;  // of the user's for one metre
  ImagePagesC m_pages;
  std::unordered_map<uint32_t, StringC> m_blockNames;  // by point
  std::set<StringC> m_usedNames;                       // in lower case
  std::unordered_map<uint32_t, double> m_azimuths;     // by point, for all its positions
};
}
