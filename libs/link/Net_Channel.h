#pragma once
#include "app/Controls.h"
#include "brannlib/run/IO_SerialPorts.h"

namespace Net {
enum class TransportT { Device, Interface, TcpServer, TcpClient, Udp, Serial };

struct ChannelSettingsS {
  TransportT transport = TransportT::Device;
  StringC device = L"RS232";                                                                  // Device
  ABL::ApplRemoteInterfaceC::ApplInterfaceT interface = ABL::ApplRemoteInterfaceC::AI_Port2;  // Interface
  // Numbers with dots, never a name. TcpServer: the own address where it listens, 0.0.0.0 for all. TcpClient, Udp: the
  // peer's.
  StringC address = L"127.0.0.1";
  uint16_t port = 5001;  // Udp: the peer's, and the own one when it is free and the peer is on another machine
  StringC serialPort;    // "COM3"
  IO::RS232::PortSettings line;

  bool operator==(const ChannelSettingsS&) const;
};

// Bytes to and from one peer. It belongs to the user-interface thread and never keeps it waiting.
//
// Who may speak: over UDP only the configured peer; a server listens at its own address alone, and a peer from another
// machine has to be admitted. A second peer waits, unread, until the first has gone.
class ChannelC {
 public:
  enum EventT {
    CE_ClientConnected = 1,  // to this server
    CE_ClientGone,
    CE_Connected,  // this end reached its peer, or has its port
    CE_Gone,
    CE_Data,
    CE_NotReached,  // tried in vain; the next attempt follows
    CE_Stranger     // waits for Admit
  };

  ChannelC();
  ~ChannelC();
  ChannelC(const ChannelC&) = delete;
  ChannelC& operator=(const ChannelC&) = delete;

  // Goes on until Close: every 5 seconds it dials, or looks for its port, again. False: there is no such port now or it
  // is taken; with an address or a port that cannot exist it stays closed. The same settings again change nothing, the
  // peer stays, unless the user has given the interface another port.
  bool Open(ChannelSettingsS);
  void Close();  // what waits still goes out, unless the peer is slow to take it. No event comes any more
  bool IsOpen() const;
  bool IsConnected() const;
  StringC GetPeerAddress() const;  // also of the one that waits for Admit; empty where there are no addresses
  void Admit(bool);                // the answer to CE_Stranger; false sends it away

  // Queued, goes out whole; over UDP each call is one packet. False: no peer, or 64 KiB wait already. A peer that takes
  // nothing for 5 seconds is cut off.
  bool Send(std::string_view);
  std::string TakeReceived();   // everything since the last call. At most 64 KiB wait, then the peer has to
  OBS::SubjectC& GetSubject();  // (EventT, 0)

 private:
  struct StateS;
  std::shared_ptr<StateS> m_state;
};
}
