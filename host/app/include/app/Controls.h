#pragma once
#include "app/AppSystemInfo.h"
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "gui/ListIterator.h"
#include "gui/SimpleCtrls.h"

namespace ABL {
// a choice by the user sends event 1, then 6: file pickers wait for the one, import pages for the other
class MemoryDeviceCtrlC : public GUI::ComboLineCtrlC {
 public:
  explicit MemoryDeviceCtrlC(unsigned deviceMask = 0);  // 0: present ones of 25
  // false when absent. Texts 4063, 7068, 7069
  AppSystemInfoC::eDevicesT GetSelectedMemDevice() const;
  bool SetSelectedMemDevice(AppSystemInfoC::eDevicesT);

 protected:
  void OnOwnEvent(int event) override;
};

// dots unless shown; GetString gives clear text
class PasswordCtrlC : public GUI::ComboLineCtrlC {
 public:
  // "show password", null without an id
  explicit PasswordCtrlC(int showBoxId = -1);
  GUI::CheckBoxCtrlC* GetShowCtrl();
  std::unique_ptr<GUI::CheckBoxCtrlC> TakeShowCtrl();  // for the dialog, which places it where it likes

 private:
  void OnShowToggled(int event, int ctrlId);
  std::unique_ptr<GUI::CheckBoxCtrlC> m_ownedShowBox;
  GUI::CheckBoxCtrlC* m_showBox = nullptr;
  OBS::ObserverC m_showObserver{this, &PasswordCtrlC::OnShowToggled};
};

// files of a device folder by pattern ("ALN*.RLX"); only the road-file import uses it
class FileComboLineCtrlC : public GUI::ComboLineCtrlC {
 public:
  // reads the folder again
  FileComboLineCtrlC();
  void SetFolder(AppSystemInfoC::eDevicesT, int folderType);
  void SetPattern(const StringC&);
  const StringC& GetPattern() const;
  StringC GetFilePath() const;  // empty when nothing is selected

 private:
  void Refresh();
  AppSystemInfoC::eDevicesT m_device = AppSystemInfoC::eLocalMemory;
  int m_folderType = 1;
  StringC m_folder, m_pattern = L"*";
};
}

namespace ABL {
// byte stream to an outside device
class ApplRemoteInterfaceC {
 public:
  enum ApplInterfaceT { AI_None = 0, AI_Port1 = 1, AI_Port2 = 2, AI_Port3 = 3, AI_ParlanceMode = 4 };

  // 512 or 1024; one app derives
  explicit ApplRemoteInterfaceC(int bufferSize);
  virtual ~ApplRemoteInterfaceC();
  // names in use: "RS232", "RS232-LINK"
  bool Attach(const char* deviceName);
  bool AttachToInterface(ApplInterfaceT);
  void Detach();
  // at most 256 bytes a call; call until empty
  bool Send(const char* data, uint16_t length, bool = true);
  bool Receive(char* data, uint16_t& length);
  OBS::SubjectC& GetDataSubject();  // (0, 0) when data came, on the user-interface thread
  // the user's choice; names of PLT::SerialPortC
  static StringC GetInterfacePort(ApplInterfaceT);
  static bool SetInterfacePort(ApplInterfaceT, const StringC& port);

 private:
  struct LinkS;
  std::shared_ptr<LinkS> m_link;
};
}
