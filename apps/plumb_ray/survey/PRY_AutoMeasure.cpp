#include "PRY_Texts.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "gui/Message.h"
#include "survey/PRY_VerticalPlumb.h"

// The automatic run. Nobody is there: it never asks, and what fails is tried again.
namespace PRY {
namespace {
constexpr int REPEATS_AT_ONCE = 2;

LOG::ChannelC& Log() { return UTLEx::ThisAppC::Log(); }
}

int MeasErrorHandler::HandleMeasError(int error, int source, int detail) {
  constexpr int ignored = 5;
  Log().Write(LOG::Info, "HandleMeasError %d, %d, %d", error, source, detail);
  return ignored;
}

void VerticalPlumbController::StartAutoMeasure() {
  Log().Write(LOG::Detail, "Automatic measure ON");
  m_errors.Activate();
  SetUnattended(true);
  GetMeasResults()->SetAveraging(false);
  m_keys.SetBlocked(true);
  GetTabbedDialog()->SetMessageText({});
  m_timer.StartRepeating(m_model->GetConfigModel().settings.interval);
  m_session.Save(true, m_model->GetReference(), m_sight);
  UpdateDisplay(GetMeasState());
  GUI::ShowInfo(Text(L_PRY_AUTO_START));
  OnAutoMeasureTimer(0, 0);
}

void VerticalPlumbController::OnAutoMeasureTimer(int, int) {
  if (!m_timer.IsRepeating()) return StartAutoMeasure();  // a run that goes on after it was cut off
  m_model->SetNextMeasTime(m_timer.GetDueTimeLocal());
  if (IsMeasuring()) {
    Log().Write(LOG::Detail, "Can not start a new measure when other is running. Increase the timer.");
  } else {
    Log().Write(LOG::Detail, "Automatic measure");
    m_sights.Begin([this] { MeasureByItself(); });
  }
  RefreshDialogs();
}

void VerticalPlumbController::MeasureByItself() {
  TakeAutomaticSettings();
  m_failures = 0;
  if (!MeasureAtLastPlace() && !ExecuteAll()) m_sights.End();
}

void VerticalPlumbController::TakeAutomaticSettings() {
  TPI::MeasConfigC config;
  if (m_userSettings || !config.Get()) return;  // without an instrument the next tick tries again
  m_userSettings.emplace().Keep(TBLEx::MeasConfigGuardC::Edm | TBLEx::MeasConfigGuardC::Atr);
  config.SetLowVisibility(1);
  config.SetEDMKind(TPI::MeasDataC::EK_IR);
  config.SetATRMode(TPI::MeasDataC::AM_On);
  config.SetEDMMode(TPI::MeasDataC::EM_Standard);
  QTN_ASSERT(config.Activate());
}

void VerticalPlumbController::StopAutoMeasure() {
  EndAutoMeasure();
  m_session.Save(false, m_model->GetReference(), m_sight);
  GUI::ShowInfo(Text(L_PRY_AUTO_STOP));
}

void VerticalPlumbController::EndAutoMeasure() {
  if (!IsAutoMeasuring()) return;
  Log().Write(LOG::Detail, "Automatic measure OFF");
  m_timer.Stop();
  if (IsMeasuring()) StopMeas();
  m_errors.Deactivate();
  SetUnattended(false);
  GetMeasResults()->SetAveraging(true);
  m_userSettings.reset();
  m_sights.End();
  m_model->SetNextMeasTime(-1);
  m_model->GetLog().Close();
  m_keys.SetBlocked(false);
  UpdateDisplay(GetMeasState());
  RefreshDialogs();
}

void VerticalPlumbController::OnTargetPointMeasFinished(int result) {
  Log().Write(LOG::Info, "OnTargetPointMeasFinished(%d)", result);
  MeasurementC::OnTargetPointMeasFinished(result);
  if (result == TBL::MR_Ok) m_failures = 0;
  if (result != TBL::MR_Fail || !m_timer.IsRepeating()) return m_sights.End();
  Log().Write(LOG::Detail, "Measurement error... %d", ++m_failures);
  if (m_failures <= REPEATS_AT_ONCE ? ExecuteAll() : m_failures == REPEATS_AT_ONCE + 1 && MeasureAtLastPlace()) return;
  m_sights.End();
  GUI::ShowInfo(Text(I_PRY_MEASURE_FAILED));
}

// Somebody may have turned the telescope away, also to another prism.
bool VerticalPlumbController::MeasureAtLastPlace() {
  if (!m_sight.IsKnown()) return false;
  using namespace TBL;
  MeasMethodC method{STEP_TurnToFace1, STEP_Measure, STEP_NeedDistance};
  if (MeasuresTwoFaces())
    for (const int step :
         {STEP_TakeFirstFace, STEP_ChangeFace, STEP_Measure, STEP_NeedDistance, STEP_TakeSecondFace, STEP_Finish})
      method.Add(step);
  method.Add(STEP_Record);
  method.SetAutomatic(1);
  return StartMeas(method, m_sight.GetHz(), m_sight.v);
}
}
