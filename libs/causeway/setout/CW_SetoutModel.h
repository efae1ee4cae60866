#pragma once
#include "base/Std.h"
#include "causeway/design/CW_CrossSection.h"
#include "causeway/setout/CW_Items.h"

namespace CW {
namespace ACS {
class DbPointsAccessorC;
class DbHeaderAccessorC;
}
using CrossingsT = ListT<RCL::Intersect3DResultC>;
#define CW_ITEMS(X)           \
  X(RCL::ChainageC, Chainage) \
  X(RCL::DoubleC, Double)     \
  X(int32_t, Long)            \
  X(bool, Bool) X(StringC, Str) X(GMP::LineC, Line) X(GMP::Point3DC, Pt3D) X(CrossingsT, Int3DCollection)
class SetoutDataI {  // a group of items. False: not one of mine, value untouched
 public:
  virtual ~SetoutDataI();
  virtual int GetSetoutDataType() const = 0;
  virtual bool InitValue(int item);
  virtual void Init();
#define CW_ITEM(T, N)                      \
  virtual bool Get##N(int item, T&) const; \
  virtual bool Set##N(int item, const T&);
  CW_ITEMS(CW_ITEM)
#undef CW_ITEM
};
class SetoutModelC : public GUI::ModelC {  // all values of one set-out, in grid
 public:
  SetoutModelC();
  ~SetoutModelC() override;
  bool AddSetoutData(std::unique_ptr<SetoutDataI>);  // the first that has an item answers for it
#define CW_ITEM(T, N)       \
  T Get##N(int item) const; \
  void Set##N(int item, const T&);
  CW_ITEMS(CW_ITEM)
#undef CW_ITEM
  void InitValue(int item), InitSetoutData(int kind), FillPlotCrossSection(), CalcGuidanceValues();
  ListT<CrossSectionC>* GetSectionCollection();
  Ptr<CrossSectionC> GetSection() const;
  float GetTargetHeight() const;
  float GetVerticalOffset() const;
  CW_GETSET(ODM::DbApplicationRefC, DbApplication)
  CW_FLAG(OrientationReverse)
  bool GetDtmActive() const;
  void SetDtmActive(bool);
  bool Get2ndDtmActive() const;
  void Set2ndDtmActive(bool);
  bool WasOutsideDtm() const;
  void SetOutsideDtm(bool);
  CW_GETSET(Ptr<GMP::SpatialReferenceC>, CurrentPosSpatialReference)
  virtual bool StorePointResult(const ODM::DbPointResultRefC&) = 0,
                                      StoreApplSettings() = 0;  // inside the write of the point: no question here
  virtual bool IsOutOfTolerance();
  virtual bool CheckTolerance(StringC& text1, StringC& text2, StringC& text3);
  virtual bool LoadCfgSetData();
  virtual bool StoreCfgSetData();
  virtual bool IsStoreModifiedCoordinates() const;

 protected:
  virtual void GetSetoutTypeName(ACS::DbHeaderAccessorC&) const = 0;
  bool StoreCommonPointResult(ACS::DbPointsAccessorC&) const;
  bool StoreCommonApplSettings(ACS::DbHeaderAccessorC&) const;
  bool Store2ndDtmPointResult(const ODM::DbPointResultRefC&) const;
  bool Store2ndLinePointResult(const ODM::DbPointResultRefC&) const;

 private:
  struct DataS;
  std::unique_ptr<DataS> m;
};
}
