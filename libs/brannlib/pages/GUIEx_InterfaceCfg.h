#pragma once
#include "base/Std.h"
#include "brannlib/run/IO_SerialPorts.h"
#include "gui/Controller.h"
#include "gui/Model.h"
#include "gui/StandardDialog.h"

namespace GUIEx {
enum InterfaceType {
  IT_ApplRemoteInterfaceByName = 1,
  IT_ApplRemoteInterface = 2,
  IT_Tcp = 3,
  IT_Udp = 4,
  IT_Serial = 5
};

// how an app's link reaches its peer; kept with the configuration set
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
  // Load: what was never stored stays as it is
  virtual void Load();
  virtual void Store();
  virtual void SetDefaults();
  InterfaceType GetInterfaceType() const;
  StringC GetTcpAddress() const;
  StringC GetUdpAddress() const;
  // the port: id 0 when it is not there now
  IO::SerialPortEntry GetSerialPort() const;
  IO::RS232::PortSettings GetSerialSettings() const;

  unsigned GetAppId() const { return m_appId; }

 private:
  StringC GetAddress(int item) const;
  class GModelPersistence GetPersistence() const;
  unsigned m_appId, m_key;
};

// its page, or a tab of a configuration. Writes into the model at once; whoever shows it stores or loads
// afterwards
class InterfaceCfgPage : public GUI::GControllerC {
 public:
  explicit InterfaceCfgPage(GUI::ModelC*);  // texts 12 to 19 of the model's app
  void OnControllerActivated() override;
  void LoadSerialPorts();

 private:
  void TakeFirstOffered(InterfaceCfgModel&, int item);
  GUI::StandardDialogC* m_page = nullptr;
};
}
