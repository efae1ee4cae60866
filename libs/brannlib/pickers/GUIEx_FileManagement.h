#pragma once
#include "brannlib/pickers/GUIEx_FileCombo.h"
#include "gui/Controller.h"
#include "gui/StandardDialog.h"
#include "gui/TableDialog.h"

namespace GUIEx {
// The table of files: name, date, time, size.
class FileListCtrlC : public GUI::ListDynCtrlC {
 public:
  explicit FileListCtrlC(FileListIteratorC*);
  bool FillRow(GUI::ListIteratorC*, GUI::ListRowC*) override;
  GUI::ListIteratorC* GetIterator() override;
  void InitIterator(GUI::ListIteratorC*) override;

 private:
  FileListIteratorC* m_poFileListIter;
};

// The page with that table.
class FileTableDialogC : public GUI::TableDialogC {
 public:
  explicit FileTableDialogC(FileComboModelC&);
  void OnInitDialog() override;

 private:
  FileComboModelC& m_model;
  OBS::ObserverC m_confirmed;
};

// The page that asks for a new name.
class NewFileDialogC : public GUI::StandardDialogC {
 public:
  explicit NewFileDialogC(FileComboModelC&);
  void OnInitDialog() override;
  void UpdateData() override;
  void OnF1Pressed() override;

 private:
  FileComboModelC& m_model;
  GUI::ComboLineCtrlC* m_name = nullptr;
};

// The screen behind the file lines: it takes, makes, shows, copies and deletes files of the model.
class FileManagementControllerC : public GUI::ControllerC {
 public:
  explicit FileManagementControllerC(FileComboModelC*);
  void OnActiveDialogClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnF6Pressed() override;

 private:
  void ShowKeys();
  void CreateNew();
  void RefreshTable();
  Ptr<FileComboModelC> m_model;
};

// Opens that screen over the one of a line. taken: a file was chosen; done: with the result, when the screen has
// closed.
class FilePageOpenerC : public GUI::ActivateSelectionI, public GUI::ControllerC {
 public:
  FilePageOpenerC(FileComboModelC&, std::function<void()> open, std::function<void()> taken,
                  std::function<void(int)> done);
  GUI::BaseDialogC* ActivateSelection() override;
  void OnActiveControllerClosed(int id, int result) override;

  void OnSelectionDone(int result) override { m_done(result); }

 private:
  FileComboModelC& m_model;
  std::function<void()> m_open, m_taken;
  std::function<void(int)> m_done;
};
}
