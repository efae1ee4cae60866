#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>

#include "base/Cpi.h"
#include "base/TestHost.h"
#include "brannlib/files/IO_ReplaceFile.h"
#include "brannlib/files/IO_StreamReader.h"
#include "brannlib/files/IO_XmlStreamWriter.h"
#include "brannlib/run/UTLEx_ThisApp.h"

namespace IO {
namespace {
struct Files : testing::Test {
  BSS::TestHostC host;
  std::filesystem::path root = host.Root() / "files";
  Files() { std::filesystem::create_directories(root); }

  StringC At(const char* name) const { return StringC::FromPath(root / name); }
  StringC Put(const char* name, std::string_view bytes) const {
    std::ofstream(root / name, std::ios::binary) << bytes;
    return At(name);
  }
  std::string Get(const char* name) const {
    std::ifstream file(root / name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }
  std::size_t Entries() const {
    return static_cast<std::size_t>(std::distance(std::filesystem::directory_iterator(root), {}));
  }
};

// No file of this process grows beyond the limit: writes fail as on a full card.
}

TEST_F(Files, NamesOfFiles) {
  EXPECT_EQ(Path::Combine(L"A:/Data/", L"\\x.txt"), L"A:/Data/x.txt");
  EXPECT_EQ(Path::Combine(L"", L"x.txt"), L"x.txt");
  EXPECT_EQ(Path::GetExtension(L"dir.d/job.rev.xml"), L".xml");
  EXPECT_EQ(Path::GetExtension(L"dir.d/job"), L"");
  EXPECT_EQ(Path::GetFileNameWithoutExtension(L"C:\\x\\a.b.c"), L"a.b");
  EXPECT_EQ(Path::GetDirectoryName(L"file.txt"), L"");
  for (const wchar_t* bad :
       {L"", L"..", L"../x", L"a/b", L"a\\b", L"con", L"CON.txt", L"com1", L"a?b", L"a\nb", L"x.", L" x"}) {
    EXPECT_FALSE(Path::IsValidFileName(bad)) << StringC(bad).ToUtf8();
    EXPECT_TRUE(Path::IsValidFileName(Path::NormalizeFileName(bad))) << StringC(bad).ToUtf8();
  }
  const StringC longName = StringC(std::wstring(300, L'ä')) + L".xml";
  EXPECT_FALSE(Path::IsValidFileName(longName));
  EXPECT_TRUE(Path::IsValidFileName(Path::NormalizeFileName(longName)));
  EXPECT_EQ(Path::GetExtension(Path::NormalizeFileName(longName)), L".xml");
  for (const wchar_t* good : {L"x.txt", L"COM12", L"Straße 5.xml", L".profile.x"})
    EXPECT_TRUE(Path::IsValidFileName(good) || good[0] == L'.');

  struct {
    const wchar_t *name, *pattern;
    bool fits;
  } cases[] = {{L"A.XML", L"*.xml", true}, {L"b.xml.bak", L"*.xml", false},
               {L"README", L"*.*", true},  {L"a[1].txt", L"a[?].txt", true},
               {L"abcabd", L"*abd", true}, {L"ab", L"a?b", false},
               {L"", L"*", true}};
  for (const auto& c : cases) EXPECT_EQ(Path::Matches(c.name, c.pattern), c.fits) << StringC(c.name).ToUtf8();
}

TEST_F(Files, FilesAndFolders) {
  const StringC a = Put("a.txt", "new"), b = Put("b.txt", "old");
  EXPECT_FALSE(File::Copy(a, b));
  EXPECT_EQ(Get("b.txt"), "old");
  EXPECT_TRUE(File::Copy(a, b, true));
  EXPECT_EQ(Get("b.txt"), "new");
  EXPECT_FALSE(File::Move(a, b));
  EXPECT_TRUE(File::Delete(At("missing")));
  std::filesystem::permissions(b.ToPath(), std::filesystem::perms::owner_read);
  EXPECT_EQ(File::GetAttributes(b), 0x81u);
  EXPECT_FALSE(File::Copy(a, b, true));
  EXPECT_FALSE(File::Delete(b));
  EXPECT_TRUE(File::Delete(b, true));

  EXPECT_TRUE(Directory::CreateDirectory(At("x/y")) && Directory::CreateDirectory(At("x/y")));
  Put("x/y/1.xml", "1"), Put("x/2.XML", "22"), Put("x/.~left-over.xml", "3");
  EXPECT_EQ(Directory::GetFiles(At("x"), L"*.xml"), std::vector{At("x/2.XML")});
  EXPECT_EQ(Directory::GetFiles(At("x"), L"*.xml", true).size(), 2u);
  EXPECT_FALSE(Directory::Copy(At("x"), At("x/y/z"))) << "into itself";
  Put("private.txt", "nobody's business");
  std::filesystem::create_symlink(At("private.txt").ToPath(), At("x/out.txt").ToPath());
  std::filesystem::create_directory_symlink(At("x").ToPath(), At("x/y/up").ToPath());
  EXPECT_TRUE(Directory::Copy(At("x"), At("z")));
  EXPECT_EQ(Directory::GetSize(At("z")), 3u);
  Put("z/2.XML", "own");
  EXPECT_TRUE(Directory::Copy(At("x"), At("z")) && Get("z/2.XML") == "own");
  for (const char* name : {"z/Zoo.txt", "z/site-2.txt", "z/site.txt", "z/alpha.txt"}) Put(name, "");
  EXPECT_EQ(Directory::GetFiles(At("z"), L"*.txt"),
            (std::vector{At("z/alpha.txt"), At("z/site.txt"), At("z/site-2.txt"), At("z/Zoo.txt")}));
  EXPECT_TRUE(Directory::DeleteAll(At("x")) && !Directory::Exists(At("x")));

  const StringC data = Utils::GetDataFolder(CPI::deviceLocalMemory, L"Inventory");
  EXPECT_TRUE(Directory::Exists(data));
  EXPECT_EQ(Utils::GetDeviceCPI(Path::Combine(data, L"x.xml")), CPI::deviceLocalMemory);
  EXPECT_EQ(Utils::GetDeviceCPI(L"/nowhere"), 0u);
  EXPECT_EQ(Utils::GetFolderPath(CPI::deviceSDCard, F_Data), L"") << "no card";
}

TEST_F(Files, AReplacedFileStandsUntilTheNewOneIsWhole) {
  const StringC path = Put("report.txt", "old");
  std::filesystem::last_write_time(Put(".~1-1.txt", "x").ToPath(),
                                   std::filesystem::file_time_type::clock::now() - std::chrono::hours(25));
  {
    ReplaceFileC dropped(path);
    std::ofstream(dropped.GetPath().ToPath()) << "half";
    EXPECT_TRUE(dropped.GetPath().ToPath().extension() == ".txt");
  }
  {
    StreamWriterC dropped(path);
    dropped.Write("half");
  }
  EXPECT_TRUE(QTN::AssertLogC::Take("Close()"));
  try {
    StreamWriterC dropped(path);
    dropped.Write("half");
    throw 1;
  } catch (int) {
  }
  EXPECT_EQ(Get("report.txt"), "old");
  EXPECT_EQ(Entries(), 1u);
  {
    const BSS::FullDeviceC full(100'000);
    StreamWriterC writer(path);
    EXPECT_THROW(for (int i = 0; i < 20'000; ++i) writer.Write("0123456789"), IOException);
    EXPECT_THROW(writer.Write("the rest alone"), IOException);
    EXPECT_THROW(writer.Close(), IOException);
    ReplaceFileC replaced(path);
    EXPECT_FALSE(replaced.Commit()) << "nothing was written";
    Put("big.txt", std::string(100'000, 'x'));
  }
  std::ofstream(root / "big.txt", std::ios::app) << "x";
  {
    const BSS::FullDeviceC full(100'000);
    EXPECT_FALSE(File::Copy(At("big.txt"), path, true));
  }
  EXPECT_EQ(Get("report.txt"), "old");
  EXPECT_EQ(Entries(), 2u);
  EXPECT_TRUE(QTN::AssertLogC::Entries().empty());
}

TEST_F(Files, TheAppsFilesAreRefreshed) {
  std::filesystem::create_directories(root / "share/15999");
  std::filesystem::create_directories(root / "Styles");
  Put("share/15999/new.xsl", "new"), Put("share/15999/same.xsl", "app"), Put("share/15999/x.txt", "x");
  const StringC old = Put("Styles/new.xsl", "old");
  Put("Styles/same.xsl", "user");
  std::filesystem::last_write_time(old.ToPath(), std::filesystem::file_time_type::clock::now() - std::chrono::hours(1));
  std::filesystem::permissions(old.ToPath(), std::filesystem::perms::owner_read);
  setenv("VIREO_SHARE", (root / "share").c_str(), 1);
  const unsigned id = UTLEx::ThisAppC::Id();
  UTLEx::ThisAppC app(15999);
  Directory::CopyNewerFiles(L"*.xsl", At("Styles"));
  UTLEx::ThisAppC former(id);
  unsetenv("VIREO_SHARE");
  EXPECT_EQ(Get("Styles/new.xsl") + Get("Styles/same.xsl"), "newuser");
  EXPECT_FALSE(File::Exists(At("Styles/x.txt")));
}

TEST_F(Files, TextIsWrittenAndReadInBothEncodings) {
  const StringC path = At("t.txt"), text = L"A\u00e9\U0001F600";
  StreamWriterC writer(path);
  writer.Write(text.c_str())
      .WriteNewLine()
      .WriteReal(-0.0004, 3)
      .WriteChar(';')
      .WriteReal(1e15, 2)
      .WriteReal(NAN, 2)
      .Format("%s %d", L"x", 7);
  writer.Close();
  EXPECT_EQ(Get("t.txt"),
            "\xEF\xBB\xBF"
            "A\xC3\xA9\xF0\x9F\x98\x80\r\n0.000;1000000000000000.00x 7");

  Put("narrow.txt", "1\r\n");
  StreamWriterC narrow(At("narrow.txt"));
  narrow.OpenForAppend();
  narrow.Write(L"\u00e9\n");
  narrow.AppendFile(path);
  narrow.AppendFile(At("missing"));
  narrow.Close();
  EXPECT_EQ(Get("narrow.txt").substr(0, 6), "1\r\n\xE9\nA");
  StreamWriterC unmarked(Put("unmarked.txt", "1"), true, false);
  unmarked.OpenForAppend();
  unmarked.Write(L"\u00e9").Close();
  EXPECT_EQ(Get("unmarked.txt"), "1\xC3\xA9");
  EXPECT_THROW(StreamWriterC(At("missing")).OpenForAppend(), IOException);
  std::filesystem::create_symlink(At("narrow.txt").ToPath(), At("link.txt").ToPath());
  EXPECT_THROW(StreamWriterC(At("link.txt")).OpenForAppend(), IOException) << "a link may lead out of the folder";

  StreamReaderC reader(At("narrow.txt"));
  reader.Open();
  EXPECT_FALSE(reader.IsUtf8());
  EXPECT_STREQ(reader.ReadLine(), "1");
  const uint64_t second = reader.GetPosition();
  StringC line;
  EXPECT_TRUE(reader.ReadText(line) && line == L"\u00e9");
  EXPECT_TRUE(reader.ReadText(line) && line == text);
  reader.Seek(second);
  EXPECT_STREQ(reader.ReadLine(), "\xE9");
  reader.Open(path);
  EXPECT_TRUE(QTN::AssertLogC::Take("false")) << "it was open";
  EXPECT_TRUE(reader.IsUtf8() && reader.ReadText(line) && line == text);
  EXPECT_TRUE(reader.ReadText(line) && !reader.ReadText(line));
  reader.Close();
  EXPECT_THROW(reader.Open(At("missing")), IOException);

  const std::string longLine(200'000, 'x');
  reader.Open(Put("long.txt", longLine + "\nend"));
  EXPECT_EQ(reader.ReadLine(), longLine);
  EXPECT_STREQ(reader.ReadLine(), "end");
  reader.Open(Put("binary", std::string(3'000'000, 'x')));
  EXPECT_TRUE(QTN::AssertLogC::Take("false"));
  EXPECT_THROW(reader.ReadLine(), IOException);
}

TEST_F(Files, XmlIsReadBackAsItWasGiven) {
  const StringC path = At("x.xml");
  XmlStreamWriterC xml(path);
  xml.WriteHeader()
      .StartElement("a")
      .WriteAttribute("n", 1)
      .WriteAttribute("ok", true)
      .WriteAttribute("r", 1.5)
      .WriteAttribute("f", NAN, 2);
  xml.StartElement("b").WriteAttribute("t", StringC(L"\"<&>'\x01\n\U0001F600")).EndElement();
  xml.StartElement("c").WriteText(L"x < y\u00e9");
  EXPECT_EQ(xml.TagToClose(), "c");
  xml.Close();
  EXPECT_EQ(Get("x.xml"),
            "\xEF\xBB\xBF<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n<a n=\"1\" ok=\"true\" r=\"1.500000\" f=\"\">\n"
            "<b t=\"&quot;&lt;&amp;&gt;&apos;&#10;\xF0\x9F\x98\x80\"/>\n<c>x &lt; y\xC3\xA9</c>\n</a>\n");
  EXPECT_EQ(std::system(("xmllint --noout " + (root / "x.xml").string()).c_str()), 0);

  XmlStreamWriterC faulty(path, XmlStreamWriterC::XS_Page);
  faulty.WriteAttribute("x", 1).EndElement();
  EXPECT_TRUE(QTN::AssertLogC::Take("m_szLastTagEnding[0] == '>'") && QTN::AssertLogC::Take("false"));
  faulty.StartElement("br");
  faulty.Close();
  EXPECT_EQ(Get("x.xml"), "\xEF\xBB\xBF<br />\n");
  EXPECT_EQ(XmlStreamWriterC::XmlName(L"2 \u00e4b"), "_2__b");
}
}
