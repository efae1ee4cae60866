#include "Site.h"
#include "app/AblTest.h"
#include "gui/Script.h"
#include "job/Filters.h"
#include "job/JobText.h"
#include "job/Transaction.h"
#include "measure/Setup.h"
#include "measure/Sim.h"
#include "measure/TblMeasurement.h"
#include "resection/WZD_ResectionResultsModel.h"

namespace WZD {
namespace {
// A total station over a place that it doesn't know, among prisms that stand on the points of a control job.
class StationTest : public testing::Test {
 protected:
  struct PrismS {
    const char* name;
    PlaceS place;
  };
  inline static const PrismS prisms[] = {{"K1", {1040, 2030, 52}}, {"K2", {980, 2060, 49}}, {"K3", {950, 1980, 51}}};
  static constexpr PlaceS truth{1000, 2000, 50};

  StationTest() {
    control = ABL::AblTestC::NewJob("control", ABL::AppSystemInfoC::JM_DataJob);
    job = ABL::AblTestC::NewJob("site");
    for (const char* word : {"noise off", "speed 0", "station 1000 2000 50 h=1.600 zero=321"}) sim(word);
    TPI::InstrumentSetupC setup;
    s.Invoke([&] {
      ASSERT_TRUE(setup.Get());
      setup.SetInstrumentHeight(1.6f);
      ASSERT_TRUE(setup.Activate());
    });
    for (const PrismS& prism : prisms) {
      AddPoint(*control, StringC(prism.name), prism.place, SDI::PositionC::CC_Control);
      sim(StrFormatA("prism %s %f %f %f", prism.name, prism.place.east, prism.place.north, prism.place.height));
    }
  }

  ODM::DbTechnicalPointRefC AddPoint(ODM::DbDatabaseC& to, const StringC& id, PlaceS p, int pointClass) {
    ODM::DbTechnicalPointRefC point;
    s.Invoke([&] {
      ODM::DbTransactionC guard(&to);
      guard.Begin();
      SDI::PositionC position;
      position.GetCRS() = SDI::CrsC(3, 1, 2);
      position.SetCoordinates({p.north, p.east, p.height});
      position.SetCoordinateClass(pointClass);
      const auto name = to.Create<ODM::DbAbstractPointC>();
      name->SetPointId(id);
      point = to.Create<ODM::DbTechnicalPointC>();
      point->SetPosition(position);
      point->SetAbstractPoint(name);
      guard.Commit();
    });
    return point;
  }

  // Aims, measures, and tells the position by the station in force.
  SDI::PositionC Measure(const std::string& prism, SDI::TPSMeasDataC* data = nullptr) {
    sim("aim " + prism);
    SDI::PositionC position;
    s.Invoke([&] {
      survey.SetSurveyModel(model.GetSurveyModel());
      survey.ActivateMeasurement();
      TBL::MeasMethodC distance;
      for (int step : {3, 5}) distance.Add(step);
      distance.SetMeasOnly(true);
      distance.SetAutomatic(1);
      EXPECT_TRUE(survey.StartMeas(distance));
    });
    sim.Idle(std::chrono::seconds(30));
    s.Invoke([&] {
      EXPECT_TRUE(model.GetSurveyModel()->HasMeasData());
      if (data) *data = model.GetSurveyModel()->GetMeasData();
      position = model.GetSurveyModel()->GetPosition();
    });
    return position;
  }

  void MeasureTargets() {
    for (const PrismS& prism : prisms) {
      SDI::TPSMeasDataC data;
      const SDI::PositionC measured = Measure(prism.name, &data);
      auto target = ResectionTarget::Create();
      target->SetName(StringC(prism.name));
      target->SetObservation(data, measured);
      const auto known = control->FindTechnicalPoint(StringC(prism.name), SDI::PositionC::CCF_Control);
      target->SetTechPointSource(known);
      target->SetControlPoint(known->GetPosition());
      resection.Targets()->Add(target);
    }
  }
  void Compute() {
    s.Invoke([&] {
      model.SetItemVal(ResectionResultsModel::MI_StationId, StringC(L"FS1"));
      model.CalculateResection();
    });
  }
  ResectionResultsModel::AcceptT Accept() {
    auto result = ResectionResultsModel::AC_NotComputed;
    s.Invoke([&] {
      DbManager records(&model, {L"StationWizard", 15031});
      result = model.Accept(records);
      EXPECT_EQ(result == ResectionResultsModel::AC_NotStored, records.GetError() != nullptr);
    });
    return result;
  }
  std::string Dump() {
    std::ostringstream text;
    s.Invoke([&] { ODM::DumpJob(*job, text); });
    return text.str();
  }
  static TPI::InstrumentSetupC InForce() {
    TPI::InstrumentSetupC setup;
    EXPECT_TRUE(setup.Get());
    return setup;
  }

  GUI::ScriptC s;
  SIM::ScriptSimC sim{s};
  ODM::DbDatabaseC *control = nullptr, *job = nullptr;
  struct ModelC : ResectionResultsModel {
    explicit ModelC(Resection* resection) {
      SetSurveyModel(new TBL::SurveyModelC);
      SetResection(resection);
    }
  };
  Resection resection;
  ModelC model{&resection};
  TBL::MeasurementC survey;
};
}

TEST_F(StationTest, AcceptedStationMeasuresTheSite) {
  StationGuardC guard;
  model.SetStationGuard(&guard);
  MeasureTargets();
  Compute();
  double east = 0, sigma = 0;
  EXPECT_TRUE(model.GetItemVal(ResectionResultsModel::MI_Easting, east));
  EXPECT_TRUE(model.GetItemVal(ResectionResultsModel::MI_NewOrientationSigma, sigma));
  EXPECT_NEAR(east, truth.east, 1e-3);
  EXPECT_GT(sigma, 0);
  ASSERT_EQ(Accept(), ResectionResultsModel::AC_Done);
  guard.Restore();

  EXPECT_EQ(InForce().GetStationId(), L"FS1");
  EXPECT_EQ(InForce().GetSetupMethod(), SDI::TPSSetupDataC::SM_Resection);
  sim("prism NEW 1012 1950 48.5");
  ExpectAt(Measure("NEW"), {1012, 1950, 48.5}, 1e-3);

  const auto run = job->FindApplication(L"StationWizard", 10073);
  ASSERT_TRUE(run.IsValid());
  EXPECT_EQ(run->GetPointResults().Count(), 3u);
  EXPECT_EQ(TBL::STP::CurrentRecordsC::GetSetup(), run->GetInstrumentSetup());
  EXPECT_EQ(run->GetInstrumentSetup()->GetStationPoint()->GetPointId(), L"FS1");
  for (const PrismS& prism : prisms) {
    ExpectAt(job->FindTechnicalPoint(StringC(prism.name), SDI::PositionC::CCF_Control)->GetPosition(), prism.place);
    ExpectAt(job->FindTechnicalPoint(StringC(prism.name), SDI::PositionC::CCF_Measured)->GetPosition(), prism.place,
             1e-3);
  }
}

TEST_F(StationTest, NothingIsHalfStored) {
  MeasureTargets();
  Compute();
  const std::string before = Dump();
  const TPI::InstrumentSetupC inForce = InForce();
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
    EXPECT_TRUE(job->FindTechnicalPoint(id, SDI::PositionC::CCF_Control).IsNull()) << StringC(id).ToUtf8();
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
}

// The air is 50 ppm off and a projection of 20 ppm is on: the new factor stands for both.
TEST_F(StationTest, AppliedScaleCorrectsDistances) {
  s.Invoke([] {
    TPI::CorrectionsC corrections;
    ASSERT_TRUE(corrections.Get());
    corrections.UpdateFlags(4, 0);
    corrections.SetPpmProjection(20);
    ASSERT_TRUE(corrections.Activate());
  });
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

TEST_F(StationTest, LeavingBringsTheOldStationBack) {
  const TPI::InstrumentSetupC before = InForce();
  {
    StationGuardC guard;
    MeasureTargets();
    Compute();
    double height = 0;
    for (double typed : {1.8, 1.2, 1.75, 1.6}) {
      s.Invoke([&] { model.SetInstrumentHeight(typed); });
      EXPECT_FLOAT_EQ(InForce().GetInstrumentHeight(), float(typed));
      ASSERT_TRUE(model.GetItemVal(ResectionResultsModel::MI_Height, height));
      EXPECT_NEAR(height, truth.height + 1.6 - typed, 1e-3);
    }
    s.Invoke([&] { model.SetInstrumentHeight(1.9); });
    s.Invoke([&] { guard.Restore(); });
  }
  EXPECT_EQ(InForce().GetInstrumentHeight(), before.GetInstrumentHeight());
  EXPECT_EQ(InForce().GetStationPosition(), before.GetStationPosition());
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
}
