#pragma once
#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"
#include "brannlib/survey/map/ABLEx_SurveyFollower.h"
#include "gui/StandardDialog.h"
#include "stream/PLF_Condition.h"
#include "stream/PLF_LinkDelay.h"
#include "stream/PLF_Output.h"

namespace PLF {
// The stream beside the host's survey: takes each distance and sends it when its condition holds. Its page is the first
// of the survey.
//
// The instrument stamps measurements with a clock of its own. The first ones after the start say which time of this
// device that is; until then only stored points are sent. With a radio link between the two its delay is measured, too.
class LiveFeedC : public ABLEx::SurveyFollowerC, private StreamSwitchI {
 public:
  LiveFeedC(GUI::ControllerC* survey, PLFConfigModelC*, GUI::FunctionKeyI* settingsKey);
  ~LiveFeedC() override;

  bool IsOn() const override { return m_isOn; }
  void Switch() { m_isOn ? Stop() : void(Start()); }
  void MeasureLink();   // compares the clocks anew, before a stream begins
  void OnConfigured();  // the settings are other ones

  // ---- For the page

  unsigned GetCount() const { return m_count; }
  double GetLastTime() const { return m_lastTime; }  // 0: nothing was sent
  StringC GetStatus() const;
  OBS::SubjectC& GetSubject() { return m_changed; }  // (0, 0) when one of these is another one

 protected:
  void OnReady() override;

 private:
  struct ClocksS {
    uint32_t first = 0, last = 0;  // of the instrument, milliseconds
    BSS::ClockTimeT lastTick{};    // of this device
    double date = 0;               // UTC, when the instrument read `first`
    int count = 0, drift = 0;      // measurements compared; milliseconds
  };

  bool Start() override;
  void Stop() override;
  void Open();
  void OnJobChosen(int, int);  // the file beside it is another one
  bool IsSerialOutput() const;
  void StartTracking();
  void OnMeasured(int handle, int flags);
  void OnSurvey(int, int);
  bool CompareClocks(const TPI::MeasDataC&);  // true: done
  void CompareByRadio(uint32_t stamp, BSS::ClockTimeT now);
  void ForgetClocks();
  void AskInstrument(int, int);
  void OnAnswer(int, int);
  void StoreClocks(int meanDrift);
  bool Send(const TPI::MeasDataC&, const SDI::PositionC&, const StringC& id);
  void OnFailure(int, int);

  TBL::MeasurementC& m_measurement;
  Ptr<PLFConfigModelC> m_config;
  TBLEx::MeasConfigGuardC m_userSettings;
  RequestsC m_requests;
  OutputC m_output;
  StreamConditionC m_condition;
  ClocksS m_clocks;
  LinkDelayC m_delay;
  std::optional<BSS::ClockTimeT> m_asked;  // the instrument has not answered yet
  BSS::TimerC m_pause;
  bool m_isOn = false, m_isSynchronised = false, m_isGapTold = false, m_isLossTold = false;
  unsigned m_count = 0;
  double m_lastTime = 0;
  ODM::DbTechnicalPointRefC m_storedPoint;
  OBS::SubjectC m_changed, m_failed, m_begin;
  OBS::ObserverC m_onMeasured{this, &LiveFeedC::OnMeasured}, m_onSurvey{this, &LiveFeedC::OnSurvey},
      m_onFailed{this, &LiveFeedC::OnFailure}, m_onBegin{[this](int, int) { StartTracking(); }},
      m_onJob{this, &LiveFeedC::OnJobChosen}, m_onLink{[this](int, int) { m_changed.Notify(0); }},
      m_onPause{this, &LiveFeedC::AskInstrument}, m_onAnswer{this, &LiveFeedC::OnAnswer};
};
}
