#include "WPX_SessionGuard.h"

#include "WPX_Texts.h"

namespace WPX {
namespace {
constexpr unsigned ARCHIVE_Session = 1, VERSION_Session = 4;
constexpr int MSG_Restore = 8002, MEASURING = 2, WAITING = 4;
}

SessionGuard::SessionGuard()
    : m_record(
          ARCHIVE_Session, VERSION_Session,
          [this](CPI::ArchiveC& archive) {
            archive.Write(m_state.AppState);
            archive.Write(m_state.TransactionId);
            archive.Write(m_state.ActiveSetName);
            archive.Write(m_state.MeasuringState);
            archive.Write(m_state.BackupPath);
            archive.Write(m_state.BackupPosition);
            archive.Write(m_state.LastCycleBefore);
          },
          [this](CPI::ArchiveC& archive) {
            const bool isRead = archive.Read(m_state.AppState) && archive.Read(m_state.TransactionId) &&
                                archive.Read(m_state.ActiveSetName) && archive.Read(m_state.MeasuringState) &&
                                archive.Read(m_state.BackupPath) && archive.Read(m_state.BackupPosition);
            archive.Read(m_state.LastCycleBefore);  // not every record has it
            return isRead && ((m_state.MeasuringState >= MEASURING && m_state.MeasuringState <= WAITING) ||
                              IsRemote(m_state.AppState));
          }) {}

bool SessionGuard::Begin() { return m_record.Begin(); }

bool SessionGuard::Ask() {
  if (m_record.Ask(MSG_Restore, M_WPX_RESTORE_APP)) return true;
  Change([](SessionState& state) {
    state.AppState = AS_MainMenu;
    state.MeasuringState = 0;
  });
  return false;
}

void SessionGuard::RestoreDone() { m_record.RestoreDone(); }
bool SessionGuard::IsRestoring() const { return m_record.IsRestoring(); }

bool SessionGuard::Change(const std::function<void(SessionState&)>& change) {
  const SessionState former = m_state;
  change(m_state);
  return m_state == former || QTN_ASSERT(m_record.Save());
}

bool SessionGuard::End() {
  m_state = {.BackupPath = m_state.BackupPath, .BackupPosition = m_state.BackupPosition};
  return QTN_ASSERT(m_record.End());
}
}
