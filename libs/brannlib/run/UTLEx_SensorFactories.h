#pragma once
#include "base/Std.h"

namespace UTLEx {
// What the sensor modules of a split app offer. Libraries load once and apps start many times, so it is never
// destroyed; a factory takes itself out again by registering null. The app derives its container, exports it, and
// defines Instance() in its own library: the modules would see another object otherwise.
template <class FactoryI>
class SensorFactoriesT {
 public:
  static SensorFactoriesT* Instance() {
    static auto& factories = *new SensorFactoriesT;
    return &factories;
  }

  void RegisterTpsFactory(FactoryI* factory) { m_tps = factory; }

  void RegisterGpsFactory(FactoryI* factory) { m_gps = factory; }

  // null: no such module
  FactoryI* GetTpsFactory() const { return m_tps; }

  FactoryI* GetGpsFactory() const { return m_gps; }

 private:
  FactoryI *m_tps = nullptr, *m_gps = nullptr;
};
}
