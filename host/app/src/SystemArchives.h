#pragma once

namespace ABL {
// Records that the host itself keeps between runs, in system archives of application 0. Keys 1 and 2 are base's and
// gui's.
enum SystemArchiveKeyT {
  SAK_JobRoles = 10,
  SAK_ControlData = 11,
  SAK_JobSpace = 12,
  SAK_AverageLimits = 13,
  SAK_UserKeys = 14,
  SAK_Interfaces = 15,
  SAK_QuickFeature = 16,
  SAK_DisplayMasks = 17,
  SAK_CodingPage = 18,
  SAK_PointOrder = 19,  // of the point lists in host/screens
  SAK_FirstApp = 20,
  SAK_MeasSys = 21,
};
constexpr unsigned SYSTEM_ARCHIVE_VERSION = 1;
}
