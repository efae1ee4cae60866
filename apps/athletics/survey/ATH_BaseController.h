#pragma once
#include "gui/Controller.h"
#include "measure/TblMeasurement.h"
#include "results/ATH_AppModel.h"

namespace ATH {
// What all screens of an event have in common. The settings are stored when a screen above closes with EC_KEY_CONT.
class BaseCONFControllerC : public GUI::ControllerC {
 public:
  explicit BaseCONFControllerC(AppModelC*);
  void OnActiveControllerClosed(int id, int result) override;
  void OnReturned() override;
  bool ConfirmClose(bool esc) override;  // asks before a measurement is lost
  static bool AskQuestion(const StringC&, int number);

 protected:
  AppModelC& GetAppModel() const { return *m_model; }
  AppConfigModelC& GetConfig() const { return m_model->GetConfig(); }
  void TellLog(bool isWritten) const;
  void TellNewStation();
  void ShowResults();  // under id CID_Results
  void SetResultsKey(int key);
  enum { CID_Results = 50 };
  bool m_isUnsaved = false;

 private:
  Ptr<AppModelC> m_model;
};

constexpr int OPERATION_Distance = 1;  // of OnOperationDistEvent

// F2 measures, F3 calls Store.
class MeasuringControllerC : public TBL::MeasuringT<BaseCONFControllerC> {
 public:
  MeasuringControllerC(AppModelC*, const StringC& pointId);
  void OnControllerActivated() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override {
    if (!IsSightComing()) Store();
  }
  void OnOperationDistEvent(int event, int op) override;
  void UpdateDisplay(TBL::SurveyStateT) override;  // the keys are those of the screens

 protected:
  virtual void OnDistance(const GMPEx::Point&) {}  // each new one
  std::optional<GMPEx::Point> GetTarget() const;   // of the last distance; none: it is missing, or not in space
  void ForgetDistance();
  // What the survey model holds becomes a point of its own in the working job: "Centre", then "Centre-2". Nothing is
  // averaged, overwritten or asked. False: it could not be stored, and the user knows. Without a job nothing is stored.
  bool StoreInJob(const StringC& id);
  std::unique_ptr<GUI::ComboLineCtrlC> CreateLine(int hostLine) const;
};
}
