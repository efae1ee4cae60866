#pragma once
#include "events/ATH_Event.h"

namespace ATH {
// The bar is never touched: its height is where the line of sight meets the upright plane through both uprights.
class PoleModelC : public AppModelC {
 public:
  explicit PoleModelC(AppConfigModelC* config) : AppModelC(config, EV_PoleVault) {}

  // The level at the mean height of three points. False: they lie in a line. Deviation: between the highest and the
  // lowest.
  bool ComputeGroundPlane(const std::vector<GMPEx::Point>&, double& deviation);
  bool LogGround(const std::vector<GMPEx::Point>&) const;
  bool LogBasePoints() const;

  // How far the bar lies behind the uprights, as seen from the instrument.
  double GetOffset() const { return GetConfig().Pole.BarOffset; }
  void SetOffset(double metres) { GetConfig().Pole.BarOffset = metres; }
  // The middle of the bar at the height of the feet. Undefined: the uprights are missing.
  GMPEx::Point GetReferencePoint(const GMPEx::Point& station) const;

  struct SightT {
    GMPEx::Point Axis;  // of the telescope
    double Azimuth, Zenith;
  };
  struct HeightT {
    double Height;  // above the ground
    double Offset;  // in plan, from the middle of the bar
    GMPEx::Point Place;
  };
  // None: the telescope points along the bar or away from it.
  std::optional<HeightT> ComputeCrossBarHeight(const SightT&) const;
};

class PoleControllerC : public EventControllerC {
 public:
  explicit PoleControllerC(AppConfigModelC*);
  void OnActiveDialogClosed(int id, int result) override;

 protected:
  int GetLastStep() const override;
  void OnStep(int step) override;
  void OnStepDone(int step) override;

 private:
  PoleModelC& GetPole() const { return dynamic_cast<PoleModelC&>(GetAppModel()); }
  void OnGroundMeasured(const std::vector<GMPEx::Point>&);
};
}
