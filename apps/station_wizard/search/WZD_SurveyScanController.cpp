#include "search/WZD_SurveyScanController.h"

#include "WZD_Texts.h"
#include "brannlib/survey/instrument/TBLEx_SetWalk.h"
#include "gui/Message.h"
#include "search/WZD_PrismSearch.h"

namespace WZD {
namespace {
constexpr double GON = ZETA::PI / 200, WINDOW_HZ = 1 * GON, WINDOW_V = 40 * GON;

struct ScanS {
  int bands;  // of TBL::PrismScanControllerC
  TextTokenT question, questionWithFilter;
};
ScanS GetScan(AppConfigModel::SearchMethodT method) {
  switch (method) {
    case AppConfigModel::SM_CentralUpper:
      return {1, M_WZD_SCAN_TARGETS_2BANDS, M_WZD_SCAN_AND_FILTER_TARGETS_2BANDS};
    case AppConfigModel::SM_CentralLower:
      return {2, M_WZD_SCAN_TARGETS_2BANDS, M_WZD_SCAN_AND_FILTER_TARGETS_2BANDS};
    case AppConfigModel::SM_AllBands:
      return {0, M_WZD_SCAN_TARGETS, M_WZD_SCAN_AND_FILTER_TARGETS};
    default:
      return {4, M_WZD_SCAN_TARGETS_1BAND, M_WZD_SCAN_AND_FILTER_TARGETS_1BAND};
  }
}

// Looks for the prism in a narrow window, and tells how that ended.
class AtrSearchController : public TBL::PrismSearchControllerC {
 public:
  AtrSearchController(int& event, int& error) : PrismSearchControllerC(0), m_event(event), m_error(error) {}

 protected:
  void OnSearchOperationEvent(int event, int value) override {
    m_event = event;
    m_error = value;
  }

 private:
  int &m_event, &m_error;
};
}

// ---- the scan

void SurveyScanController::OnStart() {
  const AppConfigModel& config = *GetAppModel().GetConfigModel();
  const ScanS scan = GetScan(config.SearchMethod);
  const StringC question = Text(config.AddTargetsToSFFilter ? scan.questionWithFilter : scan.question);
  if (!GUI::Ask(0, question)) {
    Close(GUI::EC_KEY_ESC);
    return;
  }
  StartScan();
}

void SurveyScanController::StartScan() {
  m_initialHz = GetTelescopeBearing();
  GetAppModel().GetSFTargets().clear();
  m_target = 0;
  auto scan = std::make_unique<TBL::PrismScanControllerC>(GetScan(GetAppModel().GetConfigModel()->SearchMethod).bands);
  QTN_ASSERT(AddController(CTL_PrismsScan, std::move(scan)) && SetActiveController(CTL_PrismsScan));
}

void SurveyScanController::OnScanClosed() {
  TPI::PrismSearchConfigC search;
  QTN_ASSERT(search.Get());
  std::vector<TBLEx::AimT> aims;
  for (const auto& [number, region] : search.GetRegions()) aims.push_back({region.hz, region.v});
  auto& targets = GetAppModel().GetSFTargets();
  for (const size_t i : TBLEx::OrderClockwise(aims, m_initialHz))
    targets.push_back(std::next(search.GetRegions().begin(), ptrdiff_t(i))->second);
  if (!targets.empty()) return VisitTarget();
  AskToContinue(M_WZD_SEARCH_NO_RESULTS) ? StartScan() : SwitchToManualMode();
}

// ---- one prism after the other

void SurveyScanController::VisitTarget() {
  UpdateDisplay(GetMeasState());
  const auto& targets = GetAppModel().GetSFTargets();
  if (m_target >= targets.size()) return OnScanCompleted();
  PositTelescope(targets[m_target].hz, targets[m_target].v);
}
void SurveyScanController::JumpToNextTarget() {
  if (IsManualMode()) return;
  ++m_target;
  VisitTarget();
}

void SurveyScanController::OnPositioned(bool there) {
  if (!there) return IsInterrupted() ? void() : JumpToNextTarget();
  QTN_ASSERT(m_searchBefore.Get());
  TPI::PrismSearchConfigC narrow = m_searchBefore;
  narrow.SetWorkingAreaMode(0);
  narrow.SetSearchWindowRangeHz(WINDOW_HZ);
  narrow.SetSearchWindowRangeV(WINDOW_V);
  QTN_ASSERT(narrow.Activate());
  QTN_ASSERT(AddController(CTL_PrismSearch, std::make_unique<AtrSearchController>(m_searchEvent, m_searchError)) &&
             SetActiveController(CTL_PrismSearch));
}

// Stopped by the user: he measures by hand, skips the prism, or leaves.
void SurveyScanController::OnSearchClosed() {
  QTN_ASSERT(m_searchBefore.Activate());
  UpdateDisplay(GetMeasState());
  if (m_searchEvent == ABL::OE_Success) {
    if (MeasuresByItself()) MeasureFound(true);
  } else if (m_searchEvent == ABL::OE_Fail) {
    if (IsTilted(m_searchError))
      OnTilted(m_searchError, false);
    else if (!IsInterrupted())
      JumpToNextTarget();
  }
}

void SurveyScanController::OnReflectorFailed(int error) {
  if (IsManualMode() || !MeasuresByItself() || IsTilted(error)) return SurveyControllerBase::OnReflectorFailed(error);
  if (!IsInterrupted()) JumpToNextTarget();
}
void SurveyScanController::Resume() {
  if (IsManualMode()) return;
  GetAppModel().GetSFTargets().empty() ? StartScan() : VisitTarget();
}

void SurveyScanController::OnScanCompleted() {
  SwitchToManualMode();
  ComputeAndClose();
}

// ---- keys and screens

void SurveyScanController::UpdateDisplay(TBL::SurveyStateT state) {
  SurveyControllerBase::UpdateDisplay(state);
  if (!IsManualMode() && m_target < GetAppModel().GetSFTargets().size())
    SetFunctionKey(GUI::FK4, HostText(HOST_Skip), this);
  else
    RemoveFunctionKey(GUI::FK4);
  RefreshFunctionKeys();
}
void SurveyScanController::OnF4Pressed() {
  if (!IsSightComing() && !IsMeasuring()) JumpToNextTarget();
}

void SurveyScanController::OnActiveControllerClosed(int id, int result) {
  SurveyControllerBase::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  if (id == CTL_PrismSearch) OnSearchClosed();
  if (id == CTL_PrismsScan) {
    const int error = TakeLastError();
    if (result == GUI::EC_KEY_CONT)
      OnScanClosed();
    else if (IsTilted(error))
      OnTilted(error, true);
    else
      Close(GUI::EC_KEY_ESC);
  }
}
}
