#pragma once
#include "app/Controls.h"
#include "base/Std.h"
#include "brannlib/lists/GUIEx_VectorListIterator.h"
#include "gui/ComboLine.h"
#include "gui/Model.h"

namespace GUIEx {
// A file as a list shows it.
struct FileInfo {
  StringC Filename;
  double CreationDateTime = 0;  // of the last write, in local time
  uint64_t Size = 0;
  unsigned Attributes = 0;
};

struct FileNameT : StringC {
  explicit FileNameT(const FileInfo& file) : StringC(file.Filename) {}
};

// The files of a folder, sorted by name without regard to case.
class FileListIteratorC : public VectorListIterator<FileInfo, FileNameT> {
 public:
  FileListIteratorC(const StringC& folder, const StringC& pattern);
  void SetFolder(const StringC&);
  void SetFilter(const StringC&);
  void Refresh(bool reread);  // keeps the current file
  FileListIteratorC(const FileListIteratorC&) = delete;
  FileListIteratorC& operator=(const FileListIteratorC&) = delete;
  const StringC& GetElementStr() const override;
  const StringC& GetUniqueStr() const override;  // the name as it is on the device; GetElementStr: as it is shown
  bool SearchUnique(const StringC&, bool nearest = false) override;
  bool IsDeletable() const override;  // false for a read-only file
  // The FILE, then the row. False, and nothing changed, when the file stays.
  bool Delete() override;
  std::vector<StringC> GetCurrentFiles() const;  // paths of the current file and of those that belong to it
  std::vector<StringC> GetDeletedFiles() const;  // those of them that Delete takes

 private:
  friend class FileComboModelC;
  StringC m_folder, m_pattern, m_prefix, m_set;
  bool m_showExtension = true, m_noneEntry = false, m_deletesSet = true;
  std::vector<FileInfo> m_files;
  mutable StringC m_shown, m_name;
};

// Which files a line offers, and what the user may do with them.
class FileComboModelC : public GUI::ModelC {
 public:
  // Devices as a mask. 0: internal memory, card and stick; the default device.
  explicit FileComboModelC(unsigned devices = 0, unsigned device = 0);

  // What the page offers. The numbers are fixed.
  enum OptionT {
    FO_NoneSelected = 0,  // no file is chosen at first
    FO_Unused = 1,
    FO_Show = 2,            // F3 shows the file
    FO_New = 3,             // F2 makes one, which ends as the filter does: the list shows no other
    FO_AskOverwrite = 4,    // else an existing file is refused
    FO_Delete = 5,          // F4
    FO_FilterExtension = 6  // a new name ends as the filter does, whatever stands behind its last dot
  };

  void SetOption(int, bool on = true);
  bool HasOption(int) const;

  // ---- Where they lie

  void SetDevicesAvailable(unsigned mask);
  unsigned GetDevicesAvailable() const;
  bool SetDevice(unsigned, bool refresh = true);  // false: it is missing, and the internal memory is taken
  unsigned GetDevice() const;
  unsigned NextDevice() const;  // the one after GetDevice that is there
  bool SelectNextDevice();
  void SetFolder(unsigned kind);  // IO::F_Data
  unsigned GetFolder() const;
  // Instead of a kind: "Data/Inventory", below the device.
  void SetSubfolder(const StringC&);
  StringC ComposePath() const;  // the folder, with a separator at its end

  // ---- Which of them

  void SetFilter(const StringC& pattern);
  StringC GetFilter() const;
  void SetPrefix(const StringC&);  // names must begin so
  // "shp shx dbf": shown, copied and, unless told otherwise, deleted as one.
  void SetFileSet(const StringC& extensions, bool deletedToo = true);
  void SetNoneEntry(bool);  // "none" is the first entry
  void SetShowExtension(bool);

  // ---- What the page shows

  void SetTitle(const StringC&);
  StringC GetTitle() const;
  void SetNewTitle(const StringC&);  // of the page for a new file
  StringC GetNewTitle() const;       // that of the list where it has none
  void SetInfoText(const StringC&);
  StringC GetInfoText() const;
  void OfferCopy(bool);  // F3 copies to the internal memory
  bool IsCopyOffered() const;

  // ---- The chosen file

  FileListIteratorC* GetListIterator();
  StringC GetPathToFile() const;  // as it is really named; "" when none is chosen
  bool IsFileListEmpty() const;   // also when none is chosen
  // The current file with its set. The user is asked before others are replaced, and told what became of it.
  bool CopyToLocalMemory();

  // ---- A new file

  void SetNewFilename(const StringC&);
  StringC GetNewFilename() const;  // what the page proposes
  // Asked before a new file is made. False: it has told the user why not.
  void SetNewFileHandler(std::function<bool(const StringC& name)>);
  // The extension of the filter, to a name without one, as "Phase 2.5"; see FO_FilterExtension. True when it was added.
  bool AppendPatternExtension(StringC& name) const;
  // With its extension. False: the user knows why not.
  bool ValidateNewFileName(StringC& name);
  // True as well when there is no such file, or an empty one.
  bool ConfirmOverwrite(const StringC& name);
  bool CreateNewFile(const StringC& name);  // after all questions; the list then stands on it

  // ---- Remembered

  void SetPersistenceKey(int key, int appId = 0);
  bool HasPersistenceKey() const;
  bool LoadLastSelection();  // false: none was stored, or it is not there now
  void StoreLastSelection();
  void Backup();  // for a page that may be left with Escape
  void RestoreBackup();
  void SetExternalDeviceCtrl(ABL::MemoryDeviceCtrlC*);  // a device line that shows GetDevice

 private:
  void Relist();
  void ShowDevice() const;
  bool SelectFile(const StringC& name);
  unsigned m_eDevicesAvailables, m_eDevice, m_eDirectory = 0;
  std::bitset<7> m_nOptions;
  int m_AppId = -1, m_KeepKey = -1;
  StringC m_subfolder, m_sFilter = L"*.*", m_prefix, m_sTitle, m_newTitle, m_infoText, m_sNewFilename, m_set;
  bool m_showExtension = true, m_noneEntry = false, m_copy = false, m_deletesSet = true;
  std::function<bool(const StringC&)> m_newFile;
  std::unique_ptr<FileListIteratorC> m_pFileListIterator;
  ABL::MemoryDeviceCtrlC* m_pExternalDeviceCtrl = nullptr;

  struct BackupT {
    unsigned device, folder;
    StringC name;
  };

  std::optional<BackupT> m_backup;
};

// A line that chooses an existing file.
class FileComboLineCtrlC : public GUI::ComboLineCtrlC {
 public:
  FileComboLineCtrlC();
  FileComboModelC* GetModel();
  void SetDeviceCtrl(ABL::MemoryDeviceCtrlC*);
  void SetPersistenceKey(int key, int appId = 0);
  void StoreLastSelection();
  void RefreshFileList();

 private:
  void OnDevice(int event, int);
  Ptr<FileComboModelC> m_model;
  ABL::MemoryDeviceCtrlC* m_device = nullptr;
  OBS::ObserverC m_deviceObserver{this, &FileComboLineCtrlC::OnDevice};
};

// A line for the name of a file to write to. It makes no file; ValidateInput asks before one is replaced.
class FileNewComboLineCtrlC : public GUI::ComboLineCtrlC {
 public:
  FileNewComboLineCtrlC();
  ~FileNewComboLineCtrlC() override;
  FileComboModelC* GetFileModel();
  void SetDeviceCtrl(ABL::MemoryDeviceCtrlC*);  // the line follows these two
  void SetFolderCtrl(GUI::ComboLineCtrlC*);
  StringC GetFileName() const;
  // At most 64 letters: a longer name loses the last ones before its extension.
  void SetFileName(const StringC&);
  StringC GetPathToFile() const;
  void ApplyDefaultName();  // "New filename"
  bool AppendPatternExtension();
  ResultT ValidateInput(bool silent = false) override;

 protected:
  void OnOwnEvent(int event) override;

 private:
  void OnDevice(int event, int);
  void OnFolder(int event, int);
  void FollowFolder();
  GUI::EditStringCtrlC* Input() const;
  Ptr<FileComboModelC> m_model;
  std::unique_ptr<class FilePageOpenerC> m_page;
  ABL::MemoryDeviceCtrlC* m_device = nullptr;
  GUI::ComboLineCtrlC* m_uxFolder = nullptr;
  OBS::ObserverC m_deviceObserver{this, &FileNewComboLineCtrlC::OnDevice},
      m_folderObserver{this, &FileNewComboLineCtrlC::OnFolder};
};
}
