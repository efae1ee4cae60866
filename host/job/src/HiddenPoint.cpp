#include "job/Points.h"

namespace ODM {
namespace {
struct MethodS {
  uint32_t gnss, tps;  // types of the application record
  HiddenPointS::MethodT method;
};
constexpr MethodS METHODS[] = {{10061, 10162, HiddenPointS::BearingAndDistance},
                               {10065, 10166, HiddenPointS::BackBearingAndDistance},
                               {10063, 10164, HiddenPointS::TwoDistances},
                               {10062, 0, HiddenPointS::TwoBearings},
                               {10064, 0, HiddenPointS::ChainageAndOffset}};
}

bool ReadHiddenPoint(const DbApplicationRefC& application, HiddenPointS& hidden) {
  if (!application.IsValid()) return false;
  const uint32_t type = application->GetApplType();
  const auto found = std::find_if(std::begin(METHODS), std::end(METHODS),
                                  [&](const MethodS& m) { return type && (type == m.gnss || type == m.tps); });
  const DbGenericResultC* fields = application->GetResults();
  if (found == std::end(METHODS) || !fields) return false;

  DbVariantC value;
  const auto number = [&](const char* name, double& to) {
    const bool has = fields->GetField(name, value);
    if (has) to = value.GetReal();
    return has;
  };
  const auto point = [&](const char* name, DbTechnicalPointRefC& to) {
    if (fields->GetField(name, value)) to = value.GetTechPointRef();
  };
  HiddenPointS h;
  h.method = found->method;
  h.isGnss = type == found->gnss;
  bool isWhole = true;
  if (h.method == HiddenPointS::BearingAndDistance || h.method == HiddenPointS::BackBearingAndDistance) {
    point("_Aux_Point", h.aux1);
    isWhole = number("_Bearing", h.bearing1) && number("_HorizDist", h.distance1);
  } else {
    point("_Aux_Point1", h.aux1);
    point("_Aux_Point2", h.aux2);
    if (h.method == HiddenPointS::TwoDistances)
      isWhole = number("_HorizDist1", h.distance1) && number("_HorizDist2", h.distance2);
    if (h.method == HiddenPointS::TwoBearings)
      isWhole = number("_Bearing1", h.bearing1) && number("_Bearing2", h.bearing2);
    if (h.method == HiddenPointS::ChainageAndOffset)
      isWhole = number("_Chainage", h.chainage) && number("_Offset", h.offset);
  }
  if (!isWhole) return false;
  if (fields->GetField("_Location", value)) h.location = int(value.GetLong());
  if (fields->GetField("_HtFrom", value)) h.heightFrom = unsigned(value.GetULong());
  number("_HtDiff1", h.heightDiff1);
  number("_HtDiff2", h.heightDiff2);

  for (const auto& result : application->GetPointResults().Select())
    if (result->GetRoleName() == "HiddenPoint") h.point = result->GetTechnicalPoint();
  hidden = h;
  return true;
}
}
