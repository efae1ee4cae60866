#include "MKS_Texts.h"
#include "app/HostNumbers.h"
#include "app/Jobs.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "brannlib/run/BRANN_App.h"
#include "plane/MKS_DefinePlane.h"
#include "stakeout/MKS_Selection.h"
#include "stakeout/MKS_Stakeout.h"

namespace MKS {
// Marks design points on walls and ceilings, one after the other: method, wall, points, stake-out.
class MarkSeriesApplicationC : public ABL::StandardAppC {
 public:
  MarkSeriesApplicationC() : StandardAppC(MKS_APP_ID), m_marking{.config = m_config.Get(), .method = LoadMethod()} {
    m_config->Load();
    AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>());
  }
  void OnInitApplication() override {
    StandardAppC::OnInitApplication();
    Show(ABL::JobSpaceSettingsC().IsNeeded() ? CTL_JobSpace : CTL_SelectionMenu);
  }
  void OnActiveControllerClosed(int id, int result) override {
    StandardAppC::OnActiveControllerClosed(id, result);
    if (id > CTL_Stakeout || result == GUI::EC_KEY_QUIT) return;
    RemoveController(id);  // each step begins with what holds then
    const int next = result == GUI::EC_KEY_CONT && id != CTL_Stakeout ? GetNext(id) : GetPrevious(id);
    next == 0 ? void(Close(result)) : Show(next);
  }

 protected:
  ScreenT CreateMain() override { return nullptr; }
  ScreenT CreateSettings() override { return std::make_unique<ConfigControllerC>(m_config.Get()); }
  bool UsesDataJob() const override { return true; }
  bool HoldsJob() const override {
    const auto* stakeout = dynamic_cast<const StakeoutControllerC*>(GetController(CTL_Stakeout));
    return stakeout && stakeout->IsRunning();
  }

 private:
  enum StepT { CTL_JobSpace = 1, CTL_SelectionMenu, CTL_DefineVertPlane, CTL_SelectPoints, CTL_Stakeout };

  bool IsAsked(int step) const {
    switch (step) {
      case CTL_JobSpace:
        return ABL::JobSpaceSettingsC().IsNeeded();
      case CTL_DefineVertPlane:
        return m_marking.method == SM_PlaneVertical;
      case CTL_SelectPoints:
        return m_config->StakeoutAllPoints && !ABL::ControlDataC::Instance()->IsUsed();
      default:
        return true;
    }
  }
  int GetNext(int step) const {
    do ++step;
    while (!IsAsked(step));
    return step;
  }
  int GetPrevious(int step) const {  // 0: none
    do --step;
    while (step > 0 && !IsAsked(step));
    return step;
  }
  void Show(int step) {
    QTN_ASSERT(Run(step, [step, this] { return Create(step); }));
  }
  ScreenT Create(int step) {
    switch (step) {
      case CTL_JobSpace: {
        auto jobs = std::make_unique<ABL::JobSpaceControllerC>(ABL::APP_STAKEOUT);
        jobs->SetTitle(Text(EPMM_MKS_APPLICATION_NAME));
        return jobs;
      }
      case CTL_SelectionMenu:
        return std::make_unique<SelectionMenuControllerC>(m_marking);
      case CTL_DefineVertPlane:
        return std::make_unique<DefineVertPlaneControllerC>(m_marking.plane);
      case CTL_SelectPoints:
        return std::make_unique<SelectionPointsControllerC>(m_marking);
      default:
        if (!IsAsked(CTL_SelectPoints)) m_marking.selected.clear();
        return std::make_unique<StakeoutControllerC>(m_marking);
    }
  }

  Ptr<MksConfigModelC> m_config{new MksConfigModelC};
  MarkingS m_marking;
};
}

BRANN_APP(MKS::MarkSeriesApplicationC, 15038, "MKS_MarkSeries")
