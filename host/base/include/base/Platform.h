#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace PLT {
struct MemoryStatusT {
  uint64_t availPhys, totalPhys, availVirtual, availPageFile;
  unsigned loadPercent;
};

// 0 when unknown
bool GetMemoryStatus(MemoryStatusT&);
uint64_t GetWorkingSet();
bool IsOnline();  // a route to the outside exists; tests override it
// > 32 started; 2 no file, 3 no path, 31 no program
int ShellOpen(const StringC& file, const StringC& arguments, const char* verb = "open");
// <root>/config/registry.txt; absent: false
bool ReadRegistry(const char* key, const char* valueName, StringC&);
// names relative to base; deflate
bool ZipFolder(const StringC& archive, const std::vector<StringC>& paths, const StringC& base);
bool ListSerialPorts(std::vector<std::pair<StringC, int>>& nameAndNumber);  // sorted by number
// false: minimise (RSC::Sinks); DeskLink changes places with its PC program
void ShowMainWindow(bool restore);

// one connection, one exchange at a time, blocking; libcurl
class HttpSessionC {
 public:
  explicit HttpSessionC(const char* agent);
  ~HttpSessionC();
  HttpSessionC(const HttpSessionC&) = delete;
  HttpSessionC& operator=(const HttpSessionC&) = delete;
  // reaches the server, sends nothing
  bool Connect(const char* host, unsigned port, const char* user, const char* password, bool tls);
  // false: abort
  using SourceT = std::function<size_t(char*, size_t)>;
  using StepT = std::function<bool(uint64_t sent, uint64_t total)>;
  // headers: lines with CR LF
  bool Send(const char* verb, const char* path, const char* headers, SourceT body, uint64_t size, StepT = {});
  // of the response; any case, "" without it
  unsigned GetStatus() const;
  std::string GetHeader(const char* name) const;
  size_t Read(char*, size_t);  // of the body as it arrives; 0: its end, or a failure that GetLastError tells
  void CloseRequest();
  unsigned GetLastError() const;
  // start 30, 60 without a byte, 0: no limit. Real time
  void SetLimits(unsigned connectSec, unsigned stallSec, unsigned totalSec);
  void Cancel();  // any thread: the call under way fails at once, and the next ones until Connect

 private:
  struct StateT;
  std::shared_ptr<StateT> m;
};

// TCP client, TCP listener, UDP; IPv4; never raises a signal when the peer is gone
class SocketC {
 public:
  enum KindT { TcpClient, TcpServer, Udp };

  explicit SocketC(KindT);
  ~SocketC();
  SocketC(const SocketC&) = delete;
  SocketC& operator=(const SocketC&) = delete;
  // 0, or the error number; a connect under way counts as 0. A listener without host: every address
  int Open(const char* host, unsigned port, bool nonBlocking);
  // null: nobody waits
  int WaitConnected(unsigned ms);
  std::unique_ptr<SocketC> Accept();
  // bytes; 0 closed by the peer; -1 error, see GetLastError
  int Send(const void*, size_t);
  int Receive(void*, size_t);
  bool WaitReadable(unsigned ms);
  bool IsOpen() const;
  void Close();
  int GetLastError() const;
  bool WouldBlock() const;

 private:
  int Fail(int error);
  KindT m_kind;
  int m_socket = -1, m_error = 0;
};

class SerialPortC {
 public:
  struct SettingsT {
    int baud = 9600, dataBits = 8, parity = 0 /*none, odd, even*/, stopBits = 0 /*1, 2*/,
        flow = 0 /*none, hardware, software*/;
  };

  SerialPortC();
  ~SerialPortC();
  SerialPortC(const SerialPortC&) = delete;
  SerialPortC& operator=(const SerialPortC&) = delete;
  bool Open(const char* port, const SettingsT&);  // "COM3", also with the prefix "\\.\"
  int Write(const void*, size_t);
  int Read(void*, size_t, unsigned waitMs);
  bool WaitForData(unsigned ms);
  void Purge();
  void Close();

 private:
  int m_port = -1;
};
}
