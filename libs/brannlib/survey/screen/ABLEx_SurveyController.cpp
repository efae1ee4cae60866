#include "brannlib/survey/screen/ABLEx_SurveyController.h"

#include "app/AppConfig.h"
#include "app/AppSystemInfo.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"

namespace ABLEx {
namespace {
constexpr int NOTICE_MeasureOrStore = 1;
}

SurveyControllerC::SurveyControllerC(const SurveySetupT& setup) : m_setup(setup) {
  if (!m_setup.AppId) m_setup.AppId = int(UTLEx::ThisAppC::Id());
  SDI::VersionC version;
  if (!m_setup.Version && QTN_ASSERT(ABL::AppConfigModelC::ReadAppVersion(m_setup.AppId, version)))
    m_setup.Version = version.GetNumber();
}

SurveyTabbedDialog* SurveyControllerC::GetSurveyDialog() const {
  return dynamic_cast<SurveyTabbedDialog*>(GetTabbedDialog());
}
GSV::GeospatialViewCtrlC* SurveyControllerC::GetMapCtrl() const {
  return dynamic_cast<GSV::GeospatialViewCtrlC*>(GetTabbedDialog()->GetMapCtrl());
}

// ---- life

void SurveyControllerC::OnInitController() {
  if (QTN_ASSERT(ReplaceTabbedDialog(CreateSurveyDialog()))) {
    SurveyTabbedDialog& dialog = *GetSurveyDialog();
    m_dialogNotices.Attach(dialog.GetNotifySubject());
    if (dialog.SetSurveyModel(GetSurveyModel())) {
      AddOwnPages(dialog);
      dialog.AddPages(CreateMap(), m_setup.Masks, m_setup.CodingPage);
    }
  }
  TabbedControllerC::OnInitController();
}

void SurveyControllerC::OnControllerActivated() {
  TakeRecord();
  m_positions.Detach();  // the app may have given another survey model
  m_positions.Attach(dynamic_cast<ABL::SurveyModelPositionI&>(*GetSurveyModel()).GetPositionSubject());
  m_isOpen = true;
  m_part->Activate();
  TabbedControllerC::OnControllerActivated();
}

void SurveyControllerC::OnReturned() {
  TakeRecord();
  RefreshScreen();
  if (SurveyTabbedDialog* dialog = GetSurveyDialog()) dialog->KeepBegun();
  TabbedControllerC::OnReturned();
}

void SurveyControllerC::OnControllerClosed(int result) {
  m_isOpen = false;
  m_positions.Detach();
  if (m_part) m_part->Deactivate(result);
  m_record.Reset();
  TabbedControllerC::OnControllerClosed(result);
}

void SurveyControllerC::TakeRecord() {
  if (m_setup.RecordName.IsEmpty() || (m_record.IsValid() && m_record->GetDatabase() == ABL::GetMeasJob())) return;
  m_record = m_part->CreateRecord();
  if (!m_record.IsValid()) return;  // the card may be full: the next store tries again, and tells it
  m_part->GetResults().SetApplication(m_record);
  TakeReference(m_record);
}

void SurveyControllerC::BeginRun() {
  m_record.Reset();
  TakeRecord();
}

void SurveyControllerC::RefreshScreen() {
  if (!m_isOpen) return;
  RefreshSurveyScreen();
  RefreshFunctionKeys();
}

// ---- keys and notices

void SurveyControllerC::OnF1Pressed() { m_part->Press(GUI::FK1); }
void SurveyControllerC::OnF2Pressed() { m_part->Press(GUI::FK2); }
void SurveyControllerC::OnF3Pressed() { m_part->Press(GUI::FK3); }
void SurveyControllerC::OnSHF2Pressed() {
  if (auto* map = GetMapCtrl()) map->OnSHF2Pressed();
}
void SurveyControllerC::OnSHF3Pressed() { m_part->Press(GUI::SHFK3); }
void SurveyControllerC::OnSHF5Pressed() { m_part->Press(GUI::SHFK5); }
void SurveyControllerC::OnSHF6Pressed() {
  if (m_setup.Tools.empty()) return;
  if (m_part->ShowTools(GetController(m_setup.ToolsId))) QTN_ASSERT(SetActiveController(m_setup.ToolsId, true));
}

void SurveyControllerC::OnDialogNotice(int event, int) {
  if (event == NOTICE_MeasureOrStore) m_part->MeasureOrStore();
}

void SurveyControllerC::OnPosition(int, int) {
  if (m_isStoring) return;
  const auto& position = dynamic_cast<ABL::SurveyModelPositionI&>(*GetSurveyModel()).GetPosition();
  const bool isThere = position.GetNumOfDimensions() > 0;
  if (std::exchange(m_hasPoint, isThere) || isThere) UpdateCurrentPoint(position, false);
}

void SurveyControllerC::DropStoredPoint() {
  if (std::exchange(m_hasPoint, false)) UpdateCurrentPoint({}, false);
}

bool SurveyControllerC::IsPointUnderWay() const { return m_part->IsUnderWay(); }
bool SurveyControllerC::HasToWait() const {
  if (IsPointUnderWay()) GUI::ShowInfo(HostText(HOST_PointToCome));
  return IsPointUnderWay();
}
void SurveyControllerC::ForNextPoint(std::function<void()> choose) {
  IsPointUnderWay() ? m_choices.push_back(std::move(choose)) : choose();
}

// ---- closing

void SurveyControllerC::OnActiveDialogClosed(int id, int result) {
  if (!m_part->OnDialogClosed(id, result)) TabbedControllerC::OnActiveDialogClosed(id, result);
}

void SurveyControllerC::OnActiveControllerClosed(int id, int result) {
  TabbedControllerC::OnActiveControllerClosed(id, result);
  if (id != m_setup.ToolsId && id != m_setup.AverageId) return;
  RemoveController(id);
  if (id == m_setup.AverageId) m_part->CloseAfterOnePoint();
}

bool SurveyControllerC::ConfirmClose(bool esc) {
  if (!esc) return m_part->MayQuit();
  return !m_part->StopOnBack() && TabbedControllerC::ConfirmClose(esc) && OnBack();
}

// ---- hooks

std::unique_ptr<SurveyTabbedDialog> SurveyControllerC::CreateSurveyDialog() {
  return std::make_unique<SurveyTabbedDialog>(m_setup.AppId);
}
void SurveyControllerC::AddOwnPages(SurveyTabbedDialog&) {}
std::unique_ptr<GSV::GeospatialViewCtrlC> SurveyControllerC::CreateMap() {
  auto map = std::make_unique<GSV::GeospatialViewCtrlC>();
  QTN_ASSERT(SetUpSurveyMap(*map));
  return map;
}
void SurveyControllerC::TakeReference(const ODM::DbApplicationRefC&) {}
void SurveyControllerC::RefreshSurveyScreen() {}
void SurveyControllerC::UpdateCurrentPoint(const SDI::PositionC&, bool) {}
bool SurveyControllerC::CheckStore() { return true; }
bool SurveyControllerC::ShowsQuickCode() const { return false; }
bool SurveyControllerC::OnStorePrepared(ABL::MeasResultsC&) { return true; }
bool SurveyControllerC::StoreMeasuredPoint(const ODM::DbTechnicalPointRefC&, const ODM::DbApplicationRefC&) {
  return true;
}
void SurveyControllerC::OnStored(ABL::MeasResultsC&) {}
void SurveyControllerC::RefreshTool(ToolsMenuControllerC&, int) {}
bool SurveyControllerC::OnBack() { return true; }

StoreStepsT SurveyControllerC::GetStoreSteps() {
  TakeRecord();  // the job may have refused it when the screen was opened
  StoreStepsT steps;
  steps.Check = [this] {
    UpdateCurrentPoint(dynamic_cast<ABL::SurveyModelPositionI&>(*GetSurveyModel()).GetPosition(), true);
    return CheckStore();
  };
  steps.Prepared = [this](ABL::MeasResultsC& results) { return OnStorePrepared(results); };
  steps.Write = [this](ABL::MeasResultsC& results) { return StoreMeasuredPoint(results.GetTechPointRef(), m_record); };
  steps.Stored = [this](ABL::MeasResultsC& results) { OnStored(results); };
  steps.Dialog = GetSurveyDialog();
  steps.ResultKind = m_setup.ResultKind;
  return steps;
}
}
