#pragma once
#include "base/Std.h"
#include "job/Codes.h"
#include "job/Points.h"
#include "measure/SurveyModel.h"
#include "screens/MapCommands.h"

namespace ODMEx {
// Codes for points. Each call works in the caller's transaction or in one of its own. False or null: nothing was
// written.
class Coding {
 public:
  // A code of that name and kind is taken, not doubled. The group is found or made; without a name it is the job's only
  // one, else "Default".
  static ODM::DbCodeDescriptorRefC CreateCode(ODM::DbDatabaseC*, const StringC& name, const StringC& description,
                                              const StringC& group = {}, int kind = 3);
  // The default value of an attribute of the code.
  static ODM::DbCodeAttributeDescriptorRefC WriteCodeAttributes(const ODM::DbCodeDescriptorRefC&, const StringC& name,
                                                                const StringC& value);
  static bool StoreCodeInformation(const ODM::DbTechnicalPointRefC&, const StringC& guid);  // annotation 4
  // The point has it alone, with all values of the model. Without one the same code keeps its values. A null code takes
  // the code away, which is success.
  static bool StoreCodeAndAttibute(const ODM::DbTechnicalPointRefC&, const ODM::DbCodeDescriptorRefC&,
                                   const ABL::SurveyModelC* values = nullptr);
};
}

namespace ABLEx {
// Opens a line with that code in the measuring job, or an area when the code begins areas.
void BeginLineOrArea(const ODM::DbCodeDescriptorRefC&);

// A building object as a point code.
struct IfcDetailsAsCode {
  // The code of that name; made when there is none. It has the attribute that text 11230 names: its value at a point is
  // the GUID of the object.
  static void ReadIfcClass(ODM::DbCodeDescriptorRefC& out, const StringC& name, const StringC& className,
                           ODM::DbDatabaseC*);
  static bool IsCodingAvailable();  // there is a measuring job
};

// Map command: the selected object becomes the code of the next point.
class IfcDetailsAsCodeCommand : public ABL::TapMapCommandC {
 public:
  bool CanExecute() override;
  bool Execute() override;
  void SetSurveyModel(ABL::SurveyModelC*);  // without one: of the survey that runs

 private:
  Ptr<ABL::SurveyModelC> m_model;
};
}
