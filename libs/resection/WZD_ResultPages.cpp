#include "WZD_ResultPages.h"

#include "app/HostNumbers.h"
#include "app/JobHelper.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "brannlib/survey/instrument/TBLEx_InstrumentHeight.h"
#include "gui/Config.h"
#include "gui/Message.h"
#include "gui/TableDialog.h"
#include "gui/ValueText.h"

namespace WZD {
namespace {
using LineC = GUI::ComboLineCtrlC;
using M = ResectionResultsModel;
constexpr int DLG_Page = 1;

StringC TextOf(unsigned usage) {
  switch (usage) {
    case U_Both:
      return L"3D";
    case U_Position:
      return L"2D";
    case U_Height:
      return L"1D";
    case U_HzOnly:
      return L"Hz only";
    case U_DistOnly:
      return L"Dist only";
    default:
      return HostText(HOST_No);
  }
}
}

// ---- what they share

ResultsPageBaseC::ResultsPageBaseC(ResectionResultsModel& model) : m_model(model) {
  QTN_ASSERT(SetModel(&model));
  m_onResults.Attach(model.GetResultsSubject());
}

void ResultsPageBaseC::OnInitController() {
  GControllerC::OnInitController();
  m_onSettings.Attach(GUI::ConfigC::Instance()->GetSubject());
}

GUI::StandardDialogC* ResultsPageBaseC::AddLines() {
  auto* dialog = AddDialog(DLG_Page, std::make_unique<GUI::StandardDialogC>());
  QTN_ASSERT(dialog && SetActiveDialog(DLG_Page, false));
  return dialog;
}

// The lines stand above that of the height.
void ResultsPageBaseC::PutInPlanOrder(GUI::StandardDialogC& dialog, int easting, int northing, int height) {
  const auto [first, second] = GUI::InPlanOrder(dialog.GetCtrl(easting), dialog.GetCtrl(northing));
  for (GUI::CtrlC* line : {first, second}) {
    dialog.RemoveCtrl(line);
    dialog.InsertBeforeCtrl(dialog.GetCtrl(height), line);
  }
  dialog.Group(first, dialog.GetCtrl(height));
}

GUI::ComboLineCtrlC* ResultsPageBaseC::AddOutput(GUI::StandardDialogC& dialog, int item, int kind, unsigned caption) {
  LineC* line = GUI::AddOutput(dialog, kind, HostText(caption));
  line->SetId(item);
  return line;
}

void ResultsPageBaseC::ShowKey(int key, bool isThere, unsigned caption) {
  if (isThere)
    SetFunctionKey(key, HostText(caption), this);
  else
    RemoveFunctionKey(key);
  RefreshFunctionKeys();
}

// ---- results

ResultsPageC::ResultsPageC(ResectionResultsModel& model, int robustFrom)
    : ResultsPageBaseC(model), m_robustFrom(robustFrom) {}

void ResultsPageC::OnInitController() {
  ResultsPageBaseC::OnInitController();
  m_dialog = AddLines();
  GUI::StandardDialogC& dialog = *m_dialog;
  for (const auto& [item, caption] :
       {std::pair(M::MI_Easting, HOST_Easting), {M::MI_Northing, HOST_Northing}, {M::MI_Height, HOST_Height}})
    AddOutput(dialog, item, LineC::IC_Distance, unsigned(caption));
  AddOutput(dialog, M::MI_NewOrientation, LineC::IC_AngleHz, HOST_NewOrientation);
  OnSettings();
  m_applyHeight = dialog.AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>());
  m_applyHeight->SetId(M::MI_ApplyComputedHeight);
  m_applyHeight->SetText(HostText(HOST_UseTheComputedHeight));
  std::shared_ptr<ABL::BusinessI> business;
  if (ABL::BusinessContainerC::Instance()->GetBusiness(ABL::BUSINESS_TPS_POSITION, business))
    m_telescope = std::dynamic_pointer_cast<ABL::TpsPositionHelperI>(business);
  OnResults();
}

// The user's order of coordinates, and his word for directions.
void ResultsPageC::OnSettings() {
  const bool isBearing = GUI::ConfigC::Instance()->GetDirectionFormat() >= 3;
  m_dialog->GetCtrlAs<LineC>(M::MI_NewOrientation)
      ->SetCaption(HostText(isBearing ? HOST_Bearing : HOST_NewOrientation));
  PutInPlanOrder(*m_dialog, M::MI_Easting, M::MI_Northing, M::MI_Height);
}

void ResultsPageC::OnResults() {
  const ResectionResults& results = *m_model.GetResection()->Results();
  if (m_applyHeight) m_applyHeight->SetEnabled(results.IsHeightValid());
  const bool mayBeRobust = !results.IsHelmert() && int(m_model.GetResection()->Targets()->Count()) >= m_robustFrom;
  ShowKey(GUI::FK3, mayBeRobust, m_model.GetWeightingRobust() ? HOST_RobustOff : HOST_RobustOn);
  ShowKey(GUI::FK4, results.FoundTwoSolutions(), HOST_OtherSolution);
}

void ResultsPageC::OnPageShown() {
  if (!m_telescope) return;
  m_onTurned.Detach();
  m_onTurned.Attach(m_telescope->GetSubject());
  m_telescope->Start();
  m_model.UpdateResultItems();  // it may have been turned meanwhile
}
void ResultsPageC::OnPageHidden() {
  if (!m_telescope) return;
  m_telescope->Stop();
  m_onTurned.Detach();
}
void ResultsPageC::OnTurned(int event, int value) {
  TPI::MeasDataC now;
  if (m_telescope->GetMeasurement(event, value, now)) m_model.UpdateOrientationItem(now.GetAzimuth());
}

void ResultsPageC::OnF3Pressed() {
  m_model.SetWeightingRobust(!m_model.GetWeightingRobust());
  m_model.CalculateResection();
}
void ResultsPageC::OnF4Pressed() {
  Resection& resection = *m_model.GetResection();
  if (resection.IsSecondSolutionSelected() ? resection.SelectFirstSolution() : resection.SelectSecondSolution())
    m_model.UpdateResultItems();
}

// ---- station

StationPageC::StationPageC(ResectionResultsModel& model, bool editStationId)
    : ResultsPageBaseC(model), m_editStationId(editStationId) {}

void StationPageC::OnInitController() {
  ResultsPageBaseC::OnInitController();
  GUI::StandardDialogC& dialog = *AddLines();
  m_stationId = AddOutput(dialog, M::MI_StationId, LineC::IC_String, HOST_StationId);
  m_stationId->GetStringInputCtrl()->SetCharsCountMax(ODM::DbAbstractPointC::MAX_POINT_ID_SIZE);
  m_stationId->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId);
  if (m_editStationId) {
    m_stationId->SetCtrlState(LineC::CS_ReadWrite);
    m_stationId->SetEmptyAllowed(false);
  }
  m_instrumentHeight = dialog.AddCtrl(std::make_unique<TBLEx::InstrumentHeightCtrl>(&dialog, int(GUI::FK3)));
  m_instrumentHeight->SetId(M::MI_InstrumentHeight);
  dialog.Group(M::MI_StationId, M::MI_InstrumentHeight);
  m_codes->SetCodeText(m_model.GetPointCode());
  auto code = ABL::ControlFactoryContainerC::Instance()->Create(ABL::LINE_CODE, m_codes.p);
  code->SetId(M::LINE_Code);
  m_code = dialog.AddCtrl(std::move(code));

  m_applyScale = dialog.AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>());
  m_applyScale->SetId(M::MI_ApplyComputedScale);
  m_applyScale->SetText(HostText(HOST_ApplyTheComputedScale));
  const std::tuple<int, unsigned, int> scales[] = {
      {M::MI_ComputedScalePpm, HOST_ComputedPpm, 1}, {M::MI_CurrentScalePpm, HOST_CurrentPpm, 1},
      {M::MI_NewScalePpm, HOST_NewPpm, 1},           {M::MI_ComputedScale, HOST_ComputedScale, 12},
      {M::MI_CurrentScale, HOST_CurrentScale, 12},   {M::MI_NewScale, HOST_NewScale, 12}};
  for (const auto& [item, caption, decimals] : scales) {
    m_scales[item] = AddOutput(dialog, item, LineC::IC_Float, caption);
    m_scales[item]->GetValueInputCtrl()->SetDecimalPlaces(decimals);
  }
  dialog.Group(M::MI_ApplyComputedScale, M::MI_NewScale);
  SetFunctionKey(GUI::FK4, HostText(HOST_Scale), this);
  ShowScale();
}

void StationPageC::ShowScale() {
  if (!m_applyScale) return;
  const bool isComputed = m_model.GetResection()->GetCalculateScale(), ppm = m_model.GetDisplayPpm();
  m_applyScale->SetHidden(!isComputed);
  for (const auto& [item, line] : m_scales) {
    const bool isPpm = item == M::MI_ComputedScalePpm || item == M::MI_CurrentScalePpm || item == M::MI_NewScalePpm;
    const bool isCurrent = item == M::MI_CurrentScalePpm || item == M::MI_CurrentScale;
    line->SetHidden(isPpm != ppm || !(isComputed || isCurrent));
  }
  ShowKey(GUI::FK5, true, ppm ? HOST_Factor : HOST_Ppm);
}

void StationPageC::OnUserEvent(int event, int id) {
  if (id == M::MI_InstrumentHeight) {
    if (event != GUI::CE_EditEnd) return;
    if (m_instrumentHeight->IsEmpty())  // the height that counts comes back
      m_instrumentHeight->GetValueInputCtrl()->SetValue(m_model.GetInstrumentHeight());
    else
      m_model.SetInstrumentHeight(m_instrumentHeight->GetValueInputCtrl()->GetValue());
  } else if (id == M::MI_StationId) {
    if (event == GUI::CE_EditEnd) TakeStationId();
  } else if (id == M::LINE_Code) {
    const StringC code = m_code->GetShownText();
    if (event == GUI::CE_SelectionChanged || event == GUI::CE_EditEnd)
      m_model.SetPointCode(code == HostText(HOST_None) ? StringC() : code, true);
  } else {
    ResultsPageBaseC::OnUserEvent(event, id);
  }
}

void StationPageC::TakeStationId() {
  const StringC id = m_stationId->GetStringInputCtrl()->GetString();
  if (id == m_model.GetStationId()) return;
  const ABL::JobHelperRefC job;
  const bool exists = job.GetDatabase() && !job.GetDatabase()->FindPoint(id).IsNull();
  if (!id.IsEmpty() && !exists) {
    m_model.SetItemVal(M::MI_StationId, id);
    return;
  }
  m_stationId->GetStringInputCtrl()->SetString(m_model.GetStationId());
  if (exists)
    GUI::ShowHostMessage(MESSAGE_ExistsAlready, 0, id);
  else
    GUI::ShowHostMessage(MESSAGE_NoStationId);
}

void StationPageC::OnF4Pressed() {
  QTN_ASSERT(Run(ABL::CTL_SCALE, [] { return ABL::ControllerFactoryContainerC::Instance()->Create(ABL::CTL_SCALE); }));
}
void StationPageC::OnActiveControllerClosed(int id, int result) {
  if (result == GUI::EC_KEY_CONT && !m_model.RefreshScale()) m_model.UpdateScaleItems();
  ResultsPageBaseC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  if (result == GUI::EC_KEY_QUIT) Close(result);
}
void StationPageC::OnF5Pressed() {
  m_model.SetDisplayPpm(!m_model.GetDisplayPpm());
  ShowScale();
}

// ---- quality

QualityPageC::QualityPageC(ResectionResultsModel& model) : ResultsPageBaseC(model) {}

void QualityPageC::OnInitController() {
  ResultsPageBaseC::OnInitController();
  m_dialog = AddLines();
  for (const auto& [item, caption] : {std::pair(M::MI_EastingSigma, HOST_StdEasting),
                                      {M::MI_NorthingSigma, HOST_StdNorthing},
                                      {M::MI_HeightSigma, HOST_StdHeight}})
    AddOutput(*m_dialog, item, LineC::IC_Distance, unsigned(caption));
  AddOutput(*m_dialog, M::MI_NewOrientationSigma, LineC::IC_Angle, HOST_StdOrientation);
  OnSettings();
}

void QualityPageC::OnSettings() {
  PutInPlanOrder(*m_dialog, M::MI_EastingSigma, M::MI_NorthingSigma, M::MI_HeightSigma);
}

// ---- targets

namespace {
enum ColT { CH_ErrorFlag, CH_PointId, CH_Use, CH_DeltaHz, CH_DeltaDist, CH_DeltaHeight, CH_DeltaEast, CH_DeltaNorth };
}

TargetsPageC::TargetsPageC(ResectionResultsModel& model, const ResectionResultsController::OptionsS& options,
                           std::function<void(ResectionTarget&)> usageChanged)
    : ResultsPageBaseC(model), m_options(options), m_usageChanged(std::move(usageChanged)) {}

void TargetsPageC::OnInitController() {
  ResultsPageBaseC::OnInitController();
  auto* dialog = AddDialog(DLG_Page, std::make_unique<GUI::TableDialogC>());
  m_table = dialog->SetTable(std::make_unique<GUI::ListMultiColCtrlC>());
  m_table->AddCol(HostText(HOST_PointId), CH_PointId);
  m_table->AddCol(HostText(HOST_ExclamationMark), CH_ErrorFlag);
  m_table->AddCol(HostText(HOST_Use), CH_Use);
  OnSettings();
  QTN_ASSERT(m_table->SetColSelection(0) && SetActiveDialog(DLG_Page, false));
  SetFunctionKey(m_options.usageKey, HostText(HOST_Use), this);
  if (m_options.remove) SetFunctionKey(GUI::FK4, HostText(HOST_Remove), this);
  ShowRows();
}

void TargetsPageC::Select(const ResectionTarget* target) {
  ResectionTargetList& targets = *m_model.GetResection()->Targets();
  for (size_t i = 0; i < targets.Count(); ++i)
    if (targets.Get(i).get() == target) m_selected = targets.Get(i);
  const auto row = std::find(m_rows.begin(), m_rows.end(), m_selected);
  if (row != m_rows.end()) m_table->SetSelectedId(int(row - m_rows.begin()));
}

void TargetsPageC::OnSettings() {
  m_table->RemoveColSelections();
  m_table->AddColSelection(CH_PointId, CH_Use, CH_ErrorFlag, CH_DeltaHz, CH_DeltaDist);
  const auto [first, second] = GUI::InPlanOrder(CH_DeltaEast, CH_DeltaNorth);
  m_table->AddColSelection(CH_PointId, CH_Use, CH_ErrorFlag, first, second);
  m_table->AddColSelection(CH_PointId, CH_Use, CH_ErrorFlag, CH_DeltaHeight);
}

void TargetsPageC::ShowUnits() {
  const auto show = [&](int col, unsigned caption, int kind) {
    const StringC unit = GUI::GetUnitText(kind);
    m_table->AddCol(unit.IsEmpty() ? HostText(caption) : HostText(caption) + L" " + unit, col);
  };
  show(CH_DeltaHz, HOST_DeltaHz, LineC::IC_Angle);
  show(CH_DeltaDist, HOST_DeltaDistance, LineC::IC_Distance);
  show(CH_DeltaHeight, HOST_DeltaHeight, LineC::IC_Distance);
  show(CH_DeltaEast, HOST_DeltaEasting, LineC::IC_Distance);
  show(CH_DeltaNorth, HOST_DeltaNorthing, LineC::IC_Distance);
}

void TargetsPageC::ShowRows() {
  if (!m_table) return;
  ShowUnits();
  ResectionTargetList& targets = *m_model.GetResection()->Targets();
  const ResectionResults& results = *m_model.GetResection()->Results();
  m_table->RemoveAllRows();
  m_rows.clear();
  for (size_t i = 0; i < targets.Count(); ++i) {
    const int row = int(i);
    m_rows.push_back(targets.Get(i));
    m_table->AddRow(row);
    const ResectionResults::ResidualsS& r = results.GetResiduals(i);
    const auto show = [&](int col, double value, int kind) {
      m_table->SetCellText(col, row, std::isnan(value) ? HostText(HOST_Dashes) : GUI::Value2String(value, kind));
    };
    m_table->SetCellText(CH_PointId, row, m_rows.back()->GetName());
    m_table->SetCellText(CH_Use, row, TextOf(m_rows.back()->GetUsage()));
    m_table->SetCellText(CH_ErrorFlag, row, r.outlier || r.heightOutlier ? L"!" : L"");
    show(CH_DeltaHz, r.direction, LineC::IC_Angle);
    show(CH_DeltaDist, r.distance, LineC::IC_Distance);
    show(CH_DeltaHeight, r.height, LineC::IC_Distance);
    show(CH_DeltaEast, r.east, LineC::IC_Distance);
    show(CH_DeltaNorth, r.north, LineC::IC_Distance);
  }
  if (std::find(m_rows.begin(), m_rows.end(), m_selected) == m_rows.end())
    m_selected = m_rows.empty() ? nullptr : m_rows.front();
  Select(m_selected.get());
}

void TargetsPageC::OnUserEvent(int event, int id) {
  const size_t row = size_t(m_table->GetSelectedId());
  if (event == GUI::EV_TableSelection && row < m_rows.size()) {
    m_selected = m_rows[row];
    m_selectionSubject.Notify(0, 0);
  }
  ResultsPageBaseC::OnUserEvent(event, id);
}

void TargetsPageC::OnF3Pressed() {
  if (m_options.usageKey == GUI::FK3) UseNext();
}
void TargetsPageC::OnF4Pressed() {
  if (m_options.usageKey == GUI::FK4)
    UseNext();
  else
    Remove();
}

void TargetsPageC::UseNext() {
  const auto target = GetSelected();
  if (!target) return;
  target->UseNext(m_model.GetParts(m_options.parts));
  m_usageChanged(*target);
  m_model.CalculateResection();
}

void TargetsPageC::Remove() {
  const auto target = GetSelected();
  if (!target || GUI::ShowHostMessage(MESSAGE_AskRemoveTarget) != GUI::MessageDialogC::MBR_Yes) return;
  const auto row = std::find(m_rows.begin(), m_rows.end(), target);
  if (row != m_rows.begin()) m_selected = row[-1];  // the first one might go with the next press
  m_model.GetResection()->Targets()->Remove(target.get());
  m_model.CalculateResection();
}
}
