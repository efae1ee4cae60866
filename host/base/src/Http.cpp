#include <curl/curl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <csignal>

#include "Curl.h"
#include "base/Platform.h"

namespace PLT {
namespace {
constexpr std::size_t READ_AHEAD = 1 << 20;      // of a response that nobody reads
constexpr std::size_t MOST_HEADERS = 1000;       // lines, of all answers to one request
constexpr std::size_t LONGEST_REPLAY = 1 << 20;  // of a body that a login challenge wants once more; longer ones wait
                                                 // for the server's word, or are read again

bool HasLineBreak(const char* text) { return std::strpbrk(text, "\r\n") != nullptr; }

std::string Lower(std::string text) {
  std::transform(text.begin(), text.end(), text.begin(),
                 [](unsigned char c) { return static_cast<char>(std::tolower(c)); });
  return text;
}
}

struct HttpSessionC::StateT {
  std::string agent, base, user, password;
  CURLM* const multi = BSS::NewTransfers();
  CURL* easy = nullptr;  // the exchange, from Send to CloseRequest
  curl_slist* headers = nullptr;
  int reached = -1;  // connection that Connect made, for the first exchange
  unsigned connectSec = 30, stallSec = 60, totalSec = 0;
  std::atomic<bool> cancelled = false;
  long login = CURLAUTH_BASIC | CURLAUTH_DIGEST;

  SourceT body;
  StepT step;
  RestartT restart;
  std::string replay;  // what was sent of the body, as long as it is short
  std::size_t replayed = 0;
  bool canReplay = true;

  std::map<std::string, std::string> answered;
  std::size_t headerLines = 0;
  std::string received;
  bool answerComplete = false, paused = false, done = false;
  CURLcode result = CURLE_OK;

  ~StateT() {
    explicit_bzero(password.data(), password.size());
    CloseRequest();
    DropReached();
    curl_multi_cleanup(multi);
  }

  void DropReached() {
    if (reached >= 0) close(reached);
    reached = -1;
  }

  void CloseRequest() {
    if (easy) {
      curl_multi_remove_handle(multi, easy);
      curl_easy_cleanup(easy);
    }
    easy = nullptr;
    curl_slist_free_all(std::exchange(headers, nullptr));
    answered.clear();
    received.clear();
    replay.clear();
    replayed = headerLines = 0;
    canReplay = true;
    answerComplete = paused = done = false;
  }

  CURL* Prepare() {
    CURL* handle = BSS::NewTransfer();
    curl_easy_setopt(handle, CURLOPT_USERAGENT, agent.c_str());
    curl_easy_setopt(handle, CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
    curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, static_cast<long>(connectSec));
    curl_easy_setopt(handle, CURLOPT_LOW_SPEED_LIMIT, stallSec ? 1L : 0L);
    curl_easy_setopt(handle, CURLOPT_LOW_SPEED_TIME, static_cast<long>(stallSec));
    curl_easy_setopt(handle, CURLOPT_TIMEOUT, static_cast<long>(totalSec));
    return handle;
  }

  void Begin(CURL* handle) {
    done = curl_multi_add_handle(multi, handle) != CURLM_OK;
    result = done ? CURLE_FAILED_INIT : CURLE_OK;
  }

  // Works until the condition holds or the transfer has ended.
  template <class F>
  void Drive(CURL* handle, F enough) {
    while (!done && !enough()) {
      int running = 0;
      curl_multi_perform(multi, &running);
      int left = 0;
      while (const CURLMsg* message = curl_multi_info_read(multi, &left)) {
        if (message->msg != CURLMSG_DONE || message->easy_handle != handle) continue;
        result = message->data.result;
        done = true;
      }
      if (cancelled && !done) {
        result = CURLE_ABORTED_BY_CALLBACK;
        done = true;
      }
      if (!done && !enough()) curl_multi_poll(multi, nullptr, 0, 1000, nullptr);
    }
  }

  static std::size_t OnBody(char* to, std::size_t size, std::size_t count, void* self) {
    return static_cast<StateT*>(self)->NextOfBody(to, size * count);
  }
  std::size_t NextOfBody(char* to, std::size_t room) {
    if (replayed < replay.size()) {
      const std::size_t again = replay.copy(to, room, replayed);
      replayed += again;
      return again;
    }
    const std::size_t read = body ? body(to, room) : 0;
    canReplay = canReplay && replay.size() + read <= LONGEST_REPLAY;
    if (canReplay)
      replay.append(to, read);
    else
      replay.clear();
    replayed = replay.size();
    return read;
  }
  static int OnSeek(void* self, curl_off_t offset, int origin) {
    auto& state = *static_cast<StateT*>(self);
    if (origin != SEEK_SET || offset != 0) return CURL_SEEKFUNC_CANTSEEK;
    if (!state.canReplay && (!state.restart || !state.restart())) return CURL_SEEKFUNC_CANTSEEK;
    state.replayed = 0;
    return CURL_SEEKFUNC_OK;
  }

  static std::size_t OnHeader(char* text, std::size_t size, std::size_t count, void* self) {
    auto& state = *static_cast<StateT*>(self);
    if (++state.headerLines > MOST_HEADERS) return 0;  // ends the transfer
    state.AddHeader({text, size * count});
    return size * count;
  }
  void AddHeader(std::string_view line) {
    while (!line.empty() && std::strchr(" \r\n", line.back())) line.remove_suffix(1);
    if (line.starts_with("HTTP/")) answered.clear();
    const std::size_t colon = line.find(':');
    if (colon != line.npos) {
      const std::size_t value = std::min(line.find_first_not_of(' ', colon + 1), line.size());
      answered[Lower(std::string(line.substr(0, colon)))] = line.substr(value);
    }
    const long status = Status();
    const bool challenge =
        (status == 401 || status == 407) && !user.empty();  // may be answered, and then there is another status
    if (line.empty() && status >= 200 && !challenge) answerComplete = true;
  }
  long Status() const {
    long status = 0;
    if (easy) curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
    return status;
  }

  static std::size_t OnReceived(char* data, std::size_t size, std::size_t count, void* self) {
    auto& state = *static_cast<StateT*>(self);
    state.answerComplete = true;
    if (state.received.size() >= READ_AHEAD) {
      state.paused = true;
      return CURL_WRITEFUNC_PAUSE;
    }
    state.received.append(data, size * count);
    return size * count;
  }

  static int OnStep(void* self, curl_off_t, curl_off_t, curl_off_t total, curl_off_t sent) {
    const auto& state = *static_cast<const StateT*>(self);
    return state.cancelled ||
           (state.step && !state.step(static_cast<std::uint64_t>(sent), static_cast<std::uint64_t>(total)));
  }

  static curl_socket_t OnOpenSocket(void* self, curlsocktype, curl_sockaddr* address) {
    int& reached = static_cast<StateT*>(self)->reached;
    char byte;
    if (reached >= 0 && recv(reached, &byte, 1, MSG_PEEK | MSG_DONTWAIT) < 0 && errno == EAGAIN)
      return std::exchange(reached, -1);
    static_cast<StateT*>(self)->DropReached();  // the server has closed it meanwhile
    return socket(address->family, address->socktype | SOCK_CLOEXEC, address->protocol);
  }
  static int OnSocketReady(void*, curl_socket_t socket, curlsocktype) {
    sockaddr_storage peer;
    socklen_t size = sizeof peer;
    return getpeername(socket, reinterpret_cast<sockaddr*>(&peer), &size) == 0 ? CURL_SOCKOPT_ALREADY_CONNECTED
                                                                               : CURL_SOCKOPT_OK;
  }
};

HttpSessionC::HttpSessionC(const char* agent) : m(std::make_shared<StateT>()) { m->agent = agent; }
HttpSessionC::~HttpSessionC() = default;

bool HttpSessionC::Connect(const char* host, unsigned port, const char* user, const char* password, bool tls) {
  m->CloseRequest();
  m->DropReached();
  m->cancelled = false;
  m->user = user ? user : "";
  explicit_bzero(m->password.data(), m->password.size());
  m->password = password ? password : "";
  m->login = CURLAUTH_BASIC | CURLAUTH_DIGEST;
  m->base = (tls ? "https://" : "http://") + std::string(host) + ":" + std::to_string(port);
  CURL* probe = m->Prepare();
  curl_easy_setopt(probe, CURLOPT_URL, m->base.c_str());
  curl_easy_setopt(probe, CURLOPT_CONNECT_ONLY, 1L);
  m->Begin(probe);
  m->Drive(probe, [] { return false; });
  const bool ok = m->result == CURLE_OK;
  // The library does not go on with a connection made this way. A plain one is handed over; one with TLS is made anew.
  curl_socket_t socket = CURL_SOCKET_BAD;
  if (ok && !tls && curl_easy_getinfo(probe, CURLINFO_ACTIVESOCKET, &socket) == CURLE_OK && socket != CURL_SOCKET_BAD)
    m->reached = dup(socket);
  curl_multi_remove_handle(m->multi, probe);
  curl_easy_cleanup(probe);
  m->done = false;
  return ok;
}

bool HttpSessionC::Send(const char* verb, const char* path, const char* headers, SourceT body, std::uint64_t size,
                        StepT step, RestartT restart) {
  m->CloseRequest();
  if (m->base.empty() || HasLineBreak(verb) || HasLineBreak(path) || *path != '/') {
    m->result = CURLE_URL_MALFORMAT;
    return false;
  }
  m->body = std::move(body);
  m->step = std::move(step);
  m->restart = std::move(restart);
  StateT* state = m.get();
  CURL* easy = state->easy = state->Prepare();
  bool typed = false;
  std::istringstream lines(headers ? headers : "");
  for (std::string line; std::getline(lines, line);) {
    if (line.ends_with('\r')) line.pop_back();
    const std::string name = Lower(line.substr(0, line.find(':')));
    if (line.empty() || name == "content-length") continue;
    typed = typed || name == "content-type";
    if (line.ends_with(':')) line.back() = ';';  // how the library is told to send it without a value
    state->headers = curl_slist_append(state->headers, line.c_str());
  }
  curl_easy_setopt(easy, CURLOPT_URL, (state->base + path).c_str());
  curl_easy_setopt(easy, CURLOPT_PATH_AS_IS, 1L);
  if (std::string_view(verb) == "HEAD") {
    curl_easy_setopt(easy, CURLOPT_NOBODY, 1L);
  } else if (size > 0) {
    if (size <= LONGEST_REPLAY)
      state->headers = curl_slist_append(state->headers, "Expect:");  // no waiting for a server that says nothing first
    curl_easy_setopt(easy, CURLOPT_UPLOAD, 1L);
    curl_easy_setopt(easy, CURLOPT_INFILESIZE_LARGE, static_cast<curl_off_t>(size));
    curl_easy_setopt(easy, CURLOPT_READFUNCTION, StateT::OnBody);
    curl_easy_setopt(easy, CURLOPT_READDATA, state);
    curl_easy_setopt(easy, CURLOPT_SEEKFUNCTION, StateT::OnSeek);
    curl_easy_setopt(easy, CURLOPT_SEEKDATA, state);
  } else if (std::string_view(verb) == "POST" || std::string_view(verb) == "PUT") {
    curl_easy_setopt(easy, CURLOPT_POSTFIELDS, "");
    if (!typed) state->headers = curl_slist_append(state->headers, "Content-Type:");
  }
  curl_easy_setopt(easy, CURLOPT_CUSTOMREQUEST, verb);
  curl_easy_setopt(easy, CURLOPT_HTTPHEADER, state->headers);
  if (!state->user.empty()) {
    curl_easy_setopt(easy, CURLOPT_HTTPAUTH, state->login);
    curl_easy_setopt(easy, CURLOPT_USERNAME, state->user.c_str());
    curl_easy_setopt(easy, CURLOPT_PASSWORD, state->password.c_str());
  }
  curl_easy_setopt(easy, CURLOPT_HEADERFUNCTION, StateT::OnHeader);
  curl_easy_setopt(easy, CURLOPT_HEADERDATA, state);
  curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, StateT::OnReceived);
  curl_easy_setopt(easy, CURLOPT_WRITEDATA, state);
  curl_easy_setopt(easy, CURLOPT_NOPROGRESS, 0L);
  curl_easy_setopt(easy, CURLOPT_XFERINFOFUNCTION, StateT::OnStep);
  curl_easy_setopt(easy, CURLOPT_XFERINFODATA, state);
  if (state->reached >= 0) {
    curl_easy_setopt(easy, CURLOPT_OPENSOCKETFUNCTION, StateT::OnOpenSocket);
    curl_easy_setopt(easy, CURLOPT_OPENSOCKETDATA, state);
    curl_easy_setopt(easy, CURLOPT_SOCKOPTFUNCTION, StateT::OnSocketReady);
  }
  state->Begin(easy);
  state->Drive(easy, [state] { return state->answerComplete; });
  curl_off_t taken = 0;
  curl_easy_getinfo(easy, CURLINFO_SIZE_UPLOAD_T, &taken);
  if (static_cast<std::uint64_t>(taken) < size)
    curl_easy_setopt(easy, CURLOPT_FORBID_REUSE, 1L);  // answered early: the server may still wait for the rest
  state->body = nullptr;
  state->step = nullptr;
  state->restart = nullptr;
  long offered = 0;
  curl_easy_getinfo(easy, CURLINFO_HTTPAUTH_AVAIL, &offered);
  if (offered == CURLAUTH_BASIC)
    state->login = CURLAUTH_BASIC;  // from now on without being asked, so that nothing is sent twice
  return GetStatus() != 0 && (state->answerComplete || state->result == CURLE_OK);
}

unsigned HttpSessionC::GetStatus() const { return static_cast<unsigned>(m->Status()); }

std::string HttpSessionC::GetHeader(const char* name) const {
  const auto found = m->answered.find(Lower(name));
  return found == m->answered.end() ? std::string() : found->second;
}

std::size_t HttpSessionC::Read(char* data, std::size_t size) {
  if (!m->easy || size == 0) return 0;
  if (m->received.empty()) {
    if (std::exchange(m->paused, false)) curl_easy_pause(m->easy, CURLPAUSE_CONT);
    m->Drive(m->easy, [state = m.get()] { return !state->received.empty(); });
  }
  const std::size_t read = m->received.copy(data, size);
  m->received.erase(0, read);
  return read;
}

void HttpSessionC::CloseRequest() { m->CloseRequest(); }
unsigned HttpSessionC::GetLastError() const { return m->result; }

void HttpSessionC::SetLimits(unsigned connectSec, unsigned stallSec, unsigned totalSec) {
  m->connectSec = connectSec;
  m->stallSec = stallSec;
  m->totalSec = totalSec;
}

void HttpSessionC::Cancel() {
  m->cancelled = true;
  curl_multi_wakeup(m->multi);
}
}
