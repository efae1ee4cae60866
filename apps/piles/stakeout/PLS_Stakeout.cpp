#include "stakeout/PLS_Stakeout.h"

#include "PLS_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "base/HostTexts.h"
#include "brannlib/survey/screen/ABLEx_ToolsMenu.h"
#include "gui/Message.h"
#include "gui/ValueText.h"
#include "model/PLS_DatabaseHelper.h"
#include "stakeout/PLS_StakeoutConfig.h"
#include "stakeout/PLS_StakeoutDialog.h"

namespace PLS {
namespace {
using HostT = STO::TPS::TpsStakeoutControllerC;
enum { CTL_ToolsMenu = 35, MENU_PositTelescope2D = 6, MENU_PositTelescope3D = 7, KEY_PegDistance = 108 };
}

TpsStakeoutControllerC::TpsStakeoutControllerC(ModelC& piles, PileCatalogueC& catalogue)
    : HostT(&piles.GetConfigModel(), new STO::TPS::TpsStakeoutModelC(&piles.GetConfigModel()), false, false),
      m_piles(&piles),
      m_catalogue(catalogue),
      m_pegDistance(KEY_PegDistance, -1000, 1000, 5) {
  SetManualStakeout(true);
  GetStakeModel()->Set("HideSHFK3", true);  // no list to step back in
  // Its map shows the job of the piles, also while control jobs are ticked.
  if (const ODM::DbDatabaseC* job = piles.GetDesignJob()) {
    using JobsT = ABL::AppSystemInfoC;
    const bool isDataJob = JobsT::Instance()->GetJobDatabase(JobsT::JM_DataJob) == job;
    GetStakeModel()->Set("DataJob", StringC::FromUtf8(job->GetInfo().GetDatabaseName()));
    GetStakeModel()->Set("DataDevice",
                         int(JobsT::Instance()->GetJobDevice(isDataJob ? JobsT::JM_DataJob : JobsT::JM_MeasJob)));
  }
  auto* model = dynamic_cast<STO::TPS::TpsStakeoutModelC*>(GetStakeModel());
  auto* dialog = AddDialog(DLG_STAKEOUT, std::make_unique<TpsStakeoutDialogC>(*this, model), false);
  SetActiveDialog(DLG_STAKEOUT, false);
  EnableQuickCode(dialog->GetQuickCodeSubject());
}
TpsStakeoutControllerC::~TpsStakeoutControllerC() = default;

ModelC& TpsStakeoutControllerC::GetPiles() const { return *m_piles; }
PileCatalogueC& TpsStakeoutControllerC::GetCatalogue() const { return m_catalogue; }
PileStakeModeT TpsStakeoutControllerC::GetPileMode() const { return m_mode; }
const SectionResultsC& TpsStakeoutControllerC::GetDifferences() const { return m_differences; }
double TpsStakeoutControllerC::GetPegDistance() const { return m_pegDistance.Value; }
void TpsStakeoutControllerC::SetPegDistance(double distance) {
  m_pegDistance.Value = distance;
  QTN_ASSERT(m_pegDistance.Store());
  RecomputeAndRefresh();
}

// ---- life

void TpsStakeoutControllerC::OnInitController() {
  AddController(CTL_CONFIG, std::make_unique<TpsConfigControllerC>(m_piles->GetConfigModel()), false);
  HostT::OnInitController();
  m_map = std::make_unique<PilesGsvHelperC>(*m_piles, *GetGsvCtrl(), PilesGsvHelperC::SHOW_AllPiles);
}

void TpsStakeoutControllerC::InitStakePoint() {
  m_piles->RestoreDesignPile();
  if (!m_piles->GetDesignPile().IsValid() && !m_piles->GetDesignPiles().GetAll().empty())
    m_piles->SetDesignPile(DesignPileC(m_piles->GetDesignPiles().GetAll().front()));
  m_onPiles.Attach(m_piles->GetSubject());
  TakeDesignPile();
}

void TpsStakeoutControllerC::OnControllerActivated() {
  HostT::OnControllerActivated();
  SetPileKeys();
}

void TpsStakeoutControllerC::OnControllerClosed(int result) {
  m_onPiles.Detach();
  HostT::OnControllerClosed(result);
}

void TpsStakeoutControllerC::OnActiveControllerClosed(int id, int result) {
  HostT::OnActiveControllerClosed(id, result);
  const auto* tools = dynamic_cast<ABLEx::ToolsMenuControllerC*>(GetController(id));
  const int chosen = tools && result == GUI::EC_KEY_CONT ? tools->GetSelectedId() : 0;
  if (tools) RemoveController(id);
  if (chosen == MENU_PositTelescope2D || chosen == MENU_PositTelescope3D) TurnToPosit(chosen == MENU_PositTelescope3D);
}

bool TpsStakeoutControllerC::ConfirmClose(bool esc) {
  if (!HostT::ConfirmClose(esc)) return false;
  if (!esc || m_mode == PSM_IntersectionToTerrain) return true;
  SetPileMode(PSM_IntersectionToTerrain);
  return false;
}

// ---- the pile

// The list may lack the current pile by now, and without its mark it is staked again.
void TpsStakeoutControllerC::OnPiles(int, int) {
  if (m_mode == PSM_ReferencePeg && !FindMark().IsValid()) SetPileMode(PSM_IntersectionToTerrain);
  if (m_taken.IsSameDesign(m_piles->GetDesignPile())) return RefreshResultControls();
  const bool isOther = m_taken.PointId != m_piles->GetDesignPile().PointId;
  const ODM::DbTechnicalPointRefC point = GetStakeModel()->GetStakePt();
  const bool isThere = point.IsValid() && point->GetDatabase() == m_piles->GetDesignJob();
  if (isOther && isThere && IsActive() && IsSightToStore()) {  // that one keeps its pile
    m_piles->SetDesignPile(m_taken);
    return RefreshResultControls();
  }
  TakeDesignPile();
  const bool isChosen = isOther && IsActive() && !IsStoring();  // a store turns by itself
  if (isChosen && GetMeasState() == TBL::SS_Ready) AutoPositTelescope();
}

void TpsStakeoutControllerC::TakeDesignPile() {
  m_taken = m_piles->GetDesignPile();
  m_nearestWanted = false;  // the user has chosen this one meanwhile
  TakeStakePoint(m_piles->GetDesignPoint(), m_piles->GetDesignJob(), m_taken.Name);
  DatabaseHelperC::StoreCurrentDesignPile(m_piles->GetDesignPoint());  // goes on there, also after a power cut
  UpdateGraphicsOrientation();
  RecomputeAndRefresh();
}

void TpsStakeoutControllerC::SetPileMode(PileStakeModeT mode) {
  m_mode = mode;
  using KindsT = GSV::ObjectTypeSetC;
  GetGsvCtrl()->GetSelection()->SetSelectableTypes(mode == PSM_ReferencePeg ? KindsT{} : KindsT{GSV::OT_Point});
  GetStakeDialog()->SetDialogTitle();
  RenewPegId();
  SetPileKeys();
  RecomputeAndRefresh();
}

// A peg has a running id, also where marks are called as their piles: else it would overwrite the mark, or move it.
StringC TpsStakeoutControllerC::NamePeg() { return m_mode == PSM_ReferencePeg ? StringC() : HostT::NamePeg(); }

// ---- computing

namespace {
// Neither upright nor level: where its axis is in plan depends on the height.
bool IsLeaning(const DesignPileC& pile) { return pile.IsValid() && !pile.IsVertical() && !pile.IsHorizontal(); }
}

void TpsStakeoutControllerC::CalcResults() {
  SDI::PositionC measured, target = GetStakeModel()->GetStakePos();
  GMP::Point3DC here;
  const bool isMeasured = GetMeasured(measured) && ABL::DBCommonFunctionsC::MapPosition2GeoPoint(measured, here);
  const DesignPileC& pile = m_piles->GetDesignPile();
  // Before the next distance the ground is as high as at the last one, at first as at the station: the telescope can
  // turn to peg and pile.
  if (isMeasured) m_ground = here;
  here = m_ground;
  if (here.IsEmpty()) GetStation(here);
  m_differences = {};
  if (pile.IsValid() && CalculateAxisDeviation(here, pile, m_differences)) {
    GMP::Point3DC there = m_differences.AxisPoint;
    if (m_mode == PSM_ReferencePeg) {
      GMP::Point3DC mark;
      SectionResultsC marked;
      if (ABL::DBCommonFunctionsC::MapTechPoint2GeoPoint(FindMark(), mark)) CalculateAxisDeviation(mark, pile, marked);
      const double along = marked.Along + m_pegDistance.Value;
      there = {pile.X + along * std::sin(pile.Direction), pile.Y + along * std::cos(pile.Direction), here.GetZ()};
      m_differences.LongitudinalDisplacement = along - m_differences.Along;
      m_differences.HeightDisplacement = GMP::NaN();
    } else if (!there.HasPlan()) {
      there = pile.GetBottom();  // of a level one
    }
    target.SetCoordinates(GMP::ToPosition(there).GetCoordinates());
    GetStakeModel()->SetStakePos(target);
  }
  if (!isMeasured) m_differences = {};
  const SDI::PositionC design = GetStakeModel()->GetStakePos();
  const bool isUnknown = isMeasured && IsLeaning(pile) && GMP::IsNAN(m_differences.LongitudinalDisplacement);
  if (isUnknown) GetStakeModel()->SetStakePos({});  // no differences are better than those to the bottom
  HostT::CalcResults();
  if (isUnknown) GetStakeModel()->SetStakePos(design);
  if (!isMeasured) return;
  const ABL::DoubleValueC height(-m_differences.HeightDisplacement);
  MAT::StakeCalcResultC shown = GetStakeCalculator()->GetResults();
  shown.SetDeltaHt(height);
  GetStakeCalculator()->SetResults(shown);
  GetStakeModel()->SetDeltaHt(height);
}

// The map computes anew, and knows no axis.
void TpsStakeoutControllerC::UpdateGraphics(GSV::GeospatialViewCtrlC* map) {
  HostT::UpdateGraphics(map);
  CalcResults();
}

void TpsStakeoutControllerC::UpdateGraphicsOrientation() {
  const GMP::LineC line = m_piles->GetDesignPile().GetStakeAlignmentLine();
  if (m_piles->GetConfigModel().GetOrientation() != STO::OR_App) return HostT::UpdateGraphicsOrientation();
  if (line.IsEmpty()) return;
  QTN_ASSERT(GetStakeCalculator()->SetAlignment(line));
  GetStakeCalculator()->SetOrientationMode(MAT::StakeCalculatorC::OM_Alignment);
}

void TpsStakeoutControllerC::RefreshResultControls() {
  HostT::RefreshResultControls();
  GUI::BaseDialogC* info = GetStakeDialog() ? GetStakeDialog()->GetDialogForId(PAGE_App) : nullptr;
  if (info) info->RefreshControls();
}

// ---- storing

bool TpsStakeoutControllerC::CheckDifferences() {
  if (!m_piles->GetDesignPile().IsValid()) {
    GUI::ShowHostMessage(HOST_EnterValueFor, 0, Text(P_PLS_PILE));
    return false;
  }
  if (GetStakeModel()->GetDelta2D().Valid || !IsLeaning(m_piles->GetDesignPile())) return HostT::CheckDifferences();
  GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(M_PLS_STAKE_NO_HEIGHT));
  return false;
}

const ODM::DbTechnicalPointRefC& TpsStakeoutControllerC::FindMark() {
  return m_mark.Find(SDI::PositionC::CCF_Measured | SDI::PositionC::CCF_Averaged);
}

void TpsStakeoutControllerC::WriteRecord(const ODM::DbTechnicalPointRefC& point) {
  using VariantC = ODM::DbVariantC;
  const bool isPeg = m_mode == PSM_ReferencePeg;
  ODM::DbDatabaseC& job = *point->GetDatabase();
  const auto application = DatabaseHelperC::CreateApplication(job, L"PilesStakeRes");
  const auto record =
      DatabaseHelperC::CreateRecord(job, isPeg ? "PilesStakePegRes" : "PilesStakeRes", application, point);
  ODM::DbGenericResultAccessorC fields(&*record);
  fields.SetNumber("ActChainage", m_differences.Along, VariantC::U_Length);
  fields.SetNumber("ActLonDif", m_differences.LongitudinalDisplacement, VariantC::U_Length);
  fields.SetNumber("ActTrvDif", m_differences.TransverseDisplacement, VariantC::U_Length);
  fields.SetNumber("ActHgtDif", m_differences.HeightDisplacement, VariantC::U_Length);
  fields.SetText("PileStakeType", isPeg ? L"ReferencePeg" : L"IntersectionToTerrain");
  if (isPeg) {
    if (const auto& mark = FindMark(); mark.IsValid()) fields.StoreValue("PileStakeRef", VariantC(mark));
    fields.SetNumber("DefDistRefPeg", m_pegDistance.Value, VariantC::U_Length);
  }
  DatabaseHelperC::WriteDesignFields(fields, m_piles->GetDesignPile());
}

bool TpsStakeoutControllerC::StorePointResults(const ODM::DbPointResultRefC& result) {
  const auto point = result.IsValid() ? result->GetTechnicalPoint() : ODM::DbTechnicalPointRefC();
  if (!QTN_ASSERT(point.IsInDB())) return false;
  const bool isPeg = m_mode == PSM_ReferencePeg;
  if (isPeg) GetStakeModel()->SetStakePt({}, nullptr);  // the pile is staked by its own point alone
  const bool isStored = ABL::WriteToJob(point->GetDatabase(), [&] {
    WriteRecord(point);
    return HostT::StorePointResults(result);
  });
  if (isPeg) GetStakeModel()->SetStakePt(m_piles->GetDesignPoint(), m_piles->GetDesignJob());
  if (isStored && !isPeg) m_mark = point;
  return isStored;
}

bool TpsStakeoutControllerC::UpdateStakePoint() {
  if (m_mode == PSM_ReferencePeg) return true;
  if (!HostT::UpdateStakePoint()) return false;
  m_piles->OnPileStaked(m_piles->GetDesignPile().PointId);
  return true;
}

bool TpsStakeoutControllerC::AskForReferencePeg() const {
  const DesignPileC& pile = m_piles->GetDesignPile();
  if (!pile.IsValid()) return false;
  const StringC peg = Text(K_PLS_REFERENCE),
                direction = GUI::Value2String(pile.Direction, GUI::ComboLineCtrlC::IC_AngleHz, true);
  const StringC text =
      pile.IsVertical()
          ? Text(M_PLS_STAKE_UPRIGHT, peg, direction)
          : Text(M_PLS_STAKE_MSG_INFO, GUI::Value2String(pile.ZenithAngle, GUI::ComboLineCtrlC::IC_Angle, true),
                 direction, peg);
  GUI::MessageDialogC question;
  question.SetType(GUI::MessageDialogC::MT_Info, 0);
  question.SetText(text);
  question.SetButtons(GUI::MessageDialogC::MBR_Ok);
  question.SetFunctionKey(GUI::FK6, peg, nullptr);
  return question.DoModal() == GUI::FK6;
}

bool TpsStakeoutControllerC::SelectNextPoint() {
  if (m_mode == PSM_ReferencePeg) {
    SetPileMode(PSM_IntersectionToTerrain);
  } else if (AskForReferencePeg()) {
    SetPileMode(PSM_ReferencePeg);
    return true;
  }
  const bool goesOn = m_piles->GetConfigModel().GetClosestPt() == STO::Yes;
  return goesOn && FindMark().IsValid() && SelectNearest(m_mark.Get()->GetPosition(), true);
}

bool TpsStakeoutControllerC::SelectNearest(const SDI::PositionC& from, bool skipStaked) {
  GMP::Point3DC place;
  DesignPileC nearest;
  if (!ABL::DBCommonFunctionsC::MapPosition2GeoPoint(from, place) ||
      !m_piles->FindNearestDesignPile(place, skipStaked, nearest))
    return false;
  if (nearest.PointId != m_piles->GetDesignPile().PointId) m_piles->SetDesignPile(nearest);
  return true;
}

// Piles are no points for the host: it has nothing to choose.
bool TpsStakeoutControllerC::FindClosestStakePoint(const SDI::PositionC& from, bool skipStaked,
                                                   ODM::DbTechnicalPointRefC&) {
  if (m_mode == PSM_IntersectionToTerrain) SelectNearest(from, skipStaked);
  return false;
}

// ---- keys

void TpsStakeoutControllerC::SetMeasFunctionKeys(TBL::SurveyStateT state) {
  HostT::SetMeasFunctionKeys(state);
  SetPileKeys();
}
void TpsStakeoutControllerC::SetPileKeys() {
  if (m_mode == PSM_ReferencePeg)
    RemoveFunctionKey(GUI::FK5);
  else
    SetFunctionKey(GUI::FK5, Text(K_PLS_NEAREST), this);
  SetFunctionKey(GUI::SHFK6, HostText(HOST_Tools), this);
  RefreshFunctionKeys();
}

// The bottom lies deep in the ground: where the pole will stand, only a measurement tells.
void TpsStakeoutControllerC::OnF4Pressed() {
  SDI::PositionC measured;
  TurnToPosit(m_piles->GetDesignPile().IsHorizontal() || GetMeasured(measured));
}

void TpsStakeoutControllerC::OnF5Pressed() {
  if (m_mode == PSM_ReferencePeg) return;
  m_nearestWanted = true;
  if (GetMeasState() == TBL::SS_Ready && !StartDist()) m_nearestWanted = false;  // else distances come already
}

void TpsStakeoutControllerC::OnDistMeasMethodEvent(int event, int op) {
  HostT::OnDistMeasMethodEvent(event, op);
  constexpr int distance = 1;
  SDI::PositionC measured;
  if (op != distance || event == ABL::OE_Start || !std::exchange(m_nearestWanted, false)) return;
  if (event == ABL::OE_Success && GetMeasured(measured)) SelectNearest(measured, false);
}

void TpsStakeoutControllerC::OnSHF6Pressed() {
  QTN_ASSERT(Run(CTL_ToolsMenu, [] {
    auto menu = std::make_unique<ABLEx::ToolsMenuControllerC>(PLS_APP_ID);
    menu->RefreshItem(MENU_PositTelescope2D, "PositionOnly", HostText(HOST_TurnToPosition), nullptr);
    menu->RefreshItem(MENU_PositTelescope3D, "PositionHeight", HostText(HOST_TurnToPositionAndHeight), nullptr);
    return menu;
  }));
}
}
