#include "Site.h"
#include "export/run/EXP_OutputSet.h"

namespace {
using FilesT = std::map<std::string, std::string>;

TEST(OutputSet, ReplacesOnlyItsOwnFiles) {
  SiteC site;
  const auto layers = site.folder / "Job1";
  Write(layers / "notes.txt", "mine");
  const auto run = [&](std::initializer_list<const char*> names, const char* content) {
    EXP::OutputSetC output;
    output.OwnFolder(layers);
    for (const char* name : names) Write(output.NewFile(layers / name), content);
    EXPECT_TRUE(output.IsTaken(layers / "notes.txt"));
    EXPECT_FALSE(output.IsTaken(layers / "Tree.shp"));
    EXPECT_TRUE(output.Commit());
  };
  run({"Tree.shp", "Wall.shp"}, "old");
  run({"Wall.shp", "Path.shp"}, "new");
  EXPECT_EQ(site.GetFiles(), (FilesT{{"Job1", ""},
                                     {"Job1/.vireo-export", "Path.shp\nWall.shp\n"},
                                     {"Job1/Path.shp", "new"},
                                     {"Job1/Wall.shp", "new"},
                                     {"Job1/notes.txt", "mine"}}));

  Write(site.folder / "x", "outside");  // a list that somebody changed
  Write(layers / ".vireo-export", "../x\nnotes.txt/\n..\n.vireo-export\n");
  run({"Wall.shp"}, "newer");
  EXPECT_EQ(site.GetFiles().at("x"), "outside");
  EXPECT_EQ(site.GetFiles().at("Job1/notes.txt"), "mine");
}

TEST(OutputSet, TakesAllBackWhenOneCannotBeReplaced) {
  SiteC site;
  Write(site.folder / "a", "old a");
  Write(site.folder / "c" / "inside", "a folder stands where the third file should go");
  const FilesT before = site.GetFiles();
  EXP::OutputSetC output;
  for (const char* name : {"a", "b", "c", "d"}) Write(output.NewFile(site.folder / name), "new");
  EXPECT_FALSE(output.Commit());
  output.Drop();
  EXPECT_EQ(site.GetFiles(), before);
}

TEST(OutputSet, LeavesNothingOfARunThatStopped) {
  SiteC site;
  Write(site.folder / "a", "old");
  const FilesT before = site.GetFiles();
  {
    EXP::OutputSetC output;
    Write(output.NewFile(site.folder / "a"), "new");
    Write(output.NewFile(site.folder / "deep" / "deeper" / "b"), "new");
  }
  EXPECT_EQ(site.GetFiles(), before);

  // the device went off while files were replaced: "a" had its new content, "b" not yet
  Write(site.folder / "a", "half an export");
  Write(site.folder / ".~export.old" / "a", "old");
  Write(site.folder / ".~export" / "b", "new");
  EXP::OutputSetC output;
  output.NewFile(site.folder / "a");
  output.Drop();
  EXPECT_EQ(site.GetFiles(), before);
}
}
