#pragma once
#include "events/ATH_Event.h"

namespace ATH {
// A throw counts from the landing mark to the circle or arc, towards its centre and in plan.
class ThrowModelC : public AppModelC {
 public:
  ThrowModelC(AppConfigModelC* config, int event) : AppModelC(config, event) {}
  double GetRadius() const { return double(GetConfig().GetEventConfig(GetEvent()).Radius); }
  GMPEx::Point GetCentre() const { return GetConfig().Throw.GetCentre(GetEvent()); }
  bool IsCentreMeasured() const { return GetConfig().Throw.IsCentreMeasured(GetEvent()); }
  void SetCentre(const GMPEx::Point& centre) {
    GetConfig().Throw.SetCentre(GetEvent(), centre);
    GetConfig().TakeStation();
  }
  double GetDistance(const GMPEx::Point&) const;  // from the centre, as a tape would measure it
  double ComputeMark(const GMPEx::Point&) const override;
  // Three points of the rim; of the javelin's arc its left and its right end as the thrower sees them. False: they give
  // no circle.
  bool ComputeCircle(const std::vector<GMPEx::Point>&, GMPEx::Point& centre, double& radius) const;
  // How the centre was found, for the log.
  bool LogCentre() const;
  bool LogCheck(const GMPEx::Point& onRim) const;
  bool LogCircle(const std::vector<GMPEx::Point>&) const;
};

class ThrowControllerC : public EventControllerC {
 public:
  ThrowControllerC(AppConfigModelC*, int event);
  void OnActiveDialogClosed(int id, int result) override;
  void OnShown() override;

 protected:
  int GetLastStep() const override;
  void OnStep(int step) override;
  void OnStepDone(int step) override;

 private:
  ThrowModelC& GetThrow() const { return dynamic_cast<ThrowModelC&>(GetAppModel()); }
  void ShowCircle();  // of the rim
  void StakeCentre();
  std::vector<GMPEx::Point> m_rim;
  double m_radius = 0;  // by the rules, when the circle was computed
  GMPEx::Point m_centre;
};
}
