#include "model/MIG_Records.h"

namespace MIG {
namespace {
using VariantC = ODM::DbVariantC;
constexpr const char *BACKSIGHT = "BacksightPt", *BACKSIGHT_NAME = "BacksightPtName", *GRADE_HEIGHT = "GradeHgt",
                     *FORESIGHT = "ResForePt";

std::string OfSet(const char* field, int set) { return StrFormatA("%s_%d", field, set); }
}

// ---- a point

StringC PointResultsAccessorC::GetBacksightPtName() const { return GetText(BACKSIGHT_NAME); }
ODM::DbTechnicalPointRefC PointResultsAccessorC::GetBacksightPt() const {
  VariantC value;
  ReadValue(BACKSIGHT, value);
  const auto point = value.GetTechPointRef();
  const bool isThere = point.IsInDB() && !(point->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted);
  return isThere ? point : ODM::DbTechnicalPointRefC();
}
double PointResultsAccessorC::GetGradeHgt() const { return GetNumber(GRADE_HEIGHT); }
bool PointResultsAccessorC::HasResForePt() const {
  VariantC value;
  return ReadValue(FORESIGHT, value);
}

void PointResultsAccessorC::SetBacksight(const StringC& id, const ODM::DbTechnicalPointRefC& point) {
  SetText(BACKSIGHT_NAME, id);
  if (point.IsInDB())
    StoreValue(BACKSIGHT, VariantC(point));
  else if (GetResult())
    GetResult()->RemoveField(BACKSIGHT);
}
void PointResultsAccessorC::SetGradeHgt(double height) { SetNumber(GRADE_HEIGHT, height, VariantC::U_Length); }

void PointResultsAccessorC::SetSingleMeas(int set, bool isBacksight) {
  SetText(OfSet("SingleMeas", set).c_str(), isBacksight ? L"Backsight" : L"Foresight");
}
void PointResultsAccessorC::SetResForePt(const StringC& id) { SetText(FORESIGHT, id); }
void PointResultsAccessorC::SetResBackPt(const StringC& id) { SetText("ResBackPt", id); }
void PointResultsAccessorC::SetResForePtDelHz(double angle) { SetNumber("ResForePtDelHz", angle, VariantC::U_Angle); }
void PointResultsAccessorC::SetErrors(int set, const TBLEx::FaceDifferencesT& errors) {
  SetNumber(OfSet("ErrHz", set).c_str(), errors.Hz, VariantC::U_Angle);
  SetNumber(OfSet("ErrVt", set).c_str(), errors.V, VariantC::U_Angle);
  SetNumber(OfSet("ErrHorDist", set).c_str(), errors.HorizontalDist, VariantC::U_Length);
  SetNumber(OfSet("ErrHgt", set).c_str(), errors.Height, VariantC::U_Length);
}

void PointResultsAccessorC::SetGrade(double heightDiff, double chainage, double toChosenChainage, double gradeHeight,
                                     double angle, double ratio) {
  SetNumber("GradeHgtDiff", heightDiff, VariantC::U_Length);
  SetNumber("GradeChainage", chainage, VariantC::U_Length);
  SetGradeHgt(gradeHeight);
  SetNumber("GradeAngle", angle, VariantC::U_Angle);
  SetNumber("GradeVH", ratio);
  SetNumber("GradeDelChain", toChosenChainage, VariantC::U_Length);
}
void PointResultsAccessorC::SetOffset(int direction, double offset) {
  constexpr const wchar_t* directions[] = {L"", L"Left", L"Right", L"Down", L"Up"};
  const bool isKnown = direction > 0 && direction < int(std::size(directions));
  SetNumber("Offset", offset, VariantC::U_Length);
  SetText("OffsetDir", directions[isKnown ? direction : 0]);
}

// ---- a run

void ApplicationResultsAccessorC::SetTolerances(const ConfigTolerancesC& tolerances, int profile, int sets) {
  StoreValue("SetsNumber", {VariantC::VT_ULong, sets});
  SetText("ToleranceType", GetProfileName(profile));
  SetText("Sequence", GetSequenceName(tolerances.Sequence));
  SetNumber("ToleranceHz", tolerances.Hz, VariantC::U_Angle);
  SetNumber("ToleranceVt", tolerances.V, VariantC::U_Angle);
  SetNumber("ToleranceHorDist", tolerances.HorDist, VariantC::U_Length);
  SetNumber("ToleranceHgt", tolerances.Height, VariantC::U_Length);
}
void ApplicationResultsAccessorC::SetSetup(uint32_t id, const ODM::DbTechnicalPointRefC& peg,
                                           const ODM::DbTechnicalPointRefC& backsight) {
  StoreValue("SetupUniqueID", {VariantC::VT_ULong, id});
  StoreValue("SetupPt", VariantC(peg));
  StoreValue("SetupBacksightPt", VariantC(backsight));
}
void ApplicationResultsAccessorC::SetSetupHeights(double gradeOfPeg, double gradeOfBacksight, double instrument) {
  SetNumber("SetupGradePt", gradeOfPeg, VariantC::U_Length);
  SetNumber("SetupGradeBackPt", gradeOfBacksight, VariantC::U_Length);
  SetNumber("SetupInstHeight", instrument, VariantC::U_Length);
}
void ApplicationResultsAccessorC::SetDefinedGrade(double shift, double angle, bool isUp, double chainage) {
  SetNumber("DefGradeVtShf", shift, VariantC::U_Length);
  SetNumber("DefGradeAngle", angle, VariantC::U_Angle);
  if (!std::isnan(angle)) SetText("DefGradeDir", isUp ? L"Positive" : L"Negative");
  SetNumber("DefGradeDefChain", chainage, VariantC::U_Length);
}
}
