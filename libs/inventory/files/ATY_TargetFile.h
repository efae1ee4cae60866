#pragma once
#include "app/Controls.h"
#include "gui/StandardDialog.h"
#include "inventory/model/ATY_Model.h"

namespace ATY {
// Lines for the device and the folder of files. A job's folder lies on the job's own device.
class FolderLinesC {
 public:
  enum LineT { L_Device = 11, L_Folder, L_File };
  FolderLinesC(GUI::StandardDialogC&, const SetupS&, const PlaceS&, const StringC& device, const StringC& folder);
  PlaceS GetPlace() const;

 private:
  void OnFolder(int = 0, int = 0);
  ABL::MemoryDeviceCtrlC* m_device;
  GUI::ComboLineCtrlC* m_folder;
  OBS::ObserverC m_onFolder{this, &FolderLinesC::OnFolder};
};

// The same with the name of a new file.
class TargetFileC {
 public:
  TargetFileC(GUI::StandardDialogC&, InventoryModelC&, const PlaceS&, const StringC& fileCaption);
  PlaceS GetPlace() const;  // with the name
  // After all questions: the device is there, the name is good, an older file may go, and it isn't the data file in
  // use. "": not to be written, the user knows why.
  StringC Confirm(const StringC& extension);

 private:
  Ptr<InventoryModelC> m_model;
  FolderLinesC m_folder;
  GUI::ComboLineCtrlC* m_name;
};
}
