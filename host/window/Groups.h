#pragma once
#include "Text.h"

namespace WND {
// Where an entry of the main menu belongs, in the order of the groups there.
enum class GroupT { System, Surveying, StakeOut, Inspection, Stations, Collection, Exchange, Others };
GroupT GetGroup(int entry);
QString GetGroupName(GroupT);
}
