#include "sets/WPX_ReflectorNames.h"

#include "base/HostTexts.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "measure/Sensor.h"

namespace WPX {
namespace {
struct TypeT {
  const wchar_t* name;
  int type;
};
constexpr TypeT OUTSIDE_NAMES[] = {{L"undefined", 0},
                                   {L"none", 1},
                                   {L"orrinroundprism", 2},
                                   {L"orrin360degreeprism", 3},
                                   {L"orrinminiprism", 4},
                                   {L"orrinminizeroprism", 5},
                                   {L"orrin360degreeminiprism", 6},
                                   {L"orrintape", 7},
                                   {L"orrinscantape", 11},
                                   {L"orrinmachine360prism", 3},
                                   {L"orrinmachineprism", 13},
                                   {L"orrinlbar", 14},
                                   {L"orrinmonitoringprism", 15}};
const std::map<int, unsigned> WORDS{{1, HOST_NoPrism},       {2, HOST_RoundPrism},       {3, HOST_Prism360},
                                    {4, HOST_MiniPrism},     {5, HOST_MiniZeroPrism},    {6, HOST_MiniPrism360},
                                    {7, HOST_Foil},          {12, HOST_MachinePrism360}, {13, HOST_MachinePrism},
                                    {14, HOST_BracketPrism}, {15, HOST_MonitoringPrism}};
}

ReflectorNames::ReflectorNames() {
  TPI::MeasConfigC config;
  config.Get();
  for (const TPI::ReflectorC& reflector : config.GetReflectors()) {
    m_types.try_emplace(reflector.GetName().str(), reflector.GetType());
    m_names.try_emplace(reflector.GetType(), reflector.GetName());
  }
}

StringC ReflectorNames::GetGuiName(const StringC& reflector) const {
  const auto type = m_types.find(reflector.str());
  const auto words = type == m_types.end() ? WORDS.end() : WORDS.find(type->second);
  return words == WORDS.end() ? reflector : HostText(words->second);
}

StringC ReflectorNames::ToReflectorName(const StringC& name) const {
  for (const TypeT& outside : OUTSIDE_NAMES) {
    if (name.Compare(outside.name, false) != 0) continue;
    if (const auto own = m_names.find(outside.type); own != m_names.end()) return own->second;
  }
  return m_types.contains(name.str()) ? name : StringC();
}

void LogReflectors() {
  TPI::MeasConfigC config;
  config.Get();
  const ReflectorNames names;
  auto& log = UTLEx::ThisAppC::Log();
  log.Write(LOG::Detail, "ReflectorCount: %d", int(config.GetReflectors().size()));
  for (const TPI::ReflectorC& reflector : config.GetReflectors())
    log.Write(LOG::Detail, "Name: %s GUI Name: %s Const: %f Type: %d", reflector.GetName(),
              names.GetGuiName(reflector.GetName()), reflector.GetConstant(), reflector.GetType());
}
}
