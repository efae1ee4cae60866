#include "causeway/method/CW_ExtrasMenu.h"

#include "CW_Texts.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_InfoPageConfig.h"
#include "causeway/design/CW_CrossSection.h"
#include "causeway/method/CW_SetoutMethod.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/task/CW_ObjectWizardModel.h"
#include "gui/Menu.h"
#include "screens/SurveyPages.h"

namespace CW {
namespace {
const ConfigContainerC& GetContainer() { return *ConfigContainerC::Instance(); }

// ---- When a command can run

// While the reference point of a slope is staked, its slope stays
bool CanChangeSlope(const SetoutModelC& model, const ObjectWizardModelC& task) {
  return !task.IsApplyAdvancedSlope() || task.GetSlopeMethod() == 1 || task.GetSlopeMethod() == 2 ||
         !model.GetBool(MVI_StakesRefPeg);
}
bool CanShiftReference(const SetoutModelC& model, const ObjectWizardModelC& task) {
  using TaskT = ObjectWizardModelC;
  const int type = GetContainer().GetActiveSetoutType();
  const bool isSlope = type == SO_Slope || type == SO_CheckSlope,
             isXSlope = type == SO_XSlope || type == SO_CheckXSlope;
  const auto section = model.GetSection();
  if (!section || (!isSlope && !isXSlope)) return false;
  ListT<RCL::SectionNodeC> nodes;
  return section->GetNodeCollect(task.GetSelectedLineId(isSlope ? TaskT::LINE_LftSlope : TaskT::LINE_LftXSlope),
                                 nodes) &&
         section->GetNodeCollect(task.GetSelectedLineId(isSlope ? TaskT::LINE_RgtSlope : TaskT::LINE_RgtXSlope), nodes);
}
}

bool ExtraMenuExecTesterC::CanExecute() const {
  const SetoutModelC* model = GetContainer().GetActiveSetoutModel();
  const ObjectWizardModelC* task = GetContainer().GetActiveObjectWizardModel();
  if (!DefaultExecuteTesterC::CanExecute() || GetContainer().GetActiveSetoutType() == 0) return false;
  if (!QTN_ASSERT(model && task)) return false;
  const bool canChangeSlope = CanChangeSlope(*model, *task);
  const bool hasOffsetAngle = model->GetBool(MVI_ApplyDefOff) && model->GetBool(MVI_ApplyOffAngle);
  switch (GetCommandId()) {
    case CMD_UseHeightFromDtm:
      return ABL::AppSystemInfoC::Instance()->GetJobDatabase(ABL::AppSystemInfoC::JM_DtmJob);
    case CMD_ManualSlope:
      return canChangeSlope;
    case CMD_GetCurrentSlope:
      return canChangeSlope && !model->GetPt3D(MVI_MeasPoint).IsEmpty();
    case CMD_ResetSlope:
      return canChangeSlope && model->GetBool(MVI_UsesManSlp);
    case CMD_SurfacePeg:
      return !model->GetBool(MVI_StakesSurfacePeg) && model->GetDouble(MVI_ActVosPntHng).IsValid();
    case CMD_ReferencePeg:
      return !model->GetBool(MVI_StakesRefPeg) && model->GetDouble(MVI_ActHgt).IsValid() &&
             model->GetDouble(MVI_PegHgt).IsValid();
    case CMD_CurrentChainage: {
      const int type = GetContainer().GetActiveSetoutType();
      const bool isSlope = type == SO_Slope || type == SO_ManualSlope || type == SO_LocalSlope;
      return model->GetChainage(MVI_ActSta).IsValid() && (!isSlope || canChangeSlope);
    }
    case CMD_ShiftReference:
      return CanShiftReference(*model, *task);
    case CMD_LayerInformation: {
      const auto section = model->GetSection();
      return model->GetChainage(MVI_ActSta).IsValid() && section && section->GetNodeCount() > 0;
    }
    case CMD_CurrentAngle:
      return !GetContainer().IsCheckSetoutActive() && model->GetChainage(MVI_DefSta).IsValid() && hasOffsetAngle;
    case CMD_Intersection:
      return task->IsCalcProjToSecondLine() && !hasOffsetAngle;
    case CMD_SinglePoint:
    case CMD_SearchAnew:
    case CMD_Box:
    case CMD_Cogo:
    case CMD_PositionOnly:
    case CMD_CogoRail:
      return true;
    default:
      return false;
  }
}

// ---- The menu

namespace {
enum { CMD_AutoSurveyZigZag = 10100, CMD_AutoSurveySameDirection, CMD_SelectCode, CMD_StoreTemplate, CMD_LoadTemplate };
constexpr int CTL_StoreTemplate = 2044, CTL_LoadTemplate = 2045;

struct EntryS {
  int id;
  StringC icon, iconFocus, text;
};
std::vector<EntryS> GetEntries(const ABL::SkylidDlgHelperC* coding) {
  std::vector<EntryS> entries;
  const auto addTool = [&](int id, const char* picture, const StringC& text) {
    const MenuItemT item{.Id = id, .Picture = picture};
    entries.push_back({id, item.GetIcon(), item.GetIconFocus(), text});
  };
  if (coding && coding->IsPageActive() && coding->IsReady() && !coding->IsBusy()) {
    addTool(CMD_StoreTemplate, "StoreTemplate", HostText(HOST_StoreCodeTemplate));
    addTool(CMD_LoadTemplate, "LoadTemplate", HostText(HOST_LoadCodeTemplate));
    if (coding->IsAutoSurvey()) {
      addTool(CMD_SelectCode, "ManualSelectCode", HostText(HOST_ChooseCodesByHand));
    } else {
      addTool(CMD_AutoSurveyZigZag, "AutoSurveyZigZag", HostText(HOST_AutomaticSurveyZigzag));
      addTool(CMD_AutoSurveySameDirection, "AutoSurveySameDirection", HostText(HOST_AutomaticSurveySameDirection));
    }
  }

  const SetoutMethodI* method = GetContainer().GetActiveSetoutMethod();
  const MenuConfigC* extras = method ? method->GetExtraMenuConfig() : nullptr;
  for (uint16_t i = 0; extras && i < extras->GetItemCount(); ++i) {
    const MenuItemT& item = *extras->GetItem(i);
    ABL::CommandFactoryI* factory = ABL::CommandFactoryContainerC::Instance()->GetFactory(item.Id);
    if (!factory || !factory->IsEnabled()) continue;
    const auto tester = factory->CreateExecuteTester();
    if (!tester) continue;
    tester->SetCommandId(item.Id);
    tester->Prepare(1);
    if (tester->CanExecute())
      entries.push_back({item.Id, item.GetIcon(), item.GetIconFocus(), StringC(CW_APP_ID, factory->GetTextToken())});
  }
  return entries;
}
}

ExtrasMenuControllerC::ExtrasMenuControllerC(const ABL::SkylidDlgHelperC* coding) {
  constexpr int DIALOG = 13;
  m_menu = AddDialog(DIALOG, std::make_unique<GUI::GraphMenuDialogC>());
  m_menu->SetTitle(GetDialogTitleStr(DIALOG));
  m_menu->SetContext(505);
  for (const EntryS& entry : GetEntries(coding))
    QTN_ASSERT(m_menu->AddItem(entry.icon, entry.iconFocus, entry.text, {}, nullptr, entry.id));
  m_onChosen.Attach(m_menu->GetSubject());
}
bool ExtrasMenuControllerC::IsEmpty(const ABL::SkylidDlgHelperC* coding) { return GetEntries(coding).empty(); }

bool ExtrasMenuControllerC::Run(int chosen, GUI::AppBaseC& screen, ABL::SkylidDlgHelperC* coding) {
  if (chosen < CMD_First) return false;
  if (chosen <= CMD_Last) return ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(chosen), true;
  if (!QTN_ASSERT(coding)) return false;
  if (chosen == CMD_AutoSurveyZigZag) coding->StartAutoSurvey(ABL::FM_ZigZag);
  if (chosen == CMD_AutoSurveySameDirection) coding->StartAutoSurvey(ABL::FM_SameDirection);
  if (chosen == CMD_SelectCode) coding->StopAutoSurvey();
  if (chosen == CMD_StoreTemplate)
    QTN_ASSERT(screen.AddController(CTL_StoreTemplate, coding->CreateSaveTemplate(), true));
  if (chosen == CMD_LoadTemplate)
    QTN_ASSERT(screen.AddController(CTL_LoadTemplate, coding->CreateLoadTemplate(), true));
  return true;
}
}
