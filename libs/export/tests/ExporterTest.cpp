#include "Site.h"
#include "export/app/EXP_BaseController.h"
#include "gui/SimpleCtrls.h"
#include "job/Media.h"

// An exporter with a page of settings, which chooses the format.
namespace {
using namespace EXP;
constexpr int APP_ID = 16999, ITEM_Html = 1;

class ReportConfigC : public BaseConfigModelC {
 public:
  ReportConfigC() : BaseConfigModelC(APP_ID, 1, 1) {
    AddItem(ITEM_Html, VT_Boolean);
    Keep(
        [this](CPI::ArchiveC* archive) {
          bool html = false;
          SetItemVal(ITEM_Html, archive && archive->Read(html) && html);
        },
        [this](CPI::ArchiveC& archive) {
          bool html = false;
          GetItemVal(ITEM_Html, html);
          archive.Write(html);
        });
  }
};

class ReportModelC : public BaseModelC {
 public:
  ReportModelC() {
    SetConfigModel(new ReportConfigC);
    m_ExportConfig.SetCopyImages(true);
    m_ExportConfig.SetCopyScans(true);
  }
  StringC GetFileExtension() const override {
    bool html = false;
    return GetConfigModel()->GetItemVal(ITEM_Html, html) && html ? L"html" : L"txt";
  }
  unsigned GetApplicationId() const override { return APP_ID; }
};

class FormatPageC : public GUI::StandardDialogC {
 public:
  void OnInitDialog() override {
    auto box = std::make_unique<GUI::CheckBoxCtrlC>();
    box->SetId(ITEM_Html);
    AddCtrl(std::move(box));
  }
};

class ReportConfigControllerC : public BaseConfigControllerC {
 public:
  explicit ReportConfigControllerC(BaseConfigModelC* config) : BaseConfigControllerC(config) {
    AddConfigPage(1, std::make_unique<FormatPageC>(), L"Format");
  }
};

class ReportConverterC : public BaseConverterC {
 public:
  using BaseConverterC::BaseConverterC;

 protected:
  ResultT WriteHeader() override {
    m_file = std::ofstream(NewFile());
    return RC_Ok;
  }
  bool WritePoint(const GMP::Point3DC&, const ODM::DbTechnicalPointRefC& point) override {
    m_file << point->GetPointId().ToUtf8() << '\n';
    return m_roExportConfig.GetDataInfo().AddPoint(), true;
  }
  bool WriteLine(const ODM::DbFeatureRefC&) override { return false; }
  bool WriteArea(const ODM::DbFeatureRefC&) override { return false; }
  bool WriteFooter() override { return m_file.close(), !m_file.fail(); }

 private:
  std::ofstream m_file;
};

class ReportDialogC : public BaseDialogC {
 public:
  void OnInitDialog() override { AddUsualLines(8673); }
};

class ReportControllerC : public BaseControllerC {
 public:
  static inline bool isJobDamaged = false;
  bool SetupExportConfig() override {
    if (isJobDamaged) throw ODM::DbErrorC(ODM::DbErrorC::EC_Corrupt, "damaged");
    return BaseControllerC::SetupExportConfig();
  }
  std::unique_ptr<BaseDialogC> CreateMainDialog() override { return std::make_unique<ReportDialogC>(); }
  std::unique_ptr<BaseConfigControllerC> CreateConfigController() override {
    return std::make_unique<ReportConfigControllerC>(GetBaseModel()->GetConfigModel());
  }
  std::unique_ptr<BaseConverterC> CreateConverter() override {
    return std::make_unique<ReportConverterC>(GetExportConfig());
  }
};

using ReportApplicationC = ApplicationT<ReportModelC, ReportControllerC>;

TEST(Exporter, TypedNameSurvivesTheSettings) {
  SiteC site;
  site.AddPoints(2);
  site.s.Start(std::make_unique<ReportApplicationC>(), APP_ID);
  site.s.Do("see 3 \"site.txt\"");
  site.s.Do("type 3 \"a.b\"");
  site.s.Do("see 3 \"a.b.txt\"");
  site.s.ShF(1);
  site.s.Do("tick 1");
  site.s.F(1);
  site.s.Do("see 3 \"a.b.html\"");
  site.s.F(1);
  site.s.ExpectMessage(8001);
  EXPECT_NE(site.s.Dump().find("Points: 2"), std::string::npos) << site.s.Dump();
  site.s.Answer(8001, 8);
  EXPECT_EQ(site.GetFiles(), (std::map<std::string, std::string>{{"a.b.html", "1\n2\n"}}));

  site.s.Start(std::make_unique<ReportApplicationC>(), APP_ID);
  site.s.Do("see 3 \"site.html\"");
  site.s.F(1);
  site.s.Answer(8001, 4);  // lists the exports
  site.s.Do("expect title \"Export\"");
  site.s.Back();
  site.s.Finish();
}

TEST(Exporter, PointsNearOneAreThoseWhenItHasAnotherId) {
  SiteC site;
  site.AddPoints(2);
  site.s.Start(std::make_unique<ReportApplicationC>(), APP_ID);
  site.s.ShF(4);
  for (const char* line :
       {"choose \"Show\" \"Points near a point\"", "type \"About point\" \"1\"", "type \"Radius\" \"1\"", "f1", "f1",
        "answer 8001 8", "command 600", "row \"1\"", "f3", "type \"Point id\" \"Pole\"", "f1", "back"})
    site.s.Do(line);
  site.s.Start(std::make_unique<ReportApplicationC>(), APP_ID);
  site.s.F(1);
  site.s.Answer(8004, 4);
  site.s.Answer(8001, 8);
  EXPECT_EQ(site.GetFiles().at("site.txt"), "Pole\n");
  site.s.Finish();
}

TEST(Exporter, TellsAboutADamagedJob) {
  SiteC site;
  site.s.Start(std::make_unique<ReportApplicationC>(), APP_ID);
  ReportControllerC::isJobDamaged = true;
  site.s.F(1);
  ReportControllerC::isJobDamaged = false;
  site.s.Answer(8006, 2);
  site.s.F(1);
  site.s.Answer(8001, 8);
  site.s.Finish();
}

TEST(Exporter, SendsWhatItHasWritten) {
  SiteC site;
  site.AddPoints(1);
  {
    ODM::DbTransactionC transaction(site.job);
    transaction.Begin();
    site.job->Create<ODM::DbImgImageC>()->SetFileName(L"wall");
    transaction.Commit();
  }
  Write((site.job->GetPath() + site.job->GetJob()->GetSubFolder()).ToPath() / "Images" / "wall.jpg", "picture");
  Write(site.folder / "site_txt" / "former.jpg", "of a point that is deleted by now");
  for (const char* line : {"main", "menu 2", "menu 6", "type \"Sender of mails\" \"anna@example.org\"", "f1"})
    site.s.Do(line);
  site.s.Start(std::make_unique<ReportApplicationC>(), APP_ID);
  site.s.Do("type \"E-mail to\" \"office@example.org\"");
  site.s.F(1);
  ASSERT_TRUE(site.s.WaitFor([&] { return site.s.Dump().find("message 8001") != std::string::npos; }, 10));
  site.s.Answer(8001, 8);
  std::string mail;
  for (const auto& file : std::filesystem::directory_iterator(site.s.Host().Root() / "Local" / "Outbox")) {
    std::ifstream in(file.path());
    mail.append(std::istreambuf_iterator<char>(in), {});
  }
  for (const char* sent : {"site.txt", "wall.jpg"}) EXPECT_NE(mail.find(sent), std::string::npos) << mail;
  EXPECT_EQ(mail.find("former.jpg"), std::string::npos) << mail;
}

TEST(Exporter, CopiesPicturesAndScansBesideTheFile) {
  SiteC site;
  const auto jobFolder = (site.job->GetPath() + site.job->GetJob()->GetSubFolder()).ToPath();
  ODM::DbTransactionC transaction(site.job);
  transaction.Begin();
  const auto image = site.job->Create<ODM::DbImgImageC>();
  image->SetFileName(L"wall");
  const auto group = site.job->Create<ODM::DbImgImageGroupC>();
  group->SetName(L"../north");
  group->SetImages({image});
  site.job->Create<ODM::DbScanC>()->SetScanDataFileName(L"hall.sdb");
  transaction.Commit();
  Write(jobFolder / "Images" / "wall.jpg", "picture");
  Write(jobFolder / "Scans" / "hall.sdb", "scan");

  BaseConfigC config;
  config.SetJobDataBase(site.job);
  config.SetOutputPath(StringC::FromPath(site.folder));
  config.SetOutputFileName(L"a.txt");
  ReportConverterC converter(config);
  site.s.Host().SetFreeSpace(1, 512006);
  EXPECT_EQ(converter.Convert(), RC_NoSpace);  // for the pictures: the file stays
  EXPECT_EQ(site.GetFiles().size(), 1u);
  site.s.Host().SetFreeSpace(1, 600000);
  EXPECT_EQ(converter.Convert(), RC_Ok);
  EXPECT_EQ(config.GetDataInfo().GetImageCount(), 2u);
  EXPECT_EQ(site.GetFiles(), (std::map<std::string, std::string>{{"a.txt", ""},
                                                                 {"a_txt", ""},
                                                                 {"a_txt/.._north", ""},
                                                                 {"a_txt/.._north/wall.jpg", "picture"},
                                                                 {"a_txt/hall.sdb", "scan"},
                                                                 {"a_txt/wall.jpg", "picture"}}));
}
}
