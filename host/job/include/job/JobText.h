#pragma once
#include "base/Std.h"
#include "job/Database.h"

// A job as text, for scripts and tests. One record a line, what belongs to it below and further in; positions, fields
// and codes by name:
//
//   application Pipeline kind=2 type=16021
//     settings
//       _RefLineID="L 1"                      texts in quotation marks, reals with a point, points as @name,
//       _IsClosed=true                        true or false
//     role Start point=12 section=0
//   code TREE kind=3 text="a tree" group=Nature
//     attribute girth default=0.5
//     attribute kind mandatory=true choices="oak,elm"
//   code LAWN kind=4 area=true
//   line L1 points=12,13                      also area
//   point 12
//     position class=35 north=200 east=100 height=50 app=Pipeline
//       _an0="note"
//       tps hz=1.5 v=1.57 slope=12 height=1.3 setup=ST1
//     code TREE girth=0.7
//   setup ST1 method=2 height=1.6 orientation=0.5 app=Pipeline
//   system "UTM 32" type=1
//     ellipsoid GRS80 a=6378137 f=0.00335281
//     projection UTM kind=2 values=0,32       also datum, projected, local
namespace ODM {
enum {
  DJ_Points = 1,
  DJ_Codes = 2,
  DJ_Lines = 4,
  DJ_Applications = 8,
  DJ_Setups = 16,
  DJ_System = 32,
  DJ_All = 63,
  DJ_Times = 256
};

void DumpJob(DbDatabaseC&, std::ostream&, unsigned what = DJ_All);  // sorted; times only with DJ_Times
// the same form, in a transaction of its own; a code that the job has already follows it. DbErrorC names the first bad
// line, with DJ_Codes also one of something else; then nothing is stored
void FillJob(DbDatabaseC&, std::istream&, unsigned what = DJ_All);
// "point/12/class=35/height", "application/Pipeline/settings/_RefLineID"; empty when there is none
StringC GetJobValue(DbDatabaseC&, const std::string& path);
// the next write after so many throws that error, once; code 0: none does
void FailNext(int errorCode, int afterWrites);
}
