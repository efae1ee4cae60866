#include <gtest/gtest.h>

#include <fstream>

#include "app/AblTest.h"
#include "brannlib/files/IO_Files.h"
#include "gui/Script.h"
#include "inventory/files/ATY_Merge.h"
#include "inventory/rules/ATY_RulesFile.h"
#include "job/JobText.h"

namespace ATY {
namespace {
class FilesTest : public testing::Test {
 protected:
  FilesTest() : job(ABL::AblTestC::NewJob("park")) {
    std::istringstream codes(R"(code Tree kind=3
  attribute note
  attribute Group choices="Conifer,Broad-leaved"
  attribute Kind choices="Oak,Elm,Pine"
  attribute Age default=7
  attribute Girth default=0.5
  attribute Note
code Post kind=3
code post kind=3
code Fence kind=4
)");
    script.Invoke([&] { ODM::FillJob(*job, codes); });
  }
  StringC Put(const char* name, const std::string& bytes) {
    const auto path = script.Host().Root() / name;
    std::ofstream(path, std::ios::binary) << bytes;
    return StringC::FromPath(path);
  }
  // The number of the message that answers, 0 for none.
  int GetRefusal(const std::function<bool()>& check) {
    const size_t before = script.Messages().size();
    bool isGood = false;
    script.Invoke([&] { isGood = check(); });
    if (isGood) return 0;
    const int number = script.Messages().size() > before ? script.Messages().back().number : -1;
    script.Answer(GUI::MessageDialogC::MBR_Ok);
    return number;
  }

  GUI::ScriptC script;
  ODM::DbDatabaseC* job;
};

std::string Rules(const std::string& attributes, const char* version = "1.1") {
  return std::string("<CodeRules version=\"") + version + "\"><AttributeRules><Code>tree" + attributes +
         "</Code></AttributeRules></CodeRules>";
}
std::string Attribute(const std::string& name, const std::string& display) {
  return "<CodeAttribute>" + name + "<Display>" + display + "</Display></CodeAttribute>";
}
std::string Condition(const std::string& parent, const std::string& value) {
  return "<Condition parentName=\"" + parent + "\"><parentConditionList><parentList value=\"" + value +
         "\"/></parentConditionList></Condition>";
}
std::string Filter(const std::string& parent, const std::string& value, const std::string& offered) {
  return "<Filter parentName=\"" + parent + "\" parentValue=\"" + value + "\"><textChoiceList><textList value=\"" +
         offered + "\"/></textChoiceList></Filter>";
}
}

TEST_F(FilesTest, RulesThatDoNotFitAreRefused) {
  const struct {
    std::string file;
    int message;
  } cases[] = {
      {Rules(Attribute("kind", Condition("Group", "Conifer") + Filter("Group", "Conifer", "Pine"))), 0},
      {"<CodeRules version=\"1.1\"><AttributeRules>", 8400},
      {Rules("", "1.10"), 8409},
      {Rules(Attribute("", "")), 8403},
      {Rules(Attribute("Kind", Condition("Group", ""))), 8404},
      {Rules(Attribute("Kind", Condition("", "Conifer"))), 8405},
      {Rules(Attribute("Kind", Filter("Group", "", "Pine"))), 8406},
      {Rules(Attribute("Note", Condition("Group", "Conifer")) + Attribute("note", "") +
             "</Code><Code>Post</Code><Code>post</Code><Code>fence"),
       0},
      {Rules("</Code><Code>TREE"), 8401},
      {Rules("</Code><Code>Lamp"), 8412},
      {Rules(Attribute("Kind", "") + Attribute("KIND", "")), 8411},
      {Rules(Attribute("Colour", "")), 8413},
      {Rules(Attribute("Kind", Condition("Group", "Conifer") + Condition("Age", "7"))), 8414},
      {Rules(Attribute("Note", Filter("Group", "Conifer", "Pine"))), 8415},
      {Rules(Attribute("Kind", Filter("Group", "Conifer", "Larch"))), 8416},
      {Rules(Attribute("Kind", Condition("Colour", "red"))), 8419},
      {Rules(Attribute("Group", Condition("Kind", "Oak")) + Attribute("Kind", Condition("Group", "Conifer"))), 8419},
      {Rules(Attribute("Note", Condition("Age", "7"))), 8420},
      {Rules(Attribute("Kind", Filter("Group", "Palm", "Pine"))), 8421},
      {Rules(Attribute("Kind", Condition("Group", "Palm"))), 8422},
  };
  for (const auto& one : cases) {
    const StringC path = Put("rules.xml", one.file);
    const auto check = [&] {
      CodeRulesS rules;
      return ReadCodeRules(path, rules) && CheckCodeRules(rules, *job, L"rules");
    };
    EXPECT_EQ(GetRefusal(check), one.message) << one.file;
  }
}

// Here H is the height of a tree, and h that of its stem. 1.0 is the class 1.
TEST_F(FilesTest, WhatAFileNamesIsWrittenAsTheJobHasIt) {
  std::istringstream codes(R"(code Wood kind=3
  attribute Felled choices="yes,no"
  attribute H
  attribute h
  attribute Class default=0.5 choices="0.5,1"
code wood kind=3
)");
  script.Invoke([&] { ODM::FillJob(*job, codes); });
  const StringC path =
      Put("rules.xml", "<CodeRules version=\"1.1\"><AttributeRules><Code>Wood" +
                           Attribute("h", Condition("felled", "YES")) +
                           Attribute("class", Filter("felled", "No", "1.0")) + "</Code></AttributeRules></CodeRules>");
  CodeRulesS rules;
  ASSERT_EQ(GetRefusal([&] { return ReadCodeRules(path, rules) && CheckCodeRules(rules, *job, L"rules"); }), 0);
  EXPECT_FALSE(rules.codelist.FindCode(L"wood"));
  const CodeC& wood = *rules.codelist.FindCode(L"Wood");
  EXPECT_FALSE(wood.FindAttribute(L"H"));
  EXPECT_EQ(wood.FindAttribute(L"h")->conditions.at(0).values, std::vector<StringC>{L"yes"});
  EXPECT_EQ(wood.FindAttribute(L"Class")->filters.at(0).values, std::vector<StringC>{L"1"});

  DataFileC file;
  ASSERT_EQ(file.Read(Put("known.aty", "--ATY,1.0\n--Wood,class,FELLED,h\nT1,1.000,no,3\n")), DataFileC::Ok);
  EXPECT_EQ(GetRefusal([&] { return file.Check(*job, rules.codelist, L"known", L"rules"); }), 0);
  EXPECT_EQ(file.blocks.at(0).attributes, (std::vector<StringC>{L"Class", L"Felled", L"h"}));
  EXPECT_EQ(file.Find(L"T1").item->values.at(0), L"1");
}

TEST_F(FilesTest, WrittenRulesReadBack) {
  CodeRulesS rules;
  rules.codelist.codes = {{L"B\u00e4ume & <H\u00f6lzer>",
                           {{L"Art", {{L"Gruppe", {L"\u041b\u0435\u0441", L"b"}}}, {{L"Gruppe", L"b", {L"c"}}}}}}};
  rules.mappings = {{L"Pipeline", {{L"Weld", L"WLD"}, {L"Joint", L""}}}};
  const StringC path = StringC::FromPath(script.Host().Root() / "own.xml");
  CodeRulesS read;
  EXPECT_EQ(GetRefusal([&] { return WriteCodeRules(path, rules, L"Us") && ReadCodeRules(path, read); }), 0);
  ASSERT_EQ(read.codelist.codes.size(), 1u);
  const CodeC& code = read.codelist.codes[0];
  EXPECT_EQ(code.name, rules.codelist.codes[0].name);
  const AttributeC* attribute = code.FindAttribute(L"Art");
  ASSERT_TRUE(attribute && attribute->conditions.size() == 1 && attribute->filters.size() == 1);
  EXPECT_EQ(attribute->conditions[0].values, rules.codelist.codes[0].attributes[0].conditions[0].values);
  EXPECT_EQ(attribute->filters[0].values, std::vector<StringC>{L"c"});
  ASSERT_EQ(read.mappings.size(), 1u);
  EXPECT_EQ(read.mappings[0].names, rules.mappings[0].names);

  const StringC latin =
      Put("latin.xml", "<?xml version=\"1.0\" encoding=\"ISO-8859-1\"?>" + Rules(Attribute("Gr\xF6\xDF"
                                                                                           "e",
                                                                                           "")));
  EXPECT_EQ(GetRefusal([&] { return ReadCodeRules(latin, read); }), 0);
  EXPECT_TRUE(read.codelist.FindCode(L"tree")->FindAttribute(L"Gr\u00f6\u00dfe"));
}

TEST_F(FilesTest, DataFilesAreCheckedValueByValue) {
  const struct {
    const char* lines;
    int message;
  } cases[] = {
      {"--tree,kind,Age,Girth,Note\r\nT1,oak,-12,-12.5,\"a, b\"\r\nT2\r\n\r\n--Post\r\nP1", 0},
      {",,\n--Post\n,,\nP1,,\n", 0},
      {"T1,x\n", 8426},
      {"T1,x\n--Tree,Note\nT2,x\n", 8426},
      {"--Lamp\n", 8412},
      {"--Tree,Colour\n", 8413},
      {"--Tree\n--TREE\n", 8435},
      {"--Tree,Kind\nT1,Larch\n", 8430},
      {"--Tree,Age\nT1,1-2\n", 8431},
      {"--Tree,Age\nT1,-\n", 8431},
      {"--Tree,Girth\nT1,1.2.3\n", 8432},
      {"--Tree,Girth\nT1,.\n", 8432},
      {"--Tree,Note\nT1,1234567890123456789012345678901234567890123456789\n", 8429},
      {"--Tree,Kind,Group\nT1,Oak,Conifer\n", 8434},
      {"--Tree,Kind\nT1,Oak\n", 8433},
  };
  const CodelistC pinesAlone{{{L"Tree", {{L"Kind", {}, {{L"Group", L"Conifer", {L"Pine"}}}}}}}};
  for (const auto& one : cases) {
    const bool isRuled = one.message == 8433 || one.message == 8434;
    DataFileC file;
    ASSERT_EQ(file.Read(Put("known.aty", std::string("--ATY,1.0,Us\r\n") + one.lines)), DataFileC::Ok);
    const auto check = [&] { return file.Check(*job, isRuled ? pinesAlone : CodelistC(), L"known", L"rules"); };
    EXPECT_EQ(GetRefusal(check), one.message) << one.lines;
  }
  DataFileC file;
  EXPECT_EQ(file.Read(Put("old.aty", "--ATY,1.00\n--Tree\n")), DataFileC::OtherVersion);
  EXPECT_EQ(file.Read(Put("none.aty", "ATY,1.0\n--Tree\n")), DataFileC::NoHeader);
  EXPECT_EQ(file.Read(L"/nowhere.aty"), DataFileC::CannotOpen);
}

// An export with date, time and place is a data file, too. Here the mast has a height of its own.
TEST_F(FilesTest, ColumnsBehindTheAttributesArePassedOver) {
  std::istringstream codes("code Mast kind=3\n  attribute Height default=0.5\n  attribute height\n");
  script.Invoke([&] { ODM::FillJob(*job, codes); });
  DataFileC file;
  ASSERT_EQ(file.Read(Put("placed.aty",
                          "--ATY,1.0\r\n--Mast,Height,height,Date,Time,Point id,Easting,Northing,Height\r\n"
                          "M1,12.5,3,02.01.24,08:00:06,7,1000.000,2000.000,50.030\r\n"
                          "--Post,Longitude,Latitude,Height\r\nP1,12.469108978,41.884050051,50.030\r\n")),
            DataFileC::Ok);
  EXPECT_EQ(GetRefusal([&] { return file.Check(*job, {}, L"placed", L""); }), 0);
  EXPECT_EQ(file.Find(L"m1").item->values, (std::vector<StringC>{L"12.5", L"3"}));
  EXPECT_TRUE(file.Find(L"p1").item->values.empty());
}

TEST_F(FilesTest, FieldsSurviveCommasQuotesAndOtherLetters) {
  DataFileC file;
  file.comment = L"old, and new";
  file.blocks = {{L"Tree", {L"Note", L"Kind", L"Age"}, {{L"T1", {L"12\" thick, \"old\""}}}},
                 {L"Post", {}, {{L"\u0414\u0443\u0431", {}}}}};
  const StringC path = StringC::FromPath(script.Host().Root() / "own.aty");
  file.Write(path);
  std::ifstream bytes(path.ToPath(), std::ios::binary);
  EXPECT_EQ(std::string(std::istreambuf_iterator<char>(bytes), {}),
            "\xEF\xBB\xBF--ATY,1.0,,\"old, and new\"\r\n--Tree,Note,Kind,Age\r\nT1,\"12\"\" thick, \"\"old\"\"\",,\r\n"
            "--Post\r\n\xD0\x94\xD1\x83\xD0\xB1\r\n");
  DataFileC read;
  ASSERT_EQ(read.Read(path), DataFileC::Ok);
  EXPECT_EQ(read.comment, file.comment);
  EXPECT_EQ(read.Find(L"t1").item->values.at(0), file.blocks[0].items[0].values[0]);
  EXPECT_EQ(read.Find(L"\u0434\u0443\u0431").block->code, L"Post");
}

TEST_F(FilesTest, MergesByTheRulesForIdsThatAreThereTwice) {
  const auto source = [](const wchar_t* name, bool isMaster, std::vector<DataItemS> items) {
    MergeSourceS made{name, {}, isMaster};
    made.file.blocks = {{L"Tree", {L"Age"}, std::move(items)}};
    return made;
  };
  const std::vector<MergeSourceS> sources{
      source(L"master", true, {{L"1", {L"m"}}, {L"2", {L"m"}}, {L"3", {L"m"}}, {L"4", {L"m"}}, {L"4", {L"n"}}}),
      source(L"a", false, {{L"2", {L"a"}}, {L"3", {L"a"}}}), source(L"b", false, {{L"3", {L"b"}}})};
  const auto merge = [&](const MergeRulesS& rules) {
    const MergeResultS result = MergeFiles(sources, rules);
    StringC ids;
    for (const auto& block : result.file.blocks)
      for (const auto& item : block.items) ids += item.itemId + item.values[0] + L" ";
    return ids;
  };
  EXPECT_EQ(MergeFiles(sources, {}).duplicate, L"2");
  EXPECT_EQ(merge({true, L"x", false}), L"1m x2m x3m x4m x4n x2a x3a x3b ");
  EXPECT_EQ(merge({true, L"x", true}), L"1m x3m 4m 4n 2a x3a x3b ");  // a crew's line takes the place of the master's

  const auto withoutIds = source(L"office", false, {{L"", {L"a"}}, {L"", {L"b"}}, {L"5", {L"c"}}});
  EXPECT_EQ(MergeFiles({withoutIds}, {}).items, 3);
  EXPECT_EQ(MergeFiles({withoutIds}, {true, L"x", false}).prefixed, 0);

  auto other = sources;
  other[2].file.blocks[0].attributes = {L"Girth"};
  EXPECT_EQ(MergeFiles(other, {true, {}, false}).codeFile, L"b");
}
}
