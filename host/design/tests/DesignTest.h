#pragma once
#include <gtest/gtest.h>

#include "FillDesign.h"
#include "base/TestHost.h"
#include "design/Dtm.h"
#include "job/Transaction.h"

namespace RCL {
class DesignTest : public testing::Test {
 protected:
  void Fill(const std::string& design) {
    std::istringstream text(design);
    ASSERT_TRUE(FillDesign(*job, text));
  }
  // The one place beside a point, after the choice of the nearest
  static Ptr<Project3DResultC> Project(const StringlineC& line, double x, double y, double z = GMP::NaN()) {
    CollectionC<Ptr<Polyline3DInfoI>> infos;
    CollectionC<Ptr<Project3DResultC>> results;
    Ptr<Project3DResultC> result;
    line.Project3D(GMP::Point3DC(x, y, z), infos, results);
    SelectNearest(infos, results);
    results.GetItem(0, result);
    return result;
  }
  static Ptr<Compute3DResultC> Compute(const StringlineC& line, double distance, double offset = 0, double height = 0) {
    Ptr<Polyline3DInfoI> info;
    Ptr<Compute3DResultC> result;
    line.Compute3D(distance, offset, height, info, result);
    return result;
  }
  static Ptr<Polyline3DInfoI> Info(const StringlineC& line, double distance) {
    Ptr<Polyline3DInfoI> info;
    Ptr<Compute3DResultC> result;
    line.Compute3D(distance, 0.0, 0.0, info, result);
    return info;
  }

  BSS::TestHostC host;
  Ptr<ODM::DbDatabaseC> job = ODM::DbDatabaseC::OpenInMemory(L"Design");
  static constexpr double PI = std::numbers::pi;
};
inline constexpr const char* ROAD =
    "job road\n"
    "line CL  at 500000 5300000  azimuth 50  station 1000\n"
    "straight 120\nclothoid 60 to 300\narc 200 radius 300\nclothoid 60 from 300\ngap 25\nstraight 80\n"
    "equation back 1200 ahead 2000\nequation back 2100 ahead 1500\n"
    "profile 0 412.000  150 415.000 curve 60  545 409.500\n"
    "parallel L1 of CL -3.50 -0.0875\nparallel R1 of CL 3.50 -0.0875\nparallel R2 of CL 5.00 -0.15\n"
    "layer Formation centreline CL  lines L1 CL R1 (R2)\n";
}
