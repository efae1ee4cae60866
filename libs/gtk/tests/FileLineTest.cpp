#include <gtest/gtest.h>

#include <fstream>

#include "base/Cpi.h"
#include "brannlib/files/IO_Files.h"
#include "gtk/GTK_FileComboLine.h"
#include "gui/Application.h"
#include "gui/Script.h"
#include "gui/StandardDialog.h"

using namespace GTK;

namespace {
void Put(const StringC& folder, std::initializer_list<const char*> names) {
  for (const char* name : names) std::ofstream(folder.ToPath() / name) << name;
}
}

TEST(FileLineTest, FilesOfAFixedFolder) {
  GUI::ScriptC script;
  script.Host().InsertDevice(CPI::deviceSDCard);
  const StringC zones = L"DATA/ZONE";
  const StringC own = IO::Path::Combine(IO::Utils::GetFolderPath(CPI::deviceLocalMemory, IO::F_Root), zones),
                card = IO::Path::Combine(IO::Utils::GetFolderPath(CPI::deviceSDCard, IO::F_Root), zones);
  ASSERT_TRUE(IO::Directory::CreateDirectory(own) && IO::Directory::CreateDirectory(card));
  Put(own, {"road.SHP", "road.dbf", "road.znl", "roadway.shp", "roadway.dbf"});
  Put(card, {"field.shp", "field.dbf"});

  auto dialog = std::make_unique<GUI::StandardDialogC>();
  auto* line = dialog->AddCtrl(std::make_unique<GtkFileComboLineC>(zones, L"shp"));
  line->SetId(1);
  line->SetDeleteAllowed(true);
  line->SetCopyExtensions(L"shp dbf");
  line->Select(CPI::deviceLocalMemory, L"road");
  int chosen = 0;
  OBS::ObserverC observer([&](int event, int) { chosen += event == 1002; });
  observer.Attach(line->GetSubject());
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  auto controller = std::make_unique<GUI::ControllerC>();
  controller->AddDialog(1, std::move(dialog), true);
  app->SetController(std::move(controller));
  script.Start(std::move(app));

  script.Do("see 1 \"road\"");
  EXPECT_EQ(line->GetPathToFile(), IO::Path::Combine(own, L"road.SHP")) << "as it is really named";
  script.AnswerAlways(67, GUI::MessageDialogC::MBR_Yes);
  script.Do("open 1");
  script.F(4);
  EXPECT_TRUE(!IO::File::Exists(own + L"/road.SHP") && IO::File::Exists(own + L"/road.dbf"));
  script.Invoke([&] { line->SetDeleteRelated(true); });
  script.Do("row \"roadway\"");
  script.F(4);
  EXPECT_FALSE(IO::File::Exists(own + L"/roadway.shp") || IO::File::Exists(own + L"/roadway.dbf"));
  EXPECT_TRUE(IO::File::Exists(own + L"/road.dbf") && IO::File::Exists(own + L"/road.znl"));

  script.F(6);
  script.Do("row \"field\"");
  script.F(3);  // to the own memory, both files
  EXPECT_TRUE(IO::File::Exists(own + L"/field.shp") && IO::File::Exists(own + L"/field.dbf"));
  EXPECT_EQ(chosen, 0);
  script.F(1);
  EXPECT_EQ(chosen, 1);
  EXPECT_EQ(line->GetFileName(), L"field");
  EXPECT_EQ(line->GetDevice(), CPI::deviceSDCard);
  line->Select(CPI::deviceUSB, L"field");  // the stick is not in, and the own memory has another one
  EXPECT_EQ(line->GetFileName(), L"");
}
