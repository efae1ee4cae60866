#pragma once
#include "base/Std.h"
#include "gui/TabbedController.h"
#include "resection/WZD_ResectionResultsModel.h"

namespace WZD {
// The screen with the results of a resection. Closes with 1 accepted, 2 back, 3 quit.
class ResectionResultsController : public GUI::TabbedControllerC {
 public:
  // What an app offers on it.
  struct OptionsS {
    bool editStationId = false, map = true, backKey = false, remove = true, parts = false;
    bool namesStations = false;  // on the map; see there
    int robustFrom = 4;          // targets from which robust weighting is offered
    int usageKey = GUI::FK3;
  };

  using MakeRecordsT = std::function<std::unique_ptr<DbManager>()>;
  ResectionResultsController(ResectionResultsModel*, MakeRecordsT);
  ResectionResultsController(ResectionResultsModel*, MakeRecordsT, const OptionsS&);
  ~ResectionResultsController() override;
  void RefreshStationPage();  // the app has changed the model's scale or code
  void OnInitController() override;
  void OnControllerActivated() override;
  void OnReturned() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF5Pressed() override;

 protected:
  virtual bool ConfirmAccept();                   // before anything is written. Base: true
  virtual StringC GetAcceptedText() const;        // by what was taken over
  virtual void OnUsageChanged(ResectionTarget&);  // the user changed what a target counts for

 private:
  void ShowAcceptKey();
  void TellQuality() const;
  void TellNotComputed() const;
  void OnRowChosen(int, int);
  void OnTapped(int, int);
  Ptr<ResectionResultsModel> m_model;
  MakeRecordsT m_makeRecords;
  OptionsS m_options;
  class StationPageC* m_stationPage = nullptr;
  class TargetsPageC* m_targetsPage = nullptr;
  class ResectionMapController* m_map = nullptr;
  bool m_wasOpened = false;
  OBS::ObserverC m_onResults{[this](int, int) { ShowAcceptKey(); }},
      m_onRow{this, &ResectionResultsController::OnRowChosen}, m_onTapped{this, &ResectionResultsController::OnTapped};
};
}
