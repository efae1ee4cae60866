#include "cloud/WPX_CloudServices.h"

#include <condition_variable>
#include <fstream>
#include <regex>

#include "WPX_Texts.h"
#include "app/AppConfig.h"
#include "app/HostNumbers.h"
#include "base/Cloud.h"
#include "brannlib/run/Net_HttpClient.h"

namespace WPX {
namespace {
constexpr const char *HEADERS = "Cache-Control: no-cache, no-store\r\n",
                     *CONTENT = "Content-Type: text/xml; charset=utf-8\r\n";

// A value of a query: "&" and "#" in a job's name begin nothing new.
std::string EncodeValue(const StringC& value) {
  std::string encoded;
  for (const char c : value.ToUtf8())
    encoded += std::isalnum(static_cast<unsigned char>(c)) || std::strchr("-._~", c)
                   ? std::string(1, c)
                   : StrFormatA("%%%02X", int(static_cast<unsigned char>(c)));
  return encoded;
}

// One exchange with the server, in a thread of its own.
class VigilantC {
 public:
  VigilantC(const VigilantCloud::AccountS& account, const std::string& agent) : m_account(account), m_client(agent) {
    StringC path = account.Path;
    if (path.GetAt(path.GetLength() - 1) != L'/') path += L'/';
    if (path.GetAt(0) != L'/') path = L"/" + path;
    StringC server = account.Server;
    server.Trim(L"/ ");
    std::string url = (server + path).ToUtf8();
    if (const size_t scheme = url.find("://"); scheme != url.npos) url.erase(0, scheme + 3);  // as a browser shows it
    url = "https://" + url;
    bool tls = false;
    m_isValid = Net::HttpClient::SplitUrl(url, m_host, m_port, m_path, tls);
  }

  // query: behind the server's path.
  int Exchange(const std::string& query, const StringC& file, const std::stop_token& stop) {
    if (!m_isValid) return UR_Failed;
    const std::stop_callback cancel(stop, [this] { m_client.cancel(); });
    m_client.connect(m_host, m_port, m_account.User.ToUtf8().c_str(), m_account.Password.ToUtf8().c_str());
    if (m_client.getState() == Net::HttpClient::State_Disconnected || stop.stop_requested()) return UR_Offline;
    if (file.IsEmpty()) {
      m_client.sendRequest(m_path + query, HEADERS, {}, "GET");
    } else {
      std::ifstream body(file.ToPath(), std::ios::binary);
      if (!body) return UR_Failed;
      m_client.sendFile(m_path + query, std::string(HEADERS) + CONTENT, body, "POST");
    }
    const int status = m_client.getStatusCode();
    switch (status) {
      case 0:
      case 503:
        return UR_Offline;
      case 401:
      case 403:
      case 407:
        return UR_Refused;
      case 200: {
        std::string answer;
        m_client.readResponse(answer);
        return UR_Delivered;
      }
      default:
        return UR_Failed;
    }
  }

 private:
  const VigilantCloud::AccountS m_account;
  Net::HttpClient m_client;
  std::string m_host, m_path;
  unsigned m_port = 0;
  bool m_isValid = false;
};

std::string GetAgent() {
  SDI::VersionC version;
  QTN_ASSERT(ABL::AppConfigModelC::ReadAppVersion(WPX_APP_ID, version));
  return "WatchPost/" + version.GetText(0).ToAscii();
}

StringC GetValue(const Upload& upload, const char* key) {
  const auto found = upload.Metadata.find(key);
  return found == upload.Metadata.end() ? StringC() : found->second;
}

// Job and time once more out of "20240102_080000_Dam.txt", for a file that has lost what was to be sent along.
std::map<std::string, StringC> ReadFileName(const StringC& name) {
  std::wsmatch parts;
  const std::wregex pattern(L"(\\d{4})(\\d\\d)(\\d\\d)_(\\d\\d)(\\d\\d)(\\d\\d)_(.*)\\.[^.]*");
  if (!std::regex_match(name.str(), parts, pattern)) return {};
  return {{"Job", parts[7].str()}, {"JobDateTime", parts.format(L"$1-$2-$3T$4:$5:$6.00")}};
}
}

// ---- The monitoring server

std::function<int(std::stop_token)> VigilantCloud::PrepareLogin(const AccountS& account) {
  return [account, agent = GetAgent()](const std::stop_token& stop) {
    return VigilantC(account, agent).Exchange("help", {}, stop);
  };
}

std::function<int(std::stop_token)> VigilantCloud::Prepare(const Upload& waiting) {
  Upload upload = waiting;
  upload.Metadata.merge(ReadFileName(upload.GetName()));
  std::string query = "Upload/?filename=" + EncodeValue(upload.GetName());
  query += "&jobName=" + EncodeValue(GetValue(upload, "Job"));
  query += "&fileCreationTime=" + EncodeValue(GetValue(upload, "JobDateTime"));
  if (const StringC creator = GetValue(upload, "Creator"); !creator.IsEmpty())
    query += "&jobCreator=" + EncodeValue(creator);
  return [account = m_account, agent = GetAgent(), query, file = upload.File](const std::stop_token& stop) {
    // A large file is not sent to a server that refuses it in the end.
    const int login = VigilantC(account, agent).Exchange("help", {}, stop);
    return login == UR_Delivered ? VigilantC(account, agent).Exchange(query, file, stop) : login;
  };
}

// ---- Mail

namespace {
class MailSessionC {
 public:
  explicit MailSessionC(const Cloud::S2MRequest& request) {
    const auto facade = Cloud::GetFacade();
    facade->SubscribeSessionStatus(m_subscription,
                                   [this](uint64_t id, Cloud::S2MSessionStatus::Value status, uint64_t) {
                                     const std::lock_guard lock(m_mutex);
                                     m_statuses[id] = status;
                                     m_changed.notify_all();
                                   });
    std::vector<uint64_t> ids;
    m_id = facade->CreateSessions(ids, request).front();
  }
  ~MailSessionC() {
    m_subscription.reset();
    Cloud::GetFacade()->RemoveSession(m_id);
  }

  int Wait(const std::stop_token& stop) {
    std::unique_lock lock(m_mutex);
    while (!m_changed.wait(lock, stop, [this] { return GetResult() >= 0; })) {
      if (!stop.stop_requested()) continue;
      lock.unlock();
      Cloud::GetFacade()->CancelSession(m_id);
      return UR_Offline;
    }
    return GetResult();
  }

 private:
  int GetResult() const {  // -1: under way
    const auto found = m_statuses.find(m_id);
    if (found == m_statuses.end()) return -1;
    switch (found->second) {
      case Cloud::S2MSessionStatus::Delivered:
        return UR_Delivered;
      case Cloud::S2MSessionStatus::Unavailable:
      case Cloud::S2MSessionStatus::Cancelled:
        return UR_Offline;
      case Cloud::S2MSessionStatus::Refused:
      case Cloud::S2MSessionStatus::Failed:
        return UR_Failed;
      default:
        return -1;
    }
  }
  std::mutex m_mutex;
  std::condition_variable_any m_changed;
  std::map<uint64_t, Cloud::S2MSessionStatus::Value> m_statuses;
  uint64_t m_id = 0;
  std::unique_ptr<Cloud::SubscriptionC> m_subscription;
};

const std::string ADDRESS = R"([A-Za-z0-9._%+-]+@[A-Za-z0-9.-]+\.[A-Za-z]{2,64})";
}

bool SendToMailCloud::ValidateMails(const StringC& text) {
  return std::regex_match(text.ToUtf8(), std::regex(ADDRESS + "[;,]?"));
}

std::function<int(std::stop_token)> SendToMailCloud::Prepare(const Upload& upload) {
  switch (Cloud::GetFacade()->GetPreSendResult()) {
    case Cloud::PreSendResult::Ready:
      break;
    case Cloud::PreSendResult::NoAccount:
      return [](const std::stop_token&) { return int(UR_Refused); };
    default:
      return [](const std::stop_token&) { return int(UR_Offline); };
  }
  StringC address = m_address;
  address.TrimRight(L";,");
  StringC subject = GetValue(upload, "Subject");
  if (subject.IsEmpty()) subject = Text(L_WPX_S2M_MAIL_SUBJECT);
  const auto session = std::make_shared<MailSessionC>(Cloud::S2MRequest{
      .attachments = {upload.File.str()}, .recipients = {address.ToUtf8()}, .text = {}, .subject = subject.ToAscii()});
  return [session](const std::stop_token& stop) { return session->Wait(stop); };
}

// ---- The drive

std::function<int(std::stop_token)> StrongboxCloud::Prepare(const Upload& upload) {
  return [file = upload.File, folder = m_folder](const std::stop_token& stop) {
    const int result = Cloud::DriveC::Instance().Upload(file, folder, true, stop);
    return result == 0 ? int(UR_Delivered) : result;
  };
}

std::shared_ptr<ABL::VaultnetDriveHelper> GetDrive() {
  std::shared_ptr<ABL::BusinessI> business;
  ABL::BusinessContainerC::Instance()->GetBusiness(ABL::BUSINESS_DRIVE, business);
  return std::dynamic_pointer_cast<ABL::VaultnetDriveHelper>(business);
}
bool SignInToDrive() {
  const auto drive = GetDrive();
  if (drive) drive->StartAuth({});
  return drive && drive->IsSignedIn();
}

StringC GetUploadErrorText(int result) {
  switch (result) {
    case UR_Delivered:
      return {};
    case UR_Refused:
    case 403:
      return Text(M_WPX_WRONG_USER_PASS);
    case 404:
    case 449:
    case UR_Failed:
      return Text(M_WPX_SERVER_UNABLE);
    case 408:
    case UR_Offline:
      return Text(M_WPX_INET_UNABLE);
    default:
      return Text(M_WPX_ERROR_UPLOADING);
  }
}

StringC GetUploadReason(int result) {
  switch (result) {
    case UR_Delivered:
    case UR_NotTried:
      return {};
    case UR_Refused:
    case 403:
      return Text(L_WPX_LOG_LOGIN_ERR);
    case UR_Offline:
    case 408:
      return Text(L_WPX_LOG_CONNECTION_ERR);
    default:
      return Text(MD_WPX_ERROR) + StringC::Formatted(L" %d", result);
  }
}
}
