#pragma once
#include <gtest/gtest.h>

#include "base/TestHost.h"
#include "job/Points.h"
#include "job/Transaction.h"
#include "map/MapCtrl.h"
#include "map/Scene.h"

namespace GSV {
// A map control that lies on a page, with its input open to the test.
class MapTestC : public testing::Test {
 protected:
  struct OpenMapC : GeospatialViewCtrlC {
    using GeospatialViewCtrlC::OnViewShown;
  };
  // Taps where the view draws the place.
  void TapAt(const CoordPntC& place, bool longPress = false) {
    const ViewportS port = map.GetScene().GetViewport(map.GetViewType());
    map.OnTap(static_cast<int>(std::lround(400 + (place.GetEasting() - port.easting) / port.metresPerPixel)),
              static_cast<int>(std::lround(240 - (place.GetNorthing() - port.northing) / port.metresPerPixel)),
              longPress);
  }
  ODM::DbTechnicalPointRefC Store(ODM::DbDatabaseC& job, const wchar_t* id, double n, double e, double h,
                                  int pointClass = SDI::PositionC::CC_Measured) {
    ODM::MeasuredPointS point;
    point.pointId = id;
    point.position = SDI::PositionC::InGrid(n, e, h);
    point.position.SetCoordinateClass(pointClass);
    ODM::DbTransactionC writing(&job);
    writing.Begin();
    const auto stored = job.StoreMeasuredPoint(point).point;
    writing.Commit();
    return stored;
  }

  BSS::TestHostC host;
  OpenMapC map;
};
}
