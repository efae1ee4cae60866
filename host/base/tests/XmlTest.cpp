#include "base/Xml.h"

#include <gtest/gtest.h>

#include <fstream>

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

TEST_F(XmlTest, UnreadableFilesAnswerNothing) {
  File("secret", "secret");
  const std::string entity =
      "<!DOCTYPE r [<!ENTITY e SYSTEM '" + (host.Root() / "secret").string() + "'>]><r a='1'>&e;</r>";
  const auto safe = XML::ReaderC(File("e.xml", entity)).ReadRoot();
  EXPECT_TRUE(safe && safe->GetText().IsEmpty());
  for (const char* content : {"", "<r>", "<r></s>", "text"}) {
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
  EXPECT_FALSE(source->Transform(*source, out, error) || error.IsEmpty() || load("x.xsl", "<a"));
}
