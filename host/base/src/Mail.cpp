#include "Mail.h"

#include <fstream>

#include "Curl.h"
#include "base/Clock.h"
#include "base/SafeFile.h"
#include "base/Secret.h"
#include "base/Zeta.h"

namespace Cloud {
namespace {
constexpr std::string_view LINE = "\r\n";

std::string Base64(std::string_view bytes) {
  static constexpr char digits[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
  std::string text;
  for (std::size_t i = 0; i < bytes.size(); i += 3) {
    std::uint32_t group = 0;
    for (std::size_t k = 0; k < 3; ++k)
      group = group << 8 | (i + k < bytes.size() ? static_cast<unsigned char>(bytes[i + k]) : 0);
    for (std::size_t k = 0; k < 4; ++k) text += i + k > bytes.size() ? '=' : digits[group >> (18 - 6 * k) & 63];
  }
  return text;
}

bool IsPlain(const std::string& text) {
  return std::all_of(text.begin(), text.end(), [](char c) { return c >= ' ' && c <= '~'; });
}

// In words that are short enough for a header line, none of which cuts a character.
std::string HeaderText(const StringC& text) {
  if (IsPlain(text.ToUtf8())) return text.ToUtf8();
  std::string words;
  for (int from = 0; from < text.GetLength(); from += 10) {
    words += (from ? "\r\n " : "") + ("=?UTF-8?B?" + Base64(text.Mid(from, 10).ToUtf8()) + "?=");
  }
  return words;
}

std::string FileNameParameter(const std::string& name) {
  if (IsPlain(name) && name.find_first_of("\"\\") == name.npos) return "filename=\"" + name + "\"";
  std::string encoded = "filename*=UTF-8''";
  for (const char c : name) {
    if (std::isalnum(static_cast<unsigned char>(c)) || c == '.' || c == '-' || c == '_')
      encoded += c;
    else
      encoded += StrFormatA("%%%02X", static_cast<unsigned char>(c));
  }
  return encoded;
}

std::string DateText() {
  static constexpr std::array<const char*, 7> days = {"Wed", "Thu", "Fri", "Sat",
                                                      "Sun", "Mon", "Tue"};  // day 0 was a Wednesday
  static constexpr std::array<const char*, 12> months = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                                         "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
  const double now = BSS::ClockC::Instance().NowUtc();
  int year, month, day, hour, minute;
  double second;
  ZETA::MjdToCalendar(now, year, month, day, hour, minute, second);
  return StrFormatA("%s, %d %s %d %02d:%02d:%02d +0000", days[static_cast<int>(now) % 7], day, months[month - 1], year,
                    hour, minute, static_cast<int>(second));
}

bool IsAddress(const std::string& address) {
  return IsPlain(address) && address.find('@') != address.npos && address.find_first_of(" <>,;") == address.npos;
}

// Lines end as mails want them, whatever the text has.
std::string Body(const std::string& narrow) {
  std::istringstream lines(StringC(narrow).ToUtf8());
  std::string body;
  for (std::string line; std::getline(lines, line);) {
    if (line.ends_with('\r')) line.pop_back();
    for (; line.size() > 900; line.erase(0, 900)) body += line.substr(0, 900) + std::string(LINE);
    body += line + std::string(LINE);
  }
  return body;
}

bool Attach(BSS::SafeFileC& mail, const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  if (!file) return false;
  std::array<char, 57 * 1024> part;  // lines of 57 bytes become 76 characters
  while (file) {
    file.read(part.data(), part.size());
    const std::string_view read(part.data(), static_cast<std::size_t>(file.gcount()));
    for (std::size_t from = 0; from < read.size(); from += 57)
      mail.Write(Base64(read.substr(from, 57)) + std::string(LINE));
  }
  return !file.bad();
}

struct TransferT {
  std::ifstream file;
  const std::function<bool(std::uint64_t)>& step;
  std::chrono::steady_clock::time_point told{};
};

std::size_t OnRead(char* to, std::size_t size, std::size_t count, void* transfer) {
  std::ifstream& file = static_cast<TransferT*>(transfer)->file;
  file.read(to, static_cast<std::streamsize>(size * count));
  return file.bad() ? CURL_READFUNC_ABORT : static_cast<std::size_t>(file.gcount());
}

int OnStep(void* self, curl_off_t, curl_off_t, curl_off_t, curl_off_t sent) {
  auto& transfer = *static_cast<TransferT*>(self);
  const auto now = std::chrono::steady_clock::now();
  if (now - transfer.told < std::chrono::seconds(1)) return 0;
  transfer.told = now;
  return transfer.step(static_cast<std::uint64_t>(sent)) ? 0 : 1;
}

S2MSessionStatus::Value StatusOf(CURLcode result) {
  switch (result) {
    case CURLE_OK:
      return S2MSessionStatus::Delivered;
    case CURLE_ABORTED_BY_CALLBACK:
      return S2MSessionStatus::Cancelled;
    case CURLE_COULDNT_RESOLVE_HOST:
    case CURLE_COULDNT_CONNECT:
      return S2MSessionStatus::Unavailable;
    case CURLE_LOGIN_DENIED:
    case CURLE_SEND_ERROR:
    case CURLE_WEIRD_SERVER_REPLY:
    case CURLE_REMOTE_ACCESS_DENIED:
      return S2MSessionStatus::Refused;
    default:
      return S2MSessionStatus::Failed;
  }
}
}

bool WriteMail(const std::filesystem::path& path, const std::string& account, const S2MRequest& request) {
  if (!IsAddress(account) || request.recipients.empty() ||
      !std::all_of(request.recipients.begin(), request.recipients.end(), IsAddress))
    return false;
  std::string recipients;
  for (const std::string& each : request.recipients) recipients += (recipients.empty() ? "" : ",\r\n ") + each;
  const std::string boundary = "=_part_" + path.stem().string();
  BSS::SafeFileC mail(path, 0600);
  mail.Write("Date: " + DateText() + "\r\nFrom: " + account + "\r\nTo: " + recipients + "\r\nSubject: " +
             HeaderText(StringC(request.subject)) + "\r\nMessage-ID: <" + path.stem().string() + "." + account +
             ">\r\nMIME-Version: 1.0\r\nContent-Type: multipart/mixed; boundary=\"" + boundary + "\"\r\n\r\n--" +
             boundary + "\r\nContent-Type: text/plain; charset=utf-8\r\nContent-Transfer-Encoding: 8bit\r\n\r\n" +
             Body(request.text));
  for (const std::wstring& attachment : request.attachments) {
    const std::filesystem::path file = StringC(attachment).ToPath();
    mail.Write("--" + boundary +
               "\r\nContent-Type: application/octet-stream\r\nContent-Transfer-Encoding: "
               "base64\r\nContent-Disposition: attachment; " +
               FileNameParameter(file.filename().string()) + "\r\n\r\n");
    if (!Attach(mail, file)) return false;
  }
  mail.Write("--" + boundary + "--\r\n");
  return mail.Commit();
}

S2MSessionStatus::Value SendMail(const std::filesystem::path& path, const SettingsT& settings,
                                 const std::vector<std::string>& recipients,
                                 const std::function<bool(std::uint64_t)>& step) {
  const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> owned(BSS::NewTransfer(), curl_easy_cleanup);
  TransferT transfer{std::ifstream(path, std::ios::binary), step};
  CURL* curl = owned.get();
  if (!curl || !transfer.file) return S2MSessionStatus::Failed;
  curl_slist* to = nullptr;
  for (const std::string& each : recipients) to = curl_slist_append(to, ("<" + each + ">").c_str());
  const std::string server = settings.server.ToUtf8(), account = settings.account.ToUtf8();
  StringC password;
  BSS::SecretC::Reveal(settings.password, password);
  if (const char* given = std::getenv("VIREO_MAIL_PASSWORD")) password = StringC::FromUtf8(given);
  const std::string url = server.find("://") == server.npos ? "smtps://" + server : server;
  curl_easy_setopt(curl, CURLOPT_URL, url.c_str());
  curl_easy_setopt(curl, CURLOPT_USE_SSL, BSS::IsThisMachine(url) ? CURLUSESSL_TRY : CURLUSESSL_ALL);
  if (!password.IsEmpty()) {
    curl_easy_setopt(curl, CURLOPT_USERNAME, account.c_str());
    curl_easy_setopt(curl, CURLOPT_PASSWORD, password.ToUtf8().c_str());
  }
  curl_easy_setopt(curl, CURLOPT_MAIL_FROM, ("<" + account + ">").c_str());
  curl_easy_setopt(curl, CURLOPT_MAIL_RCPT, to);
  curl_easy_setopt(curl, CURLOPT_UPLOAD, 1L);
  curl_easy_setopt(curl, CURLOPT_READFUNCTION, OnRead);
  curl_easy_setopt(curl, CURLOPT_READDATA, &transfer);
  curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
  curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, OnStep);
  curl_easy_setopt(curl, CURLOPT_XFERINFODATA, &transfer);
  curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, 30L);
  curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
  curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, 60L);
  const CURLcode result = curl_easy_perform(curl);
  curl_slist_free_all(to);
  return StatusOf(result);
}
}
