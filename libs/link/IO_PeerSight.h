#pragma once
#include "brannlib/survey/instrument/TBLEx_MeasErrorHandler.h"
#include "link/IO_ComAdapter.h"
#include "measure/TblMeasurement.h"

namespace IO {
bool IsMeanToCome(const TBL::MeasurementC&);  // the distance that came is one of several

// What a peer measures on a screen of the user. Nobody may stand at the instrument: what fails is the peer's answer,
// and no box. With two faces the user starts the second one himself; the peer waits for one answer.
class PeerSightC {
 public:
  enum WhatT { PS_Distance, PS_Point /* is stored */ };
  PeerSightC(TBL::MeasurementC&, ComAdapter&);
  // False: it did not start. While the telescope turns, or a distance of the user comes, the request waits: then it is
  // processed once more.
  bool Begin(WhatT, const std::function<bool()>& start);
  bool Stop();  // false: a point goes on, the user's or one that he is asked about
  bool IsPoint() const { return m_faces > 0; }

  // ---- The screen calls these, whoever measures there

  bool Store(const std::function<bool()>& store);
  void OnEnded() { m_ended.Post(0); }  // a distance or search. The instrument asks about a failure after that
  bool GoesOn();                       // in OnTargetPointMeasFinished. True: its point is still measured

 private:
  bool MeasureSecondFace();
  void OnSurvey(int, int);
  TBL::MeasurementC& m_screen;
  ComAdapter& m_link;
  TBLEx::MeasErrorHandlerC m_errors;
  bool m_waits = false;
  int m_faces = 0;  // that may still be measured for its point, also when it has gone meanwhile
  OBS::SubjectC m_ended;
  OBS::ObserverC m_onSurvey{this, &PeerSightC::OnSurvey};
  OBS::ObserverC m_onEnded{[this](int, int) {
    // Distances that keep coming ask nothing, but for a point. A single one is the next sight, which has begun.
    if (m_screen.GetMeasState() != TBL::SS_Ready ? !IsPoint() : !m_screen.IsMeasuring()) m_errors.Deactivate();
    if (std::exchange(m_waits, false)) m_link.ProcessAgain();
  }};
};
}
