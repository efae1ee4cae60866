#include "base/Xml.h"

#include <gtest/gtest.h>

#include <fstream>

#include "Simulated.h"
#include "base/TestHost.h"
#include "base/Xsl.h"

namespace {
class XmlTest : public ::testing::Test {
 protected:
  StringC File(const char* name, const std::string& content) const {
    std::ofstream(host.Root() / name) << content;
    return StringC::FromPath(host.Root() / name);
  }
  std::string Content(const char* name) const {
    std::ifstream file(host.Root() / name);
    return {std::istreambuf_iterator<char>(file), {}};
  }
  BSS::TestHostC host;
};

struct CodeC : XML::AnyXMLDocObjectC {};
XML::XMLDocObjectC* MakeCode() { return new CodeC; }

void ReadChildren(XML::ReaderC& reader, XML::XMLDocObjectC& parent) {
  for (auto child = reader.FirstChild(parent); child; child = reader.NextChild(parent)) {
    parent.AddChild(child);
    ReadChildren(reader, *child);
  }
}

Ptr<XML::XMLDocObjectC> Element(const char* tag, const wchar_t* text) {
  const Ptr<XML::XMLDocObjectC> element = new XML::AnyXMLDocObjectC;
  element->SetTag(tag), element->SetText(text);
  return element;
}

void ExpectSame(const XML::XMLDocObjectC& a, const XML::XMLDocObjectC& b) {
  EXPECT_EQ(a.GetTag(), b.GetTag());
  EXPECT_EQ(a.GetText(), b.GetText());
  ASSERT_EQ(a.GetChildren().size(), b.GetChildren().size());
  for (std::size_t i = 0; i < a.GetChildren().size(); ++i) ExpectSame(*a.GetChildren()[i], *b.GetChildren()[i]);
}
}

TEST_F(XmlTest, WhatWasWrittenReadsBackEqual) {
  const auto root = Element("CodeRules", L""), code = Element("Code", L"Ma\xDF \"<&>' \x1F600"),
             other = Element("Other", L" two\nlines\t");
  const StringC value = L"a\n\t<\"b\" \x1";
  root->SetAttribute("version", L"1"), root->SetAttribute("name", value), root->SetAttribute("version", L"2");
  code->AddChild(Element("CodeAttribute", L"Depth")), code->AddChild(Element("Empty", L""));
  root->AddChild(code), root->AddChild(other);
  const StringC path = StringC::FromPath(host.Root() / "rules.xml");
  {
    XML::WriterC writer(path);
    ASSERT_TRUE(writer.IsOpen() && root->Write(writer));
  }
  XML::ReaderC reader(path);
  const auto read = reader.ReadRoot();
  ASSERT_TRUE(read) << reader.GetError().ToUtf8();
  ReadChildren(reader, *read);
  ExpectSame(*root, *read);
  EXPECT_TRUE(*read->GetAttribute("name") == L"a\n\t<\"b\" \xFFFD" && *read->GetAttribute("version") == L"2" &&
              !read->GetAttribute("x"));
  EXPECT_FALSE(XML::WriterC(path + L"/none").IsOpen());
}

TEST_F(XmlTest, FactoriesApplyWhenAnElementIsReached) {
  XML::ReaderC reader(File("a.xml", "<r xmlns='urn:x'>\n <Code> A <i/>b</Code><Code/><x:y xmlns:x='urn:y'/></r>"));
  reader.Register("Code", MakeCode);
  const auto root = reader.ReadRoot();
  ASSERT_TRUE(root && *root->GetAttribute("xmlns") == L"urn:x" && root->GetReader() == &reader);
  const auto first = reader.FirstChild(*root);
  EXPECT_TRUE(PtrCast<CodeC>(first) && first->GetText() == L"A");
  reader.Register("Code", nullptr);
  const auto second = reader.NextChild(*root);
  EXPECT_TRUE(second && !PtrCast<CodeC>(second));
  EXPECT_EQ(reader.NextChild(*root)->GetTag(), "x:y");
  EXPECT_FALSE(reader.NextChild(*root));
  reader.Close();
  EXPECT_TRUE(!root->GetReader() && first->GetText() == L"A");
}

TEST_F(XmlTest, WhatIsTakenWhileReadingLeavesTheTree) {
  std::string rows;
  for (int i = 0; i < 5000; ++i) rows += "\n <p n='" + std::to_string(i) + "'><q>" + std::string(50, 'x') + "</q></p>";
  XML::ReaderC reader(File("a.xml", "<r><list>" + rows + " a <p n='1'/> b <p n='2'/> c</list><list/></r>"));
  reader.TakeEach("p", [&](const Ptr<XML::XMLDocObjectC>& p, std::any& kept) {
    int& sum = kept.has_value() ? std::any_cast<int&>(kept) : kept.emplace<int>(0);
    const auto q = reader.FirstChild(*p);
    sum += q ? q->GetText().GetLength() : 1;
  });
  const auto root = reader.ReadRoot();
  ASSERT_TRUE(root) << reader.GetError().ToUtf8();
  const auto full = reader.FirstChild(*root), empty = reader.NextChild(*root);
  EXPECT_EQ(std::any_cast<int>(reader.GetKept(*full)), 250002);
  EXPECT_EQ(full->GetText(), L" a  b  c");
  EXPECT_TRUE(!reader.FirstChild(*full) && !reader.GetKept(*empty).has_value());

  XML::ReaderC fails(File("b.xml", "<r><p/></r>")), cut(File("c.xml", "<r><p/>"));
  fails.TakeEach("p", [](const auto&, std::any&) { throw std::bad_alloc(); });
  EXPECT_THROW(fails.ReadRoot(), std::bad_alloc);
  cut.TakeEach("p", [](const auto&, std::any&) {});
  EXPECT_TRUE(!cut.ReadRoot() && !cut.GetError().IsEmpty());
}

TEST_F(XmlTest, UnreadableFilesAnswerNothing) {
  EXPECT_TRUE(
      XML::ReaderC(File("good.xml", "<!DOCTYPE r SYSTEM 'r.dtd' [<!ATTLIST r a CDATA #IMPLIED>]><r/>")).ReadRoot());
  // texts that a document declares could be secret files, or so many that they fill the memory
  const char* const external = "<!DOCTYPE r [<!ENTITY e SYSTEM '/etc/hostname'>]><r a='1'>&e;</r>";
  const char* const internal = "<!DOCTYPE r [<!ENTITY e '2000'>]><r>1 &e; 3</r>";
  const char* const attribute = "<!DOCTYPE r [<!ATTLIST r a CDATA '2000'>]><r/>";
  for (const char* content : {"", "<r>", "<r></s>", "text", external, internal, attribute}) {
    XML::ReaderC reader(File("bad.xml", content));
    EXPECT_TRUE(!reader.ReadRoot() && !reader.GetError().IsEmpty()) << content;
  }
  EXPECT_FALSE(XML::ReaderC(L"/none.xml").ReadRoot());
}

TEST_F(XmlTest, StylesheetsOfCustomers) {
  const std::string head =
      "<xsl:stylesheet version='1.0' xmlns:xsl='http://www.w3.org/1999/XSL/Transform' "
      "xmlns:ms='urn:schemas-microsoft-com:xslt' "
      "xmlns:exsl='http://exslt.org/common' extension-element-prefixes='exsl' xmlns:h='urn:h'>";
  StringC error, value;
  const auto load = [&](const char* name, const std::string& text) { return XML::DomC::Load(File(name, text), error); };
  const auto source = load("in.xml", "<h:job xmlns:h='urn:h' version='1.2'>\n <p>1</p>\n <p>\xC3\xA4</p>\n</h:job>");
  ASSERT_TRUE(source);
  EXPECT_EQ(source->GetRootAttributes(),
            (std::vector<std::pair<std::string, StringC>>{{"xmlns:h", L"urn:h"}, {"version", L"1.2"}}));

  const auto style =
      load("a.xsl", head +
                        "<xsl:output method='text' encoding='ISO-8859-1'/><xsl:variable name='ext' select=\"'txt'\"/>"
                        "<xsl:variable name='t'><a>x</a><a>y</a></xsl:variable>"
                        "<xsl:template match='/h:job'><xsl:apply-templates/>|<xsl:value-of "
                        "select='count(ms:node-set($t)/a)'/></xsl:template></xsl:stylesheet>");
  ASSERT_TRUE(style);
  EXPECT_TRUE(style->SelectVariable("//xsl:variable[@name='ext']", value) && value == L"'txt'");
  EXPECT_FALSE(style->SelectVariable("//xsl:variable[@name='none']", value) || style->SelectVariable("//(", value));
  const StringC out = StringC::FromPath(host.Root() / "out.txt");
  EXPECT_TRUE(source->Transform(*style, out, error)) << error.ToUtf8();
  EXPECT_EQ(Content("out.txt"), "1\xE4|2");

  const auto writes =
      load("w.xsl", head + "<xsl:template match='/'><exsl:document href='" + (host.Root() / "evil").string() +
                        "'>x</exsl:document></xsl:template></xsl:stylesheet>");
  source->Transform(*writes, out, error);
  EXPECT_FALSE(std::filesystem::exists(host.Root() / "evil"));
  const auto stops = load("s.xsl", head +
                                       "<xsl:template match='/'><xsl:message terminate='yes'>No "
                                       "points</xsl:message></xsl:template></xsl:stylesheet>");
  EXPECT_FALSE(source->Transform(*stops, out, error));
  EXPECT_EQ(error, L"No points");
  std::filesystem::create_directories(host.Root() / "styles");
  File("far.xml", "<s>far</s>"), File("styles/near.xml", "<s>near</s>");
  for (const bool near : {true, false}) {
    const auto reads = load(
        "styles/r.xsl", head + "<xsl:output method='text'/><xsl:template match='/'><xsl:value-of select=\"document('" +
                            (near ? "near.xml" : "../far.xml") + "')\"/></xsl:template></xsl:stylesheet>");
    EXPECT_EQ(source->Transform(*reads, out, error), near) << "only from its own folder";
    EXPECT_EQ(Content("out.txt"), "near");
  }
  std::filesystem::create_directories(host.Root() / "styles/a?");  // behind the ? stands no part of the path, it seems
  File("styles/a", "<s>near</s>");
  const auto tricks =
      load("styles/t.xsl", head +
                               "<xsl:output method='text'/><xsl:template match='/'>[<xsl:value-of "
                               "select=\"document('a?/../../far.xml')\"/>]</xsl:template></xsl:stylesheet>");
  source->Transform(*tricks, out, error);
  EXPECT_EQ(Content("out.txt").find("far"), std::string::npos);
  EXPECT_FALSE(source->Transform(*source, out, error) || error.IsEmpty() || load("x.xsl", "<a"));
}

TEST_F(XmlTest, StylesheetsThatNeverEnd) {
  const std::string head = "<xsl:stylesheet version='1.0' xmlns:xsl='http://www.w3.org/1999/XSL/Transform'>",
                    doubles =
                        "<xsl:template name='d'><xsl:param name='s' select=\"'0123456789'\"/><xsl:param name='n' "
                        "select='27'/><xsl:choose><xsl:when test='$n = 0'><xsl:value-of select='string-length($s)'/>"
                        "</xsl:when><xsl:otherwise><xsl:call-template name='d'><xsl:with-param name='s' "
                        "select='concat($s, $s)'/><xsl:with-param name='n' select='$n - 1'/></xsl:call-template>"
                        "</xsl:otherwise></xsl:choose></xsl:template>",
                    slow = "<xsl:variable name='a' select='//a'/>",
                    loop =
                        "count($a[count($a[count($a[count($a[. = "
                        "'x']) = 0]) = 0]) = 0])";
  StringC error;
  const StringC out = StringC::FromPath(host.Root() / "out.txt");
  std::string source = "<r>";
  for (int i = 0; i < 1000; ++i) source += "<a/>";
  const auto document = XML::DomC::Load(File("in.xml", source + "</r>"), error);
  ASSERT_TRUE(document);
  const auto run = [&](const std::string& rules, const std::function<bool()>& goOn = {}) {
    const auto style = XML::DomC::Load(File("s.xsl", head + rules + "</xsl:stylesheet>"), error);
    return style && document->Transform(*style, out, error, goOn);
  };
  for (const std::string text : {"0123456789", "0123456789abcdef"}) {  // where the memory ends depends on the length
    error.Empty();
    EXPECT_FALSE(run("<xsl:template match='/'><xsl:call-template name='d'><xsl:with-param name='s' select=\"'" + text +
                     "'\"/></xsl:call-template></xsl:template>" + doubles));
    EXPECT_EQ(error, L"The stylesheet needs too much memory.");
  }
  const std::string large =
      "<xsl:template match='/'><xsl:for-each select='//a'><xsl:for-each select='//a'><b/></xsl:for-each></xsl:for-each>"
      "</xsl:template>";
  {
    auto& simulated = BSS::SimulatedS::Instance();
    simulated.freeMemory = 20 << 20;
    EXPECT_FALSE(run(large));
    EXPECT_EQ(error, L"The stylesheet needs too much memory.") << "a million elements in 20 MB";
    simulated.freeMemory = 20000;
    EXPECT_FALSE(XML::DomC::Load(StringC::FromPath(host.Root() / "in.xml"), error));
    EXPECT_EQ(error.Find(L"Not enough memory"), 0);
    simulated.freeMemory.reset();
  }
  int asked = 0;
  EXPECT_FALSE(run(slow + "<xsl:template match='/'><xsl:value-of select=\"" + loop + "\"/></xsl:template>",
                   [&] { return ++asked < 3; }));
  EXPECT_EQ(error, L"The stylesheet was stopped.");
  EXPECT_FALSE(std::filesystem::exists(host.Root() / "out.txt"));
}
