#include "Reader.h"
#include "Site.h"
#include "export/landxml/EXPT_Lxml.h"
#include "job/Application.h"

namespace {
using VariantT = ODM::DbVariantC;
VariantT Length(double metres) { return {VariantT::VT_Real, metres, VariantT::U_Length}; }

// One levelling line: backsight to A, foresight to B.
struct LevellingC : SiteC {
  ODM::DbTechnicalPointRefC a, b;
  ODM::DbApplicationRefC line;

  LevellingC() {
    ODM::DbTransactionC transaction(job);
    transaction.Begin();
    a = AddPoint(L"A <&\x01F600>", {0, 0, 100}, {4, 1, 2});
    b = AddPoint(L"B", {1, 2, 101.5});
    line = job->Add(ODM::DbApplicationC(L"HeightTraverse", ODM::DbApplicationC::AK_TPS, 16007));
    ODM::DbGenericResultC* record = line->GetSettings(true);
    record->SetField("#LineID", VariantT(StringC(L"Line 1")));
    record->SetField("_TotalHeight", Length(1.5));
    ODM::DbTechnicalPointRefC deleted = AddPoint(L"A", {0, 0, 99});
    record->SetField("_FirstBacksight", VariantT(deleted));
    deleted.Delete();
    const auto setup = job->Create<ODM::DbTPSInstrumentSetupC>();
    setup->SetStationPoint(b);
    AddSight("Backsight", a, setup, 0.25);
    AddSight("Foresight", b, setup, -1.25);
    const auto unmeasured = job->Create<ODM::DbPointResultC>();
    unmeasured->SetApplication(line);
    transaction.Commit();
  }
  void AddSight(const char* role, const ODM::DbTechnicalPointRefC& target, const ODM::DbTPSInstrumentSetupRefC& setup,
                double reading) {
    const auto measurement = job->Create<ODM::DbTPSMeasurementC>();
    measurement->SetInstrumentSetup(setup);
    const auto sight = job->Create<ODM::DbPointResultC>();
    sight->SetApplication(line);
    sight->SetRoleName(role);
    sight->SetTechnicalPoint(target);
    ODM::DbGenericResultC* values = sight->GetGenericResult("DbPointResultAccessorC", true);
    values->SetField("_F1MeasId0", VariantT(VariantT::VT_ULong, measurement.GetUniqueId()));
    values->SetField("_HeightDiffAvg", Length(reading));
  }
};

TEST(LevelLines, AreReadBackFromTheFile) {
  LevellingC site;
  const auto file = site.folder / "levels.xml";
  EXPT::LxmlModelC model(SDI::VersionC(8, 0));
  model.ReadUnits();
  model.SetJobDataBase(site.job);
  model.SetOutputFileName(StringC::FromPath(file));
  for (const auto& point : {site.a, site.b, site.a}) model.AddPointId(point.GetUniqueId());
  EXPT::LxmlConverterC converter(model);
  ASSERT_EQ(converter.Convert(), 1);
  EXPECT_EQ(model.GetDataInfo().GetPoints(), 2u);
  EXPECT_EQ(XPath(file, "count(//*[local-name()=\"LevelSetups\"])"), "0");

  model.AddLineId(site.line.GetUniqueId());
  ASSERT_EQ(converter.Convert(), 1);
  const auto element = [](const std::string& name) { return "//*[local-name()=\"" + name + "\"]"; };
  EXPECT_EQ(XPath(file, "string(" + element("CgPoint") + "[1]/@name)"), "A <&\xF0\x9F\x98\x80>");
  EXPECT_EQ(XPath(file, "string(" + element("CgPoint") + "[1])"), "0.000000 0.000000 100.000000");
  EXPECT_EQ(XPath(file, "string(" + element("LevelSetups") + "/@dHeightTotal)"), "1.500000");
  EXPECT_EQ(XPath(file, "string(" + element("LevelSetups") + "/@distanceTotal)"), "");
  EXPECT_EQ(XPath(file, "count(" + element("LevelSetup") + "/" + element("LevelRawObservation").substr(2) + ")"), "2");
  EXPECT_EQ(XPath(file, "string(" + element("LevelRawObservation") + "[2]/@staffReading)"), "-1.250000");
  EXPECT_EQ(XPath(file, "string(" + element("Start") + "/@name)"), "A <&\xF0\x9F\x98\x80>");
  EXPECT_EQ(XPath(file, "string(" + element("End") + "/@name)"), "B");
  // every reference leads to a point of the file, also when the start was discarded with its station
  const std::string lost = "count(//@pntRef[not(. = " + element("CgPoint") + "/@name)])";
  EXPECT_EQ(XPath(file, lost), "0");
  {
    ODM::DbTransactionC transaction(site.job);
    transaction.Begin();
    const auto discarded = site.AddPoint(L"A", {0, 0, 99});
    discarded->SetStatus(ODM::DbTechnicalPointC::TS_Deleted);
    site.line->GetSettings()->SetField("_FirstBacksight", VariantT(discarded));
    transaction.Commit();
  }
  ASSERT_EQ(converter.Convert(), 1);
  EXPECT_EQ(XPath(file, lost), "0");

  const auto before = site.GetFiles();
  site.s.Host().SetFreeSpace(1, 1000);
  EXPECT_EQ(converter.Convert(), 7);
  EXPECT_EQ(site.GetFiles(), before);
}
}
