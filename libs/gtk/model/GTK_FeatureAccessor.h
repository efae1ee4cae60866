#pragma once
#include "gtk/reference/GTK_ReferenceGeometry.h"
#include "job/Application.h"

namespace GTK {
class GtkFeatureAccessorC : public ODM::DbGenericResultAccessorC {  // what a job line keeps for its use as a reference
 public:
  const char* GetAccessorName() const override;
  bool HasStartChainage() const;
  double GetStartChainage() const, GetEndChainage() const, GetLength() const;  // 0 when absent
  bool IsArea3D() const;
  bool Describes(const GtkReferenceGeometryC&, bool isArea3D) const;
  void Store(const GtkReferenceGeometryC&, bool isArea3D);

 private:
  double Read(const char* field) const;
};
}
