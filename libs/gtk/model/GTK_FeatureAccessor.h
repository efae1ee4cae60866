#pragma once
#include "gtk/reference/GTK_ReferenceGeometry.h"
#include "job/Application.h"

namespace GTK {
// What a line of a job keeps for its use as a reference.
class GtkFeatureAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  const char* GetAccessorName() const override;
  bool HasStartChainage() const;
  double GetStartChainage() const, GetEndChainage() const, GetLength() const;  // a missing number is 0
  bool IsArea3D() const;
  bool Describes(const GtkReferenceGeometryC&, bool isArea3D) const;  // it belongs to the line as it is now
  void Store(const GtkReferenceGeometryC&, bool isArea3D);

 private:
  double Read(const char* field) const;
};
}
