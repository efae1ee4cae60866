#include "model/KNM_TypedDefinition.h"

#include "gui/ComboLine.h"
#include "gui/ValueText.h"
#include "job/KeptPoint.h"
#include "model/KNM_Model.h"

namespace KNM {
namespace {
StringC GetUnits() {
  using LineT = GUI::ComboLineCtrlC;
  return GUI::Value2String(1, LineT::IC_Distance, true) + GUI::Value2String(1, LineT::IC_Azimuth, true);
}

bool ReadReference(CommandReaderC& reader, const SwiftMarkModelC& model, TypedDefinitionS& read) {
  const bool isLine = model.GetReferenceType() == RFT_Line;
  const ArgumentsT terms = SplitCommand(isLine ? model.GetLineCommand() : model.GetArcCommand());
  if (terms.size() > 1) read.units = GetUnits();
  return isLine ? reader.ReadLine(terms, read.line) : reader.ReadArc(terms, read.line);
}

bool ReadDirection(CommandReaderC& reader, CommandReaderC& distances, const SwiftMarkModelC& model,
                   TypedDefinitionS& read) {
  read.units = GetUnits();
  return reader.SumAzimuth(SplitCommand(model.GetPointByDirectionAzimuthCommand()), read.azimuth) &&
         distances.SumDistance(SplitCommand(model.GetPointByDirectionDistanceCommand()), read.distance);
}

std::vector<ODM::NamedPointS> GetNamesOfRange(ODM::DbDatabaseC* job, const StringC& command,
                                              const std::vector<ODM::NamedPointS>& before) {
  CommandReaderC reader(job);
  reader.SetKnownPoints(before);
  std::vector<uint32_t> ids;
  std::vector<StringC> missing;
  reader.ReadPoints(SplitCommand(command, false), ids, missing);
  return reader.GetNames();
}
}

std::optional<TypedDefinitionS> ReadTypedDefinition(SwiftMarkModelC& model,
                                                    const std::vector<ODM::NamedPointS>& before) {
  ODM::DbDatabaseC* job = model.GetStakeDataJobHelper().GetDatabase();
  const TYPE_ReferenceType type = model.GetReferenceType();
  if (!job) return {};
  TypedDefinitionS read;
  CommandReaderC reader(job), distances(job, model.GetConfigModel()->GetEnteredDistanceKind());
  for (CommandReaderC* one : {&reader, &distances}) one->SetKnownPoints(before);
  if ((type == RFT_Line || type == RFT_Arc) && !ReadReference(reader, model, read)) return {};
  if (!IsLineReference(type) && model.GetPointByDirection() && !ReadDirection(reader, distances, model, read))
    return {};
  double percent = 0;
  if (reader.SumSlope(SplitCommand(model.GetSlopeCommand()), percent)) read.slope -= std::atan(percent / 100);

  for (const CommandReaderC* one : {&reader, &distances})
    read.names.insert(read.names.end(), one->GetNames().begin(), one->GetNames().end());
  for (const ODM::NamedPointS& point : read.names)
    read.points.emplace_back(point.uniqueId, job->Get<ODM::DbTechnicalPointC>(point.uniqueId)->GetPosition());
  if (type == RFT_PointRange)  // where they lie is no part of the definition
    for (const ODM::NamedPointS& name : GetNamesOfRange(job, model.GetPointRangeCommand(), before))
      read.names.push_back(name);
  return read;
}

bool HasMoved(ODM::DbDatabaseC& job, const TypedDefinitionS& before, const TypedDefinitionS& now) {
  const auto isSame = [&](const auto& a, const auto& b) {
    const auto point = job.Get<ODM::DbTechnicalPointC>(a.first);
    // Typed anew, or measured again.
    return a.first == b.first || !point.IsValid() || ODM::KeptPointC(point).Get().GetUniqueId() == b.first;
  };
  return before.units == now.units && std::ranges::equal(before.points, now.points, isSame) &&
         before.points != now.points;
}
}
