#pragma once
#include "job/Application.h"
#include "model/OBT_Model.h"

namespace OBT {
// How a hidden point was measured, kept with the point: method, tolerance and each rod with its reflectors. X is the
// northing, Y the easting. Rods are numbered 1 and 2; the auxiliary rod is always 3.
class PointResultsAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  using DbGenericResultAccessorC::DbGenericResultAccessorC;
  const char* GetAccessorName() const override { return "ObscuredTgt"; }
  void InitDefaults() override;

  void SetReflectorNo(int);
  void SetMeasTolerance(double);
  void SetMeasMethod(int method);  // 1 and 2; any other is asserted and not written
  void WriteRod(int number, const RodC&, MethodT, bool withReferences);

 private:
  void Distance(const std::string& key, double);
  void Number(const std::string& key, double);
  void Place(const std::string& key, double north, double east, double height);
};

// Writes the record of a stored point, inside the caller's transaction. Throws ODM::DbErrorC.
void WriteResultRecord(const OBTModelC&, const ODM::DbTechnicalPointRefC& point);
}
