#include "survey/RLK_Survey.h"

#include "RLK_Texts.h"
#include "app/HostNumbers.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "model/RLK_Config.h"
#include "survey/RLK_Results.h"

namespace RLK {
using enum GUI::MessageDialogC::MessageBoxResultT;
namespace {
enum SubControllerT { CTL_Config = 0, CTL_ToolsMenu = 2, CTL_Results = 3, CTL_Average = 5 };
constexpr int DLG_Info = 4, DLG_MeasAvering = 6;

bool Ask(TextTokenT question) { return GUI::Ask(0, Text(question)); }
ABLEx::SurveySetupT GetSetup(std::vector<int> tools) {
  ABLEx::SurveySetupT setup{.AppId = RLK_APP_ID, .RecordName = L"RollerCheck", .ResultKind = 80};
  setup.ToolsId = CTL_ToolsMenu;
  setup.AverageId = CTL_Average;
  setup.Tools = std::move(tools);
  setup.CodingPage = false;
  setup.TpsKeys.AveragingDialog = DLG_MeasAvering;
  return setup;
}
}

CommonSurveyControllerC::CommonSurveyControllerC(ModelC* model, std::vector<int> tools)
    : SurveyControllerC(GetSetup(std::move(tools))), m_model(model) {
  SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this);
}

void CommonSurveyControllerC::AddOwnPages(ABLEx::SurveyTabbedDialog& dialog) {
  m_info = dialog.AddPage(std::make_unique<InfoDialogDlgC>(m_model.Get()), L"Info",
                          GUI::GetAppResourceUrl(RLK_APP_ID, L"Info_$SCALEFACTOR$.png"));
  if (!QTN_ASSERT(m_info)) return;
  m_info->SetId(DLG_Info);
  // Without a fixed solution points settle by decimetres.
  if (dynamic_cast<GBL::SurveyModelC*>(GetSurveyModel()))
    GUIEx::AddHostLine(*m_info, ABL::LINE_QUALITY_3D, GetSurveyModel());
}
std::unique_ptr<GSV::GeospatialViewCtrlC> CommonSurveyControllerC::CreateMap() {
  return std::make_unique<MapCtrlC>(
      m_model.Get(), [this] { RefreshSurveyScreen(); }, GetTurnTo());
}

void CommonSurveyControllerC::OnControllerActivated() {
  const LayerC* layer = m_model->GetSelectedLayer();
  m_model->current = {};
  if (layer && layer->levels.size() > 1 && layer->IsLevelComplete(layer->GetSelectedLevelIndex()))
    m_model->AddNewLevel();  // coming back to a finished pass opens the next one
  SurveyControllerC::OnControllerActivated();
}

void CommonSurveyControllerC::OnShown() { GetLayerMap()->DrawLayer(); }

// ---- what the user sees

void CommonSurveyControllerC::UpdateTitle() {
  const LayerC* layer = m_model->GetSelectedLayer();
  if (!layer) return;
  const int level = layer->GetSelectedLevelIndex();
  const auto number = [](size_t n) { return StringC(std::to_wstring(n)); };
  StringC title = Text(level == 0 ? T_RLK_SURVEY_1 : T_RLK_SURVEY_2);
  title.Format(title, number(size_t(level) + 1), number(layer->GetNextNumber()), number(layer->families.size()));
  GetTabbedDialog()->SetTitle(title);
}

// That of a known point shows as soon as a distance tells which one it is.
void CommonSurveyControllerC::UpdatePointId() {
  using IdT = ABL::PointIdModelC;
  IdT& survey = *GetSurveyModel();
  if (IsKnownPoint()) {
    const CurrentPointC& current = m_model->current;
    const PointFamilyC* family = GMP::IsNAN(current.position.north)
                                     ? nullptr
                                     : m_model->GetSelectedLayer()->FindPointFamilyByUniqueId(current.familyId);
    survey.SetPointIdMode(IdT::PI_ByCaller);
    survey.SetPointId(family ? family->name : HostText(HOST_Dashes), false);
  } else if (survey.GetPointIdMode() == IdT::PI_ByCaller) {  // the points were deleted: the layer begins again
    survey.SetPointIdMode(IdT::PI_Running);
    GetIdGenerator()->Init();
  }
}

void CommonSurveyControllerC::RefreshSurveyScreen() {
  const LayerC* layer = m_model->GetSelectedLayer();
  if (!layer || !m_info) return;
  UpdateTitle();
  UpdatePointId();
  const int level = layer->GetSelectedLevelIndex();
  if (layer->CountPointFamiliesAtLevel(level) > 0 && !m_model->stakeoutAuto && !IsPointUnderWay())
    SetFunctionKey(GUI::FK5, HostText(HOST_Finish), this);
  else
    RemoveFunctionKey(GUI::FK5);
  GetSurveyDialog()->GetPagesBuilder().LockLine(HOST_PointId, level > 0);
  m_info->RefreshControls();
  RefreshFunctionKeys();
}

// ---- the point that is measured

void CommonSurveyControllerC::UpdateCurrentPoint(const SDI::PositionC& position, bool storing) {
  LayerC* layer = m_model->GetSelectedLayer();
  CurrentPointC point;
  if (layer && ToPlace(position, point.position)) {
    const PointFamilyC* family = m_model->stakeoutAuto
                                     ? layer->FindPointFamilyByUniqueId(m_model->current.familyId)
                                     : m_model->GetSetout().FindNearestPointFamily(*layer, point.position);
    point.settlement = SetoutMethodC::Compute(layer->GetSelectedLevelIndex(), family, point.position, storing);
    if (family) point.familyId = family->uniqueId;
  }
  if (storing) {
    m_storing = point;
    return;
  }
  if (m_model->stakeoutAuto) point.familyId = m_model->current.familyId;
  m_model->current = point;
  UpdatePointId();
  if (m_info) m_info->RefreshControls();
}

bool CommonSurveyControllerC::IsKnownPoint() const {
  const LayerC* layer = m_model->GetSelectedLayer();
  return layer && layer->GetSelectedLevelIndex() > 0;
}

bool CommonSurveyControllerC::IsIdOfLayer() const {
  const LayerC* layer = m_model->GetSelectedLayer();
  return IsKnownPoint() || (layer && layer->FindPointFamilyByName(GetSurveyModel()->GetPointId()));
}

bool CommonSurveyControllerC::CheckStore() {
  LayerC* layer = m_model->GetSelectedLayer();
  if (!QTN_ASSERT(layer)) return false;
  if (GMP::IsNAN(m_storing.position.north)) {
    GUI::ShowHostMessage(MESSAGE_NotConverted);
    return false;
  }
  if (GMP::IsNAN(m_storing.position.height)) {  // it would count as compacted
    if (!m_model->stakeoutAuto) GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(M_RLK_NO_HEIGHT));
    return false;
  }
  const PointFamilyC* family = layer->FindPointFamilyByUniqueId(m_storing.familyId);
  if (!family && IsKnownPoint()) {
    if (!m_model->stakeoutAuto) GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(M_RLK_UNABLE_FIND_POINT));
    return false;
  }
  if (!family) family = layer->FindPointFamilyByName(GetSurveyModel()->GetPointId());  // that sight went elsewhere
  if (family && family->GetPointAtLevel(layer->GetSelectedLevelIndex()) && !Ask(M_RLK_POINT_INSIDE_LIMIT_EXISTS))
    return false;
  if (family && IsKnownPoint()) GetSurveyModel()->SetPointId(family->name, false);
  m_storing.familyId = family ? family->uniqueId : layer->GetFreeUniqueId();
  return true;
}

bool CommonSurveyControllerC::StoreMeasuredPoint(const ODM::DbTechnicalPointRefC& stored,
                                                 const ODM::DbApplicationRefC& run) {
  if (run.IsValid()) run->SetStatus(ODM::DbApplicationC::AS_KeepsPositions);
  m_point = {.m_nLevelIndex = m_model->GetSelectedLayer()->GetSelectedLevelIndex(),
             .m_oTpRef = stored,
             .m_oPosition = m_storing.position,
             .settlement = m_storing.settlement};
  return m_model->StorePointResults(stored, m_point, m_storing.familyId);
}

void CommonSurveyControllerC::OnStored(ABL::MeasResultsC&) {
  m_model->KeepPoint(m_point, m_storing.familyId);
  if (GetLayerMap())
    GetLayerMap()->DrawPointFamily(*m_model->GetSelectedLayer()->FindPointFamilyByUniqueId(m_storing.familyId));
  m_model->current.position = {};  // its distance is used up
  m_model->current.settlement = m_point.settlement;
}

// ---- levels

void CommonSurveyControllerC::CheckLevelAfterStore() {
  RefreshSurveyScreen();
  const LayerC* layer = m_model->GetSelectedLayer();
  if (!layer || layer->levels.size() < 2 || !layer->IsLevelComplete(layer->GetSelectedLevelIndex())) return;
  if (!m_model->GetSetout().CheckLevelCompaction(*layer)) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Info, 0, Text(M_RLK_COMPACTION_REACHED));
    AddController(CTL_Results, std::make_unique<ResultsControllerC>(m_model.Get()));
    QTN_ASSERT(SetActiveController(CTL_Results, true));
    return;
  }
  TellNextLevel(layer->levels.back().mean);
  BeginNextLevel();
}

// A surface that has not gone down has no settlement to take a share of.
void CommonSurveyControllerC::TellNextLevel(const SettlementC& mean) {
  const StringC settled = GUI::Value2String(mean.heightDiff, GUI::ComboLineCtrlC::IC_Distance, true);
  const StringC text = HasSettled(mean) ? Text(M_RLK_NEW_LEVEL_REQUIRED, FormatRatio(mean), settled)
                                        : Text(M_RLK_NOTHING_SETTLED, settled);
  GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, text);
}

void CommonSurveyControllerC::BeginNextLevel() {
  if (!m_model->AddNewLevel()) return;
  RefreshSurveyScreen();
  if (GetLayerMap()) GetLayerMap()->DrawLayer();
}

void CommonSurveyControllerC::OnF5Pressed() {
  const LayerC* layer = m_model->GetSelectedLayer();
  if (!layer || HasToWait()) return;  // that point is of this pass
  const int level = layer->GetSelectedLevelIndex();
  if (level == 0 && !Ask(M_RLK_LAYER_CONFIRMATION)) return;
  if (level > 0 && layer->IsLevelComplete(level)) return CheckLevelAfterStore();  // its last point was deleted
  if (level > 0 && !Ask(M_RLK_UNMEASURED_POINTS)) return;
  BeginNextLevel();
}

void CommonSurveyControllerC::OnSHF1Pressed() {
  QTN_ASSERT(Run(CTL_Config, [this] { return std::make_unique<ConfigControllerC>(&m_model->GetConfig()); }));
}

void CommonSurveyControllerC::OnActiveControllerClosed(int id, int result) {
  SurveyControllerC::OnActiveControllerClosed(id, result);
  if (id != CTL_Config && id != CTL_Results) return;
  RemoveController(id);
  if (result == GUI::EC_KEY_QUIT) return;
  if (id == CTL_Results) return void(Close(GUI::EC_KEY_CONT));
  const auto& measured = dynamic_cast<ABL::SurveyModelPositionI&>(*GetSurveyModel()).GetPosition();
  if (measured.GetNumOfDimensions() > 0) UpdateCurrentPoint(measured, false);  // within another radius lies another one
}

// ---- receiver

GpsSurveyControllerC::GpsSurveyControllerC(ModelC* model) : GpsSurveyT(model, std::vector<int>()) {
  GetMeasResults()->SetAveraging(false);  // the points of the passes share their id and differ on purpose
}

bool GpsSurveyControllerC::Store() {
  SetUnattended(IsIdOfLayer());  // one more measurement of a known id: no question
  const bool stored = GpsSurveyT::Store();
  SetUnattended(false);
  if (stored) CheckLevelAfterStore();
  return stored;
}
}
