#include "LYT_Texts.h"
#include "app/Jobs.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "brannlib/run/BRANN_App.h"
#include "gui/Progress.h"
#include "gui/TabbedDialog.h"
#include "stakeout/LYT_Stakeout.h"
#include "tracks/LYT_LineSettings.h"
#include "zonepages/LYT_SelectZoneFile.h"

namespace LYT {
// Stakes out the points of a seismic survey with a receiver: zones, track, then point after point.
class SeismicApplC : public ABL::StandardAppC {
 public:
  SeismicApplC() : StandardAppC(LYT_APP_ID) { AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>()); }
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnApplicationClosed(int result) override;

 protected:
  ScreenT CreateSettings() override { return std::make_unique<ConfigControllerC>(m_config.Get()); }
  bool UsesDataJob() const override { return true; }
  void OnJobEdited() override {
    const GUI::BusyC busy;
    auto* stakeout = dynamic_cast<ShotLayoutControllerC*>(GetController(CTL_Seismic));
    if (m_model->FollowZoneJob() && stakeout) stakeout->OnZonesEdited();
  }

 private:
  enum StepT { CTL_JobSpace = 1, CTL_ZoneFile, CTL_LineSettings, CTL_Seismic, CTL_Receiver };
  ScreenT CreateStep(int id);
  int GetFirstStep() const { return ABL::JobSpaceSettingsC().IsNeeded() ? CTL_JobSpace : CTL_ZoneFile; }
  void ShowStep(int id) {
    QTN_ASSERT(Run(id, [this, id] { return CreateStep(id); }));
  }
  const Ptr<ConfigModelC> m_config{new ConfigModelC};
  Ptr<ShotLayoutModelC> m_model;
};

void SeismicApplC::OnInitApplication() {
  m_config->Load();
  m_config->LoadState();
  m_model = new ShotLayoutModelC(m_config.Get());
  StandardAppC::OnInitApplication();
  ShowStep(CTL_Receiver);
}
void SeismicApplC::OnApplicationClosed(int result) {
  QTN_ASSERT(m_config->StoreState());
  StandardAppC::OnApplicationClosed(result);
}

SeismicApplC::ScreenT SeismicApplC::CreateStep(int id) {
  if (id == CTL_Receiver) return GBL::MeasurementC().CreateMeasStartController();
  if (id == CTL_JobSpace) {  // of the jobs only the one with the design matters here
    auto jobs = std::make_unique<ABL::JobSpaceControllerC>();
    constexpr int DLG_Jobs = 10;
    jobs->SetTitle(Text(EPMM_LYT_APPLICATION_NAME));
    jobs->OnInitController();
    jobs->SetFunctionKey(GUI::SHFK1, StringC(), nullptr);
    auto* pages = dynamic_cast<GUI::TabbedDialogC*>(jobs->GetDialog(DLG_Jobs));
    for (int i = 1; QTN_ASSERT(pages) && i < pages->GetPageCount(); ++i) pages->SetTabInvisible(i);
    return jobs;
  }
  if (id == CTL_ZoneFile) {
    m_model->OpenStakeJob();
    return std::make_unique<SelectZoneFileControllerC>(*m_model);
  }
  if (id == CTL_LineSettings) return std::make_unique<LineSettingsControllerC>(*m_model);
  return std::make_unique<ShotLayoutControllerC>(m_model.Get());
}

void SeismicApplC::OnActiveControllerClosed(int id, int result) {
  StandardAppC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT || id == CTL_Settings) return;
  if (id == CTL_LineSettings) QTN_ASSERT(m_config->StoreState());
  RemoveController(id);
  const bool forward = result == GUI::EC_KEY_CONT && id != CTL_Seismic;
  const int next = id == CTL_Receiver ? (forward ? GetFirstStep() : 0) : forward ? id + 1 : id - 1;
  if (next < GetFirstStep())
    Close(result);
  else
    ShowStep(next);
}
}

BRANN_APP(LYT::SeismicApplC, 16000, "ShotLayout")
