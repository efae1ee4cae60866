#include "result/OBT_PointResultsAccessor.h"

#include "app/Helpers.h"

namespace OBT {
namespace {
using ODM::DbVariantC;
constexpr int STANDS_ALONE = 2, AUXILIARY_ROD = 3;
}

void PointResultsAccessorC::InitDefaults() {
  SetReflectorNo(2);
  SetMeasTolerance(0);
}

void PointResultsAccessorC::SetReflectorNo(int count) {
  StoreValue("ReflectorNo", DbVariantC(DbVariantC::VT_UShort, count));
}
void PointResultsAccessorC::SetMeasTolerance(double tolerance) { Number("MeasTolerance", tolerance); }

void PointResultsAccessorC::SetMeasMethod(int method) {
  if (QTN_ASSERT(method == METHOD_Rod || method == METHOD_AuxiliaryRod))
    StoreValue("MeasMethod", DbVariantC(StringC(method == METHOD_Rod ? L"Hidden point" : L"Auxiliary rod")));
}

void PointResultsAccessorC::Distance(const std::string& key, double value) {
  StoreValue(key.c_str(), DbVariantC(DbVariantC::VT_Real, value, DbVariantC::U_Length));
}
void PointResultsAccessorC::Number(const std::string& key, double value) {
  StoreValue(key.c_str(), DbVariantC(DbVariantC::VT_Real, value, DbVariantC::U_None));
}
void PointResultsAccessorC::Place(const std::string& key, double north, double east, double height) {
  Distance(key + "X", north);
  Distance(key + "Y", east);
  Distance(key + "Z", height);
}

void PointResultsAccessorC::WriteRod(int number, const RodC& rod, MethodT method, bool withReferences) {
  const std::string prefix = "Rod" + std::to_string(number);
  const RodPointC& hidden = rod.GetHiddenPoint();
  const RodResultC& result = rod.result;
  const bool auxiliary = number == AUXILIARY_ROD;
  if (method == METHOD_Rod || auxiliary) StoreValue((prefix + "PtName").c_str(), DbVariantC(hidden.name));
  Distance(prefix + "Length", rod.nominal.length);
  Place(prefix + "Coord", hidden.place.north, hidden.place.east, hidden.place.height);
  Place(prefix + "CoordErr", result.qualityNorth, result.qualityEast, result.qualityHeight);
  Distance(prefix + "DistErr", result.distanceError);
  Distance(prefix + "DistErrR1R2", result.errorR1R2);
  Number(prefix + "Scale", result.scale);
  StoreValue((prefix + "AzimuthR1R2").c_str(), DbVariantC(DbVariantC::VT_Real, result.azimuth, DbVariantC::U_Angle));
  Distance(prefix + "DistR1R2", rod.nominal.r1r2);
  for (size_t i = 0; i < rod.GetPointCount(); ++i) {
    const Ptr<RodPointC> point = rod.GetPoint(i);
    const std::string reflector = prefix + "R" + std::to_string(i + 1);
    if (i == 2) {
      Distance(prefix + "DistR1R3", rod.nominal.r1r3);
      Distance(prefix + "DistErrR1R3", result.errorR1R3);
      Distance(prefix + "DistErrR2R3", result.errorR3R2);
    }
    if (!auxiliary && !point->name.IsEmpty()) StoreValue((reflector + "PtName").c_str(), DbVariantC(point->name));
    if (!auxiliary && withReferences && point->measurement.IsInDB())
      StoreValue((reflector + "PtRef").c_str(), DbVariantC(point->measurement->GetResultTechPoint()));
    Place(reflector + "Coord", point->place.north, point->place.east, point->place.height);
  }
}

void WriteResultRecord(const OBTModelC& model, const ODM::DbTechnicalPointRefC& point) {
  ODM::DbGenericResultC record("ObscuredTgt", STANDS_ALONE);
  record.SetApplication(model.application);
  record.SetTechnicalPoint(point);
  record.SetTime(point->GetTime());

  const ConfigModelC& config = model.GetConfigModel();
  PointResultsAccessorC accessor(&record);
  accessor.SetReflectorNo(config.reflectorCount);
  accessor.SetMeasTolerance(config.tolerance);
  accessor.SetMeasMethod(model.method);
  const RodContainerC& rods = model.GetRodContainer();
  for (size_t i = 0; i < rods.GetRodCount(); ++i)
    accessor.WriteRod(int(i + 1), *rods.GetRod(i), model.method, !config.deleteAuxiliaryPoints);
  if (model.method == METHOD_AuxiliaryRod)
    accessor.WriteRod(AUXILIARY_ROD, rods.GetAuxiliaryRod(), model.method, false);
  point->GetDatabase()->Add(record);
}
}
