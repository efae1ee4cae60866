#include "base/HostTexts.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/pickers/GUIEx_FileCombo.h"

namespace GUIEx {
namespace {
std::wstring Lower(StringC text) {
  text.MakeLower();
  return text.str();
}

// "shp shx dbf" names the extension of that file.
bool IsOfSet(const StringC& set, const StringC& name) {
  const StringC extension = IO::Path::GetExtension(name);
  return !extension.IsEmpty() &&
         (L" " + Lower(set) + L" ").find(L" " + Lower(extension.Mid(1)) + L" ") != std::wstring::npos;
}
}

FileListIteratorC::FileListIteratorC(const StringC& folder, const StringC& pattern)
    : m_folder(folder), m_pattern(pattern) {
  SetVector(&m_files);
  Refresh(true);
}

void FileListIteratorC::SetFolder(const StringC& folder) { m_folder = folder; }
void FileListIteratorC::SetFilter(const StringC& pattern) { m_pattern = pattern; }

void FileListIteratorC::Refresh(bool reread) {
  const StringC current = GetIndex() < m_files.size() ? GetElement().Filename : StringC();
  if (reread) {
    m_files.clear();
    for (const StringC& path : IO::Directory::GetFiles(m_folder, m_pattern)) {
      const StringC name = IO::Path::GetFileName(path);
      if (name.Left(m_prefix.GetLength()).Compare(m_prefix, false) != 0) continue;
      m_files.push_back(
          {name, IO::File::GetLastWriteTime(path), IO::File::GetSize(path), IO::File::GetAttributes(path)});
    }
    if (m_noneEntry) m_files.insert(m_files.begin(), FileInfo());
  }
  Reset();
  SearchUnique(current);
}

const StringC& FileListIteratorC::GetElementStr() const {
  const StringC& name = GetUniqueStr();
  if (m_noneEntry && name.IsEmpty()) return m_shown = HostText(HOST_None);
  return m_showExtension ? name : m_shown = IO::Path::GetFileNameWithoutExtension(name);
}
const StringC& FileListIteratorC::GetUniqueStr() const { return m_name = GetElement().Filename; }

bool FileListIteratorC::SearchUnique(const StringC& name, bool nearest) {
  const auto found =
      std::find_if(m_files.begin(), m_files.end(), [&](const FileInfo& file) { return file.Filename == name; });
  return found != m_files.end() ? SetIndex(static_cast<std::size_t>(found - m_files.begin()))
                                : nearest && Search(name, true);
}

std::vector<StringC> FileListIteratorC::GetCurrentFiles() const {
  if (GetIndex() >= m_files.size() || IsNoneSelected() || GetElement().Filename.IsEmpty()) return {};
  const StringC name = GetElement().Filename, stem = IO::Path::GetFileNameWithoutExtension(name);
  std::vector<StringC> files = {IO::Path::Combine(m_folder, name)};
  if (!IsOfSet(m_set, name)) return files;
  for (const StringC& path : IO::Directory::GetFiles(m_folder, L"*")) {
    const StringC other = IO::Path::GetFileName(path);
    if (!(other == name) && IO::Path::GetFileNameWithoutExtension(other) == stem && IsOfSet(m_set, other))
      files.push_back(path);
  }
  return files;
}

std::vector<StringC> FileListIteratorC::GetDeletedFiles() const {
  std::vector<StringC> files = GetCurrentFiles();
  if (!m_deletesSet && files.size() > 1) files.resize(1);
  return files;
}

bool FileListIteratorC::IsDeletable() const {
  const auto files = GetDeletedFiles();
  return !files.empty() && VectorListIterator::IsDeletable() &&
         std::none_of(files.begin(), files.end(),
                      [](const StringC& file) { return IO::File::GetAttributes(file) & 1; });
}

bool FileListIteratorC::Delete() {
  if (!IsDeletable()) return false;
  std::vector<StringC> files = GetDeletedFiles();
  std::reverse(files.begin(),
               files.end());  // the one that is listed goes last: until then the rest can still be deleted
  return std::all_of(files.begin(), files.end(), [](const StringC& file) { return IO::File::Delete(file); }) &&
         VectorListIterator::Delete();
}
}
