#pragma once
#include "app/AppSystemInfo.h"
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "gui/ListIterator.h"
#include "gui/SimpleCtrls.h"

namespace ABL {
// A choice of devices: internal memory, card, stick. A choice by the user sends CE_SelectionChanged, then CE_EditEnd.
class MemoryDeviceCtrlC : public GUI::ComboLineCtrlC {
 public:
  explicit MemoryDeviceCtrlC(unsigned deviceMask = 0);  // of the present ones; 0: all that the user may choose
  AppSystemInfoC::eDevicesT GetSelectedMemDevice() const;
  bool SetSelectedMemDevice(AppSystemInfoC::eDevicesT);  // false when absent

 protected:
  void OnOwnEvent(int event) override;
};

// A password: dots unless the user wants to see it. GetString gives clear text.
class PasswordCtrlC : public GUI::ComboLineCtrlC {
 public:
  explicit PasswordCtrlC(int showBoxId = -1);  // -1: without the box "show password"
  // The box, for the dialog to place. Null without an id.
  std::unique_ptr<GUI::CheckBoxCtrlC> TakeShowCtrl();

 private:
  void OnShowToggled(int event, int ctrlId);
  std::unique_ptr<GUI::CheckBoxCtrlC> m_ownedShowBox;
  GUI::CheckBoxCtrlC* m_showBox = nullptr;
  OBS::ObserverC m_showObserver{this, &PasswordCtrlC::OnShowToggled};
};

// A choice among the files of a device folder. Each setter reads the folder again.
class FileComboLineCtrlC : public GUI::ComboLineCtrlC {
 public:
  FileComboLineCtrlC();
  void SetFolder(AppSystemInfoC::eDevicesT, int folderType);
  void SetPattern(const StringC&);  // with * and ?
  const StringC& GetPattern() const;
  StringC GetFilePath() const;  // empty when nothing is selected

 private:
  void Refresh();
  AppSystemInfoC::eDevicesT m_device = AppSystemInfoC::eLocalMemory;
  int m_folderType = 1;
  StringC m_folder, m_pattern = L"*";
};

// A byte stream to an outside device, over the port that the user has chosen for it.
class ApplRemoteInterfaceC {
 public:
  enum ApplInterfaceT { AI_None = 0, AI_Port1 = 1, AI_Port2 = 2, AI_Port3 = 3, AI_ParlanceMode = 4 };

  explicit ApplRemoteInterfaceC(int bufferSize);  // what may wait to be received
  virtual ~ApplRemoteInterfaceC();
  bool Attach(const char* deviceName);  // "RS232", "RS232-LINK"
  bool AttachToInterface(ApplInterfaceT);
  void Detach();
  bool IsPulledOut() const;  // nothing more comes; what arrived before is still there

  bool Send(const char* data, uint16_t length, bool = true);
  // At most 256 bytes a call; call until there are none.
  bool Receive(char* data, uint16_t& length);
  OBS::SubjectC& GetDataSubject();  // (0, 0) when data came, on the user-interface thread

  // The user's choice; names of PLT::SerialPortC.
  static StringC GetInterfacePort(ApplInterfaceT);
  static bool SetInterfacePort(ApplInterfaceT, const StringC& port);

 private:
  struct LinkS;
  std::shared_ptr<LinkS> m_link;
};
}
