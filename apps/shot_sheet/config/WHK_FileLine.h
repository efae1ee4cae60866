#pragma once
#include "brannlib/pickers/GUIEx_FileCombo.h"

namespace WHK {
// A choice among the files of one kind in the data folder.
class FileLineC : public GUIEx::FileComboLineCtrlC {
 public:
  FileLineC(const StringC& caption, const StringC& pattern, const StringC& title);
  void OfferNone();
  // The user may make an empty one. isFree: false when the name cannot be taken, and the user knows why.
  void OfferNew(const StringC& title, std::function<bool(const StringC& name)> isFree = {});
  StringC GetFileName();  // "": none
  void SetFileName(const StringC&);
  void FollowDevice();  // lists the files of the present data folder and keeps the choice, also where it is missing

 private:
  StringC m_name;
};
}
