#pragma once
#include "commands/KNM_TypedCommand.h"

namespace KNM {
class SwiftMarkModelC;

// What the commands of the definition mean.
struct TypedDefinitionS {
  ReferenceLineS line;  // without geometry: it is no typed line or arc
  double azimuth = 0, distance = 0, slope = std::numbers::pi / 2;
  std::vector<std::pair<uint32_t, SDI::PositionC>> points;  // that they name, and where these lie
  StringC units;                                            // of the numbers in them
};

// By their kinds. None: one cannot be read.
std::optional<TypedDefinitionS> ReadTypedDefinition(SwiftMarkModelC&, std::span<const TypedCommandS>);
// The same points lie elsewhere. False as well when other points have the ids now, or numbers another meaning.
bool HasMoved(ODM::DbDatabaseC&, const TypedDefinitionS& before, const TypedDefinitionS& now);
}
