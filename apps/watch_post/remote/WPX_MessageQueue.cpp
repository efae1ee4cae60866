#include "remote/WPX_MessageQueue.h"

#include <fstream>

#include "base/Clock.h"
#include "base/Zeta.h"
#include "brannlib/files/IO_StreamWriter.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "results/WPX_ActivityLog.h"

namespace WPX {
namespace {
constexpr size_t MOST_WAITING = 100'000;      // ten days of a hundred prisms four times an hour
constexpr int64_t LONGEST_LOG = 1024 * 1024;  // once all has been acknowledged

StringC MakePath(const StringC& setName) {
  int year, month, day, hour, minute;
  double second;
  ZETA::MjdToCalendar(BSS::ClockC::Instance().Now(), year, month, day, hour, minute, second);
  const StringC folder = IO::Path::Combine(ActivityLog::GetFolder(), L"RemoteLogs");
  IO::Directory::CreateDirectory(folder);
  return IO::Path::Combine(
      folder, IO::Path::NormalizeFileName(StringC::Formatted(L"%s_[%04d-%02d-%02d %02d_%02d_%02d].log", setName, year,
                                                             month, day, hour, minute, int(second))));
}

void TellLoss(const StringC& path, const std::exception& error) {
  UTLEx::ThisAppC::Log().Write(LOG::Error, "%s: %s", path, error.what());
}
}

void MessageQueue::Remember(const StringC& path, int64_t position) {
  m_session.Change([&](SessionState& state) {
    state.BackupPath = path;
    state.BackupPosition = position;
  });
}

void MessageQueue::Restore() {
  m_path = m_session.Get().BackupPath;
  m_end = m_session.Get().BackupPosition;
  if (m_path.IsEmpty()) return;
  std::ifstream log(m_path.ToPath(), std::ios::binary);
  log.seekg(m_end);
  for (std::string line; std::getline(log, line) && !log.eof(); m_end += int64_t(line.size()) + 1) {
    Message sent;
    if (!line.ends_with('\r') || !sent.Read(line.substr(0, line.size() - 1)) || sent.GetId() != MSG_MonitoringMeasure)
      continue;
    const size_t from = line.find(':') + 1;
    sent.PackMessageData(sent.GetId(), line.substr(from, line.rfind('*') - from));
    m_waiting.push_back({sent, m_end});
  }
  m_waiting.empty() ? DeleteLog() : CutLog();  // half a line may stand at its end
}

void MessageQueue::CutLog() const {
  std::error_code isGone;
  std::filesystem::resize_file(m_path.ToPath(), uintmax_t(m_end), isGone);
}

void MessageQueue::Open(const StringC& setName) {
  if (!m_waiting.empty()) return;
  DeleteLog();
  m_path = MakePath(setName);
}

void MessageQueue::DeleteLog() {
  if (m_path.IsEmpty()) return;
  IO::File::Delete(m_path);
  m_path.Empty();
  m_end = 0;
  Remember({}, 0);
}

bool MessageQueue::Add(const Message& message) {
  if (m_waiting.size() >= MOST_WAITING) return false;
  if (m_waiting.empty() && m_end > LONGEST_LOG) {
    IO::File::Delete(m_path);
    m_end = 0;
    Remember(m_path, 0);
  }
  m_waiting.push_back({message, m_end});
  if (m_path.IsEmpty()) return true;
  try {
    IO::StreamWriterC log(m_path, false);
    if (IO::File::Exists(m_path)) log.OpenForAppend();
    log.WriteBytes(message.GetAscii().data(), message.GetAscii().size());
    log.Close();
    m_end += int64_t(message.GetAscii().size());
  } catch (const std::exception& error) {  // it goes out all the same
    TellLoss(m_path, error);
    CutLog();
  }
  Remember(m_path, m_waiting.front().position);
  return true;
}

void MessageQueue::RemoveFirst() {
  m_waiting.pop_front();
  if (!m_path.IsEmpty()) Remember(m_path, m_waiting.empty() ? m_end : m_waiting.front().position);
}

void MessageQueue::Clear() {
  m_waiting.clear();
  DeleteLog();
}
}
