#include <QApplication>
#include <clocale>
#include <cstdlib>
#include <iostream>
#include <optional>

#include "Above.h"
#include "SampleSite.h"
#include "Window.h"
#include "app/AppSystemInfo.h"
#include "app/Registry.h"
#include "app/Restart.h"
#include "base/Cpi.h"
#include "gui/Script.h"

namespace {
namespace fs = std::filesystem;

struct OptionsT {
  bool List = false;
  fs::path Script, Above, Data;
  std::vector<fs::path> Apps;
};

// Nothing after it has told in one line what is wrong.
std::optional<OptionsT> ReadOptions(int count, char** arguments) {
  OptionsT options;
  for (int i = 1; i < count; ++i) {
    const std::string option = arguments[i];
    const bool hasValue = option == "--script" || option == "--above" || option == "--data" || option == "--app";
    if (hasValue && (i + 1 == count || !*arguments[i + 1])) {
      std::cerr << "vireo-field: " << option << " needs a value\n";
      return {};
    }
    if (option == "--list") {
      options.List = true;
    } else if (option == "--script") {
      options.Script = arguments[++i];
    } else if (option == "--above") {
      options.Above = arguments[++i];
    } else if (option == "--data") {
      options.Data = fs::absolute(arguments[++i]);
    } else if (option == "--app") {
      options.Apps.emplace_back(arguments[++i]);
    } else {
      std::cerr << "vireo-field: unknown option " << option
                << "; there are --list, --script FILE, --above FILE, --data DIR and --app FILE\n";
      return {};
    }
  }
  return options;
}

// Around the folders of the devices.
fs::path GetDataFolder() {
  StringC device;
  if (!CPI::SensorC::GetInstance()->GetPath(ABL::AppSystemInfoC::eLocalMemory, CPI::ftRoot, device))
    throw std::runtime_error("there is no folder for the data");
  return device.ToPath().parent_path().parent_path();
}

// The apps beside the program, and those that the user named.
bool LoadApps(const OptionsT& options) {
  ABL::AppLibrariesC::LoadAll(fs::read_symlink("/proc/self/exe").parent_path().parent_path() / "apps");
  for (const fs::path& app : options.Apps) {
    if (ABL::AppLibrariesC::Load(app)) continue;
    std::cerr << "vireo-field: " << app.string() << " is no app library that can be loaded\n";
    return false;
  }
  return true;
}

int ListApps() {
  for (const auto& app : ABL::AppLibrariesC::GetApps()) {
    std::cout << app.Id << ' ' << app.Deliverable.ToUtf8() << ' ' << ABL::AppLibrariesC::GetName(app.Id).ToUtf8()
              << '\n';
  }
  return EXIT_SUCCESS;
}

// Qt takes the desktop's locale over. Numbers in files have a decimal point in every country.
std::unique_ptr<QApplication> MakeApplication(int& count, char** arguments) {
  auto application = std::make_unique<QApplication>(count, arguments);
  std::setlocale(LC_NUMERIC, "C");
  return application;
}

// picture FILE.png: what a person would see now. Qt is there from the first picture until the object goes.
class PictureWordC {
 public:
  PictureWordC(int& count, char** arguments) {
    GUI::ScriptC::AddWord("picture", [this, &count, arguments](GUI::ScriptC& script, std::string_view rest) {
      const auto parts = GUI::ScriptC::Split(rest);
      if (parts.size() != 1) return std::string("picture FILE.png");
      if (!m_application) {
        qputenv("QT_QPA_PLATFORM", "offscreen");
        m_application = MakeApplication(count, arguments);
        m_view = std::make_unique<WND::ScreenViewC>();
      }
      bool saved = false;
      script.Invoke([&] { saved = m_view->GetPicture().save(QString::fromStdString(parts[0])); });
      return std::string(saved ? "" : "cannot be written");
    });
  }

 private:
  std::unique_ptr<QApplication> m_application;
  std::unique_ptr<WND::ScreenViewC> m_view;
};

// A script has a folder of its own for the devices; here it is the one that the user named.
int RunScript(const fs::path& file, const fs::path& visits) {
  try {
    const fs::path data = GetDataFolder();
    GUI::ScriptC script;
    const fs::path root = script.Host().Root();
    fs::remove_all(root);
    fs::create_directory_symlink(data, root);
    const WND::AboveWordC above(visits);
    script.RunFile(file);
    return ABL::RestartC::IsRequested() ? ABL::RestartC::EXIT_CODE : EXIT_SUCCESS;
  } catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return EXIT_FAILURE;
  }
}

bool HasDisplay() {
  const auto isSet = [](const char* name) { return std::getenv(name) && *std::getenv(name); };
  return isSet("DISPLAY") || isSet("WAYLAND_DISPLAY") || isSet("QT_QPA_PLATFORM");
}

int RunWindow(int& count, char** arguments) {
  if (!HasDisplay()) {
    std::cerr << "vireo-field: no display here; a script runs without one: vireo-field --script FILE\n";
    return EXIT_FAILURE;
  }
  const auto application = MakeApplication(count, arguments);
  if (!WND::OpenSampleSite()) std::cerr << "vireo-field: the sample job could not be made\n";
  WND::WindowC().Run();
  return ABL::RestartC::IsRequested() ? ABL::RestartC::EXIT_CODE : EXIT_SUCCESS;
}
}

int main(int count, char** arguments) {
  const auto options = ReadOptions(count, arguments);
  if (!options) return EXIT_FAILURE;
  if (!options->Data.empty()) setenv("VIREO_ROOT", options->Data.c_str(), 1);
  if (!LoadApps(*options)) return EXIT_FAILURE;
  if (options->List) return ListApps();
  if (options->Script.empty()) return RunWindow(count, arguments);
  const PictureWordC picture(count, arguments);
  return RunScript(options->Script, options->Above);
}
