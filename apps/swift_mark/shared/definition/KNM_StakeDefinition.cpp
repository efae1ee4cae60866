#include "definition/KNM_StakeDefinition.h"

#include "base/HostTexts.h"
#include "cutsheet/KNM_Cutsheet.h"
#include "definition/KNM_StakeDefinitionDialog.h"
#include "screens/DataManagement.h"

namespace KNM {
namespace {
constexpr int DLG_Definition = 1;
}

StakeDefinitionControllerC::StakeDefinitionControllerC() {
  SetTextApplId(KNM_APP_ID);
  SetModel(GetModel());
}
StakeDefinitionControllerC::~StakeDefinitionControllerC() = default;
bool StakeDefinitionControllerC::CanRun(WhereToRunFlagT flag) const {
  return KNM::GetModel() && KNM::GetModel()->GetConfigModel() && ControllerC::CanRun(flag);
}

void StakeDefinitionControllerC::OnInitController() {
  SwiftMarkModelC& model = *KNM::GetModel();
  model.SetDesignPointUniqueId(0);
  auto dialog = std::make_unique<StakeDefinitionDialogC>(model);
  dialog->AddHeightLine(CreateHeightLine());
  m_dialog = AddDialog(DLG_Definition, std::move(dialog), true);
  SetKeys();
  ControllerC::OnInitController();
}

void StakeDefinitionControllerC::SetKeys() {
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK2, Text(K_KNM_CUT_SHEET), this);
  for (const int key : {GUI::FK3, GUI::SHFK3, GUI::SHFK5}) RemoveFunctionKey(key);  // of the measurement
  if (m_dialog) m_dialog->SetKeys();
}

void StakeDefinitionControllerC::OnReturned() {
  ControllerC::OnReturned();
  m_dialog->ResetCommands();  // the points of the job may have changed
  SwiftMarkModelC& model = *KNM::GetModel();
  ODM::DbDatabaseC* job = model.GetStakeDataJobHelper().GetDatabase();
  if (!job || model.GetDesignPointUniqueId() == 0) return;
  const auto picked = job->Get<ODM::DbTechnicalPointC>(model.GetDesignPointUniqueId());
  if (!picked.IsValid()) return void(model.SetDesignPointUniqueId(0));
  model.SetPointIdDefinition(picked->GetPointId());
  m_dialog->ShowPointId();
}

void StakeDefinitionControllerC::OnF1Pressed() {
  SwiftMarkModelC& model = *KNM::GetModel();
  if (!m_dialog->Validate()) return;
  if (IsLineReference(model.GetReferenceType())) model.InitDesignPointsManager();
  QTN_ASSERT(StoreApplConfigData());
  Close(GUI::EC_KEY_CONT);
}

void StakeDefinitionControllerC::OnF2Pressed() {
  QTN_ASSERT(Run(CTL_Cutsheet, [] { return std::make_unique<CutsheetControllerC>(); }));
}
void StakeDefinitionControllerC::OnF3Pressed() {
  ODM::DbDatabaseC* job = KNM::GetModel()->GetStakeDataJobHelper().GetDatabase();
  if (!job || !m_dialog->HasPointFocus()) return;
  constexpr int POINTS_AND_MAP = 1 | 4;
  Run(CTL_PointDataManager,
      [&] { return std::make_unique<ABL::DataManagementControllerC>(job, ABL::DMSettingsC(POINTS_AND_MAP)); });
}
void StakeDefinitionControllerC::OnF4Pressed() { m_dialog->SetChainage(false); }
void StakeDefinitionControllerC::OnF5Pressed() { m_dialog->SetChainage(true); }

void StakeDefinitionControllerC::TakePickedPoint() {
  auto* points = dynamic_cast<ABL::DataManagementControllerC*>(GetController(CTL_PointDataManager));
  const ODM::DbTechnicalPointRefC point = points ? points->GetModel()->GetSelectedPoint() : ODM::DbTechnicalPointRefC();
  if (!point.IsValid()) return;
  SwiftMarkModelC& model = *KNM::GetModel();
  model.SetReferenceType(RFT_SinglePoint);
  if (!model.SetDesignPointUniqueId(point.GetUniqueId())) model.SetPointIdDefinition(point->GetPointId());
  m_dialog->ShowPointId();
}

void StakeDefinitionControllerC::OnActiveControllerClosed(int id, int result) {
  if (id == CTL_PointDataManager && result == GUI::EC_KEY_CONT) TakePickedPoint();
  ControllerC::OnActiveControllerClosed(id, result);
  if (result != GUI::EC_KEY_QUIT) RemoveController(id);
}
}
