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
}

std::optional<TypedDefinitionS> ReadTypedDefinition(SwiftMarkModelC& model, std::span<const TypedCommandS> commands) {
  ODM::DbDatabaseC* job = model.GetStakeDataJobHelper().GetDatabase();
  const TYPE_ReferenceType type = model.GetReferenceType();
  if (!job) return {};
  TypedDefinitionS read;
  CommandReaderC reader(job), distances(job, model.GetConfigModel()->GetEnteredDistanceKind());
  const auto getTerms = [&](CommandKindT kind) {
    for (CommandReaderC* one : {&reader, &distances}) one->SetKnownPoints(commands[kind].points);
    return reader.Split(commands[kind].text, kind);
  };
  if (type == RFT_Line || type == RFT_Arc) {
    const ArgumentsT terms = getTerms(type == RFT_Line ? CK_Line : CK_Arc);
    if (terms.size() > 1) read.units = GetUnits();
    if (!(type == RFT_Line ? reader.ReadLine(terms, read.line) : reader.ReadArc(terms, read.line))) return {};
  } else if (type != RFT_StoredLine && model.GetPointByDirection()) {
    read.units = GetUnits();
    if (!reader.SumAzimuth(getTerms(CK_Azimuth), read.azimuth) ||
        !distances.SumDistance(getTerms(CK_Distance), read.distance))
      return {};
  }
  double percent = 0;
  if (reader.SumSlope(getTerms(CK_Slope), percent)) read.slope -= std::atan(percent / 100);
  for (const CommandReaderC* one : {&reader, &distances})
    for (const ODM::NamedPointS& point : one->GetNames())
      read.points.emplace_back(point.uniqueId, job->Get<ODM::DbTechnicalPointC>(point.uniqueId)->GetPosition());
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
