#pragma once
#include "measure/Sensor.h"
#include "records/Position.h"

namespace PLF {
// One measurement as it is streamed.
struct StreamPointS {
  StringC id;
  TPI::MeasDataC data;
  SDI::PositionC position;
  double time = 0;  // local
};

// Sentences with a checksum, which other programs read without asking: UTC in 24 hours, and metres, whatever the screen
// shows. Where the job's coordinate system gives no such position, the fields stay empty. All end with CR LF.
std::string WriteGga(const StreamPointS&);      // latitude, longitude, orthometric height
std::string WriteGridGga(const StreamPointS&);  // northing and easting in their place
std::string WriteGst(const StreamPointS&);      // standard deviations; the ellipse is turned clockwise from north
std::string WritePjk(const StreamPointS&);
std::string WriteAcoustic(const StreamPointS&, bool eastingFirst);
// The one without a checksum, with lengths, date and time as the screen shows them.
std::string WriteOs(const StreamPointS&, bool eastingFirst);

// ---- As the screen shows them

std::string FormatDate(double day);  // in the user's order
// hh:mm:ss with so many decimals; a 12-hour screen adds am or pm, the hour stays one of 24
std::string FormatTime(double day, int decimals);
std::string FormatLength(double metres);  // unit and decimals of the screen; a missing height: ""
}
