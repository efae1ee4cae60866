#include "export/run/EXP_Images.h"

#include <fstream>

#include "base/SafeFile.h"
#include "brannlib/files/IO_ReplaceFile.h"
#include "brannlib/files/IO_XmlStreamWriter.h"
#include "gui/ValueText.h"
#include "job/Media.h"

namespace EXP {
namespace {
namespace fs = std::filesystem;
constexpr size_t BLOCK = 1 << 20;
constexpr auto SAME_TIME = std::chrono::seconds(2);  // what cards can tell apart
constexpr char STYLES[] =
    "body {background-color: white;font-family: Arial, Helvetica, sans-serif;font-size: 11px;text-align: center;}"
    "#container {text-align: left;background-color : white;margin: auto;}"
    "h1 {font-size: 200%;text-align: center;background-color: #FF0033;color: #FFFFFF;border-style: solid;"
    "border-width: 1px;border-color: #cccccc;}"
    "div.image {float: left;width: 215px;background-color: #e6e6e6;margin: 2% 1%;padding: 5px;border-style: solid;"
    "border-width: 1px;border-color: #cccccc;}"
    "div.imgDate {text-align: center;}a img {border: none;}";

bool IsCopied(const fs::path& source, const fs::path& target) {
  std::error_code error;
  if (!fs::is_regular_file(target, error) || fs::file_size(target) != fs::file_size(source)) return false;
  const auto difference = fs::last_write_time(target) - fs::last_write_time(source);
  return difference < SAME_TIME && difference > -SAME_TIME;
}

// False when `step` says so; the target is then as it was.
bool CopyFile(const fs::path& source, const fs::path& target, const std::function<bool(size_t)>& step) {
  IO::ReplaceFileC file(StringC::FromPath(target));
  std::ifstream in;
  std::ofstream out;
  in.exceptions(std::ios::badbit);
  out.exceptions(std::ios::badbit | std::ios::failbit);
  in.open(source, std::ios::binary);
  out.open(file.GetPath().ToPath(), std::ios::binary);
  std::vector<char> block(BLOCK);
  while (in.read(block.data(), BLOCK) || in.gcount() > 0) {
    out.write(block.data(), in.gcount());
    if (!step(size_t(in.gcount()))) return false;
  }
  out.close();
  if (!file.Commit()) throw fs::filesystem_error("copying", target, std::make_error_code(std::errc::io_error));
  std::error_code ignored;  // a card without times: copied again next time
  fs::last_write_time(target, fs::last_write_time(source), ignored);
  return true;
}

StringC EncodeLink(const StringC& name) {
  std::wstring link;
  for (const unsigned char c : name.ToUtf8()) {
    if (std::isalnum(c) || std::strchr("-_.~", c))
      link += wchar_t(c);
    else
      link += StrFormat(L"%%%02X", unsigned(c));
  }
  return link;
}
}

bool FileCopyC::Add(const fs::path& source, const fs::path& name) {
  std::error_code error;
  if (!fs::is_regular_file(source, error)) return false;
  m_files.try_emplace(name, FileT{source, fs::file_size(source, error)});
  return true;
}
uint64_t FileCopyC::GetTotalSize() const {
  return std::accumulate(m_files.begin(), m_files.end(), uint64_t(0),
                         [](uint64_t sum, const auto& file) { return sum + file.second.size; });
}
std::vector<fs::path> FileCopyC::GetNames() const {
  std::vector<fs::path> names;
  for (const auto& [name, file] : m_files) names.push_back(name);
  return names;
}

int FileCopyC::Copy(const fs::path& target, ProgressI* progress) const {
  const uint64_t total = std::max<uint64_t>(1, GetTotalSize());
  uint64_t done = 0;
  const auto step = [&](size_t bytes) {
    done += bytes;
    if (!progress) return true;
    progress->UpdateProgress(float(100.0 * double(done) / double(total)));
    return !progress->IsAborted();
  };
  for (const auto& [name, file] : m_files) {
    if (progress && progress->IsAborted()) return -1;
    fs::create_directories((target / name).parent_path());
    if (IsCopied(file.source, target / name))
      done += file.size;
    else if (!CopyFile(file.source, target / name, step))
      return -1;
  }
  return int(m_files.size());
}

ImageHandleBaseC::~ImageHandleBaseC() = default;
StringC ImageHandleBaseC::GetFileName(const SDI::ImgImageC& image) {
  StringC name = IO::Path::GetFileName(image.GetFileName());
  if (name.IsEmpty()) return {};
  name.ReplaceInvalidFileChars();
  return name + StringC(SDI::ImgImageC::ExtensionOf(image.GetFileKind()));
}
bool ImageHandleBaseC::Open(ODM::DbDatabaseC* job) {
  FileCopyC::operator=({});
  if (!job || !job->IsOpen()) return false;
  m_source = ODM::GetPictureFolder(*job);
  return true;
}
bool ImageHandleBaseC::Add(const SDI::ImgImageC& image) { return Add(image, {}); }
bool ImageHandleBaseC::Add(const SDI::ImgImageC& image, const fs::path& folder) {
  const fs::path name = GetFileName(image).ToPath();
  return !name.empty() && BSS::LiesIn(m_source / name, m_source.parent_path()) &&
         FileCopyC::Add(m_source / name, folder / name);
}

bool ImageHandleC::Init(ODM::DbDatabaseC* job) {
  if (!Open(job)) return false;
  for (const auto& image : ODM::DbImgImageExtentC(*job).Select()) Add(*image);
  return true;
}

bool ImageGroupHandleC::Init(ODM::DbDatabaseC* job) {
  if (!Open(job)) return false;
  for (const auto& group : ODM::DbImgImageGroupExtentC(*job).Select()) {
    StringC folder = group->GetName();
    folder.ReplaceInvalidFileChars();
    for (const auto& image : group->GetImages()) ImageHandleBaseC::Add(*image, folder.ToPath());
  }
  return true;
}

// ---------------------------------------------------------------- pages

bool ImagePagesC::Open(ODM::DbDatabaseC& job, OutputSetC& output, const fs::path& outputFolder,
                       const StringC& pageFolder) {
  m_job = &job;
  m_output = &output;
  m_pageFolder = pageFolder;
  m_folder = outputFolder / pageFolder.ToPath();
  if (!m_images.Open(&job)) return false;
  output.OwnFolder(m_folder);
  m_pictures.clear();
  for (const auto& link : ODM::DbImgImageInstanceExtentC(job).Select()) {
    OwnerT owner{link->GetOwnerKind(), link->GetOwnerId()};
    if (owner.first == ODM::DbImgImageInstanceC::IOT_POINT) {
      const auto position = job.Get<ODM::DbTechnicalPointC>(owner.second);  // another one of it may be exported
      if (position.IsNull()) continue;
      owner.second = position->GetAbstractPoint().GetUniqueId();
    }
    m_pictures[owner].push_back(link->GetImage().GetUniqueId());
  }
  IO::StreamWriterC styles(StringC::FromPath(output.NewFile(m_folder / "styles.css")), false);
  styles.Write(STYLES);
  styles.Close();
  return true;
}
ImageHandleC& ImagePagesC::GetImages() { return m_images; }

StringC ImagePagesC::WritePointPage(const ODM::DbTechnicalPointRefC& point) {
  if (point.IsNull() || m_pictures.empty()) return {};
  const uint32_t owner = point->GetAbstractPoint().GetUniqueId();
  return WritePage("P", point->GetPointId(), point.GetUniqueId(), {ODM::DbImgImageInstanceC::IOT_POINT, owner});
}
StringC ImagePagesC::WriteFeaturePage(const ODM::DbFeatureRefC& feature) {
  if (feature.IsNull()) return {};
  return WritePage("F", feature->GetName(), feature.GetUniqueId(),
                   {ODM::DbImgImageInstanceC::IOT_FEATURE, feature.GetUniqueId()});
}

StringC ImagePagesC::WritePage(const char* kind, const StringC& title, uint32_t id, const OwnerT& owner) {
  const auto found = m_pictures.find(owner);
  if (found == m_pictures.end()) return {};
  std::vector<ODM::DbImgImageRefC> images;
  for (const uint32_t picture : found->second) {
    const auto image = m_job->Get<ODM::DbImgImageC>(picture);
    if (!image.IsNull() && m_images.Add(*image)) images.push_back(image);
  }
  if (images.empty()) return {};
  std::stable_sort(images.begin(), images.end(),
                   [](const auto& a, const auto& b) { return a->GetTime() > b->GetTime(); });

  StringC name = StringC::Formatted(L"%s_%s_%u.html", kind, title, id);
  name.ReplaceInvalidFileChars(L'x');
  IO::XmlStreamWriterC page(StringC::FromPath(m_output->NewFile(m_folder / name.ToPath())),
                            IO::XmlStreamWriterC::XS_Page);
  const auto startDiv = [&](const char* attribute, const char* value) {
    page.StartElement("div").WriteAttribute(attribute, value);
  };
  page.StartElement("html").StartElement("head").StartElement("link");
  page.WriteAttribute("rel", "STYLESHEET").WriteAttribute("type", "text/css").WriteAttribute("href", "styles.css");
  page.EndElement().StartElement("title").WriteText(title).EndElement().EndElement();
  page.StartElement("body");
  startDiv("id", "container");
  page.StartElement("h1").WriteText(title).EndElement();
  startDiv("class", "images");
  for (const ODM::DbImgImageRefC& image : images) {
    const StringC link = EncodeLink(ImageHandleBaseC::GetFileName(*image));
    startDiv("class", "image");
    startDiv("class", "imgPicture");
    page.StartElement("a").WriteAttribute("href", link).StartElement("img").WriteAttribute("src", link);
    page.WriteAttribute("width", 214).WriteAttribute("height", 160).EndElement().EndElement().EndElement();
    startDiv("class", "imgDate");
    const double time = image->GetTime();
    page.WriteText(GUI::Date2String(time) + L" " + GUI::Time2String(time)).EndElement().EndElement();
  }
  page.Close();
  return m_pageFolder + StringC(L"/") + name;
}
}
