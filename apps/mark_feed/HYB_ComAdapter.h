#pragma once
#include "link/IO_ComAdapter.h"
#include "stakeout/Model.h"

namespace HYB {
enum CommandT { CMD_DistStart = 1, CMD_DistStop, CMD_Store, CMD_NextPoint, CMD_PrevPoint, CMD_ReflectorSearch };

enum ReturnCodeT : unsigned {
  RC_Unknown = 1,
  RC_DistNotStarted = 26,
  RC_DistMandatory = 27,  // nothing was stored
  RC_DistFailed = 28,
  RC_StopDistFailed = 29,
  RC_SearchNotStarted = 30,
  RC_Aborted = 31
};

// What the peer may ask of the stake-out. False: not now.
class StakeoutCommandsI {
 public:
  virtual ~StakeoutCommandsI() = default;
  virtual bool IsReady() const = 0;               // the stake-out is in front and no question is open
  virtual bool CmdStartDistance() = 0;            // ends in ComAdapter::Answer, as do the search and the store
  virtual bool CmdSearchReflector(int kind) = 0;  // of the instrument's searches, from 0
  virtual bool CmdStopDistance() = 0;
  virtual bool CmdStore() = 0;
  virtual bool CmdNextPoint() = 0;
  virtual bool CmdPrevPoint() = 0;
};

// The requests of the other device, with the events that it gets.
//
//   %R8Q,1,t:      measures a distance; answered when it is there
//   %R8Q,2,t:      stops measuring
//   %R8Q,3,t:      stores the point; answered when it is there, with two faces after the second one
//   %R8Q,4,t:      goes on to the next stake point, after the last one to the first
//   %R8Q,5,t:      the previous one
//   %R8Q,6,t:kind  searches the prism, kind 1 to 5; answered when the search has ended
//
//   %R8E:502,id    another stake point is chosen
//   %R8E:id,E,N,H,E,N,H,dE,dN,dH,code,a1,a2,a3,a4,yyyy:mm:dd,hh:mm:ss.mmm
//                  a distance was measured, or after it the reflector height corrected or the telescope turned on by
//                  hand: stake point, measured position, its design position, the differences (design minus
//                  measured), code and its first four attributes. Metres; a missing value is empty
class ComAdapter : public IO::ComAdapter {
 public:
  explicit ComAdapter(StakeoutCommandsI&);
  bool Answer(CommandT, unsigned code);  // the request of this kind that waits. False: there is none
  bool SendMeasurementEvent(STO::TPS::TpsStakeoutModelC&, const SDI::PositionC& design, const SDI::PositionC& measured);
  bool SendPointSelectionChangedEvent(const StringC& pointId);

 protected:
  void ProcessMsg(const IO::ComMessagePtr&) override;

 private:
  StakeoutCommandsI& m_stakeout;
  IO::ComMessagePtr m_later;
};
}
