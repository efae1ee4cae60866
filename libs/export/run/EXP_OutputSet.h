#pragma once
#include "base/Std.h"

namespace EXP {
class OutputSetC {                               // what `IO::ReplaceFileC` does for one file, for all files of a run together
 public:
  OutputSetC() = default;  OutputSetC(const OutputSetC&) = delete;  OutputSetC& operator=(const OutputSetC&) = delete;
  std::filesystem::path NewFile(const std::filesystem::path& target);     // where to write it now: SAME name, in a hidden folder beside the target
  bool IsTaken(const std::filesystem::path& target) const;                // somebody else's file stands there: choose another name ("Job1_Point(2)")
  void OwnFolder(const std::filesystem::path&);  // the folder belongs to this export: what the last export put there and this one does not bring goes
  void Flush() const;                            // now and then while large files grow: else the device works them off in Commit, and nothing moves on the screen
  void AddFinished(const std::filesystem::path&);        // a file or folder that stands in its place already: handed over with the others
  bool Commit();                                 // all files into their places; false: nothing changed
  void Drop();  ~OutputSetC();                   // what was not committed disappears

 private:
  friend class BaseControllerC;  friend class BaseConverterC;
  std::filesystem::path Open(const std::filesystem::path& folder);  void CleanUp(bool isCommitted);
  std::set<std::filesystem::path> m_folders, m_ownFolders;       // those that files go to; of these the ones that belong to the export
  std::vector<std::filesystem::path> m_madeFolders;              // the outermost first
  std::vector<std::filesystem::path> m_committed;                // by this run
};
}
