#include "SurveySite.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "brannlib/survey/screen/ABLEx_SurveyPointAveraging.h"
#include "job/Transaction.h"

namespace ABLEx {
class MapAndAverage : public SurveySite {
 protected:
  ODM::DbTechnicalPointRefC Store(const wchar_t* id, double east) {
    ODM::MeasuredPointS point;
    point.pointId = id;
    point.position = SDI::PositionC::InGrid(2000, east, 50);
    point.position.SetCoordinateClass(SDI::PositionC::CC_Measured);
    ODM::DbTransactionC guard(job);
    guard.Begin();
    const auto stored = job->StoreMeasuredPoint(point).point;
    guard.Commit();
    return stored;
  }
};

TEST_F(MapAndAverage, ComputedPointsTellHowTheyAverage) {
  struct CaseT {
    int mode;
    double second;
    bool edits;
    unsigned text;
  };
  for (const CaseT& c :
       {CaseT{0, 1000.01, false, 4947}, {0, 1001, true, 4946}, {1, 1001, true, 4891}, {2, 1001, false, 0}}) {
    s.Invoke([&] {
      job = ABL::AblTestC::NewJob(("m" + std::to_string(c.mode) + std::to_string(c.edits)).c_str());
      ODM::DbTransactionC guard(job);
      guard.Begin();
      job->GetJob()->GetMeasSettings()->SetAveragingMode(c.mode);
      guard.Commit();
      Store(L"H1", 1000);
      SurveyPointAveraging averaging;
      const size_t told = s.Infos().size();
      averaging.CheckPoint(Store(L"H1", c.second), job);
      EXPECT_EQ(averaging.GetResult(), c.edits) << c.mode;
      if (c.edits) {
        ASSERT_GT(s.Infos().size(), told);
        EXPECT_EQ(s.Infos().back(), HostText(c.text));
        EXPECT_TRUE(averaging.CreateEditor());
      }
    });
  }
}

TEST_F(MapAndAverage, MenuHasTheGroupsThatAreAskedFor) {
  s.Invoke([&] {
    const auto count = [&](uint32_t groups) {
      GSV::GeospatialViewCtrlC map;
      EXPECT_TRUE(SetUpSurveyMap(map, {.Menu = groups}));
      map.OnTap(100, 100, true);
      return map.GetOpenMenu().size();
    };
    EXPECT_GT(count(0xfff), count(0x2));
    EXPECT_EQ(count(0), 0u);
    GSV::GeospatialViewCtrlC map;
    int cleared = 0;
    OBS::ObserverC observer([&](int, int kind) { cleared += kind == 15; });
    observer.Attach(map.GetSelection()->GetSubject());
    SetUpSurveyMap(map);
    map.GetSelection()->SelectPoint(job, job->FindTechnicalPoint(L"ST1", SDI::PositionC::CCF_All).GetUniqueId());
    ClearSelectedObjectsCommand clear;
    clear.SetGsv(&map);
    EXPECT_TRUE(clear.Execute());
    EXPECT_EQ(map.GetSelection()->GetItemCount(), 0);
    EXPECT_EQ(cleared, 1);
  });
}
}
