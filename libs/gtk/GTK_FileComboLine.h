#pragma once
#include "base/Std.h"
#include "brannlib/pickers/GUIEx_FileCombo.h"

namespace GTK {
class GtkFileComboLineC : public GUIEx::FileComboLineCtrlC {                    // a file of a fixed folder. Event 1002 when one was chosen
 public:
  GtkFileComboLineC(unsigned device, const StringC& subfolder, const StringC& extension, const StringC& prefix = L"*");    // "Data/Inventory", below the device; "xml", "*" for all; names begin with the prefix
  StringC GetFileName() const;  StringC GetPathToFile() const;  unsigned GetDevice() const;       // the name as shown: without extension unless that is on. "" when none is chosen
  void SetDeleteAllowed(bool);  void SetShowExtension(bool);  void SetTitle(const StringC&);
  void SetCopyExtensions(const StringC&);        // "shp shx dbf" are one file: the page offers to copy them to device 1
  void SetDeleteRelated(bool);                   // off at first: deletes the listed one alone, else all that SetCopyExtensions names
  void SetPreselectedName(const StringC&);       // as GetFileName answers it; nothing is chosen when it is not there
 protected:
  void OnOwnEvent(int event) override;
 private:
  GUIEx::FileComboModelC& m_file;  StringC m_copyExtensions;  bool m_deleteRelated = false;
};
}
