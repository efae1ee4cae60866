#pragma once
#include "commands/KNM_CommandReader.h"

namespace KNM {
class SwiftMarkModelC;

// What the commands of the definition mean.
struct TypedDefinitionS {
  ReferenceLineS line;  // without geometry: it is no typed line or arc
  double azimuth = 0, distance = 0, slope = std::numbers::pi / 2;
  std::vector<std::pair<uint32_t, SDI::PositionC>> points;  // that they name, and where these lie
  std::vector<ODM::NamedPointS> names;                      // that the commands have for them
  StringC units;                                            // of the numbers in them
};

// None: a command cannot be read. Points that it named before are the same ones, also when they have other ids now.
std::optional<TypedDefinitionS> ReadTypedDefinition(SwiftMarkModelC&, const std::vector<ODM::NamedPointS>& before = {});
// The same points lie elsewhere. False as well when other points have the ids now, or numbers another meaning.
bool HasMoved(ODM::DbDatabaseC&, const TypedDefinitionS& before, const TypedDefinitionS& now);
}
