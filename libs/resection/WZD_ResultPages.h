#pragma once
#include "app/Controls.h"
#include "gui/ComboLine.h"
#include "gui/ListCtrls.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"
#include "measure/Business.h"
#include "resection/WZD_ResectionResultsController.h"

// The pages of the results controller. Their lines show the model's items: the id of a line is that of its item.
namespace WZD {
class ResultsPageBaseC : public GUI::GControllerC {
 public:
  explicit ResultsPageBaseC(ResectionResultsModel&);
  bool CanRun(WhereToRunFlagT where) const override { return where & WTR_Tab; }
  void OnInitController() override;

 protected:
  GUI::StandardDialogC* AddLines();
  static void PutInPlanOrder(GUI::StandardDialogC&, int easting, int northing, int height);
  static GUI::ComboLineCtrlC* AddOutput(GUI::StandardDialogC&, int item, int kind, unsigned caption);
  void ShowKey(int key, bool isThere, unsigned caption);
  virtual void OnResults() {}   // after each computation
  virtual void OnSettings() {}  // the user has changed units or the order of coordinates
  ResectionResultsModel& m_model;

 private:
  OBS::ObserverC m_onResults{[this](int, int) { OnResults(); }}, m_onSettings{[this](int, int) { OnSettings(); }};
};

class ResultsPageC : public ResultsPageBaseC {
 public:
  ResultsPageC(ResectionResultsModel&, int robustFrom);
  void OnInitController() override;
  void OnPageShown() override;
  void OnPageHidden() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;

 private:
  void OnResults() override;
  void OnTurned(int event, int value);
  void OnSettings() override;
  int m_robustFrom;
  GUI::StandardDialogC* m_dialog = nullptr;
  GUI::CheckBoxCtrlC* m_applyHeight = nullptr;
  std::shared_ptr<ABL::TpsPositionHelperI> m_telescope;
  OBS::ObserverC m_onTurned{this, &ResultsPageC::OnTurned};
};

class StationPageC : public ResultsPageBaseC {
 public:
  StationPageC(ResectionResultsModel&, bool editStationId);
  void OnInitController() override;
  void OnUserEvent(int event, int ctrlId) override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;
  void ShowScale();

 private:
  void OnResults() override { ShowScale(); }
  void TakeStationId();
  bool m_editStationId;
  const Ptr<ABL::CommonSurveyModelC> m_codes{
      new ABL::CommonSurveyModelC};  // the code is the station's, not the next point's
  GUI::ComboLineCtrlC *m_stationId = nullptr, *m_instrumentHeight = nullptr, *m_code = nullptr;
  GUI::CheckBoxCtrlC* m_applyScale = nullptr;
  std::map<int, GUI::ComboLineCtrlC*> m_scales;  // by item
};

class QualityPageC : public ResultsPageBaseC {
 public:
  explicit QualityPageC(ResectionResultsModel&);
  void OnInitController() override;

 private:
  void OnSettings() override;
  GUI::StandardDialogC* m_dialog = nullptr;
};

class TargetsPageC : public ResultsPageBaseC {
 public:
  TargetsPageC(ResectionResultsModel&, const ResectionResultsController::OptionsS&,
               std::function<void(ResectionTarget&)> usageChanged);
  void OnInitController() override;
  void OnUserEvent(int event, int ctrlId) override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  std::shared_ptr<ResectionTarget> GetSelected() const { return m_selected; }
  void Select(const ResectionTarget*);
  OBS::SubjectC& GetSelectionSubject() { return m_selectionSubject; }  // (0, 0): the user chose another row
  void ShowRows();

 private:
  void OnResults() override { ShowRows(); }
  void OnSettings() override;
  void ShowUnits();  // in the titles: the ones in force
  void UseNext();
  void Remove();
  ResectionResultsController::OptionsS m_options;
  std::function<void(ResectionTarget&)> m_usageChanged;
  GUI::ListMultiColCtrlC* m_table = nullptr;
  std::vector<std::shared_ptr<ResectionTarget>> m_rows;  // by row id
  std::shared_ptr<ResectionTarget> m_selected;           // also before the table is there
  OBS::SubjectC m_selectionSubject;
};
}
