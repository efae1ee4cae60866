#pragma once
#include "records/PLF_Sentences.h"

namespace PLF {
// The formats in the order in which they are offered, with their words.
std::vector<std::pair<int, StringC>> GetStreamFormats();
// The record, with its line end. Number: counts the records from 1. "": a value is missing or does not fit; nothing is
// ever cut.
std::string FormatRecord(int format, const StreamPointS&, unsigned number);
// The record of the device's serial output, as its settings say.
std::string FormatSerialOutput(const StreamPointS&);
}
