#pragma once
#include "KNM_Api.h"
#include "geometry/Line.h"
#include "geometry/Mat.h"
#include "job/PointList.h"
#include "job/Points.h"

// How typed commands are read, without a screen.
//
// Blanks separate the terms of a command: "1-2 90 -10 /2". Ids that hold a blank, "-" or ".." stand in quotation marks,
// which no id can hold: "A-1"-7. Without them a word that is the id of a point means that point, where one is enough or
// where signs between blanks join the ids: A-1 - A-7.
namespace KNM {
enum CommandKindT { CK_PointRange, CK_Line, CK_Arc, CK_Azimuth, CK_Distance, CK_Slope, CK_Count };
enum TYPE_ArgumentOperatorT { AO_None = 0, AO_Add = 1, AO_Subtract = 2, AO_Multiply = 3, AO_Divide = 4 };

struct ArgumentS {
  TYPE_ArgumentOperatorT op = AO_None;
  StringC text;  // without the operator
  bool operator==(const ArgumentS&) const = default;
};
using ArgumentsT = std::vector<ArgumentS>;

StringC JoinArguments(std::span<const ArgumentS>);  // as they were typed, each after one blank

StringC QuoteId(const StringC& id);  // in quotation marks where it needs them

// A point of the job, with its place in the grid of the working job.
struct FoundPointS {
  StringC id;
  uint32_t uniqueId = 0;
  SDI::PositionC place;
};

struct ReferenceLineS {
  Ptr<GMP::GeometryC> geometry;  // a polyline in plan, with a profile when all its points have heights
  double length = 0, radius = 0;
  bool isInfinite = false;  // from a point along an azimuth
  bool isClockwise = true;
  StringC startId, endId, midId, centreId;
  std::vector<uint32_t> points;
};

// A corner of a typed line.
struct CornerS {
  StringC id;
  bool isRange = false;  // with all points between the corner before and this one
  bool operator==(const CornerS&) const = default;
};
StringC JoinCorners(std::span<const CornerS>, bool isClosed);  // the word that SplitCorners reads

class CommandReaderC {
 public:
  using NamedPointS = ODM::NamedPointS;

  CommandReaderC(ODM::DbDatabaseC*, MAT::DistanceKindT = MAT::DK_Grid);
  // Points that a command means by these ids, whatever they are called now. Those that were deleted are left out.
  void SetKnownPoints(const std::vector<NamedPointS>&);
  const std::vector<NamedPointS>& GetNames() const { return m_names; }  // of all points that were looked up

  // Why the last call was false; number 0: nothing special, the command is wrong as a whole.
  struct ProblemS {
    int number = 0;
    StringC text;
  };
  const ProblemS& GetProblem() const { return m_problem; }

  // A sign may stand between blanks, too: "12 - 5" is 7, and "1 - 5" are the points or the line from 1 to 5.
  ArgumentsT Split(const StringC& command, CommandKindT) const;

  // ---- Terms that are added up. "*" and "/" change the term before them

  bool SumDistance(std::span<const ArgumentS>, double& metres);
  bool SumAzimuth(std::span<const ArgumentS>, double& radians);  // in [0, 2 pi)
  bool SumSlope(std::span<const ArgumentS>, double& percent);
  const std::vector<FoundPointS>& GetPoints() const { return m_points; }  // that the terms named, in their order

  // ---- References

  bool ReadLine(std::span<const ArgumentS>, ReferenceLineS&);
  bool ReadArc(std::span<const ArgumentS>, ReferenceLineS&);
  // Records in the order typed. Each id once in a range or pattern, by its point of the best class. Ids that were named
  // and that no point has go into `missing`.
  bool ReadPoints(std::span<const ArgumentS>, std::vector<uint32_t>&, std::vector<StringC>& missing);

  std::vector<const NamedPointS*> GetRange(const StringC& from, const StringC& to);  // of the job, with its ends

  // The ids that a word joins by "-", without quotation marks. Empty: it ends in one, or one is missing. least: as many
  // are needed; where one is enough, the word itself may be an id.
  std::vector<StringC> SplitIds(const StringC& word, size_t least = 1) const;

  // Ids joined by "-" and by ".." for all between; a point at the end closes the line: 10-12-15..20-3.
  bool SplitCorners(const StringC& word, std::vector<CornerS>&, bool& isClosed) const;

  static constexpr size_t MAX_RANGE = 400, MAX_CORNERS = 100;
  static constexpr double INFINITE_LENGTH = 2000;

 private:
  using ConvertT = bool (CommandReaderC::*)(const StringC&, double&);

  bool Fail(int number, const StringC& text);
  ODM::DbTechnicalPointRefC GetPoint(const StringC& id) const;
  bool HasPoint(const StringC& id) const { return GetPoint(id).IsValid(); }
  bool HasEnds(const StringC& word) const;
  StringC GetJoint(const StringC& word) const;  // between its ids: "-", or " - " where these hold signs
  bool FindPoint(const StringC& id, FoundPointS&);
  bool FindPoints(const std::vector<StringC>& ids, std::vector<FoundPointS>&);  // all different
  bool Sum(std::span<const ArgumentS>, ConvertT, double&);
  bool ToDistance(const StringC&, double&);
  bool ToAzimuth(const StringC&, double&);
  bool ToSlope(const StringC&, double&);
  bool GetWay(const FoundPointS& from, const FoundPointS& to, double& azimuth, double& distance);
  bool ExpandLine(const StringC& word, std::vector<StringC>& ids);
  bool BuildLine(const std::vector<StringC>& ids, ReferenceLineS&);
  bool BuildArc(const GMP::CircularArcC&, const std::vector<FoundPointS>&, ReferenceLineS&);
  const std::vector<NamedPointS>& GetAllPoints();  // one an id, in their order

  ODM::DbDatabaseC* m_job;
  MAT::DistanceKindT m_distanceKind;
  ProblemS m_problem;
  std::vector<FoundPointS> m_points;
  std::vector<NamedPointS> m_known, m_names;
  std::optional<std::vector<NamedPointS>> m_all;
};
}
