#include "schedule/WPX_TransferTimes.h"

#include "WPX_Texts.h"
#include "app/AppConfig.h"
#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "job/Application.h"

namespace WPX {
namespace {
constexpr const wchar_t* APPLICATION_Settings = L"WP_AppSettings";
constexpr size_t LONGEST_KEY = ODM::DbGenericResultAccessorC::MAX_KEY_NAME_SIZE;

class DbAppSettingsAccessor : public ODM::DbGenericResultAccessorC {
 public:
  const char* GetAccessorName() const override { return "ApplSettings"; }
  void InitDefaults() override {
    SetText("StationName", {});
    StoreValue("StationNum", {ODM::DbVariantC::VT_UShort, 0});
  }
};

std::string MakeKey(const char* prefix, const std::string& service) {
  const std::string key = prefix + service;
  QTN_ASSERT(key.size() < LONGEST_KEY);
  return key;
}

ODM::DbApplicationRefC CreateApplication(ODM::DbDatabaseC& job) {
  SDI::VersionC version;
  QTN_ASSERT(ABL::AppConfigModelC::ReadAppVersion(WPX_APP_ID, version));
  const auto settings = job.Add(
      ODM::DbApplicationC(APPLICATION_Settings, ODM::DbApplicationC::AK_Common, WPX_APP_ID, version.GetNumber()));
  settings->SetTime(BSS::ClockC::Instance().Now());
  return settings;
}
}

TransferS GetLastTransfer(const std::string& service) {
  TransferS last;
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  const auto settings = job ? job->FindApplication(APPLICATION_Settings, WPX_APP_ID) : ODM::DbApplicationRefC();
  DbAppSettingsAccessor record;
  if (settings.IsNull() || !record.AttachResults(settings, false)) return last;
  ODM::DbVariantC value;
  if (record.ReadValue(MakeKey("LT_", service).c_str(), value)) last.Time = value.GetReal();
  if (record.ReadValue(MakeKey("LC_", service).c_str(), value)) last.LastCycle = uint32_t(value.GetULong());
  return last;
}

bool SetLastTransfer(const std::string& service, const TransferS& until) {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  return job && ABL::WriteToJob(job, [&] {
           auto settings = job->FindApplication(APPLICATION_Settings, WPX_APP_ID);
           if (settings.IsNull()) settings = CreateApplication(*job);
           DbAppSettingsAccessor record;
           if (!record.AttachResults(settings)) return false;
           record.SetNumber(MakeKey("LT_", service).c_str(), until.Time, ODM::DbVariantC::U_Time);
           record.StoreValue(MakeKey("LC_", service).c_str(), {ODM::DbVariantC::VT_ULong, until.LastCycle});
           settings->SetModificationTime(BSS::ClockC::Instance().Now());
           return true;
         });
}
}
