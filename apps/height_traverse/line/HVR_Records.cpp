#include "line/HVR_Records.h"

namespace HVR::ACS {
namespace {
using VariantT = ODM::DbVariantC;
constexpr const wchar_t* STATUS_NAMES[] = {L"Open", L"Ended", L"Closed", L"Adjusted"};
}

// ---- a line

DbApplSettingsAccessorC::DbApplSettingsAccessorC(const ODM::DbApplicationRefC& line, bool create) {
  AttachSettings(line, create);
}
void DbApplSettingsAccessorC::InitDefaults() {
  SetHeader({}, {}, {});
  SetStatus(LS_Open);
  StoreValue("_MeasCompleted", VariantT(true));
}
void DbApplSettingsAccessorC::SetHeader(const StringC& id, const StringC& description, const StringC& operatorName) {
  SetText("#LineID", id);
  SetText("_Description", description);
  SetText("_Operator", operatorName);
}
DbApplSettingsAccessorC::StatusT DbApplSettingsAccessorC::GetStatus() const {
  const StringC name = GetText("_Status");
  for (int status = LS_Ended; status <= LS_Adjusted; ++status)
    if (name == STATUS_NAMES[status]) return StatusT(status);
  return LS_Open;
}
void DbApplSettingsAccessorC::SetStatus(StatusT status) { SetText("_Status", STATUS_NAMES[status]); }
ODM::DbTechnicalPointRefC DbApplSettingsAccessorC::GetFirstBacksight() const {
  VariantT value;
  ReadValue("_FirstBacksight", value);
  const ODM::DbTechnicalPointRefC point = value.GetTechPointRef();
  const bool isDiscarded = point.IsValid() && point->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted;
  return isDiscarded ? point->GetDatabase()->FindTechnicalPoint(point->GetPointId(), SDI::PositionC::CCF_All) : point;
}
void DbApplSettingsAccessorC::SetFirstBacksight(const ODM::DbTechnicalPointRefC& point) {
  StoreValue("_FirstBacksight", VariantT(point));
}
void DbApplSettingsAccessorC::AddToTotals(double distance, double balance, double height) {
  const auto add = [this](const char* key, double metres) {
    const double before = GetNumber(key);
    SetNumber(key, (std::isnan(before) ? 0 : before) + metres, VariantT::U_Length);
  };
  add("_TotalDistance", distance);
  add("_DistanceBalance", balance);
  add("_TotalHeight", height);
}

// ---- a sight

DbPointResultAccessorC::DbPointResultAccessorC(const ODM::DbPointResultRefC& sight, bool create) {
  Attach(sight, create);
}
ODM::DbTPSMeasurementRefC DbPointResultAccessorC::GetFace1Measurement() const {
  VariantT id;
  if (!ReadValue("_F1MeasId0", id) || id.GetULong() == 0) return {};
  return GetResult()->GetDatabase()->Get<ODM::DbTPSMeasurementC>(uint32_t(id.GetULong()));
}
void DbPointResultAccessorC::SetLength(const char* key, double metres) { SetNumber(key, metres, VariantT::U_Length); }

// ---- its measurement

DbMeasurementResultsAccessorC::DbMeasurementResultsAccessorC(const ODM::DbTPSMeasurementRefC& measurement, bool create)
    : m_job(measurement->GetDatabase()) {
  Attach(measurement, create);
}
void DbMeasurementResultsAccessorC::SetStatisticsUsed(bool used) { StoreValue("_StatisticsUsed", VariantT(used)); }
ODM::DbTPSMeasurementRefC DbMeasurementResultsAccessorC::GetFace2Measurement() const {
  VariantT id;
  if (!ReadValue("_F2MeasId", id) || id.GetULong() == 0) return {};
  return m_job->Get<ODM::DbTPSMeasurementC>(uint32_t(id.GetULong()));
}
}
