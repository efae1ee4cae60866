#pragma once
#include "job/Codes.h"
#include "job/Points.h"
#include "measure/SurveyModel.h"

namespace PLS {
enum AnnotationT {
  AN_First = 0,
  AN_EventCount = 1,
  AN_EventTime = 2,
  AN_Last = 3,
  AN_Count
};  // by their numbers in the job

// UTC, as "year:month:day:hour:minute:second.nanoseconds"
StringC FormatEventTime(const GBL::SurveyModelC::EventC&, int leapSeconds);
StringC GetVariantString(const ODM::DbVariantC&);  // as choices of an attribute are shown; "-----" for none

// The point whose code and annotations are edited, and the code that is proposed for the next one.
class DaderModelC : public GBL::SurveyModelC {
 public:
  DaderModelC();
  ~DaderModelC() override;
  const ODM::DbTechnicalPointRefC& GetEventPoint() const { return m_eventPoint; }
  void SetEventPoint(const ODM::DbTechnicalPointRefC&);  // with its annotations
  const StringC& GetEventAnnotation(AnnotationT index) const { return m_annotations[index]; }
  void SetEventAnnotation(AnnotationT index, const StringC& text) { m_annotations[index] = text; }
  const ODM::DbCodeDescriptorRefC& GetLastUsedPointCode() const { return m_lastCode; }
  void SetLastUsedPointCode(const ODM::DbCodeDescriptorRefC& code) { m_lastCode = code; }

 private:
  ODM::DbTechnicalPointRefC m_eventPoint;
  std::array<StringC, AN_Count> m_annotations;
  ODM::DbCodeDescriptorRefC m_lastCode;
};
}
