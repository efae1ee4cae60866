#include "Groups.h"

#include "app/HostNumbers.h"
#include "app/Registry.h"

namespace WND {
GroupT GetGroup(int entry) {
  using enum GroupT;
  static const std::map<int, GroupT> ofHost = {{1, System},
                                               {2, System},
                                               {ABL::CMD_DATA_MANAGEMENT, Surveying},
                                               {ABL::CMD_SURVEY, Surveying},
                                               {ABL::CMD_INVERSE, Surveying},
                                               {ABL::CMD_STAKEOUT, StakeOut},
                                               {ABL::CMD_FUNC_START_NEW_SETUP, Stations},
                                               {ABL::CMD_EXPORTS, Exchange},
                                               {ABL::CMD_IMPORT_XML, Exchange}};
  static const std::map<std::string, GroupT> ofApps = {
      {"StakeOut", StakeOut}, {"Inspection", Inspection}, {"Stations", Stations}, {"Collection", Collection},
      {"Codes", Collection},  {"Exchange", Exchange},     {"Exports", Exchange},  {"Imports", Exchange}};
  if (const auto own = ofHost.find(entry); own != ofHost.end()) return own->second;
  const auto group = ofApps.find(ABL::AppLibrariesC::GetGroup(entry));
  return group == ofApps.end() ? Others : group->second;
}

QString GetGroupName(GroupT group) {
  constexpr std::array names{TXT_JobsAndSettings, TXT_Surveying,  TXT_StakeOut, TXT_Inspection,
                             TXT_Stations,        TXT_Collection, TXT_Exchange, TXT_Apps};
  return Words(names[size_t(group)]);
}
}
