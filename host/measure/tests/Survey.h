#pragma once
#include <gtest/gtest.h>

#include "app/AblTest.h"
#include "app/Registry.h"
#include "gui/Script.h"
#include "gui/StandardDialog.h"
#include "job/Filters.h"
#include "job/JobText.h"
#include "job/Measurement.h"
#include "measure/Sim.h"
#include "measure/TblMeasurement.h"

namespace TBL {
// The smallest survey: a point-id line and the keys of the measuring base.
class SurveyC : public GUI::ControllerC, public MeasurementC {
 public:
  SurveyC() {
    SetSurveyModel(new SurveyModelC);
    AddGuardController(7, CreateMeasStartController());
  }
  void OnInitController() override {
    GUI::ControllerC::OnInitController();
    auto dialog = std::make_unique<GUI::StandardDialogC>();
    for (int kind : {230, 421, 488, 489, 490, 491, 487}) {
      auto line = ABL::ControlFactoryContainerC::Instance()->Create(kind, GetSurveyModel());
      if (!line) continue;
      line->SetId(kind);
      dialog->AddCtrl(std::move(line));
    }
    AddDialog(1, std::move(dialog));
  }
  void OnControllerActivated() override {
    ActivateMeasurement();
    GUI::ControllerC::OnControllerActivated();
  }
  void OnControllerClosed(int result) override {
    DeactivateMeasurement(result);
    GUI::ControllerC::OnControllerClosed(result);
  }
  bool ConfirmClose(bool esc) override {
    if (!esc || !IsMeasuring()) return true;
    StopMeas();
    EXPECT_FALSE(IsMeasuring());
    return false;
  }
  void OnTargetPointMeasFinished(int result) override {
    finished.push_back(result);
    EXPECT_TRUE(GetMeasState() != SS_Ready || !IsMeasuring()) << "the engine is idle before it reports";
    MeasurementC::OnTargetPointMeasFinished(result);
    if (onFinished) onFinished(result);
  }
  std::vector<int> finished;
  std::function<void(int)> onFinished;
};

class SurveyTest : public testing::Test, protected SIM::SiteC {
 protected:
  SurveyTest() : SiteC("survey", {"prism P1 1030 2040 52", "prism P2 1000 2050 51", "aim P1"}) {}
  void Start() {
    auto app = std::make_unique<GUI::SingleControllerAppC>();
    auto controller = std::make_unique<SurveyC>();
    survey = controller.get();
    ASSERT_TRUE(app->SetController(std::move(controller)));
    s.Start(std::move(app), 20000);
  }
  void Fill(const std::string& records) {
    s.Invoke([&] {
      std::istringstream text(records);
      ODM::FillJob(*job, text);
    });
  }
  // All measured positions of an id, oldest first.
  std::vector<ODM::DbTechnicalPointRefC> Stored(const wchar_t* id, int cls = SDI::PositionC::CC_Measured) {
    std::vector<ODM::DbTechnicalPointRefC> found;
    const auto point = job->FindPoint(id);
    if (point.IsNull()) return found;
    for (const auto& record : point->GetTechnicalPoints().Select())
      if (record->GetCoordinateClass() == cls) found.push_back(record);
    return found;
  }
  void StoreBothFaces(SurveyC::TurnT turn, SurveyC::FirstFaceT first) {
    s.Invoke([&] { EXPECT_TRUE(survey->StartTwoFaceMeas(turn, first, SurveyC::MEAN_Store)); });
  }
  static MeasMethodC List(std::initializer_list<int> items) {
    MeasMethodC method;
    for (int item : items) method.Add(item);
    return method;
  }

  SurveyC* survey = nullptr;
};
}
