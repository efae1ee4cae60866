#include "KNM_Application.h"

#include "KNM_Factories.h"
#include "brannlib/run/BRANN_App.h"
#include "config/KNM_SensorConfig.h"
#include "description/KNM_StakeDescription.h"
#include "gui/Message.h"
#include "model/KNM_Records.h"
#include "stakeout/KNM_Stakeout.h"
#include "stakeout/Results.h"

namespace KNM {
namespace {
ControllerFactoryI* GetFactory(bool gps) {
  const ControllerFactoryContainerC& all = *ControllerFactoryContainerC::Instance();
  return gps ? all.GetGpsFactory() : all.GetTpsFactory();
}

// The pole height of a peg was corrected. A description that the user has typed stays.
void FollowPole(const ODM::DbPointResultRefC& result) {
  const std::shared_ptr<StakedPointS> peg = ReadStakedPoint(result);
  ACS::DbPointResultAccessorC record;
  if (!peg || !record.Attach(result, false)) return;
  if (peg->isLine) {
    record.SetHeightDifference(peg->heightDifference);
    const ABL::DoubleValueC height = peg->GetHeight();
    if (height.Valid) record.SetNumber("_SAO_OrthoHeight", height.Value, ODM::DbVariantC::U_Length);
  }
  ODM::DbTechnicalPointGenResultAccessorC notes(peg->point);
  ControllerFactoryI* factory = GetFactory(result->GetApplication()->GetKind() == ODM::DbApplicationC::AK_GPS);
  if (!factory || !notes.IsComputed(0)) return;
  const Ptr<STO::ConfigModelC> config = factory->CreateConfig();
  config->Load();
  const StakeElementsT elements = dynamic_cast<const ConfigModelC&>(*config).GetStakeDescriptionElements();
  notes.SetComputedAnnotation(0, ComposeStakeDescription(elements, *peg).c_str());
}
const bool s_followsPoles = ABL::AddPegKind(ODM::DbApplicationC::AT_SwiftMark, FollowPole);
}

ControllerFactoryI::~ControllerFactoryI() = default;
ControllerFactoryContainerC* ControllerFactoryContainerC::Instance() {
  static auto& factories = *new ControllerFactoryContainerC;  // the modules register once, the app may start often
  return &factories;
}

void SwiftMarkApplC::OnInitApplication() {
  m_model = new SwiftMarkModelC;
  m_model->LoadWorkingState();
  for (const bool gps : {false, true}) {
    ControllerFactoryI* factory = GetFactory(gps);
    if (!factory) continue;
    m_configs[gps] = factory->CreateConfig();
    m_configs[gps]->Load();
  }
  RunStep(false);
  StandardAppC::OnInitApplication();
}

ConfigModelC* SwiftMarkApplC::GetConfig(bool gps) const { return dynamic_cast<ConfigModelC*>(m_configs[gps].Get()); }

SwiftMarkApplC::ScreenT SwiftMarkApplC::CreateSettings() {
  ConfigModelC* config = GetConfig(m_usesGps);
  return config ? GetFactory(m_usesGps)->CreateConfigController(*config) : nullptr;
}

void SwiftMarkApplC::OnJobEdited() {
  for (const int id : {CTL_StakeoutGps, CTL_StakeoutTps}) {  // also under the settings
    if (auto* stakeout = dynamic_cast<StakeoutControllerC*>(GetController(id))) stakeout->FollowDesignPoint();
  }
}

void SwiftMarkApplC::RunStep(bool stakeout) {
  m_usesGps = m_stakeouts.GetGnssTpsCtrl(CTL_StakeoutTps) == CTL_StakeoutGps;
  ControllerFactoryI* factory = GetFactory(m_usesGps);
  if (!factory) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(m_usesGps ? M_KNM_NO_GPS_MODULE : M_KNM_NO_TPS_MODULE));
    Close(GUI::EC_KEY_QUIT);
    return;
  }
  m_model->SetConfigModel(GetConfig(m_usesGps));
  const int id = stakeout ? (m_usesGps ? CTL_StakeoutGps : CTL_StakeoutTps)
                          : (m_usesGps ? CTL_StakeDefinitionGps : CTL_StakeDefinitionTps);
  QTN_ASSERT(Run(id, [=, this] {
    auto step = stakeout ? factory->CreateStakeoutController() : factory->CreateStakeDefinitionController();
    if (auto* next = dynamic_cast<STO::StakeoutControllerC*>(step.get())) next->SetLastPoint(m_lastPoint);
    return step;
  }));
}

void SwiftMarkApplC::OnActiveControllerClosed(int id, int result) {
  StandardAppC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  if (id == CTL_Settings) {  // what both sensors mean alike holds for the other one too
    ConfigModelC* other = GetConfig(!m_usesGps);
    if (result == GUI::EC_KEY_CONT && other) MergeConfigChange(*GetConfig(m_usesGps), *other);
    return;
  }
  const bool isStakeout = id == CTL_StakeoutGps || id == CTL_StakeoutTps;
  const bool isOtherSensor = (isStakeout ? m_stakeouts : m_definitions).IsMeasSysChange(id, result);
  if (isOtherSensor && !isStakeout) GetController(id)->GetActiveDialog()->UpdateData();  // it goes on with this input
  std::optional<ABL::DoubleValueC> typedHeight;  // of the design point, which stays the same
  Ptr<ABL::SurveyModelDelegatorC> peg;           // its id and code may be typed, too
  StringC typedId;
  if (auto* former = dynamic_cast<STO::StakeoutControllerC*>(GetController(id))) {
    m_lastPoint = former->GetLastPoint();
    peg = former->GetStakeModel()->GetSurveyModel();
    typedId = dynamic_cast<StakeoutModelC*>(former->GetStakeModel())->GetTypedId();
    if (dynamic_cast<StakeoutControllerC*>(former)->GetHtSource() == HTU_User)
      typedHeight = dynamic_cast<StakeoutModelC*>(former->GetStakeModel())->GetDesignHeight();
  }
  RemoveController(id);  // each step begins with what holds then
  if (isOtherSensor) {
    RunStep(isStakeout);
    auto* stakeout = dynamic_cast<STO::StakeoutControllerC*>(GetActiveController());
    if (!stakeout || !peg) return;
    stakeout->WhenBegun([=] {
      ABL::SurveyModelDelegatorC& next = *stakeout->GetStakeModel()->GetSurveyModel();
      if (!typedId.IsEmpty()) next.SetPointId(typedId, false);
      next.SetCode(peg->GetCode());
      next.SetCodeText(peg->GetCodeText());
      if (typedHeight) dynamic_cast<StakeoutControllerC*>(stakeout)->TypeHeight(*typedHeight);
    });
  } else if (isStakeout)
    RunStep(false);
  else if (result == GUI::EC_KEY_CONT)
    RunStep(true);
  else
    Close(GUI::EC_KEY_ESC);
}

void SwiftMarkApplC::OnApplicationClosed(int result) {
  QTN_ASSERT(StoreApplConfigData());
  StandardAppC::OnApplicationClosed(result);
}
}

BRANN_APP(KNM::SwiftMarkApplC, 16026, "SwiftMark")
