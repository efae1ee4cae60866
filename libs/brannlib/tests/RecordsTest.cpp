#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "base/TestHost.h"
#include "brannlib/files/IO_StyleSheet.h"
#include "brannlib/files/IO_TextRecord.h"
#include "brannlib/jobs/GUIEx_GModelPersistence.h"
#include "brannlib/lists/GUIEx_PropertyTreeIterator.h"
#include "brannlib/lists/GUIEx_VectorListIterator.h"

using namespace IO;

namespace {
struct Records : testing::Test {
  BSS::TestHostC host;
  StringC Put(const char* name, std::string_view bytes) const {
    std::ofstream(host.Root() / name, std::ios::binary) << bytes;
    return StringC::FromPath(host.Root() / name);
  }
  std::string Get(const char* name) const {
    std::ifstream file(host.Root() / name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }
};
struct TextT : StringC {
  explicit TextT(const std::wstring& text) : StringC(text) {}
};
using ListT = GUIEx::VectorListIterator<std::wstring, TextT>;
}

TEST_F(Records, FieldsOfALine) {
  struct {
    const char* line;
    TextFormatS format;
    std::vector<const wchar_t*> fields;
  } cases[] = {{"a,,b,,", {}, {L"a", L"", L"b"}},
               {",x", {}, {L"", L"x"}},
               {" \"a, \"\"b\"\"\" , c", {}, {L"a, \"b\"", L"c"}},
               {"1,5;2,5;3", {.minFields = 3}, {L"1,5", L"2,5", L"3"}},
               {"1,5,2;3", {.minFields = 3}, {L"1", L"5", L"2", L"3"}},
               {"A;1,5;2,5", {.minFields = 4}, {L"A", L"1,5", L"2,5"}},  // its height is missing
               {"A 1,5 2,5", {.separators = L"\t;, ", .joinRuns = true, .minFields = 3}, {L"A", L"1,5", L"2,5"}},
               {"A, 1, 2", {.separators = L"\t;, ", .joinRuns = true, .minFields = 3}, {L"A", L"1", L"2"}},
               {"A,\t1\t2", {.separators = L"\t;, ", .joinRuns = true, .minFields = 3}, {L"A", L"1", L"2"}},
               {"  1   2 ", {.separators = L" ", .joinRuns = true}, {L"1", L"2"}},
               {"a\t\tb", {.separators = L"\t"}, {L"a", L"", L"b"}},
               {"\xE4", {}, {L"\u00e4"}},
               {"\xC3\xA4", {}, {L"\u00e4"}}};
  for (const auto& c : cases) {
    const TextRecordC record(c.line, c.format);
    ASSERT_EQ(record.GetCount(), static_cast<int>(c.fields.size())) << c.line;
    for (int i = 0; i < record.GetCount(); ++i) EXPECT_EQ(record.GetText(i), c.fields[i]) << c.line;
  }
  double value = -1;
  const TextRecordC numbers("1,5;12abc;;+7;1e999;nan", {.minFields = 4});
  EXPECT_TRUE(numbers.GetNumber(0, value) == TextRecordC::FT_Ok && value == 1.5);
  EXPECT_TRUE(numbers.GetNumber(3, value) == TextRecordC::FT_Ok && value == 7);
  EXPECT_EQ(numbers.GetNumber(2, value), TextRecordC::FT_Empty);
  for (const int bad : {1, 4, 5}) EXPECT_EQ(numbers.GetNumber(bad, value), TextRecordC::FT_Bad) << bad;
  EXPECT_EQ(value, 7);

  const TextRecordC german("A 1,5 2, 1,5E+03", {.separators = L" "});
  EXPECT_TRUE(german.GetNumber(1, value) == TextRecordC::FT_Ok && value == 1.5);
  EXPECT_EQ(german.GetNumber(2, value), TextRecordC::FT_Bad);
  EXPECT_TRUE(german.GetNumber(3, value) == TextRecordC::FT_Ok && value == 1500);

  const TextRecordC angles(
      "-12\xC2\xB0"
      "30'36\";12\xB0"
      "30'36'';12 30 36;100;12\xC2\xB0"
      "61'0\";0",
      {.separators = L";"});
  EXPECT_TRUE(angles.GetAngle(0, 3, value) == TextRecordC::FT_Ok && std::abs(value + 0.218341) < 1e-6) << value;
  EXPECT_TRUE(angles.GetAngle(1, 3, value) == TextRecordC::FT_Ok && value > 0.2183);
  for (const int bad : {2, 3, 4}) EXPECT_EQ(angles.GetAngle(bad, 3, value), TextRecordC::FT_Bad) << bad;
  EXPECT_TRUE(angles.GetAngle(5, 3, value) == TextRecordC::FT_Ok && value == 0) << "an upright pile has no marks";
  EXPECT_TRUE(angles.GetAngle(3, 1, value) == TextRecordC::FT_Ok && std::abs(value - std::numbers::pi / 2) < 1e-12);
  EXPECT_EQ(CsvField(L"a;\"b\"", L';'), "\"a;\"\"b\"\"\"");
  EXPECT_EQ(CsvField(L"a,b", L';'), "a,b");
}

TEST_F(Records, FilesAreReadLineByLine) {
  std::vector<int> lines, rejected;
  const auto take = [&](const TextRecordC& record, int line) {
    lines.push_back(line);
    double value;
    return record.GetNumber(1, value) == TextRecordC::FT_Ok;
  };
  const StringC path = Put("points.csv", "name,x\r\n\r\nA,1\r\nB,?\r\nC\r\nD,4");
  EXPECT_EQ(ReadRecords(path, {.headerLines = 1, .minFields = 2}, take, nullptr, &rejected), RR_Done);
  EXPECT_EQ(lines, (std::vector{3, 4, 6}));
  EXPECT_EQ(rejected, (std::vector{4, 5}));
  EXPECT_EQ(ReadRecords(Put("mac.csv", "A,1\rB,2\r"), {.minFields = 2}, take), RR_Done);
  EXPECT_EQ(lines, (std::vector{3, 4, 6, 1, 2}));
  EXPECT_EQ(ReadRecords(Put("empty", "\n\n"), {}, take), RR_EmptyFile);
  EXPECT_EQ(ReadRecords(L"/missing", {}, take), RR_NoFile);
  EXPECT_EQ(ReadRecords(Put("binary", std::string(3'000'000, 'x')), {}, take), RR_Failed);
  struct : GUIEx::ProgressI {
    void UpdateProgress(float) override {}
    bool IsAborted() override { return true; }
  } cancelled;
  EXPECT_EQ(ReadRecords(path, {}, take, &cancelled), RR_Cancelled);
  std::string pairs;
  ReadRecords(Put("pairs", "1\n2\n3\n4\n"), {.separators = L"\n", .linesPerRecord = 2}, [&](const TextRecordC& r, int) {
    return pairs += r.GetText(0).ToUtf8() + r.GetText(1).ToUtf8() + " ", true;
  });
  EXPECT_EQ(pairs, "12 34 ");
}

TEST_F(Records, AFailedStylesheetLeavesTheReport) {
  const std::string head =
      "<xsl:stylesheet version='1.0' xmlns:xsl='http://www.w3.org/1999/XSL/Transform' "
      "xmlns:t='http://x/schema/TesXML-1.2' "
      "xmlns:l='http://x/schema/LandXML-1.1'><xsl:output method='text'/><xsl:variable name='fileExt' select=\"'csv'\"/>"
      "<xsl:variable name='fileDesc'>Points</xsl:variable>";
  const StringC xml = Put("a.xml", "<a><p>1</p></a>"), out = Put("report.csv", "old");
  const StringC sheet =
      Put("a.xsl", head + "<xsl:template match='/'>p=<xsl:value-of select='a/p'/></xsl:template></xsl:stylesheet>");
  StyleSheetInfo info;
  EXPECT_EQ(ReadStyleSheetInfo(sheet, info), L"");
  EXPECT_TRUE(info.fileExt == L"csv" && info.fileDesc == L"Points" && info.xmlVersion.IsEmpty());
  EXPECT_TRUE(info.tesXmlMajor == 1 && info.tesXmlMinor == 2 && info.landXmlMajor == 0);
  EXPECT_TRUE(CheckStyleSheetNamespace(sheet, "http://x/schema/TesXML-1.2") &&
              !CheckStyleSheetNamespace(L"/none", "x"));

  const StringC stops = Put("s.xsl", head +
                                         "<xsl:template match='/'>half<xsl:message terminate='yes'>No "
                                         "points</xsl:message></xsl:template></xsl:stylesheet>");
  const StringC script =
      Put("j.xsl", head + "<m:script xmlns:m='urn:schemas-microsoft-com:xslt'>x</m:script></xsl:stylesheet>");
  EXPECT_EQ(TransformXml(xml, stops, out), L"No points");
  EXPECT_NE(TransformXml(xml, script, out).Find(L"script"), -1);
  EXPECT_EQ(TransformXml(L"/none", sheet, out), L"Load XML document fail");
  EXPECT_EQ(TransformXml(xml, L"/none", out), L"Load XSL document fail");
  EXPECT_EQ(TransformXml(xml, sheet, L"/none/x"), L"Create stream fail");
  EXPECT_EQ(Get("report.csv"), "old");
  EXPECT_EQ(TransformXml(xml, sheet, out), L"");
  EXPECT_EQ(Get("report.csv"), "p=1");
}

TEST_F(Records, AShortOrForeignRecordLeavesTheModel) {
  GUI::GModelC model;
  model.AddItem(1, BSS::ValueTypesS::VT_Long), model.AddItem(2, BSS::ValueTypesS::VT_Real),
      model.AddItem(3, BSS::ValueTypesS::VT_WString), model.AddItem(4, BSS::ValueTypesS::VT_Boolean);
  const auto keep = [](unsigned key) { return GUIEx::GModelPersistence(15000, key, 2); };
  const auto both = [&](unsigned key) { return keep(key).AddItems({1, 2, 3, 4}); };
  EXPECT_FALSE(both(1).Load(&model)) << "never stored";
  model.SetItemVal(1, 7), model.SetItemVal(3, StringC(L"x")), model.SetItemVal(4, true);
  EXPECT_TRUE(both(1).Store(&model, 2));
  model.SetItemVal(1, 8), model.SetItemVal(2, 1.5), model.SetItemVal(3, StringC(L"y"));
  EXPECT_FALSE(both(1).Load(&model, 1)) << "another version";
  keep(2).AddItem(1).Store(&model);
  EXPECT_FALSE(both(2).Load(&model)) << "ends early";
  int whole;
  EXPECT_TRUE(model.GetItemVal(1, whole) && whole == 8);
  EXPECT_TRUE(both(1).Load(&model, 2));
  EXPECT_TRUE(model.GetItemVal(1, whole) && whole == 7 && model.IsItemEmpty(2));
  model.SetItemVal(1, 3);
  EXPECT_TRUE(keep(1).AddItem(1, 0, 5).Load(&model, 2));
  EXPECT_TRUE(model.GetItemVal(1, whole) && whole == 3) << "outside its limits";
}

TEST_F(Records, RowsOfAVector) {
  std::vector<std::wstring> rows = {L"b", L"d", L"b"};
  ListT none, list(&rows);
  EXPECT_TRUE(none.IsEmpty() && none.IsAtEnd() && !none.Search(L"b") && !none.Delete());
  EXPECT_FALSE(list.StepBack() || list.Delete() || list.Search(L"x", false));
  EXPECT_EQ(list.GetElementStr(), L"");
  EXPECT_TRUE(QTN::AssertLogC::Take("m_nIndex < (size_t)GetItemCount()"));
  EXPECT_TRUE(list.Advance() && list.GetIndex() == 0);
  EXPECT_TRUE(list.Search(L"c") && list.GetElementStr() == L"d");
  EXPECT_TRUE(list.Search(L"z") && list.GetIndex() == 0);
  list.Reset(true);
  EXPECT_TRUE(list.IsAtEnd() && !list.Advance() && list.Delete() && list.GetIndex() == 1 && rows.size() == 2);

  rows = {L"a", L"b", L"c", L"d"};
  GUIEx::VectorListUnSelectableIterator<std::wstring, TextT> ticks(&rows);
  ticks.SetIndex(1), ticks.SetChecked(false), ticks.SetIndex(2), ticks.SetChecked(false), ticks.SetIndex(0);
  EXPECT_TRUE(ticks.GetCheckedCount() == 2 && ticks.IsAtFirstSelectable() && ticks.NextSelectable() &&
              ticks.GetIndex() == 3);
  EXPECT_TRUE(ticks.IsAtLastSelectable() && !ticks.NextSelectable() && ticks.PrevSelectable() && ticks.Delete());
  EXPECT_EQ(ticks.GetSelected(), std::vector<std::wstring>{L"d"}) << "ticks stay with their rows";

  list.SetIndex(1);
  const std::unique_ptr<GUI::ListIteratorC> copy(list.Clone());
  EXPECT_EQ(copy->GetElementStr(), rows[1]);
  EXPECT_TRUE(copy->StepBack() && list.GetIndex() == 1) << "each moves for itself";
}

TEST_F(Records, ChildrenOfAnElement) {
  std::istringstream xml(
      "<n:r xmlns:n='urn:tasks'><!-- c --><n:t "
      "id='1'><n:no>2</n:no></n:t><n:t><n:no>1</n:no></n:t><n:t><n:no>2</n:no><n:x/></n:t></n:r>");
  std::unique_ptr<GUIEx::PropertyTreeIteratorC> fields;
  {
    GUIEx::PropertyTreeIteratorC tree;
    ASSERT_TRUE(tree.ReadXml(xml));
    EXPECT_EQ(tree.FindTag("t"), "n:r.n:t");
    EXPECT_EQ(tree.GetNamespacePrefix("n:r", "tasks"), "n");
    tree.SetNamespacePrefix("n");
    ASSERT_TRUE(tree.SetKey(tree.FindTag("r"), tree.QualifyName("no")));
    EXPECT_EQ(tree.GetItemCount(), 3) << "no comment, no attribute";
    tree.SortBy("n:no");
    EXPECT_TRUE(tree.GetElementStr() == L"1" && tree.Advance() && !tree.IsAtEnd() && tree.GetValueAt("n:x").IsEmpty() &&
                tree.Advance() && !tree.Advance());
    fields = tree.GetChildIterator();
    EXPECT_TRUE(tree.Delete() && tree.GetItemCount() == 2 && tree.IsAtEnd());
    EXPECT_FALSE(tree.SetKey("none") || tree.Advance());
    tree.Reset();
    std::string deep;  // from outside: nothing may end the program
    for (int i = 0; i < 100000; ++i) deep += "<a>";
    for (int i = 0; i < 100000; ++i) deep += "</a>";
    for (const std::string& text : {std::string("<a>"), deep}) {
      std::istringstream broken(text);
      EXPECT_FALSE(tree.ReadXml(broken) || tree.GetItemCount());
    }
  }
}
