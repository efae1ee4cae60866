#pragma once
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "gui/SimpleCtrls.h"
#include "gui/ListIterator.h"
#include "app/AppSystemInfo.h"

namespace ABL {
class MemoryDeviceCtrlC : public GUI::ComboLineCtrlC {         // a choice by the user sends event 1, then 6: file pickers wait for the one, import pages for the other
 public: explicit MemoryDeviceCtrlC(unsigned deviceMask = 0);      // 0: present ones of 25
  AppSystemInfoC::eDevicesT GetSelectedMemDevice() const;  bool SetSelectedMemDevice(AppSystemInfoC::eDevicesT);         // false when absent. Texts 4063, 7068, 7069
 protected: void OnOwnEvent(int event) override; };
class PasswordCtrlC : public GUI::ComboLineCtrlC {             // dots unless shown; GetString gives clear text
 public: explicit PasswordCtrlC(int showBoxId = -1);  GUI::CheckBoxCtrlC* GetShowCtrl();   // "show password", null without an id
  std::unique_ptr<GUI::CheckBoxCtrlC> TakeShowCtrl();          // for the dialog, which places it where it likes
 private: void OnShowToggled(int event, int ctrlId);
  std::unique_ptr<GUI::CheckBoxCtrlC> m_ownedShowBox;  GUI::CheckBoxCtrlC* m_showBox = nullptr;  OBS::ObserverC m_showObserver{this, &PasswordCtrlC::OnShowToggled}; };
class FileComboLineCtrlC : public GUI::ComboLineCtrlC {        // files of a device folder by pattern ("ALN*.RLX"); only the road-file import uses it
 public: FileComboLineCtrlC();  void SetFolder(AppSystemInfoC::eDevicesT, int folderType);  void SetPattern(const StringC&);   // reads the folder again
  StringC GetFilePath() const;                                 // empty when nothing is selected
 private: void Refresh();  AppSystemInfoC::eDevicesT m_device = AppSystemInfoC::eLocalMemory;  int m_folderType = 1;  StringC m_folder, m_pattern = L"*"; };
}

namespace ABL {
class ApplRemoteInterfaceC {                   // byte stream to an outside device
 public:
  enum ApplInterfaceT { AI_None=0, AI_Port1=1, AI_Port2=2, AI_Port3=3, AI_ParlanceMode=4 };
  explicit ApplRemoteInterfaceC(int bufferSize);  virtual ~ApplRemoteInterfaceC();           // 512 or 1024; one app derives
  bool Attach(const char* deviceName);  bool AttachToInterface(ApplInterfaceT);  void Detach();   // names in use: "RS232", "RS232-LINK"
  bool Send(const char* data, uint16_t length, bool=true);  bool Receive(char* data, uint16_t& length);   // at most 256 bytes a call; call until empty
  OBS::SubjectC& GetDataSubject();             // (0, 0) when data came, on the user-interface thread
  static StringC GetInterfacePort(ApplInterfaceT);  static bool SetInterfacePort(ApplInterfaceT, const StringC& port);   // the user's choice; names of PLT::SerialPortC
 private:
  struct LinkS;  std::shared_ptr<LinkS> m_link;
};
}
