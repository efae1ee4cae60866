#pragma once
#include "app/AppSystemInfo.h"
#include "causeway/business/CW_Business.h"
#include "model/SAU_AppConfigModel.h"
#include "surfaces/SAU_Profiles.h"

namespace SAU {
// Kinds of design are RS_RoadLayer and RS_TunnelLayer; each lies in a job of its own.
ABL::AppSystemInfoC::JobModeT GetDesignJobMode(int kind);
ODM::DbDatabaseC* GetDesignJob(int kind);                          // null: none is in use
std::shared_ptr<CW::BusinessBaseC> CreateLayerBusiness(int kind);  // null: the library has none
bool IsDesignOffered(int kind);                                    // has both

Ptr<RCL::StringlineC> LoadCentreLine(int kind, uint32_t layerId);  // null: not there

// A layer of a road or tunnel, compared as the road library does it. One thread at a time.
class CausewayLayer : public ReferenceI, public std::enable_shared_from_this<CausewayLayer> {
 public:
  bool IsParallel() const override;
  unsigned GetScalars() const override;
  QTN::BoxS GetBox() const override;
  bool HasSections() const override;
  std::shared_ptr<ReferenceI> GetSection(const Point& origin, const Point& normal, double size) const override;
  Ptr<RCL::StringlineC> GetAlignment() const override;
  // As the point's place along the centre line has it.
  Profiles::ChainsT GetCrossSection(const Point&) const;
  virtual void Apply(const AppConfigModel&);  // working corridor and definition of tunnel profiles
  const RCL::LayerC& GetLayer() const { return *m_layer; }
  uint32_t GetLayerId() const { return m_layer->GetUniqueId(); }
  StringC GetName() const { return m_layer->GetName(); }

 protected:
  CausewayLayer(std::shared_ptr<CW::BusinessBaseC>, Ptr<RCL::LayerC>, int kind);
  virtual const CW::SetoutModelC* Calculate(const Point&) const = 0;  // null: the design has gone
  static void SetChainage(ProjectionData&, const CW::SetoutModelC&);  // and offsets from the centre line
  // Behind "name" and "qvbJobName" of that element.
  void StartXml(IO::XmlStreamWriterC&, const char* element) const;

 private:
  std::shared_ptr<CW::BusinessBaseC> m_business;
  Ptr<RCL::LayerC> m_layer;
  StringC m_job;
};

class RoadLayer : public CausewayLayer {
 public:
  // Null: the layer can't be loaded.
  static std::shared_ptr<RoadLayer> Create(uint32_t layerId, CW::RoadBusinessConfig::ProjectionTypeT);
  void Project(ProjectionData&, const Point&) const override;
  void WriteXml(IO::XmlStreamWriterC&) const override;

 private:
  RoadLayer(std::shared_ptr<CW::RoadBusinessC>, Ptr<RCL::LayerC>, bool isPerpendicular);
  const CW::SetoutModelC* Calculate(const Point&) const override;
  std::shared_ptr<CW::RoadBusinessC> m_road;
  bool m_isPerpendicular;
};
}
