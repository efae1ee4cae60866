#pragma once
#include "Site.h"
#include "app/AblTest.h"
#include "gui/Script.h"
#include "job/JobText.h"
#include "job/Transaction.h"
#include "measure/Sim.h"
#include "measure/TblMeasurement.h"
#include "resection/WZD_ResectionResultsModel.h"

namespace WZD {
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
      auto position = SDI::PositionC::InGrid(p.north, p.east, p.height);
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
  const Ptr<ModelC> kept{new ModelC(&resection)};
  ModelC& model = *kept;
  TBL::MeasurementC survey;
};
}
