#include <fstream>

#include "Instrument.h"
#include "Survey.h"
#include "app/HostNumbers.h"
#include "app/SystemState.h"
#include "gui/Inputs.h"
#include "job/Media.h"
#include "measure/Business.h"
#include "measure/SubControllers.h"

namespace TBL {
TEST_F(SurveyTest, StoredPointsGetTheirPicture) {
  struct HandlerC : ABL::LinkImageHandlerI {
    int OnLinkImage(SDI::ImgImageC&) override { return 0; }
    int OnAutoLinkImage(SDI::ImgImageC& image) override {
      image.SetName(L"Survey");
      return 0;
    }
  };
  Start();
  TPI::Sensor()->GetCamera()->SetLinkImageHandler(std::make_unique<HandlerC>());
  survey->AttachCamera(TPI::Sensor()->GetCamera());
  s.F(1);
  ODM::DbImgInstOwnerFilterC ofPoint(1, Stored(L"1").at(0).GetUniqueId());
  ODM::DbImgImageInstanceFilterListC filter{&ofPoint};
  ODM::DbImgImageInstanceIteratorC it;
  ODM::DbImgImageInstanceExtentC(*job).Select(it, &filter);
  ASSERT_TRUE(it.First());
  const auto image = it.GetCurrent()->GetImage();
  EXPECT_EQ(image->GetName(), L"Survey");
  const auto file = job->GetPath().ToPath() / job->GetJob()->GetSubFolder().ToPath() / "Images" /
                    (image->GetFileName().ToUtf8() + ".jpg");
  ASSERT_TRUE(std::filesystem::exists(file)) << file;

  s.Invoke([&] { EXPECT_TRUE(survey->TakePicture(CFA::CT_Overview)); });
  EXPECT_EQ(survey->finished.back(), MR_Ok);
  EXPECT_EQ(ODM::DbImgImageExtentC(*job).Count(), 2u);
  sim("caps -515");
  s.Invoke([&] { EXPECT_FALSE(survey->TakePicture(CFA::CT_Telescope)); });
  TPI::Sensor()->GetCamera()->SetLinkImageHandler(nullptr);
}

TEST_F(SurveyTest, AnotherScreenTakesOverARunningTracking) {
  s.Invoke([] {
    TPI::MeasConfigC config;
    config.Get();
    config.SetEDMMode(TPI::MeasDataC::EM_Tracking);
    config.Activate();
  });
  Start();
  s.F(2);
  MeasurementC above;
  ContinuousMeasurementCrossApps shared(&above);
  above.SetSurveyModel(new SurveyModelC);
  EXPECT_TRUE(shared.HasSharedTracking());
  s.Invoke([&] {
    above.ActivateMeasurement();
    EXPECT_TRUE(shared.Start());
  });
  EXPECT_EQ(above.GetMeasState(), SS_Tracking);
  s.Advance(1);
  EXPECT_TRUE(above.IsDistanceMeasured());
  s.Invoke([&] { above.DeactivateMeasurement(1, true); });
  s.Advance(1);
  EXPECT_EQ(survey->GetMeasState(), SS_Tracking) << "goes on beneath";
  s.F(2);
  EXPECT_FALSE(TPI::Sensor()->IsTrackDistance());
}

TEST_F(SurveyTest, AveragingPageShowsCountMeanAndSpread) {
  auto dialog = std::make_unique<DistAvgDlgC>(nullptr);
  Ptr<SurveyModelC> model(new SurveyModelC);
  dialog = std::make_unique<DistAvgDlgC>(model.p);
  double sum = 0;
  int count = 0;
  for (double distance : {10.001, 10.003, 10.002}) {
    sum += distance;
    TPI::MeasDataC data;
    data.SetDistanceCount(++count);
    data.SetSlopeDist(sum / count);
    data.SetValidFlags(TPI::MeasDataC::V_SlopeDist);
    model->SetMeasData(data);
    model->Notify(ABL::SE_MeasData);
  }
  std::vector<double> shown;
  for (auto* widget = dialog->GetFirstChild(); widget; widget = widget->GetNextSibling())
    for (auto* inner = widget; inner; inner = inner->GetFirstChild())
      if (auto* line = dynamic_cast<GUI::ComboLineCtrlC*>(inner)) {
        shown.push_back(line->GetValueInputCtrl()->GetValue());
        break;
      }
  ASSERT_EQ(shown.size(), 3u);
  EXPECT_EQ(shown[0], 3);
  EXPECT_NEAR(shown[1], 10.002, 1e-9);
  EXPECT_NEAR(shown[2], 0.001, 1e-9);
}

TEST_F(SurveyTest, HelpersByNumberFollowTheirInstrument) {
  std::shared_ptr<ABL::BusinessI> object;
  auto* all = ABL::BusinessContainerC::Instance();
  ASSERT_TRUE(all->GetBusiness(ABL::BUSINESS_TPS_SENSOR, object));
  auto sensor = std::dynamic_pointer_cast<ABL::TpsSensorHelperI>(object);
  EXPECT_TRUE(sensor->HasFeature(1));
  sim("caps -0x8");
  EXPECT_FALSE(sensor->HasFeature(1));
  SDI::PositionC station;
  ASSERT_TRUE(sensor->GetStationPosition(station));
  EXPECT_EQ(station.GetOrd1(), 2000);
  sim("tps off");
  EXPECT_FALSE(all->GetBusiness(ABL::BUSINESS_TPS_SENSOR, object));
  ASSERT_TRUE(all->GetBusiness(ABL::BUSINESS_GNSS_POSITION, object));
  auto gnss = std::dynamic_pointer_cast<ABL::GpsPositionHelperI>(object);
  int positions = 0;
  OBS::ObserverC observer([&](int event, int arg) {
    SDI::PositionC position;
    SDI::GPSMeasDataC data;
    positions += gnss->GetPosition(uint16_t(event), arg, position, data);
  });
  observer.Attach(gnss->GetSubject());
  gnss->Start();
  s.Advance(3);
  gnss->Stop();
  s.Advance(3);
  EXPECT_EQ(positions, 3);

  ABL::RangeletHelperC meter;
  EXPECT_FALSE(meter.Enable(true));
  sim("rangelet 4.321 incl=5");
  EXPECT_TRUE(meter.Enable(true));
  s.Invoke([&] { EXPECT_TRUE(meter.PerformMeasurement()); });
  EXPECT_EQ(meter.GetSlopeDistance(), 4.321);
  EXPECT_NEAR(meter.GetInclination(), 5 * SIM::GON, 1e-12);
}

TEST_F(SurveyTest, TheChangeKeyEndsTheSurveyForTheOtherInstrument) {
  Start();
  survey->OfferMeasSysChange(true);
  s.Invoke([&] { survey->UpdateDisplay(SS_Ready); });
  s.ShF(2);
  EXPECT_TRUE(ABL::SystemStateC::Instance()->Query(1));
  ASSERT_FALSE(s.Closed().empty());
  EXPECT_EQ(s.Closed().back().result, 1);
  s.Finish();
}

TEST_F(SurveyTest, PicturesComeBackFromTheirFiles) {
  const std::vector<uint32_t> drawn{0xFF000000, 0x00FFFFFF, 0x80FF0000, 0xFF00FF00, 0xFFFFFFFF, 0x010000FF};
  const auto folder = s.Host().Root();
  int width = 0, height = 0;
  std::vector<uint32_t> read;
  ASSERT_TRUE(TPI::WritePng(folder / "pen.png", 3, 2, drawn));
  ASSERT_TRUE(TPI::ReadPicture(folder / "pen.png", width, height, read));
  EXPECT_EQ(std::pair(width, height), std::pair(3, 2));
  EXPECT_EQ(read, drawn);
  EXPECT_FALSE(TPI::WritePng(folder / "pen.png", 3, 3, drawn));

  ASSERT_TRUE(TPI::WriteJpeg(folder / "red.jpg", 40, 20, std::vector<uint32_t>(800, 0xC02010)));
  ASSERT_TRUE(TPI::ReadPicture(folder / "red.jpg", width, height, read));
  EXPECT_EQ(std::pair(width, height), std::pair(40, 20));
  EXPECT_NEAR(int(read.at(400) >> 16 & 0xFF), 0xC0, 3);
  EXPECT_EQ(read[400] >> 24, 0xFFu);

  std::ofstream(folder / "note.png") << "no picture";
  EXPECT_FALSE(TPI::ReadPicture(folder / "note.png", width, height, read));
  EXPECT_EQ(read.size(), 800u);
}
}
