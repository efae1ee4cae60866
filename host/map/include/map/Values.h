#pragma once
#include "base/Std.h"
#include "geometry/Types.h"
#include "job/Database.h"
#include "records/Media.h"

namespace GSV {
enum GeospatialViewTypeT {
  GSV_Plan = 0,
  GSV_Navigation = 1,  // 1: target, arrow, deltas; drawn from the stake calculator
  GSV_Orbital = 2,     // 3-D, turned by dragging
  GSV_Camera = 3,      // picture of the overview camera with the scene over it
  GSV_CrossSection = 4,
  GSV_Profile = 5,
  GSV_BullsEye = 6,  // close-up of the navigation view, centred on the target
  GSV_None = 10
};  // no view shown yet

enum ObjectTypeT {
  OT_Point = 0,
  OT_Line = 1,
  OT_Area = 2,
  OT_Surface = 3,     // job objects; 3 also the ground line in a cross section
  OT_Stringline = 4,  // line of a road job
  OT_Layer = 6,
  OT_CadPoint = 7,
  OT_CadLine = 8,
  OT_CadArea = 9,
  OT_CadText = 10,  // drawn map files
  OT_AppData = 12,  // what apps add
  OT_Ifc = 13,
  OT_None = 15
};  // 15 pads lists; as an event kind: "selection cleared"

// GSV::LS_Solid ...
using LineStyleT = SDI::DisplayAttributesC::LineStyleT;
using enum SDI::DisplayAttributesC::LineStyleT;

enum ArrowHeadPosT { AHP_None = 0, AHP_Start = 1, AHP_End = 3, AHP_Both = 6 };  // 6: dimension line

enum AppDataFlagT {
  ADF_None = 0,
  ADF_Selectable = 1,    // can be tapped; a closed curve with it is filled translucently and hit anywhere inside
  ADF_NotInExtents = 2,  // does not count when the view is fitted
  ADF_OnTop = 4,
  ADF_Emphasised = 8
};  // 8: drawn twice as wide

enum SymbolT {
  SYM_Station = 0,
  SYM_Reflector = 1,
  SYM_StakeTarget = 5,
  SYM_StakeTargetCamera = 6,
  SYM_KnownPoint = 7,
  SYM_ComputedPoint = 8,
  SYM_AveragedPoint = 10,
  SYM_MeasuredPoint = 11,
  SYM_EstimatedPoint = 12,
  SYM_NodeFull = 13,
  SYM_NodeFixed = 14,
  SYM_NodeCentre = 15,
  SYM_NodeSelected = 16,
  SYM_NodeWorking = 17,
  SYM_Target = 18,
  SYM_Flag = 19,
  SYM_NoSymbol = 22 /* label alone */,
  SYM_NodeOpen = 23,
  SYM_NodeCentreOpen = 25
};
}

namespace GSV {
class CoordPntC {
 public:
  CoordPntC();
  CoordPntC(double northing, double easting, double height);
  CoordPntC(const GMP::Point3DC&);  // implicit: apps hand points straight in
  // empty: all three NaN
  double GetNorthing() const;
  double GetEasting() const;
  double GetHeight() const;
  bool IsEmpty() const;
  bool HasHeight() const;  // neither NaN nor SDI::NO_HEIGHT
  bool operator==(const CoordPntC&) const = default;

 private:
  double m_northing, m_easting, m_height;
};

class CoordPntVecT : public std::vector<CoordPntC> {
 public:
  CoordPntVecT(const CoordPntC& from, const CoordPntC& to);  // first -> second: arrow direction

  // unconstrained it would catch two Point3DC
  template <std::input_iterator It>
  CoordPntVecT(It first, It last) : std::vector<CoordPntC>(first, last) {}
};

struct UniqueObjectIdT {
  ODM::DbDatabaseC* pDatabase = nullptr;
  ObjectTypeT eType = OT_Point;
  uint32_t ulId = 0;
};

using JobVecT = std::vector<ODM::DbDatabaseC*>;

// "list of up to 15 kinds, filled up with 15"
class ObjectTypeSetC {
 public:
  ObjectTypeSetC();                                  // empty: nothing
  ObjectTypeSetC(std::initializer_list<int> kinds);  // 15 is skipped, so {0,12,15,15...} and {0,12} are equal
  static ObjectTypeSetC All();
  bool Contains(ObjectTypeT) const;
  bool operator==(const ObjectTypeSetC&) const = default;

 private:
  uint32_t m_mask = 0;
};

struct ViewParamC {
  GeospatialViewTypeT eView = GSV_None;
  // tracked objects that the view draws
  bool bStation = false, bTarget = false, bDecoration = false;
};

// views that share one manager, at most 8
class AppDataViewSetC {
 public:
  // without the fillers
  AppDataViewSetC(std::initializer_list<ViewParamC>);
  const std::vector<ViewParamC>& GetViews() const;

 private:
  std::vector<ViewParamC> m_views;
};

// one picked object: database (null for app data), kind, record id or item id of app data
class ItemT {
 public:
  // the default one is no object: kind 15
  ItemT() = default;
  ItemT(ODM::DbDatabaseC*, ObjectTypeT, uint32_t id);
  ODM::DbDatabaseC* GetDatabase() const;
  ObjectTypeT GetObjectType() const;
  uint32_t GetUniqueId() const;
  bool operator==(const ItemT&) const = default;

 private:
  ODM::DbDatabaseC* m_database = nullptr;
  ObjectTypeT m_type = OT_None;
  uint32_t m_id = 0;
};
}

namespace GLL {
using SelectionItemC = GSV::ItemT;
}

namespace GSV {}
