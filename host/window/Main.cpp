#include <cstdlib>
#include <iostream>
#include <optional>

#include "app/Registry.h"
#include "gui/Script.h"

namespace {
namespace fs = std::filesystem;

constexpr const char* c_Usage =
    "usage: vireo-field --list | --script FILE   [--data DIR]\n"
    "  --list         the apps: number, deliverable, name\n"
    "  --script FILE  runs a script without a window; status 0 when all of it held\n"
    "  --data DIR     the folder that holds the memory devices (default: ~/.vireo)\n";

struct OptionsT {
  bool List = false;
  fs::path Script, Data;
};

// Nothing after it has told in one line what is wrong.
std::optional<OptionsT> ReadOptions(int count, char** arguments) {
  OptionsT options;
  for (int i = 1; i < count; ++i) {
    const std::string option = arguments[i];
    const bool hasValue = option == "--script" || option == "--data";
    if (hasValue && i + 1 == count) {
      std::cerr << "vireo-field: " << option << " needs a value\n";
      return {};
    }
    if (option == "--list") {
      options.List = true;
    } else if (option == "--script") {
      options.Script = arguments[++i];
    } else if (option == "--data") {
      options.Data = fs::absolute(arguments[++i]);
    } else {
      std::cerr << "vireo-field: unknown option " << option << '\n';
      return {};
    }
  }
  return options;
}

fs::path GetDataFolder(const OptionsT& options) {
  if (!options.Data.empty()) return options.Data;
  const char *root = std::getenv("VIREO_ROOT"), *home = std::getenv("HOME");
  return root && *root ? fs::path(root) : fs::path(home && *home ? home : ".") / ".vireo";
}

int ListApps() {
  for (const auto& app : ABL::AppLibrariesC::GetApps()) {
    std::cout << app.Id << ' ' << app.Deliverable.ToUtf8() << ' ' << ABL::AppLibrariesC::GetName(app.Id).ToUtf8()
              << '\n';
  }
  return EXIT_SUCCESS;
}

// A script has a folder of its own for the devices; here it is the one that the user named.
int RunScript(const fs::path& file, const fs::path& data) {
  try {
    GUI::ScriptC script;
    const fs::path root = script.Host().Root();
    fs::create_directories(data);
    fs::remove_all(root);
    fs::create_directory_symlink(data, root);
    script.RunFile(file);
    return EXIT_SUCCESS;
  } catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return EXIT_FAILURE;
  }
}
}

int main(int count, char** arguments) {
  const auto options = ReadOptions(count, arguments);
  if (!options) return EXIT_FAILURE;
  if (!options->List && options->Script.empty()) {
    std::cerr << c_Usage;
    return EXIT_FAILURE;
  }
  const fs::path data = GetDataFolder(*options);
  setenv("VIREO_ROOT", data.c_str(), 1);
  ABL::AppLibrariesC::LoadAll(fs::read_symlink("/proc/self/exe").parent_path().parent_path() / "apps");
  return options->List ? ListApps() : RunScript(options->Script, data);
}
