#include "model/KNM_Records.h"

namespace KNM::ACS {
namespace {
using VariantT = ODM::DbVariantC;

struct KeysS {
  const char *design, *staked, *delta;
};
constexpr KeysS KEYS[] = {{"_DesignChainage", "_StakedChainage", "_SAO_DeltaChain"},
                          {"_DesignOffset", "_StakedOffset", "_SAO_DeltaOffset"},
                          {"_SAO_DNorth", "_SAO_North", "_SAO_DeltaNorth"},
                          {"_SAO_DEast", "_SAO_East", "_SAO_DeltaEast"}};
}

const char* DbApplSettingsAccessorC::GetAccessorName() const { return "SwiftMarkApplSettings"; }
bool DbApplSettingsAccessorC::IsLineReference() const {
  const StringC type = GetText("_RefType");
  return type == L"Line" || type == L"Arc" || type == L"Stored line";
}

void DbPointResultAccessorC::UpdateDelta(PairT pair) {
  const double delta = GetNumber(KEYS[pair].design) - GetNumber(KEYS[pair].staked);
  if (!std::isnan(delta)) SetDelta(pair, delta);
}
void DbPointResultAccessorC::SetDelta(PairT pair, double value) {
  SetNumber(KEYS[pair].delta, value, VariantT::U_Length);
}
void DbPointResultAccessorC::SetDesign(PairT pair, double value) {
  SetNumber(KEYS[pair].design, value, VariantT::U_Length);
  UpdateDelta(pair);
}
void DbPointResultAccessorC::SetStaked(PairT pair, double value) {
  SetNumber(KEYS[pair].staked, value, VariantT::U_Length);
  UpdateDelta(pair);
}
ABL::DoubleValueC DbPointResultAccessorC::GetDesign(PairT pair) const { return GetNumber(KEYS[pair].design); }
ABL::DoubleValueC DbPointResultAccessorC::GetStaked(PairT pair) const { return GetNumber(KEYS[pair].staked); }
ABL::DoubleValueC DbPointResultAccessorC::GetDelta(PairT pair) const { return GetNumber(KEYS[pair].delta); }

void DbPointResultAccessorC::SetReferenceHeight(double height) {
  SetNumber("_SAO_RefOrthoHt", height, VariantT::U_Length);
  SetNumber("_SAO_VertOffCor", 0, VariantT::U_Length);
  SetNumber("_SAO_DOrthoHt", height, VariantT::U_Length);
}
void DbPointResultAccessorC::SetHeightDifference(const ABL::DoubleValueC& difference) {
  if (!difference.Valid) return;
  SetNumber("_SAO_DeltaHt", difference.Value, VariantT::U_Length);
  SetNumber("_StakedHtOffset", -difference.Value, VariantT::U_Length);
}
void DbPointResultAccessorC::SetDesignPointType(unsigned type, bool vertical) {
  StoreValue(vertical ? "_SAO_DPtVTypEnum" : "_SAO_DPtTypEnum", VariantT(VariantT::VT_Long, int32_t(type)));
}
void DbPointResultAccessorC::SetFlag(const char* key, bool value) { StoreValue(key, VariantT(value)); }
void DbPointResultAccessorC::SetUniqueId(const char* key, uint32_t id) {
  StoreValue(key, VariantT(VariantT::VT_ULong, id));
}
}
