#pragma once
#include "brannlib/survey/screen/ABLEx_MeasKeys.h"
#include "gui/Message.h"
#include "survey/WHK_BaseModel.h"

namespace WHK {
// Which keys a measuring screen has while nothing runs. F3 records in all of them.
enum KeyFlagsT : unsigned {
  KF_CONTINUE = 0x2,          // F1 goes on once both faces are there
  KF_OWN_F1 = 0x4,            // F1 stores the target once both faces are there
  KF_DISTANCE = 0x8,          // F2 measures a distance, and nothing is recorded without one
  KF_POSITION = 0x10,         // F5 turns to the target
  KF_CHANGE_FACE = 0x20,      // F5 changes the face
  KF_SINGLE_DISTANCES = 0x40  // tracking ends before a measurement
};

// What all measuring screens of the app share: keys, faces, limits of distances, and the way of a shot into the model.
class BaseMeasurementControllerC : public TBLEx::MeasuringT<GUI::ControllerC> {
 public:
  enum { DID_Measurement = 1, DID_Averaging = 2, CTL_DistanceSettings = 1, CTL_PositTelescope = 2, CTL_ChangeFace = 3 };

  void OnInitController() override;
  void OnControllerActivated() override;
  void OnControllerClosed(int result) override;
  bool ConfirmClose(bool esc) override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF5Pressed() override;
  void OnSHF6Pressed() override { Close(GUI::EC_KEY_QUIT, true); }

  void UpdateDisplay(TBL::SurveyStateT) override;
  bool CheckBeforeMeas() override;
  bool Store() override;
  void OnDistMeasMethodEvent(int event, int op) override;
  void OnTargetPointMeasFinished(int result) override;
  bool OnReflectorChanged(int id, int type) override;

 protected:
  BaseMeasurementControllerC(BaseModelC*, unsigned keyFlags);
  BaseModelC& GetBaseModel() const { return *m_model; }
  void RefreshPage();
  void TurnTo(double azimuth);
  // False: another app has set the instrument up meanwhile, and the user knows.
  bool CheckStation() const;

  // ---- Hooks

  virtual std::unique_ptr<GUI::BaseDialogC> CreateMeasDialog() = 0;
  // Writes the target. In a single face it comes with each shot, else when the user accepts both faces. False: nothing
  // is written, and the screen stays.
  virtual bool StoreMeasurement() = 0;
  // F1 with both faces there. Base: they are measured again when they differ too much, else stored.
  virtual void AcceptFaces();
  virtual void OnFacesStored() { Close(GUI::EC_KEY_CONT); }
  virtual double DefineScaleFactor() const { return 1; }
  virtual double DefineReflectorHeight() const { return GMP::NaN(); }  // NaN: as it is
  virtual StringC GetStationId() const {
    return m_model->GetConfigModel().setup.stationId;
  }                                                                 // that the shots belong to
  virtual double GetTargetDirection() const { return GMP::NaN(); }  // for F5; NaN: not known
  // Of each new distance. False: it does not count.
  virtual bool CheckDistance(const TPI::MeasDataC&);
  // The telescope has turned, or the survey model has changed.
  virtual void OnSurveyModelChanged() {}
  virtual bool MayDropShots();  // asked when there are any
  // What is wrong with the distance; while distances keep coming, it is said once. Answers false.
  bool Remark(GUI::MessageDialogC::MessageTypeT, int number, const StringC& text);

 private:
  bool HasFlag(KeyFlagsT flag) const { return m_keyFlags & flag; }
  bool CheckFace(int face) const;
  void ShowKey(int key, const StringC& text, bool isShown, bool isEnabled = true);
  void OnModel(int event, int);

  const Ptr<BaseModelC> m_model;
  const unsigned m_keyFlags;
  bool m_hasRemark = false, m_isTold = false, m_changesFace = false;
  OBS::ObserverC m_onModel{this, &BaseMeasurementControllerC::OnModel};
  OBS::ObserverC m_onDirection{[this](int, int) { OnSurveyModelChanged(); }};
};

// The instrument says so.
void AnnounceStored();
}
