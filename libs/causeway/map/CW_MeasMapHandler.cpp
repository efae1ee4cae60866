#include "causeway/map/CW_MeasMapHandler.h"

#include "base/Cpi.h"
#include "causeway/config/CW_Config.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/lines/CW_SelectElement.h"
#include "causeway/measure/CW_CatchPointStory.h"
#include "causeway/measure/CW_MeasPages.h"
#include "causeway/method/CW_SetoutMethod.h"
#include "causeway/task/CW_ObjectWizardModel.h"

namespace CW {
namespace {
ConfigContainerC& GetContainer() { return *ConfigContainerC::Instance(); }
SetoutModelC& GetModel() { return *GetContainer().GetActiveSetoutModel(); }

bool IsReversed() { return !GetContainer().IsCheckSetoutActive() && GetModel().GetDouble(MVI_DefStaInc) < 0.0; }
RCL::DoubleC GetBaseHeight() {
  const auto section = GetModel().GetSection();
  const auto* task = GetContainer().GetActiveObjectWizardModel();
  const auto layer = task ? task->GetSelectedLayer() : nullptr;
  const RCL::DoubleC height =
      section && layer ? SectionViewC::GetBaseHeight(*section, layer->GetCentrelineId()) : RCL::DoubleC();
  return height.IsValid() ? height : 0.0;
}

// The measured point, in sections too. A station has no place there
class RoadTargetProviderC : public GSV::TargetDataProviderC {
 public:
  bool GetTargetPosition(SDI::PositionC& out) override {
    const SetoutModelC* model = GetContainer().GetActiveSetoutModel();
    if (GetViewType() != GSV::GSV_CrossSection || !model) return TargetDataProviderC::GetTargetPosition(out);
    const RCL::DoubleC offset = model->GetDouble(MVI_ActHosPntCtl), height = model->GetDouble(MVI_ActHgt);
    if (!offset.IsValid() || !height.IsValid()) return false;
    out = SDI::PositionC::InGrid(0, (IsReversed() ? -offset : offset).GetDbl(), (height - GetBaseHeight()).GetDbl());
    return true;
  }
  bool GetStationPosition(SDI::PositionC&) override { return false; }
};
}

MeasMapHandlerC::MeasMapHandlerC(GSV::GeospatialViewCtrlC& map, ODM::DbDatabaseC* roadJob)
    : RoadMapHandlerC(map, roadJob), m_roles(map, GetPlanItems()) {
  if (GetContainer().GetActiveSetoutType() != SO_CheckDtm) map.AddView(GSV::GSV_CrossSection);
  if (!GetContainer().IsCheckSetoutActive()) {
    for (auto view : {GSV::GSV_Navigation, GSV::GSV_BullsEye}) map.AddView(view);
    map.CreateAppDataManager({{GSV::GSV_Navigation}, {GSV::GSV_BullsEye}});
  }
  if (CPI::Sensor()->HasFeature(CPI::FEATURE_OverviewCamera)) {
    map.AddView(GSV::GSV_Camera);
    m_cameraItems = map.CreateAppDataManager({{GSV::GSV_Camera}});
  }
  map.SetTargetDataProvider(std::make_shared<RoadTargetProviderC>());
  AddMapCommands(*this);
  SetupMap({GSV::OT_AppData}, true);
  ShowJobs();
  m_modelObserver.Attach(GetModel().GetSubject());
}
void MeasMapHandlerC::ShowJobs() {
  using JobsT = ABL::AppSystemInfoC;
  const bool takesLines = LineRolesC::IsLineSetout() || LineRolesC::IsLocalLineSetout();  // from the data job, too
  SetJobs(GetContainer().GetActiveObjectWizardModel()->GetSetoutDataJob(),
          takesLines ? JobsT::Instance()->GetJobDatabase(JobsT::JM_DataJob) : nullptr);
}

Ptr<RCL::LayerC> MeasMapHandlerC::GetSelectedLayer() const {
  const ObjectWizardModelC* task = GetContainer().GetActiveObjectWizardModel();
  return task ? task->GetSelectedLayer() : nullptr;
}
const ListT<CrossSectionC>& MeasMapHandlerC::GetSections() const { return *GetModel().GetSectionCollection(); }

SectionViewC::StyleS MeasMapHandlerC::GetSectionStyle() const {
  const ObjectWizardModelC* task = GetContainer().GetActiveObjectWizardModel();
  const auto layer = GetSelectedLayer();
  const bool takesLines = LineRolesC::IsLineSetout() || LineRolesC::IsLocalLineSetout();
  return {.selectedLayer = task->GetSelectedLayerIndex(),
          .centreline = layer ? layer->GetCentrelineId() : 0,
          .workingLine = takesLines ? task->GetSelectedLineId(ObjectWizardModelC::LINE_Mid) : ElementIdentityC(),
          .selectedLine = m_roles.GetTappedLine(),
          .isReversed = IsReversed(),
          .showsLeftOut = LineRolesC::IsLineSetout(),
          .markedLayer = m_tappedLayer};
}
void MeasMapHandlerC::CutSections() {
  if (SetoutMethodI* method = GetContainer().GetActiveSetoutMethod()) method->OnRoadModelChanged(EV_Measured, 0);
}
void MeasMapHandlerC::OnViewShown(GSV::GeospatialViewTypeT view) {
  const bool isStaking = !GetContainer().IsCheckSetoutActive();
  const bool takesLines =
      view != GSV::GSV_CrossSection && (LineRolesC::IsLineSetout() || LineRolesC::IsLocalLineSetout());
  GSV::SelectionC& selection = *GetGsvCtrl().GetSelection();
  selection.SetSelectableTypes(
      !takesLines ? GSV::ObjectTypeSetC{GSV::OT_AppData}
      : isStaking ? GSV::ObjectTypeSetC{GSV::OT_AppData, GSV::OT_Stringline, GSV::OT_Line, GSV::OT_Point}
                  : GSV::ObjectTypeSetC{GSV::OT_AppData, GSV::OT_Stringline, GSV::OT_Line});
  selection.SetMultiSelectionMode(view != GSV::GSV_CrossSection && !takesLines);  // there the worked lines are marked
  if (SetoutMethodI* method = GetContainer().GetActiveSetoutMethod()) method->SetActiveViewType(view);
}

void MeasMapHandlerC::OnSetoutModelChanged(int event, int) {
  if (event == EV_Calculated || event == MVI_DefSta || event == MVI_DefHgt || event == MVI_DefStaInc) UpdateMap();
}

// The stake, and the way from the point to the line at right angles
void MeasMapHandlerC::DrawPlan() {
  GSV::AppDataManagerI& items = GetPlanItems();
  const SetoutModelC& model = GetModel();
  for (int id : std::exchange(m_planIds, {})) items.RemoveAppData(id);
  m_roles.Draw();
  const auto drawWay = [&](int to) {
    const GMP::Point3DC from = model.GetPt3D(MVI_MeasPoint), foot = model.GetPt3D(to);
    if (from.HasPlan() && foot.HasPlan())
      m_planIds.push_back(items.AddLine({from, foot}, GSV::LS_Dot, "black", GSV::ADF_NotInExtents));
  };
  // Beyond an end of the line: how it goes on from there
  const auto drawExtension = [&](const Ptr<RCL::StringlineC>& any, int footItem, const char* colour) {
    const auto line = PtrCast<RoadStringlineC>(any);
    const GMP::Point3DC foot = model.GetPt3D(footItem);
    const RCL::ExtStatusT status = line ? line->GetHorizExtStatus() : RCL::EXT_None;
    if (!foot.HasPlan() || !IsBeyondEnd(status)) return;
    const auto polyline = line->GetPolyline();
    const GMP::Point3DC* end = status == RCL::EXT_Before ? polyline->GetFromPoint() : polyline->GetToPoint();
    if (end) m_planIds.push_back(items.AddLine({*end, foot}, GSV::LS_Dash, colour, GSV::ADF_NotInExtents));
  };
  const ObjectWizardModelC* task = GetContainer().GetActiveObjectWizardModel();
  const auto layer = GetSelectedLayer();
  drawWay(MVI_CtlPoint);
  if (layer) {
    drawExtension(layer->GetCentreline(), MVI_CtlPoint,
                  LineRolesC::IsLineSetout()        ? LineRolesC::CENTRELINE_COLOUR
                  : LineRolesC::IsLocalLineSetout() ? LineRolesC::WORKING_LINE_COLOUR
                                                    : "black");
  }
  if (task && task->IsCalcProjToSecondLine()) {
    drawWay(MVI_2ndLinePoint);
    drawExtension(task->GetSelectedLine(ObjectWizardModelC::LINE_2nd), MVI_2ndLinePoint, "black");
  }
  const GSV::CoordPntC peg(model.GetDouble(MVI_DefNor).GetDbl(), model.GetDouble(MVI_DefEst).GetDbl(),
                           model.GetDouble(MVI_DefHgt).GetDbl());
  if (m_cameraPeg >= 0) m_cameraItems->RemoveAppData(std::exchange(m_cameraPeg, -1));
  if (model.GetChainage(MVI_DefSta).IsValid()) {
    m_planIds.push_back(items.AddPoint(peg, GSV::SYM_StakeTarget, {}, GSV::ADF_OnTop));
    if (m_cameraItems) m_cameraPeg = m_cameraItems->AddPoint(peg, GSV::SYM_StakeTargetCamera, {}, GSV::ADF_OnTop);
  }
  std::erase(m_planIds, -1);
}

GSV::CoordPntC MeasMapHandlerC::GetPegInSection() const {
  const SetoutModelC& model = GetModel();
  const int type = GetContainer().GetActiveSetoutType();
  const RCL::DoubleC rise = model.GetDouble(MVI_DefVosStkRef), aside = model.GetDouble(MVI_DefHosStkRef);
  RCL::DoubleC offset = model.GetDouble(MVI_OffsetToStake), height = model.GetDouble(MVI_StkHgt) + rise;
  if (IsSlopeSetout(type)) {  // on the ground, or at the catch point beside which a peg is staked
    const GMP::Point3DC catchPoint = model.GetPt3D(CPI_Point);
    offset = model.GetDouble(MVI_ActHosPntCtl) + model.GetDouble(MVI_DelHosPntStk);
    height = catchPoint.IsEmpty() ? model.GetDouble(MVI_ActHgt) + rise : RCL::DoubleC(catchPoint.GetZ());
  } else if ((type == SO_Line || type == SO_LocalLine) && model.GetBool(MVI_TogglesSide)) {
    offset = model.GetDouble(MVI_RefHos) + (model.GetBool(MVI_IsRight) ? aside : -aside);
  }
  return {0, IsReversed() ? -offset.GetDbl() : offset.GetDbl(), (height - GetBaseHeight()).GetDbl()};
}
void MeasMapHandlerC::DrawSection() {
  GSV::AppDataManagerI& items = GetSectionView().GetManager();
  if (m_sectionPeg >= 0) items.RemoveAppData(std::exchange(m_sectionPeg, -1));
  if (GetModel().GetChainage(MVI_DefSta).IsValid())
    m_sectionPeg = items.AddPoint(GetPegInSection(), GSV::SYM_StakeTarget, {}, GSV::ADF_OnTop);
}

// ---- What the user taps

void MeasMapHandlerC::OnSectionTapped(const SectionViewC::ElementS& element) {
  const ObjectWizardModelC* task = GetContainer().GetActiveObjectWizardModel();
  const bool isOther = !element.isNode && task && element.layer != task->GetSelectedLayerIndex();
  m_tappedLayer = isOther && m_tappedLayer != element.layer ? std::optional(element.layer) : std::nullopt;
  if (element.isNode) m_roles.TapLine(element.line == m_roles.GetTappedLine() ? ElementIdentityC() : element.line);
  UpdateMap();
}
void MeasMapHandlerC::OnItemTapped(int id, GSV::ObjectTypeT type) {
  m_roles.OnItemTapped(id, type);
  UpdateMap();
}
ODM::DbTechnicalPointRefC MeasMapHandlerC::GetTappedPoint() const {
  const GSV::ItemT point = GetGsvCtrl().GetSelection()->GetItem(GSV::OT_Point, 0);
  return point.GetDatabase() ? point.GetDatabase()->Get<ODM::DbTechnicalPointC>(point.GetUniqueId())
                             : ODM::DbTechnicalPointRefC();
}
void MeasMapHandlerC::ResetSelection() {
  m_tappedLayer.reset();
  m_roles.ForgetTappedLine();
  GetGsvCtrl().GetSelection()->Clear();
}

bool MeasMapHandlerC::SetTappedAsCentreline() {
  const bool isSet = m_roles.SetTappedAsCentreline();
  ResetSelection();
  UpdateMap();
  return isSet;
}
bool MeasMapHandlerC::SetTappedAsWorkingLine() {
  const bool isSet = m_roles.SetTappedAsWorkingLine();
  ResetSelection();
  UpdateMap();
  return isSet;
}
bool MeasMapHandlerC::SetTappedLayerActive() {
  ObjectWizardModelC* task = GetContainer().GetActiveObjectWizardModel();
  const GMP::LineC target = GetTargetSection();
  if (!m_tappedLayer || !QTN_ASSERT(task) || !task->SetSelectedLayer(*m_tappedLayer)) return false;
  ResetSelection();
  GetContainer().GetActiveSetoutMethod()->RestoreSettingsExitStakePoint();
  MoveTarget(target);
  SelectElementModelC lines{SelectElementListC::ROLE_Working};
  SelectElementModelC& choice = task->GetSelectElementModel() ? *task->GetSelectElementModel() : lines;
  choice.SetPlotChainage(GetModel().GetChainage(MVI_DefSta));
  choice.Update(true);
  PtrCast<RoadLayerC>(GetSelectedLayer())->UpdateDefinedStation();
  UpdateMap();
  return true;
}
}
