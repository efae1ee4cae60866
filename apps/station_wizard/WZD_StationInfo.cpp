#include "WZD_StationInfo.h"

#include "WZD_Texts.h"
#include "app/HostNumbers.h"
#include "app/JobHelper.h"
#include "app/Registry.h"
#include "brannlib/survey/instrument/TBLEx_InstrumentHeight.h"
#include "gui/Message.h"
#include "gui/StandardDialog.h"
#include "measure/IdGenerator.h"

namespace WZD {
namespace {
using LineC = GUI::ComboLineCtrlC;
using M = ResectionResultsModel;
enum { DLG_Dlg1 = 1, LINE_ControlJob = 23, HELP = 330, KIND_Station = 8, SCALE_DECIMALS = 12 };
enum SubControllerT { CTL_Scale = 1, CTL_Atmos = 2 };
}

StationInfoController::StationInfoController(AppModel& model) : m_model(model) { QTN_ASSERT(SetModel(&model)); }

void StationInfoController::OnInitController() {
  SetTitle(Text(T_WZD_STATION_INFO));
  auto* dialog = AddDialog(DLG_Dlg1, std::make_unique<GUI::StandardDialogC>());
  dialog->SetContext(HELP);
  const auto add = [&](std::unique_ptr<LineC> line, int id) {
    line->SetId(id);
    return dialog->AddCtrl(std::move(line));
  };
  m_stationId = add(std::make_unique<LineC>(LineC::IC_String), M::MI_StationId);
  m_stationId->SetCaption(HostText(HOST_StationId));
  m_stationId->GetStringInputCtrl()->SetCharsCountMax(ODM::DbAbstractPointC::MAX_POINT_ID_SIZE);
  m_stationId->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId);
  m_instrumentHeight =
      add(std::make_unique<TBLEx::InstrumentHeightCtrl>(dialog, int(GUI::FK3)), M::MI_InstrumentHeight);
  QTN_ASSERT(dialog->Group(m_stationId, m_instrumentHeight));
  auto* lines = ABL::ControlFactoryContainerC::Instance();
  m_code = add(lines->Create(ABL::LINE_CODE, m_codes.p), M::MI_PointCode);
  auto* job = add(lines->Create(ABL::LINE_DATA_JOB), LINE_ControlJob);
  m_controlJob = dynamic_cast<ABL::JobComboBoxC*>(job->GetInputCtrl());
  auto* scale = add(std::make_unique<LineC>(LineC::IC_Float), M::MI_CurrentScale);
  scale->SetCaption(HostText(HOST_CurrentScale));
  scale->GetValueInputCtrl()->SetDecimalPlaces(SCALE_DECIMALS);
  scale->SetCtrlState(LineC::CS_FocusUnable);
  QTN_ASSERT(m_controlJob && SetActiveDialog(DLG_Dlg1, false));
  ShowControlJob();

  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK4, HostText(HOST_Scale), this);
  SetFunctionKey(GUI::FK5, HostText(HOST_Atmosphere), this);
  GControllerC::OnInitController();
}

void StationInfoController::OnUserEvent(int event, int id) {
  if (id != M::MI_PointCode) return GControllerC::OnUserEvent(event, id);
  if (event != GUI::CE_SelectionChanged && event != GUI::CE_EditEnd) return;
  const StringC code = m_code->GetShownText();
  m_model.SetPointCode(code == HostText(HOST_None) ? StringC() : code, event == GUI::CE_SelectionChanged);
}

void StationInfoController::OnF1Pressed() {
  const StringC id = m_model.GetStationId();
  if (id.IsEmpty()) {
    GUI::ShowHostMessage(MESSAGE_NoStationId);
    m_stationId->SetFocus();
    return;
  }
  if (m_instrumentHeight->IsEmpty()) {
    GUI::ShowHostMessage(MESSAGE_MustNotBeEmpty, 0, m_instrumentHeight->GetCaption());
    m_instrumentHeight->SetFocus();
    return;
  }
  if (!ABL::CheckPointId(id, KIND_Station)) {
    m_stationId->SetFocus();
    return;
  }
  if (!TakeControlJob()) return;
  m_model.SetInstrumentHeight(m_instrumentHeight->GetValueInputCtrl()->GetValue());
  Close(GUI::EC_KEY_CONT);
}

// Without a data job the known points are those of the measuring job.
void StationInfoController::ShowControlJob() {
  auto* system = ABL::AppSystemInfoC::Instance();
  const auto mode = system->IsJobUsed(ABL::AppSystemInfoC::JM_DataJob) ? ABL::AppSystemInfoC::JM_DataJob
                                                                       : ABL::AppSystemInfoC::JM_MeasJob;
  if (const ODM::DbDatabaseInfoC* job = system->GetJobInfo(mode))
    m_controlJob->SetSelectedJobUnique(StringC::FromUtf8(job->GetDatabaseName()), system->GetJobDevice(mode));
}

// The user's data job changes only when he has chosen another one here.
bool StationInfoController::TakeControlJob() {
  const ODM::DbDatabaseInfoC* chosen = m_controlJob->GetSelectedDbInfo();
  ABL::JobHelperC now;
  const bool isTheSame =
      !chosen || (now.Open(ABL::JobHelperC::JUT_DataJob) && now.GetJobName() == chosen->GetJobName());
  return isTheSame || m_controlJob->Apply();
}

// ---- scale and atmosphere

void StationInfoController::ShowScreen(int id, int hostController) {
  QTN_ASSERT(Run(id, [=] { return ABL::ControllerFactoryContainerC::Instance()->Create(hostController); }));
}
void StationInfoController::OnF4Pressed() { ShowScreen(CTL_Scale, ABL::CTL_SCALE); }
void StationInfoController::OnF5Pressed() { ShowScreen(CTL_Atmos, ABL::CTL_ATMOSPHERE); }

void StationInfoController::OnActiveControllerClosed(int id, int result) {
  GControllerC::OnActiveControllerClosed(id, result);
  if (id == CTL_Scale && result == GUI::EC_KEY_CONT) m_model.UpdateCurrentScale();
  RemoveController(id);
  if (result == GUI::EC_KEY_QUIT) Close(result);
}
}
