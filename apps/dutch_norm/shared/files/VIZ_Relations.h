#pragma once
#include "job/Application.h"

namespace VIZ {
// A relation between three measured points: its kind is the name of its application.
class GeometricalRelationsAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  static constexpr const char* RECORD_NAME = "GMR";
  const char* GetAccessorName() const override { return RECORD_NAME; }
  ODM::DbTechnicalPointRefC GetPoint(int number) const;           // 1 to 3; null: missing
  double GetDefOffset() const { return GetNumber("DefOffset"); }  // metres; NaN: missing, here and below
  double GetDistErr() const { return GetNumber("DistErr"); }
};
}
