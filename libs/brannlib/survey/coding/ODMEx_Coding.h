#pragma once
#include "base/Std.h"
#include "job/Codes.h"
#include "job/Points.h"
#include "measure/SurveyModel.h"
#include "screens/MapCommands.h"

namespace ODMEx {
// static; each in the caller's guard or one of its own. False or null: nothing written
class Coding {
 public:
  static ODM::DbCodeDescriptorRefC CreateCode(ODM::DbDatabaseC*, const StringC& name, const StringC& description,
                                              const StringC& group = {}, int kind = 3);
  // finds or makes the group ("Default"); a code of that name and kind is taken, not doubled
  // default value of the code's attribute
  static ODM::DbCodeAttributeDescriptorRefC WriteCodeAttributes(const ODM::DbCodeDescriptorRefC&, const StringC& name,
                                                                const StringC& value);
  // the code with its attributes on the point
  static ODM::DbCodeInstanceRefC WriteCodeAndInformation(const ODM::DbCodeDescriptorRefC&,
                                                         const ODM::DbTechnicalPointRefC&);
  static bool StoreCodeInformation(const ODM::DbTechnicalPointRefC&, const StringC& guid);  // annotation 4
  // all values of the model, or the defaults. The same code without values changes nothing; a null code
  // takes the code away, which is success
  static bool StoreCodeAndAttibute(const ODM::DbTechnicalPointRefC&, const ODM::DbCodeDescriptorRefC&,
                                   const ABL::SurveyModelC* values = nullptr);
};
}

namespace ABLEx {
// a building object as a point code (ShapeAudit)
struct IfcDetailsAsCode {
  // the object's code, made when there is none
  static void ReadIfcClass(ODM::DbCodeDescriptorRefC& out, const StringC& name, const StringC& className,
                           ODM::DbDatabaseC*, const StringC& guid = {});
  // attribute named by text 11230
  static bool WriteCode(const ODM::DbCodeDescriptorRefC&, const StringC& guid, ODM::DbDatabaseC*);
  // there is a measuring job
  static bool IsCodingAvailable();
};

// the selected object becomes the code of the next point
class IfcDetailsAsCodeCommand : public ABL::TapMapCommandC {
 public:
  // none: the survey that runs
  bool CanExecute() override;
  bool Execute() override;
  void SetSurveyModel(ABL::SurveyModelC*);

 private:
  Ptr<ABL::SurveyModelC> m_model;
};
}
