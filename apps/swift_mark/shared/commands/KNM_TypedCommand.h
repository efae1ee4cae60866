#pragma once
#include "commands/KNM_CommandReader.h"

namespace KNM {
// What the user has typed, and the points that it means. They stay the same ones when they get other ids.
struct TypedCommandS {
  CommandKindT kind;
  StringC text;
  std::vector<ODM::NamedPointS> points;  // that it names, by the ids in the text
};

void BindPoints(TypedCommandS&, ODM::DbDatabaseC*);    // to those that have its ids now
void FollowPoints(TypedCommandS&, ODM::DbDatabaseC*);  // the text takes the ids that they have now
}
