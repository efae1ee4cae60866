#pragma once
#include "asbuilt/PLS_Calculation.h"
#include "job/KeptPoint.h"
#include "map/PLS_PilesGsvHelper.h"
#include "model/PLS_Catalogue.h"
#include "stakeout/Controller.h"

namespace PLS {
enum PileStakeModeT { PSM_IntersectionToTerrain = 0, PSM_ReferencePeg = 1 };

// Stakes each pile where its axis meets the ground: the target is the point of the axis at the height that is measured,
// and moves with it. After the store the user may set a reference peg in the pile's direction.
class TpsStakeoutControllerC : public STO::TPS::TpsStakeoutControllerC {
 public:
  TpsStakeoutControllerC(ModelC&, PileCatalogueC&);
  ~TpsStakeoutControllerC() override;

  // ---- For the pages

  ModelC& GetPiles() const;
  PileCatalogueC& GetCatalogue() const;
  PileStakeModeT GetPileMode() const;
  double GetPegDistance() const;
  void SetPegDistance(double);
  // Measured minus target; for a peg the way along the pile's direction that is left to it.
  const SectionResultsC& GetDifferences() const;

  // ---- Calls of the framework

  void OnInitController() override;
  void OnControllerActivated() override;
  void OnControllerClosed(int result) override;
  void OnActiveControllerClosed(int id, int result) override;
  bool ConfirmClose(bool esc) override;  // back leads from the peg to the piles
  void OnGsvItemSelected(int, int) override {}
  void OnF4Pressed() override;    // turns there
  void OnF5Pressed() override;    // measures, and takes the nearest pile
  void OnSHF6Pressed() override;  // tools

  void OnDistMeasMethodEvent(int event, int op) override;

  void InitStakePoint() override;
  void CalcResults() override;
  bool CheckDifferences() override;  // no store without a pile
  bool StorePointResults(const ODM::DbPointResultRefC&) override;
  bool UpdateStakePoint() override;
  bool SelectNextPoint() override;
  StringC NamePeg() override;
  bool FindClosestStakePoint(const SDI::PositionC&, bool skipStaked, ODM::DbTechnicalPointRefC&) override;
  void UpdateGraphics(GSV::GeospatialViewCtrlC*) override;
  void UpdateGraphicsOrientation() override;
  void RefreshResultControls() override;
  void SetMeasFunctionKeys(TBL::SurveyStateT) override;

 private:
  void OnPiles(int event, int id);
  void TakeDesignPile();
  void SetPileMode(PileStakeModeT);
  bool AskForReferencePeg() const;
  bool SelectNearest(const SDI::PositionC&, bool skipStaked);
  void SetPileKeys();
  const ODM::DbTechnicalPointRefC& FindMark();  // not valid: it was deleted
  void WriteRecord(const ODM::DbTechnicalPointRefC&);

  const Ptr<ModelC> m_piles;
  PileCatalogueC& m_catalogue;
  PileStakeModeT m_mode = PSM_IntersectionToTerrain;
  RememberedC<double> m_pegDistance;  // from its pile, behind it less than 0
  DesignPileC m_taken;                // as it was when the stake-out took it
  SectionResultsC m_differences;
  ODM::KeptPointC m_mark;  // of the pile that the peg belongs to
  GMP::Point3DC m_ground;  // where the last distance met it
  bool m_nearestWanted = false;
  std::unique_ptr<PilesGsvHelperC> m_map;
  OBS::ObserverC m_onPiles{this, &TpsStakeoutControllerC::OnPiles};
};
}
