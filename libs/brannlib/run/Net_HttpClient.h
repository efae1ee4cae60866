#pragma once
#include "base/Std.h"
#include "brannlib/run/GUIEx_Progress.h"

namespace Net {
using HttpResponseT = int;  // the server's status, or 0 nothing sent, 400 unreadable, 503 not connected

// one connection, one exchange at a time; blocks its thread
class HttpClient {
 public:
  enum StateT { State_Disconnected = 0, State_Idle = 1, State_Sent = 2 };

  explicit HttpClient(const std::string& agent);
  ~HttpClient();
  HttpClient(const HttpClient&) = delete;
  HttpClient& operator=(const HttpClient&) = delete;
  // keeps the open connection when all of it is the same, with a response of status 200 that waits to be
  // read. Without TLS others can read the password: whoever switches it off is to be warned
  void connect(const std::string& host, unsigned port, const char* user, const char* password, bool tls = true);
  // header lines end with CR LF
  void sendRequest(const std::string& path, const std::string& headers, const std::string& body,
                   const std::string& verb);
  // the stream from its start; it must be seekable
  void sendFile(const std::string& path, const std::string& headers, std::istream& body, const std::string& verb,
                GUIEx::ProgressI* = nullptr);
  // ends the exchange. The second, for downloads: true when all of it came and was written
  void readResponse(std::string& out);
  bool readResponse(std::ostream& out, GUIEx::ProgressI* = nullptr);
  // State_Sent only for status 200
  StateT getState() const;
  HttpResponseT getStatusCode() const;
  unsigned getLastError() const;
  std::string getHeader(const char* name) const;
  // cancel from any thread, holds until the next connect
  void setLimits(unsigned connectSec = 30, unsigned stallSec = 60, unsigned totalSec = 0);
  void cancel();
  // EscapePath leaves alone what is escaped already
  static std::string EscapePath(const std::string&);
  static bool SplitUrl(const std::string& url, std::string& host, unsigned& port, std::string& path, bool& tls);

 private:
  struct ConnectionT;
  bool CanSend(const std::string& path, const std::string& verb) const;
  void Finish(bool sent);
  void DropResponse();
  bool Read(const std::function<bool(std::string_view)>& take);
  std::unique_ptr<ConnectionT> m;
};
}
