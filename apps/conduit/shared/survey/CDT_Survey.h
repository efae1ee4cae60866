#pragma once
#include "inventory/survey/ATY_ItemSurvey.h"
#include "model/CDT_Pipe.h"

namespace CDT {
// The survey of a pipeline. TpsSurveyT<SurveyControllerC> and GpsSurveyT<SurveyControllerC> are whole.
class CDT_API SurveyControllerC : public ATY::ItemSurveyC {
 public:
  explicit SurveyControllerC(PipelineModelC&);
  ~SurveyControllerC() override;
  void OnControllerActivated() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnReturned() override;
  void OnF4Pressed() override;  // begins a bend, and ends it

 protected:
  void AddOwnPages(ABLEx::SurveyTabbedDialog&) override;
  void AddOwnLines(GUI::StandardDialogC&) override;
  std::unique_ptr<GSV::GeospatialViewCtrlC> CreateMap() override;
  void TakeReference(const ODM::DbApplicationRefC&) override;
  void UpdateCurrentPoint(const SDI::PositionC&, bool storing) override;
  bool CheckStore() override;
  bool StoreMeasuredPoint(const ODM::DbTechnicalPointRefC&, const ODM::DbApplicationRefC&) override;
  void OnStored(ABL::MeasResultsC&) override;
  void RefreshSurveyScreen() override;
  bool OnBack() override;
  std::unique_ptr<ATY::ItemControllerC> CreateItemController(const ODM::DbTechnicalPointRefC&) override;
  void OnItemClosed(const ATY::ItemControllerC&, int result) override;
  bool m_isRefused = false;  // without a depth of cover the user does not want the point

 private:
  enum ControllerT { CTL_BendItemID = 7 };
  PointResultS Evaluate(const SDI::PositionC& grid, bool isAgain = false, const PointT& measured = {}) const;
  void StoreResult(const PointT&, const ODM::DbApplicationRefC&) const;
  void StoreMeanResult(const PointT& measured, const ODM::DbApplicationRefC&) const;
  void ShowResults(const PointResultS&);
  void TellLostCover(const PointResultS&);
  void OnHeight(int event, int);
  void SkipRestIds();
  void BeginBend();
  void EndBend(bool isStored);

  PipelineModelC& m_model;
  class PipeMapC* m_pipes = nullptr;  // the map owns it
  GUI::ComboLineCtrlC *m_depth = nullptr, *m_chainage = nullptr, *m_offset = nullptr, *m_heightDiff = nullptr,
                      *m_designHeight = nullptr;
  SDI::PositionC m_position;  // the last one, in the grid
  BendNoteS m_bend;           // of the point that is being stored
  bool m_isNewRun = true, m_isOutside = false, m_isStoredOutside = false, m_hasCover = false;
  OBS::ObserverC m_onHeight{this, &SurveyControllerC::OnHeight};
};
}
