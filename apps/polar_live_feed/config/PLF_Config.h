#pragma once
#include "app/AppConfig.h"
#include "link/Net_Channel.h"

namespace PLF {
enum ConditionT { SC_Time = 1, SC_Distance, SC_Height, SC_DistanceOrHeight, SC_Stationary, SC_StoredPoint };

// Where the records go.
enum InterfaceT {
  LKI_RlxOutput = 1,       // as the serial output of the device
  LKI_AppRemotePort,       // a device by its name
  LKI_AppRemoteInterface,  // a port of the instrument
  LKI_TcpIp,
  LKI_ComPort,
  LKI_UdpIp,
  LKI_File
};

class PLFConfigModelC : public ABL::AppConfigModelC {
 public:
  PLFConfigModelC();

  bool AutoStart = false;
  int Condition = SC_Time, TimeDiff = 200;                     // milliseconds
  double DistDiff = 1, HeightDiff = 0.5, StationaryLimit = 1;  // metres
  int StationaryTime = 3;                                      // seconds
  int NumSync = 25;                                            // 0: the clocks are not compared

  int Interface = LKI_RlxOutput, Format = 5;
  StringC DeviceName = L"RS232", IpAddress = L"127.0.0.1";
  int PcPort = 0, Baudrate = 8, Parity = 0, DataBits = 8, StopBits = 0, FlowControl = 1;  // as IO::RS232 but the rate
  int IpPort = 50001, RemoteInterface = 2;
  bool IsServer = true;

  bool IsExistingFile = false, IsCopied = false;
  int Device = 1, Folder = 0;  // 0: that of the job
  StringC FileName;            // without a folder

  bool IsImportAllowed = false;  // requests may store points

  Net::ChannelSettingsS GetChannelSettings() const;
  bool HasChannel() const { return Interface != LKI_File; }
  StringC GetStreamFileName() const;
  std::filesystem::path GetStreamFile() const;  // empty: its device is missing
  std::filesystem::path GetLogFile() const;     // the copy beside the job; empty: none is wanted

 protected:
  bool CanRead(unsigned version) const override;
};

std::unique_ptr<GUI::ControllerC> CreateConfigController(PLFConfigModelC*);
bool HasRadioLink();  // to the total station
}
