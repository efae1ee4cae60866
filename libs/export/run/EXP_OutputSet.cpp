#include "export/run/EXP_OutputSet.h"

#include <fcntl.h>
#include <unistd.h>

#include <fstream>

namespace EXP {
namespace {
namespace fs = std::filesystem;
constexpr const char* NEW_FOLDER = ".~export";         // files that are being written
constexpr const char* FORMER_FOLDER = ".~export.old";  // replaced ones, until all are in place
constexpr const char* OWN_LIST = ".vireo-export";
constexpr const char* UNFINISHED = ".~";  // how writers begin the name of a file that was never closed

bool FlushPath(const fs::path& path) {  // a folder too: its entries
  const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (file < 0) return false;
  const bool isFlushed = fsync(file) == 0;
  return close(file) == 0 && isFlushed;
}

std::vector<fs::path> ListFiles(const fs::path& folder) {
  std::vector<fs::path> files;
  std::error_code error;
  for (fs::directory_iterator it(folder, error), end; !error && it != end; it.increment(error)) {
    if (it->is_regular_file(error)) files.push_back(it->path().filename());
  }
  std::sort(files.begin(), files.end());
  return files;
}

bool IsPlainName(const std::string& name) {
  return !name.empty() && name != "." && name != ".." && name != OWN_LIST && fs::path(name).filename() == name;
}
std::set<std::string> ReadOwnList(const fs::path& folder) {
  std::set<std::string> names;
  std::ifstream list(folder / OWN_LIST);
  for (std::string name; std::getline(list, name);) {
    if (IsPlainName(name)) names.insert(name);
  }
  return names;
}

// The device went off between two renames of an earlier run: its old files come back.
void Recover(const fs::path& folder) {
  std::error_code error;
  if (fs::is_symlink(folder / FORMER_FOLDER, error)) fs::remove(folder / FORMER_FOLDER, error);  // none of ours
  for (const fs::path& name : ListFiles(folder / FORMER_FOLDER)) {
    fs::rename(folder / FORMER_FOLDER / name, folder / name, error);
    if (error) return;
  }
  fs::remove_all(folder / FORMER_FOLDER, error);
}

struct MoveT {
  fs::path from, to, former;
  bool isDone = false;
};

void AddMoves(const fs::path& folder, std::vector<MoveT>& moves) {
  for (const fs::path& name : ListFiles(folder / NEW_FOLDER)) {
    if (name.string().starts_with(UNFINISHED)) continue;
    moves.push_back({folder / NEW_FOLDER / name, folder / name, folder / FORMER_FOLDER / name});
  }
}

// The old file keeps its place as well where the device knows links, so that it never misses.
bool KeepFormer(const MoveT& move) {
  std::error_code error;
  if (!fs::is_regular_file(move.to, error)) return !fs::exists(move.to, error);
  fs::create_directories(move.former.parent_path(), error);
  if (error) return false;
  fs::create_hard_link(move.to, move.former, error);
  if (error) fs::rename(move.to, move.former, error);
  return !error;
}

void TakeBack(const MoveT& move) {
  std::error_code error;
  if (move.isDone) fs::rename(move.to, move.from, error);
  if (!fs::exists(move.former, error)) return;
  fs::rename(move.former, move.to, error);
  if (!error) fs::remove(move.former, error);  // a second link to the same file is still there
}

bool MoveAll(std::vector<MoveT>& moves) {
  for (MoveT& move : moves) {
    const bool isLast = &move == &moves.back();  // nothing can fail after it
    std::error_code error;
    if (isLast || KeepFormer(move)) {
      fs::rename(move.from, move.to, error);
      move.isDone = !error;
    }
    if (move.isDone) continue;
    std::for_each(moves.rbegin(), moves.rend(), TakeBack);
    return false;
  }
  return true;
}

using NamesT = std::set<std::string>;

bool WriteOwnList(const fs::path& folder, const NamesT& names) {
  std::ofstream list(folder / NEW_FOLDER / OWN_LIST);
  for (const std::string& name : names) list << name << '\n';
  list.close();
  return !list.fail();
}

NamesT GetNewNames(const fs::path& folder) {
  NamesT names;
  for (const fs::path& name : ListFiles(folder / NEW_FOLDER)) {
    if (IsPlainName(name.string()) && !name.string().starts_with(UNFINISHED)) names.insert(name.string());
  }
  return names;
}

void RemoveStaleFiles(const fs::path& folder, const NamesT& former, const NamesT& current) {
  std::error_code error;
  for (const std::string& name : former) {
    if (!current.contains(name) && fs::is_regular_file(fs::symlink_status(folder / name, error)))
      fs::remove(folder / name, error);
  }
  if (WriteOwnList(folder, current)) fs::rename(folder / NEW_FOLDER / OWN_LIST, folder / OWN_LIST, error);
}
}

OutputSetC::~OutputSetC() { Drop(); }

fs::path OutputSetC::Open(const fs::path& folder) {
  if (m_folders.contains(folder)) return folder / NEW_FOLDER;
  std::vector<fs::path> missing;
  for (fs::path above = folder; !fs::exists(above); above = above.parent_path()) missing.push_back(above);
  m_madeFolders.insert(m_madeFolders.end(), missing.rbegin(), missing.rend());
  fs::create_directories(folder);
  Recover(folder);
  fs::remove_all(folder / NEW_FOLDER);
  fs::create_directory(folder / NEW_FOLDER);
  m_folders.insert(folder);
  return folder / NEW_FOLDER;
}

fs::path OutputSetC::NewFile(const fs::path& target) {
  return Open(fs::absolute(target).lexically_normal().parent_path()) / target.filename();
}

bool OutputSetC::IsTaken(const fs::path& target) const {
  std::error_code error;
  return fs::exists(target, error) && !ReadOwnList(target.parent_path()).contains(target.filename().string());
}

void OutputSetC::OwnFolder(const fs::path& folder) {
  const fs::path own = fs::absolute(folder / OWN_LIST).lexically_normal().parent_path();
  Open(own);
  m_ownFolders.insert(own);
}

void OutputSetC::Flush() const {
  for (const fs::path& folder : m_folders) {
    for (const fs::path& name : ListFiles(folder / NEW_FOLDER)) FlushPath(folder / NEW_FOLDER / name);
  }
}

void OutputSetC::AddFinished(const fs::path& path) { m_committed.insert(path); }

bool OutputSetC::Commit() {
  std::map<fs::path, std::pair<NamesT, NamesT>> own;  // what the last export put there, what this one brings
  for (const fs::path& folder : m_ownFolders) {
    const auto& [former, current] = own[folder] = {ReadOwnList(folder), GetNewNames(folder)};
    // While the files are replaced the folder holds old and new ones: the list names both, so that none is taken for
    // somebody else's if the device goes off.
    NamesT both = former;
    both.insert(current.begin(), current.end());
    if (!WriteOwnList(folder, both)) return false;
  }

  std::vector<MoveT> moves;
  for (const fs::path& folder : m_folders) AddMoves(folder, moves);
  if (!std::all_of(moves.begin(), moves.end(), [](const MoveT& move) { return FlushPath(move.from); })) return false;
  if (!MoveAll(moves)) return false;

  for (const MoveT& move : moves) {
    if (IsPlainName(move.to.filename().string())) m_committed.insert(move.to);
  }
  for (const auto& [folder, names] : own) RemoveStaleFiles(folder, names.first, names.second);
  for (const fs::path& folder : m_folders) FlushPath(folder);
  CleanUp(true);
  return true;
}

void OutputSetC::Drop() { CleanUp(false); }

void OutputSetC::CleanUp(bool isCommitted) {
  std::error_code error;
  for (const fs::path& folder : m_folders) {
    fs::remove_all(folder / NEW_FOLDER, error);
    if (isCommitted)
      fs::remove_all(folder / FORMER_FOLDER, error);
    else
      fs::remove(folder / FORMER_FOLDER, error);  // holds something only when it could not be put back
  }
  for (auto folder = m_madeFolders.rbegin(); folder != m_madeFolders.rend(); ++folder) fs::remove(*folder, error);
  m_folders.clear();
  m_ownFolders.clear();
  m_madeFolders.clear();
}
}
