#pragma once
#include "base/Std.h"

namespace BSS {
// Replaces a file as a whole: it is written beside the old one, flushed and renamed. After a power cut there is the old
// file or the new one. Without Commit the old file stays.
class SafeFileC {
 public:
  explicit SafeFileC(std::filesystem::path, int mode = 0644);
  ~SafeFileC();
  SafeFileC(const SafeFileC&) = delete;
  SafeFileC& operator=(const SafeFileC&) = delete;
  bool IsOpen() const;
  // a failure shows in Commit
  void Write(std::string_view);
  bool Commit();

 private:
  void Close();
  std::filesystem::path m_path, m_fresh;
  int m_file;
  bool m_ok;
};

// for everybody
bool WriteFileSafely(const std::filesystem::path&, std::string_view content);
// only its owner reads it; missing folders are made
bool WritePrivateFileSafely(const std::filesystem::path&, std::string_view content);
// empty: missing or unreadable
std::optional<std::string> ReadFile(const std::filesystem::path&);
// An extension has a letter: "Phase 2.5" is a name without one.
bool HasExtension(const std::filesystem::path&);

// ---- Files and folders that are still being written: no listing shows them

// A new name in the same folder, with the same extension. Nobody can have put a link there: it cannot be guessed.
std::filesystem::path HiddenBeside(const std::filesystem::path& target);
bool IsHidden(const std::filesystem::path&);
// Removes what a power cut left there more than a day ago; once a run.
void SweepHidden(const std::filesystem::path& folder);
// Flushes what was written under such a name to the device and renames it. False: the target is as it was.
bool MoveIntoPlace(const std::filesystem::path& fresh, const std::filesystem::path& target);

// Whether the file really lies in the folder or below, wherever links lead. False for what does not exist.
bool LiesIn(const std::filesystem::path& file, const std::filesystem::path& folder);
}
