#include <fstream>

#include "Station.h"
#include "app/Dependents.h"
#include "app/Helpers.h"
#include "base/Log.h"
#include "job/Filters.h"
#include "measure/Setup.h"

namespace WZD {
namespace {
bool HasLogged(const std::string& text) {
  return std::ranges::any_of(LOG::Tail("BRANN_Lib"),
                             [&](const std::string& line) { return line.find(text) != std::string::npos; });
}
}

TEST_F(StationTest, AcceptedStationMeasuresTheSite) {
  MeasureTargets();
  Compute();
  double east = 0, sigma = 0;
  EXPECT_TRUE(model.GetItemVal(ResectionResultsModel::MI_Easting, east));
  EXPECT_TRUE(model.GetItemVal(ResectionResultsModel::MI_NewOrientationSigma, sigma));
  EXPECT_NEAR(east, truth.east, 1e-3);
  EXPECT_GT(sigma, 0);
  ASSERT_EQ(Accept(), ResectionResultsModel::AC_Done);

  EXPECT_EQ(InForce().GetStationId(), L"FS1");
  EXPECT_EQ(InForce().GetSetupMethod(), SDI::TPSSetupDataC::SM_Resection);
  sim("prism NEW 1012 1950 48.5");
  ExpectAt(Measure("NEW"), {1012, 1950, 48.5}, 1e-3);

  const auto run = job->FindApplication(L"StationWizard", 10073);
  ASSERT_TRUE(run.IsValid());
  EXPECT_EQ(run->GetPointResults().Count(), 3u);
  EXPECT_EQ(TBL::STP::CurrentRecordsC::GetSetup(), run->GetInstrumentSetup());
  EXPECT_EQ(run->GetInstrumentSetup()->GetStationPoint()->GetPointId(), L"FS1");
  TBL::STP::SetupResultsC record;
  ASSERT_TRUE(record.AttachResults(run, false));
  EXPECT_EQ(record.GetText("_CtrlJobName"), L"control");
  EXPECT_NEAR(record.GetNumber("_OrientationCorr"), resection.GetOrientationCorrection(), 1e-9);
  for (const PrismS& prism : prisms) {
    ExpectAt(job->FindTechnicalPoint(StringC(prism.name), SDI::PositionC::CCF_Control)->GetPosition(), prism.place);
    const auto& seen = job->FindTechnicalPoint(StringC(prism.name), SDI::PositionC::CCF_Measured)->GetPosition();
    ExpectAt(seen, prism.place, 1e-3);
    double north = 0, northNow = 0;
    EXPECT_TRUE(seen.GetQuality().GetSigma(1, north) && Measure(prism.name).GetQuality().GetSigma(1, northNow));
    EXPECT_NEAR(north, northNow, 1e-6) << "as good as a point that this station measures";
  }
}

TEST_F(StationTest, NothingIsHalfStored) {
  MeasureTargets();
  Compute();
  const std::string before = Dump();
  const TPI::InstrumentSetupC inForce = InForce();
  sim("tps off");  // the battery is empty
  EXPECT_EQ(Accept(), ResectionResultsModel::AC_NotInForce);
  EXPECT_EQ(Dump(), before);
  sim("tps on");
  auto result = ResectionResultsModel::AC_NotStored;
  int writes = 0;
  for (; result == ResectionResultsModel::AC_NotStored && writes < 1000; ++writes) {
    SCOPED_TRACE(writes);
    ODM::FailNext(ODM::DbErrorC::EC_Io, writes);
    result = Accept();
    ODM::FailNext(0, 0);
    if (result == ResectionResultsModel::AC_Done) break;
    ASSERT_EQ(Dump(), before);
    ASSERT_EQ(InForce().GetStationPosition(), inForce.GetStationPosition());
    ASSERT_EQ(InForce().GetHzOrientationCorr(), inForce.GetHzOrientationCorr());
  }
  EXPECT_EQ(result, ResectionResultsModel::AC_Done);
  EXPECT_GT(writes, 20);
  EXPECT_EQ(InForce().GetStationId(), L"FS1");
}

TEST_F(StationTest, OnlyOwnCopiesOfControlPointsChange) {
  const PlaceS elsewhere{500, 600, 70};
  AddPoint(*job, L"K1", elsewhere, SDI::PositionC::CC_Measured);
  AddPoint(*job, L"K2", elsewhere, SDI::PositionC::CC_Control);
  AddPoint(*job, L"FS1", elsewhere, SDI::PositionC::CC_Measured);
  MeasureTargets();
  Compute();
  const auto expectUntouched = [&] {
    for (const wchar_t* id : {L"K1", L"K2", L"FS1"})
      ExpectAt(job->FindTechnicalPoint(id, SDI::PositionC::CCF_All)->GetPosition(), elsewhere);
  };
  ASSERT_EQ(Accept(), ResectionResultsModel::AC_Done);
  expectUntouched();
  EXPECT_EQ(InForce().GetStationId(), L"FS1_1");
  for (int i : {0, 1})
    ExpectAt(job->FindTechnicalPoint(StringC(prisms[i].name) + L"_1", SDI::PositionC::CCF_Control)->GetPosition(),
             prisms[i].place);

  // the next station: K3 has new coordinates, the others are found again
  SDI::PositionC moved = control->FindTechnicalPoint(L"K3", SDI::PositionC::CCF_Control)->GetPosition();
  moved.SetCoordinates({moved.GetOrd1() + 0.002, moved.GetOrd2(), moved.GetOrd3()});
  for (size_t i = 0; i < 3; ++i) {
    const auto target = resection.Targets()->Get(i);
    EXPECT_EQ(target->GetTechPointSource()->GetDatabase(), job);
    target->SetTechPointSource(control->FindTechnicalPoint(target->GetName(), SDI::PositionC::CCF_Control));
  }
  resection.Targets()->Get(2)->SetControlPoint(moved);
  Compute();
  ASSERT_EQ(Accept(), ResectionResultsModel::AC_Done);
  expectUntouched();
  EXPECT_EQ(job->FindTechnicalPoint(L"K3", SDI::PositionC::CCF_Control)->GetPosition().GetOrd1(), moved.GetOrd1());
  for (const wchar_t* id : {L"K1_2", L"K2_2", L"K3_1"})
    EXPECT_TRUE(job->FindPoint(id).IsNull()) << StringC(id).ToUtf8();
  EXPECT_TRUE(HasLogged("Target source points created: 0 modified: 1."));

  // another site has numbered its marks in the same way
  ODM::DbDatabaseC* const south = ABL::AblTestC::NewJob("south", ABL::AppSystemInfoC::JM_DataJob);
  for (size_t i = 0; i < 3; ++i) {
    const auto target = resection.Targets()->Get(i);
    const PlaceS& place = prisms[i].place;
    target->SetTechPointSource(
        AddPoint(*south, target->GetName(), {place.east, place.north + 300, place.height}, SDI::PositionC::CC_Control));
    target->SetControlPoint(target->GetTechPointSource()->GetPosition());
  }
  Compute();
  ASSERT_EQ(Accept(), ResectionResultsModel::AC_Done);
  EXPECT_EQ(job->FindTechnicalPoint(L"K3", SDI::PositionC::CCF_Control)->GetPosition().GetOrd1(), moved.GetOrd1());
}

TEST_F(StationTest, WithoutTheComputedHeightTheCurrentOneStays) {
  MeasureTargets();
  Compute();
  model.SetApplyComputedHeight(false);
  ASSERT_EQ(Accept(), ResectionResultsModel::AC_Done);
  EXPECT_EQ(InForce().GetStationPosition().GetNumOfDimensions(), 2) << "there was no station before";

  TPI::InstrumentSetupC before = InForce();  // a station with a height, 20 mm off the control points
  before.GetStationPosition().GetCRS() = SDI::CrsC(3, 1, 2);
  before.GetStationPosition().SetCoordinates({truth.north, truth.east, truth.height + 0.02});
  s.Invoke([&] { before.Activate(); });
  resection.SetSetupOld(before);
  Compute();
  ASSERT_EQ(Accept(), ResectionResultsModel::AC_Done);
  EXPECT_NEAR(InForce().GetStationPosition().GetOrd3(), truth.height + 0.02, 1e-9);

  model.SetApplyComputedHeight(true);
  resection.SetComponents(Resection::C_Position | Resection::C_Orientation);
  Compute();
  ASSERT_EQ(Accept(), ResectionResultsModel::AC_Done);
  EXPECT_EQ(Dump().find("_HeightApplied=1"), std::string::npos) << "none was computed";
}

// The air is 50 ppm off and a projection of 20 ppm is on: the new factor stands for both.
TEST_F(StationTest, AppliedScaleCorrectsDistances) {
  s.Do("job system \"Site grid\" 1 0 0 0.16 0.82 0 1.00002");
  s.Invoke([] {
    TPI::CorrectionsC corrections;
    ASSERT_TRUE(corrections.Get());
    corrections.UpdateFlags(4, 0);
    ASSERT_TRUE(corrections.Activate());
  });
  sim("setup OLD");
  sim("air 50");
  model.UpdateCurrentScale();
  resection.SetCalculateScale(true);
  MeasureTargets();
  Compute();
  double ppm = 0;
  ASSERT_TRUE(model.GetItemVal(ResectionResultsModel::MI_ComputedScalePpm, ppm));
  EXPECT_NEAR(ppm, 30, 0.1);
  model.SetItemVal(ResectionResultsModel::MI_ApplyComputedScale, true);
  ASSERT_EQ(Accept(), ResectionResultsModel::AC_Done);
  TPI::CorrectionsC corrections;
  ASSERT_TRUE(corrections.Get());
  EXPECT_EQ(corrections.GetPpmProjection(), 0);
  EXPECT_NEAR(corrections.GetPpmIndividual(), 50, 0.1);
  sim("prism FAR 1000 3500 50");
  ExpectAt(Measure("FAR"), {1000, 3500, 50}, 1e-3);
  const auto record = TBL::STP::CurrentRecordsC::GetCorrection();
  EXPECT_NEAR(record->GetData().GetPpmIndividual(), 50, 0.1);
  EXPECT_EQ(ODM::DbTPSCorrectionExtentC(*job).Count(), 2u) << "as measured, as applied";
}

TEST_F(StationTest, DistancesAreReducedWhereTheNewStationStands) {
  const PlaceS valley{1000, 2000, -850};
  AddPoint(*job, L"VALLEY", valley, SDI::PositionC::CC_Control);
  s.Invoke([&] {
    TPI::CorrectionsC corrections;
    ASSERT_TRUE(corrections.Get());
    corrections.UpdateFlags(TPI::CorrectionsC::CF_SeaLevel, 0);
    ASSERT_TRUE(corrections.Activate());
    TPI::InstrumentSetupC former = InForce();
    former.SetStationId(L"VALLEY");
    former.SetStationPosition(SDI::PositionC::InGrid(valley.north, valley.east, valley.height));
    ASSERT_TRUE(former.Activate());
  });
  MeasureTargets();
  for (const bool helmert : {true, false}) {
    model.SetUseHelmert(helmert);
    Compute();
    ExpectAt(*resection.Results()->Station1(), truth, 1e-3);
    EXPECT_TRUE(HasLogged(helmert ? "Helmert height: " : "TransferHeight ONE solution: "));
  }
  for (const bool calculatesScale : {true, false}) {
    resection.SetCalculateScale(calculatesScale);
    Compute();
    EXPECT_NEAR(model.GetNewSight(*resection.Targets()->Get(0)).GetHorizontalDist(), 50, 1e-3);
  }
  ASSERT_EQ(Accept(), ResectionResultsModel::AC_Done);
  for (const PrismS& prism : prisms)
    ExpectAt(job->FindTechnicalPoint(StringC(prism.name), SDI::PositionC::CCF_Measured)->GetPosition(), prism.place,
             1e-3);
}

TEST_F(StationTest, AnInstrumentHeightComesIntoForceWithItsStation) {
  const float before = InForce().GetInstrumentHeight();
  s.Invoke([&] { model.SetInstrumentHeight(1.9); });  // typed before the targets are measured, corrected afterwards
  MeasureTargets();
  Compute();
  double height = 0;
  for (double typed : {1.9, 1.2, 1.75}) {
    s.Invoke([&] { model.SetInstrumentHeight(typed); });
    ASSERT_TRUE(model.GetItemVal(ResectionResultsModel::MI_Height, height));
    EXPECT_NEAR(height, truth.height + 1.6 - typed, 1e-3);
    EXPECT_EQ(InForce().GetInstrumentHeight(), before);
  }
  ASSERT_EQ(Accept(), ResectionResultsModel::AC_Done);
  EXPECT_FLOAT_EQ(InForce().GetInstrumentHeight(), 1.75f);
}

// A target that was left out in height, because it doesn't fit, may get another one.
TEST_F(StationTest, ATargetHoldsTheStationWhereItWasUsed) {
  MeasureTargets();
  resection.Targets()->Get(2)->SetUsage(U_Position);
  Compute();
  ASSERT_EQ(Accept(), ResectionResultsModel::AC_Done);
  const auto target = job->FindTechnicalPoint(L"K3", SDI::PositionC::CCF_Control);
  SDI::PositionC place = target->GetPosition();
  for (const double moved : {0.0, 0.1}) {
    place.SetCoordinates({place.GetOrd1() + moved, place.GetOrd2(), place.GetOrd3() + 0.1});
    s.Invoke([&] {
      ABL::WriteToJob(job, [&] { return ABL::MovePoint(target, place), true; });
      EXPECT_EQ(TBL::STP::SetupHelperC::IsStationOfJob(), moved == 0);
    });
  }
}

TEST_F(StationTest, AHeightAloneIsNoStation) {
  MeasureTargets();
  resection.Targets()->Get(0)->SetUsage(U_Height);
  resection.Targets()->Get(1)->SetUsage(U_Height);
  Compute();
  double height = 0;
  EXPECT_TRUE(model.GetItemVal(ResectionResultsModel::MI_Height, height));
  EXPECT_NEAR(height, truth.height, 1e-3);
  EXPECT_TRUE(model.IsItemEmpty(ResectionResultsModel::MI_Easting));
  EXPECT_TRUE(model.IsItemEmpty(ResectionResultsModel::MI_NewOrientation));
  EXPECT_EQ(Accept(), ResectionResultsModel::AC_NotComputed);
}

TEST_F(StationTest, ImagesGoWithTheStation) {
  MeasureTargets();
  Compute();
  ODM::DbImgImageRefC ofTarget, ofStation, givenUp;
  s.Invoke([&] {
    ODM::DbTransactionC guard(job);
    guard.Begin();
    for (auto* image : {&ofTarget, &ofStation, &givenUp}) *image = job->Create<ODM::DbImgImageC>();
    ofTarget->SetHzDirection(0.5);
    givenUp->SetFileName(L"IMG_1");
    guard.Commit();
    const auto target = resection.Targets()->Get(0);
    target->GetImages().Append(ofTarget);
    model.GetSetupImages().Append(ofStation);

    ODM::DbTransactionC before(control);  // the user has taken this one, then chosen another job
    before.Begin();
    model.GetSetupImages().Append(control->Create<ODM::DbImgImageC>());
    before.Commit();
  });
  ASSERT_EQ(Accept(), ResectionResultsModel::AC_Done);
  const auto target = resection.Targets()->Get(0);
  EXPECT_EQ(target->GetImages().Count(), 0u);
  EXPECT_NEAR(ofTarget->GetHzDirection(), std::fmod(0.5 + InForce().GetHzOrientationCorr(), 2 * ZETA::PI), 1e-9);
  EXPECT_EQ(ofStation->GetInstrumentSetup(), TBL::STP::CurrentRecordsC::GetSetup());
  ODM::DbImgInstOwnerFilterC ofPoint(ODM::DbImgImageInstanceC::IOT_POINT, target->GetTechPointComputed().GetUniqueId());
  const ODM::DbImgImageInstanceFilterListC filter{&ofPoint};
  EXPECT_EQ(ODM::DbImgImageInstanceExtentC(*job).Count(&filter), 1u);

  const auto picture = (job->GetPath() + job->GetJob()->GetSubFolder()).ToPath() / "Images" / "IMG_1.jpg";
  std::filesystem::create_directories(picture.parent_path());
  std::ofstream(picture) << "jpg";
  s.Invoke([&] {
    DbImageCollection images;
    images.Append(givenUp);
    images.Append({});
    ODM::FailNext(ODM::DbErrorC::EC_Io, 0);
    EXPECT_FALSE(images.DeleteAll());
    ODM::FailNext(0, 0);
    EXPECT_TRUE(givenUp.IsInDB() && images.Count() == 0 && std::filesystem::exists(picture));
    images.Append(givenUp);
    EXPECT_TRUE(images.DeleteAll());
  });
  EXPECT_FALSE(givenUp.IsInDB() || std::filesystem::exists(picture));
  EXPECT_TRUE(ofTarget.IsInDB());
}
}
