

#include "RTK_Converter.h"
#include "RTK_Texts.h"
#include "base/Txt.h"
#include "base/Zeta.h"
#include "export/tests/Reader.h"
#include "export/tests/Site.h"
#include "geometry/Cvt.h"
#include "gui/Config.h"
#include "job/CoordSystem.h"
#include "job/Measurement.h"
#include "stakeout/Results.h"

namespace {
using P = SDI::PositionC;
constexpr double a = 6378137, f = 1 / 298.257223563, e2 = f * (2 - f), LAMBDA = 15 * ZETA::PI / 180;
constexpr double DAY = 60310.375;  // 2024-01-01 09:00

// A survey by GNSS on the central meridian of UTM 33, close to the equator: eastings are 500000 there, and northings
// are proportional to the latitude.
struct SurveyC : SiteC {
  ODM::DbTransactionC transaction{job};
  ODM::DbTransformationSetRefC system;
  ODM::DbApplicationRefC stakeOut;
  ODM::DbReferenceStationRefC base;

  SurveyC() {
    transaction.Begin();
    CVT::CoordSystemDefC utm;
    utm.name = L"UTM 33";
    utm.kind = CVT::CoordSystemDefC::CST_Classic;
    utm.ellipsoid = CVT::EllipsoidC{L"WGS 84", a, f};
    utm.projection = CVT::ProjectionC{L"UTM 33", 2, {0, 33}};
    system = job->Create<ODM::DbTransformationSetC>();
    system->SetDefinition(utm);
    job->GetJob()->SetCreated(DAY);
    stakeOut = job->Add(ODM::DbApplicationC(L"Stakeout", ODM::DbApplicationC::AK_GPS, 10005));
    base = AddStation(L"BASE", 7);
  }

  static P Place(double northing, double height) {
    P place;
    place.GetCRS() = SDI::CrsC(2, 0, 1);
    place.SetCoordinates({northing / (0.9996 * a * (1 - e2)), LAMBDA, height});
    place.SetCoordinateClass(P::CC_Measured);
    place.SetInstrumentGroup(P::IG_GPS);
    place.SetSolutionType(4);
    SDI::QualityC quality;
    quality.SetCovariance({0.0001, 0, 0, 0.0004, 0, 0.0009}, 7);
    place.SetQuality(quality);
    return place;
  }
  ODM::DbReferenceStationRefC AddStation(const StringC& id, int referenceId) {
    ODM::MeasuredPointS point;
    point.pointId = id;
    point.position = Place(0, 100);
    point.position.SetCoordinateClass(P::CC_Reference);
    const auto station = job->Create<ODM::DbReferenceStationC>();
    station->SetReferenceId(referenceId);
    station->SetStationPoint(job->StoreMeasuredPoint(point).point);
    return station;
  }

  ODM::MeasuredPointS Measured(const StringC& id, double northing, double height) const {
    ODM::MeasuredPointS point;
    point.pointId = id;
    point.position = Place(northing, height);
    point.time = DAY;
    SDI::GPSMeasDataC& gnss = point.gps.emplace();
    gnss.SetReference(0, 7, base.GetUniqueId());
    gnss.SetCorrectionText(L"NET");
    gnss.SetAntennaHeight(2);
    gnss.SetSatInfo(SDI::GPSMeasDataC::GPS, 12, 9);
    gnss.SetDOPs({1, 1, 1.54, 1, 1});
    gnss.SetEpochCount(120);
    return point;
  }
  ODM::DbTechnicalPointRefC AddControl(const StringC& id, double northing, double height, bool withResult = true) {
    ODM::MeasuredPointS point = Measured(id, northing, height);
    point.application = stakeOut;
    point.role = "staked";
    const ODM::StoredPointS stored = job->StoreMeasuredPoint(point);
    ABL::StakeResultsModelC result(stored.result);
    result.designId = L"D" + id;
    result.SetDesignEasting(500000.010);
    result.SetDesignNorthing(northing + 0.020);
    result.SetHeightKind(2);
    result.SetDesignHeight(height - 0.030);
    if (withResult) result.Store();
    return stored.point;
  }
};

// The report as a reader of pages sees it: headings, fields and rows, cells parted by "|". Its rules for pages are
// those of XHTML 1.0 Strict for the elements that occur.
std::string ReadPage(const std::filesystem::path& page) {
  constexpr char RULES[] = R"(
<!ENTITY % block "p | h2 | h3 | h4 | div | hr | table">
<!ENTITY % inline "#PCDATA | span | input">
<!ELEMENT html (head, body)>
<!ATTLIST html xmlns CDATA #FIXED "http://www.w3.org/1999/xhtml" xml:lang NMTOKEN #IMPLIED lang NMTOKEN #IMPLIED>
<!ELEMENT head (title, style*)><!ELEMENT title (#PCDATA)>
<!ELEMENT style (#PCDATA)><!ATTLIST style type CDATA #REQUIRED media CDATA #IMPLIED>
<!ELEMENT body (%block; | form)*><!ELEMENT form (%block;)*><!ATTLIST form action CDATA #REQUIRED id ID #IMPLIED>
<!ELEMENT div (%inline; | %block; | form)*><!ATTLIST div style CDATA #IMPLIED>
<!ELEMENT p (%inline;)*><!ELEMENT h2 (%inline;)*><!ELEMENT h3 (%inline;)*><!ELEMENT h4 (%inline;)*>
<!ELEMENT span (%inline;)*><!ATTLIST span class CDATA #IMPLIED>
<!ELEMENT input EMPTY><!ATTLIST input type (text) "text" name CDATA #IMPLIED value CDATA #IMPLIED>
<!ELEMENT hr EMPTY><!ATTLIST hr class CDATA #IMPLIED>
<!ELEMENT table (tr+)><!ATTLIST table border CDATA #IMPLIED width CDATA #IMPLIED>
<!ELEMENT tr (th | td)+><!ELEMENT th (%inline; | %block;)*><!ELEMENT td (%inline; | %block;)*>
<!ATTLIST th colspan CDATA "1"><!ATTLIST td colspan CDATA "1" align (left | center | right) #IMPLIED>)";
  constexpr char READER[] = R"(
import sys, xml.etree.ElementTree as tree
X = "{http://www.w3.org/1999/xhtml}"
for e in tree.parse(sys.argv[1]).getroot().iter():
  name = e.tag[len(X):]
  if name in ("h2", "h3", "h4"): print(name, e.text)
  if name == "tr": print("|".join(c.text or "" for c in e))
  if name == "div": print("".join((s.text or "") + s.get("value", "") for s in e) or e.text or "")
)";
  const std::filesystem::path root = page.parent_path().parent_path(), catalog = root / "catalog.xml";
  Write(root / "strict.dtd", RULES);
  Write(catalog,
        "<catalog xmlns=\"urn:oasis:names:tc:entity:xmlns:xml:catalog\"><public publicId=\"-//W3C//DTD XHTML 1.0 "
        "Strict//EN\" uri=\"strict.dtd\"/></catalog>");
  return RunProgram("XML_CATALOG_FILES='" + catalog.string() + "' xmllint --nonet --noout --valid '" + page.string() +
                    "' && python3 -c '" + READER + "' '" + page.string() + "'");
}

std::string Format(const char* pattern, auto... values) {
  char text[200];
  std::snprintf(text, sizeof text, pattern, values...);
  return text;
}

// From BASE, by the formulas for a place on the ellipsoid.
std::string Baseline(double northing, double height) {
  const double phi = northing / (0.9996 * a * (1 - e2)), n = a / std::sqrt(1 - e2 * std::pow(std::sin(phi), 2));
  const double across = (n + height) * std::cos(phi) - (a + 100);
  return Format("%.3f|%.3f|%.3f", across * std::cos(LAMBDA), across * std::sin(LAMBDA),
                (n * (1 - e2) + height) * std::sin(phi));
}

void TickHtml(SiteC& site) {
  site.s.ShF(1);
  site.s.Tab(1);
  site.s.Do("tick 2");
  site.s.F(1);
}

testing::AssertionResult Has(const std::string& report, const std::string& part) {
  return report.find(part) != std::string::npos ? testing::AssertionSuccess()
                                                : testing::AssertionFailure() << part << "\nis not in\n"
                                                                              << report;
}

TEST(BaselineReport, TellsWhatWasMeasured) {
  SurveyC site;
  ODM::MeasuredPointS network = site.Measured(L"<&>", 200, 60);
  network.gps->SetCorrectionKind(1);
  SDI::GPSMeasDataC::RtkInfoT rtk{};
  rtk.networkType = 1;
  network.gps->SetRtkInfo(&rtk);
  site.job->StoreMeasuredPoint(network);
  site.AddControl(L"C1", 100, 50);
  site.AddControl(L"C2", 110, 50, false);

  ODM::MeasuredPointS average = site.Measured(L"<&>", 200, 60.010);
  average.gps.reset();
  average.position.SetCoordinateClass(P::CC_Averaged);
  site.job->StoreMeasuredPoint(average);
  ODM::MeasuredPointS lost = site.Measured(L"flat", 300, SDI::NO_HEIGHT);  // its station is not in the job
  lost.gps->SetReference(0, 9, 99999);
  lost.gps->SetEpochCount(0);
  site.job->StoreMeasuredPoint(lost);
  site.AddPoint(L"TPS", {1, 2, 3});
  site.transaction.Commit();

  site.s.Start(14054);
  TickHtml(site);
  site.s.Do("see 3 \"site.txt\"");
  site.s.F(1);
  site.s.ExpectMessage(8001);
  EXPECT_TRUE(Has(site.s.Dump(), "Points: 5\\n"));
  site.s.Answer(8001, 8);
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(site.folder), {}), 2);

  const std::string page = ReadPage(site.folder / "site.html"), quality = "|2.000|120|9|1.5|0.022|0.030\n";
  EXPECT_TRUE(page.starts_with("\nh2 1. Equipment\n")) << page;  // no complaint of the reader
  EXPECT_TRUE(Has(page,
                  "Reference station: BASE\nPosition of the station: X=500000.000 Y=0.000 H=100.000\n"
                  "Corrections: NET\nControl points\n"));
  EXPECT_TRUE(Has(page,
                  "\nDC1||Ctrl||500000.010|100.020|49.970|\n"
                  "C1|2024-01-01 09:00|RTK|" +
                      Baseline(100, 50) + "|500000.000|100.000|50.000" + quality +
                      "|0.010|0.020|-0.030|\n"
                      "C2|2024-01-01 09:00|RTK|" +
                      Baseline(110, 50) + "|500000.000|110.000|50.000" + quality));
  EXPECT_TRUE(Has(page, "\n<&>|2024-01-01 09:00|RTN|" + Baseline(200, 60) + "|500000.000|200.000|60.000" + quality +
                            "<&>||Avg||500000.000|200.000|60.010|\n"));
  EXPECT_TRUE(Has(page, "Reference station: ----\nCorrections: NET\n"));
  EXPECT_TRUE(
      Has(page, "\nflat|2024-01-01 09:00|RTK|----|----|----|500000.000|300.000|----|2.000|1|9|1.5|0.022|0.030\n"));
  EXPECT_EQ(page.find("TPS"), std::string::npos);

  const std::string text = site.GetFiles()["site.txt"];
  EXPECT_TRUE(text.starts_with("\uFEFF1. Equipment\r\n")) << text;
  EXPECT_TRUE(Has(text,
                  "\r\nC1                2024-01-01 09:00    RTK      -48.297     -12.941   100.041  500000.000     "
                  "100.000   50.000  2.000   120   9  1.5 0.022 0.030\r\n"));
  site.s.Finish();
}

TEST(BaselineReport, TellsWhatTheRoverMeasured) {
  SiteC site;
  ODM::DbTransactionC transaction(site.job);
  transaction.Begin();
  site.AddPoint(L"D1", {200.01, 500000.01, 59.99})->SetCoordinateClass(P::CC_Control);
  transaction.Commit();
  for (const char* line : {"job system \"UTM 33\" 2 0 33", "sim crs job", "sim system gnss", "sim noise off",
                           "sim base 7 500000 0 100", "main", "menu 10000"})
    site.s.Do(line);
  const auto measure = [&] {
    for (const char* line : {"advance 1", "f1", "advance 60", "f1", "f1"}) site.s.Do(line);
  };
  for (const char* rover : {"sim rover 500000 100 50", "sim rover 500000 110 50", "sim rover 500000 200 60"}) {
    site.s.Do(rover);
    measure();
  }
  for (const char* line : {"back", "menu 10005", "stake select D1"}) site.s.Do(line);
  measure();
  for (int i = 0; i < 2; ++i) site.s.Back();
  site.s.Start(14054);
  TickHtml(site);
  site.s.F(1);
  site.s.Answer(8001, 8);

  const std::string page = ReadPage(site.folder / "site.html"), quality = "|2.000|60|20|1.5|0.011|0.015\n";
  const std::string station =
      "Reference station: REF7\nPosition of the station: X=500000.000 Y=0.000 H=100.000\nCorrections: REF7\n";
  const auto row = [&](int minute, double northing, double height) {
    return Format("|2024-01-02 08:%02d|RTK|", minute) + Baseline(northing, height) +
           Format("|500000.000|%.3f|%.3f", northing, height) + quality;
  };
  EXPECT_TRUE(Has(page, "\nReceiver: Orrin SIM-GNSS\nSerial number: 2000001\n"));
  EXPECT_TRUE(Has(page, station + "Control points\n"));
  EXPECT_TRUE(Has(page, "\nD1||Ctrl||500000.010|200.010|59.990|\n"));
  EXPECT_TRUE(Has(page, row(3, 200, 60) + "|0.010|0.010|-0.010|\n" + station + "Measured points\n"));
  EXPECT_TRUE(Has(page, "\n1" + row(0, 100, 50) + "2" + row(1, 110, 50) + "3" + row(2, 200, 60)));
  site.s.Finish();
}

TEST(BaselineReport, FindsHiddenPointsThroughOthers) {
  SurveyC site;
  const auto measure = [&](const wchar_t* id, double northing, double plan) {
    ODM::MeasuredPointS point = site.Measured(id, northing, 50);
    SDI::QualityC quality;
    quality.SetCovariance({plan * plan, 0, 0, 0, 0, plan * plan}, 7);
    point.position.SetQuality(quality);
    return site.job->StoreMeasuredPoint(point).point;
  };
  const auto pointA = measure(L"A", 10, 0.03), pointB = measure(L"B", 20, 0.04);
  const auto hide = [&](const wchar_t* id, uint32_t type, std::vector<std::pair<const char*, double>> values) {
    const auto application = site.job->Add(ODM::DbApplicationC(L"GPS HiddenPoint", ODM::DbApplicationC::AK_GPS, type));
    ODM::DbGenericResultC& record = *application->GetResults(true);
    for (const auto& [name, value] : values) record.SetField(name, {ODM::DbVariantC::VT_Real, value});
    record.SetField("_Aux_Point", ODM::DbVariantC(pointA));
    record.SetField("_Aux_Point1", ODM::DbVariantC(pointA));
    record.SetField("_Aux_Point2", ODM::DbVariantC(pointB));
    record.SetField("_Location", {ODM::DbVariantC::VT_Long, 1});
    ODM::MeasuredPointS point = site.Measured(id, 30, type == 10064 ? SDI::NO_HEIGHT : 50);
    point.gps.reset();
    point.application = application;
    site.job->StoreMeasuredPoint(point);
  };
  hide(L"H1", 10064, {{"_Chainage", 20}, {"_Offset", -1.5}});
  hide(L"H2", 10062, {{"_Bearing1", 0.1}, {"_Bearing2", 0.2}});
  hide(L"H3", 10063, {{"_HorizDist1", 20}, {"_HorizDist2", 10}});
  hide(L"H4", 10065, {{"_Bearing", ZETA::PI}, {"_HorizDist", 20}});
  hide(L"H5", 10061, {{"_Bearing", ZETA::PI / 2}, {"_HorizDist", 20}});
  hide(L"H6", 10061, {});  // its record says nothing
  site.transaction.Commit();
  site.s.Start(14054);
  TickHtml(site);
  site.s.F(1);
  site.s.Answer(8001, 8);
  const std::string page = ReadPage(site.folder / "site.html");
  const std::string time = "|2024-01-01 09:00|", place = "|500000.000|30.000|50.000|";
  const std::string tables[] = {"bearing and distance\n",
                                "H5" + time + "A|100.0000|20.000" + place + "0.030|0.030\n",
                                "H6" + time + "|----|----" + place + "----|----\n",
                                "back bearing and distance\n",
                                "H4" + time + "A|200.0000|20.000" + place + "0.030|0.030\n",
                                "two distances\n",
                                "H3" + time + "A|B|20.000|10.000|Left" + place + "0.050|0.050\n",
                                "two bearings\n",
                                "H2" + time + "A|B|6.3662|12.7324" + place + "0.050|0.050\n",
                                "chainage and offset\n",
                                "H1" + time + "A|B|20.000|-1.500|500000.000|30.000||0.050|\n"};
  size_t at = page.find("\nB|");
  for (const std::string& part : tables) {
    ASSERT_NE(page.find(part, at), std::string::npos) << part << "\n" << page;
    at = page.find(part, at);
  }
  site.s.Finish();
}

TEST(BaselineReport, KeepsTheDigitsOfTheCoordinateSystem) {
  SurveyC site;
  CVT::CoordSystemDefC definition = site.system->GetDefinition();
  const double second = ZETA::PI / 180 / 3600;
  definition.datum = CVT::TransformationC{L"Old", 1, {1, 1, 0, 0, second, 0, 0, 0, -33.429, 0, 0, 1.00000045}};
  definition.local = CVT::TransformationC{L"Site", 5, {2}};
  definition.local->parts = {{L"Plan", 3, {0, 1, 1.2e-7, 0, -1.2e-7, 1, 0, 0}}, {L"Height", 4, {0.5, 0, 0, 0, 0, 2}}};
  site.system->SetDefinition(definition);
  const auto match = site.job->Create<ODM::DbMatchedPointC>();
  match->SetTransformation(site.system->GetDatumTransformation());
  match->SetSourceName(L"S");
  match->SetDestinationName(L"T");
  match->SetSource(SurveyC::Place(0, 50));
  match->SetDestination(P::InGrid(20, 10, 30));
  match->SetResidualEast(0.001);
  match->SetResidualNorth(0.002);
  match->SetUsage(1);  // its plan
  site.transaction.Commit();
  site.s.Start(14054);
  TickHtml(site);
  site.s.F(1);
  site.s.Answer(8001, 8);
  const std::string page = ReadPage(site.folder / "site.html");
  for (const char* part :
       {"h3 2.1 Datum transformation\nName: Old\nType: Helmert 3D\n", "Rotation Z: 0.000308642 gon\n",
        "Shift dX: -33.429000 m.\n", "Scale: 1.00000045\nHeights: Ellipsoidal\nModel: Bursa-Wolf\n",
        "\nS|15°00'00.00000\"|0°00'00.00000\"|50.000|T|10.000|20.000||0.001|0.002|\n",
        "h2 3. Local transformation\nName: Site\n", "h4 3.0.1 Plan\nType: Affine 2D\nA0: 0 m\nA1: 1\nA2: 1.2e-07\n",
        "h4 3.0.2 Height\nType: Height plane\nParA: 0.5 m\n"})
    EXPECT_TRUE(Has(page, part));
  site.s.Finish();
}

// Coordinates are in the user's feet. The parameters of the system are always in metres, and say so.
TEST(BaselineReport, TellsTheUnitsOfTheCoordinateSystem) {
  SurveyC site;
  GUI::ConfigC::Instance()->SetDistanceUnit(1);
  CVT::CoordSystemDefC definition = site.system->GetDefinition();
  const double degree = ZETA::PI / 180;
  definition.projection = CVT::ProjectionC{L"Cone", 3, {700000, 200000, 3 * degree, 45 * degree, 0.99987, 45 * degree}};
  definition.local = CVT::TransformationC{L"Site", 2, {1, 0.001, 0, 0, 12.5, -3.25, 1}};
  site.system->SetDefinition(definition);
  for (const double north : {200123.456, 6600000.0}) {
    const auto match = site.job->Create<ODM::DbMatchedPointC>();
    match->SetTransformation(site.system->GetLocalTransformation());
    match->SetSourceName(L"Church tower, west");
    match->SetDestinationName(L"T");
    match->SetSource(SurveyC::Place(north, 50));
    match->SetDestination(P::InGrid(north, 700000, 30));
    match->SetUsage(3);
  }
  site.transaction.Commit();
  site.s.Start(14054);
  site.s.F(1);
  site.s.Answer(8001, 8);
  const std::string text = site.GetFiles()["site.txt"];
  for (const char* part : {"False easting: 700000 m\r\n", "Shift dX: 12.500000 m.\r\n"}) EXPECT_TRUE(Has(text, part));
  EXPECT_EQ(text.find("Phi"), text.npos) << text;  // the latitude of origin is the parallel

  // columns stand below their headings
  std::istringstream lines(text.substr(text.find("Control points\r\n")));
  std::string line;
  std::vector<size_t> lengths;
  for (int i = 0; i < 5 && std::getline(lines, line); ++i)
    lengths.push_back(size_t(StringC::FromUtf8(line).GetLength()));
  ASSERT_EQ(lengths.size(), 5u);
  EXPECT_TRUE(lengths[1] == lengths[2] && lengths[2] == lengths[3] && lengths[3] == lengths[4]) << text;
  site.s.Finish();
}

// As on a controller in the field: the user gives up, the card is full, the card is pulled out.
TEST(BaselineReport, KeepsTheOldReportsWhenItCannotFinish) {
  SurveyC site;
  for (int i = 1; i <= 1000; ++i) site.job->StoreMeasuredPoint(site.Measured(StringC(std::to_wstring(i)), i, 50));
  site.transaction.Commit();
  Write(site.folder / "site.txt", "old text");
  Write(site.folder / "site.html", "old page");
  const auto before = site.GetFiles();

  site.s.Start(14054);
  TickHtml(site);
  site.s.CancelAt(50);
  const auto run = [&] {
    site.s.F(1);
    site.s.Answer(8004, 4);
    site.s.Answer(8004, 4);
  };
  run();
  EXPECT_EQ(site.GetFiles(), before);
  site.s.Do("expect title \"Export RTK report\"");

  {
    const BSS::FullDeviceC full(100000);
    run();
  }
  site.s.Answer(8003, 2);
  EXPECT_EQ(site.GetFiles(), before);

  struct PulledOutC : EXP::ProgressI {
    explicit PulledOutC(ODM::DbDatabaseC& job) : job(job) {}
    void UpdateProgress(float percent) override {
      if (percent > 50) job.Close();
    }
    bool IsAborted() override { return false; }
    ODM::DbDatabaseC& job;
  } pulledOut(*site.job);
  Ptr<RTK::ReportModelC> model = new RTK::ReportModelC;
  model->SetOutputPath(StringC::FromPath(site.folder / ""));
  model->SetOutputFileName(L"site.txt");
  model->m_ExportConfig.SetOutputPath(model->GetOutputPath());
  model->m_ExportConfig.SetOutputFileName(model->GetOutputFileName());
  model->m_ExportConfig.SetJobDataBase(site.job);
  RTK::ReportConverterC converter(*model);
  converter.SetProgressListener(&pulledOut);
  EXPECT_EQ(converter.Convert(), EXP::RC_Database);
  EXPECT_EQ(site.GetFiles(), before);
}

TEST(BaselineReport, TellsMoreStationsApartThanFilesStayOpen) {
  SurveyC site;
  constexpr int STATIONS = 12, POINTS = 4;
  std::vector<ODM::DbReferenceStationRefC> stations;
  for (int i = 0; i < STATIONS; ++i)
    stations.push_back(site.AddStation(StringC::Formatted(L"REF%d", i), 0));  // all with the same number
  for (int i = 0; i < STATIONS * POINTS; ++i) {
    ODM::MeasuredPointS point = site.Measured(StringC::Formatted(L"P%d", i), i, 50);
    point.time += i * 1e-3;
    point.gps->SetReference(0, 0, stations[size_t(i % STATIONS)].GetUniqueId());
    if (i >= 2 * STATIONS) point.gps->SetCorrectionText(L"OTHER");
    site.job->StoreMeasuredPoint(point);
  }
  site.transaction.Commit();
  site.s.Start(14054);
  TickHtml(site);
  site.s.F(1);
  site.s.Answer(8001, 8);
  std::istringstream lines(ReadPage(site.folder / "site.html"));
  std::string order;
  for (std::string line; std::getline(lines, line);) {
    if (line.starts_with("Reference station: ")) order += line.substr(19) + ": ";
    if (line.starts_with("Corrections: ")) order += line.substr(13) + ' ';
    if (line.starts_with("P") && line.find("|RTK|") != line.npos) order += line.substr(0, line.find('|')) + ' ';
  }
  std::string expected;
  for (int i = 0; i < STATIONS; ++i)
    expected +=
        Format("REF%d: NET P%d P%d REF%d: OTHER P%d P%d ", i, i, i + STATIONS, i, i + 2 * STATIONS, i + 3 * STATIONS);
  EXPECT_EQ(order, expected);
  site.s.Finish();
}

TEST(BaselineReport, ObeysItsSettings) {
  SurveyC site;
  site.job->StoreMeasuredPoint(site.Measured(L"P1", 1, 50));
  site.job->StoreMeasuredPoint(site.Measured(L"P2", 2, 50));
  site.transaction.Commit();
  site.s.Start(14054);
  site.s.ShF(1);
  site.s.Do("type 1 \"Plate\"");
  site.s.Do("type 5 \"5 s\"");
  site.s.Tab(1);
  site.s.Do("tick 1");
  site.s.Do("see 1 \"yes\"");  // one form at least
  site.s.Do("tick 2");
  site.s.Do("tick 1");
  site.s.F(1);
  site.s.Do("see 3 \"site.html\"");
  site.s.Back();
  site.s.Start(14054);
  site.s.Do("see 3 \"site.html\"");
  site.s.ShF(4);
  site.s.Do("choose 1 \"Ids like a pattern\"");
  site.s.Do("type 4 \"*2\"");
  site.s.F(1);
  site.s.F(1);
  EXPECT_TRUE(Has(site.s.Dump(), "Points: 1\\nLeft out: 1\\n"));
  site.s.Answer(8001, 8);
  const std::string page = ReadPage(site.folder / "site.html");
  EXPECT_TRUE(Has(page, "\nP2|"));
  EXPECT_EQ(page.find("\nP1|"), std::string::npos);
  EXPECT_TRUE(Has(page, "Antenna: Plate\n"));
  EXPECT_TRUE(Has(page, "RTK interval: 5 s\n"));
  EXPECT_EQ(site.GetFiles().size(), 1u);
  EXPECT_TRUE(RSC::TxtC::Check(14054).empty());
  site.s.Finish();
}
}
