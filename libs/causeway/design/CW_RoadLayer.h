#pragma once
#include "base/Std.h"
#include "causeway/design/CW_CrossSection.h"

namespace CW {
// How far apart two places of a road are, for roads that lie beside or above themselves. Designs leave their axis by
// 1 : 1.5 at most: what lies steeper belongs to another level. NaN as rise: in plan alone
double GetSeparation(double across, double rise);

inline bool IsBeyondEnd(RCL::ExtStatusT s) { return s == RCL::EXT_Before || s == RCL::EXT_Behind; }

// A line of a design that knows its job, and what the user said about its extensions.
class RoadStringlineC : public RCL::StringlineC {
 public:
  using StringlineC::StringlineC;
  // The crossing with an endless line in plan: on the line itself before on an extension, then the one that is the
  // least apart from the line's first point. Without a crossing the node has usage USE_NotCut; null for an empty line.
  // Returns how often the line itself was met
  size_t CutStringline(const GMP::LineC& plan, Ptr<RCL::SectionNodeC>&) const;
  // Takes out of a foot what lies in a gap or on an extension that was not accepted. The user is told of gaps, unless
  // the active method ignores messages
  void HandleProjPtExtStatus(const Ptr<RCL::Project3DResultC>&);
  void UseExtensions(bool) override;
  bool StoreChainageShift() override;  // false instead of an exception

  void SetSourceData(StringlineSourceT, ODM::DbDatabaseC*);
  ElementIdentityC GetIdentity() const;

  // ---- Which extension was accepted; EXT_None: none

  RCL::ExtStatusT GetHorizExtStatus() const;
  RCL::ExtStatusT GetVertExtStatus() const;
  void ExtendLine(RCL::ExtStatusT horizontal, RCL::ExtStatusT vertical);
  void RefuseExtension(RCL::AlignmentT);  // ExtendLine leaves it out from now on
  bool IsExtensionRefused(RCL::AlignmentT a) const { return m_extensions[a].isRefused; }
  void DeactivateExtStatus();
  // Differs from what was accepted, and the user hasn't been told yet
  bool HasHorizExtStatusChanged(RCL::ExtStatusT) const;
  bool HasVertExtStatusChanged(RCL::ExtStatusT) const;
  // Asking counts as asked: the second call answers true. Nothing to ask for a place on the line
  bool HasHorizExtensionQuestionBeenAsked(RCL::ExtStatusT);
  bool HasVertExtensionQuestionBeenAsked(RCL::ExtStatusT);

 private:
  struct ExtensionS {
    RCL::ExtStatusT accepted = RCL::EXT_None, told = RCL::EXT_None;
    bool isAsked = false, isRefused = false;
  };
  bool HasChanged(RCL::AlignmentT, RCL::ExtStatusT) const;
  bool HasBeenAsked(RCL::AlignmentT, RCL::ExtStatusT);
  std::array<ExtensionS, 2> m_extensions;
  StringlineSourceT m_source = SRC_RoadJob;
  Ptr<ODM::DbDatabaseC> m_database;
};

class RoadLayerC : public RCL::LayerC {
 public:
  Ptr<RCL::StringlineC> GetCentreline() const override;  // without one: the line that carries the chainage
  // All lines of the layer where they cross a line in plan, sorted by offset and joined by edges; additional lines come
  // last, without edges. What was selected in the section stays so. The chainage is not valid for another layer's
  virtual void CutLayer(const GMP::LineC& plan, const RCL::ChainageC&, CrossSectionC&);

  // ---- The line that carries the chainage, and lines of other jobs

  ElementIdentityC GetChainageStringlineId() const;
  void SetChainageStringlineId(const ElementIdentityC&);  // of a line that the layer holds
  Ptr<RCL::StringlineC> GetChainageStringline() const;
  bool FindChainage(const GMP::LineC& section, RCL::ChainageC&) const;  // where the section meets that line
  Ptr<RCL::StringlineC> GetStringlineByIdentity(const ElementIdentityC&) const;
  Ptr<RoadStringlineC> GetStringlineAdditional(size_t) const;  // of another job; null past the end
  bool AddStringlineAdditional(const Ptr<RoadStringlineC>&);   // false: the layer has it
  bool RemoveStringlineAdditional(const ElementIdentityC&);
  bool LoadStringlineFromJob(const ElementIdentityC&);
  void ReloadStringlineAdditionals();  // their points may have been corrected

  // ---- Stations to stake

  // The next one of the grid, or a tangent point before it if the user wants to stop there. False: beyond the end
  bool IncrementStation(RCL::ChainageC&, const RCL::DoubleC& increment) const;
  // Those of the active set-out model: they calculate. What is refused leaves the station, and the user is told.
  // ResultT, or that of the method
  int DefineStation(const RCL::ChainageC&) const;  // the grid starts there
  int IncrementDefinedStation() const;
  int DecrementDefinedStation() const;
  bool EqualiseDefinedStation() const;  // where the measured point lies
  void UpdateDefinedStation() const;    // after an offset, a height or a shift has changed

 private:
  int TryStation(const RCL::ChainageC&) const;
  int StepDefinedStation(int direction) const;
  ElementIdentityC m_chainageLine;
  std::vector<Ptr<RoadStringlineC>> m_additional;
};

// Makes lines and layers of this library. CWT::TunnelLoaderC makes tunnel layers.
class RoadLoaderC : public RCL::LoaderC {
 public:
  RCL::LayerC* CreateLayer() const override;
  RCL::StringlineC* CreateStringline(unsigned) const override;
  RCL::DoubleC GetChordLength() const override;
  Ptr<RCL::StringlineC> LoadStringline(ODM::DbDatabaseC*, const ODM::DbFeatureRefC&, unsigned flags) const override;
  Ptr<RCL::LayerC> LoadLayer(ODM::DbDatabaseC*, const ODM::DbFeatureRefC&) const override;
  // Stands in for the layers of a job that has none: a line of the data job
  Ptr<RCL::LayerC> CreateAdditionalLayer() const;
  Ptr<RoadStringlineC> LoadStringlineFromJob(const ElementIdentityC&) const;  // null: its job has no such line

 protected:
  virtual ElementIdentityC DetermineChainageStringlineId(const RCL::LayerC&) const;
};

// Sets or clears a bit of the role that a line has in a layer (ODM::DbLayerMemberC), within a transaction. False: the
// layer doesn't hold the line
bool SetLineRole(ODM::DbDatabaseC&, uint32_t layerId, uint32_t lineId, int bit, bool on);
void TellChainageRange(const RCL::StringlineC&);  // the user reads from where to where it goes
// The line in plan at right angles to the centreline of a layer, from the place at a chainage to the right. False: the
// layer has no such chainage
bool GetSectionLine(const RoadLayerC&, const RCL::ChainageC&, GMP::LineC&);
// Cuts the selected layer with a line, or all layers when the settings show them: a section each, in their order
void CutLayers(const ListT<RCL::LayerC>&, size_t selected, const GMP::LineC&, const RCL::ChainageC&,
               ListT<CrossSectionC>&);
// The same with the line at a chainage of the selected layer. False: it has no such chainage, and no section is left
bool CutLayersAt(const ListT<RCL::LayerC>&, size_t selected, const RCL::ChainageC&, ListT<CrossSectionC>&);
}
