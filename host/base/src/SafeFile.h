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
  void Write(std::string_view);  // a failure shows in Commit
  bool Commit();

 private:
  void Close();
  std::filesystem::path m_path, m_fresh;
  int m_file;
  bool m_ok;
};

bool WriteFileSafely(const std::filesystem::path&, std::string_view content);  // for everybody
bool WritePrivateFileSafely(const std::filesystem::path&,
                            std::string_view content);              // only its owner reads it; missing folders are made
std::optional<std::string> ReadFile(const std::filesystem::path&);  // empty: missing or unreadable
}
