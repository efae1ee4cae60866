#include "brannlib/jobs/ODMEx_HiddenPoint.h"

#include "app/SystemState.h"
#include "job/Application.h"

namespace ODMEx {
namespace {
using VariantT = ODM::DbVariantC;
constexpr uint32_t GNSS_TYPES[] = {10061, 10065, 10063}, TPS_TYPES[] = {10162, 10166, 10164};  // by MethodT
}

ODM::DbApplicationRefC HiddenPointResultAccessorC::CreateApplication(ODM::DbDatabaseC* job, MethodT method,
                                                                     const wchar_t* name) {
  if (!QTN_ASSERT(job)) return {};
  const bool gnss = ABL::QuerySystemState();
  const wchar_t* standard = gnss ? L"GPS HiddenPoint" : L"TPS HiddenPoint";
  return job->Add(ODM::DbApplicationC(name ? name : standard,
                                      gnss ? ODM::DbApplicationC::AK_GPS : ODM::DbApplicationC::AK_TPS,
                                      (gnss ? GNSS_TYPES : TPS_TYPES)[method]));
}

ODM::DbVariantC HiddenPointResultAccessorC::Read(const char* field) const {
  VariantT value;
  ReadValue(field, value);
  return value;
}
void HiddenPointResultAccessorC::StoreReal(const char* field, double value, int unit, const char* kind) {
  StoreValue(kind, VariantT(VariantT::VT_UChar, 0));
  StoreValue(field, VariantT(VariantT::VT_Real, value, unit));
}

void HiddenPointResultAccessorC::SetAuxPoint(const RefT& point) { StoreValue("_Aux_Point", VariantT(point)); }
void HiddenPointResultAccessorC::SetAuxPoint1(const RefT& point) { StoreValue("_Aux_Point1", VariantT(point)); }
void HiddenPointResultAccessorC::SetAuxPoint2(const RefT& point) { StoreValue("_Aux_Point2", VariantT(point)); }
void HiddenPointResultAccessorC::SetBearing(double rad) { StoreReal("_Bearing", rad, VariantT::U_Angle, "_BrngKind"); }
void HiddenPointResultAccessorC::SetHorizDist(double metres) {
  StoreReal("_HorizDist", metres, VariantT::U_Length, "_DistKind");
}
void HiddenPointResultAccessorC::SetHorizDist1(double metres) {
  StoreReal("_HorizDist1", metres, VariantT::U_Length, "_DistKind1");
}
void HiddenPointResultAccessorC::SetHorizDist2(double metres) {
  StoreReal("_HorizDist2", metres, VariantT::U_Length, "_DistKind2");
}
void HiddenPointResultAccessorC::SetLocation(int side) { StoreValue("_Location", VariantT(VariantT::VT_UChar, side)); }

HiddenPointResultAccessorC::RefT HiddenPointResultAccessorC::GetAuxPoint() const {
  return Read("_Aux_Point").GetTechPointRef();
}
HiddenPointResultAccessorC::RefT HiddenPointResultAccessorC::GetAuxPoint1() const {
  return Read("_Aux_Point1").GetTechPointRef();
}
HiddenPointResultAccessorC::RefT HiddenPointResultAccessorC::GetAuxPoint2() const {
  return Read("_Aux_Point2").GetTechPointRef();
}
double HiddenPointResultAccessorC::GetBearing() const { return Read("_Bearing").GetReal(); }
double HiddenPointResultAccessorC::GetHorizDist() const { return Read("_HorizDist").GetReal(); }
double HiddenPointResultAccessorC::GetHorizDist1() const { return Read("_HorizDist1").GetReal(); }
double HiddenPointResultAccessorC::GetHorizDist2() const { return Read("_HorizDist2").GetReal(); }
int HiddenPointResultAccessorC::GetLocation() const { return static_cast<int>(Read("_Location").GetLong()); }
}
