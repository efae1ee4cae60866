#pragma once
#include "base/Std.h"

namespace EXP {
// The files of one run, which take their places together: all of them or none. Without Commit the folders are as they
// were. When the device goes off in between, the next run puts the old files back.
class OutputSetC {
 public:
  OutputSetC() = default;
  ~OutputSetC();
  OutputSetC(const OutputSetC&) = delete;
  OutputSetC& operator=(const OutputSetC&) = delete;

  // Where to write a file that will stand at the target: in a hidden folder beside it, under the same name. Missing
  // folders are made.
  std::filesystem::path NewFile(const std::filesystem::path& target);

  // The folder is the export's own: what the last export put there and this one does not bring goes at the end.
  void OwnFolder(const std::filesystem::path&);
  // Somebody else's file stands there: choose another name.
  bool IsTaken(const std::filesystem::path& target) const;

  // Now and then while large files grow. Otherwise the device writes them all in Commit, and nothing moves on the
  // screen.
  void Flush() const;

  // False: nothing has changed.
  bool Commit();
  // Forgets what was not committed.
  void Drop();

  // A file that was put into its place without this set: it is handed over with the others.
  void AddFinished(const std::filesystem::path&);

 private:
  friend class BaseControllerC;
  friend class BaseConverterC;
  std::filesystem::path Open(const std::filesystem::path& folder);
  void CleanUp(bool isCommitted);
  std::set<std::filesystem::path> m_folders;         // that files go to
  std::set<std::filesystem::path> m_ownFolders;      // of these, the export's own
  std::vector<std::filesystem::path> m_madeFolders;  // the outermost first
  std::set<std::filesystem::path> m_committed;       // by this run
};
}
