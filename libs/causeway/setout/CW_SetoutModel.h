#pragma once
#include "base/Std.h"
#include "causeway/design/CW_CrossSection.h"
#include "causeway/setout/CW_Items.h"

namespace CW {
namespace ACS {
class DbPointsAccessorC;
class DbHeaderAccessorC;
}

// The types that items have, each with the end of its accessors' names.
using CrossingsT = ListT<RCL::Intersect3DResultC>;
#define CW_ITEMS(X)           \
  X(RCL::ChainageC, Chainage) \
  X(RCL::DoubleC, Double)     \
  X(int32_t, Long)            \
  X(bool, Bool)               \
  X(StringC, Str)             \
  X(GMP::LineC, Line)         \
  X(GMP::Point3DC, Pt3D)      \
  X(CrossingsT, Int3DCollection)

// A group of items. False: not one of mine, and the value is untouched.
class SetoutDataI {
 public:
  virtual ~SetoutDataI();
  virtual int GetSetoutDataType() const = 0;
  virtual bool InitValue(int item);  // as it was at the beginning
  virtual void Init();               // all items
#define CW_ITEM(T, N)                      \
  virtual bool Get##N(int item, T&) const; \
  virtual bool Set##N(int item, const T&);
  CW_ITEMS(CW_ITEM)
#undef CW_ITEM
  virtual bool SetOnGround(int item, const RCL::DoubleC& length);
};

// All values of one set-out, by number (ItemIdT). Lengths are those of the grid; what was not computed is undefined.
// Observers get EventT, or the number of an item that has changed.
class SetoutModelC : public GUI::ModelC {
 public:
  SetoutModelC();
  ~SetoutModelC() override;
  bool AddSetoutData(std::unique_ptr<SetoutDataI>);  // of several that have an item the first one answers
#define CW_ITEM(T, N)       \
  T Get##N(int item) const; \
  void Set##N(int item, const T&);
  CW_ITEMS(CW_ITEM)
#undef CW_ITEM
  void SetOnGround(int item, const RCL::DoubleC& length);  // as it was typed there: another scale factor leaves it so
  void InitValue(int item);
  void InitSetoutData(int kind);  // 0: all, and the sections; else the first group of that kind
  void CalcGuidanceValues();      // the way from the measured point to the defined one

  // ---- Sections through the point: one, or one for each layer

  ListT<CrossSectionC>* GetSectionCollection();
  Ptr<CrossSectionC> GetSection() const;  // of the selected layer; null: none
  void FillPlotCrossSection();            // adds the place of the point

  // ---- What takes part

  float GetTargetHeight() const;
  float GetVerticalOffset() const;
  CW_FLAG(OrientationReverse)
  bool GetDtmActive() const;  // heights come from a terrain model
  void SetDtmActive(bool);
  bool Get2ndDtmActive() const;
  void Set2ndDtmActive(bool);
  bool WasOutsideDtm() const;
  void SetOutsideDtm(bool);
  CW_GETSET(Ptr<GMP::SpatialReferenceC>, CurrentPosSpatialReference)
  virtual bool LoadCfgSetData();  // switches of the user's, while staking. False: as they were
  virtual bool StoreCfgSetData();

  // ---- Storing. Both write within the transaction of the point, so nothing is asked there

  CW_GETSET(ODM::DbApplicationRefC, DbApplication)
  virtual bool StorePointResult(const ODM::DbPointResultRefC&) = 0;
  virtual bool StoreApplSettings() = 0;
  virtual bool IsStoreModifiedCoordinates() const;
  // Before: asks when a limit is exceeded. True: the user doesn't want to store
  virtual bool IsOutOfTolerance();
  // A text for each limit that is exceeded. False: there are no such limits
  virtual bool CheckTolerance(StringC& text1, StringC& text2, StringC& text3);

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
