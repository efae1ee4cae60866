#include "inverse/MMR_InverseRecords.h"

#include "MMR_Texts.h"
#include "app/Helpers.h"
#include "base/Clock.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "measure/Setup.h"

namespace MMR {
namespace {
using ODM::DbVariantC;

class DbCogoInverseApplSettingsAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  const char* GetAccessorName() const override { return "CogoInverseApplSettings"; }
  void InitDefaults() override {
    StoreValue("_PlanificatMode", DbVariantC(DbVariantC::VT_Long, 0));
    StoreValue("_HeightRed", DbVariantC(DbVariantC::VT_Real, 0.0, DbVariantC::U_Length));
  }
  void SetTask(const StringC& task) { StoreValue("_Task", DbVariantC(task)); }
};

class DbCogoInversePointResultAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  using DbGenericResultAccessorC::DbGenericResultAccessorC;
  void Real(const char* key, std::optional<double> value, int unit) {
    if (value) StoreValue(key, DbVariantC(DbVariantC::VT_Real, *value, unit));
  }
  struct KeysT {
    const char *id, *northing, *easting, *orthometric, *ellipsoidal;
  };
  void SetEnd(const KeysT& keys, const InverseModelC::EndC& end) {
    if (!end.name.IsEmpty()) StoreValue(keys.id, DbVariantC(end.name));
    SDI::PositionC height, grid;
    if (!ABL::DBCommonFunctionsC::GetPosition(end.point, height)) return;
    if (CVT::TryToLocalGrid(height, grid) && grid.GetNumOfDimensions() >= 2) {
      Real(keys.northing, grid.GetOrd1(), DbVariantC::U_Length);
      Real(keys.easting, grid.GetOrd2(), DbVariantC::U_Length);
    }
    try {
      const CVT::ConverterC converter;
      if (height.GetNumOfDimensions() == 2) return;
      if (height.GetNumOfDimensions() == 1) {  // there is no place to convert it at
        const bool ellipsoidal = height.GetCRS().GetHeightKind() == SDI::CrsC::HK_Ellipsoidal;
        return Real(ellipsoidal ? keys.ellipsoidal : keys.orthometric, height.GetOrd3(), DbVariantC::U_Length);
      }
      if (converter.ToOrthometric(height)) Real(keys.orthometric, height.GetOrd3(), DbVariantC::U_Length);
      if (converter.ToEllipsoidal(height)) Real(keys.ellipsoidal, height.GetOrd3(), DbVariantC::U_Length);
    } catch (const CVT::ErrorC& error) {
      error.Report();
    }
  }
};
}

StringC QuadrantOf(double azimuth) {
  if (!std::isfinite(azimuth)) return {};
  MAT::AdjustAngle(azimuth);
  constexpr std::array names{L"NE", L"SE", L"SW", L"NW"};
  return names[std::min(size_t(azimuth / (ZETA::PI / 2)), names.size() - 1)];
}

ODM::DbApplicationRefC WriteApplicationRecord(ODM::DbDatabaseC& job, int setupType) {
  constexpr std::array tasks{L"SetupKnownPt", L"SetupTrueNorth", L"SetupCompass", L"SetupResection"};
  ODM::DbApplicationRefC record = job.FindApplication(L"MapMeridian", MMR_APP_ID);
  const double now = BSS::ClockC::Instance().Now();
  if (record.IsNull()) {
    SDI::VersionC version;
    ABL::AppConfigModelC::ReadAppVersion(MMR_APP_ID, version);
    ODM::DbApplicationC application(L"MapMeridian", ODM::DbApplicationC::AK_TPS, MMR_APP_ID, version.GetNumber());
    application.SetTime(now);
    record = job.Add(application);
  }
  record->SetModificationTime(now);
  record->SetInstrument(TBL::STP::CurrentRecordsC::GetInstrument());
  DbCogoInverseApplSettingsAccessorC settings;
  QTN_ASSERT(settings.AttachSettings(record));
  settings.SetTask(setupType >= 0 && size_t(setupType) < tasks.size() ? StringC(tasks[setupType]) : StringC());
  return record;
}

void WriteInverseRecord(ODM::DbDatabaseC& job, const MmrModelC& model, const InverseModelC& inverse) {
  const double now = BSS::ClockC::Instance().Now();
  const InverseC& result = inverse.result;
  ODM::DbGenericResultC record("PointTo", 2);
  record.SetApplication(inverse.application);
  if (inverse.to.point->GetDatabase() == &job) record.SetTechnicalPoint(inverse.to.point);  // else of a control job
  record.SetTime(now);
  DbCogoInversePointResultAccessorC accessor(&record);
  accessor.SetEnd({"_ToPointId", "_ToNorthing", "_ToEasting", "_ToOthoHt", "_ToLocalEllHt"}, inverse.to);
  accessor.SetEnd({"_FromPointId", "_FromNorthing", "_FromEasting", "_FromOrthHt", "_FromLocalEllHt"}, inverse.from);
  accessor.Real("_Azimuth", result.azimuth, DbVariantC::U_Angle);
  accessor.Real("_Bearing", result.trueAzimuth, DbVariantC::U_Angle);
  accessor.Real("_Declination", 0, DbVariantC::U_Angle);  // readers expect the field; the angle itself is _MagIncl
  if (result.azimuth) {
    const auto orZero = [](double direction) { return std::isnan(direction) ? 0 : direction; };  // readers expect both
    accessor.Real("_MagNorth", orZero(model.magneticDirection), DbVariantC::U_Angle);
    accessor.Real("_MagIncl", model.declination, DbVariantC::U_Angle);
    accessor.Real("_TrueNorth", orZero(model.trueDirection), DbVariantC::U_Angle);
    accessor.StoreValue("_Quadrant", DbVariantC(QuadrantOf(*result.azimuth)));
  }
  accessor.Real("_HorizDist", result.horizontalDist, DbVariantC::U_Length);
  accessor.Real("_DiffEasting", result.deltaEast, DbVariantC::U_Length);
  accessor.Real("_DiffNorthing", result.deltaNorth, DbVariantC::U_Length);
  accessor.Real("_DiffHeight", result.heightDiff, DbVariantC::U_Length);
  accessor.Real("_SlopeDist", result.slopeDist, DbVariantC::U_Length);
  accessor.Real("_Grade", result.vertical && result.zenith ? 0.0 : result.zenith, DbVariantC::U_Angle);
  accessor.Real("_CreationTime", now, DbVariantC::U_Time);
  job.Add(record);
  inverse.application->SetModificationTime(now);
}
}
