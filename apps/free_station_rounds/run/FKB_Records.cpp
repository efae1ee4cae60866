#include "run/FKB_Records.h"

#include "geometry/Mat.h"

namespace FKB {
namespace {
using VariantT = ODM::DbVariantC;

struct ApplSettingsC : ODM::DbGenericResultAccessorC {
  const char* GetAccessorName() const override { return "FreeStationRoundsApplSettings"; }
};
struct MeasResultsC : ODM::DbGenericResultAccessorC {
  const char* GetAccessorName() const override { return "FreeStationRoundsMeasResults"; }
};
struct PointResultsC : ODM::DbGenericResultAccessorC {
  const char* GetAccessorName() const override { return "FreeStationRoundsPointResults"; }
};

constexpr const char* VALUES[VALUE_COUNT] = {"Hz", "V", "Dist"};
std::string Key(int value, const char* what) { return std::string(VALUES[value]) + " " + what; }
double Turned(double number, int value, double turn) {
  if (value == V_Hz && !std::isnan(number)) QTN_ASSERT(MAT::AdjustAngle(number += turn));
  return number;
}
int UnitOf(int value) { return value == V_Dist ? VariantT::U_Length : VariantT::U_Angle; }
}

void WriteIsCompleted(const ODM::DbApplicationRefC& run, bool isCompleted) {
  ApplSettingsC record;
  if (QTN_ASSERT(record.AttachSettings(run))) record.StoreValue("Meas Completed", VariantT(isCompleted));
}

// The values stand with face I, which some orders measure second.
void WriteSet(const SetS& set, double turn) {
  MeasResultsC record, second;
  const VariantT number(VariantT::VT_Short, set.number);
  if (set.face2.IsValid() && QTN_ASSERT(second.Attach(set.face2))) second.StoreValue("Set Number", number);
  if (!set.face1.IsValid() || !QTN_ASSERT(record.Attach(set.face1))) return;
  for (int value = 0; value < VALUE_COUNT; ++value) {
    record.SetNumber(Key(value, "Average").c_str(), Turned(set.mean[value], value, turn), UnitOf(value));
    record.SetNumber(Key(value, "Spread").c_str(), set.spread[value], UnitOf(value));
    record.StoreValue(Key(value, "Outlier").c_str(), VariantT(bool(set.isOutlier[value])));
  }
  record.StoreValue("Statistics Used", VariantT(bool(set.isUsed)));
  record.StoreValue("Set Number", number);
  if (set.face2.IsValid()) record.StoreValue("F2 Meas Id", VariantT(VariantT::VT_ULong, set.face2.GetUniqueId()));
}

StringC GetUsageName(unsigned usage) {
  switch (usage) {
    case WZD::U_Both:
      return L"3D";
    case WZD::U_Position:
      return L"2D";
    case WZD::U_Height:
      return L"1D";
    case WZD::U_HzOnly:
      return L"Hz only";
    case WZD::U_DistOnly:
      return L"Dist only";
    default:
      return L"None";
  }
}

void WriteTarget(const TargetRowDataC& target, double turn, ODM::DbTechnicalPointRefC known) {
  PointResultsC record;
  if (!QTN_ASSERT(record.Attach(target.result))) return;
  static constexpr const wchar_t* tests[] = {L"None", L"Succeeded", L"Failed"};
  record.SetText("Used Component", GetUsageName(target.GetUsage()));
  record.StoreValue("Sets Number", VariantT(VariantT::VT_Short, int(target.sets.size())));
  for (int value = 0; value < VALUE_COUNT; ++value) {
    const StatisticsS& statistics = target.statistics[value];
    record.SetNumber(Key(value, "Average").c_str(), Turned(statistics.mean, value, turn), UnitOf(value));
    record.SetNumber(Key(value, "StdDev").c_str(), statistics.sigma, UnitOf(value));
    record.SetNumber(Key(value, "Spread").c_str(), statistics.spread, UnitOf(value));
    record.SetText(Key(value, "VarTest").c_str(), tests[statistics.test]);
  }
  if (known.IsNull()) known = target.GetTechPointSource();
  if (known.IsValid() && known->GetDatabase() == target.result->GetDatabase())
    record.StoreValue("Control Point", VariantT(known));
  for (const SetS& set : target.sets)
    if (set.IsMeasured())
      record.StoreValue(StrFormatA("F1 Meas Id %d", set.number - 1).c_str(),
                        VariantT(VariantT::VT_ULong, set.GetFirst().GetUniqueId()));
}
}
