#pragma once
#include "geometry/Plane.h"
#include "job/KeptPoint.h"
#include "model/CDT_Model.h"

namespace CDT {
using PointT = ODM::DbTechnicalPointRefC;

// In the local grid of the job, where a correction has put it. False: it has no place there; nobody is told.
bool ToGrid(const PointT&, SDI::PositionC&);
bool ToGrid(SDI::PositionC&);
// What was measured with the code of a feature: of each point its mean, else its newest position. The one measured last
// comes last.
std::vector<uint32_t> SelectPoints(const PipelineModelC&, int feature);
inline bool HasHeight(const SDI::PositionC& position) { return position.GetNumOfDimensions() == 3; }

// ---- Records of the app

// To which bend a point belongs.
struct BendNoteS {
  StringC itemId;  // as the bend was measured
  PointT item;     // once the bend is stored
  // Its item may have another id by now, or may have lost it to a pipe. "": none
  StringC GetId() const {
    if (item.IsNull()) return itemId;
    return item.IsValid() ? ATY::GetItemId(ODM::GetMeanOrSelf(item)) : StringC();
  }
  bool Is(const PointT& bend) const { return item.IsValid() && item->GetAbstractPoint() == bend->GetAbstractPoint(); }
};

// What the survey found out about a point. Metres; NaN, null, "": not there.
struct PointResultS {
  static constexpr const char* RECORD = "PipelineDbPointResult";
  double chainage = GMP::NaN(), offset = GMP::NaN(), heightDiff = GMP::NaN(), designHeight = GMP::NaN(),
         coverHeight = GMP::NaN(), depthOfCover = GMP::NaN();
  PointT coverPoint;
  BendNoteS bend;
  GMP::Point3DC foot;        // on the reference line; not stored, as the next one
  bool isOutside = false;    // beyond an end of the line
  bool Read(const PointT&);  // false: the point has no such record
  bool Read(const ODM::DbPointResultRefC&);
  // With chainage, offset and height difference of where the point lies now: another app may have measured it again.
  // Against another line than the present one they stay as they were.
  void ReadAtPlace(const PipelineModelC&, const PointT&);
  // In the caller's write. The record is made under that application when the point has none.
  void Write(const PointT&, const ODM::DbApplicationRefC&) const;
  static void Delete(const PointT&);  // in the caller's write, before the point goes
};
void WriteBend(const ODM::DbPointResultRefC&, const BendNoteS&);  // in the caller's write
// "STA12.35 R0.50 F0.10": chainage, offset to the side, above (C) or below (F) the design. "" without a chainage.
StringC MakeAnnotation(const PointResultS&);
// Of one run, into its record. In the caller's write.
void StoreRunSettings(const PipelineModelC&, const ODM::DbApplicationRefC&);

// ---- The reference line. None chosen is fine

class ReferenceC {
 public:
  explicit ReferenceC(PipelineModelC& model) : m_model(model) {}
  enum HeightT { HS_FromLine = 1, HS_UserEntered, HS_StartPoint };
  HeightT heightSource = HS_FromLine;
  double userHeight = GMP::NaN();

  // Chainage, offset to the right, foot, and what is known of the heights. False: no line.
  bool Compute(const SDI::PositionC& grid, PointResultS&) const;

 private:
  PipelineModelC& m_model;
};

// ---- The ground over the pipe

class CoverC {
 public:
  explicit CoverC(PipelineModelC& model) : m_model(model) {}
  struct CoverS {
    double height = GMP::NaN();  // NaN: no ground is near enough, or the point has no height
    PointT point;                // null: a terrain, or none
  };
  // By the user's settings. Quick enough for each position. isAgain: the point was measured before, so older ground may
  // lie over it. Then it may itself have been taken for ground, which is none over it.
  CoverS Find(const SDI::PositionC& grid, bool isAgain = false, const PointT& measured = {});
  bool Ask(const SDI::PositionC& grid, bool isAgain);  // before a store. False: there is none, the user does not go on
  // That ground was measured again: the points beneath it follow, but for welds whose depth of cover was typed.
  void Renew(const PointT& measured) const;
  void Renew(const std::vector<uint32_t>& corrected) const;
  void RenewAll();  // another survey may have measured ground again, or a place was corrected
  // The same for one weld, whose own height may have changed. In the caller's write. height: of the ground over it.
  bool SetGround(const PointT& weld, double height) const;
  void Forget() { m_isRead = false; }  // the codes mean something else now
  PointT FindFixed() const;            // of this job; null: none is chosen

 private:
  struct GroundS {
    double north, east;
    uint32_t named, point;  // ids here and below: a job is slow while thousands of references to it live
  };
  void Collect();
  PointT FindGround(const SDI::PositionC& grid, bool isAgain, const PointT& measured);
  double FindTerrain(const SDI::PositionC& grid);  // NaN: none there
  void OnJob(int event, int);

  PipelineModelC& m_model;
  std::vector<GroundS> m_ground;  // the oldest first
  bool m_isRead = false;
  Ptr<ODM::DbDatabaseC> m_terrainJob;
  Ptr<GMP::TerrainModelC> m_terrain;
  OBS::ObserverC m_onJob{this, &CoverC::OnJob};
};

// ---- Pipes

struct JointC {
  StringC itemId;
  PointT point;  // null: in the data file only
  double length = GMP::NaN();
};
class JointsC {
 public:
  explicit JointsC(PipelineModelC& model) : m_model(model) {}
  bool Find(const StringC& itemId, JointC&) const;  // false also for an item that is no pipe, or has no length
  // In the caller's write, or one of its own.
  bool SetValue(const PointT&, int feature, const ODM::DbVariantC&) const;
  bool SetLength(const PointT&, double length, int feature = CMI_JOINT_LENGTH) const;
  // Asks when the rest of a cut pipe is long enough. True: the user wants it as an item.
  bool ProposePup(const StringC& itemId, double rest) const;
  bool CanBePup() const;  // the code of such rests is mapped, and it has a length. False: told unless it is not mapped

 private:
  PipelineModelC& m_model;
};

// ---- Bends: first the points of a bend, then its item at the last of them

class BendsC {
 public:
  explicit BendsC(PipelineModelC& model) : m_model(model) {}
  void Begin(const StringC& itemId, CodeMappingIdT kind, bool withFormerPoints = false);
  bool isSeries = true;                 // the user says when it ends; else its first point is the last one
  const StringC& GetCurrentId() const;  // "": none is being measured
  CodeMappingIdT GetKind() const;
  std::vector<PointT> GetCurrentPoints();  // those that were stored since it began
  void End();
  bool Abort();  // with the points that were measured for it. False: they stay, the user knows why

  // Those that are of the bend with that id today, as measured. Who makes one a weld, or any item, takes it out.
  std::vector<PointT> GetPoints(const StringC& itemId);
  std::vector<std::pair<StringC, std::vector<PointT>>> GetAll();  // by item id
  BendNoteS FindBend(const StringC& pointId) const;               // the one that has the point
  // In the caller's write.
  void DeletePoints(const StringC& itemId, const PointT& but = {});  // those of the bend that is being measured stay
  // What was bent, or the bend as it was, with its measurements; not what was measured there for the present one.
  void DeleteFormer(const PointT&);
  // It has its item, or that has another id: its points name it. A bend of a former job that had the id takes that one.
  void SetItem(const PointT& item, const StringC& formerId);

 private:
  struct BendS : BendNoteS {
    std::vector<uint32_t> records;
  };
  void ReadNew();
  bool IsPointOf(const BendNoteS&, const PointT&) const;
  std::vector<PointT> GetPoints(const BendS&, uint32_t after = 0) const;
  void Write(const BendS&, const BendNoteS&) const;

  PipelineModelC& m_model;
  StringC m_itemId;
  CodeMappingIdT m_kind = CMI_FIELD_BEND;
  std::map<std::pair<uint32_t, std::wstring>, BendS>
      m_bends;                                // by item, or while there is none by ATY::ToKey of its id
  uint32_t m_lastRead = 0, m_lastBefore = 0;  // records: the newest one, and the newest before the current bend
};

// Where the points of a bend lie in the grid: each once, at the mean of its measurements.
std::vector<SDI::PositionC> GetPlaces(const std::vector<PointT>&);

// ---- The chain of welds

struct WeldS {
  uint32_t point = 0;  // unique id of its position
  StringC pointId, itemId;
  StringC behind, ahead;  // pipes; a loose end has its pipe in both. "": none
  StringC location;
  bool isLooseEnd = false;
  int section = 0;      // from 1; 0: chains with no other
  GMP::Point3DC place;  // in the grid
  uint32_t named = 0;   // unique id of its named point, which it keeps when it is measured again
  const StringC& GetName() const { return itemId.IsEmpty() ? pointId : itemId; }
};
// Along the pipe, section after section, then those that do not chain: whatever the order in which they come. A weld
// follows another one of the same location when the pipe ahead of that one is the pipe behind it. Of a loose end only
// the side that chains keeps its pipe; one that was welded since no longer chains. Of two welds at the same end of a
// pipe the one with the smaller point id chains.
std::vector<WeldS> ChainWelds(std::vector<WeldS>);

class WeldsC {
 public:
  explicit WeldsC(PipelineModelC& model) : m_model(model) {}
  // Of the job, one a point id, at the mean of its measurements. Read again when the job has changed.
  const std::vector<WeldS>& GetWelds();
  const WeldS* Find(const PointT&);  // null: no weld
  // What is at the other end of a pipe. isBehind: the pipe lies behind the weld that asks, of which point id, item id,
  // location and place count. Null: nothing yet. The farthest loose end may still be the near one.
  const WeldS* FindOtherEnd(const StringC& jointId, bool isBehind, const WeldS& asking);
  // The weld that has the end of the pipe that the asking one wants. Null: it is free.
  const WeldS* FindSameEnd(const StringC& jointId, bool isBehind, const WeldS& asking);
  // The pipe that goes on from the weld measured before the asking one, and its side of that one. "": no proposal.
  StringC ProposeJoint(const PointT& asking, bool isLooseEnd, bool& isBehind);
  void Forget() { m_isRead = false; }

 private:
  void Read();
  void OnJob(int event, int);
  PipelineModelC& m_model;
  std::vector<WeldS> m_welds;
  std::vector<uint32_t> m_newPoints;
  bool m_isRead = false;
  OBS::ObserverC m_onJob{this, &WeldsC::OnJob};
};

// The way of a pipe from one weld to another, along the points of its bend. NaN: no distance.
double MeasurePipe(PipelineModelC&, const StringC& itemId, const PointT& from, const PointT& to);
}
