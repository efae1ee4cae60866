#pragma once
#include "map/MapCtrl.h"
#include "model/SAU_AppModel.h"

namespace SAU {
// Building objects, and faces of them that lie in one plane.
struct IfcChoiceS {
  std::vector<uint32_t> objects, faces;
  bool all = false;  // the objects of the job
  bool IsEmpty() const { return objects.empty() && faces.empty(); }
};
IfcChoiceS GetIfcChoice(GSV::GeospatialViewCtrlC&);  // what is selected there
IfcChoiceS GetViewerChoice();                        // what the 3-D viewer has handed over to the app

// Makes them the reference, each point compared with the nearest of them. False: cancelled, or the user knows why; the
// former reference stays.
class CmdCreateRefFromIfcs : public UTL::CommandI {
 public:
  CmdCreateRefFromIfcs(AppModel&, IfcChoiceS, const StringC& name = {});  // "": by what they are
  bool Execute() override;

 private:
  enum StateT { ST_Done, ST_Cancelled, ST_NoMemory, ST_TooMany, ST_Nothing };
  StateT Build(std::vector<std::shared_ptr<ReferenceI>>& members) const;
  StringC GetName(const std::vector<std::shared_ptr<ReferenceI>>& members) const;
  AppModel& m_model;
  const IfcChoiceS m_choice;
  const StringC m_name;
};
}
