#pragma once
#include "base/Std.h"
#include "brannlib/math/GMPEx_Point.h"
#include "job/Application.h"
#include "measure/Sensor.h"

namespace WPX {
// One prism that is watched.
struct Position {
  Position();
  StringC Name;                        // also the id of its measured points
  ODM::DbPointResultRefC Record;       // not valid before the set was saved
  ODM::DbTechnicalPointRefC Point;     // the job point that it was made from
  GMPEx::Point Design, Last;           // metres. Measuring changes Last, never Design
  double AlignmentAz = -2 * ZETA::PI;  // by std::signbit: switched off, its size is kept; then the set's counts
  TPI::MeasConfigC MeasConfig;         // reflector and its height, aiming, distance
  bool AtrFovReduct = false, IsMaster = false;
  bool Measured = false;  // in the present cycle

  GMPEx::Point GetLastPlace() const;                 // where to look for it
  bool SetReflectorByName(const StringC&);           // false: the instrument has none of that name
  void SetDesign(const GMPEx::Point&);               // a prism that was put up elsewhere is no longer where it was last
  void TakePoint(const ODM::DbTechnicalPointRefC&);  // with its id and place
  // Takes what was changed in the job point since then, but leaves a place that was entered here. True: there was some.
  bool FollowPoint();
  bool IsDeleted() const;            // the point that it was taken from
  SDI::QualityC GetQuality() const;  // of the design place, as long as that is the one of the point

 private:
  bool IsTaken() const;  // its place comes from its point; else it goes there when the set is stored
  ODM::DbTechnicalPointRefC m_taken;
  uint32_t m_newest = 0;  // record of the job, when it was taken
  GMPEx::Point m_takenPlace;
  SDI::QualityC m_takenQuality;
};

using PositionPtr = std::shared_ptr<Position>;

// To the micrometre. True where both are undefined as well.
bool IsSamePlace(const GMPEx::Point&, const GMPEx::Point&);
bool IsElsewhere(const GMPEx::Point&, const GMPEx::Point&);    // further apart than somebody corrects coordinates
double GetDistance(const GMPEx::Point&, const GMPEx::Point&);  // in plan where a height is missing

// In the order of the set. The instrument takes another one.
class PositionCollection : public std::vector<PositionPtr> {
 public:
  int IndexOf(const StringC& name) const;        // -1: none
  PositionPtr FindByName(const StringC&) const;  // null: none, as the next one
  PositionPtr FindByPoint(const ODM::DbTechnicalPointRefC&) const;
  bool RemoveByName(const StringC&);
};

// How far prisms may move, metres.
class ToleranceCollection {
 public:
  enum KindT { TK_2D = 5, TK_3D = 6, TK_Height = 7, TK_Along = 8, TK_Across = 9, TK_Length = 10 };

  std::optional<float> Get(int kind) const;
  void Set(int kind, std::optional<float>);
  bool IsExceeded(int kind, double value) const;  // an undefined value exceeds nothing
  bool IsEmpty() const { return m_values.empty(); }
  bool HasRelativeTolerances() const { return !m_values.empty() && m_values.begin()->first < TK_Length; }  // of prisms
  static StringC GetLabel(int kind);
  static const char* GetFieldName(int kind);  // "Pos2D" ...

 private:
  std::map<int, float> m_values;
};

// Two prisms whose distance is watched.
struct Segment {
  PositionPtr A, B;
  bool Enabled = true;

  StringC GetName() const;
  double GetLength() const;  // between the design places
};

using SegmentPtr = std::shared_ptr<Segment>;

// Which prisms make segments.
struct SegmentDefinition {
  enum CreationT { SC_None = 0, SC_AllPairs = 1, SC_Prefix = 2, SC_Selected = 3 };

  int Creation = SC_None;
  // "P##" joins prisms that have the same two characters there: P01A and P01B. Behind a "/" stands a regular
  // expression; all its groups but the last must agree.
  StringC Prefix;
  std::vector<SegmentPtr> Segments;

  // By name. SC_Selected keeps its pairs and adds new ones that are not enabled. False: the pattern cannot be read, and
  // there are no segments.
  bool Rebuild(const PositionCollection&);
};

// Prisms that are measured together.
struct PositionSet {
  virtual ~PositionSet();
  StringC Name;
  ODM::DbApplicationRefC Record;
  PositionCollection Positions;
  std::vector<StringC> Deleted;  // prisms of the stored set whose points were deleted from the job since
  std::vector<StringC> Anew;     // those for which another point has their id now, elsewhere
  bool UseTwoFaces = true, PositToLast = true, StoreMeasPoint = true, ShowMeasErrors = true;
  int MeasErrorTimeout =
      60;  // seconds until a notice closes; 0: no time of its own. Without ShowMeasErrors none is shown
  StringC DfltReflector;
  double DfltReflectorHt = 0;
  int CycleCount = 0;  // of this run

  virtual bool FollowPoints();  // True: a point was changed in the job
  bool DropDeleted();           // prisms whose points are no longer there. True: there were some
};

struct MonitoringSet : PositionSet {
  MonitoringSet();
  bool BackupOn = false, AsSolid = false, UseBlunder = false, SleepOn = false, AtrFovReduct = false;
  float Blunder = 0.5f;  // metres
  int SleepSeconds = 60;
  TPI::MeasConfigC MeasConfig;  // what new prisms of the set begin with
  double AlignmentAz = -2 * ZETA::PI;
  int TolRefTime = 0;  // Time::FixTime of the moving reference; 0: the design place
  ToleranceCollection Tolerances;
  SegmentDefinition Segments;

  bool FollowPoints() override;                // with its lengths
  double GetAlignment(const Position&) const;  // its own, else the set's; NaN: neither is switched on
};

struct ResectionSet : PositionSet {
  ResectionSet();
  enum MethodT { RM_All = 1, RM_PositionHeight = 2, RM_PositionOrientation = 3, RM_Position = 4, RM_Orientation = 5 };

  int Method = RM_All, ScheduleMethod = 0, MinReflectors = 3;  // 228: by the schedule
  double SchStart = 0;                                         // local time
  std::string SchRecurrenceCfg = "fix:85";
  bool ShowResults = true, CQ_On = true, CalcScale = false;
  double TolOri = ZETA::PI / 20000, TolPos = 0.025, TolHeight = 0.025;

  bool SolvesPosition() const;
  bool SolvesHeight() const;
  bool SolvesOrientation() const;
};
}
