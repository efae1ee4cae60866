// What this module puts at the disposal of the user interface while it is loaded, and its words for scripts.
#include <iostream>

#include "RemoteDevice.h"
#include "app/AblTest.h"
#include "app/Helpers.h"
#include "app/Jobs.h"
#include "app/Registry.h"
#include "base/Archive.h"
#include "base/Platform.h"
#include "gui/AppMgnt.h"
#include "gui/Script.h"
#include "job/CoordSystem.h"
#include "job/Transaction.h"
#include "jobs/JobRoles.h"
#include "registry/Commands.h"

namespace ABL {
namespace {
using InfoT = AppSystemInfoC;
using PartsT = std::vector<std::string>;

std::string Unquoted(const std::string& part) {
  return part.size() > 1 && part.front() == '"' ? part.substr(1, part.size() - 2) : part;
}
int Number(const PartsT& parts, size_t i) { return std::stoi(parts.at(i)); }

std::optional<ODM::DbDatabaseInfoC> FindJobByName(const std::string& name, InfoT::eDevicesT& device) {
  DatabaseListIteratorC jobs;
  if (jobs.IsEmpty() || !jobs.Search(StringC::FromUtf8(name), false)) return {};
  device = jobs.GetDevice();
  return *jobs.GetDbInfo();
}

InfoT::JobModeT ModeOf(const std::string& word) {
  constexpr std::array names{"meas", "data", "dtm", "road", "rail", "tunnel"};
  auto found = std::find(names.begin(), names.end(), word);
  if (found == names.end()) throw std::invalid_argument("no role " + word + ": meas, data, dtm, road, rail, tunnel");
  return InfoT::JobModeT(found - names.begin());
}

// NAME [KIND VALUE...]: a system of the store; with the kind and the values of a projection it is put there first.
std::string UseSystem(const PartsT& parts) {
  ODM::DbDatabaseC* store = InfoT::Instance()->GetCoordSystemStore();
  if (!store) return "there is no store of coordinate systems";
  const StringC name = StringC::FromUtf8(Unquoted(parts.at(1)));
  ODM::DbTransformationSetIteratorC systems;
  ODM::DbTransformationSetExtentC(*store).Select(systems);
  bool isFound = systems.First();
  while (isFound && systems.GetCurrent()->GetName() != name) isFound = systems.Next();
  ODM::DbTransformationSetRefC system = isFound ? systems.GetCurrent() : ODM::DbTransformationSetRefC();
  if (parts.size() > 2) {
    CVT::CoordSystemDefC definition;
    definition.name = name.str();
    definition.kind = CVT::CoordSystemDefC::CST_Classic;
    definition.ellipsoid = CVT::EllipsoidC{L"WGS 84", 6378137, 1 / 298.257223563};
    definition.projection = CVT::ProjectionC{name.str(), Number(parts, 2), {}};
    for (size_t i = 3; i < parts.size(); ++i) definition.projection->values.push_back(std::stod(parts[i]));
    ODM::DbTransactionC transaction(store);
    transaction.Begin();
    if (!isFound) system = store->Create<ODM::DbTransformationSetC>();
    system->SetDefinition(definition);
    transaction.Commit();
  }
  if (system.IsNull()) return "no coordinate system " + parts[1];
  return InfoT::Instance()->SetCoordSystem(system, true) ? "" : "the job cannot take the coordinate system now";
}

// job new NAME, job use MODE NAME, job control NAME..., job space on|off,
// job system NAME, job system "UTM 33" 2 0 33 (UTM, north, zone)
std::string Job(const PartsT& parts) {
  const std::string& what = parts.at(0);
  InfoT::eDevicesT device = InfoT::eNone;
  if (what == "new") return AblTestC::NewJob(Unquoted(parts.at(1)).c_str()) ? "" : "the job cannot be made";
  if (what == "space") {
    AblTestC::SetJobSpaceUsed(parts.at(1) == "on");
    return "";
  }
  if (what == "use") {
    const auto info = FindJobByName(Unquoted(parts.at(2)), device);
    if (!info) return "no job " + parts[2];
    return JobComboBoxC::ActivateJob(&*info, device, ModeOf(parts[1])) ? "" : "the role cannot change now";
  }
  if (what == "system") return UseSystem(parts);
  if (what != "control") return "unknown: job " + what;
  std::vector<ODM::DbDatabaseInfoC> jobs;
  for (size_t i = 1; i < parts.size(); ++i) {
    const auto info = FindJobByName(Unquoted(parts[i]), device);
    if (!info) return "no job " + parts[i];
    jobs.push_back(*info);
  }
  return ControlDataC::Instance()->SetJobs(jobs, device) ? "" : "an app is running";
}

std::string Command(const PartsT& parts) {
  return CommandFactoryContainerC::Instance()->ExecuteCommand(Number(parts, 0)) ? "" : CommandLogC::Instance().Refusal;
}

std::string ListApps(const PartsT&) {
  for (const int id : CommandFactoryContainerC::Instance()->GetIds()) {
    std::cout << id << ' ' << AppLibrariesC::GetName(id).ToUtf8() << '\n';
  }
  return "";
}

// Values of a configuration archive in their order, each with the first type that reads it.
std::string ShowConfig(const PartsT& parts) {
  CPI::ConfigSetArchiveC archive(unsigned(Number(parts, 1)), unsigned(Number(parts, 2)));
  if (!archive.Open()) return "nothing is stored";
  while (!archive.IsAtEnd()) {
    long long whole = 0;
    double real = 0;
    StringC text;
    std::string narrow;
    if (archive.Read(whole)) {
      std::cout << whole << '\n';
    } else if (archive.Read(real)) {
      std::cout << real << '\n';
    } else if (archive.Read(text)) {
      std::cout << '"' << text.ToUtf8() << "\"\n";
    } else if (archive.Read(narrow)) {
      std::cout << '"' << narrow << "\"\n";
    } else {
      return "a value cannot be read";
    }
  }
  return "";
}

std::string SetUserKey(const PartsT& parts) {
  UserKeysC::SetCommand(Number(parts, 1), Number(parts, 2));
  return "";
}

// remote RS232 send TEXT, remote RS232 read: the script is the device at the other end. The first use plugs it in,
// remote RS232 out pulls it out.
std::string Remote(GUI::ScriptC& script, std::string_view rest) {
  constexpr double reaction = 0.2;  // seconds of real time for the threads that read the port
  static auto& devices = *new std::map<std::string, RemoteDeviceC>;
  static const bool reset = (BSS::TestHostC::AtReset([] { devices.clear(); }), true);
  (void)reset;
  const PartsT parts = GUI::ScriptC::Split(rest);
  if (parts.empty()) return "a word is missing";
  auto& device = devices.try_emplace(parts[0], script.Host().Root() / "ports", parts[0]).first->second;
  const std::string what = parts.size() > 1 ? parts[1] : "";
  if (what == "send" && parts.size() > 2) {
    StringC text = StringC::FromUtf8(Unquoted(parts[2]));
    text.Replace(L"\\r", L"\r");
    text.Replace(L"\\n", L"\n");
    if (!device.Send(text.ToAscii())) return "nobody takes the text";
    script.WaitFor([] { return false; }, reaction);
  } else if (what == "read") {
    script.WaitFor([] { return false; }, reaction);
    std::cout << device.Read();
  } else if (what == "out") {
    devices.erase(parts[0]);
  } else if (!what.empty()) {
    return "unknown: remote " + what;
  }
  return "";
}

// Runs inside the program that the script drives, where message boxes and screens are possible.
void AddWord(const std::string& word, std::function<std::string(const PartsT&)> run) {
  GUI::ScriptC::AddWord(word, [run = std::move(run)](GUI::ScriptC& script, std::string_view rest) {
    auto wrong = std::make_shared<std::string>();
    const PartsT parts = GUI::ScriptC::Split(rest);
    script.Invoke([wrong, parts, &run] {
      try {
        *wrong = run(parts);
      } catch (const std::out_of_range&) {
        *wrong = "a word is missing";
      } catch (const std::invalid_argument& error) {
        *wrong = error.what();
      }
    });
    return *wrong;
  });
}

[[maybe_unused]] const bool s_loaded = [] {
  GUI::ScriptC::SetStarter(&AppLibrariesC::Start);
  GUI::AppMgntC::Instance()->SetUserKeyHandler(&UserKeysC::Press);
  AddWord("job", Job);
  AddWord("command", Command);
  AddWord("app", ListApps);
  AddWord("config", ShowConfig);
  AddWord("user", SetUserKey);
  GUI::ScriptC::AddWord("remote", Remote);
  return true;
}();
}
}
