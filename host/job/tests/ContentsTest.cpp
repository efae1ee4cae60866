#include <fstream>

#include "JobTest.h"
#include "base/Xml.h"
#include "geometry/Cvt.h"
#include "geometry/Line.h"
#include "job/CoordSystem.h"
#include "job/JobText.h"
#include "job/JobXml.h"
#include "job/KeptPoint.h"
#include "job/Lxml.h"
#include "job/Media.h"
#include "job/NewPoint.h"

namespace ODM {
namespace {
constexpr const char* SITE =
    "application \"GPS HiddenPoint\" kind=3 type=10063\n"
    "  results\n"
    "    _Aux_Point1=@A\n"
    "    _Aux_Point2=@B\n"
    "    _HorizDist1=5.0\n"
    "    _HorizDist2=7.5\n"
    "    _Location=1\n"
    "  role HiddenPoint point=H section=0\n"
    "application Pipeline kind=2 type=16021\n"
    "  settings\n"
    "    _RefLineID=\"L 1\"\n"
    "application StationSetup kind=2 type=10073\n"
    "  results\n"
    "    _Method=\"Robust\"\n"
    "    _Scale=1.00001\n"
    "  role \"Target 1\" point=A section=0\n"
    "    record SetupTarget\n"
    "      _Source=@A\n"
    "      _DeltaHt=0.002\n"
    "      _Usage=1\n"
    "code TREE kind=3 text=\"a < b & \\\"c\\\"\" group=Nature\n"
    "  attribute kind default=\"?\"\n"
    "  attribute girth default=0.5\n"
    "code WALL kind=4\n"
    "area A1 points=A,B,C,A\n"
    "line L1 points=A,B app=Pipeline\n"
    "  record \"\"\n"
    "    _StaShift=100.0\n"
    "  code WALL\n"
    "point A\n"
    "  position class=15 north=200 east=100 height=50\n"
    "  position class=35 north=200.01 east=100 height=50.5 subclass=1 app=Pipeline\n"
    "    record \"\"\n"
    "      _an0=\"note\"\n"
    "    tps hz=1.5 v=1.57 slope=12.25 height=1.25 setup=ST1\n"
    "  code TREE kind=\"oak, a very old one\" girth=0.75\n"
    "point B\n"
    "  position class=15 north=210 east=100\n"
    "point C\n"
    "  position class=15 north=210 east=120 height=51\n"
    "point H\n"
    "  position class=35 height=49 crs=4,1,2 subclass=6 app=\"GPS HiddenPoint\"\n"
    "setup ST1 method=3 height=1.5 orientation=0.25 app=StationSetup\n"
    "system \"UTM 32\" type=1\n"
    "  ellipsoid GRS80 a=6378137 f=0.0033528106811823\n"
    "  projection UTM kind=2 values=0,32\n"
    "  projected Local kind=5 values=2\n"
    "    part Plan kind=2 values=1,0.5,0,0,10,20,1\n"
    "    part Height kind=4 values=0,0,0.5,0,0,2\n";

std::string Dump(DbDatabaseC& job) {
  std::ostringstream out;
  DumpJob(job, out);
  return out.str();
}
void Fill(DbDatabaseC& job, const char* text) {
  std::istringstream in(text);
  FillJob(job, in);
}
}

TEST_F(JobTest, AJobAsTextAndBack) {
  Fill(*job, SITE);
  EXPECT_EQ(Dump(*job), SITE);
  const std::pair<const char*, const wchar_t*> values[] = {{"point/A/class=35/height", L"50.5"},
                                                           {"application/Pipeline/settings/_RefLineID", L"L 1"},
                                                           {"point/A/code/TREE/kind", L"oak, a very old one"},
                                                           {"point/Z/class=35/height", L""}};
  for (const auto& [path, value] : values) EXPECT_EQ(GetJobValue(*job, path), StringC(value)) << path;
  try {
    Fill(*job, "point New\n  position class=15 north=x east=1\n");
    ADD_FAILURE();
  } catch (const DbErrorC& error) {
    EXPECT_STREQ(error.what(), "line 2: no number: x");
  }
  EXPECT_TRUE(job->FindPoint(L"New").IsNull());

  HiddenPointS hidden;
  EXPECT_TRUE(ReadHiddenPoint(job->FindApplication(L"GPS HiddenPoint", 10063), hidden));
  EXPECT_EQ(hidden.aux2->GetPointId(), StringC(L"B"));
  EXPECT_EQ(hidden.point->GetPointId(), StringC(L"H"));
  EXPECT_EQ(hidden.distance2, 7.5);
  EXPECT_EQ(hidden.location, 1);
  EXPECT_FALSE(ReadHiddenPoint(job->FindApplication(L"Pipeline", 16021), hidden));
}

// Written by hand.
TEST_F(JobTest, ANewerCodeListIsTakenWholeOrNotAtAll) {
  Fill(*job,
       "code Lawn kind=4 area=true\ncode Pipe\n  attribute Note mandatory=true\n  attribute Size\n"
       "  attribute Age default=0.5\n");
  {
    DbTransactionC guard(job.Get());
    guard.Begin();
    for (const auto& size : DbCodeAttributeDescriptorExtentC(*job).Select()) size->SetValueType(DbVariantC::VT_Long);
    guard.Commit();
  }
  Fill(*job,
       "code Lawn kind=4\ncode Pipe\n  attribute Size choices=\"2\\\",  3\\\"\"\n  attribute Age\n"
       "  attribute Bore default=100 choices=\"100,unknown\"\n  attribute Wall default=5 choices=\"5,7.5\"\n");
  const char* list =
      "code Lawn kind=4\ncode Pipe kind=3\n  attribute Size default=none choices=\"2\\\",3\\\"\"\n"
      "  attribute Age default=none\n  attribute Bore default=\"100\" choices=\"100,unknown\"\n"
      "  attribute Wall default=\"5\" choices=\"5,7.5\"\n  attribute Note default=none\n";
  EXPECT_EQ(Dump(*job), list);
  for (const auto& one : DbCodeAttributeDescriptorExtentC(*job).Select())
    if (one->GetCodeDescriptor().IsValid() && one->GetName() != L"Note")
      EXPECT_EQ(one->GetValueType(), DbVariantC::VT_WString) << one->GetName().ToUtf8();
  for (const auto& [text, fault] :
       {std::pair("code Bin text=\"a bin\ncode Lamp\n", "line 1: a quotation mark is missing"),
        {"code Bin\n code Lamp\n", "line 2: no attribute: code"},
        {"code Bin\n  attribute Kind\n    attribute Size\n", "line 3: too far in"},
        {"code Bin\n  attribute choices=\"a,b\"\n", "line 2: a name is missing"},
        {"code Bin\n  attribute Kind choises=\"a,b\"\n", "line 2: unknown word: choises"},
        {"code Bin\n  attribute Kind mandatory=yes\n", "line 2: neither true nor false: yes"},
        {"code Bin kind=5\n", "line 1: unknown kind"}}) {
    std::string told;
    try {
      Fill(*job, text);
    } catch (const DbErrorC& error) {
      told = error.what();
    }
    EXPECT_EQ(told, fault);
  }
  EXPECT_EQ(Dump(*job), list);
}

TEST_F(JobTest, LinesFollowTheirPoints) {
  Fill(*job, SITE);
  const DbFeatureRefC line = job->FindFeature(L"L1", 48), area = job->FindFeature(L"A1", 64);
  EXPECT_FALSE(line->IsClosed());
  EXPECT_TRUE(area->IsClosed());
  DbTransactionC guard;
  guard.Begin();
  const DbTechnicalPointRefC b = job->FindTechnicalPoint(L"B", 2);
  SDI::PositionC moved = b->GetPosition();
  moved.SetCoordinates({215, 101, 3});
  b->SetPosition(moved);
  line->SetBlob("profile", {std::byte(1), std::byte(2)});
  guard.Save();
  const auto geometry = PtrCast<GMP::Polyline2DC>(line->GetGeometry());
  ASSERT_TRUE(geometry);
  EXPECT_EQ(geometry->GetToPoint()->GetX(), 101);
  EXPECT_EQ(geometry->GetToPoint()->GetY(), 215);
  EXPECT_EQ(geometry->GetToPoint()->GetID(), int(b.GetUniqueId()));
  EXPECT_EQ(line->GetBlob("profile").size(), 2u);
  const auto getStoredNorthing = [&] { return PtrCast<GMP::Polyline2DC>(line->GetGeometry())->GetToPoint()->GetY(); };
  moved.GetCRS().SetSystemKind(SDI::CrsC::CS_Vertical);
  b->SetPosition(moved);
  guard.Save();
  EXPECT_EQ(getStoredNorthing(), 210) << "a height alone is no place for a line";
  DbTechnicalPointRefC(b).Delete();  // the line keeps its place
  EXPECT_EQ(getStoredNorthing(), 210);
}

TEST_F(JobTest, SettingsFindTheirLineAgain) {
  DbTransactionC guard;
  guard.Begin();
  const auto add = [&] {
    const auto line = job->Create<DbFeatureC>();
    line->SetName(L"Yard");
    return line;
  };
  DbFeatureRefC fence = add(), plot = add();
  const FeatureNoteS note(FeatureNoteS(plot).ToText());
  const auto find = [&](const FeatureNoteS& wanted) { return wanted.FindIn(*job, DbFeatureC::LINES); };
  EXPECT_EQ(find(note), plot);
  EXPECT_EQ(find(FeatureNoteS(StringC(L"Yard"))), fence) << "settings of before have the name alone";
  plot->SetName(L"Plot");
  EXPECT_EQ(find(note), plot);
  plot.Delete();
  EXPECT_TRUE(find(note).IsNull()) << "the fence is another line";
  fence.Delete();
  const DbFeatureRefC anew = add();
  EXPECT_EQ(find(note), anew);
}

TEST_F(JobTest, APointThatHasGotTheIdOfADeletedOneIsAnother) {
  DbTransactionC guard;
  guard.Begin();
  SDI::PositionC place = SDI::PositionC::InGrid(200, 100, 50);
  place.SetCoordinateClass(SDI::PositionC::CC_Control);
  DbTechnicalPointRefC peg = CreateTechnicalPoint(*job, L"P1", place), other = CreateTechnicalPoint(*job, L"P2", place);
  KeptPointC kept(peg);
  peg->GetAbstractPoint()->SetPointId(L"P3");
  EXPECT_EQ(kept.Find(), peg);
  peg.Delete();
  other->GetAbstractPoint()->SetPointId(L"P3");
  EXPECT_FALSE(kept.Find().IsValid());
  other.Delete();
  peg = CreateTechnicalPoint(*job, L"P3", place);
  EXPECT_EQ(kept.Find(), peg) << "typed anew";
}

TEST_F(JobTest, SettingsFindTheirPointAgain) {
  DbTransactionC guard;
  guard.Begin();
  SDI::PositionC place = SDI::PositionC::InGrid(200, 100, 50);
  const auto add = [&](const wchar_t* id, int kind) {
    place.SetCoordinateClass(kind);
    return CreateTechnicalPoint(*job, id, place);
  };
  using P = SDI::PositionC;
  add(L"W 2", P::CC_Control);
  DbTechnicalPointRefC wall = add(L"W 2", P::CC_Measured);
  const StringC text = KeptPointC(wall).ToText();
  const auto find = [&](const StringC& kept) { return KeptPointC(*job, kept).Get(); };
  EXPECT_EQ(find(text), wall) << "not the known point that it checks";
  EXPECT_EQ(find(L"W 2")->GetCoordinateClass(), P::CC_Control) << "settings of before have the id alone";
  wall->GetAbstractPoint()->SetPointId(L"7");
  DbTechnicalPointRefC other = add(L"W 2", P::CC_Control);
  EXPECT_EQ(find(text), wall);
  add(L"7", P::CC_Adjusted);
  EXPECT_EQ(find(text), wall) << "something else may be computed under its id";
  const DbTechnicalPointRefC typed = add(L"7", P::CC_Control);
  EXPECT_EQ(find(text), typed) << "to correct it";
  for (DbTechnicalPointRefC one : wall->GetAbstractPoint()->GetTechnicalPoints().Select()) one.Delete();
  EXPECT_EQ(find(text), other) << "made anew since";
  const StringC gone = KeptPointC(other).ToText();
  other.Delete();
  EXPECT_FALSE(find(gone).IsValid());
  const Ptr<DbDatabaseC> another = DbDatabaseC::OpenInMemory(L"Other");
  another->GetJob()->SetCreated(60000);
  CreateTechnicalPoint(*another, L"W 2", place);
  EXPECT_FALSE(KeptPointC(*another, text).Get().IsValid());
  another->GetJob()->SetName(job->GetJob()->GetName());
  EXPECT_EQ(KeptPointC(*another, text).Get()->GetPointId(), StringC(L"W 2")) << "the office has sent the job anew";
  guard.Commit();
}

TEST_F(JobTest, ACoordinateSystemMovesToAnotherJob) {
  Fill(*job, SITE);
  const Ptr<DbDatabaseC> other = DbDatabaseC::OpenInMemory(L"Other");
  Fill(*other, "system X type=1\n  ellipsoid GRS80 a=1 f=2\n");
  DbTransformationSetIteratorC it;
  DbTransformationSetExtentC(*job).Select(it);
  ASSERT_TRUE(it.First());
  DbTransactionC guard;
  guard.Begin();
  const DbTransformationSetRefC copy = other->Create<DbTransformationSetC>();
  const DbMatchedPointRefC control = job->Create<DbMatchedPointC>();
  control->SetTransformation(it.GetCurrent()->GetProjectedTransformation());
  control->SetSource(job->FindTechnicalPoint(L"A", 2)->GetPosition());
  CopyCoordSystem(it.GetCurrent(), copy);
  guard.Commit();
  DbTransformationSetC unknown;
  unknown.SetSystemType(99);  // of another version
  EXPECT_EQ(unknown.GetDefinition().kind, CVT::CoordSystemDefC::CST_None);
  EXPECT_EQ(copy->GetEllipsoid()->GetSemiMajorAxis(), 6378137);
  EXPECT_EQ(DbEllipsoidExtentC(*other).Count(), 1u);  // the one of the same name was overwritten
  const auto* utm = dynamic_cast<DbUtmPrjParamC*>(copy->GetProjection()->GetParameter());
  ASSERT_TRUE(utm);
  EXPECT_EQ(utm->GetZoneNumber(), 32);
  const auto* hybrid = dynamic_cast<DbHybrid3dTrfParamC*>(copy->GetProjectedTransformation()->GetParameter());
  ASSERT_TRUE(hybrid);
  EXPECT_EQ(hybrid->GetLocationTransformation()->GetName(), StringC(L"Plan"));
  DbMatchedPointIteratorC points;
  copy->GetProjectedTransformation()->GetControlPoints().Select(points);
  ASSERT_TRUE(points.First());
  EXPECT_EQ(points.GetCurrent()->GetSource().GetOrd1(), 200);
  const DbEllipsoidC outlives(*copy->GetEllipsoid());
  other->Close();
  EXPECT_EQ(outlives.GetName(), StringC(L"GRS80"));
}

TEST_F(JobTest, PicturesOfAPoint) {
  DbTransactionC guard;
  guard.Begin();
  const DbTechnicalPointRefC point = job->StoreMeasuredPoint(Measured(L"1")).point;
  for (const int time : {5, 7, 6}) {
    const DbImgImageRefC image = job->Create<DbImgImageC>();
    image->SetFileName(std::to_wstring(time));
    image->SetTime(time);
    const DbImgImageInstanceRefC link = job->Create<DbImgImageInstanceC>();
    link->SetImage(image);
    link->SetOwner(point);
    link->SetTime(time);
  }
  const DbImgImageSortCriterionC newest(1, 2);
  DbImgImageIteratorC it;
  DbImgImageExtentC(*job).Select(it, nullptr, &newest);
  ASSERT_TRUE(it.First());
  EXPECT_EQ(it.GetCurrent()->GetFileName(), StringC(L"7"));
  const Ptr<SDI::ImgImageC> copy(new SDI::ImgImageC(*it.GetCurrent()));
  it.Delete();
  DbImgInstOwnerFilterC ofPoint(1, point.GetUniqueId());
  const DbImgImageInstanceFilterListC filters{&ofPoint};
  EXPECT_EQ(DbImgImageInstanceExtentC(*job).Count(&filters), 2u);
  DbTechnicalPointRefC(point).Delete();
  EXPECT_TRUE(DbImgImageInstanceExtentC(*job).IsEmpty());
  EXPECT_EQ(DbImgImageExtentC(*job).Count(), 2u);
  guard.Commit();
  EXPECT_EQ(copy->GetTime(), 7);
}

TEST_F(JobTest, AJobAsXml) {
  Fill(*job, SITE);
  Fill(*job, "point GivenUp\n  position class=35 north=1 east=1\n    tps hz=1 v=1.57 slope=9\n");
  const std::filesystem::path file = folder / "job.xml";
  ASSERT_EQ(QVB::WriteJobXml({job.Get(), file, 1, L"Test & Co"}), 8001);
  XML::ReaderC reader(StringC::FromPath(file));  // refuses what is not well formed
  const auto root = reader.ReadRoot();
  ASSERT_TRUE(root) << reader.GetError().ToUtf8();
  EXPECT_EQ(root->GetTag(), "LandXML");

  std::ifstream in(file);
  const std::string text((std::istreambuf_iterator<char>(in)), {});
  const std::string second = "A@" + std::to_string(job->FindTechnicalPoint(L"A", 32).GetUniqueId());
  for (const std::string& expected :
       {std::string("angularUnit=\"grads\""), std::string("<CgPoint name=\"A\""), "<CgPoint name=\"" + second + "\"",
        std::string(">200.010000 100.000000 50.500000</CgPoint>"),
        std::string(">0.000000 0.000000 49.000000</CgPoint>"), std::string("<Grid hghthO=\"49.000000\"/>"),
        std::string("desc=\"a &lt; b &amp; &quot;c&quot;\""),
        std::string("<Attribute name=\"kind\" value=\"oak, a very old one\"/>"),
        std::string("<UTMProjection hemisphere=\"north\" zoneNumber=\"32\"/>"),
        std::string("<Approx1DTransformation parA=\"0.000000000000000\""),
        std::string("<Annotations annotation1=\"note\"/>"), std::string("tpsSetupMethod=\"resection\""),
        std::string("resectionType=\"Robust\""), std::string("useKind=\"3d\" deltaHgt=\"0.002000\""),
        std::string("<AppRecord name=\"Pipeline\" kind=\"2\" appId=\"16021\">"),
        std::string("<Field name=\"_RefLineID\" type=\"9\" value=\"L 1\"/>")})
    EXPECT_NE(text.find(expected), std::string::npos) << expected;
  EXPECT_EQ(text.find("setupID=\"TPSSetupID_0"), std::string::npos) << "there is no such setup";

  EXPECT_EQ(QVB::WriteJobXml({job.Get(), folder / "missing" / "job.xml"}), 8002);
  job->Close();
  EXPECT_EQ(QVB::WriteJobXml({job.Get(), file}), 8003);
  EXPECT_TRUE(std::filesystem::exists(file));
}

TEST_F(JobTest, ASightOfAFreeStationNamesItsKnownPoint) {
  Fill(*job,
       "application Free kind=2 type=10073\n  role Target point=P section=0\n    record SetupTarget\n"
       "      _Source=@K\n"
       "point K\n  position class=15 north=210 east=100\n"
       "point P\n  position class=35 north=210.002 east=100\n    tps hz=1.5 v=1.57 slope=12.25 setup=S\n"
       "setup S method=3 app=Free\n");
  const QVB::LxmlConfigModelC config;
  std::ostringstream out;
  QVB::XmlOutC xml(out);
  const QVB::PointNamesC names(*job);
  QVB::LxmlWriterC writer(xml, config, *job, names);
  DbTransactionC guard;
  guard.Begin();
  const DbTPSMeasurementRefC sight = DbTPSMeasurementExtentC(*job).Select().GetCurrent();
  sight->SetApplication(job->FindApplication(L"Free", 10073));
  guard.Commit();
  writer.WriteTagRawObservation(sight);
  EXPECT_NE(out.str().find("<BacksightPoint name=\"K\""), std::string::npos) << out.str();
}

TEST_F(JobTest, APegThatIsDeletedIsNoLongerInTheXml) {
  Fill(*job,
       "application Stakeout kind=2 type=10005\n  role staked point=P section=0\n    record Peg\n      "
       "_DesignPtID=\"D\"\n"
       "point P\n  position class=35 north=210 east=100\n");
  const std::filesystem::path file = folder / "job.xml";
  for (const bool isThere : {true, false}) {
    ASSERT_EQ(QVB::WriteJobXml({job.Get(), file, 1}), 8001);
    std::ifstream in(file);
    const std::string text((std::istreambuf_iterator<char>(in)), {});
    EXPECT_EQ(text.find("_DesignPtID") != std::string::npos, isThere) << text;
    DbTransactionC guard;
    guard.Begin();
    if (isThere) DbTechnicalPointRefC(job->FindTechnicalPoint(L"P", 255)).Delete();
    guard.Commit();
  }
}

TEST_F(JobTest, LandXmlInTheUsersUnits) {
  Fill(*job, SITE);
  QVB::LxmlConfigModelC config;
  config.SetUnits(1, 1);
  config.extension = false;
  config.codes = true;
  std::ostringstream out;
  QVB::XmlOutC xml(out);
  const QVB::PointNamesC names(*job);
  QVB::LxmlWriterC writer(xml, config, *job, names);
  writer.WriteTagHeader(60310.5);
  writer.WriteTagUnits();
  writer.WriteTagCoordinateSystem();
  writer.WriteTagApplication(L"Export", {8, 4, 17}, 60310.5);
  writer.WriteTagCgPoint(job->FindTechnicalPoint(L"A", 2));
  writer.WriteTagPlanFeature(job->FindFeature(L"A1", 64));

  QVB::AlignmentS road;
  road.name = L"Road";
  road.start = 100;
  road.line = MakePtr<GMP::Polyline3DC>();
  road.line->AddSegment(GMP::LineC(GMP::Point3DC(0, 0), GMP::Point3DC(30.48, 0)));
  road.equations = {{1000000, 1050000}, {3000000, 2980000}};
  EXPECT_TRUE(writer.WriteTagAlignment(road));
  writer.WriteTagFooter();
  EXPECT_EQ(xml.GetDepth(), 0u);
  for (const char* expected :
       {"date=\"2024-01-01\" time=\"12:00:00\"", "version=\"8.4.17\"", "linearUnit=\"foot\"",
        "angularUnit=\"decimal dd.mm.ss\"", "pressureUnit=\"inchHG\"", "<CgPoint name=\"A\" oID=\"A\"",
        ">656.167979 328.083990 164.041995</CgPoint>", "<Property label=\"girth\" value=\"0.750000\"/>",
        "area=\"1076.391042\"", "<Feature name=\"A1\" code=\"areaCode\">",
        "<Property label=\"1/flattening\" value=\"298.2572221", "length=\"100.000000\"", "staInternal=\"344.488189\"",
        "staInternal=\"994.094488\""})
    EXPECT_NE(out.str().find(expected), std::string::npos) << expected << "\n" << out.str();
}

TEST_F(JobTest, TheXmlFileNamesAProjectionAsItsReadersDo) {
  Fill(*job, "system KKJ type=1\n  projection KKJ kind=4 values=7\n");
  std::ostringstream out;
  QVB::XmlOutC xml(out);
  const QVB::PointNamesC names(*job);
  QVB::TesLxmlWriterC(xml, {}, *job, names).WriteTagCoordinateSystem();
  EXPECT_NE(out.str().find("customizedProjectionKind=\"Finish KKJ\""), std::string::npos) << out.str();
}

TEST_F(JobTest, AnAreaOfTheXmlFileEndsWhereItBegan) {
  Fill(*job,
       "point A\n  position north=0 east=0\npoint B\n  position north=0 east=9\npoint C\n  position north=9 east=9\n"
       "area Open points=A,B,C\narea Closed points=A,B,C,A\n");
  for (const wchar_t* name : {L"Open", L"Closed"}) {
    std::ostringstream out;
    QVB::XmlOutC xml(out);
    const QVB::PointNamesC names(*job);
    QVB::LxmlWriterC(xml, {}, *job, names).WriteTagPlanFeature(job->FindFeature(name, 64));
    const std::string text = out.str();
    const size_t last = text.rfind("<Line>");
    ASSERT_NE(last, std::string::npos) << text;
    EXPECT_NE(text.find("<Start pntRef=\"C\">", last), std::string::npos) << text;
    EXPECT_NE(text.find("<End pntRef=\"A\">", last), std::string::npos) << text;
  }
}

TEST_F(JobTest, AStationStandsOnceInTheXmlFile) {
  Fill(*job, SITE);
  DbTransactionC guard;
  guard.Begin();
  const DbTPSMeasurementRefC sight = DbTPSMeasurementExtentC(*job).Select().GetCurrent();
  sight->SetCalibration(job->Create<DbTPSCalibrationC>());
  guard.Commit();
  const auto write = [this] {
    const std::filesystem::path file = folder / "job.xml";
    EXPECT_EQ(QVB::WriteJobXml({job.Get(), file}), 8001);
    std::ifstream in(file);
    return std::string(std::istreambuf_iterator<char>(in), {});
  };
  const std::string text = write();
  const size_t first = text.find("<TPSSetupResult");
  EXPECT_NE(first, std::string::npos);
  EXPECT_EQ(first, text.rfind("<TPSSetupResult"));
  EXPECT_NE(text.find(R"(stationName="ST1" instrumentHeight="1.500000")"), std::string::npos) << text;
  guard.Begin();
  sight->GetResultTechPoint().Delete();
  guard.Commit();
  EXPECT_NE(text.find("horizAngle"), std::string::npos);
  EXPECT_EQ(write().find("horizAngle"), std::string::npos) << "who deletes a point doesn't want its sight either";
}

TEST_F(JobTest, GnssPointsAsXml) {
  Fill(*job,
       "system UTM32 type=1\n  ellipsoid GRS80 a=6378137 f=0.0033528106811823\n  projection UTM kind=2 values=0,32\n");
  DbTransactionC guard;
  guard.Begin();
  const DbReferenceStationRefC station = job->Create<DbReferenceStationC>();
  const auto store = [&](const wchar_t* id, double latitude, double height) {
    constexpr double degree = std::numbers::pi / 180;
    MeasuredPointS m = Measured(id);
    m.tps.reset();
    m.position.GetCRS() = SDI::CrsC(2, 0, 1);
    m.position.SetCoordinates({latitude * degree, 9 * degree, height});
    m.gps.emplace().SetSatInfo(SDI::GPSMeasDataC::GPS, 9, 8);
    m.gps->SetReference(0, 1, station.GetUniqueId());
    return job->StoreMeasuredPoint(m).point;
  };
  station->SetStationPoint(store(L"Base", 0, 0));
  const DbTechnicalPointRefC rover = store(L"Rover", 0, 100);
  guard.Commit();

  QVB::LxmlConfigModelC config;
  std::ostringstream out;
  QVB::XmlOutC xml(out);
  const QVB::PointNamesC names(*job);
  QVB::LxmlWriterC land(xml, config, *job, names);
  QVB::TesLxmlWriterC tes(xml, config, *job, names);
  xml.Open("All");
  EXPECT_TRUE(land.WriteTagGPSSetup(station));
  EXPECT_TRUE(land.WriteTagRoverGPSSetup(rover));
  EXPECT_TRUE(land.WriteTagGPSVector(rover));
  EXPECT_TRUE(tes.WriteTagRoverGPSSetup(rover));
  EXPECT_TRUE(tes.WriteTagCgPoint(rover));
  EXPECT_FALSE(land.WriteTagGPSVector({}));
  xml.CloseTo(0);
  for (const char* expected :
       {"wgsLatitude=\"0.000000000000\" wgsLongitude=\"9.000000000000\" wgsHeight=\"100.000000\"",
        "dX=\"98.768834\" dY=\"15.643447\" dZ=\"0.000000\"", "GPSSatTracked=\"9\" GPSSatUsed=\"8\"",
        "<Grid e=\"500000.000000\" n=\"0.000000\""})
    EXPECT_NE(out.str().find(expected), std::string::npos) << expected << "\n" << out.str();
}
}
