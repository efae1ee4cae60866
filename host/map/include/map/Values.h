#pragma once
#include "base/Std.h"
#include "geometry/Types.h"
#include "job/Database.h"
#include "records/Media.h"

// The values of maps. Coordinates are metres; a section has offset or chainage to the right and the height upwards.
namespace GSV {
enum GeospatialViewTypeT {
  GSV_Plan = 0,
  GSV_Navigation = 1,    // guidance to a target: arrow and differences, from the stake calculator
  GSV_Orbital = 2,       // 3-D, turned by dragging
  GSV_Camera = 3,        // picture of the overview camera with the scene over it
  GSV_CrossSection = 4,  // offset as second coordinate, height as third
  GSV_Profile = 5,       // height as first coordinate, chainage as second; the third is not used
  GSV_BullsEye = 6,      // close-up of the navigation view, centred on the target
  GSV_None = 10          // no view shown yet
};

enum ObjectTypeT {
  // ---- Of a job
  OT_Point = 0,
  OT_Line = 1,
  OT_Area = 2,
  OT_Surface = 3,     // also the ground line in a cross section
  OT_Stringline = 4,  // line of a road job
  OT_Layer = 6,
  // ---- Of drawn map files
  OT_CadPoint = 7,
  OT_CadLine = 8,
  OT_CadArea = 9,
  OT_CadText = 10,
  // ---- Other
  OT_AppData = 12,  // what apps add
  OT_Ifc = 13,      // of building models
  OT_None = 15      // fills up lists; as an event kind: the selection was cleared
};

// GSV::LS_Solid ...
using LineStyleT = SDI::DisplayAttributesC::LineStyleT;
using enum SDI::DisplayAttributesC::LineStyleT;

enum ArrowHeadPosT { AHP_None = 0, AHP_Start = 1, AHP_End = 3, AHP_Both = 6 /* dimension line */ };

// Bits of an item that an app adds.
enum AppDataFlagT {
  ADF_None = 0,
  ADF_Selectable = 1,    // can be tapped; a closed curve with it is filled translucently and hit anywhere inside
  ADF_NotInExtents = 2,  // does not count when the view is fitted
  ADF_OnTop = 4,
  ADF_Emphasised = 8,  // drawn twice as wide
  ADF_HeadWithin = 16  // the head of an arrow ends where its line begins, however short that is
};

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

// A place in a map: northing first. GMP points have the easting first, and are turned round here.
class CoordPntC {
 public:
  CoordPntC();  // empty: all three NaN
  CoordPntC(double northing, double easting, double height);
  CoordPntC(const GMP::Point3DC&);  // implicit: apps hand points straight in
  double GetNorthing() const;
  double GetEasting() const;
  double GetHeight() const;
  bool IsEmpty() const;
  // Neither NaN nor SDI::NO_HEIGHT. A place without one is drawn on the ground plane of the 3-D view.
  bool HasHeight() const;
  bool operator==(const CoordPntC&) const = default;

 private:
  double m_northing, m_easting, m_height;
};

class CoordPntVecT : public std::vector<CoordPntC> {
 public:
  CoordPntVecT(const CoordPntC& from, const CoordPntC& to);  // an arrow points from the first to the second

  // unconstrained it would catch two Point3DC
  template <std::input_iterator It>
  CoordPntVecT(It first, It last) : std::vector<CoordPntC>(first, last) {}
};

struct UniqueObjectIdT {
  ODM::DbDatabaseC* pDatabase = nullptr;  // null for what is in no job
  ObjectTypeT eType = OT_Point;
  uint32_t ulId = 0;
};

using JobVecT = std::vector<ODM::DbDatabaseC*>;

// A set of object kinds. OT_None is skipped, so {0, 12, 15, 15} and {0, 12} are equal.
class ObjectTypeSetC {
 public:
  ObjectTypeSetC();  // empty: nothing
  ObjectTypeSetC(std::initializer_list<int> kinds);
  static ObjectTypeSetC All();
  bool Contains(ObjectTypeT) const;
  bool operator==(const ObjectTypeSetC&) const = default;

 private:
  uint32_t m_mask = 0;
};

struct ViewParamC {
  GeospatialViewTypeT eView = GSV_None;
  // What the view draws by itself: station, target, and north arrow with scale bar.
  bool bStation = false, bTarget = false, bDecoration = false;
};

// Views that share one data manager. GSV_None is left out.
class AppDataViewSetC {
 public:
  AppDataViewSetC(std::initializer_list<ViewParamC>);
  const std::vector<ViewParamC>& GetViews() const;

 private:
  std::vector<ViewParamC> m_views;
};

// One picked object. The default one is none: its kind is OT_None.
class ItemT {
 public:
  ItemT() = default;
  ItemT(ODM::DbDatabaseC*, ObjectTypeT, uint32_t id);
  explicit ItemT(const UniqueObjectIdT&);
  ODM::DbDatabaseC* GetDatabase() const;  // null for app data
  ObjectTypeT GetObjectType() const;
  uint32_t GetUniqueId() const;  // of the record; of app data the item id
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
