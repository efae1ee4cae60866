#include "report/SAU_OutputLines.h"

#include "base/HostTexts.h"
#include "brannlib/files/IO_Files.h"
#include "gui/ListCtrls.h"

namespace SAU {
OutputLinesC::OutputLinesC(GUI::StandardDialogC& page, AppModel& model, const wchar_t* pattern) : m_model(model) {
  m_device = page.AddCtrl(std::make_unique<ABL::MemoryDeviceCtrlC>());
  m_device->SetId(MI_ReportDevice);
  m_device->SetCaption(HostText(HOST_ToDevice));
  m_folder = page.AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_ComboBox));
  m_folder->SetId(MI_ReportFolder);
  m_folder->SetCaption(HostText(HOST_Folder));
  m_folder->GetComboBoxInputCtrl()->AddItem(HostText(HOST_Data), IO::F_Data);
  m_folder->GetComboBoxInputCtrl()->AddItem(HostText(HOST_SameAsJob), IO::F_MeasJob);
  m_file = page.AddCtrl(std::make_unique<GUIEx::FileNewComboLineCtrlC>());
  m_file->SetId(MI_ReportFilename);
  m_file->SetCaption(HostText(HOST_FileName));
  m_file->GetFileModel()->SetFilter(pattern);

  unsigned device = 0, folder = IO::F_Data;
  model.GetItemVal(MI_ReportDevice, device);
  model.GetItemVal(MI_ReportFolder, folder);
  m_device->SetSelectedMemDevice(ABL::AppSystemInfoC::eDevicesT(device));
  m_folder->GetComboBoxInputCtrl()->SetSelectedId(int(folder));
  m_file->SetDeviceCtrl(m_device);
  m_file->SetFolderCtrl(m_folder);
  page.Group(m_device, m_file);
}

unsigned OutputLinesC::GetFolder() const { return unsigned(m_folder->GetComboBoxInputCtrl()->GetSelectedId()); }

bool OutputLinesC::Confirm() {
  if (m_file->ValidateInput() != GUI::ComboLineCtrlC::VR_Ok) return false;
  m_model.SetItemVal(MI_ReportDevice, unsigned(m_device->GetSelectedMemDevice()));
  m_model.SetItemVal(MI_ReportFolder, GetFolder());
  return true;
}
}
