#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace PLT {
// ---- The computer below the program

struct MemoryStatusT {
  uint64_t availPhys, totalPhys, availVirtual, availPageFile;
  unsigned loadPercent;
};

bool GetMemoryStatus(MemoryStatusT&);
uint64_t GetWorkingSet();  // bytes that the program uses; 0: unknown
bool IsOnline();           // there is a route to the outside
// Opens a document or an address with the program that the user has for it, never as a program itself: photos and
// reports come from anywhere. Above 32: started. 2 no file, 3 no path, 31 no program.
int ShellOpen(const StringC& file);
// Runs a program of this device; the same answers. Arguments are separated by blanks, "..." holds one with blanks.
int StartProgram(const StringC& file, const StringC& arguments = {});
// A value of <root>/config/registry.txt; false: it has none.
bool ReadRegistry(const char* key, const char* valueName, StringC&);
// Files and whole folders; their names in the archive begin below `base`.
bool ZipFolder(const StringC& archive, const std::vector<StringC>& paths, const StringC& base);
bool ListSerialPorts(std::vector<std::pair<StringC, int>>& nameAndNumber);  // by number
StringC DescribeSerialPort(int number);  // the adapter: "FT232R USB UART"; the device's file for a port without one
void ShowMainWindow(bool restore);       // false: out of the way

// ---- Connections

// HTTP with one server, one exchange at a time: Connect, Send, Read until 0, CloseRequest. Each call waits.
class HttpSessionC {
 public:
  explicit HttpSessionC(const char* agent);
  ~HttpSessionC();
  HttpSessionC(const HttpSessionC&) = delete;
  HttpSessionC& operator=(const HttpSessionC&) = delete;

  // Reaches the server and sends nothing yet.
  bool Connect(const char* host, unsigned port, const char* user, const char* password, bool tls);

  using SourceT = std::function<size_t(char*, size_t)>;              // gives the body, piece by piece
  using StepT = std::function<bool(uint64_t sent, uint64_t total)>;  // false: the user has had enough
  using RestartT = std::function<bool()>;                            // false: the source cannot begin again
  // Returns with the head of the answer; none of the functions is called after that. The headers are lines that end
  // with CR LF. A server that asks for a login may want the body twice: one above 1 MiB is then read again from the
  // source.
  bool Send(const char* verb, const char* path, const char* headers, SourceT body, uint64_t size, StepT = {},
            RestartT = {});

  // ---- The answer

  unsigned GetStatus() const;
  std::string GetHeader(const char* name) const;  // whatever its case; "": it has none
  size_t Read(char*, size_t);  // the body as it comes in. 0: its end, or a failure that GetLastError tells
  void CloseRequest();
  unsigned GetLastError() const;

  // Seconds until it is connected, without a byte, and in all; 0: no limit. At the start 30, 60, 0. Always real time.
  void SetLimits(unsigned connectSec, unsigned stallSec, unsigned totalSec);
  void Cancel();  // any thread: the call under way fails at once, and so do the next ones until Connect

 private:
  struct StateT;
  std::shared_ptr<StateT> m;
};

// One end of a connection over IPv4. A peer that goes away shows in the answers; one that vanished without a word,
// after some 15 seconds.
class SocketC {
 public:
  enum KindT { TcpClient, TcpServer, Udp };

  explicit SocketC(KindT);
  ~SocketC();
  SocketC(const SocketC&) = delete;
  SocketC& operator=(const SocketC&) = delete;

  // 0, or the error number. A server without a host listens on every address. Non-blocking, 0 may mean that the
  // connection is still being made: WaitConnected answers likewise when it is there. Udp takes packets of that host and
  // port alone; with a local port of its own the peer may speak first. On one machine the two need different ports.
  int Open(const char* host, unsigned port, bool nonBlocking, unsigned localPort = 0);
  int WaitConnected(unsigned ms);
  StringC GetPeerAddress() const;     // "192.168.0.7", also after Accept; empty: no other end
  std::unique_ptr<SocketC> Accept();  // the next peer of a server; null: nobody waits
  bool IsOpen() const;
  void Close();

  // Both answer the number of bytes; 0: the peer has closed; -1: GetLastError tells why, or WouldBlock is true.
  int Send(const void*, size_t);
  int Receive(void*, size_t);
  bool WaitReadable(unsigned ms);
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
    int baud = 9600, dataBits = 8;
    int parity = 0;    // 0 none, 1 odd, 2 even
    int stopBits = 0;  // 0 one, 1 two
    int flow = 0;      // 0 none, 1 hardware, 2 software
  };

  SerialPortC();
  ~SerialPortC();
  SerialPortC(const SerialPortC&) = delete;
  SerialPortC& operator=(const SerialPortC&) = delete;

  bool Open(const char* port, const SettingsT&);  // "COM3", also with "\\.\" in front
  void Close();
  int Write(const void*, size_t);
  int Read(void*, size_t, unsigned waitMs);
  bool WaitForData(unsigned ms);

 private:
  int m_port = -1;
};
}
