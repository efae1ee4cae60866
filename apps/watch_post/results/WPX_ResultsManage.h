#pragma once
#include "app/Jobs.h"
#include "brannlib/pages/GUIEx_Menus.h"
#include "model/WPX_AppModel.h"
#include "results/WPX_Details.h"

namespace WPX {
// What becomes of the ticked results. Closes with EC_KEY_CONT when the user is done with them. Stored means may be the
// first coordinates from then on: whoever is told makes the results anew.
class ResultsManageController : public GUI::ControllerC {
 public:
  ResultsManageController(AppModel&, std::shared_ptr<const ResultsModel>, const TickedS&,
                          std::function<void()> onStored);
  void OnActiveControllerClosed(int id, int result) override;

 private:
  void OnMenu(int event, int entry);
  AppModel& m_model;
  const std::shared_ptr<const ResultsModel> m_results;
  const TickedS m_ticked;
  const std::function<void()> m_onStored;
  OBS::ObserverC m_onMenu{this, &ResultsManageController::OnMenu};
};

// Makes points of a job from the means.
class ResultsOutputToDbController : public GUI::ControllerC {
 public:
  ResultsOutputToDbController(std::shared_ptr<const ResultsModel>, const TickedS&);
  void OnF1Pressed() override;

 private:
  struct MeanS {
    StringC Name;
    const PositionResults* Results;
  };
  std::vector<MeanS> GetMeans() const;
  const std::shared_ptr<const ResultsModel> m_results;
  const TickedS m_ticked;
  GUI::StandardDialogC* m_page;
  ABL::JobComboLineC* m_job;
  GUI::ComboLineCtrlC *m_affixKind, *m_affix;
};
}
