#pragma once
#include <gtest/gtest.h>

#include <fstream>

#include "app/AblTest.h"
#include "geometry/Line.h"
#include "gui/Script.h"
#include "job/Features.h"
#include "job/Points.h"
#include "job/Transaction.h"

// A job to export and the folder that exports go to.
struct SiteC {
  GUI::ScriptC s;
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("site");
  const std::filesystem::path folder = s.Host().Root() / "Local" / "Data";

  SiteC() { std::filesystem::create_directories(folder); }

  ODM::DbTechnicalPointRefC AddPoint(const StringC& id, const SDI::CoordinatePointC& place,
                                     const SDI::CrsC& crs = {3, 1, 2}) {
    ODM::MeasuredPointS point;
    point.pointId = id;
    point.position.SetCoordinates(place);
    point.position.GetCRS() = crs;
    point.position.SetCoordinateClass(SDI::PositionC::CC_Measured);
    return job->StoreMeasuredPoint(point).point;
  }
  void AddPoints(int count) {
    ODM::DbTransactionC transaction(job);
    transaction.Begin();
    for (int i = 1; i <= count; ++i) AddPoint(StringC(std::to_wstring(i)), {100.0 + i, 200.0 + i, 50});
    transaction.Commit();
  }
  ODM::DbFeatureRefC AddLine(const wchar_t* name, std::initializer_list<GMP::Point3DC> vertices) {
    Ptr<GMP::Polyline3DC> shape = new GMP::Polyline3DC;
    for (auto to = vertices.begin() + 1; to != vertices.end(); ++to) shape->AddSegment(GMP::LineC(*(to - 1), *to));
    const auto line = job->Create<ODM::DbFeatureC>();
    line->SetName(name);
    line->SetFeatureKind(ODM::DbFeatureC::FK_Line3D);
    line->SetGeometry(shape);
    return line;
  }

  // Everything below the folder with its content: what an export must leave as it was when it fails.
  std::map<std::string, std::string> GetFiles() const {
    std::map<std::string, std::string> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
      std::ifstream file(entry.path(), std::ios::binary);
      std::string& content = files[entry.path().lexically_relative(folder).string()];
      if (entry.is_regular_file()) content.assign(std::istreambuf_iterator<char>(file), {});
    }
    return files;
  }
};

inline void Write(const std::filesystem::path& path, const std::string& content) {
  std::filesystem::create_directories(path.parent_path());
  std::ofstream(path, std::ios::binary) << content;
}
