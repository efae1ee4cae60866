// The stake-out as an application, and as a controller of other apps.
#include "StakeState.h"
#include "app/SystemState.h"
#include "base/HostTexts.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"
#include "stakeout/Controller.h"

#include "STO_Texts.h"
#include "app/HostNumbers.h"
#include "app/StandardApp.h"

namespace STO {
namespace {
constexpr int APPLICATION = ODM::DbApplicationC::AT_Stakeout, CTL_Tps = 1, CTL_Gps = 2;

struct TesterC : ABL::DefaultExecuteTesterC {
  bool CanExecute() const override {
    return ABL::AppSystemInfoC::Instance()->IsJobUsed(ABL::AppSystemInfoC::JM_MeasJob) &&
           !GUI::AppMgntC::Instance()->IsRunning(APPLICATION);
  }
};

class StakeoutApplicationC final : public ABL::StandardAppC {
 public:
  StakeoutApplicationC() : StandardAppC(APPLICATION), m_systems(this, CTL_Gps, CTL_Tps) {
    SetTitle(Text(STO_StakeOut));
  }

 private:
  void OnInitApplication() override {
    StandardAppC::OnInitApplication();
    AddController(CTL_Tps, std::make_unique<TPS::TpsStakeoutControllerC>(nullptr, nullptr, true, true));
    AddController(CTL_Gps, std::make_unique<GPS::GpsStakeoutControllerC>(nullptr, nullptr, true, true));
    SetActiveController(m_systems.GetGnssTpsCtrl(CTL_Tps), false);
  }
  void OnActiveControllerClosed(int id, int result) override {
    if (m_systems.IsMeasSysChange(id, result)) {
      const int next = m_systems.GetCtrlMeasSysNew();
      const auto getStakeout = [this](int which) { return dynamic_cast<StakeoutControllerC*>(GetController(which)); };
      const auto point = getStakeout(id)->GetStakeModel()->GetStakePt();
      if (point.IsValid()) getStakeout(next)->SetFirstStakePoint({point.GetUniqueId(), 0, point->GetDatabase()});
      getStakeout(next)->SetLastPoint(getStakeout(id)->GetLastPoint());
      SetActiveController(next, true);
      getStakeout(next)->TakeHeights(*getStakeout(id)->GetStakeModel());
    } else {
      Close(result, false);
    }
  }
  bool UsesDataJob() const override { return true; }
  // Somebody may close the application from inside the notice of a stored point.
  bool Close(int result, bool validate) override {
    auto* controller = dynamic_cast<StakeoutControllerC*>(GetActiveController());
    if (controller && controller->IsStoring()) return controller->Close(result, false);
    return StandardAppC::Close(result, validate);
  }
  ABL::MeasSysSelectorC m_systems;
};
struct FactoryC : ABL::ApplicationCommandFactoryC<StakeoutApplicationC, APPLICATION, TesterC> {
  StringC GetRefusal() const override {
    const bool isRunning = GUI::AppMgntC::Instance()->IsRunning(APPLICATION);
    return isRunning ? GUI::GetHostMessage(MESSAGE_AppRunsAlready, 0) : StringC();
  }
};
const FactoryC application;

// Its model is an ABL::DataExchangeC: the starter fills in what is to be staked out.
struct StakeoutChildC : TPS::TpsStakeoutControllerC {
  StakeoutChildC() : TpsStakeoutControllerC(nullptr, nullptr, true, true) {}
};
const ABL::ControllerFactoryC<StakeoutChildC, ABL::CTL_STAKE_POINT> child;
}
}
