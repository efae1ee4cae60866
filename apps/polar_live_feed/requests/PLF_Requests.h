#pragma once
#include "config/PLF_Config.h"
#include "link/IO_PeerSight.h"
#include "requests/PLF_PointImport.h"

namespace PLF {
enum ReturnCodeT : unsigned {
  RC_DistNotStarted = 26,
  RC_DistMandatory = 27,  // nothing was stored
  RC_DistFailed = 28,
  RC_SearchNotStarted = 30,
  RC_SearchFailed = 31,
  RC_PositNotStarted = 40,
  RC_PositFailed = 41,
  RC_StreamNotStarted = 50,
  RC_StreamIsOn = 51,
  RC_StreamNotStopped = 52,
  RC_StreamIsOff = 53,
  RC_NtpClientTimestampNotValid = 54,
  RC_SetPointIdFailed = 55,
  RC_ImportFailed = 56,
  RC_NoTimeStamp = 1292
};

class StreamSwitchI {
 public:
  virtual ~StreamSwitchI() = default;
  virtual bool IsOn() const = 0;
  virtual bool Start() = 0;  // false: the user or the instrument doesn't want it
  virtual void Stop() = 0;
};

// The link of the stream, with the requests that come over it.
//
//   %R8Q,1,t:             measures a distance; answered when it is there
//   %R8Q,2,t:             ends measuring
//   %R8Q,3,t:             stores the point
//   %R8Q,4,t: and 5       begin and end the stream
//   %R8Q,6,t:kind         searches the prism, kind 1 to 5
//   %R8Q,7,t:0,hz,v       turns to a direction, radians; 7:1,N,E,H to a place, metres. All values are needed
//   %R8Q,8,t:stamp        the time: -> 0,stamp,received,answered. Digits; the two are the instrument's milliseconds
//   %R8Q,9,t:id           id of the next point
//   %R8Q,10,t:id,flag,N,E,H            stores a point. Flag 0: it has no height
//   %R8Q,11,t:id,replace,flag,N,E,H    the same -> 0,id. Replace 1: in place of one that came this way
class RequestsC : public IO::ComAdapter {
 public:
  RequestsC(GUI::ControllerC& survey, StreamSwitchI&, const PLFConfigModelC&);

 protected:
  void ProcessMsg(const IO::ComMessagePtr&) override;
  void ProcessTogether(const std::vector<IO::ComMessagePtr>&) override;  // points to store

 private:
  void MeasureDistance(const IO::ComMessagePtr&);
  void SearchPrism(const IO::ComMessagePtr&);
  void TurnTelescope(const IO::ComMessagePtr&);
  void TellTime(const IO::ComMessagePtr&);
  void SetPointId(IO::ComMessage&);
  void OnDistance(int event, int op);
  void OnTimeDelay(int, int);
  bool ShowChild(int id, std::unique_ptr<GUI::ControllerC>);

  GUI::ControllerC& m_survey;
  TBL::MeasurementC& m_measurement;
  StreamSwitchI& m_stream;
  const PLFConfigModelC& m_config;
  PointImportC m_import;
  IO::PeerSightC m_sight{m_measurement, *this};
  IO::ComMessagePtr m_distance, m_time;
  uint32_t m_received = 0;  // the instrument's clock when the time was asked for
  BSS::TimerC m_timeDelay;
  OBS::ObserverC m_onDistance{this, &RequestsC::OnDistance}, m_onTimeDelay{this, &RequestsC::OnTimeDelay};
};
}
