#include "config/PLF_Config.h"

#include "PLF_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/SettingsPage.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/pickers/GUIEx_FileCombo.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "measure/MeasResults.h"
#include "records/PLF_Records.h"

namespace PLF {
namespace {
constexpr unsigned VERSION = 7, VERSION_WithoutPortOfInstrument = 3;
constexpr int LONGEST_NAME = 64, LONGEST_DEVICE_NAME = 16;

StringC GetJobName() {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  return job ? StringC::FromUtf8(job->GetInfo().GetDatabaseName()) : StringC();
}
bool IsLog(const StringC& name) { return IO::Path::GetExtension(name).Compare(L".log", false) == 0; }
StringC WithExtension(const StringC& typed) {
  const StringC name = IO::Path::NormalizeFileName(typed);
  return IsLog(name) ? name : IO::Path::GetFileNameWithoutExtension(name) + L".log";  // "A.LOG" may be there
}
StringC GetNameAfterJob() {  // which has a name like "Park 2.5"
  const StringC job = GetJobName();
  return job.IsEmpty() ? job : IO::Path::NormalizeFileName(job + L".log");
}
std::filesystem::path GetFolder(unsigned device, int folder) {
  return IO::Utils::GetFolderPath(device, folder == 0 ? IO::F_MeasJob : IO::F_Data).ToPath();
}
}

PLFConfigModelC::PLFConfigModelC() {
  SetApplicationId(PLF_APP_ID);
  SetName(L"PolarLiveFeed");
  SetArchiveKey(0);
  SetArchiveVersion(VERSION);
  Keep(AutoStart);
  Keep(Condition, SC_Time, SC_StoredPoint);
  Keep(TimeDiff, 50, 60000);
  for (double* length : {&DistDiff, &HeightDiff, &StationaryLimit}) Keep(*length, 0.001, 10000);
  Keep(StationaryTime, 1, 600);
  Keep(
      [this](CPI::ArchiveC* archive) {
        int stored = LKI_RlxOutput;
        if (archive) archive->Read(stored);
        if (archive && GetStoredVersion() <= VERSION_WithoutPortOfInstrument && stored >= LKI_AppRemoteInterface)
          ++stored;
        Interface = stored >= LKI_RlxOutput && stored <= LKI_File ? stored : int(LKI_RlxOutput);
      },
      [this](CPI::ArchiveC& archive) { archive.Write(Interface); });
  Keep(Format, 1, 23);
  Keep(DeviceName);
  Keep(PcPort, 0, 256);
  Keep(Baudrate, 1, 11);
  Keep(Parity, 0, 2);
  Keep(DataBits, 6, 8);
  Keep(StopBits, 0, 1);
  Keep(FlowControl, 0, 1);
  Keep(IpAddress);
  Keep(NumSync, 0, 200);
  Keep(IsServer);
  Keep(IpPort, 1, 65535);
  Keep(RemoteInterface, 1, 4);
  Keep(IsExistingFile);
  Keep(Device, 1, 16);
  Keep(Folder, 0, 1);
  Keep(FileName);
  Keep(IsCopied);
  Keep(IsImportAllowed);
}
bool PLFConfigModelC::CanRead(unsigned version) const { return version >= 1 && version <= VERSION; }

Net::ChannelSettingsS PLFConfigModelC::GetChannelSettings() const {
  using Net::TransportT;
  using BaudT = IO::RS232::BaudrateT;
  constexpr std::array<BaudT, 12> bauds = {BaudT::eBaudrate115200, BaudT::eBaudrate2400,   BaudT::eBaudrate4800,
                                           BaudT::eBaudrate9600,   BaudT::eBaudrate19200,  BaudT::eBaudrate38400,
                                           BaudT::eBaudrate56000,  BaudT::eBaudrate57600,  BaudT::eBaudrate115200,
                                           BaudT::eBaudrate230400, BaudT::eBaudrate921600, BaudT::eBaudrate1200};
  static const std::map<int, TransportT> transports = {{LKI_RlxOutput, TransportT::Interface},
                                                       {LKI_AppRemotePort, TransportT::Device},
                                                       {LKI_AppRemoteInterface, TransportT::Interface},
                                                       {LKI_ComPort, TransportT::Serial},
                                                       {LKI_UdpIp, TransportT::Udp}};
  using RemoteT = ABL::ApplRemoteInterfaceC::ApplInterfaceT;
  Net::ChannelSettingsS settings;
  const auto transport = transports.find(Interface);
  settings.transport = transport != transports.end() ? transport->second
                       : IsServer                    ? TransportT::TcpServer
                                                     : TransportT::TcpClient;
  settings.device = DeviceName;
  settings.interface = RemoteT(RemoteInterface);
  if (Interface == LKI_RlxOutput) {
    TBL::RlxOutputS output;
    output.Load();
    settings.interface = RemoteT(output.port);
  }
  settings.address = IpAddress;
  settings.port = uint16_t(IpPort);
  settings.serialPort = StringC::Formatted(L"COM%d", PcPort);
  settings.line = {bauds.at(size_t(Baudrate)), IO::RS232::ParityT(Parity), IO::RS232::DataBitsT(DataBits),
                   IO::RS232::StopBitT(StopBits), IO::RS232::FlowControlT(FlowControl)};
  return settings;
}

StringC PLFConfigModelC::GetStreamFileName() const {
  return FileName.IsEmpty() ? GetNameAfterJob() : WithExtension(FileName);
}
std::filesystem::path PLFConfigModelC::GetStreamFile() const {
  const std::filesystem::path folder = GetFolder(unsigned(Device), Folder);
  const StringC name = GetStreamFileName();
  return folder.empty() || name.IsEmpty() ? std::filesystem::path() : folder / name.ToPath();
}
std::filesystem::path PLFConfigModelC::GetLogFile() const {
  const std::filesystem::path folder = IsCopied ? GetFolder(1, 0) : std::filesystem::path();
  return folder.empty() ? folder : folder / GetNameAfterJob().ToPath();
}

// ---- pages

namespace {
using LineT = GUI::ComboLineCtrlC;

std::unique_ptr<ABL::SettingsPageC> CreateStreamPage(PLFConfigModelC& m) {
  auto page = std::make_unique<ABL::SettingsPageC>();
  page->AddCheck(Text(P_PLF_AUTO_START), m.AutoStart);
  auto* condition = page->AddChoice(Text(P_PLF_STREAM_CONDITION),
                                    {{SC_Time, HostText(HOST_Time)},
                                     {SC_Distance, HostText(HOST_Distance)},
                                     {SC_Height, HostText(HOST_HeightDifference)},
                                     {SC_DistanceOrHeight, HostText(HOST_DistanceOrHeight)},
                                     {SC_Stationary, Text(V_PLF_STATIONARY)},
                                     {SC_StoredPoint, Text(V_PLF_POINT_MEASURE)}},
                                    m.Condition);
  const auto shows = [condition](std::initializer_list<int> kinds) {
    return [condition, kinds = std::vector<int>(kinds)] {
      return std::count(kinds.begin(), kinds.end(), condition->GetComboBoxInputCtrl()->GetSelectedId()) > 0;
    };
  };
  auto* time = page->AddChoice(Text(P_PLF_STREAM_CONDITON_TIME),
                               {{50, HostText(HOST_Seconds0_05)},
                                {100, HostText(HOST_Seconds0_1)},
                                {200, HostText(HOST_Seconds0_2)},
                                {500, HostText(HOST_Seconds0_5)},
                                {1000, HostText(HOST_Seconds1)},
                                {2000, HostText(HOST_Seconds2)},
                                {3000, HostText(HOST_Seconds3)},
                                {4000, HostText(HOST_Seconds4)},
                                {5000, HostText(HOST_Seconds5)},
                                {6000, HostText(HOST_Seconds6)},
                                {10000, HostText(HOST_Seconds10)},
                                {15000, HostText(HOST_Seconds15)},
                                {20000, HostText(HOST_Seconds20)},
                                {30000, HostText(HOST_Seconds30)},
                                {60000, HostText(HOST_Seconds60)}},
                               m.TimeDiff);
  page->ShowWhile(time, shows({SC_Time}));
  page->ShowWhile(page->AddLength(HostText(HOST_Distance), 0.005, 10000, m.DistDiff),
                  shows({SC_Distance, SC_DistanceOrHeight}));
  page->ShowWhile(page->AddLength(HostText(HOST_HeightDifference), 0.005, 10000, m.HeightDiff),
                  shows({SC_Height, SC_DistanceOrHeight}));
  page->ShowWhile(page->AddLength(HostText(HOST_MovementBelow), 0.001, 10, m.StationaryLimit), shows({SC_Stationary}));
  const auto addCount = [&page](const StringC& caption, int low, int high, int& value) {
    auto line = std::make_unique<LineT>(LineT::IC_Int);
    line->GetIntInputCtrl()->SetRange(low, high);
    return page->AddOwnLine(
        caption, std::move(line), [&value](LineT& l) { l.GetIntInputCtrl()->SetValue(value); },
        [&value](LineT& l) { value = int(l.GetIntInputCtrl()->GetValue()); });
  };
  page->ShowWhile(
      addCount(HostText(HOST_StandingTime) + L" [" + HostText(HOST_Seconds) + L"]", 1, 600, m.StationaryTime),
      shows({SC_Stationary}));
  addCount(Text(P_PLF_NUM_SYNC), 0, 200, m.NumSync);
  page->AddCheck(Text(P_PLF_ALLOW_IMPORT), m.IsImportAllowed);
  return page;
}

// The lines of one kind of link after the other.
class LinkPageC : public ABL::SettingsPageC {
 public:
  explicit LinkPageC(PLFConfigModelC& model) : m(model) {
    m_kind = AddChoice(HostText(HOST_Interface),
                       {{LKI_File, Text(V_PLF_FILEOUTPUT)},
                        {LKI_UdpIp, Text(V_PLF_UDP)},
                        {LKI_TcpIp, Text(V_PLF_TCPLOCAL)},
                        {LKI_AppRemoteInterface, Text(V_PLF_APP_INTERFACE)},
                        {LKI_ComPort, Text(V_PLF_PCPORT)},
                        {LKI_RlxOutput, Text(V_PLF_SERIAL_OUTPUT)},
                        {LKI_AppRemotePort, Text(P_PLF_APP_DEVICE)}},
                       m.Interface);
    For({LKI_RlxOutput}, AddRemark(Text(V_PLF_RLXOUTPUT_DEVICE)));
    For({2, 3, 4, 5, 6, 7}, AddChoice(HostText(HOST_Format), GetStreamFormats(), m.Format));
    AddNetwork();
    For({LKI_TcpIp, LKI_UdpIp}, AddRemark(Text(L_PLF_NETWORK)));
    For({LKI_AppRemotePort}, AddText(Text(P_PLF_APP_DEVICE), LONGEST_DEVICE_NAME, m.DeviceName));
    const std::pair<int, StringC> last =
        HasRadioLink() ? std::pair(1, HostText(HOST_Port1)) : std::pair(4, HostText(HOST_ParlanceMode));
    For({LKI_AppRemoteInterface},
        AddChoice(Text(P_PLF_INTERFACE), {{2, HostText(HOST_Port2)}, {3, HostText(HOST_Port3)}, last},
                  m.RemoteInterface));
    AddSerial();
    AddFile();
    For({1, 2, 3, 4, 5, 6}, AddCheck(Text(P_LOG_FILE), m.IsCopied));
  }

 private:
  bool IsKind(const std::vector<int>& kinds) const {
    return std::count(kinds.begin(), kinds.end(), m_kind->GetComboBoxInputCtrl()->GetSelectedId()) > 0;
  }
  void For(std::vector<int> kinds, GUI::BaseCtrlC* line) {
    ShowWhile(line, [this, kinds = std::move(kinds)] { return IsKind(kinds); });
  }
  void AddNetwork() {
    auto* server = AddCheck(HostText(HOST_Server), m.IsServer);
    For({LKI_TcpIp}, server);
    For({LKI_TcpIp, LKI_UdpIp}, AddOwnLine(
                                    Text(P_PLF_IP_ADDRESS), std::make_unique<LineT>(LineT::IC_IpAddress),
                                    [this](LineT& line) { line.GetIpInputCtrl()->SetString(m.IpAddress); },
                                    [this](LineT& line) { m.IpAddress = line.GetIpInputCtrl()->GetString(); }));
    auto port = std::make_unique<LineT>(LineT::IC_Int);
    port->GetIntInputCtrl()->SetRange(1, 65535);
    For({LKI_TcpIp, LKI_UdpIp},
        AddOwnLine(
            HostText(HOST_Port), std::move(port), [this](LineT& line) { line.GetIntInputCtrl()->SetValue(m.IpPort); },
            [this](LineT& line) { m.IpPort = int(line.GetIntInputCtrl()->GetValue()); }));
    ShowWhile(AddRemark(Text(L_PLF_OWN_ADDRESS)),
              [this, server] { return IsKind({LKI_TcpIp}) && server->IsChecked(); });
  }
  void AddSerial() {
    ChoicesT ports;
    for (const IO::SerialPortEntry& port : IO::EnumerateSerialPorts()) ports.emplace_back(port.id, port.GetText());
    const StringC chosen = StringC::Formatted(L"COM%d", m.PcPort);
    const bool isThere = std::any_of(ports.begin(), ports.end(), [this](const auto& p) { return p.first == m.PcPort; });
    if (m.PcPort > 0 && !isThere) ports.emplace_back(m.PcPort, chosen + L" ?");  // unplugged for a moment
    For({LKI_ComPort}, AddChoice(Text(P_PLF_PORT), ports, m.PcPort));
    For({LKI_ComPort}, AddChoice(HostText(HOST_BaudRate),
                                 {{11, HostText(HOST_Baud1200)},
                                  {1, HostText(HOST_Baud2400)},
                                  {2, HostText(HOST_Baud4800)},
                                  {3, HostText(HOST_Baud9600)},
                                  {4, HostText(HOST_Baud19200)},
                                  {5, HostText(HOST_Baud38400)},
                                  {6, HostText(HOST_Baud56000)},
                                  {7, HostText(HOST_Baud57600)},
                                  {8, HostText(HOST_Baud115200)},
                                  {9, HostText(HOST_Baud230400)},
                                  {10, HostText(HOST_Baud921600)}},
                                 m.Baudrate));
    For({LKI_ComPort},
        AddChoice(HostText(HOST_Parity), {{0, HostText(HOST_None)}, {1, HostText(HOST_Even)}, {2, HostText(HOST_Odd)}},
                  m.Parity));
    For({LKI_ComPort}, AddChoice(HostText(HOST_DataBits), {{6, L"6"}, {7, L"7"}, {8, L"8"}}, m.DataBits));
    For({LKI_ComPort}, AddChoice(HostText(HOST_StopBits), {{0, L"1"}, {1, L"2"}}, m.StopBits));
    For({LKI_ComPort},
        AddChoice(HostText(HOST_FlowControl), {{0, HostText(HOST_RtsCts)}, {1, HostText(HOST_None)}}, m.FlowControl));
  }
  bool IsBesideJob() const { return m_folder->GetComboBoxInputCtrl()->GetSelectedId() == 0; }
  void ListFiles() {
    m_files->GetModel()->SetFolder(IsBesideJob() ? IO::F_MeasJob : IO::F_Data);
    m_files->RefreshFileList();
  }
  void AddFile() {
    m_folder = AddChoice(HostText(HOST_Folder), {{0, HostText(HOST_SameAsJob)}, {1, HostText(HOST_Data)}}, m.Folder);
    For({LKI_File}, m_folder);
    auto* device = AddOwnLine(
        HostText(HOST_Device), std::make_unique<ABL::MemoryDeviceCtrlC>(),
        [this](ABL::MemoryDeviceCtrlC& line) { line.SetSelectedMemDevice(ABL::AppSystemInfoC::eDevicesT(m.Device)); },
        [this](ABL::MemoryDeviceCtrlC& line) { m.Device = int(line.GetSelectedMemDevice()); });
    ShowWhile(device, [this] { return IsKind({LKI_File}) && !IsBesideJob(); });
    auto* existing = AddCheck(Text(P_PLF_CHOOSE_FILE), m.IsExistingFile);
    For({LKI_File}, existing);
    auto chooser = std::make_unique<GUIEx::FileComboLineCtrlC>();
    chooser->GetModel()->SetFilter(L"*.log");
    chooser->GetModel()->SetOption(GUIEx::FileComboModelC::FO_Delete);
    chooser->SetDeviceCtrl(device);
    const auto isChosen = [this, existing] { return IsKind({LKI_File}) && existing->IsChecked(); };
    m_files = AddOwnLine(
        HostText(HOST_FileName), std::move(chooser),
        [this, device](GUIEx::FileComboLineCtrlC& line) {
          line.GetModel()->SetDevice(device->GetSelectedMemDevice());
          ListFiles();
          line.GetComboBoxDynInputCtrl()->SetSelectedStr(m.FileName, true);
        },
        [this, isChosen](GUIEx::FileComboLineCtrlC& line) {
          const StringC path = line.GetModel()->GetPathToFile();
          if (isChosen() && !path.IsEmpty()) m.FileName = StringC::FromPath(path.ToPath().filename());
        });
    ShowWhile(m_files, isChosen);
    m_onFolder.Attach(m_folder->GetSubject());
    const auto isTyped = [this, isChosen] { return IsKind({LKI_File}) && !isChosen(); };
    ShowWhile(AddText(
                  HostText(HOST_FileName), LONGEST_NAME, [this] { return m.GetStreamFileName(); },
                  [this, isTyped](const StringC& typed) {
                    if (isTyped()) TakeName(typed);
                  }),
              isTyped);
  }
  void TakeName(const StringC& typed) {
    const bool isOfJob = typed.IsEmpty() || typed == GetNameAfterJob();
    m.FileName = isOfJob ? StringC() : WithExtension(typed);  // the next job has its own
    if (!IO::Path::GetExtension(typed).IsEmpty() && !IsLog(typed)) GUI::ShowInfo(Text(M_PLF_EXT_NOT_ALLOWED));
  }

  PLFConfigModelC& m;
  LineT *m_kind, *m_folder;
  GUIEx::FileComboLineCtrlC* m_files;
  OBS::ObserverC m_onFolder{[this](int event, int) {
    if (event == GUI::CE_SelectionChanged) ListFiles();
  }};
};

class ConfigControllerC : public ABL::AppConfigControllerC {
 public:
  explicit ConfigControllerC(PLFConfigModelC* config) : AppConfigControllerC(PLF_APP_ID) {
    if (!Open(config, Text(L_PLF_APPLICATION_NAME))) return;
    GetTabbedDialog()->AddPage(CreateStreamPage(*config), Text(TT_PLF_STREAM_CONF));
    GetTabbedDialog()->AddPage(std::make_unique<LinkPageC>(*config), Text(TT_PLF_STREAM_INTERF));
  }
};
}

bool HasRadioLink() {
  TPI::InstrumentInfoC instrument;
  return instrument.Get() && instrument.IsRemote();
}

std::unique_ptr<GUI::ControllerC> CreateConfigController(PLFConfigModelC* config) {
  return std::make_unique<ConfigControllerC>(config);
}
}
