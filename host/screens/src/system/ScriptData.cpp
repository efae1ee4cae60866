// Data that a script needs and no screen could make:
//   file Local/Data/points.txt 12 100.000 200.000    a further line of a file on a device
//   fill Local/Data/job.txt                          such a file, as text of a job, into the measuring job
#include <fstream>

#include "app/AppSystemInfo.h"
#include "gui/Script.h"
#include "job/JobText.h"

namespace ABL {
namespace {
std::string AddToFile(GUI::ScriptC& script, std::string_view rest) {
  const size_t blank = std::min(rest.find(' '), rest.size());
  const std::filesystem::path path = script.Host().Root() / rest.substr(0, blank);
  std::filesystem::create_directories(path.parent_path());
  std::ofstream file(path, std::ios::app);
  file << rest.substr(std::min(blank + 1, rest.size())) << '\n';
  return file.flush() ? "" : path.string() + " cannot be written";
}

std::string FillJob(GUI::ScriptC& script, std::string_view rest) {
  std::ifstream file(script.Host().Root() / rest);
  if (!file) return "there is no such file";
  std::string wrong;
  script.Invoke([&] {
    ODM::DbDatabaseC* job = GetMeasJob();
    if (!job) wrong = "there is no job";
    try {
      if (job) ODM::FillJob(*job, file);
    } catch (const ODM::DbErrorC& error) {
      wrong = error.what();
    }
  });
  return wrong;
}

[[maybe_unused]] const bool s_words =
    (GUI::ScriptC::AddWord("file", AddToFile), GUI::ScriptC::AddWord("fill", FillJob), true);
}
}
