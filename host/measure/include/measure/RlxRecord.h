#pragma once
#include "geometry/Rlx.h"
#include "measure/Sensor.h"

namespace TBL {
// What the words of a record say of a measurement, with the corrections in force.
RLX::MeasurementS GetRlxMeasurement(const StringC& pointId, const TPI::MeasDataC&, const SDI::PositionC&);

// The device's own line for a point, with 16 characters a word where 8 have no room.
struct RlxOutputS;
bool FormatRlxOutput(const RlxOutputS&, const RLX::MeasurementS&, StringC& line);
}
