#pragma once
#include "base/Std.h"

namespace UTLEx {
// The sensor modules of a split app, by what they offer. The app derives its container, exports it and gives it an
// Instance() of its own library that is never destroyed: libraries load once, the app starts many times.
template <class FactoryI>
class SensorFactoriesT {
 public:
  void RegisterTpsFactory(FactoryI* factory) { m_tps = factory; }
  void RegisterGpsFactory(FactoryI* factory) { m_gps = factory; }

  // null: no such module
  FactoryI* GetTpsFactory() const { return m_tps; }
  FactoryI* GetGpsFactory() const { return m_gps; }

 private:
  FactoryI *m_tps = nullptr, *m_gps = nullptr;
};

// What a module for total stations offers: it derives from this, writes the functions of FactoryI, and has one static
// object of the result. The object is found in the app's container as long as it lives.
template <class ContainerT, class FactoryI>
class TpsModuleT : public FactoryI {
 public:
  TpsModuleT() { ContainerT::Instance()->RegisterTpsFactory(this); }
  ~TpsModuleT() override { ContainerT::Instance()->RegisterTpsFactory(nullptr); }
};

// The same for a module for satellite receivers.
template <class ContainerT, class FactoryI>
class GpsModuleT : public FactoryI {
 public:
  GpsModuleT() { ContainerT::Instance()->RegisterGpsFactory(this); }
  ~GpsModuleT() override { ContainerT::Instance()->RegisterGpsFactory(nullptr); }
};
}
