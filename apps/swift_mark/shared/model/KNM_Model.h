#pragma once
#include "app/JobHelper.h"
#include "base/Obs.h"
#include "commands/KNM_TypedCommand.h"
#include "config/KNM_ConfigModel.h"
#include "geometry/Line.h"
#include "gui/Model.h"
#include "job/Application.h"
#include "job/Codes.h"
#include "job/Points.h"

namespace GTK {  // for code in SwiftMarkShared only
class GtkModelC;
class GtkReferenceGeometryC;
class GtkDesignPointsManagerC;
enum TYPE_DesignPointT : unsigned;
}

namespace ATY {
struct CodeFilterS;
}

namespace KNM {
enum TYPE_ReferenceType { RFT_SinglePoint = 1, RFT_PointRange = 2, RFT_Line = 4, RFT_Arc = 5, RFT_StoredLine = 6 };
inline bool IsLineReference(TYPE_ReferenceType type) { return type >= RFT_Line; }

// Where the design height comes from.
enum TYPE_HeightToUseT {
  HTU_None = 0,
  HTU_User = 1,
  HTU_LineAtChainage = 2,
  HTU_LineStart = 3,
  HTU_Terrain = 4,
  HTU_DesignPoint = 5,
  HTU_SlopeAlong = 6,
  HTU_SlopeAcross = 7
};

enum TYPE_MultiHeightOffsetMethodT { MHO_ToFirst = 0, MHO_ToPrevious = 1 };
constexpr size_t KNM_MULTI_HEIGHTS_MAX = 10;

// One of the heights that are stored on one spot. Metres.
struct TYPE_MultiHeightPoint {
  bool bEnabled = false;
  double dHeight = 0, dOffset = 0, dOffsetToPrevious = 0, dHeightDifference = 0;
  StringC strCode;
};
using MultipleHeightsT = std::vector<TYPE_MultiHeightPoint>;

struct JobChoiceS {
  StringC name, uniqueName;  // empty: none
  ABL::AppSystemInfoC::eDevicesT device = ABL::AppSystemInfoC::eLocalMemory;
};

struct ExportChoiceS {
  ABL::AppSystemInfoC::eDevicesT device = ABL::AppSystemInfoC::eLocalMemory;
  int folder = 0;  // 1: that of the job
  StringC fileName, pointRange;
  bool byTime = false, byRange = false, byCode = false;
};

// Events on the subject of the design point.
enum { DPE_Changed = 5103 };

// What the user defined for staking, and the design point of the moment. One a run.
class KNM_API SwiftMarkModelC : public GUI::ModelC {
 public:
  SwiftMarkModelC();
  ~SwiftMarkModelC() override;

  // ---- Working state, kept over runs

  // These open the job for the helpers below too. Without one the measuring job has the design points.
  KNM_ITEM(JobChoiceS, StakeDataJob);
  KNM_ITEM(JobChoiceS, DtmJob);
  KNM_ITEM(TYPE_ReferenceType, ReferenceType);
  KNM_ITEM(StringC, PointIdDefinition);
  KNM_ITEM(StringC, StoredLine);
  const StringC& GetCommand(CommandKindT) const;  // as typed
  void SetCommand(CommandKindT, const StringC&);
  // The design point lies at an azimuth and a distance from the chosen one.
  KNM_ITEM(bool, PointByDirection);
  KNM_ITEM(double, PointByDirectionDistance);
  KNM_ITEM(double, PointByDirectionAzimuth);
  KNM_ITEM(double, Slope);  // zenith angle: pi/2 level
  bool IsLevel() const;
  double GetRise(double distance) const;  // what the slope gains over a distance
  KNM_ITEM(double, StartChainage);
  KNM_ITEM(double, Offset);
  double GetChainage() const;
  void SetChainage(double, TYPE_IncrementModeT);  // how the user came to it
  KNM_ITEM(TYPE_HeightToUseT, HeightToUse);
  KNM_ITEM(double, UserHeight);  // NaN: none
  KNM_ITEM(double, HeightOffset);
  KNM_ITEM(ExportChoiceS, ExportChoice);
  ATY::CodeFilterS& GetCodeFilter();  // of the export
  KNM_ITEM(TYPE_MultiHeightOffsetMethodT, MultiHeightOffsetMethod);
  bool LoadWorkingState();  // false: there is none, the defaults hold
  bool StoreWorkingState() const;

  // ---- Of this run

  KNM_ITEM(MultipleHeightsT, MultipleHeights);  // ten, or none
  KNM_ITEM(StringC, LastCode);                  // of the last peg on a line
  ABL::JobHelperC& GetMeasJobHelper();
  ABL::JobHelperC& GetStakeDataJobHelper();
  ABL::JobHelperC& GetDtmJobHelper();
  ConfigModelC* GetConfigModel() const;  // of the sensor in use; not owned
  void SetConfigModel(ConfigModelC*);
  KNM_ITEM(SDI::PositionC, MeasLocalPosition);  // in the job's grid

  // ---- Line references

  GTK::GtkModelC* GetGtkModel();                                          // never null
  GTK::GtkReferenceGeometryC* GetReferenceGeometry() const;               // null: none
  bool SetReferenceGeometry(const GMP::GeometryC&, const StringC& name);  // false: the user knows why
  StringC GetLineName() const;                                            // its command, or that of a stored line
  bool IsDynamicStaking() const;
  void InitDesignPointsManager();                                // for the reference, chainage and offset that hold now
  GTK::GtkDesignPointsManagerC* GetDesignPointsManager() const;  // null where points are staked
  double GetPointOffset() const;    // the user's, or that of a design point that has its own and does not follow him
  bool IsBetweenKeyPoints() const;  // the design point of a line has no name of its own
  // A closed line becomes an area; one without a profile takes the heights of its points. False: it stays without.
  static bool PrepareStoredLine(GTK::GtkModelC&);

  // ---- Points that are corrected while what they define is staked

  // Design points that were deleted are those that were typed under their ids, and those that were measured again their
  // means.
  void FindTypedPoints();
  void RememberDefinition();
  void FollowNames();  // of the points that were typed
  // The reference, and a direction from a point, from where their points lie now. False: nothing has changed, or they
  // cannot be had any more and the former ones hold. True for a line: it has another design points manager.
  bool FollowDefinition();

  // ---- Design point, in the job's grid

  const SDI::PositionC& GetDesignPointPosition() const;
  void SetDesignPointPosition(const SDI::PositionC&, bool notify);
  OBS::SubjectC* GetDesignPointPositionSubject();
  uint32_t GetDesignPointUniqueId() const;  // record of the stake data job; 0: none
  // A single point becomes the design point. Of a range only its own points do, and a line has none: false, and nothing
  // changes.
  bool SetDesignPointUniqueId(uint32_t);
  const SDI::PositionC& GetChosenPointPosition() const;  // of that record; another place with a direction
  // The same range goes on at its present point, another one begins with the first. When that is staked, with the first
  // that isn't.
  bool SetPointRange(const std::vector<uint32_t>&);
  void ClearPointRange();
  const std::vector<uint32_t>& GetPointRange() const;
  bool IsPointRangeNextAvailable(bool backwards) const;
  bool PointRangeNext(bool backwards);
  bool CheckAndUpdatePointByDirection();  // true as well when that is off. False: the user knows why

  // ---- Codes, texts, results

  StringC FindPointCode(const StringC& pointId, bool inStakeDataJob);
  ODM::DbCodeDescriptorRefC FindCode(const StringC& code, bool inStakeDataJob);  // null: the job has none
  bool FindPointCodeDescription(const StringC& code, StringC& description, bool inStakeDataJob);
  // Empty: takes its code away. In the caller's transaction or in one of its own.
  bool StorePointCode(const ODM::DbTechnicalPointRefC&, const StringC& code);
  // Of a stored result. store: as the point's first annotation.
  StringC CreateStakeDescription(const ODM::DbPointResultRefC&, bool store);
  // What the current design point is, or a point of that kind. vertical: in the profile, unless the plan has its name.
  StringC GetDesignPointString(const GTK::TYPE_DesignPointT* = nullptr, bool vertical = false) const;
  StringC GetDistanceToKeyPointString() const;  // empty: none is near

 private:
  bool UpdateDesignPoint();
  void TakeReference(const Ptr<GTK::GtkModelC>&);
  struct DataS;
  std::unique_ptr<DataS> m;
};

KNM_API SwiftMarkModelC* GetModel();  // of the run; null outside
KNM_API bool StoreApplConfigData();   // the working state. After each accepted page and each peg
}
