#pragma once
#include "app/Points.h"
#include "geometry/Types.h"
#include "job/Application.h"
#include "job/Points.h"

namespace MIG {
// A point in the roof of the mine. Metres; NaN: not known.
class PegPointC {
 public:
  StringC PointId, BacksightPointId;
  double X = GMP::NaN(), Y = GMP::NaN(), Z = GMP::NaN();  // easting, northing, height
  double GradeHeight = GMP::NaN();                        // of the slope of the drive below it
  uint32_t Id = ODM::NULL_ID;                             // of its point in the job
  uint32_t BacksightId = ODM::NULL_ID;                    // of that of the backsight; NULL_ID: known by name alone
  bool IsMeasured = false;                                // else its coordinates were typed or imported

  bool operator==(const PegPointC&) const = default;
  bool IsValid2D() const, IsValid3D() const;
  GMP::Point3DC GetPosition() const;
};

// What the user does. Records of the job are named after it.
enum WorkflowT {
  WF_PegSurvey = 1,
  WF_LinePeg = 2,
  WF_GradesAndOffsets = 3,
  WF_Grades = 5,
  WF_Offsets = 6,
  WF_Import = 11,
  WF_Edit = 12
};

// The app's records in a job. What writes belongs into the caller's transaction.
struct DatabaseHelperC {
  static ODM::DbApplicationRefC CreateApplicationEntry(WorkflowT, ODM::DbDatabaseC&);
  static StringC GetApplicationName(WorkflowT);
  // The point's record of the app. It is made when there is none.
  static ODM::DbGenericResultRefC GetPointRecord(const ODM::DbTechnicalPointRefC&, const ODM::DbApplicationRefC&);

  // ---- Pegs

  // Control points, and foresights of stored setups; by the id of the point.
  static std::unordered_map<uint32_t, PegPointC> LoadPegs(ODM::DbDatabaseC&);
  static bool LoadPeg(const ODM::DbTechnicalPointRefC&, PegPointC&);  // false: the point is none
  // The point that tells where a peg lies now: it may have been typed anew, or measured again by a survey. That leaves
  // the sight of the setup in the job.
  static ODM::DbTechnicalPointRefC FindPlace(const ODM::DbTechnicalPointRefC& peg);
  // A new point with its record, for many of them: LinkBacksights comes afterwards. No control point may have the id.
  static void CreatePegPoint(PegPointC&, const ODM::DbApplicationRefC&, ODM::DbDatabaseC&);
  // Grade height and backsight. LinkBacksights comes afterwards where others name this peg.
  static void StorePegRecord(const ODM::DbTechnicalPointRefC&, const PegPointC&, const ODM::DbApplicationRefC&);
  static void DeletePegRecord(const ODM::DbTechnicalPointRefC&);
  // By the point that it was, whatever that is called now; else by id among the control points. False: there is none.
  static bool GetBacksightPeg(const PegPointC&, ODM::DbDatabaseC&, PegPointC& backsight);
  // After pegs were made or renamed: each leads to its backsight, and has its present name. One that is not in the job
  // is kept by name, and no other peg stands for it.
  static void LinkBacksights(ODM::DbDatabaseC&);
};
}
