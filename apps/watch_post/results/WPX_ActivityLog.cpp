#include "results/WPX_ActivityLog.h"

#include "app/AppSystemInfo.h"
#include "base/Clock.h"
#include "base/Zeta.h"
#include "brannlib/files/IO_StreamReader.h"
#include "brannlib/files/IO_StreamWriter.h"
#include "brannlib/run/GUIEx_Util.h"
#include "brannlib/run/UTLEx_ThisApp.h"

namespace WPX {
namespace {
StringC GetPath(double dayUtc) {
  int year, month, day, hour, minute;
  double second;
  ZETA::MjdToCalendar(dayUtc, year, month, day, hour, minute, second);
  return IO::Path::Combine(ActivityLog::GetFolder(), StringC::Formatted(L"[%04d%02d%02d].log", year, month, day));
}

// Behind the UTC time stands what local time is ahead, so that the file can be read by itself.
StringC FormatLine(const Activity& activity) {
  const auto ahead = std::llround(GUIEx::GetLocalTimeOffset() * 1440);
  return StringC::Formatted(L"[%s%s%02d:%02d][%s][%d]%s%s", GUIEx::TimeToIsoString(activity.TimeUtc),
                            ahead < 0 ? "-" : "+", std::abs(ahead) / 60, std::abs(ahead) % 60, activity.Event,
                            activity.Code, activity.Text.IsEmpty() ? "" : " ", activity.Text);
}

std::optional<Activity> ReadLine(const StringC& line) {
  const int time = line.Find(L']'), event = line.Find(L']', time + 1), code = line.Find(L']', event + 1);
  long number = 0;
  if (line.GetAt(0) != L'[' || time < 0 || event < 0 || code < 0 ||
      !line.Mid(event + 2, code - event - 2).ToLong(number))
    return {};
  StringC stamp = line.Mid(1, time - 1);
  constexpr int dateLength = 11;
  const int offset = std::max(stamp.Find(L'+', dateLength), stamp.Find(L'-', dateLength));
  if (offset > 0) stamp = stamp.Left(offset);
  const double utc = GUIEx::IsoStringToTime(stamp);
  if (utc < 0) return {};
  return Activity{line.Mid(time + 2, event - time - 2).ToAscii(), int(number), line.Mid(code + 2), utc};
}
}

StringC ActivityLog::GetFolder() {
  return IO::Utils::GetDataFolder(ABL::AppSystemInfoC::GetDefaultDevice(), L"WatchPost");
}

void ActivityLog::Write(const std::string& event, int code, const StringC& text) {
  const Activity activity{event, code, text, BSS::ClockC::Instance().NowUtc()};
  try {
    IO::StreamWriterC file(GetPath(activity.TimeUtc));
    if (IO::File::Exists(file.GetPath())) file.OpenForAppend();
    file.WriteString(FormatLine(activity)).WriteNewLine();
    file.Close();
  } catch (const std::exception& error) {
    UTLEx::ThisAppC::Log().Write(LOG::Error, "Activity [%s] %d %s is lost: %s", event, code, text, error.what());
  }
}

void ActivityLog::DeleteAll() {
  for (const StringC& file : IO::Directory::GetFiles(GetFolder(), L"[*].log")) IO::File::Delete(file);
}

bool ActivityLog::HasBefore(double utc) {
  return std::ranges::any_of(IO::Directory::GetFiles(GetFolder(), L"[*].log"),
                             [first = GetPath(utc)](const StringC& path) { return path < first; });
}

std::vector<Activity> ActivityLog::Read(double fromUtc, double toUtc) {
  std::vector<Activity> activities;
  const StringC first = GetPath(fromUtc), last = GetPath(toUtc);
  for (const StringC& path : IO::Directory::GetFiles(GetFolder(), L"[*].log")) {
    if (path < first || last < path) continue;
    try {
      IO::StreamReaderC file(path);
      file.Open();
      for (StringC line; file.ReadText(line);)
        if (auto activity = ReadLine(line); activity && activity->TimeUtc >= fromUtc && activity->TimeUtc <= toUtc)
          activities.push_back(std::move(*activity));
    } catch (const std::exception& error) {
      UTLEx::ThisAppC::Log().Write(LOG::Error, "Activities: %s", error.what());
    }
  }
  return activities;
}
}
