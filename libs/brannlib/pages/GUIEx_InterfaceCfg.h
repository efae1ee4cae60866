#pragma once
#include "base/Std.h"
#include "brannlib/run/IO_SerialPorts.h"
#include "gui/Controller.h"
#include "gui/Model.h"
#include "gui/StandardDialog.h"

namespace GUIEx {
// How an app reaches its peer: through an interface of the host, over a network, or through a serial port of its own.
enum InterfaceType {
  IT_ApplRemoteInterfaceByName = 1,
  IT_ApplRemoteInterface = 2,
  IT_Tcp = 3,
  IT_Udp = 4,
  IT_Serial = 5
};

// Interfaces of the host with their names, as far as the connected instrument has them: small ones lack the middle
// ports, old ones the first. The last of them is there in any case.
std::vector<std::pair<int, StringC>> GetRemotePorts();

// The settings of such a link, kept with the configuration set.
class InterfaceCfgModel : public GUI::GModelC {
 public:
  enum ItemT {
    MI_Interface = 1,
    MI_ApplRemoteDeviceName,
    MI_ApplRemoteInterface,
    MI_TcpServer,
    MI_TcpAddress,
    MI_TcpPort,
    MI_UdpAddress,
    MI_UdpPort,
    MI_SerialPort,
    MI_Baudrate,
    MI_Parity,
    MI_DataBits,
    MI_StopBit,
    MI_FlowControl
  };

  InterfaceCfgModel(unsigned appId, unsigned key);
  virtual void Load();  // what was never stored stays as it is
  virtual void Store();
  virtual void SetDefaults();
  InterfaceType GetInterfaceType() const;
  StringC GetTcpAddress() const;  // of the peer; of a server the own one, where it listens
  StringC GetUdpAddress() const;
  IO::SerialPortEntry GetSerialPort() const;  // id 0: it is not there now
  IO::RS232::PortSettings GetSerialSettings() const;

  unsigned GetAppId() const { return m_appId; }

 private:
  StringC GetAddress(int item) const;
  class GModelPersistence GetPersistence() const;
  unsigned m_appId, m_key;
};

// The page for these settings, also as a tab of a configuration. It writes into the model at once; whoever shows it
// stores or loads afterwards.
class InterfaceCfgPage : public GUI::GControllerC {
 public:
  explicit InterfaceCfgPage(GUI::ModelC*);  // texts 12 to 21 of the model's app
  void OnControllerActivated() override;

 private:
  void LoadSerialPorts();
  void OfferMissingPort(const InterfaceCfgModel&);
  void TakeFirstOffered(InterfaceCfgModel&, int item);
  GUI::StandardDialogC* m_page = nullptr;
};
}
