#pragma once
#include "base/Std.h"
#include "design/Stringline.h"

namespace RCL {
// Lines of a design that belong together: one surface of a road, or one tunnel.
class LayerC : public GMP::RefCountC {
 public:
  enum LineSetT { LS_WithoutCentreline = 1, LS_All = 2 };

  LayerC();
  LayerC(const LayerC&);
  virtual ~LayerC();
  uint32_t GetUniqueId() const;

  const StringC& GetName() const;
  void SetName(const StringC&);

  // 0: none. SetCentrelineId answers false for a line that the layer doesn't hold
  uint32_t GetCentrelineId() const;
  bool SetCentrelineId(uint32_t);

  virtual Ptr<StringlineC> GetCentreline() const;  // hook: the road layer falls back to lines of its own
  size_t GetStringlineCount(LineSetT = LS_All) const;
  Ptr<StringlineC> GetStringline(size_t i, LineSetT = LS_All) const;
  Ptr<StringlineC> GetStringlineById(uint32_t) const;  // null when none
  void AddStringline(const Ptr<StringlineC>&);

  void SetAdditional(bool);  // made up from a line of the data job

 private:
  friend class LoaderC;
  uint32_t m_id = 0, m_centrelineId = 0;
  StringC m_name;
  bool m_isAdditional = false;
  std::vector<Ptr<StringlineC>> m_lines;
};

// Reads layers, lines and terrain models of a job. Derived classes build objects of their own.
class LoaderC {
 public:
  LoaderC();
  virtual ~LoaderC();

  // flags 8: a plain line of any job, without layer and chainage data; its chainages count from 0
  virtual Ptr<StringlineC> LoadStringline(ODM::DbDatabaseC*, const ODM::DbFeatureRefC&, unsigned flags) const;
  virtual Ptr<LayerC> LoadLayer(ODM::DbDatabaseC*, const ODM::DbFeatureRefC&) const;
  virtual bool LoadLayers(ODM::DbDatabaseC*, CollectionC<Ptr<LayerC>>&) const;  // calls LoadLayer for each
  virtual bool LoadDtms(ODM::DbDatabaseC*, CollectionC<Ptr<class DtmC>>&) const;
  // hooks: the class of what is built; count 0, taken over by the loader
  virtual LayerC* CreateLayer() const;
  virtual StringlineC* CreateStringline(unsigned flags) const;
  virtual DoubleC GetChordLength() const;  // hook: asked once a stringline; undefined here
};

// Makes reading many lines fast.
class IndexPointListBuilderC {
 public:
  // Reads the present places of all points at once, for the loads that follow. Dropped at the next commit
  bool CreateIndexPointList(ODM::DbDatabaseC*);
};
}
