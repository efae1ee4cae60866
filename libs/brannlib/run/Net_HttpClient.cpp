#include "brannlib/run/Net_HttpClient.h"

#include <istream>
#include <ostream>

#include "base/Platform.h"
#include "brannlib/run/UTLEx_ThisApp.h"

namespace Net {
namespace {
constexpr std::size_t PIECE = 1 << 16;
constexpr std::size_t LONGEST_TEXT = 64 << 20;  // of an answer that is kept in memory

LOG::ChannelC& Log() { return UTLEx::ThisAppC::Log(); }
bool HasLineBreak(const std::string& text) { return text.find_first_of("\r\n") != text.npos; }
bool IsHost(const std::string& host) { return !host.empty() && host.find_first_of("/\\?#@ \t\r\n") == host.npos; }
bool IsHex(char c) { return std::isxdigit(static_cast<unsigned char>(c)) != 0; }
}

struct HttpClient::ConnectionT {
  explicit ConnectionT(const std::string& agent) : session(agent.c_str()) {}
  PLT::HttpSessionC session;
  StateT state = State_Disconnected;
  HttpResponseT status = 0;
  std::tuple<std::string, unsigned, std::string, std::string, bool> target;
  std::atomic<bool> cancelled = false;
};

HttpClient::HttpClient(const std::string& agent) : m(std::make_unique<ConnectionT>(agent)) {
  Log().Write(3, "HttpClient");
}
HttpClient::~HttpClient() { Log().Write(3, "~HttpClient"); }

void HttpClient::connect(const std::string& host, unsigned port, const char* user, const char* password, bool tls) {
  const std::string name = user ? user : "", secret = password ? password : "";
  auto target = std::tuple(host, port, name, secret, tls);
  if (m->state != State_Disconnected && !m->cancelled && target == m->target) {
    if (getState() == State_Idle) DropResponse();  // nobody reads what came with an error
    return;
  }
  m->state = State_Disconnected;
  m->status = 0;
  m->cancelled = false;
  if (!IsHost(host)) return;
  if (!tls && !secret.empty()) Log().Write(5, "The password for %s is sent without encryption.", host);
  if (!m->session.Connect(host.c_str(), port, name.c_str(), secret.c_str(), tls)) {
    Log().Write(6, "InternetConnect(): %d", getLastError());
    return;
  }
  m->target = std::move(target);
  m->state = State_Idle;
}

bool HttpClient::CanSend(const std::string& path, const std::string& verb) const {
  if (getState() != State_Idle) return QTN_REPORT("!\"isIdle()\""), false;
  return QTN_ASSERT(!verb.empty() && !HasLineBreak(verb) && !HasLineBreak(path));
}

void HttpClient::Finish(bool sent) {
  m->status = static_cast<HttpResponseT>(m->session.GetStatus());
  m->state = sent ? State_Sent : State_Disconnected;
  if (sent && m->status == 0) m->status = 400;
  if (sent) return;
  Log().Write(6, "HttpSendRequest(): %d", getLastError());
  m->session.CloseRequest();
}

void HttpClient::sendRequest(const std::string& path, const std::string& headers, const std::string& body,
                             const std::string& verb) {
  if (body.empty() && verb == "POST") {
    Log().Write(6, "HttpClient(): request empty!");
    QTN_REPORT("false");
    return;
  }
  if (!CanSend(path, verb)) return;
  std::size_t sent = 0;
  const auto next = [&](char* to, std::size_t room) {
    const std::size_t count = body.copy(to, room, sent);
    sent += count;
    return count;
  };
  Finish(m->session.Send(verb.c_str(), EscapePath(path).c_str(), headers.c_str(), next, body.size()));
}

void HttpClient::sendFile(const std::string& path, const std::string& headers, std::istream& body,
                          const std::string& verb, GUIEx::ProgressI* progress) {
  if (!CanSend(path, verb)) return;
  body.clear();
  body.seekg(0, std::ios::end);
  const std::streamoff size = body.tellg();
  body.seekg(0);
  if (!QTN_ASSERT(size >= 0 && body.good())) return;
  const auto total = static_cast<uint64_t>(size);
  uint64_t sent = 0;
  int logged = 0;
  bool broken = false;
  const auto next = [&](char* to, std::size_t room) {
    body.read(to, static_cast<std::streamsize>(std::min<uint64_t>({room, PIECE, total - sent})));
    const auto count = static_cast<std::size_t>(body.gcount());
    broken = count == 0 && sent < total;
    sent += count;
    const int percent = total ? static_cast<int>(sent * 100 / total) : 100;
    if (percent > logged) Log().Write(4, " sent: (%d / %d) %d", sent, total, sent / 1024);
    logged = std::max(logged, percent);
    return count;
  };
  const auto step = [&](uint64_t, uint64_t) {
    if (progress) progress->UpdateProgress(total ? static_cast<float>(sent * 100 / total) : 100);
    return !broken && !(progress && progress->IsAborted());
  };
  const auto restart = [&] {
    sent = 0;
    body.clear();
    return body.seekg(0).good();
  };
  const bool ok = m->session.Send(verb.c_str(), EscapePath(path).c_str(), headers.c_str(), next, total, step, restart);
  Finish(ok && !broken);
}

bool HttpClient::Read(const std::function<bool(std::string_view)>& take) {
  if (m->state != State_Sent) return false;
  std::string block(PIECE, '\0');
  bool taken = true;
  while (taken) {
    const std::size_t count = m->session.Read(block.data(), block.size());
    if (count == 0) break;
    taken = take({block.data(), count});
  }
  const unsigned error = getLastError();
  if (error != 0) Log().Write(6, "InternetReadFile(): %d", error);
  DropResponse();
  return taken && error == 0;
}

void HttpClient::DropResponse() {
  m->session.CloseRequest();
  m->state = State_Idle;
  m->status = 0;
}

void HttpClient::readResponse(std::string& out) {
  out.clear();
  Read([&out](std::string_view data) {
    if (out.size() + data.size() > LONGEST_TEXT) return out.clear(), false;
    out += data;
    return true;
  });
}

bool HttpClient::readResponse(std::ostream& out, GUIEx::ProgressI* progress) {
  GUIEx::ProgressManager manager(progress);
  manager.SetMaximum(std::strtoull(getHeader("Content-Length").c_str(), nullptr, 10));
  return Read([&](std::string_view data) {
           out.write(data.data(), static_cast<std::streamsize>(data.size()));
           return out.good() && manager.Add(data.size());
         }) &&
         out.flush().good();
}

HttpClient::StateT HttpClient::getState() const {
  return m->state == State_Sent && m->status != 200 ? State_Idle : m->state;
}
HttpResponseT HttpClient::getStatusCode() const { return m->state == State_Disconnected ? 503 : m->status; }
unsigned HttpClient::getLastError() const { return m->session.GetLastError(); }
std::string HttpClient::getHeader(const char* name) const { return m->session.GetHeader(name); }
void HttpClient::setLimits(unsigned connectSec, unsigned stallSec, unsigned totalSec) {
  m->session.SetLimits(connectSec, stallSec, totalSec);
}

void HttpClient::cancel() {
  m->cancelled = true;
  m->session.Cancel();
}

std::string HttpClient::EscapePath(const std::string& path) {
  std::string escaped = path.starts_with('/') ? "" : "/";
  for (std::size_t i = 0; i < path.size(); ++i) {
    const char c = path[i];
    const bool already = c == '%' && i + 2 < path.size() && IsHex(path[i + 1]) && IsHex(path[i + 2]);
    const bool plain = static_cast<unsigned char>(c) < 0x80 &&
                       (std::isalnum(static_cast<unsigned char>(c)) || std::strchr("-._~/?&=:@!$'()*+,;", c));
    if ((plain && c != '\0') || already) {
      escaped += c;
    } else {
      char code[4];
      std::snprintf(code, sizeof code, "%%%02X", static_cast<unsigned char>(c));
      escaped += code;
    }
  }
  return escaped;
}

bool HttpClient::SplitUrl(const std::string& url, std::string& host, unsigned& port, std::string& path, bool& tls) {
  const bool secure = url.starts_with("https://");
  if ((!secure && !url.starts_with("http://")) || HasLineBreak(url)) return false;
  const std::size_t start = secure ? 8 : 7, end = std::min(url.find_first_of("/?#", start), url.size());
  std::string name = url.substr(start, end - start);
  unsigned number = secure ? 443 : 80;
  const std::size_t colon = name.rfind(':');
  if (colon != name.npos && (name.front() != '[' || name[colon - 1] == ']')) {
    const std::string digits = name.substr(colon + 1);
    const bool valid = !digits.empty() && digits.size() <= 5 && digits.find_first_not_of("0123456789") == digits.npos;
    number = valid ? static_cast<unsigned>(std::stoul(digits)) : 0;
    name.erase(colon);
  }
  if (!IsHost(name) || number == 0 || number > 65535) return false;
  host = name;
  port = number;
  tls = secure;
  path = url.substr(end, std::min(url.find('#', end), url.size()) - end);
  if (!path.starts_with('/')) path.insert(path.begin(), '/');
  return true;
}
}
