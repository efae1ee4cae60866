#include "brannlib/run/UTLEx_AccessCode.h"

#include "base/Archive.h"
#include "base/Cpi.h"
#include "base/Secret.h"

namespace UTLEx {
namespace {
constexpr unsigned CODE_VERSION = 1;

bool IsSerialNumber(const StringC& typed) {
  StringC number;
  return CPI::Sensor()->GetSensorKind() != 0 && CPI::Sensor()->GetSerialNumber(number) == CPI::RC_OK &&
         !number.IsEmpty() && number.str().find_first_not_of(L'0') != std::wstring::npos &&
         typed == number;  // zeros stand for an instrument that told none
}
}

AccessCodeC::AccessCodeC(unsigned appId, unsigned key, const wchar_t* preset, bool orSerialNumber)
    : m_appId(appId), m_key(key), m_preset(preset), m_orSerialNumber(orSerialNumber) {}

bool AccessCodeC::Set(const StringC& code) {
  const StringC stored = BSS::SecretC::Protect(code);
  if (stored.IsEmpty()) return false;
  CPI::SystemArchiveC archive(m_appId, m_key);
  return archive.SetVersionNumber(CODE_VERSION) && archive.Write(stored) && archive.Store();
}

bool AccessCodeC::Check(const StringC& typed) const {
  if (typed.IsEmpty()) return false;
  CPI::SystemArchiveC archive(m_appId, m_key);
  unsigned long version = 0;
  StringC stored, code;
  const bool isSet = archive.Open() && archive.GetVersionNumber(&version) && version == CODE_VERSION &&
                     archive.Read(stored) && BSS::SecretC::Reveal(stored, code);
  return typed == (isSet ? code : m_preset) || (m_orSerialNumber && IsSerialNumber(typed));
}
}
