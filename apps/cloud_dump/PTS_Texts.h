#pragma once
#include "base/StringC.h"

namespace PTS {
constexpr int PTS_APP_ID = 14063;

// Texts of the app, by the numbers of its catalogue.
enum TextTokenT : unsigned {
  EPHK_PTS_MENU_APPLICATION_NAME,
  JM_PTS_APPLICATION_NAME,
  T_PTS_EXPORTER,
  M_PTS_EXPORT_COMPLETED_INFO,
  M_PTS_FILES_EXISTS,
  M_PTS_NOT_ENOUGH_MEMORY,
  P_PTS_SCANS,
  PTS_NAMED_TEXTS,
  M_PTS_DAMAGED = PTS_NAMED_TEXTS
};

inline StringC Text(TextTokenT token) { return {PTS_APP_ID, token}; }

inline StringC HostText(unsigned token) { return {0, token}; }
}
