#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace WPX {
// What the app did while nobody was there. Code 0 or 200: it went well.
struct Activity {
  std::string Event;
  int Code = 0;
  StringC Text;
  double TimeUtc = 0;
};

// One file a UTC day in the app's data folder, "[YYYYMMDD].log".
struct ActivityLog {
  // Never throws and never asks: on a full card the line is lost.
  static void Write(const std::string& event, int code, const StringC& text = {});
  static std::vector<Activity> Read(double fromUtc, double toUtc);  // both included
  static bool HasBefore(double utc);                                // of an earlier day
  static void DeleteAll();
  static StringC GetFolder();
};
}
