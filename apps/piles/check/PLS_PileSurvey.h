#pragma once
#include "brannlib/survey/screen/ABLEx_SurveyController.h"
#include "check/PLS_CheckStep.h"
#include "map/PLS_PilesGsvHelper.h"

namespace PLS {
enum PileEndT { END_Top, END_Base, END_BasePoint };

// Measures one end of the pile. It ends by itself when the kind of pile has its points, a round one with F4. Back takes
// the points out of the check one by one; they stay in the job.
class SurveyPileControllerC final : public TBLEx::TpsSurveyT<> {
 public:
  SurveyPileControllerC(CheckRunS&, PileEndT);
  void OnF4Pressed() override;
  bool Store() override;
  void OnActiveControllerClosed(int id, int result) override;

 protected:
  std::unique_ptr<GSV::GeospatialViewCtrlC> CreateMap() override;
  void RefreshSurveyScreen() override;
  void UpdateCurrentPoint(const SDI::PositionC&, bool storing) override;
  bool CheckStore() override;
  bool StoreMeasuredPoint(const ODM::DbTechnicalPointRefC&, const ODM::DbApplicationRefC&) override;
  void OnStored(ABL::MeasResultsC&) override;
  bool OnBack() override;

 private:
  StringC MakeTitle() const;
  void GoOn();  // once the point is stored, and its mean agreed on
  void Finish();
  void Draw(const PileC&);
  void WarnOfTilt();

  CheckRunS& m_run;
  const PileEndT m_end;
  PileC& m_pile;
  bool m_isPointDone = false;
  std::unique_ptr<PilesGsvHelperC> m_map;
};
}
