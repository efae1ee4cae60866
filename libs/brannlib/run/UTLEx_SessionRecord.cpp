#include "brannlib/run/UTLEx_SessionRecord.h"

#include "brannlib/run/UTLEx_ThisApp.h"
#include "gui/Message.h"

namespace UTLEx {
SessionRecordC::SessionRecordC(unsigned key, unsigned version, WriteFn write, ReadFn read)
    : m_key(key), m_version(version), m_write(std::move(write)), m_read(std::move(read)) {}

bool SessionRecordC::Begin() {
  CPI::ConfigSetArchiveC archive(ThisAppC::Id(), m_key);
  unsigned long version = 0;
  bool wasOpen = false;
  const bool readable =
      archive.Open() && archive.GetVersionNumber(&version) && version == m_version && archive.Read(wasOpen);
  m_restoring = readable && m_read(archive) && wasOpen;
  m_open = true;
  return m_restoring;
}

bool SessionRecordC::Ask(int titleToken, int textToken) {
  using BoxT = GUI::MessageDialogC;
  const StringC text(ThisAppC::Id(), static_cast<unsigned>(textToken));
  if (GUI::ShowMessage(BoxT::MT_Question, titleToken, text, BoxT::MBR_Yes | BoxT::MBR_No, -1, 10) != BoxT::MBR_No)
    return true;
  m_restoring = false;
  return false;
}

void SessionRecordC::RestoreDone() { m_restoring = false; }
bool SessionRecordC::IsRestoring() const { return m_restoring; }

bool SessionRecordC::Write() {
  CPI::ConfigSetArchiveC archive(ThisAppC::Id(), m_key);
  if (!archive.SetVersionNumber(m_version) || !archive.Write(m_open)) return false;
  m_write(archive);
  return archive.Store();
}

bool SessionRecordC::Save() { return m_restoring || Write(); }

bool SessionRecordC::End() {
  m_restoring = m_open = false;
  return Write();
}
}
