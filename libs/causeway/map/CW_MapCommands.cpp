#include "causeway/map/CW_MapCommands.h"

#include "CW_Texts.h"
#include "causeway/config/CW_Config.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/map/CW_MeasMapHandler.h"
#include "causeway/measure/CW_SetoutPoint.h"
#include "causeway/task/CW_ObjectWizardModel.h"
#include "screens/MapCommands.h"

namespace CW {
namespace {
using RolesT = LineRolesC;

bool CanStakePoint(const MeasMapHandlerC& handler) {
  const int type = ConfigContainerC::Instance()->GetActiveSetoutType();
  return (type == SO_Line || type == SO_LocalLine) && handler.GetTappedPoint().IsValid();
}

class RoadMapCommandC : public ABL::TapMapCommandC {
 public:
  explicit RoadMapCommandC(MeasMapHandlerC& handler) : TapMapCommandC(&handler.GetGsvCtrl()), m_handler(handler) {}

 protected:
  bool IsInSection() const { return GetGsv()->GetViewType() == GSV::GSV_CrossSection; }
  bool ShowsLines() const {
    const auto view = GetGsv()->GetViewType();
    return view == GSV::GSV_Plan || view == GSV::GSV_Orbital || IsInSection();
  }
  ElementIdentityC GetLine() const { return m_handler.GetRoles().GetTappedLine(); }
  bool HasRole(ObjectWizardModelC::LineT role) const {
    const auto* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
    return task && task->GetSelectedLineId(role) == GetLine();
  }
  MeasMapHandlerC& m_handler;
};

class SetAsCenterlineCommandC : public RoadMapCommandC {
 public:
  using RoadMapCommandC::RoadMapCommandC;
  bool CanExecute() override {  // a line of another job has no place in the layer
    return RolesT::IsLineSetout() && ShowsLines() && GetLine().IsValid() && GetLine().GetSourceData() == SRC_RoadJob &&
           !HasRole(ObjectWizardModelC::LINE_Centre);
  }
  bool Execute() override { return m_handler.SetTappedAsCentreline(); }
};

class SetAsWorkinglineCommandC : public RoadMapCommandC {
 public:
  using RoadMapCommandC::RoadMapCommandC;
  bool CanExecute() override {
    return (RolesT::IsLineSetout() || RolesT::IsLocalLineSetout()) && ShowsLines() && GetLine().IsValid() &&
           !HasRole(ObjectWizardModelC::LINE_Mid) &&
           (!IsInSection() || IsIncluded() || HasRole(ObjectWizardModelC::LINE_Centre));
  }
  bool Execute() override { return m_handler.SetTappedAsWorkingLine(); }

 private:
  bool IsIncluded() const {  // the section shows what the user left out of the layer, too
    const auto* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
    const auto layer = task ? PtrCast<RoadLayerC>(task->GetSelectedLayer()) : nullptr;
    const auto line = layer ? layer->GetStringlineByIdentity(GetLine()) : nullptr;
    return line && line->IsIncluded();
  }
};

class SetAsActiveLayerCommandC : public RoadMapCommandC {
 public:
  using RoadMapCommandC::RoadMapCommandC;
  bool CanExecute() override { return IsInSection() && m_handler.GetTappedLayer(); }
  bool Execute() override { return m_handler.SetTappedLayerActive(); }
};

class StakeIndividualPointCommandC : public RoadMapCommandC {
 public:
  using RoadMapCommandC::RoadMapCommandC;
  bool CanExecute() override { return CanStakePoint(m_handler); }
  bool Execute() override { return StakeIndividualPoint(m_handler.GetTappedPoint()); }
};

class ClearSelectedLineCommandC : public RoadMapCommandC {
 public:
  using RoadMapCommandC::RoadMapCommandC;
  bool CanExecute() override {
    const bool hasTapped = GetLine().IsValid() || (IsInSection() && m_handler.GetTappedLayer());
    const bool takesLines = RolesT::IsLineSetout() || RolesT::IsLocalLineSetout();
    return ShowsLines() && (IsInSection() ? hasTapped : takesLines && (hasTapped || GetSelection()->GetItemCount()));
  }
  bool Execute() override {
    m_handler.ResetSelection();
    m_handler.UpdateMap();
    return true;
  }
};
}

void AddMapCommands(MeasMapHandlerC& handler) {
  enum { CM_SetAsCenterline = 1, CM_SetAsWorkingline, CM_SetAsActiveLayer, CM_StakeIndividualPoint };
  GSV::GeospatialViewCtrlC& map = handler.GetGsvCtrl();
  map.AddContextMenuItem(std::make_unique<SetAsCenterlineCommandC>(handler), Text(CM_SET_AS_CENTRE_LINE_TOK),
                         CM_SetAsCenterline);
  map.AddContextMenuItem(std::make_unique<SetAsWorkinglineCommandC>(handler), Text(CM_SET_AS_WORKING_LINE_TOK),
                         CM_SetAsWorkingline);
  map.AddContextMenuItem(std::make_unique<SetAsActiveLayerCommandC>(handler), Text(CM_SET_AS_ACTIVE_LAYER_TOK),
                         CM_SetAsActiveLayer);
  map.AddContextMenuItem(std::make_unique<StakeIndividualPointCommandC>(handler), Text(CM_STAKE_INDIVIDUAL_POINT_TOK),
                         CM_StakeIndividualPoint);
  map.AddContextMenuItem(nullptr, {}, -1);
  map.AddContextMenuItem(std::make_unique<ClearSelectedLineCommandC>(handler), HostText(HOST_ClearSelectedObject),
                         ABL::CMD_CLEAR_SELECTED_OBJECT);
}

StakeIndividualPointCommandHandlerC::StakeIndividualPointCommandHandlerC(MeasMapHandlerC& handler)
    : ApplicationCommandHandlerC(1000000), m_handler(handler) {}
bool StakeIndividualPointCommandHandlerC::CanExecute() { return CanStakePoint(m_handler); }
bool StakeIndividualPointCommandHandlerC::Execute() {
  return CanExecute() && StakeIndividualPoint(m_handler.GetTappedPoint());
}
}
