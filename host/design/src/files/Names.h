#pragma once
#include "base/StringC.h"

// Names of imported roads, their surfaces and lines, short enough for a job.
namespace RCL {
constexpr int LONGEST_NAME = 16;  // a job cuts names off behind this

// The courses "Main road-Top" and "Main road-Base" differ behind the "-".
int GetSharedStart(const std::string& first, const std::string& last);
StringC GetCode(const StringC& line);  // without its side: "Kerb" of "Kerb R2"
// Of a long name the code gets shorter, not the side or what tells the course. Brief: the course where it has no room.
// Codes: those beside it, from which it stays apart
StringC MakeLineName(const StringC& line, const StringC& course, const StringC& brief, int longest,
                     std::set<StringC> codes = {});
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
}
