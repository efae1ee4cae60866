

#include "PRE_Converter.h"
#include "SurveyFile.h"
#include "export/tests/Site.h"
#include "job/Codes.h"
#include "job/CoordSystem.h"
#include "job/JobText.h"
#include "job/Measurement.h"
#include "job/NewPoint.h"

namespace {
constexpr double GON = std::numbers::pi / 200;
constexpr PlaceT BASE{4640000, 290000, 100}, OTHER{4640300, 290100, 110}, STATION{4640110, 290070, 101.5};

// What was measured, with the coordinates that the measurements must give again.
struct ParcelSiteC : SiteC {
  std::map<std::string, PlaceT> places;
  CVT::CoordSystemDefC system;
  ODM::DbReferenceStationRefC base, other;

  ParcelSiteC() {
    system.name = L"UTM 33";
    system.kind = CVT::CoordSystemDefC::CST_Classic;
    system.ellipsoid = {L"GRS80", 6378137, 1 / 298.257222101};
    system.projection = {L"UTM", 2, {0, 33}};
    ODM::DbTransactionC transaction(job);
    transaction.Begin();
    job->Create<ODM::DbTransformationSetC>()->SetDefinition(system);
    base = AddReference(L"BASE", 7, BASE);
    other = AddReference(L"OTHER", 8, OTHER);
    transaction.Commit();
  }

  ODM::MeasuredPointS MakePoint(const wchar_t* id, const PlaceT& place) {
    places[StringC(id).ToAscii()] = place;
    ODM::MeasuredPointS point;
    point.pointId = id;
    point.position = SDI::PositionC::InGrid(place.north, place.east, place.height);
    point.position.SetCoordinateClass(SDI::PositionC::CC_Measured);
    return point;
  }
  void ToGnss(SDI::PositionC& position, double sigma = 0.01) const {
    CVT::ConverterC converter;
    converter.SetDefinition(system);
    converter.ToWgs84Geodetic(position);
    position.SetInstrumentGroup(SDI::PositionC::IG_GPS);
    SDI::QualityC quality;
    quality.SetCovariance({sigma * sigma, 0, 0, sigma * sigma, 0, sigma * sigma}, 7);
    position.SetQuality(quality);
  }
  ODM::DbReferenceStationRefC AddReference(const wchar_t* id, int number, const PlaceT& place) {
    ODM::MeasuredPointS point = MakePoint(id, place);
    ToGnss(point.position);
    point.position.SetCoordinateClass(SDI::PositionC::CC_Reference);
    const auto station = job->Create<ODM::DbReferenceStationC>();
    station->SetReferenceId(number);
    station->SetStationPoint(job->StoreMeasuredPoint(point).point);
    return station;
  }
  ODM::DbTechnicalPointRefC AddGnss(const wchar_t* id, const PlaceT& place, const ODM::DbReferenceStationRefC& from,
                                    const ODM::DbApplicationRefC& setup = {}) {
    ODM::MeasuredPointS point = MakePoint(id, place);
    ToGnss(point.position);
    SDI::GPSMeasDataC& data = point.gps.emplace();
    data.SetDOPs({0, 0, 1.6, 0, 0});
    data.SetStartEpoch(60000 + 8.5 / 24);
    data.SetObservationSpan(5.0 / 1440);
    data.SetReference(0, uint16_t(from->GetReferenceId()), from.GetUniqueId());
    if (!setup.IsNull()) {
      point.position.SetCoordinateSubClass(SDI::PositionC::CSC_CombinedSetup);
      point.application = setup;
      point.role = "Station";
    }
    return job->StoreMeasuredPoint(point).point;
  }

  ODM::DbTPSInstrumentSetupRefC AddSetup(const ODM::DbTechnicalPointRefC& station, float height,
                                         double zero = 20 * GON) {
    const auto setup = job->Create<ODM::DbTPSInstrumentSetupC>();
    SDI::TPSSetupDataC data;
    data.SetSetupMethod(SDI::TPSSetupDataC::SM_Resection);
    data.SetInstrumentHeight(height);
    data.SetHzOrientationCorr(zero);
    setup->SetSetupData(data);
    setup->SetStationPoint(station);
    return setup;
  }
  // The prism may stand beside the point: so far along the sight, to its right and below.
  ODM::DbTPSMeasurementRefC AddTps(const wchar_t* id, const PlaceT& place, const ODM::DbTPSInstrumentSetupRefC& setup,
                                   const PlaceT& offset = {}) {
    constexpr float POLE = 1.3f;
    ODM::MeasuredPointS point = MakePoint(id, place);
    const double north = place.north - STATION.north, east = place.east - STATION.east;
    const double flat = std::sqrt(north * north + east * east - offset.east * offset.east);
    const double sight = std::atan2(east, north) - std::atan2(offset.east, flat), along = flat - offset.north;
    const double up = place.height + double(POLE) - offset.height - STATION.height -
                      (setup.IsNull() ? 0 : double(setup->GetSetupData().GetInstrumentHeight()));
    SDI::TPSMeasDataC& data = point.tps.emplace();
    data.SetHzAngle(sight);
    data.SetVAngle(std::atan2(along, up));
    data.SetSlopeDist(std::hypot(along, up));
    data.SetReflectorHeight(POLE);
    data.SetOffsetLength(offset.north);
    data.SetOffsetRight(offset.east);
    data.SetOffsetUp(offset.height);
    using DataT = SDI::TPSMeasDataC;
    const unsigned measured = DataT::V_HzAngle | DataT::V_VAngle | DataT::V_SlopeDist;
    data.SetValidFlags(offset.north != 0 ? measured | DataT::V_Offsets : measured);
    point.setup = setup;
    return job->StoreMeasuredPoint(point).measurement;
  }

  // Found from A and B by one of the methods; the fields beside those points come as they are stored.
  void AddHidden(const char* id, int type, const PlaceT& place, const std::string& fields) {
    places[id] = place;
    std::ostringstream text;
    text.precision(12);
    text << "application H" << id << " kind=3 type=" << type << "\n  results\n    _Aux_Point=@A\n    _Aux_Point1=@A\n"
         << "    _Aux_Point2=@B\n"
         << fields << "  role HiddenPoint point=" << id << "\npoint " << id
         << "\n  position class=35 subclass=6 north=" << place.north << " east=" << place.east
         << " height=" << place.height << '\n';
    std::istringstream in(text.str());
    ODM::FillJob(*job, in);
  }

  void Export() {
    s.Start(14053);
    s.F(1);
  }
  SurveyFileC Read() const { return {folder / "site.dat", system}; }
};

void ExpectPlaces(const SurveyFileC& file, const std::map<std::string, PlaceT>& places) {
  constexpr double LIMIT = 0.012;  // the reference station stands there in whole centimetres
  for (const auto& [name, place] : file.points) {
    ASSERT_TRUE(places.contains(name)) << name;
    EXPECT_NEAR(place.north, places.at(name).north, LIMIT) << name;
    EXPECT_NEAR(place.east, places.at(name).east, LIMIT) << name;
    EXPECT_NEAR(place.height, places.at(name).height, LIMIT) << name;
  }
}

std::string Distance(const char* field, const PlaceT& a, const PlaceT& b) {
  std::ostringstream text;
  text.precision(12);
  text << "    " << field << '=' << std::hypot(a.north - b.north, a.east - b.east) << '\n';
  return text.str();
}

TEST(ParcelOut, GivesTheCoordinatesBack) {
  ParcelSiteC site;
  ODM::DbTransactionC transaction(site.job);
  transaction.Begin();
  const auto combined = site.job->Add(ODM::DbApplicationC(L"Setup", ODM::DbApplicationC::AK_GPS, 10075));
  const PlaceT a{4640100, 290050, 102}, b{4640100, 290090, 103};
  const auto pointA = site.AddGnss(L"A", a, site.base);
  site.AddGnss(L"B", b, site.base);
  site.AddGnss(L"C1", {4640200, 290000, 104}, site.base, combined);
  site.AddGnss(L"C2", {4640200, 290010, 104}, site.base, combined);
  site.AddGnss(L"D", {4640250, 290010, 105}, site.other);
  ODM::MeasuredPointS adjusted = site.MakePoint(L"E", {4640260, 290010, 105});
  site.ToGnss(adjusted.position);
  adjusted.position.SetCoordinateSubClass(SDI::PositionC::CSC_GPS_Adjusted);
  site.job->StoreMeasuredPoint(adjusted);
  site.AddGnss(L"gone", {4640250, 290020, 105}, site.base)->SetStatus(ODM::DbTechnicalPointC::TS_Deleted);

  const auto station = site.job->StoreMeasuredPoint(site.MakePoint(L"ST", STATION)).point;
  const auto low = site.AddSetup(station, 1.6f), high = site.AddSetup(station, 1.75f);
  site.AddTps(L"T1", {4640140, 290090, 99}, low)->SetTime(1);  // then the clock was set back
  site.AddTps(L"T2", {4640080, 290010, 108}, low, {0.5, 0.3, -0.2});
  const auto known = site.AddTps(L"A_1", a, low);  // as a free station stores its sight to A
  const auto spire = site.AddTps(L"SPIRE", {STATION.north + 10, STATION.east - 10, 120}, low);
  site.AddTps(L"T3", {4640130, 290060, 101}, high);
  site.AddTps(L"T4", {4640130, 290065, 101}, site.AddSetup(station, 1.75f, 70 * GON));
  site.AddTps(L"lost", {4640130, 290060, 101}, {});

  const auto freeStation = site.job->Add(ODM::DbApplicationC(L"FreeStation", ODM::DbApplicationC::AK_TPS, 10073));
  known->SetMeasKind(1);
  known->SetApplication(freeStation);
  const auto target = site.job->Create<ODM::DbPointResultC>();
  target->SetApplication(freeStation);
  target->SetTechnicalPoint(known->GetResultTechPoint());
  target->GetGenericResult("SetupTarget", true)->SetField("_Source", ODM::DbVariantC(pointA));
  SDI::TPSMeasDataC direction = spire->GetMeasData();
  direction.SetValidFlags(SDI::TPSMeasDataC::V_HzAngle | SDI::TPSMeasDataC::V_VAngle);
  spire->SetMeasData(direction);
  spire->GetResultTechPoint()->SetCoordinateClass(SDI::PositionC::CC_Null);
  transaction.Commit();

  const PlaceT left{4640130, 290080, 104.5}, beside{4640090, 290060, 100.25};
  site.AddHidden("H1", 10063, left,
                 Distance("_HorizDist1", left, a) + Distance("_HorizDist2", left, b) +
                     "    _Location=1\n    _HtFrom=2\n    _HtDiff2=1.5\n");
  site.AddHidden("H2", 10064, beside, "    _Chainage=10.0\n    _Offset=10.0\n    _HtFrom=1\n    _HtDiff1=-1.75\n");
  site.AddHidden("H3", 10061, left, "    _Bearing=1.0\n    _HorizDist=5.0\n");
  site.AddHidden("H4", 10065, left, "    _Bearing=1.0\n    _HorizDist=5.0\n");
  site.AddHidden("H5", 10062, left, "    _Bearing1=1.0\n    _Bearing2=2.0\n");

  site.Export();
  site.s.ExpectMessage(8001);
  EXPECT_NE(site.s.Dump().find("Points: 14\\nLeft out: 4"), std::string::npos) << site.s.Dump();
  site.s.Answer(8001, 4);
  const SurveyFileC file = site.Read();
  ExpectPlaces(file, site.places);
  EXPECT_EQ(file.points.size(), 15u);
  // header; BASE with the station of all setups, four points; OTHER likewise, two points; the station at two heights,
  // and with another zero; hidden points; their heights
  EXPECT_EQ(file.GetTypes(),
            "09"
            "162222222"
            "1622222"
            "12222"
            "12"
            "12"
            "4545"
            "45"
            "4545");
  EXPECT_EQ(file.Find("2", "SPIRE")[2], "350.0000");
  EXPECT_EQ(file.Find("2", "SPIRE")[4], "0.000");
  EXPECT_EQ(file.Find("6", "L2"),
            (std::vector<std::string>{"6", "L2", "25022023-08:30", "25022023-08:35", "RTK", "PDOP=2"}));

  site.s.ShF(1);
  site.s.Do("tick 1");  // hidden points as baselines: what was found by two distances
  for (int i = 0; i < 2; ++i) site.s.F(1);
  site.s.Answer(8004, 4);
  site.s.Answer(8001, 8);
  const SurveyFileC baselines = site.Read();
  ExpectPlaces(baselines, site.places);
  EXPECT_EQ(baselines.Find("2", "H1")[4], "PDOP=2");
  EXPECT_EQ(baselines.GetTypes(), "09162222222162222221222212124545");  // below their reference station
  site.s.Finish();
}

TEST(ParcelOut, WritesWhatTheRoverMeasured) {
  SiteC site;
  const std::map<std::string, PlaceT> places{{"REF7", {4642000, 291000, 150}},
                                             {"1", {4640100, 290050, 102}},
                                             {"2", {4640140, 290090, 99}},
                                             {"3", {4640080, 290010, 108}}};
  for (const char* line : {"job system \"UTM 33\" 2 0 33", "sim crs job", "sim system gnss", "sim noise off",
                           "sim base 7 291000 4642000 150", "main", "menu 10000"})
    site.s.Do(line);
  for (const char* rover :
       {"sim rover 290050 4640100 102", "sim rover 290090 4640140 99", "sim rover 290010 4640080 108"})
    for (const char* line : {rover, "advance 1", "f1", "advance 60", "f1", "f1"}) site.s.Do(line);
  for (const char* line : {"back", "back", "start 14053", "f1", "answer 8001 8"}) site.s.Do(line);
  const SurveyFileC file(site.folder / "site.dat", *CVT::GetActiveDefinition());
  EXPECT_EQ(file.GetTypes(), "0916222");
  EXPECT_EQ(file.points.size(), places.size());
  ExpectPlaces(file, places);
  EXPECT_EQ(file.Find("6", "L2"),
            (std::vector<std::string>{"6", "L2", "02012024-08:00", "02012024-08:01", "RTK", "PDOP=2"}));
  site.s.Finish();
}

// The circle has a zero of its own, which a backsight finds.
TEST(ParcelOut, WritesWhatTheInstrumentMeasured) {
  SiteC site;
  const std::map<std::string, PlaceT> places{{"ST", {2000, 1000, 50}}, {"A", {2010, 1050, 51}}, {"1", {1950, 960, 49}}};
  ODM::DbTransactionC transaction(site.job);
  transaction.Begin();
  for (const wchar_t* id : {L"ST", L"A"}) {
    const PlaceT& place = places.at(StringC(id).ToAscii());
    site.AddPoint(id, {place.north, place.east, place.height})->SetCoordinateClass(SDI::PositionC::CC_Control);
  }
  transaction.Commit();
  for (const char* line :
       {"sim noise off", "sim speed 0", "sim station 1000 2000 50 h=1.600 zero=123.4",
        "sim prism A 1050 2010 51 pole=1.5", "sim prism P 960 1950 49 pole=1.5", "main", "command 783",
        "type \"Station id\" \"ST\"", "type \"Instrument height\" \"1.6\"", "type \"Backsight\" \"A\"",
        "type \"Reflector height\" \"1.5\"", "sim aim A", "f1", "answer 0 5", "menu 10000", "sim aim P", "f1", "back",
        // a traverse that ends on 1, with nothing but the sight back
        "sim hide P", "sim station 960 1950 49 h=1.500 zero=55", "sim prism S 1000 2000 50 pole=1.5", "command 783",
        "type \"Station id\" \"1\"", "type \"Instrument height\" \"1.5\"", "type \"Backsight\" \"ST\"",
        "type \"Reflector height\" \"1.5\"", "sim aim S", "f1"})
    site.s.Do(line);
  std::istringstream levelling(
      "application Levels kind=2 type=16007\n"
      "point STN1\n  position class=20 north=0 east=60 height=51.6 app=Levels\n"
      "setup STN1 method=2 height=0 orientation=0\n"
      "point bolt\n  position class=35 height=50\n"
      "    tps hz=0 v=1.5707963268 slope=10 height=1.6 setup=STN1\n");
  ODM::FillJob(*site.job, levelling);
  site.s.Start(14053);
  site.s.F(1);
  EXPECT_NE(site.s.Dump().find("Points: 3\\nLeft out: 2"), std::string::npos) << site.s.Dump();
  site.s.Answer(8001, 8);
  const SurveyFileC file(site.folder / "site.dat", {}, {{"ST", places.at("ST")}});
  EXPECT_EQ(file.GetTypes(), "0912212");
  EXPECT_EQ(file.points.size(), places.size());
  ExpectPlaces(file, places);
  site.s.Back();
  site.s.Finish();
}

// A free station shows all sights that it rests on, but none whose point is gone: nobody could say where it went.
TEST(ParcelOut, WritesTheSightsOfAResection) {
  SiteC site;
  const std::map<std::string, PlaceT> places{
      {"A", {2010, 1050, 51}}, {"B", {2070, 980, 52}}, {"C", {1950, 960, 49}}, {"D", {1950, 1070, 50}}};
  ODM::DbTransactionC transaction(site.job);
  transaction.Begin();
  for (const auto& [id, place] : places)
    site.AddPoint(StringC(id).c_str(), {place.north, place.east, place.height})
        ->SetCoordinateClass(SDI::PositionC::CC_Control);
  transaction.Commit();
  for (const char* line :
       {"sim noise off", "sim speed 0", "sim station 1000 2000 50 h=1.600 zero=123.4",
        "sim prism A 1050 2010 51 pole=1.5", "sim prism B 980 2070 52 pole=1.5", "sim prism C 960 1950 49 pole=1.5",
        "sim prism D 1070 1950 50 pole=1.5", "main", "command 786", "type \"Station id\" \"FS\"",
        "type \"Instrument height\" \"1.6\"", "type \"Reflector height\" \"1.5\""})
    site.s.Do(line);
  for (const auto& [id, place] : places)
    for (const std::string& line : {"type \"Point\" \"" + id + '"', "sim aim " + id, std::string("f1")})
      site.s.Do(line);
  for (const char* line : {"f5", "answer 4", "answer 0 5", "menu 10000", "sim aim D", "f1", "back"}) site.s.Do(line);
  site.s.Invoke([&] {
    ODM::DbTransactionC removal(site.job);
    removal.Begin();
    site.job->FindTechnicalPoint(L"B", SDI::PositionC::CCF_All).Delete();
    removal.Commit();
  });
  site.s.Start(14053);
  site.s.F(1);
  site.s.Answer(8001, 8);
  const SurveyFileC file(site.folder / "site.dat", {}, {{"FS", {2000, 1000, 50}}});
  EXPECT_EQ(file.GetTypes(), "0912222");
  for (const char* id : {"A", "C", "D"}) {
    EXPECT_NEAR(file.points.at(id).north, places.at(id).north, 0.012) << id;
    EXPECT_NEAR(file.points.at(id).east, places.at(id).east, 0.012) << id;
  }
  site.s.Back();
  site.s.Finish();
}

TEST(ParcelOut, StartsBaselinesAtTheChosenStation) {
  ParcelSiteC site;
  ODM::DbTransactionC transaction(site.job);
  transaction.Begin();
  site.AddGnss(L"A", {4640100, 290050, 102}, site.base);
  site.AddGnss(L"B", {4640100, 290090, 103}, site.other)->SetTime(1);
  const auto unticked = site.AddGnss(L"B", {4640100, 290091, 103}, site.other);
  unticked->SetStatus(ODM::DbTechnicalPointC::TS_Deleted);
  unticked->SetTime(2);
  site.AddTps(L"B", {4640100, 290090, 103}, {})->GetResultTechPoint()->SetTime(3);
  ODM::MeasuredPointS average = site.MakePoint(L"B", {4640100, 290090, 103});
  average.position.SetCoordinateClass(SDI::PositionC::CC_Averaged);
  average.time = 3;
  site.job->StoreMeasuredPoint(average);
  site.AddTps(L"T", {4640140, 290090, 99}, site.AddSetup({}, 0));  // nobody knows from where
  transaction.Commit();
  site.s.Start(14053);
  const auto choose = [&](const std::string& point) {
    site.s.ShF(1);
    site.s.Tab(3);
    if (site.s.Dump().find("Choose the reference station = no") != std::string::npos) site.s.Do("tick 1");
    site.s.Do("choose 2 \"" + point + '"');
    site.s.F(1);
    site.s.Do("type 3 \"site\"");  // which is no reason to forget the station
    site.s.F(1);
  };
  for (const char* station : {"BASE", "A", "B"}) {
    choose(station);
    if (station != std::string("BASE")) site.s.Answer(8004, 4);
    site.s.Answer(8001, 4);
    const SurveyFileC file = site.Read();
    ExpectPlaces(file, site.places);
    EXPECT_EQ(file.GetTypes(), station == std::string("BASE") ? "091622" : "09162") << station;
    EXPECT_EQ(file.records[2][1], station);
  }
  // both ends of a baseline are measured
  EXPECT_EQ(site.Read().Find("2", "A")[3].substr(0, 11), "0.000200000");
  choose("T");
  site.s.Answer(8004, 4);
  site.s.ExpectMessage(8006);
  EXPECT_NE(site.s.Dump().find("no GNSS measurement"), std::string::npos);
  site.s.Answer(2);
  EXPECT_EQ(site.Read().records[2][1], "B");
  // another job, opened in front, has other points
  for (const char* line : {"main", "job new other", "back", "shf1", "tab 3", "see 1 \"no\"", "back", "back"})
    site.s.Do(line);
  site.s.Finish();
}

TEST(ParcelOut, KeepsNamesApartWhoseLettersTheFileLacks) {
  GUI::ScriptC script;
  for (const char* line : {"site plot", "sim prism P 1050 2010 51", "sim aim P", "command 10000",
                           "type \"Point id\" \"\u70B92\"", "f1", "type \"Point id\" \"\u67282\"", "f1", "back"})
    script.Do(line);
  script.Start(14053);
  script.F(1);
  EXPECT_NE(script.Dump().find("\u67282 = ?2_1\\n\u70B92 = ?2\\n"), std::string::npos) << script.Dump();
  script.Answer(8001, 8);
  script.Finish();
}

TEST(ParcelOut, TwoPlacesOfOneStationIdAreTwoStations) {
  ParcelSiteC site;
  ODM::DbTransactionC transaction(site.job);
  transaction.Begin();
  site.AddGnss(L"A", {4640100, 290050, 102}, site.base);
  const auto stand = [&](const wchar_t* id, double moved) {
    const PlaceT place{STATION.north, STATION.east + moved, STATION.height};
    return site.AddSetup(ODM::CreateTechnicalPoint(*site.job, L"ST", site.MakePoint(id, place).position), 1.6f);
  };
  site.AddTps(L"T1", {4640140, 290090, 99}, stand(L"ST", 0));
  site.AddTps(L"T2", {4640140, 290090, 99}, stand(L"ST", 0.004));  // the same mark on another day
  site.AddTps(L"T3", {4640140, 290090, 99}, stand(L"ST_1", 0.5));  // somebody has knocked against the tripod
  site.AddTps(L"ST", {STATION.north, STATION.east + 0.5, STATION.height}, stand(L"ST", 0));  // and sights that place
  transaction.Commit();
  site.places["ST"] = STATION;
  site.Export();
  EXPECT_NE(site.s.Dump().find("ST = ST_1"), std::string::npos) << site.s.Dump();
  site.s.Answer(8001, 8);
  const SurveyFileC file = site.Read();
  EXPECT_NEAR(file.points.at("ST").east, STATION.east, 0.012);
  EXPECT_NEAR(file.points.at("ST_1").east, STATION.east + 0.5, 0.012);
  EXPECT_EQ(file.Find("1", "ST_1")[1], "ST_1");
  site.s.Finish();
}

TEST(ParcelOut, WritesWhatTheSettingsSay) {
  ParcelSiteC site;
  const std::string text(1100, 'x');
  ODM::DbTransactionC transaction(site.job);
  transaction.Begin();
  const auto code = site.job->Create<ODM::DbCodeDescriptorC>();
  code->SetName(L"F|1");
  code->SetDescription(StringC(L"Caf\u00E9\nat 5|6 \u4E2D") + StringC(text));
  site.AddGnss(L"A", {4640100, 290050, 102}, site.base);
  const auto coded = site.AddGnss(L"B", {4640100, 290090, 103}, site.base);
  const auto former = site.job->Create<ODM::DbCodeDescriptorC>();
  former->SetName(L"Old");
  for (const auto& one : {former, code}) site.job->Add(ODM::DbCodeInstanceC(one))->SetOwner(coded);
  transaction.Commit();

  site.Export();
  site.s.Answer(8001, 4);
  EXPECT_EQ(site.Read().Find("2", "B")[6], "Caf\xE9 at 5 6 ?" + text);

  const char* const lines[] = {"shf1",
                               "choose 2 \"Code name\"",
                               "tab 1",
                               "type 1 \"4711\"",
                               "type 2 \"F205\"",
                               "type 3 \"12\"",
                               "type 4 \"7,9\"",
                               "type 5 \"Rossi\"",
                               "choose 6 V_PRE_PROF_INGEGNERE",
                               "type 7 \"MI\"",
                               "tab 2",
                               "choose 1 \"MA\"",
                               "type 2 \"by hand\"",
                               "choose 3 \"100\"",
                               "choose 4 \"100\"",
                               "type 5 \"12.7\"",
                               "type 6 \"-0.4\"",
                               "f1",
                               "shf4",
                               "choose 1 \"A range of ids\"",
                               "type 2 \"B\"",
                               "f1"};
  for (const char* line : lines) site.s.Do(line);
  site.s.F(1);
  site.s.Answer(8004, 4);
  EXPECT_NE(site.s.Dump().find("Points: 1\\nLeft out: 1"), std::string::npos) << site.s.Dump();
  site.s.Answer(8001, 8);
  const SurveyFileC file = site.Read();
  using RecordT = std::vector<std::string>;
  EXPECT_EQ(file.records[0], (RecordT{"0", "02012024", "4711", "F205", "12", "7,9", "Rossi", "Ingegnere", "MI"}));
  EXPECT_EQ(file.records[1], (RecordT{"9", "0", "100", "100", "12", "8.00-G,Stda 3.11", "MA", "by hand"}));
  EXPECT_EQ(file.Find("2", "B")[6], "F 1");
  EXPECT_EQ(file.GetTypes(), "09162");  // of the points only B

  site.s.Start(14053);
  site.s.ShF(1);
  site.s.Do("see 2 \"Code name\"");
  site.s.Tab(1);
  site.s.Do("see 5 \"Rossi\"");
  site.s.Tab(2);
  site.s.Do("see 1 \"FR\"");  // of this document only
  for (int i = 0; i < 2; ++i) site.s.Back();
  site.s.Finish();
}

TEST(ParcelOut, ReadsFormerSettings) {
  const GUI::ScriptC s;
  const struct {
    unsigned version, protocol;
    const wchar_t* town;
  } cases[] = {{2, 4711, L"MI"}, {1, 1, L"RM"}};
  for (const auto& c : cases) {
    CPI::ConfigSetArchiveC archive(14053, 1);  // as the app wrote it before there were options for codes
    archive.SetVersionNumber(c.version);
    archive.Write(0x19);                 // what is exported
    archive.Write(0), archive.Write(0);  // the point filter
    for (int i = 0; i < 3; ++i) archive.Write(L"");
    archive.Write(0.0), archive.Write(0.0);
    archive.Write(0), archive.Write(0), archive.Write(0), archive.Write(0.0);
    archive.Write(L""), archive.Write(L"");
    archive.Write(0), archive.Write(1);  // folder, device
    for (const wchar_t* text : {L"Rossi", L"Ingegnere", L"F205", L"12", L"7", L"MI"}) archive.Write(text);
    archive.Write(4711u);
    ASSERT_TRUE(archive.Store());
    Ptr<PRE::ParcelConfigModelC> now = new PRE::ParcelConfigModelC;
    now->Load();
    EXPECT_EQ(now->GetSurveyInfo().ProtocolNumber, c.protocol);
    EXPECT_EQ(now->GetSurveyInfo().Town, StringC(c.town));
    EXPECT_EQ(now->GetAdditionalCodeInfo(), PRE::CI_Description);
  }
}

// Loses the job after the observations.
class JobLosingConverterC : public PRE::ParcelConverterC {
 public:
  using ParcelConverterC::ParcelConverterC;

 protected:
  EXP::ResultT ExportGpsMeasurements() override {
    m_roExportConfig.GetJobDataBase()->Close();
    return ParcelConverterC::ExportGpsMeasurements();
  }
};

TEST(ParcelOut, KeepsTheOldFileWhenItCannotFinish) {
  ParcelSiteC site;
  ODM::DbTransactionC transaction(site.job);
  transaction.Begin();
  const auto setup = site.AddSetup(site.job->StoreMeasuredPoint(site.MakePoint(L"ST", STATION)).point, 1.6f);
  for (int i = 0; i < 1000; ++i)
    site.AddTps(std::to_wstring(i).c_str(), {STATION.north + 10, STATION.east + i, 100}, setup);
  transaction.Commit();
  Write(site.folder / "site.dat", "old");
  const auto before = site.GetFiles();

  site.s.CancelAt(50);
  site.Export();
  site.s.Answer(8004, 4);
  EXPECT_EQ(site.GetFiles(), before);

  {
    const BSS::FullDeviceC full(20000);
    site.s.F(1);
    site.s.Answer(8004, 4);
  }
  site.s.Answer(8003, 2);
  EXPECT_EQ(site.GetFiles(), before);
  site.s.Back();
  site.s.Finish();

  EXP::BaseConfigC run;
  run.SetJobDataBase(site.job);
  run.SetOutputPath(StringC::FromPath(site.folder));
  run.SetOutputFileName(L"site.dat");
  PRE::ParcelConfigModelC config;
  EXPECT_EQ(JobLosingConverterC(run, config).Convert(), EXP::RC_Database);
  EXPECT_EQ(site.GetFiles(), before);
}
}
