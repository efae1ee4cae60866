#pragma once
#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "base/Std.h"
#include "design/Dtm.h"
#include "design/Layer.h"
#include "design/Section.h"
#include "geometry/Line.h"
#include "gui/Controller.h"
#include "gui/Model.h"
#include "job/Application.h"

// Accessors of a value and of a switch.
#define CW_GETSET(T, N) \
  T Get##N() const;     \
  void Set##N(const T&);
#define CW_FLAG(N)    \
  bool Is##N() const; \
  void Set##N(bool);

namespace CW {
template <class T>
using ListT = RCL::CollectionC<Ptr<T>>;

// What a computation answers; 102 to 116 are those of the tunnel.
enum ResultT { CW_OK = 0, CW_NoGeometry = 2, CW_Missing = 11, CW_NotOffered = 12 };

// Kinds of set-out: staking below 501, checking above.
enum SetoutTypeT {
  SO_Line = 1,
  SO_Slope,
  SO_XSlope,
  SO_ManualSlope,
  SO_Crown,
  SO_Layer,
  SO_LocalLine,
  SO_LocalSlope,
  SO_Face = 51,
  SO_Profile,
  SO_CheckLine = 501,
  SO_CheckSlope,
  SO_CheckXSlope,
  SO_CheckManualSlope,
  SO_CheckCrown,
  SO_CheckLayer,
  SO_CheckDtm,
  SO_CheckLocalLine,
  SO_CheckLocalSlope,
  SO_CheckProfile = 551,
  SO_Scan
};

enum StringlineSourceT { SRC_RoadJob /* database null */, SRC_DataJob, SRC_MeasJob };
enum DistanceT { DT_Grid, DT_Ground };
enum RefHingeLineT { HINGE_Left, HINGE_Right };
enum SortOrderT { SORT_Name = 1, SORT_Stamp };

// How a shift goes from its first value to its last one, and what it is outside its range.
enum ShiftT { SHIFT_Linear, SHIFT_Constant, SHIFT_Cubic, SHIFT_ReverseArcs = 4 };
enum BeforeAfterT { OUT_Fails, OUT_Holds, OUT_Zero };

// What the guidance view has in front.
enum OrientateT {
  ORIENTATE_North,
  ORIENTATE_Sun,
  ORIENTATE_LastPoint,
  ORIENTATE_DesignPoint,
  ORIENTATE_Point,
  ORIENTATE_Arrow,
  ORIENTATE_AtStation,
  ORIENTATE_Station,
  ORIENTATE_Alignment
};

// Which line, out of which job.
class ElementIdentityC {
 public:
  ElementIdentityC() = default;
  ElementIdentityC(uint32_t id, StringlineSourceT, ODM::DbDatabaseC*);
  void Init();
  bool IsValid() const;
  bool IsValid(StringlineSourceT) const;  // and out of such a job
  CW_GETSET(uint32_t, UniqueId)
  StringlineSourceT GetSourceData() const;
  ODM::DbDatabaseC* GetSourceDatabase() const;
  void SetSourceData(StringlineSourceT, ODM::DbDatabaseC*);
  friend bool operator==(const ElementIdentityC&, const ElementIdentityC&) = default;

 private:
  uint32_t m_id = 0;
  StringlineSourceT m_source = SRC_RoadJob;
  Ptr<ODM::DbDatabaseC> m_database;
};

class RoadStringlineC;
class CrossSectionC;
class SetoutModelC;
class SetoutMethodI;
class SetoutMethodContainerC;
class InfoPageConfigC;
class MenuConfigC;
class RoadConfigModelC;
class ObjectWizardModelC;
class PanelInfoC;
class PanelInfoViewEditC;
class DbRoadTaskAccessorC;
class SelectElementModelC;
}
