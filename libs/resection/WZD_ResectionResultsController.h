#pragma once
#include "base/Std.h"
#include "resection/WZD_ResectionResultsModel.h"
#include "gui/TabbedController.h"

namespace WZD {
class ResectionResultsController : public GUI::TabbedControllerC {       // closes with 1 accepted, 2 back, 3 quit
 public:
  struct OptionsS { bool editStationId = false, map = true, backKey = false, remove = true, parts = false;  int robustFrom = 4;  int usageKey = GUI::FK3; };
  using MakeRecordsT = std::function<std::unique_ptr<DbManager>()>;
  ResectionResultsController(ResectionResultsModel*, MakeRecordsT);  ResectionResultsController(ResectionResultsModel*, MakeRecordsT, const OptionsS&);
  ~ResectionResultsController() override;
  void RefreshStationPage();                     // the model's scale or code was changed by the app
  void OnInitController() override;  void OnControllerActivated() override;  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;  void OnF5Pressed() override;

 protected:
  virtual bool ConfirmAccept();                  // hook before anything is written; base: true
  virtual StringC GetAcceptedText() const;       // by what was taken over: 4179 with height, 4178 without, 4176 orientation alone
  virtual void OnUsageChanged(ResectionTarget&); // hook; FreeStationRounds writes its record

 private:
  void ShowAcceptKey();  void TellQuality() const, TellNotComputed() const;
  void OnRowChosen(int, int), OnTapped(int, int);
  Ptr<ResectionResultsModel> m_model;
  MakeRecordsT m_makeRecords;
  OptionsS m_options;
  class StationPageC* m_stationPage = nullptr;  class TargetsPageC* m_targetsPage = nullptr;  class ResectionMapController* m_map = nullptr;
  bool m_wasOpened = false;
  OBS::ObserverC m_onResults{[this](int, int) { ShowAcceptKey(); }}, m_onRow{this, &ResectionResultsController::OnRowChosen}, m_onTapped{this, &ResectionResultsController::OnTapped};
};
}
