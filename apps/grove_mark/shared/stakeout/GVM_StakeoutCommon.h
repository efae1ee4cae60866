#pragma once
#include "config/GVM_Config.h"
#include "stakeout/Controller.h"
#include "stakeout/GVM_GridMapHelper.h"

namespace GVM {
enum { CTL_GridSelectionMenu = 134 };
enum StakeoutEventT { SE_StakePosition = 5013, SE_GridPointTyped = 5101, SE_PointIdTypeChanged = 5102 };

// The second base of a stake-out of trees: the current grid point becomes the point to stake.
class GVM_API StakeoutCommonC {
 public:
  virtual ~StakeoutCommonC();
  void FollowReferenceLine();  // its points may have been corrected in front of the stake-out

 protected:
  StakeoutCommonC(STO::StakeoutControllerC&, STO::StakeoutModelC*);

  void InitializeGridCalculator();  // from the definition
  void StoreLastestSelectedPoint() { QTN_ASSERT(m_model->StoreGridPoint()); }
  void SeletedGridPointChanged();  // hands the current grid point to the stake-out and to the map
  StringC NameTree() const;        // "": the settings want running ids
  bool FollowMeasuredPosition();   // takes the nearest grid point; true when that is another one
  bool SelectClosestGridPoint();   // the same on the user's wish: tells when there is none
  void ProjectMeasuredPosition();
  StringC GetGridPointName() const;  // with the numbers that the page shows
  void UpdateHeightMode();
  bool AlignGraphics();  // false: the settings want another orientation than along the reference line
  void OpenSelectionMenu();
  void DrawReferenceLine();

  bool FollowsPosition() const;  // the grid point is always the nearest one, nobody chooses it
  GroveMarkConfigModelC& GetGridConfig() const;

 private:
  void TakeGridPoint();
  const SDI::PositionC& GetMeasuredPosition() const;

  STO::StakeoutControllerC& m_controller;
  STO::StakeoutModelC& m_stakeModel;
  Ptr<GroveMarkModelC> m_model;
  std::unique_ptr<GridMapHelperC> m_pGridMapHelper;
};
}
