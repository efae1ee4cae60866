#include "app/Controls.h"

#include <fnmatch.h>

#include "app/Points.h"
#include "base/Cpi.h"
#include "base/HostTexts.h"
#include "gui/BaseDialog.h"

namespace ABL {
namespace {
constexpr std::array<std::pair<AppSystemInfoC::eDevicesT, unsigned>, 3> DEVICES{
    {{AppSystemInfoC::eLocalMemory, HOST_InternalMemory},
     {AppSystemInfoC::eSDCard, HOST_SDCard},
     {AppSystemInfoC::eUsb, HOST_USBStick}}};

GUI::BaseDialogC* FindDialog(GUI::WidgetC* widget) {
  while (widget && !dynamic_cast<GUI::BaseDialogC*>(widget)) widget = widget->GetParentWidget();
  return dynamic_cast<GUI::BaseDialogC*>(widget);
}

class FileIteratorC : public IndexedListIteratorC {
 public:
  FileIteratorC(const StringC& folder, const StringC& pattern) : m_folder(folder), m_pattern(pattern) {}
  void Read(bool withNone) {
    m_names.clear();
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(m_folder.ToPath(), error)) {
      const std::string name = entry.path().filename().string();
      const bool matches = fnmatch(m_pattern.ToUtf8().c_str(), name.c_str(), FNM_CASEFOLD) == 0;
      if (entry.is_regular_file(error) && matches) m_names.push_back(StringC::FromUtf8(name));
    }
    std::sort(m_names.begin(), m_names.end(),
              [](const StringC& a, const StringC& b) { return a.Compare(b, false) < 0; });
    if (withNone && !m_names.empty()) m_names.insert(m_names.begin(), StringC());
    SetIndex(GetIndex());
  }
  const StringC& GetElementStr() const override {
    static const StringC none;
    return m_names.empty() ? none : m_names[size_t(GetIndex())];
  }
  int GetItemCount() const override { return int(m_names.size()); }

 private:
  const StringC m_folder, m_pattern;
  std::vector<StringC> m_names;
};

class FileBoxC : public GUI::ComboBoxDynCtrlC {
 public:
  FileBoxC(const StringC& folder, const StringC& pattern) : m_files(folder, pattern) {}

 protected:
  GUI::ListIteratorC* CreateListIterator() override { return m_files.Read(IsEmptyAllowed()), &m_files; }
  // Files may have come and gone since the page was opened.
  GUI::BaseDialogC* ActivateSelection() override {
    const StringC chosen = m_files.GetElementStr();
    m_files.Read(IsEmptyAllowed());
    if (!chosen.IsEmpty() && !m_files.Search(chosen, false)) m_files.SelectNone();
    return ComboBoxDynCtrlC::ActivateSelection();
  }

 private:
  FileIteratorC m_files;
};
}

MemoryDeviceCtrlC::MemoryDeviceCtrlC(unsigned deviceMask) : ComboLineCtrlC(IC_ComboBox) {
  const unsigned present = AppSystemInfoC::GetDeviceMask();
  const unsigned offered = deviceMask ? deviceMask & present : present;
  for (const auto& [device, token] : DEVICES) {
    if (offered & device) GetComboBoxInputCtrl()->AddItem(HostText(token), int(device));
  }
}
AppSystemInfoC::eDevicesT MemoryDeviceCtrlC::GetSelectedMemDevice() const {
  const int id = const_cast<MemoryDeviceCtrlC*>(this)->GetComboBoxInputCtrl()->GetSelectedId();
  return id < 0 ? AppSystemInfoC::eNone : AppSystemInfoC::eDevicesT(id);
}
bool MemoryDeviceCtrlC::SetSelectedMemDevice(AppSystemInfoC::eDevicesT device) {
  return GetComboBoxInputCtrl()->SetSelectedId(int(device));
}
void MemoryDeviceCtrlC::OnOwnEvent(int event) {
  ComboLineCtrlC::OnOwnEvent(event);
  if (event != GUI::CE_SelectionChanged) return;
  GetSubject().Post(GUI::CE_EditEnd, GetId());
  if (GUI::BaseDialogC* dialog = FindDialog(this)) dialog->PostUserEvent(GUI::CE_EditEnd, GetId());
}

PasswordCtrlC::PasswordCtrlC(int showBoxId) : ComboLineCtrlC(IC_String) {
  GetStringInputCtrl()->SetHiddenText(true);
  if (showBoxId < 0) return;
  m_ownedShowBox = std::make_unique<GUI::CheckBoxCtrlC>();
  m_showBox = m_ownedShowBox.get();
  m_showBox->SetId(showBoxId);
  m_showBox->SetText(HostText(HOST_ShowPassword));
  m_showObserver.Attach(m_showBox->GetSubject());
}
std::unique_ptr<GUI::CheckBoxCtrlC> PasswordCtrlC::TakeShowCtrl() { return std::move(m_ownedShowBox); }
void PasswordCtrlC::OnShowToggled(int event, int) {
  if (event == GUI::CE_Toggled) GetStringInputCtrl()->SetHiddenText(!m_showBox->IsChecked());
}

FileComboLineCtrlC::FileComboLineCtrlC() { Refresh(); }
void FileComboLineCtrlC::SetFolder(AppSystemInfoC::eDevicesT device, int folderType) {
  m_device = device;
  m_folderType = folderType;
  Refresh();
}
const StringC& FileComboLineCtrlC::GetPattern() const { return m_pattern; }
void FileComboLineCtrlC::SetPattern(const StringC& pattern) {
  m_pattern = pattern;
  Refresh();
}
void FileComboLineCtrlC::Refresh() {
  if (!CPI::SensorC::GetInstance()->GetPath(m_device, m_folderType, m_folder)) m_folder.Empty();
  SetInputCtrl(std::make_unique<FileBoxC>(m_folder, m_pattern), IC_ComboBoxDyn);
}
StringC FileComboLineCtrlC::GetFilePath() const {
  const StringC name = GetShownText();
  return name.IsEmpty() ? name : m_folder + name;
}
}
