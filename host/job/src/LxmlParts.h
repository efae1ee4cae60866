#pragma once
#include "job/Lxml.h"

// What both dialects write alike.
namespace QVB {
// That of a number; the other one when it has none.
template <size_t N>
const char* Word(const char* const (&words)[N], int i, const char* otherwise) {
  return i >= 0 && size_t(i) < N && words[i] ? words[i] : otherwise;
}

inline uint32_t NumberOf(const ODM::RefBaseC& record) { return record.IsNull() ? 0 : record.GetUniqueId(); }

// write: name, count.
template <class F>
void ForSatellites(const SDI::GPSMeasDataC& data, F write) {
  constexpr std::pair<SDI::GPSMeasDataC::SystemT, const char*> systems[] = {{SDI::GPSMeasDataC::GPS, "GPS"},
                                                                            {SDI::GPSMeasDataC::Galileo, "GALILEO"},
                                                                            {SDI::GPSMeasDataC::GLONASS, "GLONASS"}};
  for (const auto& [system, name] : systems) {
    uint8_t available, used;
    if (!data.GetSatInfo(system, available, used)) continue;
    write((std::string(name) + "SatTracked").c_str(), available);
    write((std::string(name) + "SatUsed").c_str(), used);
  }
}
}
