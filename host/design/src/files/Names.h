#pragma once
#include "base/StringC.h"

// Names of imported roads, their surfaces and lines, short enough for a job.
namespace RCL {
constexpr int LONGEST_NAME = 16;  // a job cuts names off behind this

// Of an axis with one of its profiles
StringC MakeAxisName(const StringC& axis, const StringC& profile);
// Names that would be cut to the same keep what tells them apart: "Main road north top" and "Main road north base"
std::map<StringC, StringC> MakeOwnNames(const std::set<StringC>& all, int longest = LONGEST_NAME);
std::map<StringC, StringC> MakeLayerNames(const std::set<StringC>& layers);  // of a drawing

struct RoadNamesS {  // of one file
  int roads = 0;     // that have cross sections
  std::set<StringC> all;

  StringC MakeRoadName(const StringC& road, int longest = LONGEST_NAME) const;
  // Where the file has several. As much of it as there is room for behind the code: roads lie apart on a map, the lines
  // of one don't.
  StringC AddRoad(const StringC& name, const StringC& road) const;

 private:
  mutable std::map<int, std::map<StringC, StringC>> m_names;  // by length
};

// Of the courses of a road, and of their lines
class CourseNamesC {
 public:
  using LinesT = std::map<StringC, std::set<StringC>>;  // by course
  CourseNamesC(const RoadNamesS&, const StringC& road, const LinesT&);
  StringC GetLayer(const StringC& course) const;
  StringC GetLine(const StringC& course, const StringC& line, int stretch) const;  // stretch: from 1, between gaps

 private:
  StringC GetBrief(const StringC& course) const;
  const RoadNamesS& m_roads;
  const StringC m_road;
  const int m_longest;  // beside the road's name
  LinesT m_codes;       // by course
  int m_shared = 0;     // so long is what the names of all courses begin with
};
}
