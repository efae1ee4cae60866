#pragma once
#include "brannlib/run/GUIEx_MessageAutocloser.h"
#include "link/IO_ComAdapter.h"
#include "measure/Sensor.h"
#include "records/Position.h"

namespace TLM {
enum MessagesT {
  CMD_DefineStakeoutCoordinates = 1,
  CMD_PressStakeoutF1,
  CMD_PressStakeoutF2,
  CMD_PressStakeoutF3,
  CMD_StopTracking,
  CMD_PressFunctionKeyOnMessage,
  CMD_IsTrackingRunning,
  CMD_StopDistance,
  CMD_ShowMessage1 = 10,
  CMD_ShowMessage2,
  MSG_MeasureEvent = 501,
  MSG_ModalDialogEvent,
  MSG_ModalDialogClosedEvent
};

enum ResponsesT : unsigned {
  RC_SameCoordSta = 25,  // the point lies at the station, or cannot be taken now
  RC_DistErr = 26,
  RC_DistMandatory = 27,  // nothing was stored
  RC_StopTrkFailed = 28,
  RC_StopDistFailed = 29,
  RC_InvalidMsgHande = 601
};

// What the peer may ask of the stake-out.
class StakeoutCommandsI {
 public:
  virtual ~StakeoutCommandsI() = default;
  virtual bool IsReady() const = 0;
  virtual bool IsAtStation(const SDI::PositionC&) const = 0;
  virtual void SetRemotePoint(const StringC& id, const SDI::PositionC&) = 0;
  virtual bool PressKey(MessagesT) = 0;       // true: ends in ComAdapter::Answer
  virtual bool Stop(bool trackingAlone) = 0;  // false: nothing of it was running
};

// The requests of the other device, with the events that it gets.
//
//   %R9Q,1,t:id,N,E,H    the next point to stake: id of up to 16 characters, place in metres
//   %R9Q,2,t:            measures and stores      -> 0,measurement
//   %R9Q,3,t:            measures a distance      -> 0,measurement; while it tracks, one such line for each distance
//   %R9Q,4,t:            stores what is measured  -> 0,measurement
//   %R9Q,5,t:            ends the tracking
//   %R9Q,6,t:            answers 601: the boxes on the screen belong to the user
//   %R9Q,7,t:            are distances coming all the time? -> 0,1 or 0,0
//   %R9Q,8,t:            ends any measurement; a request that waits for it gets no answer
//   %R9Q,10,t: and 11    show a message to the user; 3107 while he has not closed the last one
//
//   %R9E:501,key,tracking,measurement    the user stored a point, with F1 or F3
//   %R9E:502,box,number,kind,time        a message box came up
//   %R9E:503,box,number,kind,time,key    it was closed; the key from 1 on, 12: none
//
// A measurement: direction, vertical angle (radians), slope distance (metres), its correction (ppm), prism constant.
class ComAdapter : public IO::ComAdapter, public GUIEx::MessageAutocloser {
 public:
  explicit ComAdapter(StakeoutCommandsI&);
  // The key request that waits, if it is one of these. False: it isn't.
  bool Answer(std::initializer_list<MessagesT>, unsigned code, const std::string& values = {});
  void AnswerDistance(const std::string& measurement);
  void BeginDistances();  // those that come now are for the request that waits, if it is one for them
  bool SendMeasureEvent(int key, const std::string& measurement);
  static std::string GetFields(const TPI::MeasDataC&);

 protected:
  void ProcessMsg(const IO::ComMessagePtr&) override;
  void OnMessageRaised(const MessageData&) override;
  void OnMessageClosed(const MessageData&) override;

 private:
  unsigned DefinePoint(const std::string& text);
  void StopMeasuring(IO::ComMessage&);
  void ShowMessage(IO::ComMessage&);
  StakeoutCommandsI& m_stakeout;
  IO::ComMessagePtr m_later;
  IO::ComMessagePtr m_tracked;  // the request that began the measurement under way
  std::weak_ptr<bool> m_shown;  // lives as long as a message of the peer is on the screen
};
}
