#pragma once
#include "base/Std.h"
#include "brannlib/run/GUIEx_Progress.h"

namespace Net {
// The status of the server, or 0 nothing sent, 400 unreadable, 503 not connected.
using HttpResponseT = int;

// One connection to a server, with one exchange at a time. Each call blocks its thread.
class HttpClient {
 public:
  enum StateT { State_Disconnected = 0, State_Idle = 1, State_Sent = 2 };

  explicit HttpClient(const std::string& agent);
  ~HttpClient();
  HttpClient(const HttpClient&) = delete;
  HttpClient& operator=(const HttpClient&) = delete;
  // Keeps the open connection when all of it is the same, with a response of status 200 that waits to be read. Without
  // TLS others can read the password: whoever switches it off is to be warned.
  void connect(const std::string& host, unsigned port, const char* user, const char* password, bool tls = true);
  // Header lines end with CR LF.
  void sendRequest(const std::string& path, const std::string& headers, const std::string& body,
                   const std::string& verb);
  // The stream from its start. It must be seekable: a login that comes late wants it once more.
  void sendFile(const std::string& path, const std::string& headers, std::istream& body, const std::string& verb,
                GUIEx::ProgressI* = nullptr);
  // Ends the exchange. Empty when the answer is longer than 64 MB.
  void readResponse(std::string& out);
  // The same, for downloads. True when all of it came and was written.
  bool readResponse(std::ostream& out, GUIEx::ProgressI* = nullptr);
  StateT getState() const;  // State_Sent only for status 200
  HttpResponseT getStatusCode() const;
  unsigned getLastError() const;
  std::string getHeader(const char* name) const;
  void setLimits(unsigned connectSec = 30, unsigned stallSec = 60, unsigned totalSec = 0);  // seconds; 0: none
  void cancel();                                      // from any thread; holds until the next connect
  static std::string EscapePath(const std::string&);  // leaves alone what is escaped already
  // False: not http or https, or not well formed.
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
