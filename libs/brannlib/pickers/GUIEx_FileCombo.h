#pragma once
#include "app/Controls.h"
#include "base/Std.h"
#include "brannlib/lists/GUIEx_VectorListIterator.h"
#include "gui/ComboLine.h"
#include "gui/Model.h"

namespace GUIEx {
// time of the last write
struct FileInfo {
  StringC Filename;
  double CreationDateTime = 0;
  uint64_t Size = 0;
  unsigned Attributes = 0;
};

struct FileNameT : StringC {
  explicit FileNameT(const FileInfo& file) : StringC(file.Filename) {}
};

// files of a folder, by name ignoring case
class FileListIteratorC : public VectorListIterator<FileInfo, FileNameT> {
 public:
  // keeps the current file
  FileListIteratorC(const StringC& folder, const StringC& pattern);
  void SetFolder(const StringC&);
  void SetFilter(const StringC&);
  void Refresh(bool reread);
  FileListIteratorC(const FileListIteratorC&) = delete;
  FileListIteratorC& operator=(const FileListIteratorC&) = delete;
  // unique: the name as it is on the device
  const StringC& GetElementStr() const override;
  const StringC& GetUniqueStr() const override;
  bool SearchUnique(const StringC&, bool nearest = false) override;
  bool IsDeletable() const override;  // false for a read-only file
  bool Delete() override;             // the FILE, then the row; false and unchanged when the file stays or is read-only
  // paths of the current file and of those that belong to it; the ones that Delete takes
  std::vector<StringC> GetCurrentFiles() const;
  std::vector<StringC> GetDeletedFiles() const;

 private:
  friend class FileComboModelC;
  StringC m_folder, m_pattern, m_prefix, m_set;
  bool m_showExtension = true, m_noneEntry = false, m_deletesSet = true;
  std::vector<FileInfo> m_files;
  mutable StringC m_shown, m_name;
};

class FileComboModelC : public GUI::ModelC {
 public:
  explicit FileComboModelC(unsigned devices = 0, unsigned device = 0);  // 0: 25, the default device

  // numbers are fixed
  enum OptionT { FO_NoneSelected = 0, FO_Unused = 1, FO_Show = 2, FO_New = 3, FO_AskOverwrite = 4, FO_Delete = 5 };

  void SetOption(int, bool on = true);
  bool HasOption(int) const;
  void SetDevicesAvailable(unsigned mask);
  bool SetDevice(unsigned, bool refresh = true);
  unsigned GetDevice() const;
  bool SelectNextDevice();
  unsigned NextDevice() const;
  // instead of a kind: "Data/Inventory", below the device
  void SetFolder(unsigned kind);
  unsigned GetFolder() const;
  void SetSubfolder(const StringC&);
  // names must begin so
  void SetFilter(const StringC& pattern);
  StringC GetFilter() const;
  void SetPrefix(const StringC&);
  void SetTitle(const StringC&);
  void SetInfoText(const StringC&);
  void SetNewFilename(const StringC&);
  // "shp shx dbf": shown, copied and, unless told otherwise, deleted as one
  void SetFileSet(const StringC& extensions, bool deletedToo = true);
  // names without extension; "none" as first entry; F3 copies to device 1
  void SetShowExtension(bool);
  void SetNoneEntry(bool);
  void OfferCopy(bool);
  // asked before a new file is made; false: it has told the user why not
  void SetNewFileHandler(std::function<bool(const StringC& name)>);
  // the file as it is really named; "" when none is selected
  StringC ComposePath() const;
  StringC GetPathToFile() const;
  bool IsFileListEmpty() const;
  bool AppendPatternExtension(StringC& name) const;
  bool ValidateNewFileName(StringC& name);
  bool ConfirmOverwrite(const StringC& name);
  void SetPersistenceKey(int key, int appId = 0);
  bool LoadLastSelection();
  void StoreLastSelection();
  void Backup();
  void RestoreBackup();
  unsigned GetDevicesAvailable() const;
  StringC GetTitle() const;
  StringC GetInfoText() const;
  StringC GetNewFilename() const;
  bool IsCopyOffered() const;
  FileListIteratorC* GetListIterator();     // made on first use
  bool CreateNewFile(const StringC& name);  // after all questions; the list then stands on it
  bool CopyToLocalMemory();  // the current file with its set; tells the user about the first one that failed
  // a device line that shows GetDevice
  bool HasPersistenceKey() const;
  void SetExternalDeviceCtrl(ABL::MemoryDeviceCtrlC*);

 private:
  void Relist();
  void ShowDevice() const;
  bool SelectFile(const StringC& name);
  unsigned m_eDevicesAvailables, m_eDevice, m_eDirectory = 0;
  std::bitset<6> m_nOptions;
  int m_AppId = -1, m_KeepKey = -1;
  StringC m_subfolder, m_sFilter = L"*.*", m_prefix, m_sTitle, m_infoText, m_sNewFilename, m_set;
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

// an existing file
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

// a name to write to. It makes no file; ValidateInput asks before one is overwritten
class FileNewComboLineCtrlC : public GUI::ComboLineCtrlC {
 public:
  FileNewComboLineCtrlC();
  ~FileNewComboLineCtrlC() override;
  FileComboModelC* GetFileModel();
  void SetDeviceCtrl(ABL::MemoryDeviceCtrlC*);
  void SetFolderCtrl(GUI::ComboLineCtrlC*);
  StringC GetFileName() const;
  // at most 64 letters: a longer one loses the last ones before its extension
  void SetFileName(const StringC&);
  StringC GetPathToFile() const;
  void ApplyDefaultName();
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
