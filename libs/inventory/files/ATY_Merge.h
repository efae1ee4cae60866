#pragma once
#include "gui/Controller.h"
#include "gui/ListCtrls.h"
#include "inventory/files/ATY_TargetFile.h"

namespace ATY {
struct MergeSourceS {
  StringC name;
  DataFileC file;
  bool isMaster = false;
};
struct MergeRulesS {
  bool allowDuplicates = false;
  StringC prefix;             // of all ids that are there more than once
  bool updateMaster = false;  // of an item that one other file has too, the master's line goes
};
struct MergeResultS {
  DataFileC file;
  int items = 0, prefixed = 0;
  // Why there is no result: an id that is there twice; a code whose attributes are others in that file.
  StringC duplicate, code, codeFile;
  bool IsDone() const { return duplicate.IsEmpty() && code.IsEmpty(); }
};
// The codes in the order in which they come first, each in one block.
MergeResultS MergeFiles(const std::vector<MergeSourceS>&, const MergeRulesS&);

// Merges data files in three steps: options, files, target. Closes with EC_KEY_CONT when the file is written.
class MergeFilesControllerC : public GUI::ControllerC {
 public:
  explicit MergeFilesControllerC(InventoryModelC*);
  bool IsToBeUsed() const;  // the user wants the merged file, settings.mergeTo, as data file
  void OnF1Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnF6Pressed() override;
  void OnActiveDialogClosed(int id, int result) override;

 private:
  void ShowFiles();
  void ShowTarget();
  void Write();
  void LayOutKeys();
  void KeepTicks();
  void MarkMaster(int row);
  bool ReadSources();
  InventoryModelC& GetInventoryModel() const;
  MergeRulesS GetRules() const;

  class MergeOptionsPageC* m_options;
  class MergeTargetPageC* m_target = nullptr;
  GUI::ListMultiColCtrlC* m_list = nullptr;
  std::vector<StringC> m_files;  // paths, by row
  int m_master = -1;
  std::vector<StringC> m_ticked;  // paths, as the list was left
  StringC m_masterPath;
  MergeResultS m_result;
  bool m_isToBeUsed = false;
  OBS::ObserverC m_onList;
};
}
