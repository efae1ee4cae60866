#pragma once
#include "KNM_Api.h"
#include "base/Clock.h"
#include "gui/StandardDialog.h"
#include "stakeout/Controller.h"
#include "stakeout/Dialog.h"
#include "stakeout/KNM_StakePicture.h"
#include "stakeout/KNM_StakeoutModel.h"

namespace KNM {
enum { CTL_StakeCheck = 35, CTL_StakeBacksight = 36 };

// What a stake-out does with whichever sensor: leads from the definition to the place, and from the measured place to
// the results. The second base of the stake-out controllers.
class KNM_API StakeoutControllerC {
 public:
  StakeoutControllerC(STO::StakeoutControllerC&, STO::StakeoutModelC&);
  virtual ~StakeoutControllerC();
  StakeoutControllerC(const StakeoutControllerC&) = delete;

  // ---- The design height

  TYPE_HeightToUseT GetHtSource() const;
  StringC GetHtSourceText() const;
  void TypeHeight(const ABL::DoubleValueC&);  // by the user; it holds until a design point brings its own

  // ---- The design point

  void SetDesignChainage(double);
  void SetDesignOffset(double);
  ABL::DoubleValueC GetDesignChainage() const;  // not valid for points
  ABL::DoubleValueC GetDesignOffset() const;
  bool IsOffsetOfPoint() const;  // the design point brings its own, nobody changes it
  void SelectNeighbourPoint(bool previous);
  bool HasNeighbour(bool previous) const;
  StringC GetStakeTitle() const;
  void FollowDesignPoint();  // it may have been corrected in front of the stake-out
  void TakeQuickCode();      // the page has a line for the code, and the check shows it

 protected:
  virtual void OnNewDesignPoint() = 0;  // chosen by a key, in the map, or after a store

  // ---- Steps of the sensors' controllers, in the order of their hooks

  void InitStakeout();
  void InitMap();
  void ComputeStakePosition();
  void BeforeResults();  // while the user walks along a line the design point follows him
  void AfterResults();
  bool FaceAlongLine();  // then ahead is where the line leads. False: where the settings say
  void ShowLineLimits();
  bool StoreResult(const ODM::DbPointResultRefC&, ABL::MeasResultsC&);  // with all that belongs to the point
  void ShowStoredHeights();                                             // after what the host says about the last one
  bool GoToNextPoint();                                                 // after a store. False: there is none
  void UpdateLineGraphics();                                            // after the host's graphics
  void RefreshNavigationLines();
  void TakeTappedPoint(int id, int type);
  void OnSettings(int event);
  bool HasDesignPlace() const;  // false: the user knows why
  SwiftMarkModelC& GetSwiftMark() const { return m_model; }
  ConfigModelC& GetSettings() const { return *m_model.GetConfigModel(); }

 private:
  void ShowDesignPoints();
  bool TakeDesignPointAgain(bool hasNewDirection);
  void OnDesignPointChanged(int event, int);
  void ShowLackOfPoint() const;
  void TakeNewDesignPoint();  // with its height, and the id and code of the point to store
  void ResetHtSource();
  void ComputeFromDesignPoint();
  void ComputeFromLine();
  void TakeStakePosition(SDI::PositionC, const ABL::DoubleValueC& height);
  ABL::DoubleValueC GetLineHeight(double chainage) const;
  ABL::DoubleValueC ChooseHeight(const SDI::PositionC&, const ABL::DoubleValueC& ofDesign);
  ABL::DoubleValueC GetTerrainHeight(SDI::PositionC);
  void WarnOutsideTerrain(bool on);  // until he is inside again
  StringC GetPointTitle() const;
  StringC GetLineTitle() const;
  void ShowPlaceOnLine(bool wasBeyond);
  void ProposeCode();
  void SetCode(const StringC&);
  void AdjustCornerResults(const GMP::Point3DC& measured);
  bool WriteStakedHeights(const ODM::DbPointResultRefC&, const ABL::DoubleValueC& difference,
                          const ABL::DoubleValueC& designHeight);
  bool WriteResult(const ODM::DbPointResultRefC&, double extraHeight);
  bool WriteExtraHeight(const TYPE_MultiHeightPoint&, ABL::MeasResultsC&, uint32_t firstRecord);
  bool StoreExtraHeights(ABL::MeasResultsC&);

  STO::StakeoutControllerC& m_host;
  STO::StakeoutModelC& m_hostModel;
  StakeoutModelC& m_results;
  SwiftMarkModelC& m_model;
  StakePictureC m_picture;
  TYPE_HeightToUseT m_heightSource = HTU_None;
  unsigned m_lastPointType = 0;
  int m_storedHeights = 0;
  BSS::TimerC m_outside;
  OBS::ObserverC m_onDesignPoint{this, &StakeoutControllerC::OnDesignPointChanged}, m_onOutside;
};

using SightT = std::pair<ABL::DoubleValueC, ABL::DoubleValueC>;  // angle and distance from the instrument

// Direction and distance to the point; on a line chainage and offset of the place too, and the sight to the point.
class KNM_API MeasuredOffsetPageDialogC : public GUI::StandardDialogC {
 public:
  MeasuredOffsetPageDialogC(STO::StakeoutModelC&, std::function<SightT()> sight);
  void RefreshControls() override;

 private:
  STO::StakeoutModelC& m_model;
  std::function<SightT()> m_sight;
  std::vector<GUI::ComboLineCtrlC*> m_lines;
};
}
