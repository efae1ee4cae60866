#pragma once
#include "screens/PointLines.h"
#include "stakeout/Dialog.h"

namespace LYT {
class ShotLayoutControllerC;
class ShotLayoutModelC;

class ShotLayoutDialogC : public STO::GPS::GpsStakeoutDialogC {
 public:
  ShotLayoutDialogC(ShotLayoutControllerC*, ShotLayoutModelC*);
  std::unique_ptr<GUI::StandardDialogC> CreateStakePage() override;
  void SetDialogTitle() override;
  void OnInitDialog() override;

 private:
  ShotLayoutControllerC& m_controller;
  ShotLayoutModelC& m_shotModel;
};

// The points of the track alone, in their order.
class SeismicStakePageDialogC : public STO::GPS::GpsStakePageDialogC {
 public:
  SeismicStakePageDialogC(ShotLayoutControllerC*, ShotLayoutModelC*);
  void BuildDialog() override;
  bool IncrementPointId() override;
  void OnPointIdChanged(int, int) override;
  void ReversePointOrder();                   // the same point stays chosen
  void SelectTrackPoint(uint32_t id);         // after the track has changed
  void OfferTrackPoints();                    // after points of the track were deleted or typed anew
  void FollowPoints();                        // after points were corrected
  ODM::DbTechnicalPointRefC GetShownPoint();  // in the line: the next one may be chosen while a peg is measured

 private:
  void ApplyFilter();
  void UpdateTrackAzimuth();
  double FindAzimuth();
  ShotLayoutControllerC& m_controller;
  ShotLayoutModelC& m_shotModel;
  std::optional<ABL::DMPointFilterSettingC> m_turnedFilter;  // without a track, once its order was reversed
  double m_azimuthOfPoints = 0;
};

// How far off the track through the design point the user stands, and the slope to a point.
class SeismicOffsetPageDialogC : public GUI::StandardDialogC {
 public:
  SeismicOffsetPageDialogC(ShotLayoutControllerC&, ShotLayoutModelC&);
  void OnInitDialog() override;
  void OnShow() override;
  void RefreshControls() override;
  void OnChildFocusGot(int ctrlId) override;
  void OnF4Pressed() override;
  void ApplyAzimuth();
  void TakeSlopePoint();

 private:
  void OnEdited(int event, int id);
  void SelectDefaultSlopePoint();
  ShotLayoutControllerC& m_controller;
  ShotLayoutModelC& m_model;
  GUI::ComboLineCtrlC *m_pAzimuth, *m_along, *m_across, *m_offset, *m_slope;
  ABL::DataManagementPointCtrlC* m_pSlopeToPoint;
  int m_focused = 0;
  OBS::ObserverC m_onEdited{this, &SeismicOffsetPageDialogC::OnEdited};
};
}
