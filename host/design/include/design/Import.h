#pragma once
#include "base/Std.h"
#include "geometry/Line.h"
#include "job/Database.h"
#include "records/Media.h"

namespace RCL {
// Roads, railways, tunnels and terrain models of a file, as a design job.
class DesignImporterC {
 public:
  enum FormatT { DF_Auto = 0, DF_LandXml = 1, DF_Rlx = 2, DF_Dxf = 3 };

  struct ReportS {
    int layers = 0, lines = 0, triangles = 0;
    std::vector<std::string> warnings;
  };

  // One transaction: all or nothing. False: the first warning says why. True: they say what is left out
  bool Import(const std::filesystem::path&, ODM::DbDatabaseC& target, ReportS&, FormatT = DF_Auto);
};

// The points, lines and areas of a LandXML file, in metres.
struct SurveyS {
  struct CodeS {
    StringC name, description, group;                 // without a name there is none
    std::vector<std::pair<StringC, StringC>> values;  // attribute and value, as they stand in the file
    SDI::DisplayAttributesC display;                  // colour and style of its line or area
  };

  struct PointS {
    StringC name;
    CodeS code;
    GMP::Point3DC place;  // NaN: what it lacks, the height or the place in plan
    std::array<StringC, 4> annotations;
  };

  struct LineS {
    StringC name;
    bool isArea;
    CodeS code;
    Ptr<GMP::Polyline3DC> line;  // the id of a corner that is one of the points is its number among them, from 1
  };

  StringC coordSystem;  // its name, as far as the file tells one
  std::vector<PointS> points;
  std::vector<LineS> lines;
  std::vector<std::string> warnings;  // what is left out
};

// False: nothing of the file can be taken; the last warning says why.
bool ReadSurvey(const std::filesystem::path&, SurveyS&);
}
