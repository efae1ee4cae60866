#include "records/Version.h"

namespace SDI {
StringC VersionC::GetText(int form) const {
  char text[32];
  const bool withBuild = form == 5 || form == 6;
  std::snprintf(text, sizeof text, withBuild ? "%d.%02d.%d" : "%d.%02d", m_parts[0], m_parts[1], m_parts[2]);
  return StringC(text);
}
}
