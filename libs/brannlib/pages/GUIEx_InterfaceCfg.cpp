#include "brannlib/pages/GUIEx_InterfaceCfg.h"

#include "app/Controls.h"
#include "base/HostTexts.h"
#include "brannlib/jobs/GUIEx_GModelPersistence.h"
#include "brannlib/pages/GUIEx_Containers.h"
#include "brannlib/run/GUIEx_SleepTimer.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "gui/Application.h"
#include "measure/Sensor.h"

namespace GUIEx {
namespace {
using GUI::ComboLineCtrlC;
using ModelT = InterfaceCfgModel;
using SerialT = IO::RS232;
enum { DLG_Interface = 1, CONFIG_SET = 1, VERSION = 2, LONGEST_DEVICE_NAME = 16, LAST_PORT = 65535 };
enum AppTextT : unsigned {
  P_GUIEX_APP_DEVICE = 12,
  P_GUIEX_APP_INTERFACE,
  P_GUIEX_INTERFACE,
  V_GUIEX_TCPIP,
  P_GUIEX_SERVER,
  V_GUIEX_UDP,
  V_GUIEX_SERIAL,
  P_GUIEX_SERIAL_PORT,
  V_GUIEX_MISSING_PORT,
  L_GUIEX_NETWORK
};
}

// ---- InterfaceCfgModel

InterfaceCfgModel::InterfaceCfgModel(unsigned appId, unsigned key) : m_appId(appId), m_key(key) {
  const std::map<int, ValueTypeT> others = {{MI_ApplRemoteDeviceName, VT_WString},
                                            {MI_TcpServer, VT_Boolean},
                                            {MI_TcpAddress, VT_Long},
                                            {MI_UdpAddress, VT_Long}};
  for (int item = MI_Interface; item <= MI_FlowControl; ++item) {
    const auto other = others.find(item);
    QTN_ASSERT(AddItem(item, other == others.end() ? VT_UShort : other->second));
  }
  InterfaceCfgModel::SetDefaults();
}

void InterfaceCfgModel::SetDefaults() {
  const std::int32_t thisDevice = GUI::EditIpCtrlC::IpStringToNum(L"127.0.0.1");
  const SerialT::PortSettings serial;
  SetItemVal(MI_Interface, IT_ApplRemoteInterfaceByName);
  SetItemVal(MI_ApplRemoteDeviceName, L"RS232");
  SetItemVal(MI_ApplRemoteInterface, ABL::ApplRemoteInterfaceC::AI_ParlanceMode);
  SetItemVal(MI_TcpServer, false);
  for (const int item : {MI_TcpAddress, MI_UdpAddress}) SetItemVal(item, thisDevice);
  for (const int item : {MI_TcpPort, MI_UdpPort}) SetItemVal(item, 5001);
  SetItemEmpty(MI_SerialPort);
  SetItemVal(MI_Baudrate, serial.baudrate);
  SetItemVal(MI_Parity, serial.parity);
  SetItemVal(MI_DataBits, serial.dataBits);
  SetItemVal(MI_StopBit, serial.stopBit);
  SetItemVal(MI_FlowControl, serial.flowControl);
}

GModelPersistence InterfaceCfgModel::GetPersistence() const {
  GModelPersistence cfg(m_appId, m_key, CONFIG_SET);
  cfg.AddItem(MI_Interface, IT_ApplRemoteInterfaceByName, IT_Serial).AddItem(MI_ApplRemoteDeviceName);
  cfg.AddItem(MI_ApplRemoteInterface, ABL::ApplRemoteInterfaceC::AI_Port1, ABL::ApplRemoteInterfaceC::AI_ParlanceMode);
  cfg.AddItem(MI_TcpServer).AddItem(MI_TcpAddress).AddItem(MI_TcpPort, 1, LAST_PORT);
  cfg.AddItem(MI_UdpAddress).AddItem(MI_UdpPort, 1, LAST_PORT).AddItem(MI_SerialPort);
  cfg.AddItem(MI_Baudrate, SerialT::eBaudrate1200, SerialT::eBaudrate921600);
  cfg.AddItem(MI_Parity, SerialT::eParityNone, SerialT::eParityOdd);
  cfg.AddItem(MI_DataBits, SerialT::eDataBits6, SerialT::eDataBits8);
  cfg.AddItem(MI_StopBit, SerialT::eStopbit1, SerialT::eStopbit2);
  return cfg.AddItem(MI_FlowControl, SerialT::eFlowHardware, SerialT::eFlowNone);
}

void InterfaceCfgModel::Load() {
  const UTLEx::TraceScope trace("GUIEx::InterfaceCfgModel::Load");
  GetPersistence().Load(this, VERSION);
}
void InterfaceCfgModel::Store() {
  const UTLEx::TraceScope trace("GUIEx::InterfaceCfgModel::Store");
  GModelPersistence cfg = GetPersistence();
  QTN_ASSERT(cfg.Store(this, VERSION));
}

InterfaceType InterfaceCfgModel::GetInterfaceType() const {
  InterfaceType type{};
  QTN_ASSERT(GetItemVal(MI_Interface, type));
  return type;
}

StringC InterfaceCfgModel::GetAddress(int item) const {
  std::int32_t ipNum = 0;
  return QTN_ASSERT(GetItemVal(item, ipNum)) ? GUI::EditIpCtrlC::IpNumToString(ipNum) : StringC();
}
StringC InterfaceCfgModel::GetTcpAddress() const { return GetAddress(MI_TcpAddress); }
StringC InterfaceCfgModel::GetUdpAddress() const { return GetAddress(MI_UdpAddress); }

IO::SerialPortEntry InterfaceCfgModel::GetSerialPort() const {
  int number = 0;
  if (!GetItemVal(MI_SerialPort, number)) return {};
  for (const IO::SerialPortEntry& port : IO::EnumerateSerialPorts()) {
    if (port.id == number) return port;
  }
  return {};
}

SerialT::PortSettings InterfaceCfgModel::GetSerialSettings() const {
  SerialT::PortSettings settings;
  GetItemVal(MI_Baudrate, settings.baudrate);
  GetItemVal(MI_Parity, settings.parity);
  GetItemVal(MI_DataBits, settings.dataBits);
  GetItemVal(MI_StopBit, settings.stopBit);
  GetItemVal(MI_FlowControl, settings.flowControl);
  return settings;
}

// ---- the page

namespace {
class InterfaceCfgDlg : public GUI::StandardDialogC {
 public:
  explicit InterfaceCfgDlg(unsigned appId) {
    const auto own = [appId](unsigned token) { return StringC(appId, token); };
    const auto host = [](unsigned token) { return HostText(token); };
    m_kind = KeepCtrl(std::make_unique<ComboBoxContainerCtrl>());
    m_kind->SetId(ModelT::MI_Interface);
    m_kind->SetCaption(host(HOST_Interface));
    Offer(m_kind, {{own(P_GUIEX_APP_DEVICE), IT_ApplRemoteInterfaceByName},
                   {own(P_GUIEX_APP_INTERFACE), IT_ApplRemoteInterface},
                   {own(V_GUIEX_TCPIP), IT_Tcp},
                   {own(V_GUIEX_UDP), IT_Udp},
                   {own(V_GUIEX_SERIAL), IT_Serial}});

    Add(IT_ApplRemoteInterfaceByName, ModelT::MI_ApplRemoteDeviceName, own(P_GUIEX_APP_DEVICE),
        ComboLineCtrlC::IC_String)
        ->GetStringInputCtrl()
        ->SetCharsCountMax(LONGEST_DEVICE_NAME);
    auto* remote = Add(IT_ApplRemoteInterface, ModelT::MI_ApplRemoteInterface, own(P_GUIEX_INTERFACE),
                       ComboLineCtrlC::IC_ComboBox);
    for (const auto& [port, text] : GetRemotePorts()) remote->GetComboBoxInputCtrl()->AddItem(text, port);

    auto* server = m_kind->AddChoiceControl(std::make_unique<GUI::CheckBoxCtrlC>(), IT_Tcp);
    server->SetId(ModelT::MI_TcpServer);
    server->SetText(own(P_GUIEX_SERVER));
    Add(IT_Tcp, ModelT::MI_TcpAddress, host(HOST_IPAddress), ComboLineCtrlC::IC_IpAddress);
    AddPort(IT_Tcp, ModelT::MI_TcpPort);
    for (const InterfaceType network : {IT_Tcp, IT_Udp})
      m_kind->AddChoiceControl(std::make_unique<GUI::TextCtrlC>(), network)->SetText(own(L_GUIEX_NETWORK));
    Add(IT_Udp, ModelT::MI_UdpAddress, host(HOST_IPAddress), ComboLineCtrlC::IC_IpAddress);
    AddPort(IT_Udp, ModelT::MI_UdpPort);

    const auto choice = [&](int item, const StringC& caption) {
      return Add(IT_Serial, item, caption, ComboLineCtrlC::IC_ComboBox);
    };
    choice(ModelT::MI_SerialPort, own(P_GUIEX_SERIAL_PORT));
    Offer(choice(ModelT::MI_Baudrate, host(HOST_BaudRate)), {{host(HOST_Baud1200), SerialT::eBaudrate1200},
                                                             {host(HOST_Baud2400), SerialT::eBaudrate2400},
                                                             {host(HOST_Baud4800), SerialT::eBaudrate4800},
                                                             {host(HOST_Baud9600), SerialT::eBaudrate9600},
                                                             {host(HOST_Baud19200), SerialT::eBaudrate19200},
                                                             {host(HOST_Baud38400), SerialT::eBaudrate38400},
                                                             {host(HOST_Baud56000), SerialT::eBaudrate56000},
                                                             {host(HOST_Baud57600), SerialT::eBaudrate57600},
                                                             {host(HOST_Baud115200), SerialT::eBaudrate115200},
                                                             {host(HOST_Baud230400), SerialT::eBaudrate230400},
                                                             {host(HOST_Baud921600), SerialT::eBaudrate921600}});
    Offer(choice(ModelT::MI_Parity, host(HOST_Parity)), {{host(HOST_None), SerialT::eParityNone},
                                                         {host(HOST_Even), SerialT::eParityEven},
                                                         {host(HOST_Odd), SerialT::eParityOdd}});
    Offer(choice(ModelT::MI_DataBits, host(HOST_DataBits)),
          {{L"6", SerialT::eDataBits6}, {L"7", SerialT::eDataBits7}, {L"8", SerialT::eDataBits8}});
    Offer(choice(ModelT::MI_StopBit, host(HOST_StopBits)), {{L"1", SerialT::eStopbit1}, {L"2", SerialT::eStopbit2}});
    Offer(choice(ModelT::MI_FlowControl, host(HOST_FlowControl)),
          {{host(HOST_RtsCts), SerialT::eFlowHardware}, {host(HOST_None), SerialT::eFlowNone}});
    m_kind->AddToDialog(this, true);
  }

 private:
  static std::unique_ptr<ComboLineCtrlC> Line(int id, const StringC& caption, int kind) {
    auto line = std::make_unique<ComboLineCtrlC>(kind);
    line->SetId(id);
    line->SetCaption(caption);
    return line;
  }
  ComboLineCtrlC* Add(InterfaceType type, int id, const StringC& caption, int kind) {
    return m_kind->AddChoiceControl(Line(id, caption, kind), type);
  }
  void AddPort(InterfaceType type, int id) {
    Add(type, id, HostText(HOST_Port), ComboLineCtrlC::IC_Int)->GetIntInputCtrl()->SetRange(1, LAST_PORT);
  }
  static void Offer(ComboLineCtrlC* line, const std::vector<std::pair<StringC, int>>& entries) {
    for (const auto& [text, value] : entries) line->GetComboBoxInputCtrl()->AddItem(text, value);
  }

  ComboBoxContainerCtrl* m_kind;
};
}

std::vector<std::pair<int, StringC>> GetRemotePorts() {
  using PortT = ABL::ApplRemoteInterfaceC;
  std::vector<std::pair<int, StringC>> ports;
  TPI::InstrumentInfoC instrument;
  const bool isConnected = instrument.Get();
  UTLEx::ThisAppC::Log().Write(4, "InstrumentFamily: %s", instrument.GetFamily());
  if (!(instrument.GetFamily() == L"RV40"))
    ports = {{PortT::AI_Port2, HostText(HOST_Port2)}, {PortT::AI_Port3, HostText(HOST_Port3)}};
  int type = 0;
  const bool isOld = !instrument.GetTypeNumber(type);  // also without a connection: then both are offered
  if (isOld) ports.emplace_back(PortT::AI_ParlanceMode, HostText(HOST_ParlanceMode));
  if (!isOld || !isConnected) ports.emplace_back(PortT::AI_Port1, HostText(HOST_Port1));
  return ports;
}

InterfaceCfgPage::InterfaceCfgPage(GUI::ModelC* model) {
  const auto* cfgModel = dynamic_cast<const InterfaceCfgModel*>(model);
  if (!QTN_ASSERT(cfgModel != NULL)) return;
  m_page = AddDialog(DLG_Interface, std::make_unique<InterfaceCfgDlg>(cfgModel->GetAppId()));
  QTN_ASSERT(SetActiveDialog(DLG_Interface));
  AddUserEventHandler(std::make_unique<GUI::UserEventHandlerC>());
  SetModel(model);
}

void InterfaceCfgPage::LoadSerialPorts() {
  const UTLEx::TraceScope trace("GUIEx::InterfaceCfgPage::LoadSerialPorts");
  auto* line = dynamic_cast<ComboLineCtrlC*>(m_page->GetCtrl(ModelT::MI_SerialPort));
  GUI::ComboBoxCtrlC* box = line->GetComboBoxInputCtrl();
  box->RemoveAllItems();
  for (const IO::SerialPortEntry& port : IO::EnumerateSerialPorts()) box->AddItem(port.GetText(), port.id);
  if (box->GetItemCount() == 0) box->AddItem(HostText(HOST_NoneInBrackets), 0);
}

void InterfaceCfgPage::OnControllerActivated() {
  GControllerC::OnControllerActivated();
  auto* model = dynamic_cast<InterfaceCfgModel*>(GetModel());
  if (!QTN_ASSERT(model != NULL)) return;
  LoadSerialPorts();  // an adapter may have been plugged in since the page was made
  OfferMissingPort(*model);
  for (const int item : {ModelT::MI_ApplRemoteInterface, ModelT::MI_SerialPort}) TakeFirstOffered(*model, item);
}

// An adapter that is unplugged for a moment stays the chosen one.
void InterfaceCfgPage::OfferMissingPort(const InterfaceCfgModel& model) {
  auto& line = dynamic_cast<ComboLineCtrlC&>(*m_page->GetCtrl(ModelT::MI_SerialPort));
  int number = 0;
  if (!model.GetItemVal(ModelT::MI_SerialPort, number) || number <= 0 || model.GetSerialPort().id == number) return;
  StringC text;
  text.Format(StringC(model.GetAppId(), V_GUIEX_MISSING_PORT), StringC::Formatted(L"COM%d", number));
  line.GetComboBoxInputCtrl()->AddItem(text, number);
  line.GetComboBoxInputCtrl()->SetSelectedId(number);
}

// What was never chosen, or what this instrument doesn't have, gives way to the first one that is there.
void InterfaceCfgPage::TakeFirstOffered(InterfaceCfgModel& model, int item) {
  GUI::ComboBoxCtrlC* box = dynamic_cast<ComboLineCtrlC&>(*m_page->GetCtrl(item)).GetComboBoxInputCtrl();
  if (int chosen = 0; model.GetItemVal(item, chosen)) box->SetSelectedId(chosen);  // the line has not read it yet
  if (box->GetSelectedId() == -1) box->SetSelectedId(box->GetItemId(0));
  QTN_ASSERT(model.SetItemVal(item, box->GetSelectedId()));
}
}
