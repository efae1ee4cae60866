#pragma once
#include "config/SHP_ConfigModel.h"
#include "export/content/EXP_CommonFunctions.h"
#include "export/run/EXP_BaseConverter.h"
#include "export/run/EXP_Images.h"
#include "job/Values.h"
#include "shapes/SHP_Container.h"

namespace SHP {
// Every point, line and area becomes a shape with its record, in a layer named after its code. Places and lengths have
// the user's distance unit and the directions of his axes. The layers are written when all objects are read.
class ShpConverterC : public EXP::BaseConverterC {
 public:
  ShpConverterC(EXP::BaseConfigC&, const ShpConfigModelC&);
  EXP::ResultT Convert() override;
  void Reset() override;

 protected:
  EXP::ResultT CountElements() override;
  EXP::ResultT ExportData() override;
  EXP::ResultT WriteHeader() override;
  bool WritePoint(const GMP::Point3DC&, const ODM::DbTechnicalPointRefC&) override;
  bool WriteLine(const ODM::DbFeatureRefC&) override;
  bool WriteArea(const ODM::DbFeatureRefC&) override;

 private:
  using FieldT = FieldConfig::IdT;
  std::filesystem::path GetFolder() const;
  EXP::ResultT WriteLayers();

  bool WriteFeature(const ODM::DbFeatureRefC&, ShapeTypeT, FieldT nameField);
  bool AddPart(ShpEntityC&, const GMP::PolycurveC&);  // false: it has no place
  // In the job's grid, and splines with all the places that their shape has: for lengths and areas.
  Ptr<GMP::PolycurveC> GetDrawn(const GMP::PolycurveC&) const;
  void AddVertex(ShpEntityC&, double east, double north, double height) const;
  ODM::DbTechnicalPointRefC GetReferencePoint(const GMP::PolycurveC&) const;

  void AddText(ShpEntityC&, FieldT, const StringC&) const;  // each of these only when the field is exported
  void AddLength(ShpEntityC&, FieldT, double metres) const;
  void AddTimes(ShpEntityC&, double day) const;
  std::vector<QVB::CodeT> ReadCodes(const ODM::DbTechnicalPointRefC&);
  void ExportCodes(ShpEntityC&, const std::vector<QVB::CodeT>&) const;
  void ExportCodeAttributes(ShpEntityC&, const QVB::CodeT&, const std::vector<QVB::CodeT>& codes) const;
  bool IsLaterColumn(ShapeTypeT, const std::string& name) const;
  void ExportAnnotations(ShpEntityC&, const ODM::DbTechnicalPointRefC&) const;
  void ExportQualities(ShpEntityC&, const SDI::PositionC&) const;

  const ShpConfigModelC& m_config;
  std::unique_ptr<ShpContainerC> m_container;  // during a run
  EXP::ImagePagesC m_pages;
  std::unordered_map<uint32_t, std::vector<uint32_t>> m_codesOfPoints;
  std::map<std::vector<uint32_t>, std::vector<QVB::CodeT>>
      m_codes;  // those without attributes, as they were first read
  EXP::VertexListC m_vertices;
  EXP::AxisT m_signs{1, 1};
  double m_unitsPerMetre = 1;
};
}
