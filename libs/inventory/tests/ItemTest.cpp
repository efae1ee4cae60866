#include <gtest/gtest.h>

#include <fstream>

#include "app/AblTest.h"
#include "app/Helpers.h"
#include "gui/Application.h"
#include "gui/Script.h"
#include "inventory/files/ATY_Export.h"
#include "inventory/list/ATY_Items.h"
#include "job/JobText.h"
#include "job/Transaction.h"

namespace ATY {
namespace {
class ItemTest : public testing::Test {
 protected:
  ItemTest() : job(ABL::AblTestC::NewJob("park")) {
    std::istringstream text(R"(code Tree kind=3
  attribute Group choices="Conifer,Broad-leaved"
  attribute Leaf choices="needle,scale"
  attribute Length default=0.5
  attribute Kind choices="Oak,Elm,Pine,Yew"
code Post kind=3
  attribute Note
point A1
  position class=35 north=100 east=200 height=50
    record ""
      _an0="by the pond"
      _an2="@ATY@T1"
  position class=35 north=101 east=201 height=50
  code Tree Group="Conifer" Leaf="needle" Length=2.5 Kind="Pine"
point B2
  position class=35 north=110 east=200 height=50
  position class=15 north=110 east=200 height=50
    record ""
      _an0="leans"
      _an2="by the gate"
  code Post Note="old"
)");
    script.Invoke([&] {
      ODM::FillJob(*job, text);
      model = new InventoryModelC({.appId = 16020});
      model->settings.useItemId = true;
    });
  }
  ~ItemTest() override { model = nullptr; }
  template <class T>
  T* Show(std::unique_ptr<T> controller) {
    T* shown = controller.get();
    auto app = std::make_unique<GUI::SingleControllerAppC>();
    EXPECT_TRUE(app->SetController(std::move(controller)));
    script.Start(std::move(app), 16020);
    return shown;
  }
  ODM::DbTechnicalPointRefC GetPoint(const wchar_t* id, bool newest = false) {
    ODM::DbTechnicalPointIteratorC positions;
    job->FindPoint(id)->GetTechnicalPoints().Select(positions);
    newest ? positions.Last() : positions.First();
    return positions.GetCurrent();
  }
  std::string Dump() {
    std::ostringstream text;
    ODM::DumpJob(*job, text, ODM::DJ_Points);
    return text.str();
  }

  GUI::ScriptC script;
  ODM::DbDatabaseC* job;
  Ptr<InventoryModelC> model;
};
}

// The group decides on the leaf, the leaf on the length and on what kinds are offered.
TEST_F(ItemTest, OnlyWhatTheRulesAllowCanBeStored) {
  CodeRulesS rules;
  rules.codelist.codes = {{L"Tree",
                           {{L"Kind", {}, {{L"Group", L"Conifer", {L"Yew", L"Pine"}}, {L"Leaf", L"scale", {L"Yew"}}}},
                            {L"Leaf", {{L"Group", {L"Conifer"}}}, {}},
                            {L"Length", {{L"Leaf", {L"needle"}}}, {}}}}};
  script.Invoke([&] { model->SetCodeRules(rules); });
  auto* item = Show(std::make_unique<ItemControllerC>(model.Get(), IU_Edit, GetPoint(L"A1")));
  auto* kinds = item->GetItemDialog().GetLines().Find(L"Kind")->GetComboBoxInputCtrl();
  EXPECT_EQ(kinds->GetSelectedId(), kinds->GetItemId(2)) << "the rules offer the yew first";
  for (const char* line : {"see \"Kind\" \"Pine\"", "choose \"Leaf\" \"scale\"", "see \"Kind\" \"-----\"",
                           "see hidden \"Length\"", "choose \"Kind\" \"Yew\"", "choose \"Group\" \"Broad-leaved\"",
                           "see hidden \"Leaf\"", "see \"Kind\" \"Yew\"", "choose \"Kind\" \"Oak\"", "f1"})
    script.Do(line);
  const ItemDataS stored = ReadItem(GetPoint(L"A1"));
  EXPECT_EQ(GetVariantString(stored.Get(L"Kind")), L"Oak");
  EXPECT_TRUE(GetVariantString(stored.Get(L"Leaf")).IsEmpty());
  EXPECT_TRUE(GetVariantString(stored.Get(L"Length")).IsEmpty());
}

// Whatever write fails: the old items or the new one, and the page stays with what was typed.
TEST_F(ItemTest, AnItemIsStoredAsAWhole) {
  const std::string before = Dump();
  Show(std::make_unique<ItemControllerC>(model.Get(), IU_Edit, GetPoint(L"B2")));
  script.Do("type \"Item id\" \"t1\"");  // brings code and values of the tree
  script.Do("type \"Length\" \"3\"");
  int failures = 0;
  for (int writes = 0; Dump() == before; ++writes) {
    ASSERT_LT(writes, 200);
    ODM::FailNext(ODM::DbErrorC::EC_Io, writes);
    script.Do("f1");
    script.Answer(8439, GUI::MessageDialogC::MBR_Yes);
    ODM::FailNext(0, 0);
    if (Dump() != before) break;
    ++failures;
    script.Answer(GUI::MessageDialogC::MBR_Ok);
    script.Do("see \"Length\" \"3\"");
  }
  EXPECT_GT(failures, 5);
  const ItemDataS moved = ReadItem(GetPoint(L"B2")), left = ReadItem(GetPoint(L"A1"));
  EXPECT_EQ(moved.itemId, L"t1");
  EXPECT_EQ(GetVariantString(moved.Get(L"Length")), L"3.0");
  EXPECT_EQ(left.code, L"");
  EXPECT_TRUE(left.itemId.IsEmpty());
}

// An item id only hides the third one.
TEST_F(ItemTest, AnItemHasTheNotesOfItsKnownPointUntilTheUserDeletesThem) {
  for (const auto& lines : {std::vector{"type \"Item id\" \"P1\"", "f3", "see 1 \"leans\"", "f1", "f1"},
                            {"type \"Item id\" \"\"", "f3", "see 1 \"leans\"", "type 1 \"\"", "f1", "f1"}}) {
    Show(std::make_unique<ItemControllerC>(model.Get(), IU_Edit, GetPoint(L"B2")));
    for (const char* line : lines) script.Do(line);
  }
  EXPECT_EQ(ReadAnnotations(GetPoint(L"B2")), (AnnotationsT{L"", L"", L"by the gate", L""}));
}

TEST_F(ItemTest, TypedDashesAreNoValue) {
  Show(std::make_unique<ItemControllerC>(model.Get(), IU_Edit, GetPoint(L"B2")));
  script.Do("type \"Note\" \"-----\"");
  script.Do("f1");
  EXPECT_TRUE(ReadItem(GetPoint(L"B2")).Get(L"Note").IsEmpty());
}

// The office gives such a value with the item: nobody can type it.
TEST_F(ItemTest, AFixedValueWithoutADefaultIsThatOfTheItem) {
  script.Invoke([&] {
    ABL::WriteToJob(job, [&] {
      using DefinitionT = ODM::DbCodeAttributeDescriptorC;
      FindAttribute(FindPointCode(*job, L"Post"), L"Note")
          ->SetStatus(DefinitionT::CAS_Fixed | DefinitionT::CAS_Mandatory);
      FindAttribute(FindPointCode(*job, L"Tree"), L"Group")->SetStatus(DefinitionT::CAS_Fixed);
      return true;
    });
  });
  Show(std::make_unique<ItemControllerC>(model.Get(), IU_Edit, GetPoint(L"B2")));
  for (const char* line : {"see \"Note\" \"old\"", "type \"Item id\" \"P1\"", "f1"}) script.Do(line);
  EXPECT_EQ(GetVariantString(ReadItem(GetPoint(L"B2")).Get(L"Note")), L"old");
  Show(std::make_unique<ItemControllerC>(model.Get(), IU_Edit, GetPoint(L"A1")));
  for (const char* line :
       {"f5", "see \"Group\" \"Conifer\"", "choose \"Code\" \"Post\"", "f4", "see \"Note\" \"\"", "f1"})
    script.Do(line);
  EXPECT_EQ(ReadItem(GetPoint(L"A1")).code, L"Post");
}

// While the page without ids is open, an app in front gives the item another one.
TEST_F(ItemTest, AnItemIdThatIsNotShownStays) {
  model->settings.useItemId = false;
  Show(std::make_unique<ItemControllerC>(model.Get(), IU_Edit, GetPoint(L"A1")));
  script.Do("type \"Length\" \"3\"");
  script.Invoke([&] {
    ABL::WriteToJob(job, [&] {
      return ODM::DbTechnicalPointGenResultAccessorC(GetPoint(L"A1")).SetPointAnnotation(2, L"@ATY@T9") == 0;
    });
  });
  script.Do("f1");
  EXPECT_EQ(GetItemId(GetPoint(L"A1")), L"T9");
}

// Another item's id, typed by mistake, brings its code and values along; without it those of the page are back.
TEST_F(ItemTest, WhatWasTypedBeforeAMistypedIdIsStored) {
  Show(std::make_unique<ItemControllerC>(model.Get(), IU_Edit, GetPoint(L"B2")));
  for (const char* line : {"type \"Note\" \"new\"", "type \"Item id\" \"T1\"", "see \"Code\" \"Tree\"",
                           "type \"Item id\" \"\"", "see \"Note\" \"new\"", "f1"})
    script.Do(line);
  EXPECT_EQ(GetVariantString(ReadItem(GetPoint(L"B2")).Get(L"Note")), L"new");
}

// List, page and filter speak of the newest code. The other one and its values stay as they are.
TEST_F(ItemTest, AFurtherCodeOfThePointStays) {
  std::istringstream text(R"(code Bin kind=3
  attribute Litres default=60
  attribute Lid
code Stone kind=3
  attribute Note
point C3
  position class=35 north=120 east=200 height=50
  code Bin Litres=80 Lid="green"
  code Stone Note="leans"
)");
  script.Invoke([&] { ODM::FillJob(*job, text); });
  const auto getCodes = [&] {
    std::string codes = Dump();
    codes.erase(0, codes.find("point C3"));
    return codes.substr(codes.find("  code "));
  };
  const std::string bin = getCodes().substr(0, getCodes().find("  code Stone"));
  const auto isListed = [&](const wchar_t* code) {
    model->settings.filter = {false, code, {}};
    PointListIteratorC rows(*model);
    return rows.SearchUnique(StringC(std::to_wstring(GetPoint(L"C3").GetUniqueId())));
  };
  Show(std::make_unique<ItemControllerC>(model.Get(), IU_Edit, GetPoint(L"C3")));
  for (const char* line : {"see \"Code\" \"Stone\"", "see \"Note\" \"leans\"", "type \"Note\" \"upright\"", "f1"})
    script.Do(line);
  EXPECT_EQ(getCodes(), bin + "  code Stone Note=\"upright\"\n");
  EXPECT_TRUE(isListed(L"Stone"));
  EXPECT_FALSE(isListed(L"Bin"));
  Show(std::make_unique<ItemControllerC>(model.Get(), IU_Edit, GetPoint(L"C3")));
  script.Do("choose \"Code\" \"Tree\"");
  script.Do("f1");
  EXPECT_EQ(ReadItem(GetPoint(L"C3")).code, L"Tree");
  EXPECT_TRUE(getCodes().starts_with(bin));
}

TEST_F(ItemTest, ValuesThatDoNotFitAreNamedAndTheRestStays) {
  CodeRulesS rules;
  rules.codelist.codes = {{L"Tree", {{L"Kind", {}, {{L"Group", L"Conifer", {L"Yew"}}}}}}};
  script.Invoke([&] { model->SetCodeRules(rules); });
  Show(std::make_unique<ItemControllerC>(model.Get(), IU_Edit, GetPoint(L"A1")));
  script.ExpectMessage(8418);
  EXPECT_GE(script.Messages().back().text.Find(L"Kind"), 0);
  script.Answer(GUI::MessageDialogC::MBR_Yes);
  script.Do("see \"Length\" \"2.5\"");
  script.Do("see \"Kind\" \"-----\"");
  script.Do("f1");
  EXPECT_TRUE(ReadItem(GetPoint(L"A1")).Get(L"Kind").IsEmpty());
}

// Of two measurements of one name the newer one is listed first; the chosen one goes.
TEST_F(ItemTest, DeletesTheChosenMeasurement) {
  const auto older = GetPoint(L"A1"), newer = GetPoint(L"A1", true);
  ItemCatalogueC items(*model);
  auto* list = Show(std::make_unique<ABLEx::DataMngPointTabbedControllerC>(items));
  EXPECT_EQ(list->GetTableDlg()->GetPoint(), newer);
  script.Invoke([&] { list->GetTableDlg()->SelectPoint(older); });
  script.Do("f4");
  script.Answer(GUI::MessageDialogC::MBR_Yes);
  EXPECT_FALSE(older.IsValid());
  EXPECT_TRUE(newer.IsValid());
  script.Do("see row \"A1\" \"Tree\"");
  script.Do("see row \"B2\" \"Post\"");
}

TEST_F(ItemTest, AFurtherItemLiesAtTheMean) {
  std::istringstream text(
      "point C3\n  position class=35 north=10 east=0\n  position class=35 north=10.04 east=0\n"
      "  position class=30 north=10.02 east=0\n");
  for (const bool newest : {false, true}) {  // a measurement, the mean itself
    SDI::PositionC place;
    script.Invoke([&] {
      if (!newest) ODM::FillJob(*job, text);
      place = CreateDerivedPoint(GetPoint(L"C3", newest), newest ? L"C5" : L"C4")->GetPosition();
    });
    EXPECT_NEAR(place.GetOrd1(), 10.02, 1e-9);
    EXPECT_EQ(place.GetCoordinateClass(), SDI::PositionC::CC_Measured);
  }
}

TEST_F(ItemTest, NextItemIds) {
  const auto next = [&](int mode) {
    StringC id;
    script.Invoke([&] {
      model->settings.itemIdMode = mode;
      id = model->GenerateItemId();
    });
    return id;
  };
  EXPECT_EQ(next(SettingsS::Typed), L"");
  EXPECT_EQ(next(SettingsS::CountingUp), L"T2");
  model->UpdateItemIdGenerator(L"X-10");
  EXPECT_EQ(next(SettingsS::CountingDown), L"X-09");
  model->ResetItemIdGenerator();
  EXPECT_EQ(next(SettingsS::CountingDown), L"T0");
}

// The geodetic places were computed by another program with the series of Krueger.
TEST_F(ItemTest, ExportsWhatTheScreenShows) {
  std::istringstream text(R"(code Lamp kind=3
  attribute Power default=1.5
  attribute Note
point U1
  position class=35 north=5500000 east=400000 height=312.5
  code Lamp Power=60.5 Note="left, broken"
code Cover kind=3
application Resection type=10073
setup S9 app=Resection
application Items type=16020
application Sets type=16025
point G1
  position class=35 time=60000 north=5500000 east=400030.02 height=312.5
  position class=35 time=60001 app=Items north=5500000 east=400030.01 height=312.5
  position class=35 time=60002 north=5500000 east=400030 height=312.5
  position class=40 time=60003 app=Items north=5500001 east=400031 height=315
  code Cover
point C1
  position class=35 time=60000 north=5500000 east=400000 height=312.5
  position class=35 subclass=5 time=60001 north=5500000 east=400000 height=312.521
  position class=35 subclass=5 time=60001 north=5500000 east=400000 height=312.517
  position class=35 subclass=5 time=60001 north=5500000 east=400000 height=312.519
  code Cover
point M1
  position class=15 time=60000 north=5500000 east=400010 height=312.5
  position class=35 time=60001 north=5500000 east=400010.003 height=312.5
  position class=35 time=60002 app=Items north=5500000 east=400010.002 height=312.5
  position class=35 time=60003 app=Resection north=5500000 east=400010.004 height=312.5
  position class=35 time=60004 app=Sets north=5500000 east=400010.005 height=312.5
  code Cover
point M2
  position class=15 time=60000 north=5500000 east=400020 height=312.5
  position class=35 subclass=5 time=60001 height=312.511
  code Cover
point M3
  position class=15 time=60000 height=312.5
  position class=35 subclass=5 time=60001 height=312.511
  code Cover
)");
  script.Invoke([&] { ODM::FillJob(*job, text); });
  script.Invoke([&] {  // since then the code has got one more attribute, before the others by name
    ODM::DbTransactionC transaction(job);
    transaction.Begin();
    const auto attribute = job->Create<ODM::DbCodeAttributeDescriptorC>();
    attribute->SetCodeDescriptor(FindPointCode(*job, L"Lamp"));
    attribute->SetName(L"Colour");
    transaction.Commit();
  });
  script.Do("job system \"UTM 33\" 2 0 33");
  model->settings.filter = {false, L"Lamp", {}};
  const auto getFile = [&](const char* name, std::initializer_list<const char*> choices) {
    Show(std::make_unique<ExportControllerC>(model.Get()));
    for (const char* choice : choices) script.Do(choice);
    script.Do("f1");
    script.Answer(8454, GUI::MessageDialogC::MBR_Ok);
    std::ifstream file(script.Host().Root() / "Local/Data/Inventory" / name, std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(file), {});
  };
  EXPECT_EQ(getFile("park.csv", {"choose \"Format\" \"Easting, northing\""}),
            "U1,400000.000,5500000.000,312.500,Lamp,60.5,\"left, broken\",\r\n");
  EXPECT_EQ(getFile("geo.csv", {"type \"File\" \"geo\"", "choose \"Format\" \"Northing, easting\"",
                                "choose \"Coordinates\" \"Latitude, longitude\""}),
            "U1,49.644256862,13.614831370,312.500,Lamp,60.5,\"left, broken\",\r\n");
  Show(std::make_unique<ExportControllerC>(model.Get()));
  script.Do("choose \"Format\" \"Data file\"");
  script.Do("f1");
  script.ExpectMessage(8455);
  EXPECT_GE(script.Messages().back().text.Find(L"U1"), 0) << "it has no item id";
  script.Answer(GUI::MessageDialogC::MBR_Ok);
  model->settings.useItemId = false;
  EXPECT_EQ(getFile("park.aty", {"choose \"Format\" \"Data file\"", "type \"Company\" \"Us\"",
                                 "tick \"With coordinates\"", "choose \"Coordinates\" \"Grid\""}),
            "--ATY,1.0,Us\r\n--Lamp,Power,Note,Colour,Easting,Northing,Height\r\n"
            "U1,60.5,\"left, broken\",,400000.000,5500000.000,312.500\r\n");
  model->settings.useItemId = true;
  script.Invoke([&] {
    std::istringstream other(
        "point 7\n  position class=35 time=60000 north=5500000 east=400000 height=312.5\n"
        "  position class=15 time=60001 north=5500000 east=400001\n");
    ODM::FillJob(*job, other);
    StoreItem(job->FindTechnicalPoint(L"7", SDI::PositionC::CCF_Measured),
              {L"U1", L"Lamp", {}, {{L"Note", StringC(L"-----")}}});
  });
  const std::string typedAnew = getFile("ids.csv", {"type \"File\" \"ids\"", "choose \"Format\" \"Easting, northing\"",
                                                    "tick \"Item id in place of the point id\""});
  EXPECT_NE(typedAnew.find("U1,400001.000,5500000.000,312.500,Lamp,,,\r\n"), std::string::npos) << typedAnew;
  EXPECT_GE(script.Messages().back().text.Find(L"1 points without an item id have"), 0);

  model->settings.useItemId = false;
  model->settings.filter = {false, L"Cover", {}};
  EXPECT_EQ(getFile("covers.csv", {"type \"File\" \"covers\""}),
            "C1,400000.000,5500000.000,312.519,Cover\r\n"
            "G1,400030.000,5500000.000,312.500,Cover\r\n"
            "M1,400010.002,5500000.000,312.500,Cover\r\n"
            "M2,400020.000,5500000.000,312.511,Cover\r\n"
            "M3,,,312.511,Cover\r\n")
      << "both faces and their mean are one height, the sights to a mark one item: the survey's, which has the notes; "
         "what has no mean lies where it was measured last with a fixed solution";
  const std::string geodetic =
      getFile("geo2.csv", {"type \"File\" \"geo2\"", "choose \"Coordinates\" \"Latitude, longitude\""});
  EXPECT_NE(geodetic.find("M2,13.615108318,49.64426017"), std::string::npos) << geodetic;
}
}
