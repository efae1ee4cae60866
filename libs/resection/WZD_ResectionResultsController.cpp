#include "resection/WZD_ResectionResultsController.h"

#include "WZD_ResultPages.h"
#include "base/HostTexts.h"
#include "gui/Message.h"
#include "resection/WZD_ResectionMapController.h"

namespace WZD {
ResectionResultsController::ResectionResultsController(ResectionResultsModel* model, MakeRecordsT makeRecords)
    : ResectionResultsController(model, std::move(makeRecords), OptionsS()) {}

ResectionResultsController::ResectionResultsController(ResectionResultsModel* model, MakeRecordsT makeRecords,
                                                       const OptionsS& options)
    : m_model(model), m_makeRecords(std::move(makeRecords)), m_options(options) {
  QTN_ASSERT(model && model->GetResection() && SetModel(model));
  m_onResults.Attach(model->GetResultsSubject());
}
ResectionResultsController::~ResectionResultsController() = default;

void ResectionResultsController::OnInitController() {
  SetTitle(HostText(HOST_Results));
  m_model->UpdateResultItems();
  AddPage(std::make_unique<ResultsPageC>(*m_model, m_options.robustFrom), HostText(HOST_Results));
  m_stationPage = AddPage(std::make_unique<StationPageC>(*m_model, m_options.editStationId), HostText(HOST_Station));
  AddPage(std::make_unique<QualityPageC>(*m_model), HostText(HOST_Quality));
  m_targetsPage = AddPage(
      std::make_unique<TargetsPageC>(*m_model, m_options, [this](ResectionTarget& target) { OnUsageChanged(target); }),
      HostText(HOST_Targets));
  if (m_options.map) {
    auto map = std::make_unique<ResectionMapController>(ResectionMapController::MM_Result, m_options.namesStations);
    QTN_ASSERT(map->SetModel(m_model.p));
    m_map = AddPage(std::move(map), HostText(HOST_Map));
    m_map->Select(m_model->GetResection()->Targets()->Get(0).get());  // as the table does
    m_onRow.Attach(m_targetsPage->GetSelectionSubject());
    m_onTapped.Attach(m_map->GetTappedSubject());
  }
  if (m_options.backKey) SetFunctionKey(GUI::FK5, HostText(HOST_Back), this);
  ShowAcceptKey();
  TabbedControllerC::OnInitController();
}

void ResectionResultsController::OnControllerActivated() {
  TabbedControllerC::OnControllerActivated();
  if (!std::exchange(m_wasOpened, true)) TellQuality();
}

// Known points and the scale may have been corrected meanwhile.
void ResectionResultsController::OnReturned() {
  const ResectionTargetList& targets = *m_model->GetResection()->Targets();
  bool isCorrected = false;
  for (size_t i = 0; i < targets.Count(); ++i) {
    if (!targets.Get(i)->ReadKnownPoint()) continue;
    targets.Get(i)->AdjustUsage(m_model->GetParts(m_options.parts));
    isCorrected = true;
  }
  if (!m_model->RefreshScale() && isCorrected) m_model->CalculateResection();
  m_targetsPage->ShowRows();
  TabbedControllerC::OnReturned();
}

void ResectionResultsController::OnActiveControllerClosed(int id, int result) {
  TabbedControllerC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) Close(result);
}

void ResectionResultsController::RefreshStationPage() {
  m_model->UpdateCurrentScale();
  m_model->UpdateScaleItems();
  if (m_stationPage) m_stationPage->ShowScale();
}

void ResectionResultsController::OnRowChosen(int, int) { m_map->Select(m_targetsPage->GetSelected().get()); }
void ResectionResultsController::OnTapped(int, int) { m_targetsPage->Select(m_map->GetSelected()); }

// ---- messages on opening

void ResectionResultsController::TellNotComputed() const {
  const bool failed = m_model->GetResection()->Results()->GetPositionStatus() == ResectionResults::RS_Failed;
  GUI::ShowHostMessage(failed ? MESSAGE_NoPosition : MESSAGE_TargetsBadlyPlaced);
}

void ResectionResultsController::TellQuality() const {
  if (!m_model->IsComputed()) return TellNotComputed();
  const Resection& resection = *m_model->GetResection();
  const ResectionResults& results = *resection.Results();
  const unsigned wanted = resection.GetComponents();
  double orientation, position, height;
  m_model->GetTolerances(orientation, position, height);
  const auto judge = [](bool inTolerance, bool isMarked, int outOfTolerance, int marked) {
    if (!inTolerance)
      GUI::ShowHostMessage(outOfTolerance);
    else if (isMarked)
      GUI::ShowHostMessage(marked);
  };
  if (results.FoundTwoSolutions()) GUI::ShowHostMessage(MESSAGE_TwoSolutions);
  if (wanted & Resection::C_Position)
    judge(results.IsPositionInTolerance(position), results.HasPositionWarnings(), MESSAGE_PositionOutOfTolerance,
          MESSAGE_PositionUncertain);
  if (wanted & Resection::C_Orientation)
    judge(results.IsOrientationInTolerance(orientation), results.HasOrientationWarnings(),
          MESSAGE_OrientationOutOfTolerance, MESSAGE_OrientationUncertain);
  if ((wanted & Resection::C_Height) && results.GetHeightObservationCount() > 0)
    judge(results.IsHeightInTolerance(height), results.HasHeightWarnings(), MESSAGE_HeightOutOfTolerance,
          MESSAGE_HeightUncertain);
  if ((wanted & Resection::C_Scale) && !results.IsScaleValid()) GUI::ShowHostMessage(MESSAGE_ScaleNotPlausible);
}

// ---- accepting

void ResectionResultsController::ShowAcceptKey() {
  if (m_model->IsComputed())
    SetFunctionKey(GUI::FK1, HostText(HOST_Set), this);
  else
    SetFunctionKey(GUI::FK1, StringC(), nullptr, false);
  RefreshFunctionKeys();
}

bool ResectionResultsController::ConfirmAccept() { return true; }
void ResectionResultsController::OnUsageChanged(ResectionTarget&) {}

StringC ResectionResultsController::GetAcceptedText() const {
  if (!m_model->GetResection()->Results()->IsPositionValid()) return HostText(HOST_OrientationSet);
  return HostText(m_model->TakesComputedHeight() ? HOST_StationHeightAndOrientationSet : HOST_StationAndOrientationSet);
}

void ResectionResultsController::OnF1Pressed() {
  enum { Accepted = 8004 };
  const Resection& resection = *m_model->GetResection();
  if (!m_model->IsComputed()) return;
  const bool lacksHeight = (resection.GetComponents() & Resection::C_Height) && m_model->GetApplyComputedHeight() &&
                           !resection.Results()->IsHeightValid();
  if (lacksHeight && GUI::ShowHostMessage(MESSAGE_AskKeepHeight) != GUI::MessageDialogC::MBR_Yes) return;
  if (!ConfirmAccept()) return;

  const std::unique_ptr<DbManager> records = m_makeRecords();
  switch (m_model->Accept(*records)) {
    case ResectionResultsModel::AC_NotComputed:
      return TellNotComputed();
    case ResectionResultsModel::AC_NotStored:
      GUI::ShowHostMessage(MESSAGE_DatabaseError, 0, records->GetError()->GetText());
      return;
    case ResectionResultsModel::AC_NotInForce:
      GUI::ShowHostMessage(MESSAGE_NoDistanceMeter);
      return;
    case ResectionResultsModel::AC_Done:
      StringC text = GetAcceptedText();
      if (const StringC& id = resection.GetSetupComputed().GetStationId(); id != m_model->GetStationId())
        text += L"\n" + HostText(HOST_StationId) + L": " + id;  // another point has the one that was typed
      GUI::ShowMessage(GUI::MessageDialogC::MT_Info, Accepted, text);
      Close(GUI::EC_KEY_CONT);
  }
}

void ResectionResultsController::OnF5Pressed() {
  if (m_options.backKey) Close(GUI::EC_KEY_ESC);
}
}
