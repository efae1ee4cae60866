#pragma once
#include "job/Points.h"
#include "model/VIZ_BaseSurveyModel.h"

namespace VIZ {
inline constexpr const wchar_t *VIZ_CODEGROUP_NAME = L"VIZ_LUMEN", *VIZ_LINECODE_ATTRIBUTE = L"LijnCode",
                               *VIZ_DEFAULT_CODE = L"M09";
inline constexpr const char* VIZ_SIGHT_LINECODE = "LijnCode";  // record and field of a sight with its own line code

ODM::DbVariantC GetValue(LineCodeT);  // "1 Begin line     ": exchange files read the number at its beginning

// Class code, line code and lines of surveyed points in their job. Each call works in the caller's transaction or in
// one of its own. False: nothing was written; the caller says so.
class VIZ_API QvbCodesHelperC {
 public:
  explicit QvbCodesHelperC(BaseSurveyModelC*);

  // Every class code of the table into the measuring job, each with its line codes.
  bool CreateLocalCodeList();
  // When the app begins anew while a line is being measured, the next point has the line code that it would have had.
  void GoOnWithLine();
  void KeepChoice();  // for that: the codes of the newest point
  // Refuses a point that has a code.
  bool StorePointCode(const StringC& group, const StringC& classCode, LineCodeT, const ODM::DbTechnicalPointRefC&);
  static StringC GetPointCode(const ODM::DbTechnicalPointRefC&);  // empty: none

  // Lets the line code act on the open line or area of the job. It gets its feature with the second point.
  // For the exchange files a point has the line code of its only sight; further sights keep theirs for themselves.
  bool StoreLine(LineCodeT, const ODM::DbTechnicalPointRefC&);
  // Those that a quick code or a key of the user has begun get no more points. The first point of a line ends them.
  static void EndQuickLines();

 private:
  ODM::DbCodeDescriptorRefC FindCode(ODM::DbDatabaseC&, const StringC& name);
  ODM::DbCodeDescriptorRefC GetCode(ODM::DbDatabaseC&, const ODM::DbCodeGroupRefC&, const StringC& name);
  BaseSurveyModelC* m_model;
};
}
