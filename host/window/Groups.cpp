#include "Groups.h"

#include "app/HostNumbers.h"

namespace WND {
GroupT GetGroup(int entry) {
  using enum GroupT;
  static const std::map<GroupT, std::set<int>> groups = {
      {System, {1, 2}},
      {Surveying, {ABL::CMD_DATA_MANAGEMENT, ABL::CMD_SURVEY, ABL::CMD_INVERSE}},
      {StakeOut, {ABL::CMD_STAKEOUT, 15015, 15016, 15021, 15038, 15049, 15054, 16000, 16026}},
      {Inspection, {15018, 15030, 15035, 15039, 15041}},
      {Stations, {ABL::CMD_FUNC_START_NEW_SETUP, 15025, 15027, 15029, 15031, 15043, 15046, 15061, 16007, 16022, 16025}},
      {Collection, {15003, 15004, 15008, 15014, 15028, 15033, 15042, 15045, 15053, 16020, 16021, 16023}},
      {Exchange,
       {ABL::CMD_EXPORTS, ABL::CMD_IMPORT_XML, 14053, 14054, 14060, 14063, 15007, 15022, 15036, 15040, 15047, 15051}}};
  const auto group =
      std::find_if(groups.begin(), groups.end(), [&](const auto& g) { return g.second.contains(entry); });
  return group == groups.end() ? Others : group->first;
}

QString GetGroupName(GroupT group) {
  constexpr std::array names{TXT_JobsAndSettings, TXT_Surveying,  TXT_StakeOut, TXT_Inspection,
                             TXT_Stations,        TXT_Collection, TXT_Exchange, TXT_Apps};
  return Words(names[size_t(group)]);
}
}
