#pragma once
#include "brannlib/pickers/GUIEx_FileCombo.h"
#include "gui/StandardDialog.h"
#include "model/SAU_AppModel.h"

namespace SAU {
// The lines of a page that say where a file goes: device, folder and name.
class OutputLinesC {
 public:
  OutputLinesC(GUI::StandardDialogC&, AppModel&, const wchar_t* pattern);
  GUIEx::FileNewComboLineCtrlC& GetFileLine() const { return *m_file; }
  unsigned GetFolder() const;  // IO::F_Data or IO::F_MeasJob
  bool Confirm();              // false: the user knows why. Device and folder are kept for the next file
  StringC GetPath() const { return m_file->GetPathToFile(); }

 private:
  AppModel& m_model;
  ABL::MemoryDeviceCtrlC* m_device;
  GUI::ComboLineCtrlC* m_folder;
  GUIEx::FileNewComboLineCtrlC* m_file;
};
}
