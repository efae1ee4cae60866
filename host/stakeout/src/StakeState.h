#pragma once
#include "app/JobHelper.h"
#include "base/Rsc.h"
#include "job/KeptPoint.h"
#include "screens/SurveyPages.h"
#include "stakeout/Dialog.h"

namespace STO {
// It is silent beneath another app, where no distances come.
class BeepC : public GUI::ActivateListenerI {
 public:
  void Play(int intervalMs) {
    m_interval = intervalMs;
    m_sound.Play(m_isInFront ? intervalMs : 0);
  }
  void OnActivated() override { m_isInFront = true, Play(m_interval); }
  void OnDeactivated() override { m_isInFront = false, Play(m_interval); }

 private:
  RSC::RepeatedSoundC m_sound;
  int m_interval = 0;
  bool m_isInFront = false;
};

struct StakeStateS {  // what a stake-out controller holds
  StakeoutModelC* model = nullptr;
  bool hostDialog = false, hostConfig = false;

  ABL::JobHelperC stakeJob;
  Ptr<ODM::DbDatabaseC> terrainJob;
  Ptr<GMP::TerrainModelC> terrain;  // of that job
  ABL::GridConverterC ownConverter;
  ABL::GridConverterC* converter = nullptr;
  MAT::StakeCalculatorC spareCalculator;  // until there is a map
  ODM::DbApplicationRefC application;     // the record of this stake-out in the job
  bool hasStored = false;                 // since it began
  std::optional<ABL::SelectionItemsC::ItemT> firstPoint;
  std::optional<SDI::PositionC> lastPoint;                  // stored last: the reference of OR_LastPoint
  ODM::KeptPointC orientationPoint;                         // of OR_PointStake and OR_PointStore
  std::optional<std::pair<SDI::PositionC, StringC>> taken;  // place and id of the point when it was chosen
  ODM::KeptPointC kept;
  std::optional<ODM::DbTechnicalPointRefC> nextPoint;  // chosen while another one is measured
  std::vector<ODM::DbTechnicalPointRefC> passedOver;   // by the key Next, since it last began with the closest one
  std::unique_ptr<ABL::QuickCodeHandlerC> quickCodes;
  bool keyTaken = false;  // by them

  bool manual = false;         // the app gives the stake position
  bool begun = false;          // it has its first point, if there is one
  bool firstPointNew = false;  // the page has not announced that one yet
  std::function<void()> whenBegun;
  bool reverse = false;       // the picture shows the other way round
  bool isStoring = false;     // new positions compute nothing, and a second store is refused
  bool isAfterStore = false;  // while it goes on to the next point by itself
  std::optional<int> closeAfterStore;
  int trackLine = -1, targetMark = -1;  // items: from the position to the target, and the target itself
  BeepC beep;

  std::optional<SDI::PositionC> turned;  // in place of the measured position, while the shown results are computed
};
}
