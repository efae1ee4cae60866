#pragma once
#include "brannlib/run/GUIEx_MessageAutocloser.h"
#include "remote/WPX_Message.h"
#include "remote/WPX_RunReporter.h"

// What the messages say. Metres, radians, seconds; yes and no are 1 and 0; times are local, "260131093000".
//
// From the program outside:
//    1  acknowledgement: id, MsgAckT. Of each message it gets, when these are asked for
//    2  are you there?
//    3  how many messages wait?
//    4  state (AppStateT); to set it: 2, take control
//    5  what is being measured?
//    6  press a key of a message box: box, key from 0 on
//    7  pause or go on           8  next prism            9  stop
//   10  set to watch: name, prisms, two faces, store points, seconds that errors show, aim at the last place, largest
//       movement or 0, moves as one body, visibility, distance mode (1 standard, 2 fast, 3 tracking), pause between
//       cycles or 0, reflector. The prisms follow with 11: name, easting, northing, height, reflector
//   12  measure the set
//   13  set for the station: name, prisms, two faces, store points, seconds that errors show, interval or 0, check the
//       quality, tolerances of orientation, position and height, fewest prisms, method, scale. The prisms follow with
//       14
//   15  set up the station      21  which reflectors are there?
//
// From the app:
//    4  state                    5  set, 1 stopped 2 measuring 3 paused, 1 watching 2 station
//   12  a prism, for the station 15: name, status (MeasStatusT), easting, northing, height, direction, vertical angle,
//       slope distance, time, instrument
//   16  station: result (ResectionResultT), name, orientation, easting, northing, height, what is worse than its
//       tolerance, the sigmas of these four, scale
//   17  what is left at a prism: flags (1 does not fit, from 4 on: that value is missing), name, direction, distance,
//       easting, northing, height
//   19  a message box: id, number, kind, time, keys, "text", captions      20  it has closed: id, number, kind, time,
//   key
//
// A number that is not known is -1. Names lose "," and "*", which end a value on the line; the job keeps them.
namespace WPX {
// What a peer defines; its prisms follow one by one.
template <class SetT>
struct SetDefinition {
  std::shared_ptr<SetT> Set;  // null: a value cannot be read, or one is missing
  int Count = 0;              // of its prisms
};
SetDefinition<MonitoringSet> UnpackMonitoringSet(const Message::FieldsT&);
SetDefinition<ResectionSet> UnpackResectionSet(const Message::FieldsT&);
// With the reflector's name as the peer writes it. Null as above.
PositionPtr UnpackPosition(const Message::FieldsT&, StringC& reflector);
bool ToInteger(const std::string& field, int& value);

std::string PackMonitoringSet(const MonitoringSet&);
std::string PackResectionSet(const ResectionSet&);
int GetSetupInterval(const ResectionSet&);  // seconds; 0: only when it is asked for
std::string PackMeasuringState(const StringC& setName, int engineState, int kind);
std::string PackMeasureResult(const PositionMeasReport&);
std::string PackResectionResult(const ResectionReport&);
std::string PackResectionResidual(const ResidualReport&);
std::string PackModalDialog(const GUIEx::MessageAutocloser::MessageData&);
std::string PackModalDialogClosed(const GUIEx::MessageAutocloser::MessageData&);
std::string PackReflectorNames();
std::string MakeTimeStamp();  // "260131093000", local time
}
