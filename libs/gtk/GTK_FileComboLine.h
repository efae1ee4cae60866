#pragma once
#include "base/Std.h"
#include "brannlib/pickers/GUIEx_FileCombo.h"

namespace GTK {
// A line that chooses a file of a fixed folder. Event 1002 when one was chosen.
class GtkFileComboLineC : public GUIEx::FileComboLineCtrlC {
 public:
  // subfolder: "Data/Inventory", below the device. extension: "xml", "*" for all. Names begin with the prefix.
  GtkFileComboLineC(const StringC& subfolder, const StringC& extension, const StringC& prefix = L"*");
  // As it is shown: without its extension unless that is on. "": none is chosen.
  StringC GetFileName() const;
  StringC GetPathToFile() const;
  unsigned GetDevice() const;
  void SetDeleteAllowed(bool);
  void SetShowExtension(bool);
  void SetTitle(const StringC&);
  // "shp shx dbf" are one file: the page offers to copy them to the internal memory.
  void SetCopyExtensions(const StringC&);
  // Off at first: deletes the listed one alone, else all that SetCopyExtensions names.
  void SetDeleteRelated(bool);
  // As GetDevice and GetFileName answer it. Nothing is chosen when it is not there. Device 0: the usual one.
  void Select(unsigned device, const StringC& name);

 protected:
  void OnOwnEvent(int event) override;

 private:
  GUIEx::FileComboModelC& m_file;
  StringC m_copyExtensions;
  bool m_deleteRelated = false;
};
}
