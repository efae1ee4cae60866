#pragma once
#include "base/Std.h"
#include "brannlib/pickers/GUIEx_FileCombo.h"

namespace GTK {
// a file of a fixed folder. Event 1002 when one was chosen
class GtkFileComboLineC : public GUIEx::FileComboLineCtrlC {
 public:
  // "Data/Inventory", below the device; "xml", "*" for all; names begin with the prefix
  GtkFileComboLineC(unsigned device, const StringC& subfolder, const StringC& extension, const StringC& prefix = L"*");
  // the name as shown: without extension unless that is on. "" when none is chosen
  StringC GetFileName() const;
  StringC GetPathToFile() const;
  unsigned GetDevice() const;
  void SetDeleteAllowed(bool);
  void SetShowExtension(bool);
  void SetTitle(const StringC&);
  // "shp shx dbf" are one file: the page offers to copy them to device 1
  void SetCopyExtensions(const StringC&);
  // off at first: deletes the listed one alone, else all that SetCopyExtensions names
  void SetDeleteRelated(bool);
  // as GetFileName answers it; nothing is chosen when it is not there
  void SetPreselectedName(const StringC&);

 protected:
  void OnOwnEvent(int event) override;

 private:
  GUIEx::FileComboModelC& m_file;
  StringC m_copyExtensions;
  bool m_deleteRelated = false;
};
}
