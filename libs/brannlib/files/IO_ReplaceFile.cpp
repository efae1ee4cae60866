#include "brannlib/files/IO_ReplaceFile.h"

#include <unistd.h>

#include "base/SafeFile.h"
#include "brannlib/files/IO_Files.h"

namespace IO {
ReplaceFileC::ReplaceFileC(const StringC& target) : m_target(target.ToPath()) {
  BSS::SweepHidden(m_target.has_parent_path() ? m_target.parent_path() : ".");
  m_path = StringC::FromPath(BSS::HiddenBeside(m_target));
}

ReplaceFileC::~ReplaceFileC() {
  if (!m_done) unlink(m_path.ToPath().c_str());
}

const StringC& ReplaceFileC::GetPath() const { return m_path; }

bool ReplaceFileC::Commit() {
  if (m_done || m_target.empty() || (File::GetAttributes(StringC::FromPath(m_target)) & 0x11)) return false;
  m_done = BSS::MoveIntoPlace(m_path.ToPath(), m_target);
  return m_done;
}
}
