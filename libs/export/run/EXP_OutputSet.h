#pragma once
#include "base/Std.h"

namespace EXP {
// what `IO::ReplaceFileC` does for one file, for all files of a run together
class OutputSetC {
 public:
  OutputSetC() = default;
  OutputSetC(const OutputSetC&) = delete;
  OutputSetC& operator=(const OutputSetC&) = delete;
  // where to write it now: SAME name, in a hidden folder beside the target
  std::filesystem::path NewFile(const std::filesystem::path& target);
  // somebody else's file stands there: choose another name ("Job1_Point(2)")
  bool IsTaken(const std::filesystem::path& target) const;
  // the folder belongs to this export: what the last export put there and this one does not bring goes
  void OwnFolder(const std::filesystem::path&);
  // now and then while large files grow: else the device works them off in Commit, and nothing moves on the
  // screen
  void Flush() const;
  // a file or folder that stands in its place already: handed over with the others
  void AddFinished(const std::filesystem::path&);
  bool Commit();  // all files into their places; false: nothing changed
  // what was not committed disappears
  void Drop();
  ~OutputSetC();

 private:
  friend class BaseControllerC;
  friend class BaseConverterC;
  std::filesystem::path Open(const std::filesystem::path& folder);
  void CleanUp(bool isCommitted);
  // those that files go to; of these the ones that belong to the export
  std::set<std::filesystem::path> m_folders, m_ownFolders;
  std::vector<std::filesystem::path> m_madeFolders;  // the outermost first
  std::vector<std::filesystem::path> m_committed;    // by this run
};
}
