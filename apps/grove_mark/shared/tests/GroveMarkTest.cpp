#include <gtest/gtest.h>

#include "GVM_Application.h"
#include "GVM_Factories.h"
#include "app/AblTest.h"
#include "base/Archive.h"
#include "gui/AppMgnt.h"
#include "gui/Script.h"
#include "job/Transaction.h"
#include "measure/Sim.h"

namespace GVM {
namespace {
ODM::DbTechnicalPointRefC AddPoint(ODM::DbDatabaseC* job, const wchar_t* id, double easting, double northing, double h,
                                   int kind = SDI::PositionC::CC_Control) {
  ODM::MeasuredPointS point;
  point.pointId = id;
  point.position = SDI::PositionC::InGrid(northing, easting, h);
  point.position.SetCoordinateClass(kind);
  ODM::DbTransactionC writing(job);
  writing.Begin();
  job->StoreMeasuredPoint(point);
  writing.Commit();
  return job->FindTechnicalPoint(id, SDI::PositionC::CCF_All);
}
}

TEST(GridCalculator, PlacesTreesOnBothSidesOfALineInEachDirection) {
  const double row = 10 * std::sqrt(3) / 2;
  const GMP::LineC east({100, 200, 50}, {120, 200, 52}), west({120, 200, 52}, {100, 200, 50});
  const struct {
    const GMP::LineC& line;
    GridFormatT format;
    int point, grid;
    double easting, northing, height;
  } cases[] = {
      {east, GF_Rectangular, 3, -2, 130, 208, 53},       {east, GF_Rectangular, -1, 1, 90, 196, 49},
      {west, GF_Rectangular, 3, -2, 90, 192, 49},        {west, GF_Rectangular, -1, 1, 130, 204, 53},
      {east, GF_Triangular, 0, 1, 105, 200 - row, 50.5}, {east, GF_Triangular, -1, -1, 95, 200 + row, 49.5},
      {west, GF_Triangular, 2, 0, 100, 200, 50},         {west, GF_Triangular, 0, 1, 115, 200 + row, 51.5},
  };
  for (const auto& c : cases) {
    GridCalculatorC calculator;
    calculator.SetGridRectangle(10, 4);
    calculator.SetGridFormat(c.format);
    ASSERT_TRUE(calculator.SetReferenceLineGeometry(c.line));
    GMP::Point3DC tree;
    ASSERT_TRUE(calculator.CaculatePointInGrid(c.point, c.grid, tree));
    SCOPED_TRACE(testing::Message() << c.format << " " << c.point << " " << c.grid);
    EXPECT_NEAR(tree.GetX(), c.easting, 1e-6);
    EXPECT_NEAR(tree.GetY(), c.northing, 1e-6);
    EXPECT_NEAR(tree.GetZ(), c.height, 1e-6);

    EXPECT_EQ(calculator.SelectNearestDesignPoint(GMP::ToPosition({c.easting + 1.2, c.northing - 1.4})),
              GridCalculatorC::CALC_Ok);
    EXPECT_EQ(calculator.GetPointIndex(), c.point);
    EXPECT_EQ(calculator.GetLineIndex(), c.grid);
  }
}

TEST(GridCalculator, KeepsTheTreeWhenNoneIsNear) {
  GridCalculatorC calculator;
  EXPECT_EQ(calculator.SelectNearestDesignPoint(GMP::ToPosition({1, 2})), GridCalculatorC::CALC_NotFound);
  calculator.SetReferenceLineGeometry({{0, 0, 0}, {10, 0, 0}});
  calculator.SetLineIndex(7);
  EXPECT_EQ(calculator.SelectNearestDesignPoint({}), GridCalculatorC::CALC_Empty);
  EXPECT_EQ(calculator.SelectNearestDesignPoint(GMP::ToPosition({1e12, 0})), GridCalculatorC::CALC_NotFound);
  calculator.SetGridRectangle(0, 0);
  EXPECT_EQ(calculator.SelectNearestDesignPoint(GMP::ToPosition({0, 0})), GridCalculatorC::CALC_NotFound);
  EXPECT_EQ(calculator.GetLineIndex(), 7);
  calculator.SetLineIndex(std::numeric_limits<int>::max());
  calculator.SelectNextLine();
  EXPECT_EQ(calculator.GetLineIndex(), GridCalculatorC::MAX_INDEX);
}

TEST(GridCalculator, DrawsWholeBlocksOfCells) {
  GridCalculatorC calculator;
  for (const auto& [index, first] : {std::pair(0, 0), {9, 0}, {10, 10}, {-1, -10}, {-10, -20}}) {
    calculator.SetPointIndex(index);
    EXPECT_EQ(calculator.GetQuadCorners(10, 10).firstPoint, first) << index;
    EXPECT_EQ(calculator.GetQuadCorners(10, 10).lastPoint, first + 10) << index;
  }
}

TEST(GroveMarkModel, NewLineDropsTheShiftsOnce) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("plantation");
  const auto a = AddPoint(job, L"A", 0, 0, 10), b = AddPoint(job, L"B", 0, 100, 20), c = AddPoint(job, L"C", 50, 0, 10);
  const Ptr<GroveMarkModelC> model(new GroveMarkModelC);
  GroveMarkModelDataC& data = *model->GetData();
  const auto confirm = [&](const auto& first, const auto& second) {
    data.m_oRefLine.SetPoint(0, first);
    data.m_oRefLine.SetPoint(1, second);
    ASSERT_EQ(data.m_oRefLine.Create(), ReferenceLineC::RL_Ok);
    ASSERT_TRUE(model->StoreRefLine());
  };
  confirm(a, b);
  data.applyShifts = true;
  data.shiftAlong = 2, data.shiftAcross = -1;
  ASSERT_TRUE(model->CreateShiftedRefLine());
  EXPECT_NEAR(data.shiftedRefLine.GetFromPoint()->GetX(), -1, 1e-9);
  EXPECT_NEAR(data.shiftedRefLine.GetFromPoint()->GetY(), 2, 1e-9);
  EXPECT_NEAR(data.shiftedRefLine.GetToPoint()->GetZ(), 20, 1e-9);
  confirm(a, b);
  EXPECT_TRUE(data.applyShifts);
  model->GetGridCalculator()->SetLineIndex(5);
  ASSERT_TRUE(model->StoreGrid() && model->StoreGridPoint());
  confirm(a, c);
  EXPECT_FALSE(data.applyShifts);
  const Ptr<GroveMarkModelC> fresh(new GroveMarkModelC);  // also for a run that begins here
  fresh->LoadRefLine();
  EXPECT_FALSE(fresh->GetData()->applyShifts);
  EXPECT_EQ(fresh->GetGridCalculator()->GetLineIndex(), 0);
  data.applyShifts = true;
  ASSERT_TRUE(model->StoreGrid());

  const Ptr<GroveMarkModelC> next(new GroveMarkModelC);
  next->LoadRefLine();
  EXPECT_EQ(next->GetData()->m_oRefLine.GetPoint(1), c);
  EXPECT_TRUE(next->GetData()->applyShifts);
  EXPECT_EQ(next->GetData()->shiftAcross, -1);

  // deleted, and typed anew
  ODM::DbTransactionC transaction(job);
  transaction.Begin();
  ODM::DbTechnicalPointRefC(c).Delete();
  transaction.Commit();
  EXPECT_EQ(data.m_oRefLine.Create(), ReferenceLineC::RL_NotBuilt);
  AddPoint(job, L"C", 70, 0, 10);
  ASSERT_EQ(data.m_oRefLine.Create(), ReferenceLineC::RL_Ok);
  EXPECT_EQ(data.m_oRefLine.GetGeometry().GetLength(), 70);

  data.m_oRefLine.SetPoint(1, a);
  EXPECT_EQ(data.m_oRefLine.Create(), ReferenceLineC::RL_NotBuilt);
  EXPECT_TRUE(data.m_oRefLine.GetGeometry().IsEmpty());

  // measured, and typed where it should lie before the next run
  confirm(a, AddPoint(job, L"D", 30, 0, 10, SDI::PositionC::CC_Measured));
  AddPoint(job, L"D", 40, 0, 10);
  next->LoadRefLine();
  ASSERT_EQ(next->GetData()->m_oRefLine.Create(), ReferenceLineC::RL_Ok);
  EXPECT_EQ(next->GetData()->m_oRefLine.GetGeometry().GetLength(), 40);
}

// It had one line for all jobs, outside of them.
TEST(GroveMarkModel, FindsWhatAnOlderBuildHasStored) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("plantation");
  const std::array points{AddPoint(job, L"A", 0, 0, 10), AddPoint(job, L"B", 0, 100, 20)};
  const auto store = [](unsigned key, const auto& write) {
    CPI::ConfigSetArchiveC archive(GVM_APP_ID, key);
    archive.SetVersionNumber(1);
    write(archive);
    ASSERT_TRUE(archive.Store());
  };
  store(3, [&](auto& line) {
    for (const auto& point : points) line.Write(int(point.GetUniqueId())), line.Write(StringC(L"plantation"));
  });
  store(5, [](auto& grid) {
    grid.Write(int(GF_Triangular));
    for (const double spacing : {5.0, 4.0, 3.0}) grid.Write(spacing);
    grid.Write(true), grid.Write(2.0), grid.Write(-1.0);
  });
  store(6, [](auto& tree) { tree.Write(4), tree.Write(7); });

  const Ptr<GroveMarkModelC> model(new GroveMarkModelC);
  model->LoadRefLine();
  const GroveMarkModelDataC& data = *model->GetData();
  EXPECT_EQ(data.m_oRefLine.GetPoint(1), points[1]);
  EXPECT_EQ(data.gridFormat, GF_Triangular);
  EXPECT_EQ(data.triangleSide, 3);
  ASSERT_EQ(model->GetData()->m_oRefLine.Create(), ReferenceLineC::RL_Ok);
  ASSERT_TRUE(model->StoreRefLine());  // it is the same line
  EXPECT_TRUE(data.applyShifts);
  EXPECT_EQ(data.shiftAcross, -1);
  EXPECT_EQ(model->GetGridCalculator()->GetPointIndex(), 7);
}

TEST(GroveMarkModel, TakesNoSpacingFromADamagedRecord) {
  GUI::ScriptC script;
  CPI::ConfigSetArchiveC archive(GVM_APP_ID, 5);
  archive.SetVersionNumber(1);
  archive.Write(9);
  for (const double spacing : {0.0, -3.0, std::numeric_limits<double>::quiet_NaN()}) archive.Write(spacing);
  archive.Write(true);
  for (const double shift : {1.0, std::numeric_limits<double>::infinity()}) archive.Write(shift);
  ASSERT_TRUE(archive.Store());
  ABL::AblTestC::NewJob("plantation");
  const Ptr<GroveMarkModelC> model(new GroveMarkModelC);
  model->LoadRefLine();
  const GroveMarkModelDataC& data = *model->GetData();
  EXPECT_EQ(data.gridFormat, GF_Rectangular);
  EXPECT_EQ(data.rectangleLength, 10);
  EXPECT_EQ(data.rectangleWidth, 10);
  EXPECT_EQ(data.triangleSide, 10);
  EXPECT_FALSE(data.applyShifts);
}

TEST(GroveMark, SaysForWhichInstrumentItIsMissing) {
  GUI::ScriptC script;
  SIM::ScriptSimC sim(script);
  ABL::AblTestC::NewJob("plantation");
  for (const auto& [system, missing] :
       {std::pair("system tps", "for total stations"), {"system gnss", "for GNSS receivers"}}) {
    sim(system);
    script.Start(GVM_APP_ID);
    EXPECT_NE(script.Dump().find(missing), std::string::npos) << script.Dump();
    script.Answer(GUI::MessageDialogC::MBR_Ok);
    EXPECT_FALSE(GUI::AppMgntC::Instance()->IsRunning(GVM_APP_ID));
  }
  script.Finish();
}
}
