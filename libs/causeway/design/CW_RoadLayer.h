#pragma once
#include "base/Std.h"
#include "causeway/design/CW_CrossSection.h"

namespace CW {
class RoadStringlineC : public RCL::StringlineC {
 public:
  using StringlineC::StringlineC;
  void CutStringline(const GMP::LineC& plan, Ptr<RCL::SectionNodeC>&,
                     bool keepInfo) const;  // no crossing: a node of usage 0
  void HandleProjPtExtStatus(const Ptr<RCL::Project3DResultC>&);
  void ExtendLine(RCL::ExtStatusT horizontal, RCL::ExtStatusT vertical);
  void DeactivateExtStatus();
  void InvalidatePolyline3DInfo();
  RCL::ExtStatusT GetHorizExtStatus() const;
  RCL::ExtStatusT GetVertExtStatus() const;
  void UseExtensions(bool) override;
  bool StoreChainageShift() override;  // false instead of an exception
  StringlineSourceT GetSourceData() const;
  ODM::DbDatabaseC* GetSourceDatabase() const;
  void SetSourceData(StringlineSourceT, ODM::DbDatabaseC*);
  // Differs from what was accepted, and the user hasn't been told yet
  bool HasHorizExtStatusChanged(RCL::ExtStatusT) const;
  bool HasVertExtStatusChanged(RCL::ExtStatusT) const;
  // Asking counts as asked: the second call answers true. Nothing to ask for a place on the line
  bool HasHorizExtensionQuestionBeenAsked(RCL::ExtStatusT);
  bool HasVertExtensionQuestionBeenAsked(RCL::ExtStatusT);

 private:
  struct ExtensionS {
    RCL::ExtStatusT accepted = RCL::EXT_None, told = RCL::EXT_None;
    bool isAsked = false;
  };
  ExtensionS m_extensions[2];
  StringlineSourceT m_source = SRC_RoadJob;
  ODM::DbDatabaseC* m_database = nullptr;
};
class RoadLayerC : public RCL::LayerC {
 public:
  Ptr<RCL::StringlineC> GetCentreline() const override;
  virtual void CutLayer(const GMP::LineC& plan, const RCL::ChainageC&, CrossSectionC&);  // always all lines
  ElementIdentityC GetChainageStringlineId() const;
  void SetChainageStringlineId(const ElementIdentityC&);
  Ptr<RCL::StringlineC> GetChainageStringline() const;
  Ptr<RCL::StringlineC> GetStringlineByIdentity(const ElementIdentityC&) const;
  bool AddStringlineAdditional(const Ptr<RoadStringlineC>&);
  bool RemoveStringlineAdditional(const ElementIdentityC&);
  bool LoadStringlineFromJob(const ElementIdentityC&);
  void InvalidatePolyline3DInfo();
  bool IncrementStation(RCL::ChainageC&, const RCL::DoubleC& increment) const;
  int IncrementDefinedStation() const;
  int DecrementDefinedStation() const;
  bool EqualiseDefinedStation() const;
};
class RoadLoaderC : public RCL::LoaderC {  // CWT::TunnelLoaderC makes tunnel layers
 public:
  RCL::LayerC* CreateLayer() const override;
  RCL::StringlineC* CreateStringline(unsigned) const override;
  RCL::DoubleC GetChordLength() const override;
  Ptr<RCL::LayerC> LoadLayer(ODM::DbDatabaseC*, const ODM::DbFeatureRefC&) const override;
  Ptr<RCL::LayerC> CreateAdditionalLayer() const;
  Ptr<RoadStringlineC> LoadStringlineFromJob(const ElementIdentityC&) const;
};
// The only cut at a chainage, for task, screens and businesses. `only`: one layer. One place a layer, null where it has
// no such chainage
bool CutLayersAt(const ListT<RCL::LayerC>&, const RCL::ChainageC&, std::optional<size_t> only, ListT<CrossSectionC>&);
}
