#include <fstream>

#include "CloudSettings.h"
#include "Curl.h"
#include "XmlDocument.h"
#include "base/Archive.h"
#include "base/Cloud.h"
#include "base/Log.h"
#include "base/Platform.h"
#include "base/SafeFile.h"
#include "base/Secret.h"

namespace Cloud {
namespace {
namespace fs = std::filesystem;
constexpr std::size_t LONGEST_ANSWER = 16 << 20;         // a list of some ten thousand folders
constexpr unsigned CONNECT = 30, STALL = 60, LIST = 60;  // seconds; a file may take as long as it needs
enum : int { Done = 0, NotSignedIn = 401, NoFile = 404, Exists = 409, NotReached = 503, NoSpace = 507 };

// The names of a path; one that could lead elsewhere is no folder of the drive.
std::optional<std::vector<std::string>> Split(const StringC& folder) {
  std::vector<std::string> names;
  std::istringstream parts(folder.ToUtf8());
  for (std::string name; std::getline(parts, name, '/');) {
    if (name == "..") return {};
    if (!name.empty() && name != ".") names.push_back(name);
  }
  return names;
}

std::string Encode(const std::string& name) {
  std::string encoded;
  for (const char c : name) {
    if (std::isalnum(static_cast<unsigned char>(c)) || std::strchr("-._~", c))
      encoded += c;
    else
      encoded += StrFormatA("%%%02X", static_cast<unsigned char>(c));
  }
  return encoded;
}

std::string Decode(std::string_view text) {
  std::string decoded;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const std::string digits(text.substr(std::min(i + 1, text.size()), 2));
    if (text[i] == '%' && digits.size() == 2 && std::isxdigit(static_cast<unsigned char>(digits[0])) &&
        std::isxdigit(static_cast<unsigned char>(digits[1]))) {
      decoded += static_cast<char>(std::stoi(digits, nullptr, 16));
      i += 2;
    } else {
      decoded += text[i];
    }
  }
  return decoded;
}

struct PlaceI {
  virtual ~PlaceI() = default;
  virtual bool List(const std::vector<std::string>& parent, std::vector<StringC>& names) = 0;
  virtual int Upload(const fs::path& file, const std::vector<std::string>& folder, bool overwrite,
                     const std::stop_token&) = 0;
};

class FolderC : public PlaceI {
 public:
  explicit FolderC(fs::path root) : m_root(std::move(root)) {}

  bool List(const std::vector<std::string>& parent, std::vector<StringC>& names) override {
    std::error_code error;
    for (const auto& entry : fs::directory_iterator(At(parent), error)) {
      if (entry.is_directory(error)) names.push_back(StringC::FromPath(entry.path().filename()));
    }
    return !error;
  }

  int Upload(const fs::path& file, const std::vector<std::string>& folder, bool overwrite,
             const std::stop_token& stop) override {
    std::error_code error;
    fs::create_directories(At(folder), error);
    const fs::path target = At(folder) / file.filename();
    if (!overwrite && fs::exists(target, error)) return Exists;
    std::ifstream source(file, std::ios::binary);
    if (!source) return NoFile;
    BSS::SafeFileC copy(target);
    std::vector<char> part(1 << 16);
    while (source && !stop.stop_requested()) {
      source.read(part.data(), static_cast<std::streamsize>(part.size()));
      copy.Write({part.data(), static_cast<std::size_t>(source.gcount())});
    }
    if (!copy.IsOpen() || stop.stop_requested()) return NotReached;
    return source.bad() ? static_cast<int>(NoFile) : copy.Commit() ? Done : NoSpace;
  }

 private:
  fs::path At(const std::vector<std::string>& folder) const {
    fs::path path = m_root;
    for (const std::string& name : folder) path /= name;
    return path;
  }
  fs::path m_root;
};

class WebDavC : public PlaceI {
 public:
  // "https://host:port/path"
  static std::unique_ptr<WebDavC> Connect(const std::string& address, const StringC& user, const StringC& password,
                                          int& reason) {
    const std::size_t scheme = address.find("://"), path = std::min(address.find('/', scheme + 3), address.size());
    const bool tls = address.starts_with("https://");
    if (scheme == address.npos || (!tls && !address.starts_with("http://"))) return nullptr;
    std::string host = address.substr(scheme + 3, path - scheme - 3);
    unsigned port = tls ? 443 : 80;
    if (const std::size_t colon = host.rfind(':'); colon != host.npos && host.find(']', colon) == host.npos) {
      port = static_cast<unsigned>(std::strtoul(host.c_str() + colon + 1, nullptr, 10));
      host.resize(colon);
    }
    if (!tls && !BSS::IsThisMachine(address)) {
      LOG::ChannelC::Get("Vireo").Write(LOG::Error, "The drive is not encrypted: no password is sent to %s", host);
      return nullptr;
    }
    std::unique_ptr<WebDavC> drive(new WebDavC);
    drive->m_base = address.substr(path);
    while (drive->m_base.ends_with('/')) drive->m_base.pop_back();
    drive->m_http.SetLimits(CONNECT, STALL, LIST);
    std::string secret = password.ToUtf8();
    const bool isReached = drive->m_http.Connect(host.c_str(), port, user.ToUtf8().c_str(), secret.c_str(), tls);
    explicit_bzero(secret.data(), secret.size());
    if (!isReached) return nullptr;
    const unsigned status = drive->Request("PROPFIND", drive->At({}), "Depth: 0\r\n");
    if (status == 401 || status == 403) reason = NotSignedIn;
    return status == 207 ? std::move(drive) : nullptr;
  }

  bool List(const std::vector<std::string>& parent, std::vector<StringC>& names) override {
    if (Request("PROPFIND", At(parent), "Depth: 1\r\n") != 207) return false;
    StringC error;
    const XML::DocumentT answer = XML::ParseDocument(m_answer, "", error);
    if (!answer) return false;
    const std::string self = Decode(At(parent));
    for (const xmlNode* response = xmlDocGetRootElement(answer.get())->children; response; response = response->next) {
      std::string path = Decode(XML::FromXml(Guard(xmlNodeGetContent(Find(response, "href"))).get()).ToUtf8());
      if (path.empty() || !Find(response, "collection")) continue;
      if (const std::size_t host = path.find("://"); host != path.npos)
        path.erase(0, std::min(path.find('/', host + 3), path.size()));
      if (!path.ends_with('/')) path += '/';
      if (path == self) continue;
      path.pop_back();
      names.push_back(StringC::FromUtf8(path.substr(path.rfind('/') + 1)));
    }
    return true;
  }

  int Upload(const fs::path& file, const std::vector<std::string>& folder, bool overwrite,
             const std::stop_token& stop) override {
    const std::string target = At(folder) + Encode(file.filename().string());
    if (!overwrite && Request("HEAD", target, "") == 200) return Exists;
    const std::string condition = overwrite ? "" : "If-None-Match: *\r\n";
    int status = Put(file, target, condition, stop);
    if (status == 404 || status == 409) {  // the folder is not there
      for (std::size_t depth = 1; depth <= folder.size(); ++depth)
        Request("MKCOL", At({folder.begin(), folder.begin() + static_cast<std::ptrdiff_t>(depth)}), "");
      status = Put(file, target, condition, stop);
    }
    return status >= 200 && status < 300 ? static_cast<int>(Done)
           : status == 412               ? static_cast<int>(Exists)
           : status == 0                 ? static_cast<int>(NotReached)
                                         : status;
  }

 private:
  using TextT = std::unique_ptr<xmlChar, void (*)(void*)>;
  static TextT Guard(xmlChar* text) {
    return {text, [](void* p) { xmlFree(p); }};
  }

  static xmlNode* Find(const xmlNode* in, const char* name) {
    for (xmlNode* node = in->type == XML_ELEMENT_NODE ? in->children : nullptr; node; node = node->next) {
      if (node->type == XML_ELEMENT_NODE && std::strcmp(reinterpret_cast<const char*>(node->name), name) == 0)
        return node;
      if (xmlNode* found = Find(node, name)) return found;
    }
    return nullptr;
  }

  std::string At(const std::vector<std::string>& folder) const {
    std::string path = m_base + "/";
    for (const std::string& name : folder) path += Encode(name) + "/";
    return path;
  }

  unsigned Finish(bool sent) {
    m_answer.clear();
    std::array<char, 1 << 14> part;
    while (const std::size_t read = sent ? m_http.Read(part.data(), part.size()) : 0) {
      m_answer.append(part.data(), read);
      sent = m_answer.size() <= LONGEST_ANSWER;
    }
    const unsigned status = sent && m_http.GetLastError() == 0 ? m_http.GetStatus() : 0;
    m_http.CloseRequest();
    return status;
  }
  unsigned Request(const char* verb, const std::string& path, const std::string& headers) {
    m_http.SetLimits(CONNECT, STALL, LIST);
    return Finish(m_http.Send(verb, path.c_str(), headers.c_str(), {}, 0));
  }
  int Put(const fs::path& file, const std::string& target, const std::string& headers, const std::stop_token& stop) {
    m_http.SetLimits(CONNECT, STALL, 0);
    std::ifstream source(file, std::ios::binary);
    const auto read = [&source](char* to, std::size_t room) {
      source.read(to, static_cast<std::streamsize>(room));
      return static_cast<std::size_t>(source.gcount());
    };
    const auto restart = [&source] {
      source.clear();
      return source.seekg(0).good();
    };
    const auto goOn = [&](std::uint64_t, std::uint64_t) { return !stop.stop_requested(); };
    return static_cast<int>(
        Finish(m_http.Send("PUT", target.c_str(), headers.c_str(), read, fs::file_size(file), goOn, restart)));
  }

  PLT::HttpSessionC m_http{"Vireo"};
  std::string m_base, m_answer;
};

constexpr unsigned LOGIN_KEY = 4;  // of the host's own system archive: drive, user and password

// A password goes to the drive that it was typed for, and to no other.
bool ReadLogin(StringC& user, StringC& password) {
  CPI::SystemArchiveC archive(0, LOGIN_KEY);
  StringC drive, keptUser, keptPassword;
  return archive.Open() && archive.Read(drive) && drive == SettingsT::Read().drive && archive.Read(keptUser) &&
         archive.Read(keptPassword) && BSS::SecretC::Reveal(keptUser, user) &&
         BSS::SecretC::Reveal(keptPassword, password);
}

// Null, with the reason, when the drive of the settings does not let this user in.
std::unique_ptr<PlaceI> Open(const StringC& user, const StringC& password, int& reason) {
  constexpr std::string_view local = "file://";
  const std::string address = SettingsT::Read().drive.ToUtf8();
  std::error_code error;
  reason = NotReached;
  if (!address.starts_with(local)) return WebDavC::Connect(address, user, password, reason);
  const fs::path folder = Decode(address.substr(local.size()));
  return fs::is_directory(folder, error) ? std::make_unique<FolderC>(folder) : nullptr;
}
}

struct DriveC::StateT {
  std::mutex exchange;                  // one at a time
  std::atomic<bool> isRefused = false;  // the login is no longer the right one

  std::unique_ptr<PlaceI> Open(int& reason) {
    StringC user, password;
    reason = NotSignedIn;
    if (!ReadLogin(user, password)) return nullptr;
    auto place = Cloud::Open(user, password, reason);
    if (place || reason == NotSignedIn) isRefused = !place;
    return place;
  }
};

DriveC::DriveC() : m(std::make_shared<StateT>()) {}
DriveC& DriveC::Instance() {
  static auto* drive = new DriveC;
  return *drive;
}

bool DriveC::IsSignedIn() const {
  StringC user, password;
  return !m->isRefused && ReadLogin(user, password);
}

bool DriveC::IsEncrypted() const {
  const std::string address = SettingsT::Read().drive.ToUtf8();
  return !address.starts_with("http://") || BSS::IsThisMachine(address);
}

bool DriveC::SignIn(const StringC& user, const StringC& password) {
  int reason;
  if (!Open(user, password, reason)) return false;
  CPI::SystemArchiveC archive(0, LOGIN_KEY);
  archive.SetVersionNumber(1);
  archive.Write(SettingsT::Read().drive);
  archive.Write(BSS::SecretC::Protect(user));
  archive.Write(BSS::SecretC::Protect(password));
  m->isRefused = false;
  return archive.Store();
}

bool DriveC::ListFolders(const StringC& parent, std::vector<StringC>& names) {
  const auto folder = Split(parent);
  const std::unique_lock turn(m->exchange, std::try_to_lock);
  int reason;
  names.clear();
  if (!folder || !turn) return false;
  const auto place = m->Open(reason);
  if (!place || !place->List(*folder, names)) return false;
  std::sort(names.begin(), names.end());
  return true;
}

int DriveC::Upload(const StringC& file, const StringC& folder, bool overwrite, std::stop_token stop) {
  const auto names = Split(folder);
  std::error_code error;
  int reason;
  if (!names || !fs::is_regular_file(file.ToPath(), error)) return NoFile;
  const std::lock_guard turn(m->exchange);
  if (stop.stop_requested()) return NotReached;
  const auto place = m->Open(reason);
  return place ? place->Upload(file.ToPath(), *names, overwrite, stop) : reason;
}
}
