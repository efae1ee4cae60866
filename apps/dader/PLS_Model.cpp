#include "PLS_Model.h"

#include "app/Helpers.h"

namespace PLS {
StringC FormatEventTime(const GBL::SurveyModelC::EventC& event, int leapSeconds) {
  using namespace std::chrono;
  constexpr sys_days BEGIN_OF_GPS_TIME = 1980y / January / 6;
  const sys_time<milliseconds> time =
      BEGIN_OF_GPS_TIME + days(7 * event.week) + milliseconds(event.towMs) - seconds(leapSeconds);
  const auto day = floor<days>(time);
  const year_month_day date(day);
  const hh_mm_ss clock(time - day);
  return StringC::Formatted(L"%d:%02u:%02u:%02d:%02d:%02d.%03d%06u", int(date.year()), unsigned(date.month()),
                            unsigned(date.day()), int(clock.hours().count()), int(clock.minutes().count()),
                            int(clock.seconds().count()), int(clock.subseconds().count()), unsigned(event.subMs));
}

StringC GetVariantString(const ODM::DbVariantC& value) {
  switch (value.GetValueType()) {
    case ODM::DbVariantC::VT_Long:
      return StringC::Formatted(L"%ld", value.GetLong());
    case ODM::DbVariantC::VT_Real: {
      std::wstring text = StringC::Formatted(L"%f", value.GetReal()).str();
      while (text.ends_with(L"0") && !text.ends_with(L".0")) text.pop_back();
      return StringC(text);
    }
    case ODM::DbVariantC::VT_WString:
      return value.GetString();
    default:
      return L"-----";
  }
}

DaderModelC::DaderModelC() = default;
DaderModelC::~DaderModelC() = default;

void DaderModelC::SetEventPoint(const ODM::DbTechnicalPointRefC& point) {
  m_eventPoint = point;
  m_annotations = {};
  if (!point.IsValid()) return;
  try {
    const ODM::DbTechnicalPointGenResultAccessorC stored(point);
    for (int i = 0; i < AN_Count; ++i) stored.GetPointAnnotation(i, m_annotations[i]);
  } catch (const ODM::DbErrorC& error) {
    ABL::TransactionManagerC().HandleError(error);
  }
}
}
