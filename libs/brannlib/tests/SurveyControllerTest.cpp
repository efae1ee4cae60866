#include <fstream>

#include "SurveySite.h"
#include "app/Points.h"
#include "app/SystemState.h"
#include "base/Cpi.h"
#include "brannlib/survey/screen/ABLEx_SurveyController.h"
#include "brannlib/survey/screen/ABLEx_ToolsMenu.h"
#include "geometry/Line.h"
#include "gui/AppMgnt.h"
#include "job/Codes.h"
#include "job/Features.h"
#include "job/JobText.h"
#include "screens/SurveyPages.h"

namespace ABLEx {
// What an app with both instruments writes once: it keeps the heights of its points.
class CommonC : public SurveyControllerC {
 public:
  CommonC() : SurveyControllerC({.AppId = 20000, .RecordName = L"Heights", .Tools = {1, 2, 3, 6}}) {}
  std::vector<double> heights;
  int refreshed = 0, records = 0, lives = 0;
  bool writes = true;

 protected:
  void TakeReference(const ODM::DbApplicationRefC&) override { ++records; }
  void RefreshSurveyScreen() override { ++refreshed; }
  void UpdateCurrentPoint(const SDI::PositionC& position, bool storing) override {
    lives += !storing;
    m_height = position.GetOrd3();
  }
  bool StoreMeasuredPoint(const ODM::DbTechnicalPointRefC& point, const ODM::DbApplicationRefC& record) override {
    EXPECT_TRUE(point->GetApplication() == record);
    return writes;
  }
  void OnStored(ABL::MeasResultsC&) override {
    heights.push_back(m_height);
    GUI::ShowInfo(L"Height kept.");
  }
  void RefreshTool(ToolsMenuControllerC& menu, int id) override { menu.RefreshItem(id, nullptr, L"Own", nullptr); }

 private:
  double m_height = 0;
};

class SurveyController : public SurveySite {
 protected:
  ODM::DbCodeDescriptorRefC AddCode(const wchar_t* name, int kind) {
    ODM::DbCodeDescriptorRefC code;
    s.Invoke([&] {
      ODM::DbTransactionC guard(job);
      guard.Begin();
      code = job->Create<ODM::DbCodeDescriptorC>();
      code->SetName(name);
      code->SetCodeKind(kind);
      guard.Commit();
    });
    return code;
  }
  void WriteQuickCodes(const char* list) {
    StringC folder;
    CPI::SensorC::GetInstance()->GetPath(ABL::AppSystemInfoC::Instance()->GetJobDevice(ABL::AppSystemInfoC::JM_MeasJob),
                                         2, folder);
    std::filesystem::create_directories(folder.ToPath());
    std::ofstream((folder + StringC(L"QuickCodes.txt")).ToPath()) << list;
  }
  uint32_t CountRecords() const {
    uint32_t count = 0;
    for (const auto& record : ODM::DbApplicationExtentC(*job).Select()) count += record->GetName() == L"Heights";
    return count;
  }
};

TEST_F(SurveyController, TotalStationFromFirstKeyToStoredPoint) {
  auto* survey = Start(std::make_unique<TBLEx::TpsSurveyT<CommonC>>());
  s.F(1);
  ASSERT_EQ(Stored().size(), 1u) << s.Dump();
  ExpectAt(Stored()[0]->GetPosition(), 1030, 2040, 52);
  EXPECT_EQ(GUI::Screen().infoText, L"Height kept.") << "what the app tells is not covered at once";
  EXPECT_EQ(Stored()[0]->GetPosition().GetCoordinateSourcePos(), 80);
  EXPECT_NE(Stored()[0]->GetApplication()->GetVersion(), 0u);
  EXPECT_EQ(survey->lives, 1);
  s.ShF(6);
  s.Menu(1);  // an individual id
  EXPECT_TRUE(survey->GetSurveyModel()->GetPointId().IsEmpty());
  for (const int key : {1, 2, 3}) s.F(key);  // refused, and no fault of the program
  EXPECT_EQ(Stored().size(), 1u);
  s.ShF(6);
  s.Menu(1);
  EXPECT_EQ(survey->GetSurveyModel()->GetPointId(), L"2");
  auto* lines = ABL::LinesAreasManagerC::Instance();
  const auto line = lines->OpenLine(job, L"Kerb", {});
  survey->writes = false;
  s.F(2);
  s.F(3);
  s.Answer(7777, GUI::MessageDialogC::MBR_Ok);
  survey->writes = true;
  s.F(3);
  EXPECT_EQ(lines->GetOfApp(20000), std::vector{line}) << "the next try adds the point";
  EXPECT_EQ(Stored().size(), 2u);
  ASSERT_EQ(survey->heights.size(), 2u);
  EXPECT_NEAR(survey->heights[1], 52, 0.002);
  EXPECT_EQ(survey->records, 1) << "menus begin no new run";
  EXPECT_EQ(CountRecords(), 1u);
  s.Back();
  s.Finish();
}

TEST_F(SurveyController, ALostInstrumentIsToldAndItsKeysComeBack) {
  Start(std::make_unique<TBLEx::TpsSurveyT<CommonC>>());
  const size_t told = s.Infos().size();
  sim("tps off");
  s.Advance(1);
  ASSERT_EQ(s.Infos().size(), told + 1) << s.Dump();
  EXPECT_EQ(s.Infos().back(), L"No total station is connected.");
  sim("tps on");
  s.Advance(1);
  s.F(1);
  EXPECT_EQ(Stored().size(), 1u) << s.Dump();
  s.Back();
  s.Finish();
}

TEST_F(SurveyController, OpenedOnAFullCardItMakesItsRecordWithTheFirstPoint) {
  ODM::FailNext(ODM::DbErrorC::EC_DiskFull, 0);
  Start(std::make_unique<TBLEx::TpsSurveyT<CommonC>>());
  EXPECT_EQ(CountRecords(), 0u);
  s.F(1);
  ASSERT_EQ(Stored().size(), 1u) << s.Dump();
  EXPECT_EQ(CountRecords(), 1u);
  s.Back();
  s.Finish();
}

TEST_F(SurveyController, ReceiverSharesTheAppsCode) {
  sim("system gnss");
  auto* survey = Start(std::make_unique<GBLEx::GpsSurveyT<CommonC>>());
  s.Advance(2);
  s.F(1);
  s.Advance(3);
  s.F(1);
  s.F(1);
  ASSERT_EQ(Stored().size(), 1u) << s.Dump();
  EXPECT_EQ(Stored()[0]->GetPosition().GetCoordinateSourcePos(), 51);
  EXPECT_NEAR(survey->heights.at(0), 450, 0.002);
  EXPECT_EQ(CountRecords(), 1u);
  s.Back();
  s.Finish();
}

TEST_F(SurveyController, TwoFacesFromTheToolsMenu) {
  Start(std::make_unique<TBLEx::TpsSurveyT<CommonC>>());
  sim("error c=0.010 index=0.010");
  s.ShF(6);
  s.Menu(3);
  sim.Idle(std::chrono::seconds(30));
  s.F(3);
  ASSERT_EQ(Stored().size(), 1u) << s.Dump();
  ExpectAt(Stored()[0]->GetPosition(), 1030, 2040, 52);
}

TEST_F(SurveyController, MeasurementOutsideTheLimitsOpensTheAverage) {
  auto* survey = Start(std::make_unique<TBLEx::TpsSurveyT<CommonC>>());
  s.F(1);
  sim("prism P1 1031 2040 52");
  sim("aim P1");
  s.Invoke([&] { survey->GetSurveyModel()->SetPointId(L"1"); });
  s.F(1);
  s.Answer(65, GUI::FK2);  // one more measurement of the point
  EXPECT_EQ(survey->GetActiveControllerID(), 3) << s.Dump();
  s.Back();
  EXPECT_FALSE(survey->GetController(3));
  s.F(1);
  EXPECT_EQ(Stored().size(), 3u);
}

TEST_F(SurveyController, QuickCodesCodePointsAndJoinTheirOwnLinesOnly) {
  AddCode(L"TREE", 3);
  AddCode(L"KERB", 4);
  WriteQuickCodes("11 TREE\n22 KERB\n");
  s.Invoke([&] { ASSERT_TRUE(ABL::LinesAreasManagerC::Instance()->OpenLine(job, L"other", L"KERB").IsValid()); });
  auto* survey = Start(std::make_unique<TBLEx::TpsSurveyT<CommonC>>());
  s.Key('1');
  s.Key('1');
  ASSERT_EQ(Stored().size(), 1u) << s.Dump();
  ODM::DbCodeInstanceIteratorC codes;
  Stored()[0]->GetCodeInstances().Select(codes);
  ASSERT_TRUE(codes.First());
  EXPECT_EQ(codes.GetCurrent()->GetCodeDescriptor()->GetName(), L"TREE");
  EXPECT_FALSE(survey->GetSurveyModel()->GetQuickCode().IsValid());
  s.Key('2');
  s.Key('2');
  EXPECT_EQ(Stored().size(), 1u) << "a line begins without a point";
  sim("aim P2");
  s.F(1);
  s.Invoke([&] { survey->GetSurveyModel()->SetPointId(L"2"); });  // it was the wrong prism
  sim("aim P1");
  s.F(1);
  s.Answer(65, GUI::FK4);
  for (const char* prism : {"aim P2", "aim P1"}) {
    sim(prism);
    s.F(1);
  }
  std::map<StringC, double> lengths;
  for (const auto& record : ODM::DbFeatureExtentC(*job).Select()) {
    const auto curve = PtrCast<GMP::PolycurveC>(record->GetGeometry());
    lengths[record->GetName()] = curve ? curve->GetLength() : 0;
  }
  ASSERT_EQ(lengths.size(), 2u);
  for (const auto& [name, length] : lengths)
    EXPECT_NEAR(length, name == L"other" ? 0 : 2 * std::hypot(30, 10), 0.01) << name.ToUtf8();
}

TEST_F(SurveyController, AQuickCodeOfAreasBeginsAnArea) {
  const auto code = AddCode(L"LAWN", 4);
  s.Invoke([&] { ABL::WriteToJob(job, [&] { return code->SetLineWork(2), true; }); });
  WriteQuickCodes("33 LAWN\n");
  Start(std::make_unique<TBLEx::TpsSurveyT<CommonC>>());
  s.Key('3');
  s.Key('3');
  auto* lines = ABL::LinesAreasManagerC::Instance();
  const auto begun = lines->GetOfApp(20000);
  ASSERT_EQ(begun.size(), 1u) << s.Dump();
  EXPECT_EQ(begun[0]->GetFeatureKind(), ODM::DbFeatureC::FK_Area);
  const auto byKey = lines->OpenLine(job, L"Kerb", {});
  s.Back();
  EXPECT_EQ(lines->GetOfApp(20000), (std::vector{begun[0], byKey})) << "the other instrument goes on with it";
}

TEST_F(SurveyController, ChangedMasksReplaceTheirPagesInPlace) {
  auto* survey = Start(std::make_unique<TBLEx::TpsSurveyT<CommonC>>());
  auto* tabs = survey->GetSurveyDialog();
  tabs->GetPagesBuilder().HideLine(5465);
  ASSERT_EQ(tabs->GetPageCount(), 2);
  s.Tab(1);
  s.Do("mask 2 tps 230 227");
  s.Do("mask 1 tps 230 227 489");
  ASSERT_EQ(tabs->GetPageCount(), 3);
  EXPECT_EQ(tabs->GetShownPage()->GetId(), 2) << "the page in front stays in front";
  EXPECT_NE(s.Dump().find("Code = None -"), std::string::npos) << "still hidden\n" << s.Dump();
  s.Invoke([] { ABL::DisplayMaskSettingsC::Store(1, ABL::SystemStateC::MS_Tps, {}, {}); });
  EXPECT_EQ(tabs->GetPageCount(), 2);
}

TEST_F(SurveyController, CodingPageStoresWhileItIsInFront) {
  AddCode(L"KERB", 4);
  AddCode(L"KERB", 3);
  s.Invoke([] { ABL::CodingSettingsC::SetOn(true); });
  auto* survey = Start(std::make_unique<TBLEx::TpsSurveyT<CommonC>>());
  s.Tab(survey->GetSurveyDialog()->GetPageCount() - 1);
  s.Do("choose 1 \"KERB\"");
  survey->writes = false;
  s.F(1);
  s.Answer(7777, GUI::MessageDialogC::MBR_Ok);
  EXPECT_TRUE(Stored().empty());
  EXPECT_EQ(ODM::DbFeatureExtentC(*job).Count(), 0u) << "neither point nor line";
  EXPECT_EQ(survey->GetSurveyModel()->GetPointId(), L"1");
  survey->writes = true;
  s.F(3);
  ASSERT_EQ(Stored().size(), 1u);
  EXPECT_EQ(Stored()[0]->GetPointId(), L"1");
  EXPECT_EQ(Stored()[0]->GetCodeInstances().Count(), 1u) << "the point is called as its line";
  EXPECT_EQ(ODM::DbFeatureExtentC(*job).Count(), 1u);
  EXPECT_EQ(survey->GetActiveControllerID(), 107) << "the line that was begun can be named";
  s.Back();
  EXPECT_EQ(survey->GetSurveyModel()->GetPointId(), L"2");
}

TEST_F(SurveyController, InTwoFaceModeEachStoreWantsBothFaces) {
  auto* survey = Start(std::make_unique<TBLEx::TpsSurveyT<CommonC>>());
  sim("error c=0.010 index=0.010");
  s.Invoke([&] { survey->GetSurveyModel()->SetTwoFaceMode(1); });
  s.F(1);
  sim.Idle(std::chrono::seconds(30));
  EXPECT_TRUE(Stored().empty());
  EXPECT_TRUE(survey->IsFirstFaceMeasured());
  s.F(1);
  ASSERT_EQ(Stored().size(), 1u) << s.Dump();
  ExpectAt(Stored()[0]->GetPosition(), 1030, 2040, 52);
}

TEST_F(SurveyController, SurveyOfOnePointClosesAfterItsAverageWasSeen) {
  auto* survey = Start(std::make_unique<TBLEx::TpsSurveyT<CommonC>>());
  s.F(1);
  sim("prism P1 1031 2040 52");
  sim("aim P1");
  s.Invoke([&] {
    survey->GetSurveyModel()->SetOptions(2);
    survey->GetSurveyModel()->SetPointId(L"1");
  });
  s.F(1);
  s.Answer(65, GUI::FK2);
  EXPECT_EQ(survey->GetActiveControllerID(), 3);
  s.Back();
  s.Finish();
}
}
