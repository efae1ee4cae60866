#pragma once
#include "base/Std.h"
#include "causeway/CW_Types.h"
#include "causeway/lines/CW_RoadComboLine.h"
#include "gui/StandardDialog.h"
#include "gui/TabbedController.h"

// Slope staking: where the slope meets the ground is the catch point. What the crew writes on its stake, and up to two
// reference pegs beside it.
namespace CW {
constexpr int CMD_ID_STAKE_CATCH_POINT_OFFSET = 5018;  // result of the story: a peg is staked next

// What has been staked of a catch point and its pegs. The values stand in the active set-out model.
class CatchPointStoryControlC {
 public:
  bool RecordData();  // of the catch point, or of the peg that is being stored
  // Once that is in the job. From the catch point on there is no slope to stake, until Reset
  void TakePlace(const ODM::DbTechnicalPointRefC& stored);
  Ptr<RCL::StringlineC> GetHingeLine() const { return m_hingeLine; }
  const RCL::ChainageC& GetChainage() const { return m_chainage; }  // of the last stored point
  int GetPegNumber() const { return m_peg; }                        // 0: the catch point
  bool IsOffsetPointActive() const { return m_peg > 0; }
  bool PrepareNextOffsetPoint();  // the catch point becomes the target. False: it has no place
  void Reset();                   // back to the slope, with the chainage that was staked there

 private:
  int m_peg = 0;
  Ptr<RCL::StringlineC> m_hingeLine;
  RCL::ChainageC m_chainage, m_definedChainage;
};

// The lines of the surface at a chainage, from the hinge over the centreline to the far edge: each with its
// difference from the one before.
class NextLinesModelC {
 public:
  struct LineS {
    StringC Name;
    RCL::DoubleC HeightDifference, Offset;  // undefined: one of the two has none there
  };
  NextLinesModelC(const Ptr<RCL::StringlineC>& hinge, const RCL::ChainageC&);
  const std::vector<LineS>& GetLines() const { return m_lines; }

 private:
  std::vector<LineS> m_lines;
};

// An offset as it stands on a stake: R or L, and the distance on the ground.
class CatchPointStoryOffsetComboLineC : public RoadComboLineC {
 public:
  CatchPointStoryOffsetComboLineC(int item, const StringC& caption);
  void RefreshControl() override;
};

class CatchPointDialogC : public GUI::StandardDialogC {
 public:
  static constexpr int ID = 74, ID_Peg = 75;
  // peg: 1 or 2, whose values come first; 0: none
  CatchPointDialogC(const NextLinesModelC&, int peg);
};

// After each stored point of a slope: F1 goes on, F2 stakes the next peg.
class CatchPointStoryTabbedControllerC : public GUI::TabbedControllerC {
 public:
  explicit CatchPointStoryTabbedControllerC(CatchPointStoryControlC&);
  void OnF1Pressed() override;
  void OnF2Pressed() override;

 private:
  CatchPointStoryControlC& m_story;
};
}
