#include "inventory/files/ATY_TargetFile.h"

#include "base/HostTexts.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/pickers/GUIEx_FileCombo.h"
#include "brannlib/run/UTLEx_Space.h"
#include "inventory/rules/ATY_Messages.h"

namespace ATY {
FolderLinesC::FolderLinesC(GUI::StandardDialogC& page, const SetupS& setup, const PlaceS& place, const StringC& device,
                           const StringC& folder)
    : m_device(page.AddCtrl(std::make_unique<ABL::MemoryDeviceCtrlC>())),
      m_folder(page.AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_ComboBox))) {
  m_device->SetId(L_Device);
  m_device->SetCaption(device);
  const auto standard = ABL::AppSystemInfoC::GetDefaultDevice();
  if (!place.device || !m_device->SetSelectedMemDevice(ABL::AppSystemInfoC::eDevicesT(place.device)))
    m_device->SetSelectedMemDevice(standard);
  m_folder->SetId(L_Folder);
  m_folder->SetCaption(folder);
  auto* folders = m_folder->GetComboBoxInputCtrl();
  folders->AddItem(L"Data", PlaceS::Data);
  folders->AddItem(setup.folder, PlaceS::OwnFolder);
  folders->AddItem(HostText(HOST_SameAsJob), PlaceS::JobFolder);
  folders->SetSelectedId(place.folder);
  m_onFolder.Attach(m_folder->GetSubject());
  OnFolder();
}
void FolderLinesC::OnFolder(int, int) {
  const bool isOfJob = GetPlace().folder == PlaceS::JobFolder;
  const auto* jobs = ABL::AppSystemInfoC::Instance();
  if (isOfJob) m_device->SetSelectedMemDevice(jobs->GetJobDevice(ABL::AppSystemInfoC::JM_MeasJob));
  m_device->SetCtrlState(isOfJob ? GUI::BaseCtrlC::CS_FocusUnable : GUI::BaseCtrlC::CS_ReadWrite);
}
PlaceS FolderLinesC::GetPlace() const {
  return {m_device->GetSelectedMemDevice(), m_folder->GetComboBoxInputCtrl()->GetSelectedId(), {}};
}

TargetFileC::TargetFileC(GUI::StandardDialogC& page, InventoryModelC& model, const PlaceS& place,
                         const StringC& fileCaption)
    : m_model(&model),
      m_folder(page, model.GetSetup(), place, HostText(HOST_ToDevice), Text(P_ATY_TO_FOLDER)),
      m_name(page.AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_String))) {
  constexpr int longestName = 64;
  m_name->SetId(FolderLinesC::L_File);
  m_name->SetCaption(fileCaption);
  m_name->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_FileName);
  m_name->GetStringInputCtrl()->SetCharsCountMax(longestName);
  m_name->GetStringInputCtrl()->SetString(place.name);
}
PlaceS TargetFileC::GetPlace() const {
  PlaceS place = m_folder.GetPlace();
  place.name = m_name->GetStringInputCtrl()->GetString();
  return place;
}

StringC TargetFileC::Confirm(const StringC& extension) {
  const PlaceS place = GetPlace();
  if (!UTLEx::RequestDevice(place.device)) return {};
  const StringC& own = m_model->GetSetup().folder;
  GUIEx::FileComboModelC files;
  files.SetOption(GUIEx::FileComboModelC::FO_AskOverwrite);
  files.SetOption(GUIEx::FileComboModelC::FO_FilterExtension);  // jobs have names like "Park 2.5"
  files.SetDevice(place.device);
  files.SetFolder(place.folder == PlaceS::JobFolder ? IO::F_MeasJob : IO::F_Data);
  if (place.folder == PlaceS::OwnFolder) files.SetSubfolder(own);
  files.SetFilter(L"*." + extension);
  StringC name = place.name;
  if (!files.ValidateNewFileName(name)) return {};
  const StringC path = IO::Path::Combine(place.GetFolder(own), name);
  if (IsSame(path, m_model->GetDataFile().path)) {
    Warn(8446, M_ATY_WRN_8446, name);
    m_name->SetFocus();
    return {};
  }
  return files.ConfirmOverwrite(name) ? path : StringC();
}
}
