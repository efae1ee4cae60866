#include <dlfcn.h>

#include <fstream>

#include "ABL_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "base/Log.h"
#include "gui/AppMgnt.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "jobs/JobRoles.h"
#include "registry/ExportedNames.h"

namespace ABL {
namespace {
using StartT = int (*)(int, int);
struct LibraryT {
  std::filesystem::path Path;
  std::map<int, StartT> Starts;
};
std::vector<LibraryT>& Libraries() {
  static auto& libraries = *new std::vector<LibraryT>;
  return libraries;
}
LOG::ChannelC& Log() { return LOG::ChannelC::Get("Registry"); }

std::map<int, StartT> FindStarts(void* handle) {
  constexpr std::string_view prefix = "Start";
  std::map<int, StartT> starts;
  for (const std::string& name : GetExportedNames(handle)) {
    const bool isStart = name.starts_with(prefix) && name.size() > prefix.size() && name.size() <= prefix.size() + 5 &&
                         name.find_first_not_of("0123456789", prefix.size()) == std::string::npos;
    if (isStart) starts[std::stoi(name.substr(prefix.size()))] = reinterpret_cast<StartT>(dlsym(handle, name.c_str()));
  }
  return starts;
}

// Apps have one, the host's commands do not.
bool LoadOwnName(int appId, StringC& name) {
  return name.LoadTxt(unsigned(appId), 1) || name.LoadTxt(unsigned(appId), 0);
}
}

bool AppLibrariesC::Load(const std::filesystem::path& library) {
  const auto path = std::filesystem::absolute(library).lexically_normal();
  auto isLoaded = [&](const LibraryT& l) { return l.Path == path; };
  if (std::any_of(Libraries().begin(), Libraries().end(), isLoaded)) return true;
  void* handle = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
  if (!handle) {
    Log().Write(LOG::Error, "%s cannot be loaded: %s", path.string(), std::string(dlerror()));
    return false;
  }
  Libraries().push_back({path, FindStarts(handle)});
  return true;
}

// A sensor module brings the app that it links to with it, so the order of the names does.
int AppLibrariesC::LoadAll(const std::filesystem::path& folder) {
  std::vector<std::filesystem::path> paths;
  std::error_code error;
  for (const auto& entry : std::filesystem::directory_iterator(folder, error)) {
    if (entry.path().extension() == ".so") paths.push_back(entry.path());
  }
  std::sort(paths.begin(), paths.end());
  return int(std::count_if(paths.begin(), paths.end(), &AppLibrariesC::Load));
}

bool AppLibrariesC::Start(int appId) {
  JobRolesC::Instance().FollowFiles();
  for (const LibraryT& library : Libraries()) {
    auto start = library.Starts.find(appId);
    if (start != library.Starts.end()) return start->second(0, 0) != 0;
  }
  return CommandFactoryContainerC::Instance()->ExecuteCommand(appId);  // the host's own, and apps linked into a program
}

std::vector<AppLibrariesC::AppT> AppLibrariesC::GetApps() {
  std::map<int, StringC> libraries;
  for (const LibraryT& library : Libraries()) {
    for (const auto& start : library.Starts) libraries.emplace(start.first, StringC::FromPath(library.Path.stem()));
  }
  for (const int id : CommandFactoryContainerC::Instance()->GetIds()) {
    StringC name;
    if (LoadOwnName(id, name)) libraries.emplace(id, StringC());
  }
  std::vector<AppT> apps;
  for (const auto& [id, library] : libraries) apps.push_back({id, library});
  return apps;
}

StringC AppLibrariesC::GetName(int appId) {
  constexpr unsigned FIRST_COMMAND = 20000;  // names of the host's commands, by number
  StringC name;
  if (LoadOwnName(appId, name) || name.LoadTxt(ABL_APP_ID, FIRST_COMMAND + unsigned(appId))) return name;
  return StringC(std::to_wstring(appId));
}

const std::string& AppLibrariesC::GetGroup(int appId) {
  static std::map<int, std::string> groups;
  const auto [group, isNew] = groups.try_emplace(appId);
  if (isNew) std::ifstream(GUI::GetAppResourceUrl(appId, L"group.txt").ToPath()) >> group->second;
  return group->second;
}

StringC AppLibrariesC::GetRunning(int firstId, int lastId, int but) {
  StringC names;
  for (int id = firstId; id <= lastId; ++id) {
    if (id == but || !GUI::AppMgntC::Instance()->IsRunning(id)) continue;
    if (!names.IsEmpty()) names += L", ";
    names += GetName(id);
  }
  return names;
}

void TellToCloseApps(int but) {
  StringC text = GUI::GetHostMessage(MESSAGE_CloseOtherApps, 0);
  const StringC names = AppLibrariesC::GetRunning(1, APP_LAST, but);
  if (!names.IsEmpty()) text += L"\n" + names;
  GUI::ShowHostText(MESSAGE_CloseOtherApps, text);
}

bool AppLibrariesC::NeedsJob(int appId) {
  constexpr std::array smallNumbers{int(CMD_DATA_MANAGEMENT), int(CMD_FUNC_START_NEW_SETUP), int(CMD_SETUP_KNOWN_POINT),
                                    int(CMD_RESECTION), int(CMD_EXPORTS)};
  if (appId == CMD_IMPORT_XML || GetGroup(appId) == "Imports") return false;  // they bring a job along
  return appId >= APP_FIRST || std::find(smallNumbers.begin(), smallNumbers.end(), appId) != smallNumbers.end();
}

bool HasJobInUse() {
  if (AppSystemInfoC::Instance()->IsJobUsed(AppSystemInfoC::JM_MeasJob)) return true;
  GUI::ShowMessage(GUI::MessageDialogC::MT_Info, HOST_ChooseJobFirst, HostText(HOST_ChooseJobFirst));
  return false;
}
}
