#pragma once
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "gui/SimpleCtrls.h"
#include "app/AppSystemInfo.h"

namespace ABL {
class MemoryDeviceCtrlC : public GUI::ComboLineCtrlC {         // a choice by the user sends event 1, then 6: file pickers wait for the one, import pages for the other
 public: explicit MemoryDeviceCtrlC(unsigned deviceMask = 0);      // 0: present ones of 25
  AppSystemInfoC::eDevicesT GetSelectedMemDevice() const;  bool SetSelectedMemDevice(AppSystemInfoC::eDevicesT); };      // false when absent. Texts 4063, 7068, 7069
class PasswordCtrlC : public GUI::ComboLineCtrlC { public: PasswordCtrlC(int showBoxId = -1); GUI::CheckBoxCtrlC* GetShowCtrl(); };   // dots unless shown; GetString gives clear text
class FileComboLineCtrlC : public GUI::ComboLineCtrlC { };     // files of a device folder by pattern ("ALN*.RLX"); only the road-file import uses it
}

namespace ABL {
class ApplRemoteInterfaceC {                   // byte stream to an outside device
 public:
  enum ApplInterfaceT { AI_None=0, AI_Port1=1, AI_Port2=2, AI_Port3=3, AI_ParlanceMode=4 };
  explicit ApplRemoteInterfaceC(int bufferSize);  virtual ~ApplRemoteInterfaceC();           // 512 or 1024; one app derives
  bool Attach(const char* deviceName);  bool AttachToInterface(ApplInterfaceT);  void Detach();   // names in use: "RS232", "RS232-LINK"
  bool Send(const char* data, uint16_t length, bool=true);  bool Receive(char* data, uint16_t& length);   // at most 256 bytes a call; call until empty
  OBS::SubjectC& GetDataSubject();             // (0, 0) when data came, on the user-interface thread
};
}
