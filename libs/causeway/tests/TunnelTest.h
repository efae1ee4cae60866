#pragma once
#include "CausewayTest.h"

namespace CWT {
// A tunnel job with a design written as text
class TunnelTest : public CW::CausewayTest {
 protected:
  TunnelTest() { New("Tube"); }
  void New(const char* name) { job = ABL::AblTestC::NewJob(name, ABL::AppSystemInfoC::JM_TunnelJob); }
  static bool Load(TunnelBusinessC& business, const wchar_t* name = L"Tube") {
    for (const auto& layer : business.LoadLayers())
      if (layer.Name == StringC(name))
        return bool(business.LoadLayer(layer.UniqueId, ABL::AppSystemInfoC::JM_TunnelJob));
    return false;
  }
  static double Measure(TunnelBusinessC& business, const GMP::Point3DC& point) {
    const auto* values = business.CalculateProjection(point);
    return values ? values->GetDouble(CW::MVI_ActProfileDiff).GetDbl() : GMP::NaN();
  }
  void Clear() {
    ODM::DbTransactionC transaction(job);
    transaction.Begin();
    ODM::DbFeatureIteratorC features;
    ODM::DbFeatureExtentC(*job).Select(features);
    for (bool more = features.First(); more; more = !features.IsAtEnd()) features.Delete();
    transaction.Commit();
  }
};
}
