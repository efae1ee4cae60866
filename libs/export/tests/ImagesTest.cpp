#include "Reader.h"
#include "Site.h"
#include "export/run/EXP_Images.h"
#include "job/Media.h"

namespace {
struct PicturesC : SiteC {
  const std::filesystem::path source = (job->GetPath() + job->GetJob()->GetSubFolder()).ToPath() / "Images";
  ODM::DbTechnicalPointRefC point;

  PicturesC() {
    ODM::DbTransactionC transaction(job);
    transaction.Begin();
    point = AddPoint(L"A/1 <old>", {100, 200, 50});
    AddPicture(L"wall 1#", 10);
    AddPicture(L"..\\..\\secret/newer", 20);
    AddPicture(L"missing", 30);
    AddPicture(L"linked", 40);
    transaction.Commit();
    Write(source / "wall 1#.jpg", "wall");
    Write(source / "newer.jpg", "newer");
    Write(source / "alone.jpg", "on no page");
    const auto secret = source.parent_path().parent_path() / "secret.jpg";
    Write(secret, "nobody's business");
    std::filesystem::create_symlink(secret, source / "linked.jpg");
  }
  void AddPicture(const wchar_t* name, double time) {
    const auto image = job->Create<ODM::DbImgImageC>();
    image->SetFileName(name);
    image->SetTime(60000 + time);
    const auto link = job->Create<ODM::DbImgImageInstanceC>();
    link->SetImage(image);
    link->SetOwner(point);
  }
};

TEST(Images, PagesShowTheNewestFirstAndTheirLinksLead) {
  PicturesC site;
  EXP::OutputSetC output;
  EXP::ImagePagesC pages;
  ASSERT_TRUE(pages.Open(*site.job, output, site.folder, L"Img"));
  const StringC link = pages.WritePointPage(site.point);
  EXPECT_EQ(link, StringC::Formatted(L"Img/P_Ax1 xoldx_%u.html", site.point.GetUniqueId()));
  EXPECT_FALSE(pages.WritePointPage(site.AddPoint(L"A/1 <old>", {100, 200, 50})).IsEmpty()) << "measured again";
  EXPECT_TRUE(pages.WriteFeaturePage({}).IsEmpty());
  ASSERT_TRUE(output.Commit());
  EXPECT_EQ(pages.GetImages().GetTotalSize(), 9u);
  EXPECT_EQ(pages.GetImages().Copy(site.folder / "Img", nullptr), 2);

  const auto page = site.folder / link.ToPath();
  EXPECT_EQ(XPath(page, "string(//h1)"), "A/1 <old>");
  EXPECT_EQ(XPath(page, "string((//a)[1]/@href)"), "newer.jpg");
  EXPECT_EQ(XPath(page, "string((//a)[2]/img/@src)"), "wall%201%23.jpg");
  EXPECT_EQ(XPath(page, "count(//img)"), "2");
  EXPECT_EQ(site.GetFiles().at("Img/wall 1#.jpg"), "wall");
}

TEST(Images, OldCopiesAreReplacedAndCount) {
  PicturesC site;
  EXP::ImageHandleC images;
  ASSERT_TRUE(images.Init(site.job));
  EXPECT_EQ(images.Copy(site.folder / "site_txt", nullptr), 2);
  Write(site.folder / "site_txt" / "newer.jpg", "another picture of that name");
  EXPECT_EQ(images.Copy(site.folder / "site_txt", nullptr), 2);
  EXPECT_EQ(site.GetFiles().at("site_txt/newer.jpg"), "newer");
}
}
