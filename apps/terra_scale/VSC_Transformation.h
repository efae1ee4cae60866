#pragma once
#include "VSC_Model.h"
#include "app/JobHelper.h"
#include "measure/Business.h"

namespace VSC {
// The ground factor, entered or computed at a point, and the shifts of the ground system.
class TransformationControllerC : public GUI::GControllerC {
 public:
  explicit TransformationControllerC(TerraScaleModelC*);
  ~TransformationControllerC() override;
  void OnControllerActivated() override;
  void OnControllerClosed(int result) override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnUserEvent(int event, int ctrlId) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;
  void EnablePointKeys(bool);

 private:
  using ItemT = TerraScaleModelC::ItemT;
  // Interactive: says what is missing or wrong, and goes there.
  bool ComputeScaleFactors(bool interactive);
  bool TakeEnteredFactor(bool interactive);
  bool ComputeFactorAtPoint(bool interactive);
  bool ConvertPlace(bool isSite, bool interactive);
  bool ComputeHoldShift(bool interactive);
  bool Has(std::initializer_list<ItemT>, bool interactive);
  void TakePosition(const SDI::PositionC&);
  void UpdateControlStates();
  void ShowForm();
  void OnPosition(int event, int value);
  class TransformationDialogC& GetPage() const;

  Ptr<TerraScaleModelC> m_model;
  std::shared_ptr<ABL::GpsPositionHelperI> m_gnss;
  std::optional<SDI::PositionC> m_position;
  double m_positionTime = 0;
  ABL::JobHelperC m_controlJob;
  OBS::ObserverC m_onPosition{this, &TransformationControllerC::OnPosition}, m_onConfigChanged;
};
}
