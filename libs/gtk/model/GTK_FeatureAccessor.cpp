#include "gtk/model/GTK_FeatureAccessor.h"

#include "gtk/reference/GTK_Corner.h"

namespace GTK {
using ODM::DbVariantC;
namespace {
constexpr char START[] = "_GTK_StartChain", END[] = "_GTK_EndChain", LENGTH[] = "_GTK_Length", AREA[] = "_GTK_Area3D";
}

const char* GtkFeatureAccessorC::GetAccessorName() const { return "GtkAccessor"; }
double GtkFeatureAccessorC::Read(const char* field) const {
  DbVariantC value;
  return ReadValue(field, value) ? value.GetReal() : 0;
}
bool GtkFeatureAccessorC::HasStartChainage() const {
  DbVariantC value;
  return ReadValue(START, value);
}
double GtkFeatureAccessorC::GetStartChainage() const { return Read(START); }
double GtkFeatureAccessorC::GetEndChainage() const { return Read(END); }
double GtkFeatureAccessorC::GetLength() const { return Read(LENGTH); }
bool GtkFeatureAccessorC::IsArea3D() const {
  DbVariantC value;
  return ReadValue(AREA, value) && value.GetBoolean();
}

bool GtkFeatureAccessorC::Describes(const GtkReferenceGeometryC& line, bool isArea3D) const {
  const double start = line.GetStartChainage(), length = line.GetLength();
  return HasStartChainage() && std::abs(GetStartChainage() - start) < TOLERANCE &&
         std::abs(GetLength() - length) < TOLERANCE && std::abs(GetEndChainage() - start - length) < TOLERANCE &&
         IsArea3D() == isArea3D;
}
void GtkFeatureAccessorC::Store(const GtkReferenceGeometryC& line, bool isArea3D) {
  const auto store = [this](const char* field, double value) {
    StoreValue(field, DbVariantC(DbVariantC::VT_Real, value, DbVariantC::U_Length));
  };
  store(START, line.GetStartChainage());
  store(END, line.GetStartChainage() + line.GetLength());
  store(LENGTH, line.GetLength());
  StoreValue(AREA, DbVariantC(isArea3D));
}
}
