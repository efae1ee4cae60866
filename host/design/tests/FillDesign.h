#pragma once
#include <istream>

#include "design/Layer.h"
#include "design/Section.h"

// Fills a job with a design written as text, a statement a line. Metres, azimuths in gon, radii positive to the right.
//
//   job road                                    road | rail | tunnel | dtm
//   line CL  at 500000 5300000  azimuth 50  station 1000
//     straight 120
//     clothoid 60 to 300                        length, end radius; "from 300" leads back to the straight
//     arc 200 radius 300                        in place of clothoid also bloss, cubic
//     gap 25                                    straight on, without a line
//     equation back 1200 ahead 2000
//     profile 0 412  150 415 curve 60  545 409  distance height [length of the parabola there]
//   parallel L1 of CL  -3.50 -0.0875            offset, height difference
//   layer Formation centreline CL  lines L1 CL  a name in brackets (CL): reference only
//   super Formation 1000 slope -0.025 pivot 0 0
//   section 1000 of Tunnel  0 0  line 4 0  arc 0 6 radius -5
//   points Ground  x y z  x y z  x y z ...      triangulated
//   face Ground  x y z  x y z  x y z
namespace RCL {
bool FillDesign(ODM::DbDatabaseC&, std::istream&);
Ptr<LayerC> LoadLayer(ODM::DbDatabaseC&, const wchar_t* name);  // null when there is none
Ptr<StringlineC> LoadLine(ODM::DbDatabaseC&, const wchar_t* name, unsigned flags = 0);
}
