#include "link/IO_PeerSight.h"

#include "gui/Unattended.h"

namespace IO {
bool IsMeanToCome(const TBL::MeasurementC& screen) {
  return screen.GetMeasState() == TBL::SS_Averaging && TPI::Sensor()->IsTrackDistance();
}

// For a peer, who gets an answer and no box. The user is asked later whether the station still holds, as after a key of
// his own.
static bool IsInstrumentReady(TBL::MeasurementC& screen) {
  if (TBL::MeasurementC::CheckSensor(false)) return true;
  const GUI::UnattendedC silent(0);
  screen.CheckBeforeMeas();
  return false;
}

PeerSightC::PeerSightC(TBL::MeasurementC& screen, ComAdapter& link) : m_screen(screen), m_link(link) {
  m_errors.IgnoreSources({TBL::ES_Distance, TBL::ES_Lock, TBL::ES_Aiming});
  m_onEnded.Attach(m_ended);
  m_onSurvey.Attach(ABL::SurveyModelC::GetActiveSubject());
}

// Distances that keep coming are those of a survey in front, by now. A single one still comes here.
void PeerSightC::OnSurvey(int, int) {
  const bool isSingle = m_screen.GetMeasState() == TBL::SS_Ready && m_screen.IsMeasuring();
  if (isSingle || ABL::SurveyModelC::GetActive() == m_screen.GetSurveyModel()) return;
  m_screen.OnOperationDistEvent(ABL::OE_Stop, 1);
  m_screen.GetDistProcSubject().Notify(ABL::OE_Stop, 1);
}

bool PeerSightC::Begin(WhatT what, const std::function<bool()>& start) {
  if (m_screen.IsSightComing()) return m_waits = !m_screen.IsMeasuringPoint();  // a point goes on as it began
  const GUI::UnattendedC alone;                 // whether the station still holds is asked
  if (what == PS_Point) m_screen.FinishMeas();  // the user may have begun with two faces of another one
  m_errors.Activate();
  const bool isStarted = IsInstrumentReady(m_screen) && start();
  if (!isStarted) m_errors.Deactivate();
  m_faces = isStarted && what == PS_Point ? 2 : 0;
  return isStarted;
}

bool PeerSightC::Stop() {
  const bool isAsked = GUI::UnattendedC::IsActive();  // somebody may still say that it is to be stored
  if (m_screen.IsMeasuringPoint() && (!IsPoint() || isAsked)) return false;
  m_screen.StopMeas();
  return true;
}

bool PeerSightC::Store(const std::function<bool()>& store) {
  if (!IsPoint()) return store();
  const GUI::UnattendedC alone;  // an id that exists is asked about, and a point out of tolerance
  return m_screen.ValidateMeasData() && store();
}

bool PeerSightC::GoesOn() {
  if (m_waits) return OnEnded(), true;
  if (IsPoint() && m_screen.IsMeasuringPoint()) return true;  // what ended was stopped just before
  if (--m_faces > 0 && MeasureSecondFace()) return true;
  m_faces = 0;
  OnEnded();
  return false;
}

bool PeerSightC::MeasureSecondFace() {
  using namespace TBL;
  const GUI::UnattendedC alone;  // whether the station still holds is asked
  if (!m_screen.IsFirstFaceMeasured()) return false;
  return TPI::HasMotors() ? m_screen.StartMeas({STEP_Measure, STEP_NeedDistance, STEP_Record})
                          : m_screen.StartMeas({STEP_ChangeFace, STEP_Measure, STEP_NeedDistance, STEP_Record});
}
}
